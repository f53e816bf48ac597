#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Orvo::CustomUI {

// Divides the content of the scroll view on its object into pages. A swipe scrolls to the next page, and the view always stops at a page. Each
// child of the content is a page; pages can have different sizes.
//
//     _pages->GoToPage(2, true);
class ScrollSnapView : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IEndDragHandler {
public:
    static void Describe(Engine::TypeBuilder<ScrollSnapView>& type);

    int PageCount() const;
    int CurrentPage() const { return _currentPage; }
    // The page that is shown whenever the view is enabled.
    int StartingPage() const { return _startingPage; }
    void SetStartingPage(int page) { _startingPage = page; }
    Engine::Signal<int> OnPageChanged;

    // Scrolls to a page. If the index is out of range, scrolls to the nearest valid page.
    void GoToPage(int index, bool animate);
    void NextPage() { GoToPage(_currentPage + 1, true); }
    void PreviousPage() { GoToPage(_currentPage - 1, true); }
    // Call this if pages were added or removed.
    void Recalculate();

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Axis Direction() const { return _isVertical ? Engine::Axis::Vertical : Engine::Axis::Horizontal; }
    float ViewSize() const;
    float ContentSize() const;
    // Returns the distance from the left or upper edge of the content to the center of the page.
    float CenterOf(int page) const;
    float PositionOf(int page) const;
    void PadEdges();
    void UpdateButtons();
    void SetUsable(Engine::Button* button, bool isUsable) const;

    Engine::Ref<Engine::ScrollRect> _scrollRect;
    bool _isVertical = false;
    int _startingPage = 0;
    bool _centerEdgePages = false;  // if true, adds space so that the first and the last page can be centered
    Engine::Ref<Engine::Button> _prevButton;
    Engine::Ref<Engine::Button> _nextButton;
    bool _hideButtonsAtEdges = false;
    float _snapDuration = 0.3f;
    Tweening::EaseBundle _snapEase = Engine::Ease::OutCubic;
    float _swipeThreshold = 50;      // minimum length of a swipe in pixels; a shorter one must be faster than _velocityThreshold
    float _velocityThreshold = 500;  // minimum speed of a short swipe, in units per second

    int _currentPage = 0;
    std::optional<Engine::Vector2> _dragStart;
    Engine::Ref<Engine::LayoutGroup> _contentLayout;
    Engine::Padding _basePadding;
    Engine::Ref<Engine::Tween> _snap;
};

}  // namespace Orvo::CustomUI
