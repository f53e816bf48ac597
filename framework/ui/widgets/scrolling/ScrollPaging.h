#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/scrolling/Carousel.h"

namespace Orvo::CustomUI {

class ScrollSnapView;

class ScrollPagingDot : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScrollPagingDot>& type);
    void Initialize(int index) { _index = index; }
    void SetHighlighted(bool highlighted);
    Engine::Signal<int> Clicked;

protected:
    void OnCreate() override;

private:
    void OnClicked() { Clicked.Dispatch(_index); }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AToggleableBehaviour> _isHighlightedToggle;
    int _index = -1;
};

// Shows a dot for each page of a carousel or a ScrollSnapView. The dot of the current page is highlighted. A tap on a dot scrolls to its page.
class ScrollPagingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScrollPagingController>& type);
    // Call this if the number of pages has changed. A single page has no dot.
    void Refresh();

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    int DotCount() const;
    void OnScrolled(float position) { UpdateHighlight(static_cast<int>(std::lround(position))); }
    void UpdateHighlight(int index);
    void OnDotClicked(int index);

    Engine::Ref<CarouselScroller> _scroller;
    Engine::Ref<ScrollSnapView> _pages;  // used instead of _scroller if it is set
    DynamicStageObjectList<ScrollPagingDot> _dots;
    int _highlightedIndex = -1;
};

}  // namespace Orvo::CustomUI
