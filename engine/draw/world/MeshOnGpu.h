#pragma once

#include "engine/draw/gpu/Buffer.h"

namespace Engine {

class Mesh;

// A mesh in the GPU's memory. It is uploaded when it is new, was changed or was lost.
class MeshOnGpu {
public:
    static MeshOnGpu& Of(const Mesh& mesh);

    // Sets the layout of the instance data and the index of the first instance, and binds the mesh for the next draw call.
    void Bind(const Gpu::Buffer& instances, std::size_t stride, std::span<const Gpu::Attribute> attributes, std::size_t first);
    int IndexCount() const { return _indexCount; }

private:
    void Write(const Mesh& mesh);

    Gpu::Buffer _vertices;
    Gpu::Buffer _indices{Gpu::Buffer::Kind::Indices};
    Gpu::VertexArray _array;
    int _indexCount = 0;
};

}  // namespace Engine
