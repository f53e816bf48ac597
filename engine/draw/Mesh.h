#pragma once

#include "engine/draw/SpriteRenderer.h"

namespace Engine {

// A body of triangles. Its front is where their corners run clockwise.
class Mesh : public DataSheet {
public:
    static void Describe(TypeBuilder<Mesh>& type);

    std::vector<Vector3> Vertices;
    std::vector<std::vector<Vector2>> UvChannels;  // for each vertex, or shorter
    std::vector<std::vector<int>> Submeshes;       // three vertices for each triangle
};

// Shows a mesh in the world.
class MeshRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<MeshRenderer>& type);

    Mesh* GetMesh() const { return _mesh.Get(); }
    void SetMesh(Mesh* mesh) { _mesh = mesh; }

private:
    Ref<Mesh> _mesh;
};

}  // namespace Engine
