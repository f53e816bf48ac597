/*
 * Pages through a carousel with arrow buttons and a timer. Both scroll the shared scroller, whose
 * changes of position come back through OnScrolled, which updates the arrows and restarts the
 * wait. The delay therefore counts from the last movement, whoever caused it.
 */
#include "framework/ui/widgets/scrolling/PagedCarousel.h"

#include "engine/Time.h"
#include "engine/tween/Ease.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Orvo::CustomUI {

void APagedCarouselView::OnCreate() {
    ACarouselView::OnCreate();
    auto page = [this](int steps) { return [this, steps] { ScrollTo(std::clamp(CurrentIndex() + steps, 0, LastIndex()), 0.3f); }; };
    if (_leftButton) _leftButton->Clicked.AddListener({this, page(-1)});
    if (_rightButton) _rightButton->Clicked.AddListener({this, page(1)});
    UpdateArrows();
}

void APagedCarouselView::OnEnable() {
    // Automatic scrolling that ended because the player held an item begins again here.
    _isAutoScrolling = _autoScrollEnabled;
    RestartWait();
}

void APagedCarouselView::OnFrame() {
    if (!_isAutoScrolling || ItemCount() == 0 || Engine::Time::UnscaledNow() < _lastActivity + _autoScrollDelay) return;
    int next = CurrentIndex() + 1;
    // Stops the automatic scrolling if the player holds an item.
    if (Scroller().IsDragged()) _isAutoScrolling = false;
    else if (next < ItemCount()) ScrollTo(next, _autoScrollTweenTime);
    else if (_autoScrollWrap) ScrollTo(0, _autoScrollTweenTime);
}

void APagedCarouselView::OnItemsChanged(int index) {
    // A scroll that is still running would move the carousel away from the new index.
    Scroller().StopScrolling();
    Scroller().SetTotalCount(ItemCount());
    Scroller().SetPosition(static_cast<float>(std::clamp(index, 0, LastIndex())));
    // SetPosition does nothing if the position is unchanged, so the new data must be requested
    // explicitly.
    RefreshCells();
    UpdateArrows();
    RestartWait();
}

// The clamp matters when the carousel is dragged beyond an end: -0.6 is rounded to -1 and becomes
// 0. Without items the result is 0 too.
int APagedCarouselView::CurrentIndex() const { return std::clamp(static_cast<int>(std::lround(Scroller().Position())), 0, LastIndex()); }

void APagedCarouselView::OnScrolled(float position) {
    ACarouselView::OnScrolled(position);
    UpdateArrows();
    RestartWait();
}

void APagedCarouselView::ScrollTo(int index, float seconds) {
    Scroller().ScrollTo(static_cast<float>(index), seconds, Engine::Ease::OutQuad);
    // If the carousel is already at the target, OnScrolled isn't called. Without this line, a
    // single item with wrapping would start a new scroll in each frame.
    RestartWait();
}

void APagedCarouselView::UpdateArrows() {
    for (const auto& [button, canGoOn] : {std::pair(_leftButton, CurrentIndex() > 0), std::pair(_rightButton, CurrentIndex() < LastIndex())}) {
        if (!button) continue;
        button->GetObject().SetActive(ItemCount() > 1);
        button->SetInteractable(canGoOn);
    }
}

void APagedCarouselView::RestartWait() { _lastActivity = Engine::Time::UnscaledNow(); }

void APagedCarouselView::Describe(Engine::TypeBuilder<APagedCarouselView>& type) {
    using Self = APagedCarouselView;
    type.Base<ACarouselView>();
    type.Fields<&Self::_leftButton, &Self::_rightButton, &Self::_autoScrollEnabled, &Self::_autoScrollDelay, &Self::_autoScrollTweenTime,
                &Self::_autoScrollWrap>();
}

}  // namespace Orvo::CustomUI
