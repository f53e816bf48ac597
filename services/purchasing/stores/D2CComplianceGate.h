#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "services/purchasing/StoreController.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

class IAPManager;
class IPurchasingManager;

// Replaces the phone's store with payment providers on the web, if the rules allow it.
class D2CStoreProvider : public Engine::Component, public ICustomStoreProvider {
public:
    static void Describe(Engine::TypeBuilder<D2CStoreProvider>& type);
    Engine::Task<Engine::Ref<IStoreController>> ResolveStoreAsync(std::stop_token cancellation) override;

private:
    StoreRules _rules;
};

// Decides who may buy through payment providers. Players need an account. Optionally they must have accepted the terms and have a minimum
// age. Games can override functions to provide the age or to ask the player.
class D2CComplianceGate : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<D2CComplianceGate>& type);

    // Returns whether the player may buy through payment providers. If a condition isn't met, returns the result of the function below that handles
    // it.
    Engine::Task<bool> EvaluateComplianceAsync(StoreOrder cart);
    virtual bool IsSignedIn() const;
    bool HasAcceptedTerms() const;
    void SetTermsAccepted(bool accepted);

protected:
    void OnCreate() override;
    void OnDestroy() override;

    virtual std::optional<int> TryGetPlayerAge() const { return std::nullopt; }
    virtual int GetRequiredAge(const StoreOrder&) const { return _minimumAge; }
    // These functions are called if a condition isn't met. Games can override them to ask the player. They return whether the purchase is allowed
    // after that.
    virtual Engine::Task<bool> HandleNotSignedInAsync(const StoreOrder&) { co_return false; }
    virtual Engine::Task<bool> HandleTermsNotAcceptedAsync(const StoreOrder&) { co_return false; }
    virtual Engine::Task<bool> HandleAgeUnknownAsync(const StoreOrder&, int) { co_return false; }
    virtual Engine::Task<bool> HandleUnderageAsync(const StoreOrder&, int, int) { co_return false; }

private:
    void OnPurchasing(IPurchasingManager& purchasing);
    void LogDecision(const std::string& decision) const;

    bool _requireSignedInAccount = true;
    bool _requireTermsAccepted = false;
    std::string _termsAcceptedPrefsKey = "D2C_TermsAccepted";
    bool _requireMinimumAge = false;
    int _minimumAge = 16;
    bool _approveWhenAgeUnknown = false;
    bool _logDecisions = true;
    Engine::Ref<IAPManager> _manager;
};

}  // namespace Orvo::Purchasing
