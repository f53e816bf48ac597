#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/tween/Tween.h"

namespace Orvo::Tweening {

enum class EaseType { Ease = 0, Curve = 1, None = 2 };

// The ease of a tween as designers configure it: a named ease with its parameters, or a custom curve.
struct EaseBundle {
    static void Describe(Engine::TypeBuilder<EaseBundle>& type);

    EaseBundle() = default;
    EaseBundle(Engine::Ease ease) : Ease(ease) {}
    EaseBundle(Engine::AnimationCurve curve) : Type(EaseType::Curve), Curve(std::move(curve)) {}

    // Returns the configured ease as a function. Throws if Type is None.
    Engine::EaseFunction Function() const;

    EaseType Type = EaseType::Ease;
    Engine::Ease Ease = Engine::Ease::Linear;
    Engine::AnimationCurve Curve;
    float Amplitude = Engine::DefaultOvershoot;  // only used by elastic eases
    float Period = 0;
    float Overshoot = Engine::DefaultOvershoot;  // only used by back eases
    int Count = 1;                               // number of flashes; only used by flash eases
    float Power = 0;                             // from -1 to 1; only used by flash eases
};

}  // namespace Orvo::Tweening
