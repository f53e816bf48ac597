#pragma once

#include <string_view>
#include <type_traits>

#include "engine/callbacks/Held.h"

namespace Orvo::Conditions {

// Stops endless recursion if designers create a cycle, such as a shared condition that contains itself. A nested call isn't always a cycle, because
// a listener may evaluate the condition again while the first evaluation is still running. So an error is reported only if the depth exceeds a
// limit. Then all calls of the chain return a default value.
class CycleGuard {
public:
    explicit CycleGuard(int maxDepth = 8) : _maxDepth(maxDepth) {}

    template <class Call>
    std::invoke_result_t<Call> Run(std::string_view name, Call&& call) {
        using Result = std::invoke_result_t<Call>;
        if (_state->depth == _maxDepth) Report(name);
        if (_state->isCycle) return Result();
        NestedCall nestedCall(_state);
        if constexpr (std::is_void_v<Result>) {
            call();
        } else {
            Result result = call();
            return nestedCall.state->isCycle ? Result() : result;
        }
    }

private:
    struct State {
        int depth = 0;
        bool isCycle = false;
    };
    struct NestedCall {
        explicit NestedCall(const Engine::Held<State>& state) : state(state) { ++state->depth; }
        ~NestedCall() { state->isCycle = --state->depth > 0 && state->isCycle; }
        Engine::Held<State> state;  // shared, because the call may destroy the owner of the guard
    };
    void Report(std::string_view name);

    int _maxDepth;
    Engine::Held<State> _state = Engine::Held<State>::Make();
};

}  // namespace Orvo::Conditions
