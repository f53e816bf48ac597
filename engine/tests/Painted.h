/*
 * Turns a graphic into pixels in two stages: Paint collects quads in a Painting without the GPU,
 * and these are then copied to a QuadStore and drawn to a target of the same size.
 */
#pragma once

#include <glm/gtc/matrix_transform.hpp>

#include "engine/draw/QuadDrawing.h"
#include "engine/draw/Texture.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Target.h"
#include "engine/ui/Graphic.h"

namespace Engine {

// Returns a picture of a single graphic, with its pivot in the middle.
inline Surface Painted(const Graphic& graphic, int width, int height) {
    Vector2 size(width, height);
    Painting painting;
    Painter painter(painting, Matrix4(1), {{1, 0}, {0, -1}, size * 0.5f});
    graphic.Paint(painter);

    Gpu::Device::Open();
    QuadStore quads;
    quads.Resize(painting.quads.size());
    quads.Write(0, painting.quads, painting.quads.size());
    Gpu::Target target;
    target.SetSize(width, height);
    target.Begin();
    target.Clear(Color::Clear);
    Gpu::DrawState{.blend = Gpu::Blend::Over}.Apply();
    // The scale maps half the width or height to 1, the edge of the visible range, and flattens z
    // to 0.
    QuadDrawing(quads, glm::scale(Matrix4(1), Vector3(2.f / size, 0)), size).Draw(painting);
    return target.Read();
}

}  // namespace Engine
