/*
 * Computes the view of a real camera from a virtual one. In OnLateFrame the brain picks a virtual
 * camera, whose RunStages passes one state through four stages: the follow target sets the
 * position, the look-at target sets the rotation, and enabled extensions may change the state
 * after each stage. The brain then gives the result to the Camera on its object, or resets that
 * camera's view if no virtual camera is active.
 */
#include "engine/draw/CameraRig.h"

#include "engine/Time.h"
#include "engine/math/Angles.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

CameraRigState CameraRigCamera::RunStages(float deltaTime) const {
    CameraRigState state{.rawPosition = GetTransform().Position(), .rawOrientation = GetTransform().Rotation()};
    if (_lookAt) state.referenceLookAt = _lookAt->Position();
    auto end = [&](CameraRigStage stage) {
        for (const auto& component : GetObject().Components()) {
            auto* extension = component->IsEnabled() ? As<ICameraRigExtension>(component.get()) : nullptr;
            if (extension) extension->PostPipelineStageCallback(*this, stage, state, deltaTime);
        }
    };
    // The offset isn't turned with the target: with the default offset, a target at (3, 1, 0) puts
    // the camera at (3, 1, -10).
    if (_follow) state.rawPosition = _follow->Position() + _followOffset;
    end(CameraRigStage::Body);
    // Aims from the corrected position, so that a correction made by an extension after Body
    // doesn't turn the view away from the target.
    if (state.referenceLookAt) state.rawOrientation = LookRotation(*state.referenceLookAt - state.CorrectedPosition(), state.referenceUp);
    end(CameraRigStage::Aim);
    end(CameraRigStage::Noise);
    end(CameraRigStage::Finalize);
    return state;
}

const CameraRigCamera* CameraRigBrain::ActiveVirtualCamera() const {
    for (const Ref<CameraRigCamera>& camera : _virtualCameras) {
        if (camera && camera->IsActiveAndEnabled()) return camera.Get();
    }
    const auto* camera = GetComponent<CameraRigCamera>();
    return camera && camera->IsEnabled() ? camera : nullptr;
}

void CameraRigBrain::OnLateFrame() {
    auto* camera = GetComponent<Camera>();
    if (!camera) return;
    const CameraRigCamera* virtualCamera = ActiveVirtualCamera();
    if (!virtualCamera) return camera->ResetView();
    CameraRigState state = virtualCamera->RunStages(static_cast<float>(Time::Delta()));
    camera->SetView(Camera::ViewFrom(state.CorrectedPosition(), state.rawOrientation));
}

void CameraRigBrain::OnDisable() {
    if (auto* camera = GetComponent<Camera>()) camera->ResetView();
    Component::OnDisable();
}

void CameraRigCamera::Describe(TypeBuilder<CameraRigCamera>& type) {
    type.Fields<&CameraRigCamera::_follow, &CameraRigCamera::_followOffset, &CameraRigCamera::_lookAt>();
}
void CameraRigBrain::Describe(TypeBuilder<CameraRigBrain>& type) { type.Field<&CameraRigBrain::_virtualCameras>(); }

}  // namespace Engine
