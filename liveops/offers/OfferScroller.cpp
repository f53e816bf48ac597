/*
 * Fills a carousel with those offers of a list that are available now. While the controller is
 * shown, a state change of any listed provider filters the whole list again, and the scroller gets
 * the result only if it differs. Each cell hands its provider to an offer controller, which
 * displays it.
 */
#include "liveops/offers/OfferScroller.h"

#include "engine/animation/AnimationClip.h"
#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

void OfferScrollCellView::SetData(const Engine::Ref<ABaseOfferDefinitionProvider>& provider) {
    if (_offerController) _offerController->SetDefinition(provider.Get());
}

void AOfferScrollCellView::UpdatePosition(float position) {
    // The clip isn't played over time but read at the card's position, so the card's look depends
    // only on where it is.
    if (_animation) _animation->Sample(GetObject(), position);
}

void AvailableOffersController::OnShow() {
    AViewBehaviour::OnShow();
    // Listens to unavailable offers too, so that they can appear later.
    for (const auto& provider : _offers) {
        if (provider) ListenWhileShown(provider->OnStateChangedSignal, {this, &AvailableOffersController::UpdateOffers});
    }
    // Changes made while the view was hidden weren't heard, so the list is brought up to date once
    // here.
    UpdateOffers();
}

void AvailableOffersController::UpdateOffers() {
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> available;
    std::ranges::copy_if(_offers, std::back_inserter(available), [](const auto& provider) {
        IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
        return offer && offer->IsAvailable();
    });
    View::SetToggle(_anyAvailableToggle, !available.empty());
    // An unchanged list isn't set again; a changed one keeps the current index.
    if (_scrollerController && _scrollerController->Items() != available)
        _scrollerController->SetItems(available, _scrollerController->CurrentIndex());
}

void AOfferScrollCellView::Describe(Engine::TypeBuilder<AOfferScrollCellView>& type) { type.Field<&AOfferScrollCellView::_animation>(); }
void OfferScrollCellView::Describe(Engine::TypeBuilder<OfferScrollCellView>& type) {
    type.Base<AOfferScrollCellView>();
    type.Field<&OfferScrollCellView::_offerController>().FormerName("display").Needed();
}
void AvailableOffersController::Describe(Engine::TypeBuilder<AvailableOffersController>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&AvailableOffersController::_offers, &AvailableOffersController::_scrollerController,
                &AvailableOffersController::_anyAvailableToggle>();
}
static const Engine::Described<OfferScrollerController> scroller;

}  // namespace Orvo::UniversalOffers
