#pragma once

#include <functional>
#include <memory>

namespace Engine {

class AnimationCurve;

// The speed curves of tweens. The numbers are used in designers' data.
enum class Ease {
    Unset = 0,
    Linear = 1,
    // clang-format off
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
    // clang-format on
};

inline constexpr float DefaultOvershoot = 1.70158f;

// Returns the progress at a time, where 0 is the start and 1 the end. Some eases leave this range in between. overshoot is the amplitude of elastic
// eases, and the number of flashes of flash eases.
float Evaluate(Ease ease, float time, float duration = 1, float overshoot = DefaultOvershoot, float period = 0);

// An ease that is defined by its name, by a designer's curve or by a function.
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
