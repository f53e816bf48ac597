/*
 * Queues events while a gate exists, and sends them in order from the destructor of the last gate.
 */
#include "engine/input/InputGate.h"

#include <deque>

namespace Engine {

static std::deque<std::function<void()>> delayedEvents;

InputGate::~InputGate() {
    if (--_gateCount > 0) return;
    // An event may create a new gate. The rest of the queue then waits until that one is
    // destroyed.
    while (!delayedEvents.empty() && _gateCount == 0) {
        std::function<void()> event = std::move(delayedEvents.front());
        delayedEvents.pop_front();
        event();
    }
}

void InputGate::Forget() { delayedEvents.clear(); }

Signal<>& InputGate::Touched() {
    static auto& touched = *new Signal<>;
    return touched;
}

bool InputGate::TryDelay(std::function<void()> event) {
    if (_gateCount == 0) return false;
    delayedEvents.push_back(std::move(event));
    return true;
}

}  // namespace Engine
