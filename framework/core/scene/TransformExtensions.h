#pragma once

#include <span>

#include "engine/callbacks/Action.h"
#include "engine/objects/StageObject.h"

namespace Orvo::Core {

// Changes the hierarchy of objects and returns positions and paths in it.
class TransformExtensions {
public:
    using Objects = std::span<Engine::StageObject* const>;
    using ChangeListener = Engine::Action<Engine::Transform&>;

    // Destroys the children at the end of the frame.
    static void DestroyChildren(const Engine::StageObject& object, Objects excluded = {});
    static void DestroyChildrenImmediate(const Engine::StageObject& object, Objects excluded = {});
    // Moves all children to newParent and keeps their order. Throws if newParent is below object.
    static void ReParentChildren(const Engine::StageObject& object, Engine::StageObject& newParent, bool worldPositionStays);

    // Returns the path of a component, such as "/Canvas/Panel C:Image" for an Image.
    static std::string GetFullPath(const Engine::Component& component);

    static void Reset(Engine::Transform& transform);
    static void ResetLocal(Engine::Transform& transform);

    // Returns the position in the local space of the object's canvas, or zero if there is none.
    static Engine::Vector3 GetCanvasPosition(const Engine::Transform& transform);
    // Returns the camera of the object's canvas, or null.
    static Engine::Camera* TryGetCanvasCamera(const Engine::Transform* transform);

    // Calls the listener in each frame in which the object or one of its parents was moved, rotated or scaled.
    static void RegisterChangeSignalListener(Engine::StageObject& object, ChangeListener listener);
    static void UnregisterChangeSignalListener(const Engine::StageObject& object, const ChangeListener& listener);
};

}  // namespace Orvo::Core
