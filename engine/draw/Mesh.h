#pragma once

#include "engine/draw/Renderer.h"
#include "engine/draw/world/Solid.h"

namespace Engine {

class MeshOnGpu;

// The triangles of a mesh. The lists have one entry for each vertex, or fewer.
struct MeshData {
    struct BoneWeight {
        std::array<int, 4> bones{};
        std::array<float, 4> weights{};
    };

    // The glow around a part of the mesh.
    struct Halo {
        Vector3 place;
        float radius;
        Color color;
    };

    std::vector<Vector3> Vertices;
    std::vector<Vector3> Normals;  // if missing, the normal of the triangle is used
    std::vector<Color> Colors;
    std::vector<float> Glow;  // how much the surface glows, from 0 to 1
    std::vector<std::vector<Vector2>> UvChannels;
    std::vector<std::vector<int>> Submeshes;  // for each triangle, the indices of its three vertices
    std::vector<BoneWeight> BoneWeights;      // BoneWeights and BindPoses can't be set in designers' data, but only by the code that reads a model
    std::vector<Matrix4> BindPoses;           // for each bone, the transformation from the space of the mesh to the space of the bone
    std::vector<Halo> Halos;
};

// A mesh of triangles. The front of a triangle is the side on which its corners are in clockwise order.
class Mesh : public DataSheet, public MeshData {
public:
    Mesh();
    ~Mesh() override;
    static void Describe(TypeBuilder<Mesh>& type);

    void Changed();  // must be called after changes of the lists
    void Clear() { CopyFrom({}); }
    void CopyFrom(const MeshData& other);
    const Bounds& GetBounds() const;

private:
    friend class MeshOnGpu;
    mutable std::optional<Bounds> _bounds;
    mutable std::unique_ptr<MeshOnGpu> _onGpu;
};

// Draws a mesh in the world. Renderers with equal meshes and textures are drawn with one call.
class MeshRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<MeshRenderer>& type);

    // Returns the mesh, which other renderers may share: an asset, or the mesh of the shape in the renderer's data.
    Mesh* GetMesh() const;
    void SetMesh(Mesh* mesh);
    // Returns a copy of the mesh that only this renderer uses, or null if the renderer has no mesh. The copy is created at the first call.
    Mesh* OwnMesh();
    const Solid& GetShape() const { return _shape; }
    void SetShape(const Solid& shape);

    bool CastsShadows() const { return _castsShadows; }
    void SetCastsShadows(bool casts);

    Bounds WorldBounds() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnMaterialChanged() override;
    // Moves the renderer to the group with which it can be drawn. Must be called when its mesh or its shadow setting has changed.
    void UpdateGroup();

private:
    friend class Bodies;
    virtual Mesh* ShownMesh() const { return GetMesh(); }

    Ref<Mesh> _mesh;
    Ref<Mesh> _ownMesh;
    Solid _shape;
    bool _castsShadows = true;
    bool _isShown = false;
    int _group = -1;  // the group of renderers that are drawn together; _place is the renderer's index in that group
    int _place = -1;
};

// A mesh that follows the bones of its object.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    static void Describe(TypeBuilder<SkinnedMeshRenderer>& type);

    std::vector<Ref<Transform>> Bones;  // the bones that move the mesh, in the order of its BindPoses

    // Calculates the current shape of the mesh, relative to the object, but in world units.
    void Bake(Mesh& into) const;

protected:
    void OnDestroy() override;
    void OnLateFrame() override;

private:
    Mesh* ShownMesh() const override { return _posed.Get(); }
    void Pose(Mesh& into, const Matrix4& fromWorld) const;

    Ref<Mesh> _posed;
};

}  // namespace Engine
