/*
 * Passes meshes, each with a matrix, to a visitor, and names the material to draw them with. The
 * source is a mesh from a field, the renderer on the same object, or all renderers below a chosen
 * object. Without a mesh, the visitor is not called at all.
 */
#include "framework/ui/widgets/meshes/CanvasMeshProviders.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/draw/Mesh.h"
#include "engine/types/Type.h"

namespace Orvo::CustomUI {

using Engine::Material;
using Engine::Matrix4;
using Engine::MeshRenderer;

void CanvasMeshProvider::ForEachMesh(Visit visit) const {
    if (_mesh) visit(*_mesh, Matrix4(1));
}

// Defined here, where Engine::Mesh is a complete type, because destroying _posed requires that.
CanvasSceneMeshProvider::CanvasSceneMeshProvider() = default;
CanvasSceneMeshProvider::~CanvasSceneMeshProvider() = default;

void CanvasSceneMeshProvider::ForEachMesh(Visit visit) const {
    auto* renderer = GetComponent<MeshRenderer>();
    if (!renderer || !renderer->GetMesh()) return;
    auto* withBones = Engine::As<Engine::SkinnedMeshRenderer>(renderer);
    if (!withBones) return visit(*renderer->GetMesh(), Matrix4(1));
    // Created at the first use and then reused for each pose, so a visitor must not keep the mesh
    // for later.
    if (!_posed) _posed = std::make_unique<Engine::Mesh>();
    withBones->Bake(*_posed);
    // For an object with a scale of 2, the matrix scales by 0.5.
    visit(*_posed, glm::scale(Matrix4(1), 1.f / GetTransform().LossyScale()));  // the posed mesh already includes the scale of the object
}

Material* CanvasSceneMeshProvider::GetMaterial() const {
    auto* renderer = GetComponent<MeshRenderer>();
    return renderer ? renderer->GetMaterial() : nullptr;
}

// Provides all meshes of an object and its descendants. They are all drawn with _material.
class CanvasMultiMeshProvider : public ACanvasMeshProvider {
public:
    static void Describe(Engine::TypeBuilder<CanvasMultiMeshProvider>& type) {
        type.Base<ACanvasMeshProvider>();
        type.Field<&CanvasMultiMeshProvider::_prefabToRender>().Needed();
        type.Field<&CanvasMultiMeshProvider::_material>();
    }
    void ForEachMesh(Visit visit) const override {
        if (!_prefabToRender) return;
        auto renderers = _prefabToRender->GetObject().GetComponentsInChildren<MeshRenderer>();
        // Goes from the last renderer to the first. The matrices lead to world space, so the
        // position of _prefabToRender itself affects the result.
        for (auto renderer = renderers.rbegin(); renderer != renderers.rend(); ++renderer) {
            if (const Engine::Mesh* mesh = (*renderer)->GetMesh()) visit(*mesh, (*renderer)->GetTransform().LocalToWorld());
        }
    }
    // Can be null, because only _prefabToRender is marked as needed.
    Engine::Material* GetMaterial() const override { return _material.Get(); }

private:
    Engine::Ref<Engine::Transform> _prefabToRender;
    Engine::Ref<Engine::Material> _material;
};

void ACanvasMeshProvider::Describe(Engine::TypeBuilder<ACanvasMeshProvider>& type) { type.Field<&ACanvasMeshProvider::_uvChannel>(); }

void CanvasMeshProvider::Describe(Engine::TypeBuilder<CanvasMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>();
    type.Field<&CanvasMeshProvider::_mesh>().Needed();
    type.Field<&CanvasMeshProvider::_material>();
}

static const Engine::Described<CanvasSceneMeshProvider> described;

}  // namespace Orvo::CustomUI
