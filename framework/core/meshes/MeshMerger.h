#pragma once

#include "framework/core/meshes/MeshModifications.h"

namespace Orvo::Render {

// Selects what happens to the source of a mesh after merging.
enum class OnMergeAction { None = 0, DisableRenderer = 1, DeactivateParentGO = 2, DestroyParentGO = 3 };

// Identifies a mesh that was added to a MeshMerger, so that it can be removed again.
struct MergedMeshID {
    std::uint16_t GroupID = 0;  // identifies the merger and the material, since meshes with the same material are merged into one group
    std::uint32_t ID = 0;

    bool IsValid() const { return GroupID != 0 && ID != 0; }
    bool operator==(const MergedMeshID&) const = default;
};

// Defines how merged meshes are drawn. By default, they are drawn as cheaply as possible.
struct RendererSettings {
    static void Describe(Engine::TypeBuilder<RendererSettings>& type);

    bool CastsShadows = false;
    bool ReceivesShadows = false;
    bool ProbesEnabled = false;                 // if false, the sky and the ground light all sides equally
    Engine::Ref<Engine::Material> NewMaterial;  // replaces the material of the sources
};
// Replaces the settings for the merged meshes of one material.
struct MaterialRendererSettings : RendererSettings {
    static void Describe(Engine::TypeBuilder<MaterialRendererSettings>& type);

    Engine::Ref<Engine::Material> TargetMaterial;
};

// Merges many small static meshes into a few large ones, separately for each material, so that drawing them needs fewer draw calls.
// Additions and removals are applied once per frame and only rebuild the merged meshes that they affect.
//
//     MergedMeshID fence = merger.EnqueueFilter(renderer);
class MeshMerger : public Engine::Component {
public:
    static constexpr std::size_t MaxVertices = 65534;  // the maximum for one merged mesh, so that its indices fit into 16 bits
    static void Describe(Engine::TypeBuilder<MeshMerger>& type);

    // Adds a mesh at its current position. Returns an invalid ID if there is nothing to draw. Throws if the mesh has more than MaxVertices.
    MergedMeshID EnqueueFilter(Engine::MeshRenderer& source, const AMeshModification* modification = nullptr);
    MergedMeshID EnqueueMesh(Engine::Material* material, const Engine::Mesh& mesh, const Engine::Matrix4& localToWorld,
                             const AMeshModification* modification = nullptr);
    // Removes a mesh that was added with EnqueueFilter. Returns false if it was already removed.
    bool EnqueueMeshRemoval(MergedMeshID id);
    // Applies all changes now instead of at the end of the frame.
    void Apply(OnMergeAction action = OnMergeAction::None);

    std::vector<Engine::MeshRenderer*> GetMergedMeshes() const;
    // Returns the merged meshes that contain the renderers with this material, even if the merged meshes are drawn with another material.
    std::vector<Engine::MeshRenderer*> GetMergedMeshForMaterial(const Engine::Material* material) const;
    // Creates the first merged mesh of a material, which is empty.
    void InitializeMaterialMergedMesh(Engine::Material* material);
    // Destroys the merged meshes. The source objects don't change.
    void Clear();
    // Returns the parent of the merged meshes, with which they move.
    Engine::Transform& TargetTransform() const { return _targetTransform ? *_targetTransform : GetTransform(); }

protected:
    void OnLateFrame() override;
    void OnDestroy() override { Clear(); }

    bool _namesSources = false;  // if true, each vertex is weighted to a bone that identifies its source
    RendererSettings _rendererSettings;

private:
    // A source mesh inside a merged one, or waiting to be added.
    struct Piece {
        std::uint32_t id;
        std::size_t vertices, indices, halos;
        bool isRemoved = false;
    };
    struct Addition {
        Piece piece;
        std::unique_ptr<Engine::Mesh> mesh;  // in the local space of TargetTransform
        Engine::Ref<Engine::MeshRenderer> source;
    };
    struct Container {
        Engine::Ref<Engine::MeshRenderer> renderer;
        Engine::Ref<Engine::Mesh> mesh;
        std::vector<Piece> pieces;  // in the order in which their vertices are stored in the merged mesh
        std::size_t vertexCount = 0;
        bool isChanged = false;
    };
    struct Group {
        std::uint16_t id;
        Engine::Ref<Engine::Material> material;
        std::vector<Container> containers;
        std::vector<Addition> additions;
        std::uint32_t lastID = 0;
    };

    Group& GroupOf(Engine::Material* material);
    Container& ContainerFor(Group& group, std::size_t vertices);
    static void DropRemoved(Container& container);
    static void NameSources(Container& container);

    bool _autoApply = true;
    std::vector<MaterialRendererSettings> _customSettings;
    Engine::Ref<Engine::Transform> _targetTransform;
    bool _applyWorldToLocalMatrix = true;  // if false, world coordinates are used as local ones
    std::vector<Group> _groups;
    bool _isDirty = false;
};

// Merges the listed meshes, or all on and below this object if none are listed. It does this once at start, or when an event calls one of its
// actions. In each merged mesh, the vertices of the first source are weighted to bone 0, those of the second to bone 1, and so on.
class MergedMesh : public MeshMerger {
public:
    MergedMesh() {
        _namesSources = true;
        _rendererSettings = {.CastsShadows = true, .ReceivesShadows = true, .ProbesEnabled = true};
    }
    static void Describe(Engine::TypeBuilder<MergedMesh>& type);
    void MergeMeshFilters(OnMergeAction action);
    void MergeChildren(OnMergeAction action);

protected:
    void OnStart() override;

private:
    std::vector<Engine::Ref<Engine::MeshRenderer>> _filters;
    OnMergeAction _onMergeAction = OnMergeAction::DisableRenderer;
    bool _mergeOnStart = true;
};

}  // namespace Orvo::Render
