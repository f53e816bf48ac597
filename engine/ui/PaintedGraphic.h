#pragma once

#include "engine/draw/Painter.h"

namespace Engine {

// The last painting of a graphic, and the state that it was painted for.
struct PaintedGraphic {
    Painting painting;
    Matrix4 toCanvas{0};
    Affine toPixels;
    Rect rect;
    float alpha = 0;
    // The change count of all sprites when it was painted, because sprites don't notify their graphics.
    std::uint32_t spriteChanges = 0;
    int glyphGeneration = 0;
};

}  // namespace Engine
