#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "framework/core/game/AGame.h"

namespace Orvo::CloudSave {

// Triggers an upload of the save at certain moments. Designers list the triggers.
class ASyncTrigger : public Engine::Tracked {
public:
    ~ASyncTrigger() override = default;

    // Register starts to listen for the moments at which the save is uploaded. Unregister stops that.
    virtual void Register() = 0;
    virtual void Unregister() = 0;
    // Called after all progress has been uploaded.
    virtual void OnDataSynced() {}

    void TriggerSync() { OnSyncTriggered.Dispatch(*this); }
    void ClearEvents() { OnSyncTriggered.RemoveAllListeners(); }

    Engine::Signal<ASyncTrigger&> OnSyncTriggered;
};

// Reports the results of purchases. The purchasing service (IAPManager) implements this interface, so that this folder doesn't depend on it.
class IPurchaseResults : public Core::IService {
public:
    virtual Engine::Signal<bool>& PurchaseEndedSignal() = 0;  // dispatches true if the purchase succeeded
};

class IAPCompletedSyncTrigger : public ASyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<IAPCompletedSyncTrigger>& type);
    void Register() override;
    void Unregister() override { _purchases.End(); }

private:
    void OnPurchaseEnded(bool successful);

    Engine::Subscriptions _purchases;
};

}  // namespace Orvo::CloudSave
