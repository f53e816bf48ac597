/*
 * Turns claimed and restored purchases into "__iap__" events for SingularManager. Both signals
 * lead to Report, which works out the gross and net price, picks the one that counts as revenue
 * and adds the receipt if the order has one. Whether the event is really sent depends on the
 * consent check in SendEvent.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "services/attribution/SingularManager.h"
#include "services/purchasing/IAPCharges.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"

namespace Orvo::External::Singular {

using namespace Purchasing;
using Core::AGame;
using Engine::Json;

// Reports the revenue of each purchase to the attribution service, optionally without the store's share and taxes. Restored purchases count
// as no revenue.
class SingularPurchaseTracker : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SingularPurchaseTracker>& type) {
        using Self = SingularPurchaseTracker;
        type.Fields<&Self::_trackRestoredPurchase, &Self::_iapCharges, &Self::_replaceOriginalRevenueWithNetRevenue, &Self::_addNetRevenueAttribute,
                    &Self::_addGrossRevenueAttribute>();
    }

protected:
    void OnCreate() override { AGame::WhenService<ILocallyInitiatedPurchases>().Then({this, &SingularPurchaseTracker::ListenTo}); }

private:
    void ListenTo(ILocallyInitiatedPurchases& purchases) {
        purchases.OnLocallyInitializedPurchaseClaimed().AddListener({this, &SingularPurchaseTracker::OnClaimed});
        purchases.OnRestorePurchaseClaimed().AddListener({this, &SingularPurchaseTracker::OnRestored});
    }
    void OnClaimed(const StoreProduct& product, const StoreOrder& order) { Report(product, order, false); }
    void OnRestored(const StoreProduct& product, const StoreOrder& order) {
        if (_trackRestoredPurchase) Report(product, order, true);
    }

    // Rounds to two decimals: 3.4965 becomes 349.65, then 350, then 3.5. Without charges the price
    // is returned as it is, so net equals gross.
    double NetRevenue(const ProductMetadata& product) const {
        double price = static_cast<double>(product.LocalizedPrice);
        return _iapCharges ? std::nearbyint(_iapCharges->GetPriceWithoutCharges(price, product.IsoCurrencyCode) * 100) / 100 : price;
    }

    void Report(const StoreProduct& product, const StoreOrder& order, bool isRestored) {
        auto* manager = AGame::Service<SingularManager>();
        if (!manager) return;
        double gross = static_cast<double>(product.Metadata.LocalizedPrice), net = NetRevenue(product.Metadata);
        // A restored purchase reports 0, whatever the setting for net revenue says.
        double revenue = isRestored ? 0 : _replaceOriginalRevenueWithNetRevenue ? net : gross;
        Json event = {
            {"sandbox", false}, {"is_revenue_event", true}, {"r", revenue}, {"pcc", product.Metadata.IsoCurrencyCode}, {"pk", product.Definition.Id}};
        if (_addNetRevenueAttribute) event["net_r"] = net;
        if (_addGrossRevenueAttribute) event["gross_r"] = gross;
        // The receipt is added only if the transaction has an ID too.
        if (!order.Receipt.empty() && !order.TransactionID.empty()) AddReceipt(order.Receipt, event);
        manager->SendEvent("__iap__", event);
    }

    static void AddReceipt(const std::string& receipt, Json& event) {
        // With false as the last argument, invalid text gives a discarded value instead of an
        // exception. The check for an object catches this as well as valid JSON of another kind,
        // such as an array.
        Json parsed = Json::parse(receipt, nullptr, false);
        if (!parsed.is_object()) Debug::LogWarning("[SingularPurchaseTracker] The receipt isn't valid JSON");
        else if (auto signature = parsed.find("signature"); signature != parsed.end() && signature->is_string())
            event["receipt_signature"] = *signature;
        // Sends the original text, not the parsed one, and does so even if parsing failed.
        event["receipt"] = WithoutLineBreaks(receipt);
    }

    // Removes escaped line breaks: any number of backslashes followed by "n".
    static std::string WithoutLineBreaks(std::string_view text) {
        std::string remaining;
        for (std::size_t i = 0; i < text.size(); ++i) {
            // The end of the run of backslashes that starts at i. It equals i if there is no
            // backslash, and the size of the text if only backslashes follow.
            std::size_t end = std::min(text.find_first_not_of('\\', i), text.size());
            if (end > i && end < text.size() && text[end] == 'n') {
                // Skips the run and the "n". In a\\\nb the run starts at 1 and end is 4, so the
                // loop goes on with "b" at 5.
                i = end;
                continue;
            }
            // Copies any other run whole, or one character if there is no run. An "n" without a
            // backslash before it is kept this way.
            remaining += text.substr(i, std::max(end - i, std::size_t(1)));
            // Stops one short of the next unread character, because the loop adds 1.
            i = std::max(end, i + 1) - 1;
        }
        return remaining;
    }

    bool _trackRestoredPurchase = true;
    Engine::Ref<IAPChargesDefinition> _iapCharges;
    bool _replaceOriginalRevenueWithNetRevenue = true;
    bool _addNetRevenueAttribute = false;
    bool _addGrossRevenueAttribute = true;
};

}  // namespace Orvo::External::Singular
