#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/features/ConditionDescriptions.h"
#include "game/level/fight/stages/AStageDefinition.h"

// What designers ask of the campaign, to open something or to show it. Before there is a campaign, nothing of it is met.
namespace Entities::WorldProgress {

// Listens to the campaign for a requirement, as soon as there is one.
template <class Base>
class FollowsProgress : public Base {
public:
    void RegisterListeners() override;
};

// Whether any stage can be played in Hard mode.
class HardModeUnlockedRequirement : public FollowsProgress<Orvo::Unlockables::ABoolRequirement> {
public:
    static void Describe(Engine::TypeBuilder<HardModeUnlockedRequirement>& type);

protected:
    bool GetValue() const override;
};

// The highest stage that is open, from 0.
class StageIndexUnlockedRequirement : public FollowsProgress<Unlockables::AStageIndexRequirement> {
public:
    static void Describe(Engine::TypeBuilder<StageIndexUnlockedRequirement>& type);
    int StageIndex() const { return ActivationValue(); }

protected:
    std::optional<int> TryGetValue() const override;
};

// The stage that the player has chosen.
struct WorldProgress {
    static void Describe(Engine::TypeBuilder<WorldProgress>& type);
    auto operator<=>(const WorldProgress&) const = default;
    int StageIndex = 0;
};
class WorldProgressRequirement : public FollowsProgress<Orvo::Unlockables::AComparingRequirement<WorldProgress>> {
public:
    static void Describe(Engine::TypeBuilder<WorldProgressRequirement>& type);
    WorldProgress ActivationValue() const override { return _value; }

protected:
    std::optional<WorldProgress> TryGetValue() const override;

private:
    WorldProgress _value;
};

// The player has the energy for a night where he stands, whatever it costs there.
class CanPayNightCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

// How often the player has lost where he stands now, in the mode that he plays.
class CurrentStageLostCountRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};

// How often he has lost at all.
class MatchesLostRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};
class LostRunsCountCondition : public Orvo::Conditions::AIntCondition {
protected:
    std::optional<int> TryGetValue() const override;
};
// After every third lost run, beginning with the first: modulo 3, offset 1. With modulo 0 after that one alone.
class NthLostRunCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<NthLostRunCondition>& type);

protected:
    bool GetValue() const override;

private:
    int _moduloValue = 0;
    int _offsetValue = 0;
};

}  // namespace Entities::WorldProgress
