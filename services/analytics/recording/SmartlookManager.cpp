/*
 * Describes the recording settings, the triggers and their manager to the type system, with names
 * and permitted ranges, and implements the manager's two setters. The setters write to variables
 * that are assigned by reference, so the manager keeps no copy of either value.
 */
#include "services/analytics/recording/SmartlookManager.h"

#include "engine/types/Type.h"

namespace Orvo::Smartlook {

// Without an assigned variable the state is dropped silently.
void SmartlookManager::SetTrackedState(UserTrackedState state) {
    if (_userTrackedState) _userTrackedState->SetValue(state);
}
void SmartlookManager::SetSessionCooldown(int sessions) {
    // Negative numbers are stored as 0. Without a variable nothing is stored, and
    // SessionCooldown() keeps returning 0.
    if (_sessionCooldown) _sessionCooldown->SetValue(std::max(sessions, 0));
}

void ASmartLookTrigger::Describe(Engine::TypeBuilder<ASmartLookTrigger>& type) {
    // Chances are fractions, not percentages: the default of 0.0002 means one in 5000.
    type.Field<&ASmartLookTrigger::_chanceToTrigger>().Between(0, 1);
    type.Field<&ASmartLookTrigger::_sessionCooldown>().AtLeast(0);
    // The short names are part of the saved format and are independent of the field names.
    type.Saved("Chnc", &ASmartLookTrigger::_chanceToTrigger);
    type.Saved("SsnCld", &ASmartLookTrigger::_sessionCooldown);
}
void FirstSessionSmartLookTrigger::Describe(Engine::TypeBuilder<FirstSessionSmartLookTrigger>& type) {
    type.SaveName("FirstSessionSmartLookTrigger").Base<ASmartLookTrigger>();
}
void LaterSessionSmartLookTrigger::Describe(Engine::TypeBuilder<LaterSessionSmartLookTrigger>& type) {
    type.SaveName("LaterSessionSmartLookTrigger").Base<ASmartLookTrigger>();
}
void PurchaseSmartLookTrigger::Describe(Engine::TypeBuilder<PurchaseSmartLookTrigger>& type) {
    type.SaveName("PurchaseSmartLookTrigger").Base<ASmartLookTrigger>();
}
void SmartlookSettings::Describe(Engine::TypeBuilder<SmartlookSettings>& type) {
    using Self = SmartlookSettings;
    type.Field("apiKey", &Self::APIKey);
    type.BothCapitalized<&Self::Enabled>();
    type.BothCapitalized<&Self::ChanceToRecordUser>().Between(0, 1);
    type.BothCapitalized<&Self::Triggers>().saved.Replace();
}
void SmartlookManager::Describe(Engine::TypeBuilder<SmartlookManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&SmartlookManager::_settings, &SmartlookManager::_userTrackedState, &SmartlookManager::_sessionCooldown>();
}
static const Engine::Described<UserTrackedStatePersistantVariable> described;

}  // namespace Orvo::Smartlook
