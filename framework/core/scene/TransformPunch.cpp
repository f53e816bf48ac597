/*
 * Shakes a transform with a rotation and a position punch in one sequence, and puts it back to its
 * rest pose when disabled. OnCreate records that pose, so the transform must be in it at that
 * time.
 */
#include "framework/core/scene/TransformPunch.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/FluentExtensions.h"

namespace Entities::Utils {

void TransformPunch::Describe(Engine::TypeBuilder<TransformPunch>& type) {
    using Self = TransformPunch;
    type.Field<&Self::AnimatedTransform>().Needed();
    type.Field("punchRotationDuration", &Self::RotationDuration);
    type.Field("punchRotationAngle", &Self::RotationAngle).Between(-360, 360);
    type.Field("punchRotationVibrato", &Self::RotationVibrato);
    type.Field("punchRotationElasticity", &Self::RotationElasticity);
    type.Field("punchPositionDuration", &Self::PositionDuration);
    type.Field("punchPositionStrength", &Self::PositionStrength);
    type.Field("punchPositionVibrato", &Self::PositionVibrato);
    type.Field("punchPositionElasticity", &Self::PositionElasticity);
    type.Field("punchPositionAngle", &Self::PositionAngle).Between(-360, 360);
    type.Action<&Self::Play>();
}

void TransformPunch::OnCreate() {
    if (!AnimatedTransform) return;
    _restPosition = AnimatedTransform->LocalPosition();
    _restRotation = AnimatedTransform->LocalRotation();
}

void TransformPunch::OnDisable() {
    // The punch must end before the pose is restored, or it could move the transform again.
    if (_punch) _punch->Kill(true);
    if (!AnimatedTransform) return;
    AnimatedTransform->SetLocalPosition(_restPosition);
    AnimatedTransform->SetLocalRotation(_restRotation);
}

void TransformPunch::Play() {
    // Ends a running punch, so that quick calls don't add up.
    if (_punch) _punch->Kill(true);
    if (!AnimatedTransform) return;
    float angle = glm::radians(PositionAngle.RandomValue());
    // Sine gives x and cosine gives y, since the angle counts from the y axis: -45 degrees with a
    // strength of 0.1 gives about (-0.07, 0.07, 0), which is up and to the left.
    Engine::Vector3 offset = Engine::Vector3(std::sin(angle), std::cos(angle), 0) * PositionStrength;
    _punch = &Engine::NewSequence()
                  .Append(Engine::BlendableRotationPunch(*AnimatedTransform, RotationAngle, RotationDuration, RotationVibrato, RotationElasticity))
                  .Join(Orvo::Core::FluentExtensions::DOBlendablePunchPosition(*AnimatedTransform, offset, PositionDuration, PositionVibrato,
                                                                               PositionElasticity));
}

}  // namespace Entities::Utils
