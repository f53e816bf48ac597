#pragma once

#include "engine/objects/Component.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/WindowController.h"
#include "services/purchasing/LocalStoreBook.h"
#include "services/purchasing/StoreController.h"

namespace Engine {
class Text;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::Purchasing {

// What can go wrong with a store, for designers and tests to choose.
enum class StoreTrouble {
    None = 0,
    Unreachable = 1,          // there is no connection
    Refuse = 2,               // the player's bank says no, also when a subscription is to be renewed, which ends it
    Defer = 3,                // somebody else has to approve the purchase, and has done so when the store is entered next
    Disconnect = 4,           // the player has paid, and the connection is lost before the answer comes
    AnswerLate = 5,
    AnswerTwice = 6,
    DeliverAfterRestart = 7,  // the answer comes at the next start
};

struct LocalStoreProduct {
    static void Describe(Engine::TypeBuilder<LocalStoreProduct>& type);
    std::string ID;
    Localization::EngineLocalizedString Title, Description;
    DataStructures::Decimal Price;
    int Days = 30;  // how long a subscription lasts
    std::string OnlyIn;  // this store
};

// What the local store sells.
class LocalStoreCatalog : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreCatalog>& type);
    const LocalStoreProduct* Find(const std::string& id, std::string_view store) const;
    const std::string& Currency() const { return _currency; }
    // As the player's language writes it.
    std::string PriceText(const LocalStoreProduct& product) const;
    // The same product, as who may end it is asked.
    StoreProduct QuestionToEnd(StoreProduct product) const;

private:
    std::string _currency = "EUR";
    Localization::EngineLocalizedString _priceText;  // with {PRICE}
    Localization::EngineLocalizedString _endText, _endButton;
    std::vector<LocalStoreProduct> _products;
};

// The store of a computer that has none: it asks the player in a window, says that nothing is charged, and keeps its orders in a file, as a
// real one keeps them on its servers. To the game it is a store like any other, with all that can go wrong there. It also stands in for that of
// a phone or a portal, see StoreDevice::WantedStore.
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

    void SetObfuscatedAccountId(const std::string&) override {}  // nobody else buys on this computer
    void UpgradeDowngradeSubscription(const StoreOrder& current, const StoreProductRef& target, SubscriptionReplacementMode mode) override;

protected:
    using Change = std::optional<std::pair<StoreOrder, SubscriptionReplacementMode>>;
    void OnCreate() override;

    Engine::Task<> Sell(StoreProductRef product, Change change = {});
    // Asked before the player is.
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
    // The store, whoever else has a say, and the player. None when all agree.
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
    Engine::Ref<View::WindowDefinition> _dialog;  // where there is none, the player always agrees
    StoreTrouble _trouble = StoreTrouble::None;
    float _answerSeconds = 0;
    float _lateAnswerSeconds = 40;

    bool _isConnected = false;
    bool _isAsking = false;
    RetryPolicy _reconnectPolicy;
    LocalStoreBook _book;
    std::set<std::string> _heldBack;  // orders of which the game hasn't heard yet
    std::vector<ProductDefinition> _definitions;
    std::vector<StoreProductRef> _products;
};

// The store of payment providers on the web, as far as it can be had here.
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
    std::string _address;  // of its first page
    ComplianceCheck _check;
};

// Asks whether the player wants the product, and tells him that this is a game.
class LocalStoreWindow : public View::WindowController<StoreProduct> {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreWindow>& type);

protected:
    void PrepareToOpenWindow(const StoreProduct& product) override;

private:
    Engine::Ref<Engine::Text> _title, _description, _price;
};

}  // namespace Orvo::Purchasing
