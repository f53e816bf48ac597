/*
 * Chooses between the default camera and an optional override, and tells listeners when the
 * override changes. GlobalCameraOverride sets its camera when it is enabled and gives it up when
 * it is disabled.
 */
#include "framework/ui/view/GlobalCamera.h"

#include "engine/draw/Camera.h"
#include "engine/types/Type.h"

namespace Orvo::View {

using Engine::Camera;

Camera* GlobalCamera::ActiveCamera() const { return _overrideBaseCamera ? _overrideBaseCamera.Get() : _defaultBaseCamera.Get(); }

void GlobalCamera::SetOverrideBaseCamera(Camera* camera) {
    if (_overrideBaseCamera == Engine::Ref(camera)) return;
    // Stored before the signal is sent, so listeners already see the new override and get the old
    // one as the argument.
    Engine::Ref<Camera> previous = std::exchange(_overrideBaseCamera, camera);
    if (_defaultBaseCamera) _defaultBaseCamera->SetEnabled(!camera);
    OnOverrideBaseCameraChanged.Dispatch(*this, previous.Get());
}

void GlobalCamera::EndOverride(const Engine::Ref<Camera>& camera) {
    // If A and then B override the camera, disabling A changes nothing. Disabling B returns to the
    // default camera, not to A.
    if (_overrideBaseCamera == camera) SetOverrideBaseCamera(nullptr);
}

void GlobalCameraOverride::OnEnable() {
    if (auto* global = Core::AGame::Service<GlobalCamera>()) global->SetOverrideBaseCamera(_targetCamera.Get());
}

void GlobalCameraOverride::OnDisable() {
    if (auto* global = Core::AGame::Service<GlobalCamera>()) global->EndOverride(_targetCamera);
}

void GlobalCamera::Describe(Engine::TypeBuilder<GlobalCamera>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&GlobalCamera::_defaultBaseCamera>().Needed();
}

void GlobalCameraOverride::Describe(Engine::TypeBuilder<GlobalCameraOverride>& type) { type.Field<&GlobalCameraOverride::_targetCamera>().Needed(); }

}  // namespace Orvo::View
