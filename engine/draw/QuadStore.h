#pragma once

#include "engine/draw/Quad.h"
#include "engine/draw/gpu/Texture.h"

namespace Engine {

// Quads in the GPU's memory. Only changed quads are uploaded.
class QuadStore {
public:
    std::size_t Size() const { return _quads.size(); }
    void Resize(std::size_t size);
    // Writes quads from an index on. `reserved` is the number of quads that have space there; those after the last one become empty.
    void Write(std::size_t first, const std::vector<Quad>& quads, std::size_t reserved);
    const Gpu::Texture& OnGpu();

private:
    std::vector<Quad> _quads;
    std::vector<bool> _changedRows;  // true for each row of the texture that must be uploaded again
    Gpu::Texture _texture;
};

}  // namespace Engine
