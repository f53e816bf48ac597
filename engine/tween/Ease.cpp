/*
 * Turns the elapsed time of a tween into progress along a named curve or through a custom
 * function. An EaseFunction calls its custom function if it has one, otherwise Evaluate, which
 * divides the time by the duration. Evaluate gets the accelerating form of a curve from In and
 * mirrors it for the other two forms, while flash eases take their own path.
 */
#include "engine/tween/Ease.h"

#include <numbers>

namespace Engine {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

float Power(float t, int exponent) {
    float result = t;
    while (--exponent > 0) result *= t;
    return result;
}

float Elastic(float t, float amplitude, float period) {
    if (t <= 0 || t >= 1) return std::clamp(t, 0.0f, 1.0f);
    if (period == 0) period = 0.3f;
    // With this shift, the curve arrives at exactly 1 when t is 1, because the sine is then 1 /
    // amplitude. An amplitude below 1 has no such arcsine, so it is treated as 1, whose shift is a
    // quarter period.
    float shift = amplitude < 1 ? period / 4 : period / (2 * Pi) * std::asin(1 / amplitude);
    amplitude = std::max(amplitude, 1.0f);
    return -amplitude * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * 2 * Pi / period);
}

// Joins four parabolas that meet at 1. At t = 1 / 2.75, the first reaches 1, and the second begins
// with 0.25 + 0.75.
float BounceOut(float t) {
    constexpr float strength = 7.5625f;
    if (t < 1 / 2.75f) return strength * t * t;
    if (t < 2 / 2.75f) return t -= 1.5f / 2.75f, strength * t * t + 0.75f;
    if (t < 2.5f / 2.75f) return t -= 2.25f / 2.75f, strength * t * t + 0.9375f;
    return t -= 2.625f / 2.75f, strength * t * t + 0.984375f;
}

// Evaluates the accelerating form of a family of eases. The other forms are derived from it.
float In(Ease family, float t, float overshoot, float period) {
    switch (family) {
        case Ease::InSine: return 1 - std::cos(t * Pi / 2);
        case Ease::InQuad: return Power(t, 2);
        case Ease::InCubic: return Power(t, 3);
        case Ease::InQuart: return Power(t, 4);
        case Ease::InQuint: return Power(t, 5);
        case Ease::InExpo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case Ease::InCirc: return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
        case Ease::InElastic: return Elastic(t, overshoot, period);
        case Ease::InBack: return t * t * ((overshoot + 1) * t - overshoot);
        case Ease::InBounce: return 1 - BounceOut(1 - t);
        default: return t;
    }
}

// Switches between start and end `count` times. A period from 0 to 1 makes later flashes weaker, a period from -1 to 0 earlier ones.
float Flash(Ease ease, float t, float count, float period) {
    if (ease == Ease::InFlash) t = Power(t, 2);
    if (ease == Ease::OutFlash) t = 1 - Power(1 - t, 2);
    if (ease == Ease::InOutFlash) t = Evaluate(Ease::InOutQuad, t);
    float flashes = std::max(1.0f, std::ceil(count));
    float at = t * flashes;
    // At t = 1, the floor would be one past the last flash. Without weakening, 3 flashes end at 1
    // and 2 flashes at 0.
    float index = std::min(std::floor(at), flashes - 1);
    float within = at - index;
    float height = std::fmod(index, 2.0f) == 0 ? within : 1 - within;
    float strength = period > 0 ? 1 - period * t : 1 + period * (1 - t);
    return height * strength;
}

}  // namespace

float Evaluate(Ease ease, float time, float duration, float overshoot, float period) {
    float t = duration <= 0 ? 1 : time / duration;
    if (ease <= Ease::Linear) return t;
    if (ease >= Ease::Flash) return Flash(ease, t, overshoot, period);

    int index = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    // The eases come in threes. For OutBack, index is 27 - 2 = 25, whose remainder 1 selects the
    // mirrored form, and 27 - 1 is InBack.
    auto family = static_cast<Ease>(static_cast<int>(ease) - index % 3);
    // The period is given in the unit of the duration, but In needs a fraction of it. 0 stays 0
    // and selects a default.
    if (duration > 0 && period != 0) period /= duration;
    switch (index % 3) {
        case 0: return In(family, t, overshoot, period);
        case 1: return 1 - In(family, 1 - t, overshoot, period);
        default:
            if (family == Ease::InBack) overshoot *= 1.525f;
            if (family == Ease::InElastic && period == 0) period = 0.45f;
            return t < 0.5f ? In(family, 2 * t, overshoot, period) / 2 : 1 - In(family, 2 - 2 * t, overshoot, period) / 2;
    }
}

float EaseFunction::operator()(float time, float duration) const {
    return _custom ? (*_custom)(time, duration, _overshoot, _period) : Evaluate(_ease, time, duration, _overshoot, _period);
}

}  // namespace Engine
