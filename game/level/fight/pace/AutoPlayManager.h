#pragma once

#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/StageLevelContext.h"

namespace Entities::Level {

// Settings for automatic play: the levels that allow it, and the seconds in which the player can still decide.
class AutoPlayConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<AutoPlayConfig>& type);

    Engine::Ref<Orvo::DataStructures::DevicePrefsBoolVariable> AutoPlayEnabledVariable;
    Engine::Ref<Orvo::DataStructures::DevicePrefsBoolVariable> AutoNextStageEnabledVariable;
    std::shared_ptr<Orvo::Unlockables::IRequirement> AvailabilityRequirement;
    std::vector<std::shared_ptr<IRunFilter>> AllowedRunFilters;  // a run must match at least one of these filters; if empty, all runs are allowed
    float SkillChoiceAutoSelectTime = 10;                        // seconds until a card is chosen
    float EliteRevealCloseDelay = 5;                             // seconds until the window of revealed cards closes
    float SkillUnlockedCloseDelay = 3;                           // seconds until the window of a new skill closes
    float LevelStartDelay = 3;                                   // seconds until the battle starts
    float AfterLevelNextStageDelay = 10;                         // seconds until the next stage starts
};

// Controls automatic play: the battle starts, skills are chosen and the next stage begins without the player.
class AutoPlayManager : public Orvo::Core::AServiceManager<AutoPlayManager> {
public:
    static void Describe(Engine::TypeBuilder<AutoPlayManager>& type);

    const AutoPlayConfig& Settings() const;
    bool IsAvailableForRun(const RunInstance* run) const;
    bool IsAutoPlayActiveForRun(const RunInstance* run) const { return _autoPlayEnabled && IsAvailableForRun(run); }
    bool IsAutoNextStageActiveForRun(const RunInstance* run) const { return _autoNextStageEnabled && IsAvailableForRun(run); }
    bool IsAvailableForCurrentRun() const { return IsAvailableForRun(CurrentRun()); }
    bool IsAutoPlayActiveForCurrentRun() const { return IsAutoPlayActiveForRun(CurrentRun()); }
    bool IsAutoNextStageActiveForCurrentRun() const { return IsAutoNextStageActiveForRun(CurrentRun()); }
    // Turn automatic play, or the automatic start of the next stage, on or off. The choice is stored on the device.
    void SetAutoPlayActive(bool active);
    void SetAutoNextStageActive(bool active);
    Engine::Signal<>& AutoPlayActiveChanged() { return _autoPlayActiveChanged; }
    Engine::Signal<>& AutoNextStageActiveChanged() { return _autoNextStageActiveChanged; }
    Engine::Signal<>& AvailabilityChanged() { return _availabilityChanged; }

    float CountdownTime() const { return Settings().SkillChoiceAutoSelectTime; }
    // Returns the new tower with the highest level, or the rarest skill if there is no new tower. Returns null if all cards need a video ad.
    std::shared_ptr<ASkillInstance> GetAutoChoiceSkill(const std::vector<std::shared_ptr<ASkillInstance>>& skills) const;

protected:
    void OnStart() override;

private:
    static RunInstance* CurrentRun();

    Engine::Ref<AutoPlayConfig> _config;
    bool _autoPlayEnabled = false;
    bool _autoNextStageEnabled = false;
    Engine::Signal<> _autoPlayActiveChanged;
    Engine::Signal<> _autoNextStageActiveChanged;
    Engine::Signal<> _availabilityChanged;
};

}  // namespace Entities::Level
