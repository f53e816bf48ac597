#pragma once

#include "engine/draw/Painter.h"
#include "engine/ui/Graphic.h"

namespace Orvo::CustomUI {

class ACanvasMeshProvider;

// Projects 3D meshes to a plane and sorts their triangles from back to front.
class FlatMesh {
public:
    void Clear();
    void Add(const Engine::Mesh& mesh, const Engine::Matrix4& transformation, int uvChannel, const Engine::Color& color);
    // Call this after all meshes are added. Sorts the triangles by submesh first, and then from back to front. softness is the width of the faded
    // outline.
    void Sort(float softness = 0);

    std::vector<Engine::MeshVertex> Vertices;
    std::vector<int> Indices;

private:
    struct Triangle {
        int vertices[3];
        std::size_t part;
        float depth;
    };
    void Light(const Engine::Mesh& mesh, const Engine::Matrix4& transformation, std::size_t firstVertex);
    struct Edge {
        Engine::Vector2 from, to;
        std::size_t triangle;
        int place;  // the index of the corner where the edge starts
    };
    void FindOutline();
    void Soften(const Triangle& triangle, int edge, float softness);
    void AddSubmesh(const std::vector<int>& indices, int firstVertex, std::size_t part);

    std::vector<Engine::Vector3> _points;
    std::vector<Triangle> _triangles;
    std::vector<Edge> _edges;
    std::vector<std::array<bool, 3>> _outline;  // for each triangle, which of its edges are part of the outline
};

// Shows 3D meshes among other UI elements, in their current pose and lit from the upper left. Two units of a mesh correspond to the shorter side of
// the element.
class CanvasMeshRenderer : public Engine::Graphic {
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshRenderer>& type);

    // Shows all active meshes below an object in the scene, from the viewpoint of that object.
    void SetRootTransform(Engine::Transform* root);
    Engine::Transform* RootTransform() const { return _rootTransform.Get(); }
    const std::vector<Engine::Ref<ACanvasMeshProvider>>& MeshProviders() const { return _meshProviders; }
    void SetExplicitScale(float scale) { _explicitScale = scale; }
    void SetEulerRotation(const Engine::Vector3& degrees) { _eulerRotation = degrees; }

    void Paint(Engine::Painter& painter) const override;

protected:
    void OnLateFrame() override { Repaint(); }  // the meshes can move in every frame

private:
    Engine::Matrix4 ToElement(const ACanvasMeshProvider& provider) const;

    Engine::Ref<Engine::Transform> _rootTransform;
    std::vector<Engine::Ref<ACanvasMeshProvider>> _meshProviders;
    Engine::Vector3 _eulerRotation{0, 0, 0};
    float _explicitScale = 1;
    mutable FlatMesh _flat;  // reused, so that no memory is allocated in each frame
};

}  // namespace Orvo::CustomUI
