/*
 * Reports offers to analytics: displayed popups as engagement, and purchases as something earned
 * and, where amounts were paid, something spent. The purchase listener is added through
 * WhenService, once there is an OfferManager, while the popup event is subscribed to directly.
 */
#include "engine/types/Type.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/OfferViews.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Orvo::UniversalOffers {

using namespace Analytics;

static ClaimMethod MethodOf(PricingType type) {
    switch (type) {
        case PricingType::VirtualCurrency: return ClaimMethod::Currency;
        case PricingType::Advert:
        // An offer that costs both an ad and currency is reported as an ad.
        case PricingType::AdvertVirtualCurrency: return ClaimMethod::Ad;
        case PricingType::RealCurrency: return ClaimMethod::IAP;
        // Each type not listed above ends up here, so a new paid type needs its own case.
        default: return ClaimMethod::Free;
    }
}

class OffersAnalyticsModule : public AAnalyticsModule {
public:
    static void Describe(Engine::TypeBuilder<OffersAnalyticsModule>& type) { type.Field<&OffersAnalyticsModule::_reportedElsewhere>(); }

protected:
    void RegisterListeners() override {
        Core::AGame::WhenService<OfferManager>().Then({this, &OffersAnalyticsModule::OnOffers});
        On<EventOfferPopupDisplayed>([this](const auto& event) {
            LogEngagementAction(Analytics(), "offer", event.OpenedByPlayer ? "opened" : "shown")
                .TargetId(event.OfferID)
                .TargetDetail(event.LocationID);
        });
    }

private:
    void OnOffers(OfferManager& offers) {
        On(offers.OfferPurchased, [this](const PurchaseContext& purchase) {
            auto sells = [&](const auto& provider) { return provider && provider->TryGetOffer(purchase.OfferID); };
            // One listed provider that knows the offer is enough to skip the whole report, both
            // the earned and the spent part.
            if (std::ranges::any_of(_reportedElsewhere, sells)) return;
            auto earned = LogEconomyEarn(Analytics(), "offer", MethodOf(purchase.Pricing.Type()))
                              .SourceId(purchase.OfferID)
                              .Param("location_id", purchase.LocationID);
            std::string product = purchase.Pricing.ProductID();
            if (!product.empty()) earned.Param("product_id", product);
            earned.ParamReward(purchase.RewardInstance);
            // An offer for 100 coins is logged as earned and as spent. One without such prices is
            // only logged as earned, with the product ID if it has one.
            if (purchase.Pricing.Prices().empty()) return;
            LogEconomySpend(Analytics(), "offer_purchase")
                .SinkId(purchase.OfferID)
                .Param("location_id", purchase.LocationID)
                .ParamAmounts(purchase.Pricing.Prices());
        });
    }

    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _reportedElsewhere;  // offers whose feature reports their purchases itself
};

}  // namespace Orvo::UniversalOffers
