#pragma once

#include <functional>
#include <memory>

namespace Engine {

class AnimationCurve;

// How a tween gets from its start to its end. The numbers stand in designers' data.
enum class Ease {
    Unset = 0,
    Linear = 1,
    InSine = 2, OutSine = 3, InOutSine = 4,
    InQuad = 5, OutQuad = 6, InOutQuad = 7,
    InCubic = 8, OutCubic = 9, InOutCubic = 10,
    InQuart = 11, OutQuart = 12, InOutQuart = 13,
    InQuint = 14, OutQuint = 15, InOutQuint = 16,
    InExpo = 17, OutExpo = 18, InOutExpo = 19,
    InCirc = 20, OutCirc = 21, InOutCirc = 22,
    InElastic = 23, OutElastic = 24, InOutElastic = 25,
    InBack = 26, OutBack = 27, InOutBack = 28,
    InBounce = 29, OutBounce = 30, InOutBounce = 31,
    Flash = 32, InFlash = 33, OutFlash = 34, InOutFlash = 35,
};

inline constexpr float DefaultOvershoot = 1.70158f;

// The part of the way that is done after some of the time, 0 at its start and 1 at its end; some eases leave that range
// in between. The overshoot is the amplitude of an elastic ease and the number of flashes of a flash.
float Evaluate(Ease ease, float time, float duration = 1, float overshoot = DefaultOvershoot, float period = 0);

// An ease by name, by a designer's curve or by any function.
class EaseFunction {
public:
    using Custom = std::function<float(float time, float duration, float overshoot, float period)>;

    EaseFunction(Ease ease = Ease::OutQuad, float overshoot = DefaultOvershoot, float period = 0)
        : _ease(ease), _overshoot(overshoot), _period(period) {}
    EaseFunction(AnimationCurve curve);
    EaseFunction(Custom function) : _custom(std::make_shared<Custom>(std::move(function))) {}

    float operator()(float time, float duration) const;

private:
    Ease _ease = Ease::Linear;
    float _overshoot = DefaultOvershoot;
    float _period = 0;
    std::shared_ptr<const Custom> _custom;
};

}  // namespace Engine
