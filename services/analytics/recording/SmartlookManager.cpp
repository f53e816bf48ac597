#include "services/analytics/recording/SmartlookManager.h"

#include "engine/types/Type.h"

namespace Orvo::Smartlook {

void SmartlookManager::SetTrackedState(UserTrackedState state) {
    if (_userTrackedState) _userTrackedState->SetValue(state);
}
void SmartlookManager::SetSessionCooldown(int sessions) {
    if (_sessionCooldown) _sessionCooldown->SetValue(std::max(sessions, 0));
}

void ASmartLookTrigger::Describe(Engine::TypeBuilder<ASmartLookTrigger>& type) {
    type.Field("chanceToTrigger", &ASmartLookTrigger::_chanceToTrigger).Between(0, 1);
    type.Field("sessionCooldown", &ASmartLookTrigger::_sessionCooldown).AtLeast(0);
    type.Saved("Chnc", &ASmartLookTrigger::_chanceToTrigger).Between(0, 1);
    type.Saved("SsnCld", &ASmartLookTrigger::_sessionCooldown).AtLeast(0);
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
    type.Field("apiKey", &SmartlookSettings::APIKey);
    type.Field("enabled", &SmartlookSettings::Enabled);
    type.Field("chanceToRecordUser", &SmartlookSettings::ChanceToRecordUser).Between(0, 1);
    type.Field("triggers", &SmartlookSettings::Triggers);
    type.Saved("Enabled", &SmartlookSettings::Enabled);
    type.Saved("ChanceToRecordUser", &SmartlookSettings::ChanceToRecordUser).Between(0, 1);
    type.Saved("Triggers", &SmartlookSettings::Triggers).Replace();
}
void SmartlookManager::Describe(Engine::TypeBuilder<SmartlookManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("settings", &SmartlookManager::_settings);
    type.Field("userTrackedState", &SmartlookManager::_userTrackedState);
    type.Field("sessionCooldown", &SmartlookManager::_sessionCooldown);
}
static const Engine::Described<UserTrackedStatePersistantVariable> state;
static const Engine::Described<FirstSessionSmartLookTrigger> first;
static const Engine::Described<LaterSessionSmartLookTrigger> later;
static const Engine::Described<PurchaseSmartLookTrigger> purchase;
static const Engine::Described<SmartlookSettings> settings;
static const Engine::Described<SmartlookManager> manager;

}  // namespace Orvo::Smartlook
