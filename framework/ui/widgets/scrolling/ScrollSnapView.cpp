/*
 * Moves a ScrollRect so that it comes to rest at one child of its content at a time. Enabling the
 * view, the buttons and the end of a drag all lead to GoToPage, which limits the index, turns the
 * page's center into a normalized scroll position and jumps or animates there. Those positions are
 * read from the current layout, so Recalculate has to run before them when pages change. PageCount
 * also serves as the guard for a missing scroll view or content: the geometry helpers use both
 * unchecked.
 */
#include "framework/ui/widgets/scrolling/ScrollSnapView.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

using Engine::Axis;
using Engine::Rect;

void ScrollSnapView::OnCreate() {
    if (!_scrollRect) _scrollRect = GetComponent<Engine::ScrollRect>();
    if (!_centerEdgePages || !_scrollRect || !_scrollRect->Content()) return;
    _contentLayout = _scrollRect->Content()->GetObject().GetComponent<Engine::LayoutGroup>();
    // Kept as the unmodified padding, because PadEdges later overwrites the padding of the layout
    // group.
    if (_contentLayout) _basePadding = _contentLayout->GetPadding();
}

void ScrollSnapView::OnEnable() {
    Recalculate();
    if (_prevButton) ListenWhileEnabled(_prevButton->Clicked, {this, &ScrollSnapView::PreviousPage});
    if (_nextButton) ListenWhileEnabled(_nextButton->Clicked, {this, &ScrollSnapView::NextPage});
    GoToPage(_startingPage, false);
}

void ScrollSnapView::OnDisable() {
    if (_snap) _snap->Kill();
    // Forgetting the drag makes a late OnEndDrag return early instead of changing the page of a
    // disabled view.
    _dragStart.reset();
}

// Positions of the pages

int ScrollSnapView::PageCount() const {
    const Engine::RectTransform* content = _scrollRect ? _scrollRect->Content() : nullptr;
    return content ? static_cast<int>(content->GetObject().Children().size()) : 0;
}

float ScrollSnapView::ViewSize() const { return _scrollRect->Viewport().Size()[static_cast<int>(Direction())]; }
float ScrollSnapView::ContentSize() const { return _scrollRect->Content()->Size()[static_cast<int>(Direction())]; }

// Adding the rectangle's center to the local position makes the result independent of the page's
// pivot. The y axis points up, so vertical distances are measured down from the top: with the
// content's upper edge at 0 and a page center at -150, the result is 150.
float ScrollSnapView::CenterOf(int page) const {
    const auto* place = Engine::As<Engine::RectTransform>(&_scrollRect->Content()->GetObject().Children()[page]->GetTransform());
    if (!place) return 0;
    Engine::Vector2 center = Engine::Vector2(place->LocalPosition()) + place->GetRect().Center();
    Rect content = _scrollRect->Content()->GetRect();
    return _isVertical ? content.Max().y - center.y : center.x - content.min.x;
}

// Finds the normalized position that puts the page's center in the middle of the view. With
// content of 1000 and a view of 400, 600 is hidden; a center at 500 gives (500 - 200) / 600 = 0.5.
// Clamping keeps edge pages within the scroll range. Vertical positions count from the bottom, so
// 0.25 becomes 0.75.
float ScrollSnapView::PositionOf(int page) const {
    float hiddenSize = ContentSize() - ViewSize();
    float fraction = hiddenSize > 0 ? std::clamp((CenterOf(page) - ViewSize() / 2) / hiddenSize, 0.f, 1.f) : 0;
    return _isVertical ? 1 - fraction : fraction;
}

void ScrollSnapView::Recalculate() {
    if (PageCount() == 0) return;
    if (_contentLayout) PadEdges();
    else Engine::Layout::RebuildNow(_scrollRect->Content()->GetObject());
}

void ScrollSnapView::PadEdges() {
    Engine::StageObject& content = _scrollRect->Content()->GetObject();
    // Measuring must start from the base padding, or each call would add to the space of the
    // previous one. In a view of 400, a first page centered at 100 needs 200 - 100 = 100 extra
    // before it.
    _contentLayout->SetPadding(_basePadding);
    Engine::Layout::RebuildNow(content);
    float half = ViewSize() / 2;
    float spaceBefore = std::max(half - CenterOf(0), 0.f), spaceAfter = std::max(half - (ContentSize() - CenterOf(PageCount() - 1)), 0.f);
    Engine::Padding padding = _basePadding;
    (_isVertical ? padding.top : padding.left) += spaceBefore;
    (_isVertical ? padding.bottom : padding.right) += spaceAfter;
    _contentLayout->SetPadding(padding);
    // PositionOf reads the sizes and page places right after this, so the new padding must already
    // be applied.
    Engine::Layout::RebuildNow(content);
}

// Changing the page

void ScrollSnapView::GoToPage(int index, bool animate) {
    // Without pages the upper limit of the clamp below would be -1, which std::clamp doesn't
    // allow.
    if (PageCount() == 0) return;
    int previousPage = std::exchange(_currentPage, std::clamp(index, 0, PageCount() - 1));
    // A running snap or leftover momentum would keep moving the content against the new target.
    if (_snap) _snap->Kill();
    _scrollRect->StopMovement();
    float position = PositionOf(_currentPage);
    if (animate && _snapDuration > 0) {
        auto get = [this] { return _scrollRect ? _scrollRect->NormalizedPosition(Direction()) : 0; };
        auto set = [this](float value) {
            if (_scrollRect) _scrollRect->SetNormalizedPosition(Direction(), value);
        };
        _snap = &Engine::Animate<float>(get, set, position, _snapDuration).SetEase(_snapEase.Function()).SetUnscaled().SetSubject(*this);
    } else {
        _scrollRect->SetNormalizedPosition(Direction(), position);
    }
    UpdateButtons();
    // Sent as soon as the scrolling starts, not on arrival. Returning to the same page sends
    // nothing.
    if (previousPage != _currentPage) OnPageChanged.Dispatch(_currentPage);
}

void ScrollSnapView::UpdateButtons() {
    SetUsable(_prevButton.Get(), _currentPage > 0);
    SetUsable(_nextButton.Get(), _currentPage < PageCount() - 1);
}

void ScrollSnapView::SetUsable(Engine::Button* button, bool isUsable) const {
    if (!button) return;
    if (_hideButtonsAtEdges) button->GetObject().SetActive(isUsable);
    else button->SetInteractable(isUsable);
}

void ScrollSnapView::OnBeginDrag(Engine::PointerEvent& event) {
    _dragStart = event.position;
    if (_snap) _snap->Kill();
}

void ScrollSnapView::OnEndDrag(Engine::PointerEvent& event) {
    if (!_dragStart || !_scrollRect) return;
    int axis = static_cast<int>(Direction());
    float draggedDistance = event.position[axis] - std::exchange(_dragStart, std::nullopt).value()[axis];
    // The distance or the speed alone is enough. With a threshold of 50, a horizontal drag of -60
    // goes from page 2 to page 3, while a slow drag of -20 snaps back to page 2. However long the
    // drag, the page changes by one step at most.
    bool changesPage = std::abs(draggedDistance) > _swipeThreshold || std::abs(_scrollRect->Velocity()[axis]) > _velocityThreshold;
    bool isForward = _isVertical ? draggedDistance > 0 : draggedDistance < 0;
    GoToPage(_currentPage + (changesPage ? (isForward ? 1 : -1) : 0), true);
}

void ScrollSnapView::Describe(Engine::TypeBuilder<ScrollSnapView>& type) {
    using Self = ScrollSnapView;
    type.Fields<&Self::_scrollRect, &Self::_isVertical, &Self::_startingPage, &Self::_centerEdgePages, &Self::_prevButton, &Self::_nextButton,
                &Self::_hideButtonsAtEdges, &Self::_snapDuration, &Self::_snapEase, &Self::_swipeThreshold, &Self::_velocityThreshold>();
}

}  // namespace Orvo::CustomUI
