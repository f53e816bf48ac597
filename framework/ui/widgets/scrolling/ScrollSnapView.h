#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Engine {
class Button;
class ScrollRect;
}  // namespace Engine

namespace Orvo::CustomUI {

// Makes pages of what lies in the scroll view on its object: a swipe leads to the next one, and let go it never rests between two.
// Each child of the content is a page, as large as it likes.
//
//     _pages->GoToPage(2, true);
class ScrollSnapView : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IEndDragHandler {
public:
    static void Describe(Engine::TypeBuilder<ScrollSnapView>& type);

    int PageCount() const;
    int CurrentPage() const { return _currentPage; }
    // Shown each time that the view comes up.
    int StartingPage() const { return _startingPage; }
    void SetStartingPage(int page) { _startingPage = page; }
    Engine::Signal<int> OnPageChanged;

    // Or to the one that is nearest to it.
    void GoToPage(int index, bool animate);
    void NextPage() { GoToPage(_currentPage + 1, true); }
    void PreviousPage() { GoToPage(_currentPage - 1, true); }
    // When there are other pages.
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
    // From the left or the top of the content to the middle of the page.
    float CenterOf(int page) const;
    float PositionOf(int page) const;
    void PadEdges();
    void UpdateButtons();
    void SetUsable(Engine::Button* button, bool isUsable) const;

    Engine::Ref<Engine::ScrollRect> _scrollRect;
    bool _isVertical = false;
    int _startingPage = 0;
    bool _centerEdgePages = false;  // makes room for the first and the last one to reach the middle
    Engine::Ref<Engine::Button> _prevButton;
    Engine::Ref<Engine::Button> _nextButton;
    bool _hideButtonsAtEdges = false;
    float _snapDuration = 0.3f;
    Tweening::EaseBundle _snapEase = Engine::Ease::OutCubic;
    float _swipeThreshold = 50;      // pixels
    float _velocityThreshold = 500;  // units a second

    int _currentPage = 0;
    std::optional<Engine::Vector2> _dragStart;
    Engine::Ref<Engine::LayoutGroup> _contentLayout;
    Engine::Padding _basePadding;
    Engine::Ref<Engine::Tween> _snap;
};

}  // namespace Orvo::CustomUI
