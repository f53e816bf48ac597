#pragma once

#include "engine/draw/Mesh.h"

namespace Orvo::Render {

// Writes texture coordinates of its own into a copy of a mesh, so that many bodies can share one material and still differ. Channel 0 is where
// the texture is; shaders may read others for what they need to know of each body.
class AMeshModification {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.Field("uvScale", &Kind::UVScale);
        type.Field("uvOffset", &Kind::UVOffset);
    }
    virtual ~AMeshModification() = default;

    // The place is where the mesh has its origin, in the space for which it is meant: a merged mesh, or the world.
    void Apply(Engine::Mesh& mesh, const Engine::Vector3& place, bool isMerged) const;
    virtual bool KnowsPlace() const { return false; }  // channel 1 has its x and z then

    Engine::Vector2 UVScale{1, 1};
    Engine::Vector2 UVOffset{0, 0};

protected:
    virtual Engine::Vector2 Uv(const Engine::Vector2& uv, bool) const { return uv * UVScale; }
    virtual std::optional<Engine::Vector2> Constant() const { return std::nullopt; }  // for channel 2
};

class MeshUVModification : public AMeshModification {
    Engine::Vector2 Uv(const Engine::Vector2& uv, bool) const override { return uv * UVScale + UVOffset; }
};
class MeshUVScaleModification : public AMeshModification {
    std::optional<Engine::Vector2> Constant() const override { return UVOffset; }
};
class MeshUV2Modification : public AMeshModification {
    Engine::Vector2 Uv(const Engine::Vector2& uv, bool) const override { return uv; }
    bool KnowsPlace() const override { return true; }
};
class MeshUV1AndUV2Modification : public AMeshModification {
public:
    static void Describe(Engine::TypeBuilder<MeshUV1AndUV2Modification>& type);

    bool ApplyOffset = true;  // counts for a body of its own; in a merged one there is always an offset

private:
    Engine::Vector2 Uv(const Engine::Vector2& uv, bool isMerged) const override {
        return isMerged || ApplyOffset ? uv * UVScale + UVOffset : uv * UVScale;
    }
    bool KnowsPlace() const override { return true; }
};
class MeshUV123Modification : public AMeshModification {
public:
    static void Describe(Engine::TypeBuilder<MeshUV123Modification>& type);

    float YOffset = 0;

private:
    bool KnowsPlace() const override { return true; }
    std::optional<Engine::Vector2> Constant() const override { return Engine::Vector2(UVOffset.x, YOffset); }
};

// Shows the mesh beside it with such coordinates. Those who change the same mesh in the same way share one copy.
class MeshModificationWrapper : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MeshModificationWrapper>& type);
    void SetModifiedMesh(Engine::Mesh& mesh);
    void RestoreOriginalMesh();
    Engine::Mesh* OriginalMesh() const { return _original.Get(); }

protected:
    void OnCreate() override;

private:
    std::shared_ptr<AMeshModification> _modification;
    Engine::Ref<Engine::Mesh> _original;
};

}  // namespace Orvo::Render
