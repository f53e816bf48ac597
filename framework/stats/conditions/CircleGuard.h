#pragma once

#include <string_view>
#include <type_traits>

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
        if (_depth == _deepest) Report(who);
        if (_isCircle) return Result();
        Turn turn(*this);
        if constexpr (std::is_void_v<Result>) {
            call();
        } else {
            Result result = call();
            return _isCircle ? Result() : result;
        }
    }

private:
    struct Turn {
        explicit Turn(CircleGuard& guard) : guard(guard) { ++guard._depth; }
        ~Turn() { guard._isCircle = --guard._depth > 0 && guard._isCircle; }
        CircleGuard& guard;
    };
    void Report(std::string_view who);

    int _deepest;
    int _depth = 0;
    bool _isCircle = false;
};

}  // namespace Orvo::Conditions
