#pragma once

#include <string_view>
#include <type_traits>

#include "engine/callbacks/Held.h"

namespace Orvo::Conditions {

// Ends what designers have set up in a circle, such as a shared condition that asks for itself. To be called again is
// no circle yet: somebody who is told of a change may ask while the first answer is still being found. So a call only
// counts as one when it gets this deep, and then the whole chain answers nothing.
class CircleGuard {
public:
    explicit CircleGuard(int deepest = 8) : _deepest(deepest) {}

    template <class Call>
    std::invoke_result_t<Call> Run(std::string_view who, Call&& call) {
        using Result = std::invoke_result_t<Call>;
        if (_state->depth == _deepest) Report(who);
        if (_state->isCircle) return Result();
        Turn turn(_state);
        if constexpr (std::is_void_v<Result>) {
            call();
        } else {
            Result result = call();
            return turn.state->isCircle ? Result() : result;
        }
    }

private:
    struct State {
        int depth = 0;
        bool isCircle = false;
    };
    struct Turn {
        explicit Turn(const Engine::Held<State>& state) : state(state) { ++state->depth; }
        ~Turn() { state->isCircle = --state->depth > 0 && state->isCircle; }
        Engine::Held<State> state;  // the call may end whoever owns the guard
    };
    void Report(std::string_view who);

    int _deepest;
    Engine::Held<State> _state = Engine::Held<State>::Make();
};

}  // namespace Orvo::Conditions
