#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Camera;
}

namespace Orvo::View {

class GlobalCamera;

// Follows the camera through which the game is seen.
class AGlobalCameraChangeListener : public Engine::Component {
protected:
    void OnStart() override;
    virtual void Initialize(GlobalCamera& globalCamera) = 0;
    virtual void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Camera* previousOverrideCamera) = 0;
};

// Lays the picture of another camera on top of it.
class ACameraRegisterOverlay : public AGlobalCameraChangeListener {
public:
    static void Describe(Engine::TypeBuilder<ACameraRegisterOverlay>& type);
    void SetOverlayToGlobalCamera();

protected:
    virtual Engine::Camera* OverlayCamera() const = 0;
    virtual void UpdateRegistration(const GlobalCamera& globalCamera);
    bool RegistersInDefaultCamera() const { return _registerInDefaultCamera; }

private:
    void Initialize(GlobalCamera& globalCamera) override;
    void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Camera* previousOverrideCamera) override;

    bool _registerInDefaultCamera = false;  // as well as in those that take its place
};

// That of its own object.
class GlobalCameraRegisterOverlay : public ACameraRegisterOverlay {
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraRegisterOverlay>& type);

protected:
    Engine::Camera* OverlayCamera() const override;
    void UpdateRegistration(const GlobalCamera& globalCamera) override;

private:
    bool _deactivateOnNoOverride = false;  // unless it also lies on the usual one
};

// That of the windows, beside their manager.
class WindowCamerasRegisterOverlay : public ACameraRegisterOverlay {
protected:
    Engine::Camera* OverlayCamera() const override;
};

// Has the canvas of its object seen by it.
class GlobalCameraLinkToCanvas : public Engine::Component {
protected:
    void OnStart() override;

private:
    void Apply(GlobalCamera& globalCamera, Engine::Camera*);
};

// Adds layers to what it sees while the view is shown. They leave the camera to which they came, and only if it hadn't them before.
class GlobalCameraLayerBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLayerBehaviour>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    std::uint32_t _mask = 0;
    std::uint32_t _added = 0;
    Engine::Ref<Engine::Camera> _camera;
};

}  // namespace Orvo::View
