#pragma once

#include <map>

#include "engine/objects/Component.h"
#include "services/purchasing/StoreController.h"
#include "services/purchasing/stores/StoreDevice.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

class XsollaAccountService;

// Sells through Xsolla's checkout on the web. Paid purchases are kept until the game has granted and confirmed them, even if the answer is
// late or the product isn't loaded yet.
class XsollaStore : public Engine::Component, public IStoreController {
public:
    static constexpr const char* Name = "Xsolla";
    static constexpr double AccountRestoreTimeout = 10, PurchaseTimeout = 600, ClientInitTimeout = 15;  // in seconds of real time

    std::string StoreName() const override { return Name; }
    Engine::Task<> Connect(RetryPolicy policy) override;
    void SetReconnectPolicy(RetryPolicy) override {}  // there is no permanent connection
    void FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) override;
    void FetchPurchases() override;
    std::vector<StoreProductRef> GetProducts() const override { return _products; }
    StoreProductRef GetProduct(const std::string& id) const override;
    std::vector<StoreOrder> GetPurchases() const override;
    void Purchase(const StoreProductRef& product) override { Sell(product); }
    bool IsAskingPlayer() const override { return _attempts > 0; }  // true during a purchase, because the SDK shows its checkout all that time
    void ConfirmPurchase(const StoreOrder& order) override { Confirm(order); }
    void RestoreTransactions(Engine::Action<bool, const std::string&> completed) override { Restore(std::move(completed)); }

private:
    // One attempt to buy a product. Its end is reported once. If the payment arrives later, the product is still granted.
    struct Attempt {
        StoreProductRef Product;
        bool IsReported = false;
    };

    Engine::Task<> SendProducts(std::vector<std::string> skus);
    void TakeProducts(const std::vector<XsollaProduct>& products);
    Engine::Task<> Sell(StoreProductRef product);
    Engine::Task<> Buy(std::shared_ptr<Attempt> attempt);
    void Fail(Attempt& attempt, PurchaseFailureReason reason, std::string details);
    // Makes the SDK buy for the account that is signed in now.
    Engine::Task<> UseIdentity();
    Engine::Task<std::string> InitializeClient();  // returns the error, or an empty string
    void Deliver(const XsollaPurchase& purchase);
    Engine::Task<> Confirm(StoreOrder order);
    Engine::Task<> Restore(Engine::Action<bool, const std::string&> completed);
    void OnSignedOut();

    IXsollaSdk* _sdk = nullptr;  // another component of the same object
    XsollaAccountService* _account = nullptr;
    std::map<std::string, ProductDefinition> _definitions;  // by SKU
    std::vector<StoreProductRef> _products;
    std::map<std::string, StoreOrder> _open;  // paid orders, by transaction ID
    std::vector<XsollaPurchase> _unknown;     // paid purchases whose product isn't loaded yet
    std::optional<std::string> _identity;     // the access token that the SDK uses; empty: this device; null: not set yet
    bool _loginResolved = false;
    int _attempts = 0;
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
