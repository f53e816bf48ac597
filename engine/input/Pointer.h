#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {

// A finger on the screen has the number of its touch, the mouse those of its buttons.
enum class PointerButton { Left = 0, Right = 1, Middle = 2 };

// The state of one finger or of the mouse. There is one object for each pointer, and handlers may pass it on.
struct PointerEvent : Tracked {
    int pointerId = 0;
    PointerButton button = PointerButton::Left;
    Vector2 position{0, 0};  // on the screen, from its lower left corner
    Vector2 delta{0, 0};     // since the last event
    Vector2 scroll{0, 0};
    Vector2 pressPosition{0, 0};
    bool isDragging = false;
    bool canClick = false;  // until a drag begins

    Ref<StageObject> hovered;  // what lies under it now
    Ref<StageObject> pressed;  // who took the press
    Ref<StageObject> dragged;  // who will be, or is being dragged

    // A handler may mark the event as handled, for other code that only observes it.
    bool IsUsed() const { return _used; }
    void Use() { _used = true; }
    void Reset() { _used = false; }

private:
    bool _used = false;
};

// A component that wants to hear of a pointer implements these. The object under the pointer is asked first, then those
// above it, and the first that has a handler gets the event.
struct IPointerDownHandler {
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
struct IPointerUpHandler {
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;  // goes to who took the press, wherever the pointer is now
};
struct IPointerClickHandler {
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;  // pressed and let go on the same object
};
// These two reach every object from the one under the pointer upwards.
struct IPointerEnterHandler {
    virtual ~IPointerEnterHandler() = default;
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
struct IPointerExitHandler {
    virtual ~IPointerExitHandler() = default;
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
struct IDragInitHandler {
    virtual ~IDragInitHandler() = default;
    virtual void OnInitializePotentialDrag(PointerEvent& event) = 0;  // pressed, but not moved yet
};
struct IBeginDragHandler {
    virtual ~IBeginDragHandler() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
struct IDragHandler {  // without this one there is no drag
    virtual ~IDragHandler() = default;
    virtual void OnDrag(PointerEvent& event) = 0;
};
struct IEndDragHandler {
    virtual ~IEndDragHandler() = default;
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
struct IDropHandler {
    virtual ~IDropHandler() = default;
    virtual void OnDrop(PointerEvent& event) = 0;  // something else was let go here
};
struct IScrollHandler {
    virtual ~IScrollHandler() = default;
    virtual void OnScroll(PointerEvent& event) = 0;
};

// One object at a time is selected. event is null if code changed the selection.
struct ISelectHandler {
    virtual ~ISelectHandler() = default;
    virtual void OnSelect(PointerEvent* event) = 0;
};
struct IDeselectHandler {
    virtual ~IDeselectHandler() = default;
    virtual void OnDeselect(PointerEvent* event) = 0;
};

}  // namespace Engine
