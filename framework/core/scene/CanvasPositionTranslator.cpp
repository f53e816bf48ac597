/*
 * Every conversion is handed to the camera that the canvas has at that moment, since GetCamera
 * asks for it on each call and nothing is cached. A zero result can mean a missing canvas or a
 * missing camera, and CanvasNotAssigned detects only the first.
 */
#include "framework/core/scene/CanvasPositionTranslator.h"

#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Orvo::Utils {

using Engine::Camera;
using Engine::Canvas;
using Engine::Vector3;

namespace {
const Engine::Described<CanvasPositionTranslator> described;
}

void CanvasPositionTranslator::Describe(Engine::TypeBuilder<CanvasPositionTranslator>& type) {
    type.Fields<&CanvasPositionTranslator::_canvas, &CanvasPositionTranslator::_clampToPlane>();
}

void CanvasPositionTranslator::OnCreate() {
    // A canvas assigned beforehand takes precedence. If this object has none either, the reference
    // stays null and the conversions return zero.
    if (!_canvas) _canvas = GetComponent<Canvas>();
}

const Camera* CanvasPositionTranslator::GetCamera() const { return _canvas ? _canvas->GetCamera() : nullptr; }

Vector3 CanvasPositionTranslator::WorldToViewport(const Vector3& point) const {
    const Camera* camera = GetCamera();
    return camera ? camera->WorldToViewport(point) : Vector3(0);
}

Vector3 CanvasPositionTranslator::WorldToScreen(const Vector3& point) const {
    const Camera* camera = GetCamera();
    return camera ? camera->WorldToScreen(point) : Vector3(0);
}

Vector3 CanvasPositionTranslator::ViewportToWorld(Vector3 point, bool clampToPlane) const {
    const Camera* camera = GetCamera();
    if (!camera) return Vector3(0);
    if (clampToPlane) point.z = _canvas->GetTransform().LocalPosition().z;
    return camera->ViewportToWorld(point);
}

Vector3 CanvasPositionTranslator::ScreenToWorld(Vector3 point, bool clampToPlane) const {
    const Camera* camera = GetCamera();
    if (!camera) return Vector3(0);
    // The depth is the distance along the world z axis, whatever the camera's rotation: a canvas
    // at z = 5 and a camera at z = -10 give 15.
    if (clampToPlane) point.z = _canvas->GetTransform().Position().z - camera->GetTransform().Position().z;
    return camera->ScreenToWorld(point);
}

}  // namespace Orvo::Utils
