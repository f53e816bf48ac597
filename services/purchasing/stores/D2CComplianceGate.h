#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "services/purchasing/StoreController.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

class IAPManager;
class IPurchasingManager;

// Sells through payment providers on the web instead of the phone's own store, where the rules say so.
class D2CStoreProvider : public Engine::Component, public ICustomStoreProvider {
public:
    static void Describe(Engine::TypeBuilder<D2CStoreProvider>& type);
    Engine::Task<Engine::Ref<IStoreController>> ResolveStoreAsync(std::stop_token cancellation) override;

private:
    StoreRules _rules;
};

// Who may buy there: a player with an account, and, where a game wants that, one who has accepted the terms and is old enough. A game that knows
// ages, or asks the player for what is missing, overrides what it needs.
class D2CComplianceGate : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<D2CComplianceGate>& type);

    // The first thing that is missing decides.
    Engine::Task<bool> EvaluateComplianceAsync(StoreOrder cart);
    virtual bool IsSignedIn() const;
    bool HasAcceptedTerms() const;
    void SetTermsAccepted(bool accepted);

protected:
    void OnCreate() override;
    void OnDestroy() override;

    virtual std::optional<int> TryGetPlayerAge() const { return std::nullopt; }
    virtual int GetRequiredAge(const StoreOrder&) const { return _minimumAge; }
    // Each may ask the player, and answers whether he may buy now.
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
