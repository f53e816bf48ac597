#include "liveops/offers/OfferWindow.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"

namespace Orvo::UniversalOffers {

void OfferWindowController::PrepareToOpenWindow() {
    if (_display) _display->PurchasedSignal.AddListener({this, &OfferWindowController::OnPurchased});
}

void OfferWindowController::OnWindowOpened() {
    WindowController::OnWindowOpened();
    if (!_display || !_display->Offer()) return;
    EventOfferPopupDisplayed event;
    event.OfferID = _display->Offer()->OfferID();
    Core::AGame::GlobalEventAggregator().Trigger(event);
}

bool OfferProviderAvailabilityCondition::EvaluationMethod(
    const Engine::Ref<ABaseOfferDefinitionProvider>& provider) const {
    IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
    return offer && offer->IsAvailable();
}

void OfferWindowController::Describe(Engine::TypeBuilder<OfferWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field("display", &OfferWindowController::_display);
}
void OfferProviderAvailabilityCondition::Describe(Engine::TypeBuilder<OfferProviderAvailabilityCondition>& type) {
    type.SaveName("OffAvailCond").Base<ACompoundCondition>();
    type.Field("offers", &OfferProviderAvailabilityCondition::_offerProviders);
    type.Saved("Offers", &OfferProviderAvailabilityCondition::_offerProviders);
}
static const Engine::Described<OfferWindowController> window;
static const Engine::Described<OfferProviderAvailabilityCondition> condition;

}  // namespace Orvo::UniversalOffers
