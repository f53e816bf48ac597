#pragma once

#include "engine/math/Vector.h"
#include "engine/tween/Animate.h"

namespace Engine {
class InputField;
class RectTransform;
class Transform;
}  // namespace Engine

namespace Orvo::Core {

// Tweens that engine/tween/Animate.h lacks. What punches and shakes add goes on top of whatever else moves the object.
class FluentExtensions {
public:
    using Transform = Engine::Transform;
    using RectTransform = Engine::RectTransform;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;
    using Tween = Engine::Tween;

    static Tween& DOBlendablePunchPosition(Transform& transform, const Vector3& punch, float duration, int vibrato = 10, float elasticity = 1);
    static Tween& DOBlendablePunchLocalPosition(Transform& transform, const Vector3& punch, float duration, int vibrato = 10, float elasticity = 1);
    static Tween& DOBlendablePunchScale(Transform& transform, const Vector3& punch, float duration, int vibrato = 10, float elasticity = 1);
    static Tween& DOBlendablePunchAnchorPos(RectTransform& transform, const Vector2& punch, float duration, int vibrato = 10, float elasticity = 1);
    // To and fro along the strength.
    static Tween& DOBlendableShakeLocalPosition(Transform& transform, float duration, const Vector3& strength, int vibrato = 10,
                                                float randomness = 90, bool fadeOut = true);

    // Arrives where the target is by then, however that moves; the goal may be another point of it. A target that is gone
    // stays where it was last.
    using Goal = std::function<Vector3(Transform& target)>;
    static Tween& DOMove(Transform& transform, Transform& target, float duration, Goal goal = nullptr);
    // Bulges to the side by the amplitude, which is where the way and the forward vector both stand at right angles.
    static Tween& DOMoveParabola(Transform& transform, Transform& target, const Vector3& forward, float amplitude, float duration,
                                 bool rotate = false, Goal goal = nullptr);
    static Tween& DOMoveParabolaWithNormal(Transform& transform, Transform& target, const Vector3& normal, float amplitude, float duration,
                                           bool rotate = false, Goal goal = nullptr);
    // There at half time, and back in the end.
    static Engine::EaseFunction ParabolaEase();

    // As if the player typed it over what the field says.
    static Tween& DOText(Engine::InputField& field, std::string text, float duration, bool richText = true,
                         Engine::Scramble scramble = Engine::Scramble::None, std::string scrambleWith = "");

    static Tween& DOSizeDeltaX(RectTransform& transform, float endValue, float duration);
    static Tween& DOSizeDeltaY(RectTransform& transform, float endValue, float duration);
};

}  // namespace Orvo::Core
