/*
 * Holds triangle meshes and the renderers that show them. A Mesh caches its bounds and its GPU
 * data until Changed drops both. A MeshRenderer picks one of three sources for its mesh and, while
 * enabled, is registered with Bodies, where it has to be grouped again whenever its mesh, material
 * or shadow setting changes. A SkinnedMeshRenderer shows a private mesh instead, which it
 * recalculates from the bones in OnLateFrame.
 */
#include "engine/draw/Mesh.h"

#include "engine/draw/world/Bodies.h"
#include "engine/draw/world/MeshOnGpu.h"
#include "engine/types/Type.h"

namespace Engine {

// The constructor and destructor are defined here because the unique_ptr needs the complete type
// MeshOnGpu, which the header only declares.
Mesh::Mesh() = default;
Mesh::~Mesh() = default;

void Mesh::Changed() {
    _bounds.reset();
    _onGpu = nullptr;
}

const Bounds& Mesh::GetBounds() const {
    if (_bounds) return *_bounds;
    _bounds.emplace();
    for (const Vector3& vertex : Vertices) _bounds->Grow(vertex);
    return *_bounds;
}

void Mesh::CopyFrom(const MeshData& other) {
    MeshData::operator=(other);
    Changed();
}

void Mesh::Describe(TypeBuilder<Mesh>& type) {
    type.Fields<&Mesh::Vertices, &Mesh::Normals, &Mesh::Colors, &Mesh::Glow, &Mesh::UvChannels, &Mesh::Submeshes>();
    type.AfterLoad(&Mesh::Changed);
}

// Once _mesh was set, it decides even if it gives null; the shape is used only if it wasn't set.
Mesh* MeshRenderer::GetMesh() const { return _ownMesh ? _ownMesh.Get() : _mesh.WasSet() ? _mesh.Get() : _shape.GetMesh(); }

// The own copy has to go, since GetMesh would prefer it to the new mesh.
void MeshRenderer::SetMesh(Mesh* mesh) {
    Destroy(std::exchange(_ownMesh, nullptr).Get());
    _mesh = mesh;
    UpdateGroup();
}

void MeshRenderer::SetShape(const Solid& shape) {
    _shape = shape;
    SetMesh(nullptr);
}

Mesh* MeshRenderer::OwnMesh() {
    const Mesh* shared = GetMesh();
    // Without any mesh, _ownMesh is null as well, so this line also returns null for that case.
    if (!shared || _ownMesh) return _ownMesh.Get();
    _ownMesh = &DataSheet::Create<Mesh>(shared->Name());
    _ownMesh->CopyFrom(*shared);
    UpdateGroup();
    return _ownMesh.Get();
}

void MeshRenderer::SetCastsShadows(bool casts) {
    _castsShadows = casts;
    UpdateGroup();
}

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* mesh = ShownMesh();
    return mesh && !mesh->GetBounds().IsEmpty() ? mesh->GetBounds().Moved(GetTransform().LocalToWorld()) : Renderer::WorldBounds();
}

void MeshRenderer::OnEnable() {
    _isShown = true;
    Bodies::Add(*this);
}

void MeshRenderer::OnDisable() {
    _isShown = false;
    Bodies::Remove(*this);
}

void MeshRenderer::OnMaterialChanged() { UpdateGroup(); }

// Only the own copy belongs to the renderer. Others may share _mesh, so it is left alone.
void MeshRenderer::OnDestroy() {
    Renderer::OnDestroy();
    Destroy(_ownMesh.Get());
}

// A disabled renderer is skipped, because OnEnable will add it with its current settings. Removing
// comes first, as _group and _place can describe only one group.
void MeshRenderer::UpdateGroup() {
    if (!_isShown) return;
    Bodies::Remove(*this);
    Bodies::Add(*this);
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) {
    type.Base<Renderer>();
    type.Fields<&MeshRenderer::_mesh, &MeshRenderer::_shape, &MeshRenderer::_castsShadows>();
}

// Undoes position and rotation but not scale: without bones, the vertex (1, 0, 0) of an unrotated
// object with scale 2 becomes (2, 0, 0).
void SkinnedMeshRenderer::Bake(Mesh& into) const {
    Matrix4 fromWorld = glm::mat4_cast(glm::inverse(GetTransform().Rotation()));
    fromWorld[3] = fromWorld * Vector4(-GetTransform().Position(), 1);
    Pose(into, fromWorld);
}

void SkinnedMeshRenderer::OnLateFrame() {
    bool isNew = !_posed;
    if (isNew) _posed = &DataSheet::Create<Mesh>(Name());
    Pose(*_posed, glm::inverse(GetTransform().LocalToWorld()));
    // The first pose changes ShownMesh from null to a mesh. Later frames refill the same mesh, so
    // the group stays valid.
    if (isNew) UpdateGroup();
}

void SkinnedMeshRenderer::OnDestroy() {
    MeshRenderer::OnDestroy();
    Destroy(_posed.Get());
}

void SkinnedMeshRenderer::Pose(Mesh& into, const Matrix4& fromWorld) const {
    const Mesh* mesh = GetMesh();
    if (!mesh) return into.Clear();
    into.CopyFrom(*mesh);
    std::vector<Matrix4> boneMatrices;
    for (std::size_t i = 0; i < mesh->BindPoses.size(); ++i) {
        const Transform* bone = i < Bones.size() ? Bones[i].Get() : nullptr;
        // A missing bone moves its vertices like the object itself.
        boneMatrices.push_back(fromWorld * (bone ? bone->LocalToWorld() * mesh->BindPoses[i] : GetTransform().LocalToWorld()));
    }
    Matrix4 withoutBones = fromWorld * GetTransform().LocalToWorld();
    for (std::size_t i = 0; i < into.Vertices.size(); ++i) {
        Matrix4 matrix(0);
        float totalWeight = 0;
        for (std::size_t k = 0; i < mesh->BoneWeights.size() && k < 4; ++k) {
            auto bone = static_cast<std::size_t>(mesh->BoneWeights[i].bones[k]);
            float weight = mesh->BoneWeights[i].weights[k];
            if (bone >= boneMatrices.size() || weight <= 0) continue;
            matrix += boneMatrices[bone] * weight;
            totalWeight += weight;
        }
        // Dividing by the total makes up for weights that were skipped or don't add up to 1: 0.5
        // and 0.25 count as 2/3 and 1/3.
        matrix = totalWeight > 0 ? matrix / totalWeight : withoutBones;
        into.Vertices[i] = Vector3(matrix * Vector4(into.Vertices[i], 1));
        if (i < into.Normals.size()) into.Normals[i] = glm::normalize(glm::mat3(matrix) * into.Normals[i]);
    }
}

void SkinnedMeshRenderer::Describe(TypeBuilder<SkinnedMeshRenderer>& type) {
    type.Base<MeshRenderer>();
    type.Field<&SkinnedMeshRenderer::Bones>();
}

}  // namespace Engine
