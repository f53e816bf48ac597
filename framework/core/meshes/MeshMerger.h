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

protected:
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    // One of those in a body, or on its way there.
    struct Piece {
        std::uint32_t id;
        std::size_t vertices, indices, halos;
        bool isRemoved = false;
    };
    struct Addition {
        Piece piece;
        std::unique_ptr<Engine::Mesh> mesh;  // in the merger's space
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

    bool _autoApply = true;
    bool _castsShadows = true;
    std::vector<Group> _groups;
    bool _isDirty = false;
};

// Merges all bodies below it once, when it starts.
class MergedMesh : public MeshMerger {
public:
    static void Describe(Engine::TypeBuilder<MergedMesh>& type);
    void MergeChildren(OnMergeAction action);

protected:
    void OnStart() override { MergeChildren(_onMergeAction); }

private:
    OnMergeAction _onMergeAction = OnMergeAction::DisableRenderer;
};

}  // namespace Orvo::Render
