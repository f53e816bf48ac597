#pragma once

#include "engine/draw/Painter.h"
#include "engine/objects/StageObject.h"

namespace Engine {

class Canvas;

// Draws what the cameras and canvases of all scenes show. A target that is smaller than the screen gets a smaller picture.
class CanvasPainter {
public:
    // Only what stands on these layers, one bit for each.
    explicit CanvasPainter(Surface& target, std::uint32_t layers = ~0u) : _painter(target), _layers(layers) {}

    void PaintAll();
    void PaintCanvases();
    void Paint(const Canvas& canvas);

private:
    void Visit(const StageObject& object, const Matrix4& parentToScreen, float alpha);
    void VisitChildren(const StageObject& object, const Matrix4& toScreen, float alpha);
    Affine ToPixels(const Matrix4& toScreen) const;
    bool Sees(const StageObject& object) const { return _layers >> object.Layer() & 1; }

    Painter _painter;
    std::uint32_t _layers;
};

}  // namespace Engine
