#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Orvo::Utils {

// Detects when the player shakes the device.
class ShakeDetection : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShakeDetection>& type);

    static Engine::Signal<>& OnShakeDetected();

    float Threshold = 0.4f;     // squared distance of the acceleration from its resting value, in g²
    float CooldownTime = 1.5f;  // seconds between two detected shakes
    float RequiredShakeTime = 0.25f;

protected:
    void OnStart() override;
    void OnFrame() override;
    virtual void HandleShakeDetected() {}

private:
    Engine::Vector3 _rest{0, 0, 0};
    float _sinceLastShake = 0;
    float _shakeTime = 0;
    float _calmTime = 0;
};

}  // namespace Orvo::Utils
