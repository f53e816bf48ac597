/*
 * Connects an offer's card to a bubble with more details. On a click, the button decides whether
 * its own bubble or the one of the reward's button is shown. Its own definition carries the card's
 * current offer as data, and the controller passes that offer on to the display in the bubble.
 */
#include "engine/types/Type.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

using OfferInfoBubbleDefinition = InfoBubbles::RuntimeInfoBubbleDefinition<Engine::Ref<IBaseOffer>>;

class OfferDisplay;

// When clicked, shows more information about an offer than the offer's card. If the offer has no description, shows the description of its reward.
class OfferInfoBubbleButton : public InfoBubbles::BaseInfoBubbleButton<Engine::Ref<IBaseOffer>> {
public:
    static void Describe(Engine::TypeBuilder<OfferInfoBubbleButton>& type) {
        BaseInfoBubbleButton::Describe(type);
        type.Fields<&OfferInfoBubbleButton::_card, &OfferInfoBubbleButton::_goods>();
    }
    void OnPointerClick(Engine::PointerEvent&) override {
        // An offer counts as described only if the card is set, shows an offer, and that offer's
        // visuals have a description.
        bool isDescribed = _card && _card->Offer() && !_card->Offer()->VisualBundle().Description.IsEmpty();
        // The reward's button is looked up only for an offer without a description. If there is no
        // such button either, this button is used, and its definition is null.
        auto* rewardButton = !isDescribed && _goods ? _goods->GetComponentInChildren<InfoBubbles::AInfoBubbleButton>() : nullptr;
        (rewardButton ? rewardButton : this)->TryShowBubble();
    }

protected:
    InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        IBaseOffer* offer = _card ? _card->Offer() : nullptr;
        if (!offer || offer->VisualBundle().Description.IsEmpty()) return nullptr;
        // Set at each request and before the base call, because the card may show another offer by
        // now.
        Data = offer;
        return BaseInfoBubbleButton::TryGetBubbleDefinition();
    }

private:
    Engine::Ref<OfferDisplay> _card;
    Engine::Ref<Engine::StageObject> _goods;
};

class OfferInfoBubbleController : public InfoBubbles::AInfoBubbleController<OfferInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<OfferInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>();
        type.Field<&OfferInfoBubbleController::_offerDisplay>();
    }

protected:
    void SetDefinition(const OfferInfoBubbleDefinition& definition) override {
        if (_offerDisplay) _offerDisplay->SetInstance(definition.Data().Get());
    }

private:
    Engine::Ref<OfferDisplay> _offerDisplay;
};

}  // namespace Orvo::UniversalOffers
