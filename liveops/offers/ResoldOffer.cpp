/*
 * Forwards the questions about an offer to what the provider currently sells, so the answers can
 * change between two calls. CountPurchase is the exception: it remembers the offer that was sold.
 * The controller hands the resold offer to its display again when the provider signals a change
 * while the view is shown.
 */
#include "liveops/offers/ResoldOffer.h"

#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

const std::string& AResoldOffer::OfferID() const {
    static const std::string empty;
    return OriginalOffer() ? OriginalOffer()->OfferID() : empty;
}

const PricingData& AResoldOffer::Pricing() const {
    static const PricingData notForSale;
    return OriginalOffer() ? OriginalOffer()->Pricing() : notForSale;
}

void AResoldOffer::CountPurchase(int count) {
    // A negative count takes back a purchase, so it must reach the offer that was sold, even if
    // the provider has moved on since.
    if (count > 0) _lastSoldOffer = OriginalOffer();
    if (_lastSoldOffer) _lastSoldOffer->CountPurchase(count);
    RecordPurchase(count);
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
