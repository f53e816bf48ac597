#pragma once

#include "engine/objects/Component.h"
#include "services/purchasing/StoreController.h"
#include "services/purchasing/stores/StoreDevice.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

class XsollaAccountService;

// Sells through Xsolla's checkout on the web. Purchases belong to the player's account, or to this device if the player has none.
class XsollaStore : public Engine::Component, public IStoreController {
public:
    static constexpr const char* Name = "Xsolla";
    static constexpr double AccountRestoreTimeout = 10;  // in seconds of real time

    std::string StoreName() const override { return Name; }
    std::string AccountId() const override;
    bool IsAvailable() const override;
    Engine::Task<> Connect() override;
    Engine::Task<std::vector<StoreProduct>> LoadProducts(std::vector<ProductDefinition> definitions) override;
    Engine::Task<std::vector<StoreOrder>> LoadOrders(std::vector<StoreProductRef> products) override;
    Engine::Task<bool> SignIn() override;
    Engine::Task<StoreOrder> Purchase(PurchaseRequest request) override;
    bool IsAskingPlayer() const override;
    Engine::Task<> Confirm(StoreOrder order) override;

private:
    // Returns the access token of the player's account, renewed if necessary. Returns an empty string if the player has none, or can't be signed in.
    Engine::Task<std::string> Token();
    void OnAccountChanged();

    IXsollaSdk* _sdk = nullptr;  // another component of the same object
    XsollaAccountService* _account = nullptr;
    std::string _lastAccountId;
    bool _isGuest = false;  // the player has chosen to buy without an account
};

// Replaces the phone's store with Xsolla if the rules allow it.
class XsollaStoreProvider : public Engine::Component, public ICustomStoreProvider {
public:
    static void Describe(Engine::TypeBuilder<XsollaStoreProvider>& type);
    Engine::Task<Engine::Ref<IStoreController>> ResolveStoreAsync(std::stop_token cancellation) override;

private:
    StoreRules _rules;
};

}  // namespace Orvo::Purchasing
