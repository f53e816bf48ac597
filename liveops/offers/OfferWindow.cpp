/*
 * Connects a window to the slot that shows an offer's view, and checks whether offers can be
 * bought. The slot is filled before the window opens and cleared when it has closed, and its close
 * signal closes the window.
 */
#include "liveops/offers/OfferWindow.h"

#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

void OfferWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_content) _content->SignalCloseWindow.AddListener({this, &OfferWindowController::OnDone});
}

void OfferWindowController::PrepareToOpenWindow(const OfferWindowContext& context) {
    if (_content) _content->Show(context.View, context.Data, context.OpenedByPlayer);
}

void OfferWindowController::OnWindowClosed(bool onPreload) {
    if (_content) _content->Clear();
    WindowController::OnWindowClosed(onPreload);
}

bool OfferProviderAvailabilityCondition::EvaluationMethod(const Engine::Ref<ABaseOfferDefinitionProvider>& provider) const {
    // A missing provider or one without a current offer counts as unavailable instead of being
    // skipped, so one such entry fails a condition that needs all offers.
    IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
    return offer && offer->IsAvailable();
}

void OfferWindowController::Describe(Engine::TypeBuilder<OfferWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&OfferWindowController::_content>();
}
void OfferProviderAvailabilityCondition::Describe(Engine::TypeBuilder<OfferProviderAvailabilityCondition>& type) {
    type.SaveName("OffAvailCond").Base<ACompoundCondition>();
    type.Field("offers", &OfferProviderAvailabilityCondition::_offerProviders);
    type.Saved("Offers", &OfferProviderAvailabilityCondition::_offerProviders);
}

}  // namespace Orvo::UniversalOffers
