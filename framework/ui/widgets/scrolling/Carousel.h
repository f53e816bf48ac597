#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/tween/Tween.h"

namespace Engine {
class RectTransform;
}

namespace Orvo::CustomUI {

// Turns a carousel: 0 has its first item in the middle, 1 the second. A finger pulls it, and let go it comes to rest at the next item.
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

    // Ends where it stands as soon as something else turns the carousel.
    Engine::Tween& ScrollTo(float position, float seconds, Engine::EaseFunction ease);
    void StopScrolling();
    bool IsDragged() const { return _isDragged; }

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnScroll(Engine::PointerEvent& event) override;

private:
    void SnapTo(float position);
    float PullBy(const Engine::PointerEvent& event) const;  // in items

    float _itemDistance = 600;  // by which a finger pulls it to the next one
    float _snapTime = 0.25f;
    float _throw = 0.12f;       // seconds that it goes on at the finger's speed

    float _position = 0;
    int _totalCount = 0;
    bool _isDragged = false;
    float _speed = 0;           // items a second
    double _lastPull = 0;
    Engine::Ref<Engine::Tween> _scroll;
};

// One item of a carousel. Its place goes from 0, where it comes into view, to 1, where it leaves it; 0.5 is the middle.
class ICarouselCell {
public:
    virtual ~ICarouselCell() = default;
    virtual void UpdatePosition(float position) = 0;
};

// Shows items side by side, with only as many cells as can be seen. Whatever lays its cells out is up to them.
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
    // Shows every item anew.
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
    Engine::Ref<Engine::StageObject> _cellContainer;
    float _cellInterval = 0.4f;  // between two neighbours, where 1 is the whole way of a cell
    std::vector<Cell> _cells;
    float _position = 0;
};

}  // namespace Orvo::CustomUI
