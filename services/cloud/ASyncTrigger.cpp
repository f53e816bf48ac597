#include "services/cloud/ASyncTrigger.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::CloudSave {

void IAPCompletedSyncTrigger::Register() {
    if (auto* purchases = Core::AGame::Service<IPurchaseResults>()) {
        purchases->PurchaseEndedSignal().AddListener({this, &IAPCompletedSyncTrigger::OnPurchaseEnded});
    }
}

void IAPCompletedSyncTrigger::Unregister() {
    if (auto* purchases = Core::AGame::Service<IPurchaseResults>()) {
        purchases->PurchaseEndedSignal().RemoveListener({this, &IAPCompletedSyncTrigger::OnPurchaseEnded});
    }
}

// By then the player has what he bought.
static Engine::Task<> TriggerAfterDelivery(Engine::Ref<ASyncTrigger> trigger) {
    co_await Engine::Frames(3);
    if (trigger) trigger->TriggerSync();
}

void IAPCompletedSyncTrigger::OnPurchaseEnded(bool successful) {
    if (successful) TriggerAfterDelivery(this);
}

void IAPCompletedSyncTrigger::Describe(Engine::TypeBuilder<IAPCompletedSyncTrigger>& type) { type.SaveName("IAPSyncTrig"); }
static const Engine::Described<IAPCompletedSyncTrigger> described;

}  // namespace Orvo::CloudSave
