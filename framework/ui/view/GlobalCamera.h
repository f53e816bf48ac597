#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AServiceManager.h"

namespace Orvo::View {

// Manages the main camera of the game. A level or another scene can replace the default camera temporarily.
class GlobalCamera : public Core::AServiceManager<GlobalCamera> {
public:
    static void Describe(Engine::TypeBuilder<GlobalCamera>& type);

    Engine::Camera* ActiveCamera() const;
    Engine::Camera* DefaultBaseCamera() const { return _defaultBaseCamera.Get(); }
    Engine::Camera* OverrideBaseCamera() const { return _overrideBaseCamera.Get(); }
    // Replaces the default camera, which is disabled meanwhile. If camera is null, returns to the default camera.
    void SetOverrideBaseCamera(Engine::Camera* camera);
    // Returns to the default camera, if the given one is currently in use.
    void EndOverride(const Engine::Ref<Engine::Camera>& camera);

    Utils::SafeSignal<GlobalCamera&, Engine::Camera*> OnOverrideBaseCameraChanged;  // sent with the previous override, or null

private:
    Engine::Ref<Engine::Camera> _defaultBaseCamera;
    Engine::Ref<Engine::Camera> _overrideBaseCamera;
};

// Replaces the main camera of the game while this component is enabled.
class GlobalCameraOverride : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraOverride>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::Camera> _targetCamera;
};

}  // namespace Orvo::View
