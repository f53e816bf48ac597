#include "services/cloud/ASyncTrigger.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::CloudSave {

void IAPCompletedSyncTrigger::Register() {
    auto* purchases = Core::AGame::Service<IPurchaseResults>();
    if (purchases) _purchases.Listen(purchases->PurchaseEndedSignal(), {this, &IAPCompletedSyncTrigger::OnPurchaseEnded});
}

// Triggers an upload a few frames after a purchase, because the purchased items aren't part of the save before.
static Engine::Task<> TriggerAfterDelivery(Engine::Ref<ASyncTrigger> trigger) {
    co_await Engine::Frames(3);
    if (trigger) trigger->TriggerSync();
}

void IAPCompletedSyncTrigger::OnPurchaseEnded(bool successful) {
    if (successful) TriggerAfterDelivery(this);
}

void IAPCompletedSyncTrigger::Describe(Engine::TypeBuilder<IAPCompletedSyncTrigger>& type) { type.SaveName("IAPSyncTrig"); }

void PauseSyncTrigger::Describe(Engine::TypeBuilder<PauseSyncTrigger>& type) { type.SaveName("PauseSyncTrig"); }

void IntervalSyncTrigger::Register() {
    _ticking.Cancel();
    _ticking = Tick(this);
}

Engine::Task<> IntervalSyncTrigger::Tick(Engine::Ref<IntervalSyncTrigger> self) {
    while (self) {
        co_await Engine::UnscaledSeconds(std::max(TotalOf<std::chrono::seconds>(self->_interval), 1.0));
        if (self) self->TriggerSync();
    }
}

void IntervalSyncTrigger::Describe(Engine::TypeBuilder<IntervalSyncTrigger>& type) {
    type.SaveName("IntervalSyncTrig");
    type.Field<&IntervalSyncTrigger::_interval>();
    type.Saved<&IntervalSyncTrigger::_interval>();
}

}  // namespace Orvo::CloudSave
