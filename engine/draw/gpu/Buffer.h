#pragma once

#include <span>

#include "engine/draw/gpu/Device.h"

namespace Engine::Gpu {

// A buffer of vertices, instances or indices in the GPU's memory.
class Buffer : public Resource {
public:
    enum class Kind : std::uint8_t { Vertices, Indices };
    explicit Buffer(Kind kind = Kind::Vertices) : _kind(kind) {}

    // Replaces the whole content. With everyFrame, the call doesn't wait for the GPU, which may still read the old content.
    template <class T>
    void Write(std::span<const T> items, bool everyFrame = false) {
        Write(items.data(), items.size_bytes(), everyFrame);
    }
    template <class T>
    void Write(const std::vector<T>& items, bool everyFrame = false) {
        Write(std::span<const T>(items), everyFrame);
    }
    void Write(const void* data, std::size_t size, bool everyFrame);

    void Bind() const;
    std::size_t Size() const { return _size; }

private:
    Kind _kind;
    std::size_t _size = 0;
};

// A vertex attribute, with its location in the shader.
struct Attribute {
    enum class Kind : std::uint8_t { Float, Part, UnsignedByte, Half };  // Part: a byte that is converted to a number from 0 to 1
    unsigned place;
    int count;  // the number of components
    std::size_t offset;
    Kind kind = Kind::Float;
};

// Defines which buffers a draw call reads, and their layout.
class VertexArray : public Resource {
public:
    // Binds the object, and creates it first if necessary. Returns true if it is new in this context, so that Read must be called for its buffers.
    bool Bind();
    // Adds a buffer with data, which is read from the item `first` on. Must be called after Bind and after the buffer was written. With everyInstance,
    // the attributes change with each instance instead of each vertex.
    void Read(const Buffer& buffer, std::size_t stride, std::span<const Attribute> attributes, bool everyInstance = false, std::size_t first = 0);
    void ReadIndices(const Buffer& buffer);
};

}  // namespace Engine::Gpu
