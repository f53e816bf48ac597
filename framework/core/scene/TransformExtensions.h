#pragma once

#include <span>

#include "engine/callbacks/Action.h"
#include "engine/objects/StageObject.h"

namespace Orvo::Core {

// Changes the hierarchy of objects and returns positions and paths in it.
namespace TransformExtensions {

using Objects = std::span<Engine::StageObject* const>;
using ChangeListener = Engine::Action<Engine::Transform&>;

// Destroys the children before the frame is drawn.
void DestroyChildren(const Engine::StageObject& object, Objects excluded = {});
void DestroyChildrenImmediate(const Engine::StageObject& object, Objects excluded = {});
// Moves all children to newParent and keeps their order. Throws if newParent is below object.
void ReParentChildren(const Engine::StageObject& object, Engine::StageObject& newParent, bool worldPositionStays);

// Returns the path of a component, such as "/Canvas/Panel C:Image" for an Image.
std::string GetFullPath(const Engine::Component& component);

void Reset(Engine::Transform& transform);
void ResetLocal(Engine::Transform& transform);

// Returns the position in the local space of the object's canvas, or zero if there is none.
Engine::Vector3 GetCanvasPosition(const Engine::Transform& transform);
// Returns the camera of the object's canvas, or null.
Engine::Camera* TryGetCanvasCamera(const Engine::Transform* transform);

// Calls the listener in each frame in which the object or one of its parents was moved, rotated or scaled.
void RegisterChangeSignalListener(Engine::StageObject& object, ChangeListener listener);
void UnregisterChangeSignalListener(const Engine::StageObject& object, const ChangeListener& listener);

}  // namespace TransformExtensions

}  // namespace Orvo::Core
