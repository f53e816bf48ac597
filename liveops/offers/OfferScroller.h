#pragma once

#include "framework/ui/widgets/scrolling/PagedCarousel.h"
#include "liveops/offers/OfferDisplay.h"

namespace Engine {
class AnimationClip;
}

namespace Orvo::UniversalOffers {

class OfferScrollCellView : public Engine::Component,
                            public CustomUI::ICarouselCell,
                            public CustomUI::IDataCell<Engine::Ref<ABaseOfferDefinitionProvider>> {
public:
    static void Describe(Engine::TypeBuilder<OfferScrollCellView>& type);
    void SetData(const Engine::Ref<ABaseOfferDefinitionProvider>& provider) override;
    void UpdatePosition(float position) override;

private:
    Engine::Ref<OfferController> _offerController;
    Engine::Ref<Engine::AnimationClip> _animation;  // lays the cell out along its way
};

// Offers side by side.
class OfferScrollerController : public CustomUI::PagedDataCarousel<Engine::Ref<ABaseOfferDefinitionProvider>> {};

// Has a scroller show those of some offers that can be bought.
class AvailableOffersController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AvailableOffersController>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Follow(bool follow);
    void UpdateOffers();

    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _offers;
    Engine::Ref<OfferScrollerController> _scrollerController;
    Entities::Level::ToggleRef _anyAvailableToggle;
};

}  // namespace Orvo::UniversalOffers
