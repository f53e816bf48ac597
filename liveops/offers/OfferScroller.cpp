#include "liveops/offers/OfferScroller.h"

#include "engine/Time.h"
#include "engine/animation/AnimationClip.h"
#include "engine/tween/Ease.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Orvo::UniversalOffers {

void OfferScrollCellView::SetOffer(ABaseOfferDefinitionProvider* provider) {
    if (_offerController) _offerController->SetDefinition(provider);
}

void OfferScrollCellView::UpdatePosition(float position) {
    if (_animation) _animation->Sample(GetObject(), position);
}

// The strip

void OfferScrollerController::OnCreate() {
    ACarouselView::OnCreate();
    auto page = [this](int by) { return [this, by] { ScrollTo(std::clamp(CurrentIndex() + by, 0, ItemCount() - 1), 0.3f); }; };
    if (_leftButton) _leftButton->Clicked.AddListener({this, page(-1)});
    if (_rightButton) _rightButton->Clicked.AddListener({this, page(1)});
    UpdateArrows();
}

void OfferScrollerController::OnEnable() {
    _isAutoScrolling = _autoScrollEnabled;
    WaitAnew();
}

void OfferScrollerController::OnFrame() {
    if (!_isAutoScrolling || _offers.empty() || Engine::Time::UnscaledNow() < _lastActivity + _autoScrollDelay) return;
    int next = CurrentIndex() + 1;
    // Whoever holds on to one wants to see it.
    if (Scroller().IsDragged()) _isAutoScrolling = false;
    else if (next < ItemCount()) ScrollTo(next, _autoScrollTweenTime);
    else if (_autoScrollWrap) ScrollTo(0, _autoScrollTweenTime);
}

void OfferScrollerController::SetOffers(Offers offers, int index) {
    _offers = std::move(offers);
    Scroller().StopScrolling();
    Scroller().SetTotalCount(ItemCount());
    Scroller().SetPosition(static_cast<float>(std::clamp(index, 0, std::max(0, ItemCount() - 1))));
    RefreshCells();
    UpdateArrows();
    WaitAnew();
}

int OfferScrollerController::CurrentIndex() const {
    return std::clamp(static_cast<int>(std::lround(Scroller().Position())), 0, std::max(0, ItemCount() - 1));
}

void OfferScrollerController::ShowItem(int index, Engine::StageObject& cell) {
    if (auto* view = cell.GetComponent<OfferScrollCellView>()) view->SetOffer(_offers[index].Get());
}

void OfferScrollerController::OnScrolled(float position) {
    UpdatePosition(position);
    UpdateArrows();
    WaitAnew();
}

void OfferScrollerController::ScrollTo(int index, float seconds) {
    Scroller().ScrollTo(static_cast<float>(index), seconds, Engine::Ease::OutQuad);
    WaitAnew();
}

void OfferScrollerController::UpdateArrows() {
    for (const auto& [button, canGoOn] : {std::pair(_leftButton, CurrentIndex() > 0), std::pair(_rightButton, CurrentIndex() < ItemCount() - 1)}) {
        if (!button) continue;
        button->GetObject().SetActive(!_offers.empty());
        button->SetInteractable(canGoOn);
    }
}

void OfferScrollerController::WaitAnew() { _lastActivity = Engine::Time::UnscaledNow(); }

// What it shows

void AvailableOffersController::OnShow() {
    AViewBehaviour::OnShow();
    Follow(true);
    UpdateOffers();
}

void AvailableOffersController::OnHide() {
    Follow(false);
    AViewBehaviour::OnHide();
}

void AvailableOffersController::Follow(bool follow) {
    for (const auto& provider : _offers) {
        if (provider) Entities::Level::Listen(provider->OnStateChangedSignal, follow, this, &AvailableOffersController::UpdateOffers);
    }
}

void AvailableOffersController::UpdateOffers() {
    OfferScrollerController::Offers available;
    std::ranges::copy_if(_offers, std::back_inserter(available), [](const auto& provider) {
        IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
        return offer && offer->IsAvailable();
    });
    Entities::Level::SetToggle(_anyAvailableToggle, !available.empty());
    if (_scrollerController && _scrollerController->ShownOffers() != available)
        _scrollerController->SetOffers(available, _scrollerController->CurrentIndex());
}

void OfferScrollCellView::Describe(Engine::TypeBuilder<OfferScrollCellView>& type) {
    type.Field("offerController", &OfferScrollCellView::_offerController);
    type.Field("animation", &OfferScrollCellView::_animation);
}
void OfferScrollerController::Describe(Engine::TypeBuilder<OfferScrollerController>& type) {
    type.Base<ACarouselView>();
    type.Field("leftButton", &OfferScrollerController::_leftButton);
    type.Field("rightButton", &OfferScrollerController::_rightButton);
    type.Field("autoScrollEnabled", &OfferScrollerController::_autoScrollEnabled);
    type.Field("autoScrollDelay", &OfferScrollerController::_autoScrollDelay);
    type.Field("autoScrollTweenTime", &OfferScrollerController::_autoScrollTweenTime);
    type.Field("autoScrollWrap", &OfferScrollerController::_autoScrollWrap);
}
void AvailableOffersController::Describe(Engine::TypeBuilder<AvailableOffersController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("offers", &AvailableOffersController::_offers);
    type.Field("scrollerController", &AvailableOffersController::_scrollerController);
    type.Field("anyAvailableToggle", &AvailableOffersController::_anyAvailableToggle);
}
static const Engine::Described<OfferScrollCellView> cell;
static const Engine::Described<OfferScrollerController> scroller;
static const Engine::Described<AvailableOffersController> availableOffers;

}  // namespace Orvo::UniversalOffers
