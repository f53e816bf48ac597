/*
 * Keeps overlay cameras, a canvas and layer masks in step with the main camera that GlobalCamera
 * provides. The overlay classes and the canvas link subscribe to its signal in OnStart and then
 * apply the current state once, because the signal reports only later changes. An overlay moves
 * from the previous override to the new one, while the canvas gets whichever camera is active. The
 * layer view doesn't subscribe, but picks the active camera when it is shown.
 */
#include "framework/ui/view/GlobalCameraListeners.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/GlobalCamera.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

using Engine::Camera;

static GlobalCamera* FindGlobalCamera() { return Core::AGame::Service<GlobalCamera>(); }

void AGlobalCameraChangeListener::OnStart() {
    GlobalCamera* globalCamera = FindGlobalCamera();
    if (!globalCamera) return Debug::LogError(fmt::format("[{}] GlobalCamera service not found!", Engine::Type::NameOf(*this)), this);
    globalCamera->OnOverrideBaseCameraChanged.AddListener({this, &AGlobalCameraChangeListener::OnOverrideBaseCameraChanged});
    Initialize(*globalCamera);
}

static void AddOverlay(Camera* base, Camera* overlay) {
    if (base && overlay) base->AddOverlay(*overlay);
}

void ACameraRegisterOverlay::Initialize(GlobalCamera& globalCamera) {
    // The default camera gets the overlay once, here, and keeps it during an override. Later
    // changes concern only the overrides.
    if (_registerInDefaultCamera) AddOverlay(globalCamera.DefaultBaseCamera(), OverlayCamera());
    UpdateRegistration(globalCamera);
}

void ACameraRegisterOverlay::UpdateRegistration(const GlobalCamera& globalCamera) { AddOverlay(globalCamera.OverrideBaseCamera(), OverlayCamera()); }

void ACameraRegisterOverlay::OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Camera* previousOverrideCamera) {
    const Camera* overlay = OverlayCamera();
    // After a switch from override A to B, only B has the overlay. On a return to the default
    // camera, UpdateRegistration has nothing to add.
    if (previousOverrideCamera && overlay) previousOverrideCamera->RemoveOverlay(*overlay);
    UpdateRegistration(globalCamera);
}

void ACameraRegisterOverlay::SetOverlayToGlobalCamera() {
    // Adds the overlay to whichever camera is active, even to the default camera if
    // _registerInDefaultCamera is false.
    if (GlobalCamera* globalCamera = FindGlobalCamera()) AddOverlay(globalCamera->ActiveCamera(), OverlayCamera());
}

Camera* GlobalCameraRegisterOverlay::OverlayCamera() const { return GetComponent<Camera>(); }

void GlobalCameraRegisterOverlay::UpdateRegistration(const GlobalCamera& globalCamera) {
    ACameraRegisterOverlay::UpdateRegistration(globalCamera);
    // With _deactivateOnNoOverride set and no registration in the default camera, the overlay
    // camera stays disabled until an override comes. Without that flag, its enabled state isn't
    // touched.
    bool isNeeded = globalCamera.OverrideBaseCamera() || RegistersInDefaultCamera();
    if (Camera* overlay = _deactivateOnNoOverride ? OverlayCamera() : nullptr) overlay->SetEnabled(isNeeded);
}

Camera* WindowCamerasRegisterOverlay::OverlayCamera() const {
    auto* windows = GetComponent<WindowManager>();
    return windows ? windows->MainCamera() : nullptr;
}

void GlobalCameraLinkToCanvas::OnStart() {
    GlobalCamera* globalCamera = FindGlobalCamera();
    if (!globalCamera) return;
    globalCamera->OnOverrideBaseCameraChanged.AddListener({this, &GlobalCameraLinkToCanvas::Apply});
    Apply(*globalCamera, nullptr);
}

void GlobalCameraLinkToCanvas::Apply(GlobalCamera& globalCamera, Camera*) {
    if (auto* canvas = GetComponent<Engine::Canvas>()) canvas->SetCamera(globalCamera.ActiveCamera());
}

static Camera* FindActiveCamera() {
    GlobalCamera* globalCamera = FindGlobalCamera();
    return globalCamera ? globalCamera->ActiveCamera() : nullptr;
}

void GlobalCameraLayerBehaviour::OnShow() {
    AViewBehaviour::OnShow();
    _camera = FindActiveCamera();
    if (!_camera) return;
    // Keeps only the layers that the camera lacks. With a _mask of 0b0110 and a culling mask of
    // 0b0011, _added is 0b0100. Showing gives 0b0111, and hiding gives 0b0011 again.
    _added = _mask & ~_camera->CullingMask();
    _camera->SetCullingMask(_camera->CullingMask() | _added);
}

void GlobalCameraLayerBehaviour::OnHide() {
    AViewBehaviour::OnHide();
    // Uses the camera kept by OnShow instead of the active one, since the override may have
    // changed meanwhile.
    if (_camera) _camera->SetCullingMask(_camera->CullingMask() & ~_added);
}

void ACameraRegisterOverlay::Describe(Engine::TypeBuilder<ACameraRegisterOverlay>& type) {
    type.Field<&ACameraRegisterOverlay::_registerInDefaultCamera>();
}

void GlobalCameraRegisterOverlay::Describe(Engine::TypeBuilder<GlobalCameraRegisterOverlay>& type) {
    type.Base<ACameraRegisterOverlay>();
    type.Field<&GlobalCameraRegisterOverlay::_deactivateOnNoOverride>();
}

void GlobalCameraLayerBehaviour::Describe(Engine::TypeBuilder<GlobalCameraLayerBehaviour>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&GlobalCameraLayerBehaviour::_mask>();
}
static const Engine::Described<WindowCamerasRegisterOverlay, GlobalCameraLinkToCanvas> described;
static const Engine::NeedsComponent<GlobalCameraRegisterOverlay, Camera> needsCamera;
static const Engine::NeedsComponent<WindowCamerasRegisterOverlay, WindowManager> needsWindows;
static const Engine::NeedsComponent<GlobalCameraLinkToCanvas, Engine::Canvas> needsCanvas;

}  // namespace Orvo::View
