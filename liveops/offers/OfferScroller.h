#pragma once

#include "framework/ui/widgets/scrolling/PagedCarousel.h"
#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

// A card in a carousel.
class AOfferScrollCellView : public Engine::Component, public CustomUI::ICarouselCell {
public:
    static void Describe(Engine::TypeBuilder<AOfferScrollCellView>& type);
    void UpdatePosition(float position) override;

private:
    Engine::Ref<Engine::AnimationClip> _animation;  // defines the card's position and look along its path
};

class OfferScrollCellView : public AOfferScrollCellView, public CustomUI::IDataCell<Engine::Ref<ABaseOfferDefinitionProvider>> {
public:
    static void Describe(Engine::TypeBuilder<OfferScrollCellView>& type);
    void SetData(const Engine::Ref<ABaseOfferDefinitionProvider>& provider) override;

private:
    Engine::Ref<OfferController> _offerController;
};

// Shows offers side by side.
class OfferScrollerController : public CustomUI::PagedDataCarousel<Engine::Ref<ABaseOfferDefinitionProvider>> {};

// Shows the available offers of a list in a scroller.
class AvailableOffersController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AvailableOffersController>& type);

protected:
    void OnShow() override;

private:
    void UpdateOffers();

    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _offers;
    Engine::Ref<OfferScrollerController> _scrollerController;
    View::ToggleRef _anyAvailableToggle;
};

}  // namespace Orvo::UniversalOffers
