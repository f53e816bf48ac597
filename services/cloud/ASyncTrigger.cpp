#include "services/cloud/ASyncTrigger.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/time/UTimeSpan.h"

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

// Triggers when the game goes into the background, because the player may never return to this device.
class PauseSyncTrigger : public ASyncTrigger, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<PauseSyncTrigger>& type) { type.SaveName("PauseSyncTrig"); }
    void Register() override { Core::AGame::AddApplicationPauseHandler(*this); }
    void Unregister() override { Core::AGame::RemoveApplicationPauseHandler(*this); }
    void OnApplicationPause(bool paused) override {
        if (paused) TriggerSync();
    }
};

// Triggers an upload regularly, by default every two minutes.
class IntervalSyncTrigger : public ASyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<IntervalSyncTrigger>& type) {
        type.SaveName("IntervalSyncTrig");
        type.Field<&IntervalSyncTrigger::_interval>();
        type.Saved<&IntervalSyncTrigger::_interval>();
    }
    void Register() override {
        _ticking.Cancel();
        _ticking = Tick(this);
    }
    void Unregister() override { _ticking.Cancel(); }

private:
    static Engine::Task<> Tick(Engine::Ref<IntervalSyncTrigger> self) {
        while (self) {
            co_await Engine::UnscaledSeconds(std::max(TotalOf<std::chrono::seconds>(self->_interval), 1.0));
            if (self) self->TriggerSync();
        }
    }

    DataStructures::UTimeSpan _interval = std::chrono::minutes(2);
    Engine::Task<> _ticking;
};

}  // namespace Orvo::CloudSave
