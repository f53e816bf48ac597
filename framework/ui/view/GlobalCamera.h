#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AServiceManager.h"

namespace Engine {
class Camera;
}

namespace Orvo::View {

// The camera through which the game is seen: the usual one, or that of a level or another scene for as long as it lasts.
class GlobalCamera : public Core::AServiceManager<GlobalCamera> {
public:
    static void Describe(Engine::TypeBuilder<GlobalCamera>& type);

    Engine::Camera* ActiveCamera() const;
    Engine::Camera* DefaultBaseCamera() const { return _defaultBaseCamera.Get(); }
    Engine::Camera* OverrideBaseCamera() const { return _overrideBaseCamera.Get(); }
    // The usual one is off meanwhile.
    void SetOverrideBaseCamera(Engine::Camera* camera);
    // Back to the usual one, if it was this one's turn.
    void EndOverride(const Engine::Ref<Engine::Camera>& camera);

    Utils::SafeSignal<GlobalCamera&, Engine::Camera*> OnOverrideBaseCameraChanged;  // with the override before, if it is still there

private:
    Engine::Ref<Engine::Camera> _defaultBaseCamera;
    Engine::Ref<Engine::Camera> _overrideBaseCamera;
};

// Has the game seen through another camera while it is enabled.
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
