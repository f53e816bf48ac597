#pragma once

#include "engine/draw/world/Sparks.h"

namespace Engine {

// Draws particles and bands over solid bodies.
class SparkDrawing {
public:
    void DrawHalos(const View& view, const std::vector<Spark>& halos);
    void Draw(const View& view, const Sparks::Seen& seen);

private:
    Gpu::Buffer _sparks, _bands, _halos;
    Gpu::VertexArray _sparkArray, _bandArray, _haloArray;
};

}  // namespace Engine
