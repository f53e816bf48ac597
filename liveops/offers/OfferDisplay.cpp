#include "liveops/offers/OfferDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "liveops/offers/OfferPurchase.h"

namespace Orvo::UniversalOffers {

void OfferDisplay::OnCreate() {
    if (_purchaseButton) _purchaseButton->Clicked.AddListener({this, &OfferDisplay::OnClicked});
}

void OfferDisplay::SetInstance(IBaseOffer* offer) {
    _offer = offer;
    for (std::size_t i = 0; i < _currencyPriceDisplays.size(); ++i) {
        bool hasPrice = offer && i < offer->Prices().size();
        if (!_currencyPriceDisplays[i]) continue;
        _currencyPriceDisplays[i]->GetObject().SetActive(hasPrice);
        if (hasPrice) _currencyPriceDisplays[i]->SetAmount(offer->Prices()[i]);
    }
    if (_purchaseButton) _purchaseButton->SetInteractable(offer && offer->IsAvailable());
}

void OfferDisplay::OnClicked() {
    if (!_offer || TryPurchaseOffer(*_offer) != OfferPurchaseFailureReason::InsufficientFunds) return;
    Currencies::IShopping::TryOpenShopForMissing(_offer->Prices());
}

void OfferDisplay::Describe(Engine::TypeBuilder<OfferDisplay>& type) {
    type.Field("purchaseButton", &OfferDisplay::_purchaseButton);
    type.Field("currencyPriceDisplays", &OfferDisplay::_currencyPriceDisplays);
}
static const Engine::Described<OfferDisplay> described;

}  // namespace Orvo::UniversalOffers
