#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/tween/Tween.h"

namespace Orvo::Tweening {

enum class EaseType { Ease = 0, Curve = 1, None = 2 };

// How designers let a tween get from its start to its end: by a named ease with its numbers, or by a curve of their own.
struct EaseBundle {
    static void Describe(Engine::TypeBuilder<EaseBundle>& type);

    EaseBundle() = default;
    EaseBundle(Engine::Ease ease) : Ease(ease) {}
    EaseBundle(Engine::AnimationCurve curve) : Type(EaseType::Curve), Curve(std::move(curve)) {}

    // Throws for None.
    Engine::EaseFunction Function() const;

    EaseType Type = EaseType::Ease;
    Engine::Ease Ease = Engine::Ease::Linear;
    Engine::AnimationCurve Curve;
    float Amplitude = Engine::DefaultOvershoot;  // of elastic eases
    float Period = 0;
    float Overshoot = Engine::DefaultOvershoot;  // of back eases
    int Count = 1;                               // of flashes
    float Power = 0;                             // of flashes, -1 to 1
};

}  // namespace Orvo::Tweening
