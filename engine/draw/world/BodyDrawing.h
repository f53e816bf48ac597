#pragma once

#include "engine/draw/gpu/Program.h"
#include "engine/draw/world/Bodies.h"
#include "engine/draw/world/SunShadow.h"

namespace Engine {

// Draws bodies in the light of the sun, each batch with one call.
class BodyDrawing {
public:
    // Brings them to the chip and draws their shadows. Whatever target was drawn on is another one afterwards.
    void Prepare(const View& view, const Bodies::Seen& seen);
    void DrawSolid();
    void DrawClear();

private:
    // Makes the program for such bodies the one that draws.
    Gpu::Program& Begin(const Bodies::Batch& batch, bool isOnlyDepth);
    void Light(Gpu::Program& program) const;
    void Draw(Gpu::Program& program, const Bodies::Batch& batch) const;

    const View* _view = nullptr;
    const Bodies::Seen* _seen = nullptr;
    Gpu::Buffer _instances;
    SunShadow _shadow;
    std::vector<Gpu::Program*> _lit;  // that know the light of this view
};

}  // namespace Engine
