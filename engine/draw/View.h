#pragma once

#include "engine/math/Rect.h"

namespace Engine {

class Camera;
class StageObject;
namespace Gpu {
class Target;
}

// One camera together with the target that it draws to.
struct View {
    const Camera& camera;
    Gpu::Target& target;
    Rect pixels;           // the camera's part of the target, from its lower left corner
    Matrix4 toCamera;      // from the world; the camera looks down its negative z axis
    Matrix4 projection;
    std::uint32_t layers;  // that are seen, one bit for each
    bool hasBackground;    // else it lies over the picture of another camera

    bool Sees(const StageObject& object) const;
    bool SeesAll() const;  // whatever its layer and scene
    // Lets drawing calls reach the camera's part of the target only.
    void Begin() const;
};

}  // namespace Engine
