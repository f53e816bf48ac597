#pragma once

#include "engine/draw/Mesh.h"

namespace Orvo::Render {

// Changes the texture coordinates in a copy of a mesh, so that objects with the same material can look different. Channel 0 selects the
// place in the texture. Shaders can read the other channels as parameters of the object.
class AMeshModification {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.Field("uvScale", &Kind::UVScale);
        type.Field("uvOffset", &Kind::UVOffset);
    }
    virtual ~AMeshModification() = default;

    // Changes the texture coordinates of mesh. `position` is the origin of the mesh: in the space of the merged mesh if isMerged is true,
    // otherwise in the world.
    void Apply(Engine::Mesh& mesh, const Engine::Vector3& position, bool isMerged) const;
    // Restores the texture coordinates in a copy of the mesh. The other channels don't change.
    static void Reset(const Engine::Mesh& original, Engine::Mesh& copy);
    virtual bool UsesPosition() const { return false; }  // if true, Apply writes the x and z of `position` to channel 1

    Engine::Vector2 UVScale{1, 1};
    Engine::Vector2 UVOffset{0, 0};

protected:
    virtual Engine::Vector2 Uv(const Engine::Vector2& uv, bool) const { return uv * UVScale; }
    // A pair of numbers that Apply writes to channel 2 of all vertices; nullopt writes nothing.
    virtual std::optional<Engine::Vector2> Constant() const { return std::nullopt; }
};

class MeshUVModification : public AMeshModification {
    Engine::Vector2 Uv(const Engine::Vector2& uv, bool) const override { return uv * UVScale + UVOffset; }
};
class MeshUVScaleModification : public AMeshModification {
    std::optional<Engine::Vector2> Constant() const override { return UVOffset; }
};
class MeshUV2Modification : public AMeshModification {
public:
    static void Describe(Engine::TypeBuilder<MeshUV2Modification>&) {}  // keeps the texture coordinates, so that it has no settings

private:
    Engine::Vector2 Uv(const Engine::Vector2& uv, bool) const override { return uv; }
    bool UsesPosition() const override { return true; }
};
class MeshUV1AndUV2Modification : public AMeshModification {
public:
    static void Describe(Engine::TypeBuilder<MeshUV1AndUV2Modification>& type);

    bool ApplyOffset = true;  // if false, UVOffset isn't added for a separate mesh; a merged mesh always gets the offset

private:
    Engine::Vector2 Uv(const Engine::Vector2& uv, bool isMerged) const override {
        return isMerged || ApplyOffset ? uv * UVScale + UVOffset : uv * UVScale;
    }
    bool UsesPosition() const override { return true; }
};
class MeshUV123Modification : public AMeshModification {
public:
    static void Describe(Engine::TypeBuilder<MeshUV123Modification>& type);

    float YOffset = 0;

private:
    bool UsesPosition() const override { return true; }
    std::optional<Engine::Vector2> Constant() const override { return Engine::Vector2(UVOffset.x, YOffset); }
};

class MeshModificationWrapper;

// Stores modified copies of meshes, so that several objects with the same mesh can share them. If a mesh has several copies, each has its own key.
class CachedMeshModifications {
public:
    static void CacheModifiedMesh(const Engine::Mesh& original, Engine::Mesh& modified, const std::string& key = "");
    // Shows the copy of the wrapper's original mesh. Returns false if no such copy is stored.
    static bool TrySetCachedModifiedMesh(MeshModificationWrapper& wrapper, const std::string& key = "");
    // Removes all copies with this key. If destroyMeshes is true, also destroys them, so no object may show them then.
    static void ClearCache(bool destroyMeshes, const std::string& key = "");
};

// Shows a modified copy of the mesh on the same object. Objects with equal modifications of the same mesh share one copy, unless it depends on their
// position.
class MeshModificationWrapper : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MeshModificationWrapper>& type);
    void SetModifiedMesh(Engine::Mesh& mesh);
    // Shows the original mesh again. If destroyModifiedMesh is true, destroys the modified copy, unless other objects may use it.
    void RestoreOriginalMesh(bool destroyModifiedMesh = false);
    // Replaces the original mesh by another one, and shows it without modifications.
    void SetNewOriginalMesh(Engine::Mesh& mesh);
    Engine::Mesh* OriginalMesh() const { return _original.Get(); }

protected:
    void OnCreate() override;

private:
    std::shared_ptr<AMeshModification> _modification;
    Engine::Ref<Engine::Mesh> _original;
};

}  // namespace Orvo::Render
