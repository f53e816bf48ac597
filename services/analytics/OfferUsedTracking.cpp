#include "services/analytics/AAnalyticsModule.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"
#include "services/purchasing/offers/OfferButtons.h"

namespace Orvo::Analytics {

using namespace Purchasing;

// Logs the same event for every offer that a player takes, for real and virtual currency alike, so that offers can be compared.
class OfferUsedTracking : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<Offers::OfferConsumedEvent>([this](const Offers::OfferConsumedEvent& event) { Report(event.OfferID); });
        Core::AGame::WhenService<ILocallyInitiatedPurchases>().Then({this, &OfferUsedTracking::ListenTo});
    }

private:
    void ListenTo(ILocallyInitiatedPurchases& purchases) {
        On(purchases.OnLocallyInitializedPurchaseClaimed(),
           [this](const StoreProduct& product, const StoreOrder&) { Report(product.Definition.Id); });
    }
    void Report(const std::string& offer) { Analytics().LogEvent("OfferConsumed").Param("offer", offer); }
};
static const Engine::Described<OfferUsedTracking> described;

}  // namespace Orvo::Analytics
