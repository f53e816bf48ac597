#pragma once

#include "engine/draw/Renderer.h"
#include "engine/draw/world/Solid.h"

namespace Engine {

class MeshOnChip;

// A body of triangles. Its front is where their corners run clockwise.
class Mesh : public DataSheet {
public:
    Mesh();
    ~Mesh() override;
    static void Describe(TypeBuilder<Mesh>& type);

    struct BoneWeight {
        std::array<int, 4> bones{};
        std::array<float, 4> weights{};
    };

    // The air around something that shines.
    struct Halo {
        Vector3 place;
        float radius;
        Color color;
    };

    // For each vertex, or shorter; whoever changes them says so.
    std::vector<Vector3> Vertices;
    std::vector<Vector3> Normals;  // that of the triangle where there is none
    std::vector<Color> Colors;
    std::vector<float> Glow;       // how much it shines by itself, 0 to 1
    std::vector<std::vector<Vector2>> UvChannels;
    std::vector<std::vector<int>> Submeshes;  // three vertices for each triangle
    std::vector<BoneWeight> BoneWeights;  // these two are no part of the data: whoever reads a model sets them
    std::vector<Matrix4> BindPoses;       // from the mesh to each bone
    std::vector<Halo> Halos;
    void Changed();

    void Clear();
    void CopyFrom(const Mesh& other);
    const Bounds& GetBounds() const;

private:
    friend class MeshOnChip;
    mutable std::optional<Bounds> _bounds;
    mutable std::unique_ptr<MeshOnChip> _onChip;
};

// Shows a mesh in the world. Equal ones are drawn together, whoever owns them.
class MeshRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<MeshRenderer>& type);

    // The one that it may share with others: a sheet, or what the shape in its data looks like.
    Mesh* GetMesh() const;
    void SetMesh(Mesh* mesh);
    // A copy of its own, made when it is first asked for; none without a mesh.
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
    // After what it shows became another mesh.
    void JoinAgain();

private:
    friend class Bodies;
    virtual Mesh* ShownMesh() const { return GetMesh(); }

    Ref<Mesh> _mesh;
    Ref<Mesh> _own;
    Solid _shape;
    bool _castsShadows = true;
    bool _isShown = false;
    int _group = -1;  // of those that are drawn together, and its place there
    int _place = -1;
};

// A mesh that follows the bones of its object.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    static void Describe(TypeBuilder<SkinnedMeshRenderer>& type);

    std::vector<Ref<Transform>> Bones;  // in the order of the mesh's bind poses

    // The mesh as it now stands, in units of the world around its object.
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
