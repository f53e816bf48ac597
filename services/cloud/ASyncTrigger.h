#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/game/AGame.h"
#include "framework/core/time/UTimeSpan.h"

namespace Orvo::CloudSave {

// A moment at which what has changed is sent to the cloud. Designers list those that count.
class ASyncTrigger : public Engine::Tracked {
public:
    ~ASyncTrigger() override = default;

    // Begin and end to watch the game.
    virtual void Register() = 0;
    virtual void Unregister() = 0;
    // All has arrived there.
    virtual void OnDataSynced() {}

    void TriggerSync() { OnSyncTriggered.Dispatch(*this); }
    void ClearEvents() { OnSyncTriggered.RemoveAllListeners(); }

    Engine::Signal<ASyncTrigger&> OnSyncTriggered;
};

// Tells how each purchase ended. The store is a service under this type too.
class IPurchaseResults : public Core::IService {
public:
    virtual Engine::Signal<bool>& PurchaseEndedSignal() = 0;  // whether it succeeded
};

// The player leaves the game, and may never come back to this device.
class PauseSyncTrigger : public ASyncTrigger, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<PauseSyncTrigger>& type);
    void Register() override { Core::AGame::AddApplicationPauseHandler(*this); }
    void Unregister() override { Core::AGame::RemoveApplicationPauseHandler(*this); }
    void OnApplicationPause(bool paused) override {
        if (paused) TriggerSync();
    }
};

// Again and again while the game runs.
class IntervalSyncTrigger : public ASyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<IntervalSyncTrigger>& type);
    void Register() override;
    void Unregister() override { _ticking.Cancel(); }

private:
    static Engine::Task<> Tick(Engine::Ref<IntervalSyncTrigger> self);

    DataStructures::UTimeSpan _interval = std::chrono::minutes(2);
    Engine::Task<> _ticking;
};

class IAPCompletedSyncTrigger : public ASyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<IAPCompletedSyncTrigger>& type);
    void Register() override;
    void Unregister() override;

private:
    void OnPurchaseEnded(bool successful);
};

}  // namespace Orvo::CloudSave
