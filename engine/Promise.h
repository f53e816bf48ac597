#pragma once

#include <optional>
#include <tuple>

#include "engine/Action.h"
#include "engine/Listeners.h"

namespace Engine {

enum class PromiseState { Fulfilled = 0, Failed = 1, Pending = 2 };

// Something that becomes true once. Listeners are called in the order added when it does, and at once when it already
// has. Later attempts to settle it change nothing.
template <class... Args>
class Promise : public Tracked {
public:
    using Listener = Action<Args...>;

    PromiseState State() const { return _state; }

    void Then(Listener listener) {
        if (_state == PromiseState::Fulfilled) {
            std::apply(listener, *_values);
        } else if (_state == PromiseState::Pending) {
            _listeners.AddUnique(std::move(listener));
        }
    }
    void RemoveListener(const Listener& listener) { _listeners.Remove(listener); }
    void RemoveAllListeners() { _listeners.Clear(); }

    void Dispatch(Passed<Args>... values) {
        if (_state != PromiseState::Pending) return;
        _state = PromiseState::Fulfilled;
        _values.emplace(values...);
        std::exchange(_listeners, {}).Call(values...);
    }
    void Fail() {
        if (_state != PromiseState::Pending) return;
        _state = PromiseState::Failed;
        _listeners.Clear();
    }

private:
    PromiseState _state = PromiseState::Pending;
    std::optional<std::tuple<std::decay_t<Args>...>> _values;
    Listeners<Listener> _listeners;
};

}  // namespace Engine
