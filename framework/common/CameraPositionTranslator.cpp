/*
 * Falls back to the camera on its own object if none is set.
 */
#include "framework/common/CameraPositionTranslator.h"

#include "engine/StageObject.h"

namespace Orvo::Utils {

void CameraPositionTranslator::OnCreate() {
    if (!_camera) _camera = GetComponent<Engine::Camera>();
}

}  // namespace Orvo::Utils
