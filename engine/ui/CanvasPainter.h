#pragma once

#include "engine/draw/Painter.h"
#include "engine/Transform.h"

namespace Engine {

class Canvas;
class StageObject;

// Draws what the cameras and canvases of all scenes show.
class CanvasPainter {
public:
    explicit CanvasPainter(Surface& target) : _painter(target) {}

    void PaintAll();
    void Paint(const Canvas& canvas);

private:
    void Visit(const StageObject& object, const Matrix4& parentToScreen, float alpha);
    void VisitChildren(const StageObject& object, const Matrix4& toScreen, float alpha);
    Affine ToPixels(const Matrix4& toScreen) const;

    Painter _painter;
};

}  // namespace Engine
