/*
 * Creates OpenGL buffers and vertex arrays when they are first used, and again after their context
 * was lost. A vertex array remembers its attributes and its index buffer, so a caller describes
 * them only when VertexArray::Bind returns true.
 */
#include "engine/draw/gpu/Buffer.h"

#include <GLES3/gl3.h>

namespace Engine::Gpu {

void Buffer::Bind() const { glBindBuffer(_kind == Kind::Indices ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER, Name()); }

void Buffer::Write(const void* data, std::size_t size, bool everyFrame) {
    if (!IsAlive()) {
        GLuint name = 0;
        glGenBuffers(1, &name);
        Own(name, [](unsigned name) { glDeleteBuffers(1, &name); });
    }
    // Unbinds the current vertex array, because it would otherwise use these indices.
    if (_kind == Kind::Indices) glBindVertexArray(0);
    Bind();
    glBufferData(_kind == Kind::Indices ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), data,
                 everyFrame ? GL_STREAM_DRAW : GL_STATIC_DRAW);
    _size = size;
}

bool VertexArray::Bind() {
    bool isNew = !IsAlive();
    if (isNew) {
        GLuint name = 0;
        glGenVertexArrays(1, &name);
        Own(name, [](unsigned name) { glDeleteVertexArrays(1, &name); });
    }
    glBindVertexArray(Name());
    return isNew;
}

void VertexArray::Read(const Buffer& buffer, std::size_t stride, std::span<const Attribute> attributes, bool everyInstance, std::size_t first) {
    // glVertexAttribPointer takes its data from the buffer that is bound at this moment.
    buffer.Bind();
    for (const Attribute& attribute : attributes) {
        // In the order of Attribute::Kind. Part and UnsignedByte have the same type here and
        // differ in the normalisation below, which turns 255 into 1.
        constexpr GLenum Kinds[] = {GL_FLOAT, GL_UNSIGNED_BYTE, GL_UNSIGNED_BYTE, GL_HALF_FLOAT};
        glEnableVertexAttribArray(attribute.place);
        // With a stride of 32, first = 10 and an offset of 12, reading starts at byte 332.
        glVertexAttribPointer(attribute.place, attribute.count, Kinds[static_cast<int>(attribute.kind)], attribute.kind == Attribute::Kind::Part,
                              static_cast<GLsizei>(stride), reinterpret_cast<const void*>(first * stride + attribute.offset));
        glVertexAttribDivisor(attribute.place, everyInstance ? 1 : 0);
    }
}

// Binding is enough, because OpenGL stores the index buffer in the current vertex array.
void VertexArray::ReadIndices(const Buffer& buffer) { buffer.Bind(); }

}  // namespace Engine::Gpu
