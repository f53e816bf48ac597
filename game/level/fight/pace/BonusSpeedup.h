#pragma once

#include "framework/core/game/AService.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/Fwd.h"

namespace Entities::Level {

// Settings of the temporary speedup.
class BonusSpeedupConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<BonusSpeedupConfig>& type);

    float BonusSpeedup = 0.5f;  // added to the fastest game speed that the player can choose
    Orvo::DataStructures::UTimeSpan BonusSpeedupDuration{std::chrono::minutes(10)};
    Engine::Ref<Orvo::Saving::PersistentFloatVariable> RemainingSecondsVariable;
    std::shared_ptr<Orvo::Unlockables::IRequirement> AvailabilityRequirement;
};

// A faster game speed for some minutes of battle, which the player gets as a reward outside of levels.
class BonusSpeedupManager : public Orvo::Core::AService<BonusSpeedupManager> {
public:
    static void Describe(Engine::TypeBuilder<BonusSpeedupManager>& type);

    bool IsAvailable() const;
    float RemainingSeconds() const;
    void SetRemainingSeconds(float seconds);
    bool IsBonusSpeedupActive() const { return RemainingSeconds() > 0 && IsAvailable(); }
    float BonusSpeedup() const { return _config ? _config->BonusSpeedup : 0; }
    void StartBonusSpeedup();
    Engine::Signal<>& SignalBonusSpeedupStateChanged() { return _stateChanged; }

private:
    Engine::Ref<BonusSpeedupConfig> _config;
    Engine::Signal<> _stateChanged;
};

}  // namespace Entities::Level
