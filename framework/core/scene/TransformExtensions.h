#pragma once

#include <span>

#include "engine/callbacks/Action.h"
#include "engine/objects/StageObject.h"

namespace Engine {
class Camera;
}

namespace Orvo::Core {

// Moves, empties and names parts of the scene's tree.
class TransformExtensions {
public:
    using Objects = std::span<Engine::StageObject* const>;
    using ChangeListener = Engine::Action<Engine::Transform&>;

    // At the end of the frame.
    static void DestroyChildren(const Engine::StageObject& object, Objects excluded = {});
    static void DestroyChildrenImmediate(const Engine::StageObject& object, Objects excluded = {});
    // Hands all children over, in their order. Refuses a new parent that would have to move itself.
    static void ReParentChildren(const Engine::StageObject& object, Engine::StageObject& newParent, bool worldPositionStays);

    static std::string GetFullPath(const Engine::Component& component);  // "/Canvas/Panel C:Image"

    static void Reset(Engine::Transform& transform);
    static void ResetLocal(Engine::Transform& transform);

    // On the sheet of the canvas that holds it; zero without one.
    static Engine::Vector3 GetCanvasPosition(const Engine::Transform& transform);
    // That of the canvas above, where there are both.
    static Engine::Camera* TryGetCanvasCamera(const Engine::Transform* transform);

    // Called in each frame in which the object moved, turned or changed its size, or one above it did.
    static void RegisterChangeSignalListener(Engine::StageObject& object, ChangeListener listener);
    static void UnregisterChangeSignalListener(const Engine::StageObject& object, const ChangeListener& listener);
};

}  // namespace Orvo::Core
