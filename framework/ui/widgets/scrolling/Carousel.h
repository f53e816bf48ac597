#pragma once

#include "engine/Time.h"
#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/tween/Tween.h"

namespace Orvo::CustomUI {

// Controls the position of a carousel. At 0 the first item is in the center, at 1 the second one. The player can drag it; after the release it
// snaps to an item.
class CarouselScroller : public Engine::Component,
                         public Engine::IBeginDragHandler,
                         public Engine::IDragHandler,
                         public Engine::IEndDragHandler,
                         public Engine::IScrollHandler {
public:
    static void Describe(Engine::TypeBuilder<CarouselScroller>& type);

    float Position() const { return _position; }
    void SetPosition(float position);
    int TotalCount() const { return _totalCount; }
    void SetTotalCount(int count) { _totalCount = count; }
    Engine::Signal<float> ValueChanged;

    // Scrolls to a position. The scroll stops if the player drags the carousel or if another scroll starts.
    Engine::Tween& ScrollTo(float position, float seconds, Engine::EaseFunction ease);
    void StopScrolling();
    bool IsDragged() const { return _isDragged; }

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnScroll(Engine::PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    // A movement of the finger that drags the carousel.
    struct Movement {
        float items = 0;
        double time = Engine::Time::UnscaledNow();
        std::int64_t frame = Engine::Time::FrameCount();

        bool IsRecent() const;
    };
    void SnapTo(float position);
    float DraggedItems(const Engine::PointerEvent& event) const;  // returns how far the finger has moved, as a number of items

    float _itemDistance = 600;  // distance that a finger moves to reach the next item, in units of the canvas
    float _snapTime = 0.25f;
    float _throw = 0.2f;  // seconds for which the speed is extrapolated after the release

    float _position = 0;
    int _totalCount = 0;
    bool _isDragged = false;
    float _dragStart = 0;  // the position when dragging began
    std::vector<Movement> _recentMovements;
    Engine::Ref<Engine::Tween> _scroll;
};

// An item of a carousel. Its position goes from 0 (left edge) to 1 (right edge). 0.5 is the center.
class ICarouselCell {
public:
    virtual ~ICarouselCell() = default;
    virtual void UpdatePosition(float position) = 0;
};

// Shows any number of items with only as many cells as are visible at the same time. The cells define their own layout.
class ACarouselView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ACarouselView>& type);
    CarouselScroller& Scroller() const { return *_scroller; }

protected:
    void OnCreate() override;

    virtual int ItemCount() const = 0;
    virtual void ShowItem(int index, Engine::StageObject& cell) = 0;
    virtual void OnScrolled(float position) { UpdatePosition(position); }

    void UpdatePosition(float position);
    // Updates all visible cells.
    void RefreshCells();
    Engine::StageObject* CellOf(int index) const;

private:
    struct Cell {
        int index = -1;
        Engine::Ref<Engine::StageObject> object;
    };
    void Show(Cell& cell, int index);

    Engine::Ref<CarouselScroller> _scroller;
    Engine::Ref<Engine::StageObject> _cellTemplate;
    Engine::Ref<Engine::StageObject> _cellContainer;  // if it has a CanvasGroup, the cells can't be touched while they move
    float _cellInterval = 0.4f;                       // distance between two neighbouring cells; 1 is the distance from the left to the right edge
    std::vector<Cell> _cells;
    float _position = 0;
};

}  // namespace Orvo::CustomUI
