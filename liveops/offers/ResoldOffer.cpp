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
    SetListening(false);
    _offer = offer;
    if (IsVisible()) SetListening(true);
    Refresh();
}

void ResoldOfferController::OnShow() {
    AViewBehaviour::OnShow();
    SetListening(true);
    Refresh();
}

void ResoldOfferController::OnHide() {
    SetListening(false);
    AViewBehaviour::OnHide();
}

void ResoldOfferController::SetListening(bool isListening) {
    if (_offer && _offer->Provider()) View::Listen(_offer->Provider()->OnStateChangedSignal, isListening, this, &ResoldOfferController::Refresh);
}

void ResoldOfferController::Refresh() {
    if (_display) _display->SetInstance(_offer.Get());
}

void ResoldOfferController::Describe(Engine::TypeBuilder<ResoldOfferController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ResoldOfferController::_display>();
}

}  // namespace Orvo::UniversalOffers
