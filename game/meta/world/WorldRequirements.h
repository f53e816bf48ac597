#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/features/ConditionDescriptions.h"

// Requirements about the campaign, used in data to unlock or to show something. None of them is met until the campaign is loaded.
namespace Entities::WorldProgress {

// Updates a requirement whenever the campaign progresses.
template <class Base>
class FollowsProgress : public Base {
public:
    void RegisterListeners() override;
};

// Met if any stage can be played in Hard mode.
class HardModeUnlockedRequirement : public FollowsProgress<Orvo::Unlockables::ABoolRequirement> {
public:
    static void Describe(Engine::TypeBuilder<HardModeUnlockedRequirement>& type);

protected:
    bool GetValue() const override;
};

// Compares the index of the highest unlocked stage with the value in the data. The first stage has the index 0.
class StageIndexUnlockedRequirement : public FollowsProgress<Unlockables::AStageIndexRequirement> {
public:
    static void Describe(Engine::TypeBuilder<StageIndexUnlockedRequirement>& type);
    int StageIndex() const { return ActivationValue(); }

protected:
    std::optional<int> TryGetValue() const override;
};

// The value that WorldProgressRequirement compares: the index of the stage that the player has selected.
struct WorldProgress {
    static void Describe(Engine::TypeBuilder<WorldProgress>& type);
    auto operator<=>(const WorldProgress&) const = default;
    int StageIndex = 0;
};
class WorldProgressRequirement : public Orvo::Unlockables::AComparingRequirement<WorldProgress> {
public:
    static void Describe(Engine::TypeBuilder<WorldProgressRequirement>& type);
    void RegisterListeners() override;
    WorldProgress ActivationValue() const override { return _value; }

protected:
    std::optional<WorldProgress> TryGetValue() const override;

private:
    WorldProgress _value;
};

// Counts how often the player has lost the current stage in the current mode, and compares the number with the value in the data.
class CurrentStageLostCountRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};

// Compares the total number of lost runs with the value in the data.
class MatchesLostRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};
// Met if the number of lost runs matches. For example, modulo 3 and offset 1 match after the first lost run and after every third one from there.
// Modulo 0 matches only if the number equals the offset.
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
