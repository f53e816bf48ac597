#include "framework/core/scene/TransformPunch.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/FluentExtensions.h"

namespace Entities::Utils {

void TransformPunch::Describe(Engine::TypeBuilder<TransformPunch>& type) {
    type.Field("animatedTransform", &TransformPunch::AnimatedTransform);
    type.Field("punchRotationDuration", &TransformPunch::RotationDuration);
    type.Field("punchRotationAngle", &TransformPunch::RotationAngle);
    type.Field("punchRotationVibrato", &TransformPunch::RotationVibrato);
    type.Field("punchRotationElasticity", &TransformPunch::RotationElasticity);
    type.Field("punchPositionDuration", &TransformPunch::PositionDuration);
    type.Field("punchPositionStrength", &TransformPunch::PositionStrength);
    type.Field("punchPositionVibrato", &TransformPunch::PositionVibrato);
    type.Field("punchPositionElasticity", &TransformPunch::PositionElasticity);
    type.Field("punchPositionAngle", &TransformPunch::PositionAngle);
}
static const Engine::Described<TransformPunch> described;

void TransformPunch::OnCreate() {
    if (!AnimatedTransform) return;
    _restPosition = AnimatedTransform->LocalPosition();
    _restRotation = AnimatedTransform->LocalRotation();
}

void TransformPunch::OnDisable() {
    if (_punch) _punch->Kill(true);
    if (!AnimatedTransform) return;
    AnimatedTransform->SetLocalPosition(_restPosition);
    AnimatedTransform->SetLocalRotation(_restRotation);
}

void TransformPunch::Play() {
    if (_punch) _punch->Kill(true);
    if (!AnimatedTransform) return;
    float angle = glm::radians(PositionAngle.RandomValue());
    Engine::Vector3 knock = Engine::Vector3(std::sin(angle), std::cos(angle), 0) * PositionStrength;
    _punch = &Engine::NewSequence()
                  .Append(Engine::BlendableRotationPunch(*AnimatedTransform, RotationAngle, RotationDuration, RotationVibrato, RotationElasticity))
                  .Join(Orvo::Core::FluentExtensions::DOBlendablePunchPosition(*AnimatedTransform, knock, PositionDuration, PositionVibrato,
                                                                               PositionElasticity));
}

}  // namespace Entities::Utils
