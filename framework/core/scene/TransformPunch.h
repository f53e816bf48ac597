#pragma once

#include "engine/animation/AnimatedPose.h"
#include "engine/objects/StageObject.h"
#include "engine/tween/Tween.h"
#include "framework/core/numbers/MinMaxPair.h"

namespace Entities::Utils {

// Plays a short, springy movement and rotation in a random direction.
class TransformPunch : public Engine::Component, public Engine::IAnimationListener {
public:
    static void Describe(Engine::TypeBuilder<TransformPunch>& type);
    void Play();
    // Plays the punch at an animation event with this name.
    void OnAnimationEvent(std::string_view name) override {
        if (name == "Punch") Play();
    }

    Engine::Ref<Engine::Transform> AnimatedTransform;
    float RotationDuration = 0.3f;
    Engine::Vector3 RotationAngle{0, 0, 3};
    int RotationVibrato = 10;
    float RotationElasticity = 1;
    float PositionDuration = 0.2f;
    float PositionStrength = 0.1f;
    int PositionVibrato = 10;
    float PositionElasticity = 1;
    Orvo::DataStructures::MinMaxPair PositionAngle{-45, -10};  // in degrees, clockwise from the y axis

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::Tween> _punch;
    Engine::Vector3 _restPosition{0, 0, 0};
    Engine::Quaternion _restRotation{1, 0, 0, 0};
};

}  // namespace Entities::Utils
