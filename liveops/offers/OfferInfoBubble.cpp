#include "liveops/offers/OfferInfoBubble.h"

#include "engine/types/Type.h"
#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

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
    type.Field<&OfferInfoBubbleButton::_card>();
}
void OfferInfoBubbleController::Describe(Engine::TypeBuilder<OfferInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Field<&OfferInfoBubbleController::_offerDisplay>();
}
static const Engine::Described<OfferInfoBubbleButton> button;
static const Engine::Described<OfferInfoBubbleController> bubble;

}  // namespace Orvo::UniversalOffers
