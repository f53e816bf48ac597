#include "engine/input/InputGate.h"

#include <deque>

namespace Engine {

static std::deque<std::function<void()>> waiting;

InputGate::~InputGate() {
    if (--_closed > 0) return;
    while (!waiting.empty() && _closed == 0) {
        std::function<void()> event = std::move(waiting.front());
        waiting.pop_front();
        event();
    }
}

void InputGate::Forget() { waiting.clear(); }

Signal<>& InputGate::Touched() {
    static auto& touched = *new Signal<>;
    return touched;
}

bool InputGate::Holds(std::function<void()> event) {
    if (_closed == 0) return false;
    waiting.push_back(std::move(event));
    return true;
}

}  // namespace Engine
