/*
 * Forwards conversions between world, viewport and screen positions to a camera, which can be
 * replaced at any time with SetCamera.
 */
#pragma once

#include "engine/draw/Camera.h"
#include "framework/core/scene/IPositionTranslator.h"

namespace Orvo::Utils {

// Converts positions with a camera. By default this is the one on the same object.
class CameraPositionTranslator : public APositionTranslator {
public:
    static void Describe(Engine::TypeBuilder<CameraPositionTranslator>& type);

    // Lets callers check before converting, because the conversions below use the camera without a
    // check of their own.
    bool CameraNotAssigned() const { return !_camera; }
    void SetCamera(Engine::Camera* camera) { _camera = camera; }

    Vector3 WorldToViewport(const Vector3& point) const override { return _camera->WorldToViewport(point); }
    Vector3 ViewportToWorld(const Vector3& point) const override { return _camera->ViewportToWorld(point); }
    Vector3 WorldToScreen(const Vector3& point) const override { return _camera->WorldToScreen(point); }
    Vector3 ScreenToWorld(const Vector3& point) const override { return _camera->ScreenToWorld(point); }

protected:
    void OnCreate() override;

private:
    // A camera that is set before OnCreate takes precedence over the one on the same object.
    Engine::Ref<Engine::Camera> _camera;
};

}  // namespace Orvo::Utils
