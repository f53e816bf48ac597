#pragma once

#include "framework/core/meshes/MeshModifications.h"

namespace Orvo::Render {

// What becomes of a body once it has been merged.
enum class OnMergeAction { None = 0, DisableRenderer = 1, DeactivateParentGO = 2, DestroyParentGO = 3 };

// Under which a merged body can be taken out again.
struct MergedMeshID {
    std::uint16_t GroupID = 0;  // of its material
    std::uint32_t ID = 0;

    bool IsValid() const { return GroupID != 0 && ID != 0; }
    bool operator==(const MergedMeshID&) const = default;
};

// How the large bodies of one material are drawn.
struct MaterialRendererSettings {
    static void Describe(Engine::TypeBuilder<MaterialRendererSettings>& type);

    Engine::Ref<Engine::Material> TargetMaterial;
    bool CastsShadows = true;
    Engine::Ref<Engine::Material> NewMaterial;  // in place of that of the small ones
};

// Makes a few large bodies of many small ones that stand still, one material after another. What changes is put in and taken out once a frame,
// and only the large bodies that it concerns are made anew.
//
//     MergedMeshID fence = merger.EnqueueFilter(renderer);
class MeshMerger : public Engine::Component {
public:
    static constexpr std::size_t MaxVertices = 65534;  // of one body, so that its corners fit into 16 bits
    static void Describe(Engine::TypeBuilder<MeshMerger>& type);

    // Where it stands now, in its own colours. Invalid when there is nothing to be seen; a mesh with too many vertices is an error.
    MergedMeshID EnqueueFilter(Engine::MeshRenderer& source, const AMeshModification* modification = nullptr);
    MergedMeshID EnqueueMesh(Engine::Material* material, const Engine::Mesh& mesh, const Engine::Matrix4& localToWorld,
                             const AMeshModification* modification = nullptr);
    // False when it isn't there any more.
    bool EnqueueMeshRemoval(MergedMeshID id);
    // At once, and not at the end of the frame.
    void Apply(OnMergeAction action = OnMergeAction::None);

    std::vector<Engine::MeshRenderer*> GetMergedMeshes() const;
    // Ends the large bodies and forgets what they were made of. The small ones stay as they are.
    void Clear();
    // The object that the large bodies belong to, and move with.
    Engine::Transform& TargetTransform() const { return _targetTransform ? *_targetTransform : GetTransform(); }

protected:
    void OnLateFrame() override;
    void OnDestroy() override { Clear(); }

    bool _namesSources = false;  // each corner then hangs on a bone that stands for the body from which it came

private:
    // One of those in a body, or on its way there.
    struct Piece {
        std::uint32_t id;
        std::size_t vertices, indices, halos;
        bool isRemoved = false;
    };
    struct Addition {
        Piece piece;
        std::unique_ptr<Engine::Mesh> mesh;  // in the target's space
        Engine::Ref<Engine::MeshRenderer> source;
    };
    struct Container {
        Engine::Ref<Engine::MeshRenderer> renderer;
        Engine::Ref<Engine::Mesh> mesh;
        std::vector<Piece> pieces;  // in the order in which they lie in the mesh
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
    bool _castsShadows = true;
    std::vector<MaterialRendererSettings> _customSettings;
    Engine::Ref<Engine::Transform> _targetTransform;
    bool _applyWorldToLocalMatrix = true;  // else the places in the world become those in the target
    std::vector<Group> _groups;
    std::uint16_t _lastGroup = 0;
    bool _isDirty = false;
};

// Merges the bodies that designers name once, when it starts, or else all below it. In the large mesh the corners of the first one have the
// bone 0, those of the next one 1, and so on.
class MergedMesh : public MeshMerger {
public:
    MergedMesh() { _namesSources = true; }
    static void Describe(Engine::TypeBuilder<MergedMesh>& type);
    void MergeMeshFilters(OnMergeAction action);
    void MergeChildren(OnMergeAction action);

protected:
    void OnStart() override { _filters.empty() ? MergeChildren(_onMergeAction) : MergeMeshFilters(_onMergeAction); }

private:
    std::vector<Engine::Ref<Engine::MeshRenderer>> _filters;
    OnMergeAction _onMergeAction = OnMergeAction::DisableRenderer;
};

}  // namespace Orvo::Render
