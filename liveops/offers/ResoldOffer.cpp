#include "liveops/offers/ResoldOffer.h"

#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

const std::string& AResoldOffer::OfferID() const {
    static const std::string none;
    return Original() ? Original()->OfferID() : none;
}

const PricingData& AResoldOffer::Pricing() const {
    static const PricingData notForSale;
    return Original() ? Original()->Pricing() : notForSale;
}

void AResoldOffer::CountPurchase(int count) {
    if (count > 0) _sold = Original();
    if (_sold) _sold->CountPurchase(count);
    Remember(count);
}

void ResoldOfferController::SetOffer(AResoldOffer* offer) {
    _offer = offer;
    ShowAgain();
}

void ResoldOfferController::OnShow() {
    AViewBehaviour::OnShow();
    if (_offer && _offer->Provider()) ListenWhileShown(_offer->Provider()->OnStateChangedSignal, {this, &ResoldOfferController::Refresh});
    Refresh();
}

void ResoldOfferController::Refresh() {
    if (_display) _display->SetInstance(_offer.Get());
}

void ResoldOfferController::Describe(Engine::TypeBuilder<ResoldOfferController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ResoldOfferController::_display>();
}

}  // namespace Orvo::UniversalOffers
