#pragma once

#include <map>

#include "engine/objects/Component.h"
#include "services/purchasing/StoreController.h"
#include "services/purchasing/stores/StoreDevice.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

class XsollaAccountService;

// Sells through Xsolla's checkout on the web. What was paid there is kept until the game has granted and confirmed it, however late the answer
// comes, and whether or not its product is known yet.
class XsollaStore : public Engine::Component, public IStoreController {
public:
    static constexpr const char* Name = "Xsolla";
    static constexpr double AccountRestoreTimeout = 10, PurchaseTimeout = 600, ClientInitTimeout = 15;  // seconds by the real clock

    std::string StoreName() const override { return Name; }
    Engine::Task<> Connect(RetryPolicy policy) override;
    void SetReconnectPolicy(RetryPolicy) override {}  // it isn't connected between two requests
    void FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) override;
    void FetchPurchases() override;
    std::vector<StoreProductRef> GetProducts() const override { return _products; }
    StoreProductRef GetProduct(const std::string& id) const override;
    std::vector<StoreOrder> GetPurchases() const override;
    void Purchase(const StoreProductRef& product) override { Sell(product); }
    bool IsAskingPlayer() const override { return _attempts > 0; }  // and it says how that ends
    void ConfirmPurchase(const StoreOrder& order) override { Confirm(order); }
    void RestoreTransactions(Engine::Action<bool, const std::string&> completed) override { Restore(std::move(completed)); }

private:
    // One tap on a product. The player hears of its end once; what was paid later than that is his all the same.
    struct Attempt {
        StoreProductRef Product;
        bool IsReported = false;
    };

    Engine::Task<> SendProducts(std::vector<std::string> skus);
    void TakeProducts(const std::vector<XsollaProduct>& products);
    Engine::Task<> Sell(StoreProductRef product);
    Engine::Task<> Buy(std::shared_ptr<Attempt> attempt);
    void Fail(Attempt& attempt, PurchaseFailureReason reason, std::string details);
    // Has the client buy for whoever is signed in now.
    Engine::Task<> UseIdentity();
    Engine::Task<std::string> InitializeClient();  // says what went wrong
    void Deliver(const XsollaPurchase& purchase);
    Engine::Task<> Confirm(StoreOrder order);
    Engine::Task<> Restore(Engine::Action<bool, const std::string&> completed);
    void OnSignedOut();

    IXsollaSdk* _sdk = nullptr;  // they stand beside it
    XsollaAccountService* _account = nullptr;
    std::map<std::string, ProductDefinition> _definitions;  // by their SKUs
    std::vector<StoreProductRef> _products;
    std::map<std::string, StoreOrder> _open;  // paid, by their transactions
    std::vector<XsollaPurchase> _unknown;     // paid, while their products aren't there yet
    std::optional<std::string> _identity;     // the access token for which the client buys; empty for the device
    bool _loginResolved = false;
    int _attempts = 0;
};

// Puts it in the place of the phone's own store where the rules say so.
class XsollaStoreProvider : public Engine::Component, public ICustomStoreProvider {
public:
    static void Describe(Engine::TypeBuilder<XsollaStoreProvider>& type);
    Engine::Task<Engine::Ref<IStoreController>> ResolveStoreAsync(std::stop_token cancellation) override;

private:
    StoreRules _rules;
};

}  // namespace Orvo::Purchasing
