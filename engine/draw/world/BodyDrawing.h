#pragma once

#include "engine/draw/gpu/Program.h"
#include "engine/draw/world/Bodies.h"
#include "engine/draw/world/SunShadow.h"

namespace Engine {

// Draws bodies with sunlight and shadows, each batch with one call.
class BodyDrawing {
public:
    // Uploads the bodies and draws the shadow map. Changes the current render target.
    void Prepare(const View& view, const Bodies::Seen& seen);
    void DrawSolid();
    void DrawClear();

private:
    // Activates the program for a batch.
    Gpu::Program& Begin(const Bodies::Batch& batch, bool isOnlyDepth);
    void Light(Gpu::Program& program) const;
    void Draw(Gpu::Program& program, const Bodies::Batch& batch) const;
    void Draw(Gpu::Program& program, const Bodies::Batch& batch, const Mesh& shape) const;

    const View* _view = nullptr;
    const Bodies::Seen* _seen = nullptr;
    Gpu::Buffer _instances;
    SunShadow _shadow;
    std::vector<Gpu::Program*> _lit;  // the programs whose light uniforms are set for this view
};

}  // namespace Engine
