#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// Stands between fingers, mouse and the game. While one of these lasts, all that they do waits, and comes in its order afterwards.
//
//     std::optional<Engine::InputGate> closed(std::in_place);
//     co_await mayGoOn;
class InputGate {
public:
    InputGate() { ++_closed; }
    ~InputGate();
    InputGate(const InputGate&) = delete;
    // The game has changed so much that it would meet something else.
    static void Forget();

    // Somebody touches the game, which hasn't heard of it yet.
    static Signal<>& Touched();

private:
    friend class EventSystem;
    // Whether the event has to wait. Then it comes back later.
    static bool Holds(std::function<void()> event);
    static inline int _closed = 0;
};

}  // namespace Engine
