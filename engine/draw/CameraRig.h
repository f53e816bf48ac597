#pragma once

#include "engine/draw/Camera.h"

namespace Engine {

// The stages in which the pose of a virtual camera is calculated: its position, its rotation, its shaking, and final corrections.
enum class CameraRigStage { Body = 0, Aim = 1, Noise = 2, Finalize = 3 };

// The pose of a virtual camera between two stages, in world space.
struct CameraRigState {
    Vector3 CorrectedPosition() const { return rawPosition + positionCorrection; }

    Vector3 rawPosition{0, 0, 0};
    Vector3 positionCorrection{0, 0, 0};
    Quaternion rawOrientation{1, 0, 0, 0};
    std::optional<Vector3> referenceLookAt;  // the point that the stage Aim looks at
    Vector3 referenceUp{0, 1, 0};
};

class CameraRigCamera;

// A component that changes the pose of the virtual camera on its object. It is called after each stage, while it is enabled.
class ICameraRigExtension {
public:
    virtual ~ICameraRigExtension() = default;
    virtual void PostPipelineStageCallback(const CameraRigCamera& camera, CameraRigStage stage, CameraRigState& state, float deltaTime) = 0;
};

// A virtual camera: a pose for a real camera, which has a CameraRigBrain. Without targets, the pose is that of its object.
class CameraRigCamera : public Component {
public:
    static void Describe(TypeBuilder<CameraRigCamera>& type);

    void SetFollow(Transform* target) { _follow = target; }
    Transform* LookAt() const { return _lookAt.Get(); }
    void SetLookAt(Transform* target) { _lookAt = target; }

    CameraRigState RunStages(float deltaTime) const;

private:
    Ref<Transform> _follow;
    Vector3 _followOffset{0, 0, -10};  // the offset from the target to the camera, in world space
    Ref<Transform> _lookAt;
};

// Shows what a virtual camera sees through the camera on its object. The transform of that camera doesn't change.
class CameraRigBrain : public Component {
public:
    static void Describe(TypeBuilder<CameraRigBrain>& type);
    // Returns the first enabled virtual camera in the list. If there is none, returns the virtual camera on this object, or null if that is disabled
    // or missing.
    const CameraRigCamera* ActiveVirtualCamera() const;

protected:
    void OnLateFrame() override;
    void OnDisable() override;
    // Runs before components that ask the camera for positions on the screen.
    int ExecutionOrder() const override { return -100; }

private:
    std::vector<Ref<CameraRigCamera>> _virtualCameras;
};

}  // namespace Engine
