#pragma once

#include "engine/math/Vector.h"
#include "engine/tween/Animate.h"

namespace Orvo::Core {

// Additional tweens to those in engine/tween/Animate.h. Punches and shakes are added to other movements of the object.
namespace FluentExtensions {

using Transform = Engine::Transform;
using RectTransform = Engine::RectTransform;
using Vector2 = Engine::Vector2;
using Vector3 = Engine::Vector3;
using Tween = Engine::Tween;

Tween& DOBlendablePunchPosition(Transform& transform, const Vector3& punch, float duration, int vibrato = 10, float elasticity = 1);
Tween& DOBlendablePunchLocalPosition(Transform& transform, const Vector3& punch, float duration, int vibrato = 10, float elasticity = 1);
Tween& DOBlendablePunchScale(Transform& transform, const Vector3& punch, float duration, int vibrato = 10, float elasticity = 1);
Tween& DOBlendablePunchAnchorPos(RectTransform& transform, const Vector2& punch, float duration, int vibrato = 10, float elasticity = 1);
// Shakes back and forth along strength.
Tween& DOBlendableShakeLocalPosition(Transform& transform, float duration, const Vector3& strength, int vibrato = 10, float randomness = 90,
                                     bool fadeOut = true);

// Moves an object to target and follows the target if it moves during the tween. goal can select another point than the target's position. If the
// target is destroyed, its last position is used.
using Goal = std::function<Vector3(Transform& target)>;
Tween& DOMove(Transform& transform, Transform& target, float duration, Goal goal = nullptr);
// Moves along an arc. amplitude is the greatest distance from the straight line, perpendicular to both the line and forward.
Tween& DOMoveParabola(Transform& transform, Transform& target, const Vector3& forward, float amplitude, float duration, bool rotate = false,
                      Goal goal = nullptr);
Tween& DOMoveParabolaWithNormal(Transform& transform, Transform& target, const Vector3& normal, float amplitude, float duration, bool rotate = false,
                                Goal goal = nullptr);
// Returns an ease that reaches the end value at half time and returns to the start.
Engine::EaseFunction ParabolaEase();

// Replaces the field's text letter by letter, as if the player typed it.
Tween& DOText(Engine::InputField& field, std::string text, float duration, bool richText = true, Engine::Scramble scramble = Engine::Scramble::None,
              std::string scrambleWith = "");

// Change the width or the height. With snapping, the size is always a whole number.
Tween& DOSizeDeltaX(RectTransform& transform, float endValue, float duration, bool snapping = false);
Tween& DOSizeDeltaY(RectTransform& transform, float endValue, float duration, bool snapping = false);

}  // namespace FluentExtensions

}  // namespace Orvo::Core
