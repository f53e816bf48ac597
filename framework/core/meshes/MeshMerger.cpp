/*
 * Joins meshes that share a material into larger ones, so that fewer renderers are needed.
 * Enqueueing only copies a mesh, moves it into the target's space and marks the merger as dirty.
 * Apply then drops removed pieces, appends the waiting ones to containers with room and updates
 * the changed renderers. The pieces of a container have the same order as their data in every list
 * of the mesh, and their counts are used to find that data, so lists and pieces must change
 * together.
 */
#include "framework/core/meshes/MeshMerger.h"

#include "engine/types/Type.h"

namespace Orvo::Render {

using Engine::Color;
using Engine::Mesh;
using Engine::MeshRenderer;
using Engine::Vector3;

namespace {

std::size_t IndexCount(const Mesh& mesh) {
    std::size_t count = 0;
    for (const auto& submesh : mesh.Submeshes) count += submesh.size();
    return count;
}

// Returns the mesh's normals. If it has none, uses the normal of the triangle for each vertex.
std::vector<Vector3> NormalsOf(const Mesh& mesh) {
    // A list of the wrong length is treated like a missing one.
    if (mesh.Normals.size() == mesh.Vertices.size()) return mesh.Normals;
    // The upward normal remains for vertices that belong to no triangle.
    std::vector<Vector3> normals(mesh.Vertices.size(), Vector3(0, 1, 0));
    for (const auto& corners : mesh.Submeshes) {
        // Leaves out an incomplete triangle at the end: of 7 indices, only 0 to 5 are used.
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            const Vector3& a = mesh.Vertices[corners[i]];
            Vector3 normal = glm::cross(mesh.Vertices[corners[i + 1]] - a, mesh.Vertices[corners[i + 2]] - a);
            // A vertex shared by several triangles gets the normal of the last one. Its length is
            // not 1 yet; Move normalizes it.
            for (std::size_t k = i; k < i + 3; ++k) normals[corners[k]] = normal;
        }
    }
    return normals;
}

// Extends all vertex lists to the number of vertices, so that meshes with different channels can be merged.
void Complete(Mesh& mesh) {
    // DropRemoved cuts all these lists by the same vertex counts, so each needs exactly one entry
    // per vertex.
    std::size_t count = mesh.Vertices.size();
    mesh.Normals = NormalsOf(mesh);
    mesh.Colors.resize(count, Color::White);
    mesh.Glow.resize(count, 0);
    mesh.UvChannels.resize(std::max<std::size_t>(mesh.UvChannels.size(), 1));
    for (auto& channel : mesh.UvChannels) channel.resize(count, Engine::Vector2(0));
}

void Move(Mesh& mesh, const Engine::Matrix4& move) {
    // The inverse transpose keeps normals perpendicular under uneven scaling. If x is doubled, the
    // edge (1, -1, 0) becomes (2, -1, 0) and its normal (1, 1, 0) becomes (0.5, 1, 0).
    glm::mat3 normalMatrix(glm::transpose(glm::inverse(glm::mat3(move))));
    for (Vector3& vertex : mesh.Vertices) vertex = Vector3(move * Engine::Vector4(vertex, 1));
    for (Vector3& normal : mesh.Normals) {
        normal = normalMatrix * normal;
        float length = glm::length(normal);
        // Triangles without area have a zero normal, which can't be divided by its length.
        normal = length > 1e-5f ? normal / length : Vector3(0);
    }
    // The radius follows the scale of the x axis alone.
    float size = glm::length(Vector3(move[0]));
    for (Mesh::Halo& halo : mesh.Halos) halo = {Vector3(move * Engine::Vector4(halo.place, 1)), halo.radius * size, halo.color};
}

template <class T>
void Append(std::vector<T>& list, const std::vector<T>& added) {
    list.insert(list.end(), added.begin(), added.end());
}

void Append(Mesh& mesh, const Mesh& piece) {
    // Must be read before the vertices are appended. It shifts the new indices: after 100
    // vertices, corner 3 becomes 103.
    int first = static_cast<int>(mesh.Vertices.size());
    Append(mesh.Vertices, piece.Vertices);
    Append(mesh.Normals, piece.Normals);
    Append(mesh.Colors, piece.Colors);
    Append(mesh.Glow, piece.Glow);
    Append(mesh.Halos, piece.Halos);
    mesh.UvChannels.resize(std::max(mesh.UvChannels.size(), piece.UvChannels.size()));
    for (std::size_t i = 0; i < mesh.UvChannels.size(); ++i) {
        // Fills a channel that earlier pieces lacked. If a piece with 20 vertices brings a second
        // channel to a mesh with 100, that channel gets 100 zeros before the 20 new values.
        mesh.UvChannels[i].resize(first, Engine::Vector2(0));
        if (i < piece.UvChannels.size()) Append(mesh.UvChannels[i], piece.UvChannels[i]);
        mesh.UvChannels[i].resize(mesh.Vertices.size(), Engine::Vector2(0));
    }
    // One submesh is enough, since all pieces of a group share a material.
    mesh.Submeshes.resize(1);
    for (const auto& submesh : piece.Submeshes) {
        for (int corner : submesh) mesh.Submeshes[0].push_back(first + corner);
    }
}

}  // namespace

MergedMeshID MeshMerger::EnqueueFilter(MeshRenderer& source, const AMeshModification* modification) {
    const Mesh* mesh = source.GetMesh();
    // The default ID tells the caller that nothing was queued.
    if (!mesh || mesh->Vertices.empty()) return {};
    MergedMeshID id = EnqueueMesh(source.GetMaterial(), *mesh, source.GetTransform().LocalToWorld(), modification);
    // EnqueueMesh has just added this entry at the end of the same group.
    Addition& added = GroupOf(source.GetMaterial()).additions.back();
    added.source = &source;
    static const Engine::Property color = "_Color";
    if (!source.OwnValues.Has(color)) return id;
    // The merged renderer can't keep a separate colour for each source, so the colour goes into
    // the vertices.
    for (Color& each : added.mesh->Colors) each = each * source.OwnValues.GetColor(color);
    return id;
}

MergedMeshID MeshMerger::EnqueueMesh(Engine::Material* material, const Mesh& mesh, const Engine::Matrix4& localToWorld,
                                     const AMeshModification* modification) {
    // A mesh is never split between containers, so it has to fit into one.
    if (mesh.Vertices.size() > MaxVertices) throw std::length_error(fmt::format("Model is too large (>{}): {}", MaxVertices, mesh.Name()));
    // With the target at x = 10 and the source at x = 12, the piece is placed at x = 2 below the
    // target.
    Engine::Matrix4 move = _applyWorldToLocalMatrix ? glm::inverse(TargetTransform().LocalToWorld()) * localToWorld : localToWorld;
    auto piece = std::make_unique<Mesh>();
    piece->CopyFrom(mesh);
    Complete(*piece);
    // Runs after Complete, so that all lists are filled, and before Move, while the vertices are
    // still in the mesh's own space.
    if (modification) modification->Apply(*piece, Vector3(move[3]), true);
    Move(*piece, move);
    Group& group = GroupOf(material);
    // Counted after the modification, because the counts must match what Append adds later.
    Piece added{++group.lastID, piece->Vertices.size(), IndexCount(*piece), piece->Halos.size()};
    group.additions.push_back({added, std::move(piece), nullptr});
    _isDirty = true;
    return {group.id, group.lastID};
}

bool MeshMerger::EnqueueMeshRemoval(MergedMeshID id) {
    auto group = std::ranges::find(_groups, id.GroupID, &Group::id);
    if (group == _groups.end()) return false;
    // A piece that is still waiting is in no container yet, so dropping it is enough.
    if (std::erase_if(group->additions, [&](const Addition& addition) { return addition.piece.id == id.ID; })) return true;
    for (Container& container : group->containers) {
        auto piece = std::ranges::find(container.pieces, id.ID, &Piece::id);
        // Removing a piece twice returns false the second time.
        if (piece == container.pieces.end() || piece->isRemoved) continue;
        piece->isRemoved = true;
        // Frees the room at once, although the vertices stay in the mesh until Apply. This works
        // because Apply drops them before it looks for containers.
        container.vertexCount -= piece->vertices;
        container.isChanged = _isDirty = true;
        return true;
    }
    return false;
}

MeshMerger::Group& MeshMerger::GroupOf(Engine::Material* material) {
    auto group = std::ranges::find_if(_groups, [&](const Group& each) { return each.material.Get() == material; });
    if (group != _groups.end()) return *group;
    static std::uint16_t lastID = 0;  // shared by all mergers, so that no merger removes a mesh by the ID of another
    // Skips 0 when the 16-bit counter overflows after 65535.
    if (++lastID == 0) ++lastID;
    return _groups.emplace_back(Group{.id = lastID, .material = material});
}

MeshMerger::Container& MeshMerger::ContainerFor(Group& group, std::size_t vertices) {
    for (Container& container : group.containers) {
        if (container.vertexCount + vertices <= MaxVertices) return container;
    }
    Container& container = group.containers.emplace_back();
    container.mesh = &Engine::DataSheet::Create<Mesh>(GetObject().Name());
    container.renderer = &Engine::StageObject::Create("Merged", &TargetTransform().GetObject()).AddComponent<MeshRenderer>();
    // Settings for a material replace the general ones completely; they are not combined.
    auto custom = std::ranges::find(_customSettings, group.material, &MaterialRendererSettings::TargetMaterial);
    const RendererSettings& settings = custom == _customSettings.end() ? _rendererSettings : *custom;
    // The group is still found by the source material, even if another one is drawn.
    container.renderer->SetMaterial(settings.NewMaterial ? settings.NewMaterial.Get() : group.material.Get());
    container.renderer->SetCastsShadows(settings.CastsShadows);
    if (!settings.ReceivesShadows) container.renderer->OwnValues.SetFloat("_ShadowsOff", 1);
    if (!settings.ProbesEnabled) container.renderer->OwnValues.SetFloat("_ProbesOff", 1);
    return container;
}

// Gives each vertex a single bone whose number is the index of its piece, so that the piece can be
// found from a vertex. The identity poses leave the shape unchanged. Everything is rebuilt because
// a removal shifts the indices.
void MeshMerger::NameSources(Container& container) {
    Mesh& mesh = *container.mesh;
    mesh.BindPoses.assign(container.pieces.size(), Engine::Matrix4(1));
    mesh.BoneWeights.clear();
    for (int bone = 0; const Piece& piece : container.pieces) {
        mesh.BoneWeights.insert(mesh.BoneWeights.end(), piece.vertices, {.bones = {bone++}, .weights = {1}});
    }
}

// Erases all pieces that are marked as removed, in one pass, by moving the remaining ones forward.
void MeshMerger::DropRemoved(Container& container) {
    if (std::ranges::none_of(container.pieces, &Piece::isRemoved)) return;
    Mesh& mesh = *container.mesh;
    // With pieces of 4, 3 (removed) and 5 vertices, the last is moved from 7 to 4 and the list is
    // cut to 9. Pieces before the first gap are skipped, since std::move must not move a range
    // onto itself.
    auto keep = [&](auto& list, std::size_t Piece::* count) {
        std::size_t from = 0, to = 0;
        for (const Piece& piece : container.pieces) {
            if (!piece.isRemoved && from != to) std::move(list.begin() + from, list.begin() + from + piece.*count, list.begin() + to);
            from += piece.*count;
            if (!piece.isRemoved) to += piece.*count;
        }
        list.resize(to);
    };
    // Lowers each index by the number of vertices removed before its piece. This must come before
    // the lists are cut, because it walks through the old index ranges.
    std::size_t corner = 0, removedVertices = 0;
    for (const Piece& piece : container.pieces) {
        for (std::size_t i = 0; i < piece.indices; ++i) mesh.Submeshes[0][corner++] -= static_cast<int>(removedVertices);
        if (piece.isRemoved) removedVertices += piece.vertices;
    }
    keep(mesh.Submeshes[0], &Piece::indices);
    keep(mesh.Vertices, &Piece::vertices);
    keep(mesh.Normals, &Piece::vertices);
    keep(mesh.Colors, &Piece::vertices);
    keep(mesh.Glow, &Piece::vertices);
    for (auto& channel : mesh.UvChannels) keep(channel, &Piece::vertices);
    keep(mesh.Halos, &Piece::halos);
    // Comes last, because the steps above need the removed pieces and their counts.
    std::erase_if(container.pieces, [](const Piece& piece) { return piece.isRemoved; });
}

static void Finish(MeshRenderer* source, OnMergeAction action) {
    // Pieces from EnqueueMesh have no source.
    if (!source) return;
    if (action == OnMergeAction::DisableRenderer) source->SetEnabled(false);
    if (action == OnMergeAction::DeactivateParentGO) source->GetObject().SetActive(false);
    if (action == OnMergeAction::DestroyParentGO) Engine::Destroy(source);
}

void MeshMerger::Apply(OnMergeAction action) {
    if (!std::exchange(_isDirty, false)) return;
    std::vector<Engine::Ref<MeshRenderer>> sources;
    for (Group& group : _groups) {
        // Removal comes first, so that the new pieces can use the freed room.
        for (Container& container : group.containers) {
            if (container.isChanged) DropRemoved(container);
        }
        for (const Addition& addition : std::exchange(group.additions, {})) {
            Container& container = ContainerFor(group, addition.piece.vertices);
            Append(*container.mesh, *addition.mesh);
            // Must follow the same order as Append, or the counts would point to the data of other
            // pieces.
            container.pieces.push_back(addition.piece);
            container.vertexCount += addition.piece.vertices;
            container.isChanged = true;
            sources.push_back(addition.source);
        }
        for (Container& container : group.containers) {
            // Containers without changes keep their mesh as it is.
            if (!std::exchange(container.isChanged, false) || !container.renderer) continue;
            if (_namesSources) NameSources(container);
            container.mesh->Changed();
            container.renderer->SetMesh(container.mesh.Get());
        }
    }
    for (const auto& source : sources) Finish(source.Get(), action);  // last, because destroying a source may call this object again
}

void MeshMerger::OnLateFrame() {
    // Everything queued during the frame is merged in one pass.
    if (_autoApply) Apply();
}

void MeshMerger::Clear() {
    _isDirty = false;
    // Waiting additions are discarded too. Later groups get new numbers, so an old ID finds
    // nothing until the counter has gone round.
    for (const Group& group : std::exchange(_groups, {})) {
        for (const Container& container : group.containers) {
            if (container.renderer) {
                container.renderer->SetEnabled(false);  // so that a merge of all children in the same frame ignores it
                Engine::Destroy(&container.renderer->GetObject());
            }
            Engine::Destroy(container.mesh.Get());
        }
    }
}

std::vector<MeshRenderer*> MeshMerger::GetMergedMeshes() const {
    std::vector<MeshRenderer*> meshes;
    for (const Group& group : _groups) {
        for (const Container& container : group.containers) meshes.push_back(container.renderer.Get());
    }
    return meshes;
}

std::vector<MeshRenderer*> MeshMerger::GetMergedMeshForMaterial(const Engine::Material* material) const {
    std::vector<MeshRenderer*> meshes;
    for (const Group& group : _groups) {
        if (group.material.Get() != material) continue;
        for (const Container& container : group.containers) meshes.push_back(container.renderer.Get());
    }
    return meshes;
}

void MeshMerger::InitializeMaterialMergedMesh(Engine::Material* material) {
    Group& group = GroupOf(material);
    // Creates the renderer before there is a mesh to merge, so that it can already be found by its
    // material.
    if (group.containers.empty()) ContainerFor(group, 0);
}

void MergedMesh::OnStart() {
    if (_mergeOnStart) _filters.empty() ? MergeChildren(_onMergeAction) : MergeMeshFilters(_onMergeAction);
}

void MergedMesh::MergeMeshFilters(OnMergeAction action) {
    for (const auto& source : _filters) {
        if (source) EnqueueFilter(*source);
    }
    Apply(action);
}

void MergedMesh::MergeChildren(OnMergeAction action) {
    std::vector<MeshRenderer*> sources;
    std::vector<MeshRenderer*> merged = GetMergedMeshes();
    GetObject().ForEachInChildren<MeshRenderer>(false, [&](MeshRenderer& source) {
        // Leaves out this object's own merged renderers, whose content would otherwise be added
        // again, and sources that an earlier merge disabled.
        if (source.IsEnabled() && std::ranges::find(merged, &source) == merged.end()) sources.push_back(&source);
    });
    for (MeshRenderer* source : sources) EnqueueFilter(*source);
    Apply(action);
}

void RendererSettings::Describe(Engine::TypeBuilder<RendererSettings>& type) {
    using Self = RendererSettings;
    type.Fields<&Self::CastsShadows, &Self::ReceivesShadows, &Self::ProbesEnabled, &Self::NewMaterial>();
}
void MaterialRendererSettings::Describe(Engine::TypeBuilder<MaterialRendererSettings>& type) {
    type.Base<RendererSettings>();
    type.Field<&MaterialRendererSettings::TargetMaterial>().Needed();
}
void MeshMerger::Describe(Engine::TypeBuilder<MeshMerger>& type) {
    using Self = MeshMerger;
    type.Fields<&Self::_autoApply, &Self::_rendererSettings, &Self::_customSettings, &Self::_targetTransform, &Self::_applyWorldToLocalMatrix>();
}
void MergedMesh::Describe(Engine::TypeBuilder<MergedMesh>& type) {
    type.Base<MeshMerger>();
    type.Fields<&MergedMesh::_filters, &MergedMesh::_onMergeAction, &MergedMesh::_mergeOnStart>();
    type.Action<&MergedMesh::MergeMeshFilters>();
    type.Action<&MergedMesh::MergeChildren>();
}

}  // namespace Orvo::Render
