/*
 * Draws 3D meshes as flat, depth-sorted triangles inside a UI element. For each provider, Paint
 * builds a matrix to element space and fills the shared _flat buffer in a fixed order: Clear, then
 * Add for each mesh, then Sort, after which Vertices and Indices go to the painter. Add projects
 * and lights the vertices and keeps the triangles that face the viewer, and Sort turns those into
 * the index list. Larger z is farther away.
 */
#include "framework/ui/widgets/meshes/CanvasMeshRenderer.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"
#include "engine/math/Angles.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/ui/widgets/meshes/CanvasMeshProviders.h"

namespace Orvo::CustomUI {

using Engine::Matrix4;
using Engine::Vector3;

// Keeps the capacity of the vectors for the next use. Add resets _points itself, and FindOutline
// resets _edges and _outline.
void FlatMesh::Clear() {
    Vertices.clear();
    Indices.clear();
    _triangles.clear();
}

// Calculates a simple lighting for each vertex, because meshes with a single colour would look flat. Glowing parts aren't shaded, and have a white
// center.
void FlatMesh::Light(const Engine::Mesh& mesh, const Matrix4& transformation, std::size_t firstVertex) {
    const Vector3 toLight = glm::normalize(Vector3(-0.5f, 0.75f, -0.6f));
    const Engine::Color shade(0.46f, 0.46f, 0.66f, 1), light(1.12f, 1.08f, 1, 1);
    // The inverse transpose keeps normals perpendicular to their surface even if the axes are
    // scaled differently.
    glm::mat3 normalMatrix = glm::transpose(glm::inverse(glm::mat3(transformation)));
    for (std::size_t i = 0; i < mesh.Vertices.size(); ++i) {
        Engine::Color& color = Vertices[firstVertex + i].color;
        if (i < mesh.Colors.size()) color = color * mesh.Colors[i];
        if (i >= mesh.Normals.size()) continue;
        Vector3 normal = glm::normalize(normalMatrix * mesh.Normals[i]);
        // Maps the dot product from -1..1 to 0..1, so that sides turned away from the light still
        // differ: -1 gives 0 (shade), 0 gives 0.5 and 1 gives 1 (light).
        float brightness = glm::dot(normal, toLight) * 0.5f + 0.5f, glow = i < mesh.Glow.size() ? mesh.Glow[i] : 0;
        color = color * Engine::Between(Engine::Between(shade, light, brightness), Engine::Color::White, glow);
        // The even power drops the sign of normal.z, which is negative towards the viewer. With
        // full glow, a normal straight at the viewer goes 0.6 of the way to white, but one with z
        // = -0.5 only 0.6 * 0.0625 = 0.0375.
        color = Engine::Between(color, Engine::Color::White.WithAlpha(color.a), 0.6f * glow * std::pow(normal.z, 4.f));
    }
}

// Vertices must be filled before Light, which changes their colours in place, and _points before
// AddSubmesh, which needs the z that Vertices drop. Indices of a mesh count from its own first
// vertex, so they are shifted: after 100 stored vertices, vertex 2 becomes 102. Vertices without a
// UV get (0, 0).
void FlatMesh::Add(const Engine::Mesh& mesh, const Matrix4& transformation, int uvChannel, const Engine::Color& color) {
    bool hasChannel = uvChannel >= 0 && uvChannel < std::ssize(mesh.UvChannels);
    std::span<const Engine::Vector2> uvs;
    if (hasChannel) uvs = mesh.UvChannels[uvChannel];
    std::size_t firstVertex = Vertices.size();
    _points.clear();
    for (std::size_t i = 0; i < mesh.Vertices.size(); ++i) {
        Vector3 point(transformation * Engine::Vector4(mesh.Vertices[i], 1));
        _points.push_back(point);
        Vertices.push_back({Engine::Vector2(point), i < uvs.size() ? uvs[i] : Engine::Vector2(0), color});
    }
    Light(mesh, transformation, firstVertex);
    for (std::size_t part = 0; part < mesh.Submeshes.size(); ++part) AddSubmesh(mesh.Submeshes[part], static_cast<int>(firstVertex), part);
}

void FlatMesh::AddSubmesh(const std::vector<int>& indices, int firstVertex, std::size_t part) {
    // Leaves out an incomplete triangle at the end: 7 indices give triangles at 0 and 3.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const int* corners = &indices[i];
        auto exists = [&](int vertex) { return vertex >= 0 && vertex < std::ssize(_points); };
        if (!std::all_of(corners, corners + 3, exists)) continue;
        Vector3 a = _points[corners[0]], b = _points[corners[1]], c = _points[corners[2]];
        // Three times the depth of the center, which is enough for comparing.
        float depth = a.z + b.z + c.z;
        bool facesViewer = glm::cross(b - a, c - a).z <= 0;  // also false for NaN, which results from a root object without size
        // A NaN depth must not reach Sort, because it would break the strict ordering that the
        // sort algorithm requires.
        if (!facesViewer || !std::isfinite(depth)) continue;
        _triangles.push_back({{firstVertex + corners[0], firstVertex + corners[1], firstVertex + corners[2]}, part, depth});
    }
}

void FlatMesh::Sort(float softness) {
    std::ranges::sort(_triangles, [](const Triangle& a, const Triangle& b) {
        // The depths are swapped to put the farthest first. The vertex index breaks ties, because
        // this sort isn't stable and triangles of equal depth could change places between frames.
        return std::tie(a.part, b.depth, a.vertices[0]) < std::tie(b.part, a.depth, b.vertices[0]);
    });
    // Must follow the sorting, because _outline is indexed by the position in _triangles.
    if (softness > 0) FindOutline();
    for (std::size_t i = 0; i < _triangles.size(); ++i) {
        const Triangle& triangle = _triangles[i];
        Indices.insert(Indices.end(), triangle.vertices, triangle.vertices + 3);
        for (int edge = 0; softness > 0 && edge < 3; ++edge) {
            // The strip comes directly after its triangle, so that nearer triangles of the same
            // part still cover it.
            if (_outline[i][edge]) Soften(triangle, edge, softness);
        }
    }
}

// Finds the edges that belong to only one visible triangle. These form the outline, because the neighbour triangle faces away.
void FlatMesh::FindOutline() {
    // Compares positions instead of vertex indices, because a mesh can store several vertices at
    // the same place, for example with different normals.
    auto key = [](const Edge& edge) { return std::tie(edge.from.x, edge.from.y, edge.to.x, edge.to.y); };
    _edges.clear();
    for (std::size_t i = 0; i < _triangles.size(); ++i) {
        for (int corner = 0; corner < 3; ++corner) {
            Engine::Vector2 from = Vertices[_triangles[i].vertices[corner]].position,
                            to = Vertices[_triangles[i].vertices[(corner + 1) % 3]].position;
            // Neighbours run along their common edge in opposite directions. With ordered ends,
            // (1, 0) to (0, 0) and (0, 0) to (1, 0) get the same key.
            if (std::tie(to.x, to.y) < std::tie(from.x, from.y)) std::swap(from, to);
            _edges.push_back({from, to, i, corner});
        }
    }
    std::ranges::sort(_edges, [&](const Edge& a, const Edge& b) { return key(a) < key(b); });
    _outline.assign(_triangles.size(), {});
    for (std::size_t i = 0; i < _edges.size(); ++i) {
        // Equal edges are adjacent after sorting, so looking at both neighbours is enough.
        bool isShared = (i > 0 && key(_edges[i - 1]) == key(_edges[i])) || (i + 1 < _edges.size() && key(_edges[i + 1]) == key(_edges[i]));
        _outline[_edges[i].triangle][_edges[i].place] = !isShared;
    }
}

// Adds a narrow strip along the outer side of an outline edge, which fades to transparent.
void FlatMesh::Soften(const Triangle& triangle, int edge, float softness) {
    int from = triangle.vertices[edge], to = triangle.vertices[(edge + 1) % 3], inner = triangle.vertices[(edge + 2) % 3];
    Engine::Vector2 along = Vertices[to].position - Vertices[from].position, outwards(along.y, -along.x);
    if (glm::length(outwards) <= 0) return;
    // For an edge from (0, 0) to (4, 0) and a softness of 0.5, (0, -4) becomes (0, -0.5). It is
    // flipped below if it points towards the third corner.
    outwards *= softness / glm::length(outwards);
    if (glm::dot(outwards, Vertices[inner].position - Vertices[from].position) > 0) outwards = -outwards;
    int outer = static_cast<int>(Vertices.size());
    for (int corner : {from, to}) {
        // Keeps the colour and UV of the corner, so that only the alpha changes across the strip.
        Engine::MeshVertex faded = Vertices[corner];
        faded.position += outwards;
        faded.color.a = 0;
        Vertices.push_back(faded);
    }
    Indices.insert(Indices.end(), {from, to, outer, to, outer + 1, outer});
}

// A null root keeps the current providers, and ToElement then ignores their transforms. Any other
// root replaces the list.
void CanvasMeshRenderer::SetRootTransform(Engine::Transform* root) {
    _rootTransform = root;
    if (!root) return;
    _meshProviders.clear();
    for (Engine::MeshRenderer* renderer : root->GetObject().GetComponentsInChildren<Engine::MeshRenderer>()) {
        _meshProviders.emplace_back(&renderer->GetObject().GetOrAddComponent<CanvasSceneMeshProvider>());
    }
}

Matrix4 CanvasMeshRenderer::ToElement(const ACanvasMeshProvider& provider) const {
    Engine::Vector2 size = GetRectTransform().Size();
    // In an element of 200 x 100 with an explicit scale of 1, a unit is 50 long, so a mesh from -1
    // to 1 fills the height.
    float scale = std::min(size.x, size.y) * 0.5f * _explicitScale;
    Matrix4 toElement = glm::scale(glm::mat4_cast(Engine::FromEuler(_eulerRotation)), Vector3(scale));
    if (!_rootTransform) return toElement;
    // Read from right to left: from the provider to the world, into the space of the root, then
    // rotated and scaled. The inverse cancels the root's own placement in the scene.
    return toElement * glm::inverse(_rootTransform->LocalToWorld()) * provider.GetTransform().LocalToWorld();
}

void CanvasMeshRenderer::Paint(Engine::Painter& painter) const {
    if (painter.alpha <= 0) return;  // skip invisible meshes, because the projection is expensive
    for (const Engine::Ref<ACanvasMeshProvider>& provider : _meshProviders) {
        if (!provider) continue;
        const Engine::Material* material = provider->GetMaterial();
        Engine::Color color = material ? ShownColor() * material->GetColor("_Color") : ShownColor();
        Matrix4 toElement = ToElement(*provider);
        // Each provider is drawn separately with its own texture, so depth is only sorted within a
        // provider, and the order of the list decides between them.
        _flat.Clear();
        provider->ForEachMesh(
            [&](const Engine::Mesh& mesh, const Matrix4& toProvider) { _flat.Add(mesh, toElement * toProvider, provider->UVChannel(), color); });
        _flat.Sort(painter.PixelSize());
        painter.DrawMesh(_flat.Vertices, _flat.Indices, material ? material->MainTexture() : nullptr);
    }
}

void CanvasMeshRenderer::Describe(Engine::TypeBuilder<CanvasMeshRenderer>& type) {
    type.Base<Graphic>();
    type.Fields<&CanvasMeshRenderer::_rootTransform, &CanvasMeshRenderer::_meshProviders, &CanvasMeshRenderer::_eulerRotation>();
    type.Field("scale", &CanvasMeshRenderer::_explicitScale);
}

}  // namespace Orvo::CustomUI
