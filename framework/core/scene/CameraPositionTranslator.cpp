/*
 * Registers the camera field with the type system and, on creation, looks for a camera on the same
 * object unless one is already assigned.
 */
#include "framework/core/scene/CameraPositionTranslator.h"

#include "engine/types/Type.h"

namespace Orvo::Utils {

namespace {
const Engine::Described<CameraPositionTranslator> described;
}

void CameraPositionTranslator::Describe(Engine::TypeBuilder<CameraPositionTranslator>& type) { type.Field<&CameraPositionTranslator::_camera>(); }

void CameraPositionTranslator::OnCreate() {
    if (!_camera) _camera = GetComponent<Engine::Camera>();
}

}  // namespace Orvo::Utils
