#pragma once

#include "engine/draw/world/Sparks.h"

namespace Engine {

// Draws particles and bands over solid bodies.
class SparkDrawing {
public:
    void DrawHalos(const View& view, const std::vector<Spark>& halos);
    void Draw(const View& view, const Sparks::Seen& seen);

private:
    void DrawSparks(const View& view, std::span<const Spark> sparks, std::span<const Sparks::Batch> batches);

    Gpu::Buffer _sparks, _bands;
    Gpu::VertexArray _sparkArray, _bandArray;
};

}  // namespace Engine
