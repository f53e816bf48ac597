/*
 * Converts a mesh into one interleaved vertex buffer and one index buffer, which stay with the
 * mesh in _onGpu. Of runs Write whenever the vertex buffer isn't alive, so callers get the object
 * from there before they use Bind or IndexCount. Bind joins these buffers with the caller's
 * instance data.
 */
#include "engine/draw/world/MeshOnGpu.h"

#include "engine/draw/Mesh.h"

namespace Engine {

namespace {

using Gpu::Attribute;

// Does the same as glm::packUnorm4x8, which takes longer than a large mesh allows. The CPU converts signed integers faster than unsigned ones.
std::uint32_t Bytes(const Vector4& parts) {
    // The cast truncates, so adding 0.5 rounds to the nearest value: 0.5 becomes 128.
    glm::ivec4 bytes(glm::clamp(parts, 0.0f, 1.0f) * 255.0f + 0.5f);
    return bytes.x | bytes.y << 8 | bytes.z << 16 | bytes.w << 24;
}

struct Vertex {
    Vector3 position;
    std::uint32_t normal;  // the normal in the first three bytes, and the glow in the last one
    std::uint32_t color;
    Vector2 uv;
};
// Must match the fields of Vertex and the inputs of the shaders.
constexpr Attribute Attributes[] = {
    {0, 3, offsetof(Vertex, position)},
    {1, 4, offsetof(Vertex, normal), Attribute::Kind::Part},
    {2, 4, offsetof(Vertex, color), Attribute::Kind::Part},
    {3, 2, offsetof(Vertex, uv)},
};

template <class T>
T At(const std::vector<T>& values, std::size_t index, const T& defaultValue) {
    return index < values.size() ? values[index] : defaultValue;
}

}  // namespace

MeshOnGpu& MeshOnGpu::Of(const Mesh& mesh) {
    if (!mesh._onGpu) mesh._onGpu = std::make_unique<MeshOnGpu>();
    if (!mesh._onGpu->_vertices.IsAlive()) mesh._onGpu->Write(mesh);
    return *mesh._onGpu;
}

void MeshOnGpu::Bind(const Gpu::Buffer& instances, std::size_t stride, std::span<const Attribute> attributes, std::size_t first) {
    if (_array.Bind()) {
        _array.Read(_vertices, sizeof(Vertex), Attributes);
        _array.ReadIndices(_indices);
    }
    // Set on each call, since the buffer and the first instance can differ between draws of the
    // same mesh.
    _array.Read(instances, stride, attributes, true, first);
}

void MeshOnGpu::Write(const Mesh& mesh) {
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    // Normals count only if they cover all vertices. Otherwise each triangle gets corners of its
    // own with a flat normal, so a cube of 8 vertices and 12 triangles is stored as 36 vertices.
    bool hasNormals = mesh.Normals.size() >= mesh.Vertices.size();
    std::size_t cornerCount = 0;
    for (const std::vector<int>& submesh : mesh.Submeshes) cornerCount += submesh.size();
    vertices.reserve(hasNormals ? mesh.Vertices.size() : cornerCount);
    indices.reserve(cornerCount);
    auto add = [&](std::size_t index, const Vector3& normal) {
        Color color = At(mesh.Colors, index, Color::White);
        // Maps each part of the normal from -1..1 to 0..1, because Bytes cuts off negative values.
        // A shader has to reverse this.
        vertices.push_back({mesh.Vertices[index], Bytes({normal * 0.5f + 0.5f, At(mesh.Glow, index, 0.0f)}),
                            Bytes({color.r, color.g, color.b, color.a}),
                            mesh.UvChannels.empty() ? Vector2(0) : At(mesh.UvChannels[0], index, Vector2(0))});
    };
    for (std::size_t i = 0; hasNormals && i < mesh.Vertices.size(); ++i) add(i, mesh.Normals[i]);
    for (const std::vector<int>& submesh : mesh.Submeshes) {
        for (std::size_t i = 0; i + 2 < submesh.size(); i += 3) {
            std::size_t corners[] = {static_cast<std::size_t>(submesh[i]), static_cast<std::size_t>(submesh[i + 1]),
                                     static_cast<std::size_t>(submesh[i + 2])};
            // A negative index has become a huge number in the cast, so this skips its triangle
            // too.
            if (std::ranges::max(corners) >= mesh.Vertices.size()) continue;
            Vector3 normal(0);
            if (!hasNormals) {
                const Vector3& first = mesh.Vertices[corners[0]];
                normal = glm::cross(mesh.Vertices[corners[1]] - first, mesh.Vertices[corners[2]] - first);
                // The lower limit keeps a triangle without area from dividing by zero; its normal
                // stays zero.
                normal /= std::max(glm::length(normal), 1e-12f);
            }
            for (std::size_t corner : corners) {
                // Without normals, the index is the place of the vertex that add appends next, so
                // it must be taken before that call.
                indices.push_back(static_cast<std::uint32_t>(hasNormals ? corner : vertices.size()));
                if (!hasNormals) add(corner, normal);
            }
        }
    }
    _vertices.Write(vertices);
    _indices.Write(indices);
    // Makes the next Bind set up the layout again for the new buffers.
    _array.Release();
    _indexCount = static_cast<int>(indices.size());
}

}  // namespace Engine
