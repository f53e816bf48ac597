/*
 * Compares the acceleration in each frame with a slowly following resting value, and reports a
 * shake when the two differ enough for long enough. OnStart takes the first resting value, so that
 * gravity doesn't count as movement. OnFrame calls the virtual handler before the signal, which
 * all instances share.
 */
#include "framework/core/platform/ShakeDetection.h"

#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"

namespace Orvo::Utils {

void ShakeDetection::Describe(Engine::TypeBuilder<ShakeDetection>& type) {
    type.Field("shakeDetectionThreshold", &ShakeDetection::Threshold);
    type.Field("shakeCooldownTime", &ShakeDetection::CooldownTime);
    type.Field<&ShakeDetection::RequiredShakeTime>();
}

Engine::Signal<>& ShakeDetection::OnShakeDetected() {
    static Engine::Signal<> shakeDetected;
    return shakeDetected;
}

void ShakeDetection::OnStart() { _rest = Engine::Input::Acceleration(); }

void ShakeDetection::OnFrame() {
    constexpr float filterTime = 1, tolerance = 0.1f;
    auto delta = static_cast<float>(Engine::Time::Delta());
    Engine::Vector3 acceleration = Engine::Input::Acceleration();
    auto realDelta = static_cast<float>(Engine::Time::UnscaledDelta());  // because the player can tilt the device while the game is paused
    // A frame of 0.02 s moves the resting value 2% of the way. The limit of 1 keeps long frames
    // from overshooting.
    _rest = glm::mix(_rest, acceleration, std::min(realDelta / filterTime, 1.0f));
    Engine::Vector3 deviation = acceleration - _rest;

    // Counts from 0, so the cooldown also applies after the start.
    _sinceLastShake += delta;
    if (glm::dot(deviation, deviation) >= Threshold) {
        _shakeTime += delta;
        _calmTime = 0;
    } else {
        _calmTime += delta;
        // Short calm phases, as between two strokes, don't interrupt a shake.
        if (_calmTime > tolerance) _shakeTime = 0;
    }
    if (_shakeTime < RequiredShakeTime || _sinceLastShake < CooldownTime) return;
    _shakeTime = _sinceLastShake = 0;
    HandleShakeDetected();
    OnShakeDetected().Dispatch();
}

}  // namespace Orvo::Utils
