#pragma once

#include <span>

#include "engine/draw/gpu/Device.h"

namespace Engine::Gpu {

// Vertices, instances or indices in the chip's memory.
class Buffer : public Resource {
public:
    enum class Kind : std::uint8_t { Vertices, Indices };
    explicit Buffer(Kind kind = Kind::Vertices) : _kind(kind) {}

    // All of it anew. What is written in every frame says so, and never waits for what is still being drawn.
    template <class T>
    void Write(std::span<const T> items, bool everyFrame = false) {
        Write(items.data(), items.size_bytes(), everyFrame);
    }
    template <class T>
    void Write(const std::vector<T>& items, bool everyFrame = false) {
        Write(std::span<const T>(items), everyFrame);
    }
    void Write(const void* data, std::size_t size, bool everyFrame);
    // A part of what has been written before.
    void WritePart(std::size_t from, const void* data, std::size_t size);

    void Bind() const;
    std::size_t Size() const { return _size; }

private:
    Kind _kind;
    std::size_t _size = 0;
};

// One vertex attribute, with its location in the shader.
struct Attribute {
    enum class Kind : std::uint8_t { Float, Part, UnsignedByte, Half };  // Part: a byte that stands for 0 to 1
    unsigned place;
    int count;  // of numbers
    std::size_t offset;
    Kind kind = Kind::Float;
};

// Which buffers a drawing call reads, and how.
class VertexArray : public Resource {
public:
    // Made in this context if need be. True when its buffers are to be named, which is once in each.
    bool Bind();
    // While it is bound. The buffer must have been written; everyInstance moves on once for each instance.
    void Read(const Buffer& buffer, std::size_t stride, std::span<const Attribute> attributes, bool everyInstance = false);
    void ReadIndices(const Buffer& buffer);
};

}  // namespace Engine::Gpu
