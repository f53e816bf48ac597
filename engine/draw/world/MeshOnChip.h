#pragma once

#include "engine/draw/gpu/Buffer.h"

namespace Engine {

class Mesh;

// A mesh in the memory of the graphics chip, brought there when it is new, changed or lost.
class MeshOnChip {
public:
    static MeshOnChip& Of(const Mesh& mesh);

    // Names where the properties of each instance begin, and makes the mesh the one that is drawn.
    void Bind(const Gpu::Buffer& instances, std::size_t stride, std::span<const Gpu::Attribute> attributes);
    int IndexCount() const { return _indexCount; }

private:
    void Write(const Mesh& mesh);

    Gpu::Buffer _vertices;
    Gpu::Buffer _indices{Gpu::Buffer::Kind::Indices};
    Gpu::VertexArray _array;
    int _indexCount = 0;
};

}  // namespace Engine
