#pragma once

#include "services/purchasing/SimulatedStore.h"

namespace Orvo::Purchasing {

// Simulates the phone's own store on a computer. It saves its orders in a file. It can use the name and the products of other stores, see
// StoreDevice::WantedStore.
class LocalStore : public ASimulatedStore, public IStoreController, public IGooglePlayStoreService {
public:
    static void Describe(Engine::TypeBuilder<LocalStore>& type);
    static constexpr const char* Name = "fake";

    // Returns the orders as they are now.
    LocalStoreBook Book() const;

    std::string StoreName() const override;
    Engine::Task<> Connect() override;
    Engine::Task<std::vector<StoreProduct>> LoadProducts(std::vector<ProductDefinition> definitions) override;
    Engine::Task<std::vector<StoreOrder>> LoadOrders(std::vector<StoreProductRef> products) override;
    Engine::Task<StoreOrder> Purchase(PurchaseRequest request) override;
    bool IsAskingPlayer() const override { return IsAsking(); }
    Engine::Task<> Confirm(StoreOrder order) override;
    bool CanEndSubscription(const std::string& productId) const override { return FindRenewingOrder(productId).has_value(); }
    void EndSubscription(const StoreProductRef& product) override { AskWhetherToEnd(product); }
    IGooglePlayStoreService* GooglePlay() override { return this; }

    void SetObfuscatedAccountId(const std::string&) override {}  // there is only one account on this computer

protected:
    void OnCreate() override;

private:
    void ThrowIfNotForSale(const PurchaseRequest& request) const;
    LocalOrder Charge(const PurchaseRequest& request, LocalOrder order) const;
    Engine::Task<> ReportTwice(StoreOrder order);
    void RenewSubscriptions() const;
    std::optional<LocalOrder> FindRenewingOrder(const std::string& productId) const;
    Engine::Task<> AskWhetherToEnd(StoreProductRef product);
    static StoreOrder ToOrder(const LocalOrder& order, const StoreProductRef& product);

    std::string _ordersName;  // the orders are saved in store-NAME.json; empty: in store.json. Simulated other stores use their own names
};

// Simulates the web shop with payment providers.
class LocalWebShop : public LocalStore, public IPaymentProviderService {
public:
    static void Describe(Engine::TypeBuilder<LocalWebShop>& type);
    std::string StoreName() const override { return "PaymentProvider"; }
    IPaymentProviderService* PaymentProviders() override { return this; }
    Engine::Task<StoreOrder> Purchase(PurchaseRequest request) override;

    void SetComplianceCheck(ComplianceCheck check) override { _check = std::move(check); }
    void SetPresentation(CheckoutMode, const std::string&) override {}  // everything is shown in the game
    Engine::Task<EligibleProviders> QueryEligibleProviders() override { co_return EligibleProviders{_providers}; }
    Engine::Task<> OpenStartPage() override;

private:
    std::vector<std::string> _providers;
    std::string _address;  // URL of the start page
    ComplianceCheck _check;
};

}  // namespace Orvo::Purchasing
