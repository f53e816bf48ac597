#pragma once

#include "engine/Log.h"
#include "engine/input/Pointer.h"

namespace Engine {

// Sends the events of fingers, mouse and keys to the objects that handle them, and stores which object is selected.
class EventSystem {
public:
    // Returns all UI elements that accept touches at a point of the screen, topmost first.
    static std::vector<StageObject*> RaycastAll(const Vector2& position);
    // Returns the topmost of these elements. If there is none, returns the object in the world at this point, or null.
    static StageObject* ObjectAt(const Vector2& position);
    static bool IsPointerOverUi(int pointerId);
    // Returns true while the handlers of a tap are called.
    static bool IsHandlingTap();

    static StageObject* Selected();
    // Selects an object and deselects the previous one. If object is null, nothing is selected afterwards.
    static void Select(StageObject* object, PointerEvent* event = nullptr);
    // Cancels the taps that began on elements before a cover was lifted there.
    static void ForgetCoveredTaps();

    // Calls all components of the object that implement the interface Handler. Returns false if there are none.
    template <class Handler, class Call>
    static bool Send(StageObject& object, Call&& call);
    template <class Handler, class Call>
    static bool SendToSelected(Call&& call) {
        StageObject* selected = Selected();
        return selected && Send<Handler>(*selected, call);
    }
    // Returns the object or its nearest ancestor that has a component with the interface Handler. Returns null if there is none.
    template <class Handler>
    static StageObject* FindHandler(StageObject* object);
    // Finds the object or its nearest ancestor that has a Handler, and calls its handlers. Returns that object, or null if there is none.
    template <class Handler, class Call>
    static StageObject* Bubble(StageObject* object, Call&& call) {
        StageObject* target = FindHandler<Handler>(object);
        if (target) Send<Handler>(*target, call);
        return target;
    }

private:
    friend class Input;
    static void PointerDown(int id, const Vector2& position, PointerButton button = PointerButton::Left);
    static void PointerMove(int id, const Vector2& position);
    static void PointerUp(int id, bool leavesScreen);
    static void PointerCancel(int id);
    static void Scroll(const Vector2& position, const Vector2& amount);
    static void Reset();
};

template <class Handler>
bool HandlesNow(Component& component) {
    return Is<Handler>(&component) && component.IsActiveAndEnabled();
}

template <class Handler, class Call>
bool EventSystem::Send(StageObject& object, Call&& call) {
    std::vector<Component*> handlers;
    for (const auto& component : object.Components()) {
        if (HandlesNow<Handler>(*component)) handlers.push_back(component.get());
    }
    for (Component* handler : handlers) {
        if (!handler->IsDestroyed()) Guarded(handler->Name(), [&] { call(*As<Handler>(handler)); });
    }
    return !handlers.empty();
}

template <class Handler>
StageObject* EventSystem::FindHandler(StageObject* object) {
    for (; object; object = object->Parent()) {
        for (const auto& component : object->Components()) {
            if (HandlesNow<Handler>(*component)) return object;
        }
    }
    return nullptr;
}

}  // namespace Engine
