#pragma once

#include "framework/core/scene/IPositionTranslator.h"

namespace Orvo::Utils {

// Converts positions with the camera of a canvas. Results in world space can be placed on the plane of the canvas. If the canvas has no
// camera, returns zero.
class CanvasPositionTranslator : public APositionTranslator {
public:
    static void Describe(Engine::TypeBuilder<CanvasPositionTranslator>& type);

    bool CanvasNotAssigned() const { return !_canvas; }

    Vector3 WorldToViewport(const Vector3& point) const override;
    Vector3 ViewportToWorld(const Vector3& point) const override { return ViewportToWorld(point, _clampToPlane); }
    Vector3 WorldToScreen(const Vector3& point) const override;
    Vector3 ScreenToWorld(const Vector3& point) const override { return ScreenToWorld(point, _clampToPlane); }
    Vector3 ViewportToWorld(Vector3 point, bool clampToPlane) const;
    Vector3 ScreenToWorld(Vector3 point, bool clampToPlane) const;

protected:
    void OnCreate() override;

private:
    const Engine::Camera* GetCamera() const;

    Engine::Ref<Engine::Canvas> _canvas;
    bool _clampToPlane = true;
};

}  // namespace Orvo::Utils
