/*
 * Keeps the remaining time of a temporary speedup in a persistent variable and signals when it
 * starts or runs out. The time isn't counted down here: callers read RemainingSeconds and write
 * the reduced value back.
 */
#include "game/level/fight/pace/BonusSpeedup.h"

#include "engine/types/Type.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Entities::Level {

bool BonusSpeedupManager::IsAvailable() const {
    return _config && Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->AvailabilityRequirement);
}

float BonusSpeedupManager::RemainingSeconds() const {
    return _config && _config->RemainingSecondsVariable ? _config->RemainingSecondsVariable->GetValue() : 0;
}

void BonusSpeedupManager::SetRemainingSeconds(float seconds) {
    if (!_config || !_config->RemainingSecondsVariable) return;
    // Negative times are stored as 0, so a countdown may overshoot.
    _config->RemainingSecondsVariable->SetValue(std::max(seconds, 0.0f), Orvo::Saving::DirtyFlag::WithinOneSecond);
    // Sent on every call with 0 or less, so listeners must cope with repeated signals.
    if (seconds <= 0) _stateChanged.Dispatch();
}

void BonusSpeedupManager::StartBonusSpeedup() {
    if (!_config) return;
    // Replaces the time that is left instead of adding to it; 10 minutes become 600.
    SetRemainingSeconds(std::chrono::duration<float>(static_cast<const Orvo::TimeSpan&>(_config->BonusSpeedupDuration)).count());
    _stateChanged.Dispatch();
}

void BonusSpeedupConfig::Describe(Engine::TypeBuilder<BonusSpeedupConfig>& type) {
    using Self = BonusSpeedupConfig;
    type.Both<&Self::BonusSpeedup, &Self::BonusSpeedupDuration>();
    type.Fields<&Self::RemainingSecondsVariable, &Self::AvailabilityRequirement>();
    type.Saved("availibilityRequirement", &Self::AvailabilityRequirement);
}
void BonusSpeedupManager::Describe(Engine::TypeBuilder<BonusSpeedupManager>& type) { type.Field<&BonusSpeedupManager::_config>(); }

}  // namespace Entities::Level
