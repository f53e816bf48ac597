#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {

// The buttons of the mouse. Events of a finger have the value Left.
enum class PointerButton { Left = 0, Right = 1, Middle = 2 };

// The state of one finger or of the mouse. There is one object for each pointer, and handlers may pass it on.
struct PointerEvent : Tracked {
    int pointerId = 0;
    PointerButton button = PointerButton::Left;
    Vector2 position{0, 0};  // in pixels from the lower left corner of the screen
    Vector2 delta{0, 0};     // the movement since the last event, in pixels
    Vector2 scroll{0, 0};
    Vector2 pressPosition{0, 0};
    bool isDragging = false;
    bool canClick = false;  // false if the release won't count as a click, because the pointer has begun to drag another object

    Ref<StageObject> hovered;  // the object under the pointer
    Ref<StageObject> pressed;  // the object that handles the press
    Ref<StageObject> dragged;  // the object that is or may be dragged
};

// Interfaces for components that handle pointer events. An event is sent to the object under the pointer, or to its nearest ancestor that has a
// handler.
struct IPointerDownHandler {
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
struct IPointerUpHandler {
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;  // sent to the object that was pressed, even if the pointer has left it
};
struct IPointerClickHandler {
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;  // sent if the object was pressed and released
};
// The handlers of the next two interfaces are notified if the pointer enters or leaves their object or one of its descendants.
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
    virtual void OnInitializePotentialDrag(PointerEvent& event) = 0;  // sent when the object is pressed, before the pointer moves
};
struct IBeginDragHandler {
    virtual ~IBeginDragHandler() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
struct IDragHandler {  // an object without this handler can't be dragged
    virtual ~IDragHandler() = default;
    virtual void OnDrag(PointerEvent& event) = 0;
};
struct IEndDragHandler {
    virtual ~IEndDragHandler() = default;
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
struct IDropHandler {
    virtual ~IDropHandler() = default;
    virtual void OnDrop(PointerEvent& event) = 0;  // sent when another object is dropped on this one
};
struct IScrollHandler {
    virtual ~IScrollHandler() = default;
    virtual void OnScroll(PointerEvent& event) = 0;
};

// Implemented by components that are notified when their object is selected or deselected. Only one object is selected at a time. event is null if
// code changed the selection.
struct ISelectHandler {
    virtual ~ISelectHandler() = default;
    virtual void OnSelect(PointerEvent* event) = 0;
};
struct IDeselectHandler {
    virtual ~IDeselectHandler() = default;
    virtual void OnDeselect(PointerEvent* event) = 0;
};

}  // namespace Engine
