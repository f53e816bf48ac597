#pragma once

#include "engine/math/Rect.h"

namespace Engine {

class Camera;
class StageObject;
namespace Gpu {
class Target;
}

// A camera together with the target that it draws to.
struct View {
    const Camera& camera;
    Gpu::Target& target;
    Rect pixels;       // the camera's part of the target, in pixels from the lower left corner
    Matrix4 toCamera;  // transforms from world space to the camera, which looks along its negative z axis
    Matrix4 projection;
    std::uint32_t layers;  // the visible layers, one bit for each
    bool hasBackground;    // if false, the view is drawn over the picture of another camera

    bool Sees(const StageObject& object) const;
    bool SeesAll() const;  // true if no object is excluded by its layer or scene
    // Limits drawing to the camera's part of the target.
    void Begin() const;
};

}  // namespace Engine
