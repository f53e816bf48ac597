#include "liveops/offers/OfferInfoBubble.h"

#include "engine/types/Type.h"
#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

void OfferInfoBubbleButton::OnPointerClick(Engine::PointerEvent&) {
    bool isDescribed = _card && _card->Offer() && !_card->Offer()->VisualBundle().Description.IsEmpty();
    auto* goods = !isDescribed && _goods ? _goods->GetComponentInChildren<InfoBubbles::AInfoBubbleButton>() : nullptr;
    (goods ? goods : this)->TryShowBubble();
}

InfoBubbles::InfoBubbleDefinitionRef OfferInfoBubbleButton::TryGetBubbleDefinition() {
    IBaseOffer* offer = _card ? _card->Offer() : nullptr;
    if (!offer || offer->VisualBundle().Description.IsEmpty()) return nullptr;
    Data = offer;
    return BaseInfoBubbleButton::TryGetBubbleDefinition();
}

void OfferInfoBubbleController::SetDefinition(const OfferInfoBubbleDefinition& definition) {
    if (_offerDisplay) _offerDisplay->SetInstance(definition.Data().Get());
}

void OfferInfoBubbleButton::Describe(Engine::TypeBuilder<OfferInfoBubbleButton>& type) {
    BaseInfoBubbleButton::Describe(type);
    type.Fields<&OfferInfoBubbleButton::_card, &OfferInfoBubbleButton::_goods>();
}
void OfferInfoBubbleController::Describe(Engine::TypeBuilder<OfferInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Field<&OfferInfoBubbleController::_offerDisplay>();
}

}  // namespace Orvo::UniversalOffers
