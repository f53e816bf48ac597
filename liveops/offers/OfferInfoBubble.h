#pragma once

#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

class OfferDisplay;
using OfferInfoBubbleDefinition = InfoBubbles::RuntimeInfoBubbleDefinition<Engine::Ref<IBaseOffer>>;

// Shows more information about an offer than its card when it is clicked. An offer without a description shows that of its reward.
class OfferInfoBubbleButton : public InfoBubbles::BaseInfoBubbleButton<Engine::Ref<IBaseOffer>> {
public:
    static void Describe(Engine::TypeBuilder<OfferInfoBubbleButton>& type);
    void OnPointerClick(Engine::PointerEvent&) override;

protected:
    InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<OfferDisplay> _card;
    Engine::Ref<Engine::StageObject> _goods;
};

class OfferInfoBubbleController : public InfoBubbles::AInfoBubbleController<OfferInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<OfferInfoBubbleController>& type);

protected:
    void SetDefinition(const OfferInfoBubbleDefinition& definition) override;

private:
    Engine::Ref<OfferDisplay> _offerDisplay;
};

}  // namespace Orvo::UniversalOffers
