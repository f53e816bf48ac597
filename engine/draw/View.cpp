/*
 * Decides which objects a view shows, and limits OpenGL to the view's part of the target.
 */
#include "engine/draw/View.h"

#include <GLES3/gl3.h>

#include "engine/draw/Camera.h"
#include "engine/draw/gpu/Target.h"
#include "engine/objects/StageObject.h"

namespace Engine {

bool View::Sees(const StageObject& object) const {
    const Scene* only = camera.OnlyScene();
    // The shift is done before the &: with layers 0b101, an object in layer 2 gives 1 and is
    // visible.
    return layers >> object.Layer() & 1 && (!only || object.GetScene() == only);
}

bool View::SeesAll() const { return layers == ~0u && !camera.OnlyScene(); }

void View::Begin() const {
    target.Begin();
    Vector2 from = glm::round(pixels.min), to = glm::round(pixels.Max());
    auto x = static_cast<int>(from.x), y = static_cast<int>(from.y);
    auto width = static_cast<int>(to.x - from.x), height = static_cast<int>(to.y - from.y);
    glViewport(x, y, std::max(width, 0), std::max(height, 0));
    // The viewport alone doesn't limit glClear, so a view that leaves part of the target uncovered
    // also needs the scissor test.
    if (x <= 0 && y <= 0 && x + width >= target.Width() && y + height >= target.Height()) return;
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, std::max(width, 0), std::max(height, 0));
}

}  // namespace Engine
