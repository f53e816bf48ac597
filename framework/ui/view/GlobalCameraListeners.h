#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

class GlobalCamera;

// The base of components that depend on the main camera of the game.
class AGlobalCameraChangeListener : public Engine::Component {
protected:
    void OnStart() override;
    virtual void Initialize(GlobalCamera& globalCamera) = 0;
    virtual void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Camera* previousOverrideCamera) = 0;
};

// Draws the image of another camera on top of the main camera.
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

    bool _registerInDefaultCamera = false;  // if true, the image is also drawn on top of the default camera, not only on cameras that replace it
};

// Uses the camera on its own object as the overlay.
class GlobalCameraRegisterOverlay : public ACameraRegisterOverlay {
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraRegisterOverlay>& type);

protected:
    Engine::Camera* OverlayCamera() const override;
    void UpdateRegistration(const GlobalCamera& globalCamera) override;

private:
    bool _deactivateOnNoOverride = false;  // disables the overlay camera while it isn't registered on the current main camera
};

// Uses the camera of the windows as the overlay. Place it next to the WindowManager.
class WindowCamerasRegisterOverlay : public ACameraRegisterOverlay {
protected:
    Engine::Camera* OverlayCamera() const override;
};

// Assigns the main camera to the canvas on its object.
class GlobalCameraLinkToCanvas : public Engine::Component {
protected:
    void OnStart() override;

private:
    void Apply(GlobalCamera& globalCamera, Engine::Camera*);
};

// Adds layers to the main camera while the view is shown. When it is hidden, removes from that camera only the layers that were added.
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
