/*
 * Turns purchase signals into analytics events: "add_to_cart" when a purchase starts, and a
 * monetization event with price and revenue when one is granted. Grants are taken from
 * ILocallyInitiatedPurchases, which separates own purchases from restored ones. The general result
 * event serves as a substitute only if that service doesn't exist, so that one purchase isn't
 * reported by both paths.
 */
#include "framework/core/text/Debug.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/purchasing/IAPCharges.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"
#include "services/purchasing/ProductCatalog.h"

namespace Orvo::Purchasing::Analytics {

using namespace Orvo::Analytics;
using Core::AGame;

// Reports each started purchase, and each granted one.
class PurchasingAnalyticsModule : public AAnalyticsModule {
public:
    static void Describe(Engine::TypeBuilder<PurchasingAnalyticsModule>& type) {
        using Self = PurchasingAnalyticsModule;
        type.Fields<&Self::_trackRestoredPurchase, &Self::_iapCharges, &Self::_addNetRevenue, &Self::_addNetRevenueInUSD,
                    &Self::_addGrossRevenueInUSD>();
    }

protected:
    void RegisterListeners() override {
        AGame::WhenService<IPurchasingManager>().Then({this, &PurchasingAnalyticsModule::ListenToStore});
        AGame::WhenService<ILocallyInitiatedPurchases>().Then({this, &PurchasingAnalyticsModule::ListenToOwnPurchases});
    }

private:
    void ListenToStore(IPurchasingManager& purchasing) {
        On(purchasing.OnInitiatingPurchaseEvent(), [this](const std::string& id, const StoreProduct& product) { ReportBegun(id, product); });
        On(purchasing.OnPurchaseResultEvent(), [this](const StoreProduct& product, bool isPurchased, bool, PurchaseFailureReason) {
            // The service is looked up at each result, not when listening starts, so it may be
            // registered later than the store. This signal carries no order, so the report has an
            // empty transaction ID.
            if (isPurchased && !AGame::Service<ILocallyInitiatedPurchases>()) Report(product, nullptr, "Unknown");
        });
    }
    void ListenToOwnPurchases(ILocallyInitiatedPurchases& purchases) {
        On(purchases.OnLocallyInitializedPurchaseClaimed(),
           [this](const StoreProduct& product, const StoreOrder& order) { Report(product, &order, "No"); });
        On(purchases.OnRestorePurchaseClaimed(), [this](const StoreProduct& product, const StoreOrder& order) {
            if (_trackRestoredPurchase) Report(product, &order, "Yes");
        });
    }

    void ReportBegun(const std::string& id, const StoreProduct& product) {
        const ProductMetadata& metadata = product.Metadata;
        // The value is a tenth of the local price: 10.00 is sent as 1.0. The doubled braces are
        // escapes of fmt, so the product "gems" gives [{"item_id":"gems"}].
        Analytics()
            .LogEvent("add_to_cart")
            .Param("product_id", id)
            .Param("currency", metadata.IsoCurrencyCode)
            .Param("value", static_cast<double>(metadata.LocalizedPrice) * 0.1)
            .Param("items", fmt::format(R"([{{"item_id":"{}"}}])", product.Definition.Id))
            .Param("sandbox", 0);
    }

    static std::string_view StoreOf() {
        // The active store's name is asked of IAPManager, hence the cast. With another kind of
        // manager, or none, the result is "google".
        auto* purchasing = Engine::As<IAPManager>(AGame::Service<IPurchasingManager>());
        return purchasing && PurchasingUtils::IsAppleStore(purchasing->ActiveStoreName()) ? "apple" : "google";
    }

    void Report(const StoreProduct& product, const StoreOrder* order, std::string_view restored) {
        const ProductMetadata& metadata = product.Metadata;
        double price = static_cast<double>(metadata.LocalizedPrice);
        // The price is passed in millionths: 4.99 becomes 4990000. Rounding matters because the
        // product of two doubles can lie just below the whole number, and cutting it off would
        // lose one.
        auto event = LogMonetizationPurchase(Analytics(), product.Definition.Id, std::llround(price * 1'000'000), metadata.IsoCurrencyCode, StoreOf(),
                                             order ? order->TransactionID : "");
        event.Restored(restored);
        if (!metadata.LocalizedTitle.empty()) event.ProductName(metadata.LocalizedTitle);
        event.Sandbox(0);
        // Rounds the net price to hundredths: 6.993 becomes 699.3, then 699, then 6.99. Without a
        // charges definition the net price equals the full price.
        double net = _iapCharges ? std::nearbyint(_iapCharges->GetPriceWithoutCharges(price, metadata.IsoCurrencyCode) * 100) / 100 : price;
        if (_addNetRevenue) event.NetRevenueLocal(net);
        if (_addNetRevenueInUSD) event.NetRevenue(ConvertToUSD(product, net));
        if (_addGrossRevenueInUSD) event.PriceUsd(ConvertToUSD(product, price));
    }

    // Returns -1 and logs an error if there are no conversions or the currency can't be converted.
    // Report doesn't stop then: the revenue field gets the -1.
    static double ConvertToUSD(const StoreProduct& product, double price) {
        auto* purchasing = AGame::Service<IPurchasingManager>();
        auto* conversions = purchasing ? purchasing->PriceConversions() : nullptr;
        // The comma operator logs first and then yields -1 as the result.
        if (!conversions) return Debug::LogError("[PurchasingAnalyticsModule]: PriceConversions not assigned on the IAP manager"), -1;
        if (auto converted = conversions->TryGetPriceInUSD(price, product.Metadata.IsoCurrencyCode)) return *converted;
        Debug::LogError(fmt::format("[PurchasingAnalyticsModule]: Failed to convert price to USD for product {} with price {} {}",
                                    product.Definition.Id, price, product.Metadata.IsoCurrencyCode));
        return -1;
    }

    // If false, restored purchases aren't reported at all. Grants reported as "Unknown" don't
    // depend on it.
    bool _trackRestoredPurchase = true;
    Engine::Ref<IAPChargesDefinition> _iapCharges;
    // Both net fields start from the price after _iapCharges, the gross one from the full price.
    bool _addNetRevenue = false;
    bool _addNetRevenueInUSD = true;
    bool _addGrossRevenueInUSD = true;
};

}  // namespace Orvo::Purchasing::Analytics
