#include "framework/ui/widgets/meshes/CanvasMeshRenderer.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"
#include "engine/math/Angles.h"
#include "engine/types/Type.h"
#include "framework/ui/widgets/meshes/CanvasMeshProviders.h"

namespace Orvo::CustomUI {

using Engine::Matrix4;
using Engine::Vector3;

void FlatMesh::Clear() {
    Vertices.clear();
    Indices.clear();
}

void FlatMesh::Add(const Engine::Mesh& mesh, const Matrix4& transformation, int uvChannel, const Engine::Color& color) {
    bool hasChannel = uvChannel >= 0 && uvChannel < std::ssize(mesh.UvChannels);
    std::span<const Engine::Vector2> uvs;
    if (hasChannel) uvs = mesh.UvChannels[uvChannel];
    int firstVertex = static_cast<int>(Vertices.size());
    _points.clear();
    for (std::size_t i = 0; i < mesh.Vertices.size(); ++i) {
        Vector3 point(transformation * Engine::Vector4(mesh.Vertices[i], 1));
        _points.push_back(point);
        Vertices.push_back({Engine::Vector2(point), i < uvs.size() ? uvs[i] : Engine::Vector2(0), color});
    }
    for (const std::vector<int>& submesh : mesh.Submeshes) AddSubmesh(submesh, firstVertex);
}

void FlatMesh::AddSubmesh(const std::vector<int>& indices, int firstVertex) {
    _triangles.clear();
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        Triangle triangle{{indices[i], indices[i + 1], indices[i + 2]}, 0};
        auto exists = [&](int vertex) { return vertex >= 0 && vertex < std::ssize(_points); };
        if (!std::ranges::all_of(triangle.vertices, exists)) continue;
        Vector3 a = _points[triangle.vertices[0]], b = _points[triangle.vertices[1]], c = _points[triangle.vertices[2]];
        bool facesAway = glm::cross(b - a, c - a).z > 0;
        triangle.depth = a.z + b.z + c.z;
        if (!facesAway) _triangles.push_back(triangle);
    }
    std::ranges::stable_sort(_triangles, std::greater(), &Triangle::depth);
    for (const Triangle& triangle : _triangles) {
        for (int vertex : triangle.vertices) Indices.push_back(firstVertex + vertex);
    }
}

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
    float scale = std::min(size.x, size.y) * 0.5f * _explicitScale;
    Matrix4 toElement = glm::scale(glm::mat4_cast(Engine::FromEuler(_eulerRotation)), Vector3(scale));
    if (!_rootTransform) return toElement;
    return toElement * glm::inverse(_rootTransform->LocalToWorld()) * provider.GetTransform().LocalToWorld();
}

void CanvasMeshRenderer::Paint(Engine::Painter& painter) const {
    for (const Engine::Ref<ACanvasMeshProvider>& provider : _meshProviders) {
        if (!provider) continue;
        const Engine::Material* material = provider->GetMaterial();
        Engine::Color color = material ? ShownColor() * material->GetColor("_Color") : ShownColor();
        Matrix4 toElement = ToElement(*provider);
        _flat.Clear();
        provider->ForEachMesh(
            [&](const Engine::Mesh& mesh, const Matrix4& toProvider) { _flat.Add(mesh, toElement * toProvider, provider->UVChannel(), color); });
        painter.DrawMesh(_flat.Vertices, _flat.Indices, material ? material->MainTexture() : nullptr);
    }
}

void CanvasMeshRenderer::Describe(Engine::TypeBuilder<CanvasMeshRenderer>& type) {
    type.Base<Graphic>();
    type.Field("rootTransform", &CanvasMeshRenderer::_rootTransform);
    type.Field("meshProviders", &CanvasMeshRenderer::_meshProviders);
    type.Field("eulerRotation", &CanvasMeshRenderer::_eulerRotation);
    type.Field("scale", &CanvasMeshRenderer::_explicitScale);
}
static const Engine::Described<CanvasMeshRenderer> described;

}  // namespace Orvo::CustomUI
