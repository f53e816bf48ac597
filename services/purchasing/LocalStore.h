#pragma once

#include "engine/objects/Component.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/window/WindowController.h"
#include "services/purchasing/LocalStoreBook.h"
#include "services/purchasing/StoreController.h"

namespace Orvo::Purchasing {

// Simulated errors of the store, for designers and tests.
enum class StoreTrouble {
    None = 0,
    Unreachable = 1,  // there is no connection
    Refuse = 2,       // the payment is declined; subscriptions aren't renewed and end
    Defer = 3,        // another person has to approve the purchase, which happens at the next connection
    Disconnect = 4,   // the connection is lost after the payment, before the answer arrives
    AnswerLate = 5,
    AnswerTwice = 6,
    DeliverAfterRestart = 7,  // the answer arrives after the next start
};

struct LocalStoreProduct {
    static void Describe(Engine::TypeBuilder<LocalStoreProduct>& type);
    std::string ID;
    Localization::EngineLocalizedString Title, Description;
    DataStructures::Decimal Price;
    int Days = 30;       // length of a subscription period
    std::string OnlyIn;  // name of the only store that sells the product; empty: all stores
};

// The products of the local store.
class LocalStoreCatalog : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreCatalog>& type);
    const LocalStoreProduct* Find(const std::string& id, std::string_view store) const;
    const std::string& Currency() const { return _currency; }
    // Returns the price in the format of the player's language.
    std::string PriceText(const LocalStoreProduct& product) const;
    // Returns the product with the texts that ask whether to end its subscription.
    StoreProduct QuestionToEnd(StoreProduct product) const;

private:
    std::string _currency = "EUR";
    Localization::EngineLocalizedString _priceText;  // parameter: PRICE
    Localization::EngineLocalizedString _endText, _endButton;
    std::vector<LocalStoreProduct> _products;
};

// Simulates a store on a computer. It asks the player in a window, charges nothing, and saves its orders in a file. It can also simulate
// other stores, see StoreDevice::WantedStore.
class LocalStore : public Engine::Component, public IStoreController, public IGooglePlayStoreService {
public:
    static void Describe(Engine::TypeBuilder<LocalStore>& type);
    static constexpr const char* Name = "fake";

    StoreTrouble Trouble() const { return _trouble; }
    void SetTrouble(StoreTrouble trouble) { _trouble = trouble; }
    const LocalStoreBook& Book() const { return _book; }

    std::string StoreName() const override;
    Engine::Task<> Connect(RetryPolicy policy) override;
    void SetReconnectPolicy(RetryPolicy policy) override { _reconnectPolicy = policy; }
    void FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) override;
    void FetchPurchases() override { SendPurchases(); }
    std::vector<StoreProductRef> GetProducts() const override { return _products; }
    StoreProductRef GetProduct(const std::string& id) const override;
    std::vector<StoreOrder> GetPurchases() const override;
    void Purchase(const StoreProductRef& product) override { Sell(product); }
    bool IsAskingPlayer() const override { return _isAsking; }
    void ConfirmPurchase(const StoreOrder& order) override { Confirm(order); }
    void RestoreTransactions(Engine::Action<bool, const std::string&> completed) override { Restore(std::move(completed)); }
    bool CanEndSubscription(const std::string& productId) const override { return FindRenewed(productId); }
    void EndSubscription(const std::string& productId) override { AskWhetherToEnd(productId); }
    IGooglePlayStoreService* GooglePlay() override { return this; }

    void SetObfuscatedAccountId(const std::string&) override {}  // there is only one account on this computer
    void UpgradeDowngradeSubscription(const StoreOrder& current, const StoreProductRef& target, SubscriptionReplacementMode mode) override;

protected:
    using Change = std::optional<std::pair<StoreOrder, SubscriptionReplacementMode>>;
    void OnCreate() override;

    Engine::Task<> Sell(StoreProductRef product, Change change = {});
    // Returns whether the purchase may continue. Called before the player is asked.
    virtual Engine::Task<bool> MaySell(StoreProductRef) { co_return true; }

private:
    bool IsReachable() const { return _trouble != StoreTrouble::Unreachable; }
    void Enter();
    void Disconnect();
    Engine::Task<> KeepTrying();
    Engine::Task<> SendProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy);
    Engine::Task<> SendPurchases();
    void TranslateProducts();

    struct Refusal {
        PurchaseFailureReason Reason;
        std::string Details;
    };
    // Checks whether the store, MaySell and the player agree. Returns null if they do.
    Engine::Task<std::optional<Refusal>> AskAll(StoreProductRef product, Change change);
    Engine::Task<bool> AskPlayer(StoreProduct product);
    std::optional<PurchaseFailureReason> ReasonToRefuse(const StoreProduct& product, const Change& change) const;
    LocalOrder NewOrder(const StoreProduct& product, const Change& change) const;
    void RenewSubscriptions();
    const LocalOrder* FindRenewed(const std::string& productId) const;
    Engine::Task<> AskWhetherToEnd(std::string productId);
    Engine::Task<> Deliver(StoreOrder order, StoreTrouble trouble);
    Engine::Task<> Confirm(StoreOrder order);
    Engine::Task<> Restore(Engine::Action<bool, const std::string&> completed);
    StoreOrder ToOrder(const LocalOrder& order) const;

    Engine::Ref<LocalStoreCatalog> _catalog;
    Engine::Ref<View::WindowDefinition> _dialog;  // without a dialog the player always agrees
    StoreTrouble _trouble = StoreTrouble::None;
    float _answerSeconds = 0;
    float _lateAnswerSeconds = 40;
    std::string _ordersName;  // the orders are saved in store-NAME.json; empty: in store.json. Simulated other stores use their own names

    bool _isConnected = false;
    bool _isAsking = false;
    RetryPolicy _reconnectPolicy;
    LocalStoreBook _book;
    std::set<std::string> _heldBack;  // orders that the game hasn't received yet
    std::vector<ProductDefinition> _definitions;
    std::vector<StoreProductRef> _products;
};

// Simulates the web shop with payment providers.
class LocalWebShop : public LocalStore, public IPaymentProviderService {
public:
    static void Describe(Engine::TypeBuilder<LocalWebShop>& type);
    std::string StoreName() const override { return "PaymentProvider"; }
    IPaymentProviderService* PaymentProviders() override { return this; }

    void SetComplianceCheck(ComplianceCheck check) override { _check = std::move(check); }
    void SetPresentation(CheckoutMode, const std::string&) override {}  // everything is shown in the game
    Engine::Task<EligibleProviders> QueryEligibleProviders() override { co_return EligibleProviders{_providers}; }
    Engine::Task<> RedirectToWebshop(std::string catalogListingId) override;
    void PurchaseVia(const std::string& catalogListingId, const std::string& paymentProvider) override;

protected:
    Engine::Task<bool> MaySell(StoreProductRef product) override;

private:
    StoreProductRef Find(const std::string& catalogListingId) const;

    std::vector<std::string> _providers;
    std::string _address;  // URL of the start page
    ComplianceCheck _check;
};

// Asks the player to confirm a purchase, and explains that nothing is charged.
class LocalStoreWindow : public View::WindowController<StoreProduct> {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreWindow>& type);

protected:
    void PrepareToOpenWindow(const StoreProduct& product) override;

private:
    Engine::Ref<Engine::Text> _title, _description, _price;
};

}  // namespace Orvo::Purchasing
