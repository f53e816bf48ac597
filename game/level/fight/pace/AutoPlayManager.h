#pragma once

#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/run/StageLevelContext.h"

namespace Orvo::DataStructures {
class DevicePrefsBoolVariable;
}
namespace Orvo::Unlockables {
class IRequirement;
}

namespace Entities::Level {

class ASkillInstance;
class RunInstance;

// Which levels may play themselves, and how long the player can step in before they go on.
class AutoPlayConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<AutoPlayConfig>& type);

    Engine::Ref<Orvo::DataStructures::DevicePrefsBoolVariable> AutoPlayEnabledVariable;
    Engine::Ref<Orvo::DataStructures::DevicePrefsBoolVariable> AutoNextStageEnabledVariable;
    std::shared_ptr<Orvo::Unlockables::IRequirement> AvailabilityRequirement;
    std::vector<std::shared_ptr<IRunFilter>> AllowedRunFilters;  // any of them; all runs where there are none
    float SkillChoiceAutoSelectTime = 10;
    float EliteRevealCloseDelay = 5;
    float SkillUnlockedCloseDelay = 3;
    float LevelStartDelay = 3;
    float AfterLevelNextStageDelay = 10;
};

// Lets a level play itself: it starts, chooses skills and goes on to the next stage without the player.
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
    // Kept on the device.
    void SetAutoPlayActive(bool active);
    void SetAutoNextStageActive(bool active);
    Engine::Signal<>& AutoPlayActiveChanged() { return _autoPlayActiveChanged; }
    Engine::Signal<>& AutoNextStageActiveChanged() { return _autoNextStageActiveChanged; }
    Engine::Signal<>& AvailabilityChanged() { return _availabilityChanged; }

    float CountdownTime() const { return Settings().SkillChoiceAutoSelectTime; }
    // A new tower, the best one; else the rarest skill. None when all want a video to be watched.
    std::shared_ptr<ASkillInstance> GetAutoChoiceSkill(const std::vector<std::shared_ptr<ASkillInstance>>& skills) const;

protected:
    void OnStart() override;

private:
    static RunInstance* CurrentRun();
    void OnAvailabilityChanged() { _availabilityChanged.Dispatch(); }

    Engine::Ref<AutoPlayConfig> _config;
    bool _autoPlayEnabled = false;
    bool _autoNextStageEnabled = false;
    Engine::Signal<> _autoPlayActiveChanged;
    Engine::Signal<> _autoNextStageActiveChanged;
    Engine::Signal<> _availabilityChanged;
};

}  // namespace Entities::Level
