#pragma once

#include "framework/ui/widgets/scrolling/Carousel.h"
#include "liveops/offers/OfferDisplay.h"

namespace Engine {
class AnimationClip;
}

namespace Orvo::UniversalOffers {

class OfferScrollCellView : public Engine::Component, public CustomUI::ICarouselCell {
public:
    static void Describe(Engine::TypeBuilder<OfferScrollCellView>& type);
    void SetOffer(ABaseOfferDefinitionProvider* provider);
    void UpdatePosition(float position) override;

private:
    Engine::Ref<OfferController> _offerController;
    Engine::Ref<Engine::AnimationClip> _animation;  // lays the cell out along its way
};

// Offers side by side. The player pages through them, and they go on by themselves when he does nothing.
class OfferScrollerController : public CustomUI::ACarouselView {
public:
    using Offers = std::vector<Engine::Ref<ABaseOfferDefinitionProvider>>;
    static void Describe(Engine::TypeBuilder<OfferScrollerController>& type);

    void SetOffers(Offers offers, int index);
    const Offers& ShownOffers() const { return _offers; }
    // The one in the middle.
    int CurrentIndex() const;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    int ItemCount() const override { return static_cast<int>(_offers.size()); }
    void ShowItem(int index, Engine::StageObject& cell) override;
    void OnScrolled(float position) override;

private:
    void ScrollTo(int index, float seconds);
    void UpdateArrows();
    void WaitAnew();

    Engine::Ref<Engine::Button> _leftButton;
    Engine::Ref<Engine::Button> _rightButton;
    bool _autoScrollEnabled = false;
    float _autoScrollDelay = 5;
    float _autoScrollTweenTime = 0.6f;
    bool _autoScrollWrap = true;  // from the last to the first

    Offers _offers;
    bool _isAutoScrolling = false;
    double _lastActivity = 0;
};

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

    OfferScrollerController::Offers _offers;
    Engine::Ref<OfferScrollerController> _scrollerController;
    Entities::Level::ToggleRef _anyAvailableToggle;
};

}  // namespace Orvo::UniversalOffers
