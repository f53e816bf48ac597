#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// Delays the touches and clicks for objects while an instance exists, but not scrolling and keys. The events are sent in their order when the last
// instance is destroyed.
//
//     std::optional<Engine::InputGate> closed(std::in_place);
//     co_await mayGoOn;
class InputGate {
public:
    InputGate() { ++_gateCount; }
    ~InputGate();
    InputGate(const InputGate&) = delete;
    // Deletes the delayed events, because the game has changed and they would reach other objects.
    static void Forget();

    // Dispatched whenever the player touches the screen, also while input is delayed.
    static Signal<>& Touched();

private:
    friend class EventSystem;
    // Returns false if input isn't delayed. Otherwise stores the event for later and returns true.
    static bool TryDelay(std::function<void()> event);
    static inline int _gateCount = 0;
};

}  // namespace Engine
