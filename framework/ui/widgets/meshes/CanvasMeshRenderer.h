#pragma once

#include "engine/draw/Painter.h"
#include "engine/ui/Graphic.h"

namespace Engine {
class Mesh;
}

namespace Orvo::CustomUI {

class ACanvasMeshProvider;

// Meshes pressed flat, their triangles from back to front.
class FlatMesh {
public:
    void Clear();
    void Add(const Engine::Mesh& mesh, const Engine::Matrix4& transformation, int uvChannel, const Engine::Color& color);
    // Once all are there: the first parts of all meshes before the second ones, each from back to front. Outlines fade over so much.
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
        int place;  // the corner where it begins
    };
    void FindOutline();
    void Soften(const Triangle& triangle, int edge, float softness);
    void AddSubmesh(const std::vector<int>& indices, int firstVertex, std::size_t part);

    std::vector<Engine::Vector3> _points;
    std::vector<Triangle> _triangles;
    std::vector<Edge> _edges;
    std::vector<std::array<bool, 3>> _outline;  // which edges of each triangle belong to it
};

// Shows bodies among other elements of the UI, as they stand in this frame and lit from the upper left. Two units of a body are as long as the shorter
// side of the element.
class CanvasMeshRenderer : public Engine::Graphic {
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshRenderer>& type);

    // Shows all that is active below an object of the scene, as seen from there.
    void SetRootTransform(Engine::Transform* root);
    Engine::Transform* RootTransform() const { return _rootTransform.Get(); }
    const std::vector<Engine::Ref<ACanvasMeshProvider>>& MeshProviders() const { return _meshProviders; }
    float ExplicitScale() const { return _explicitScale; }
    void SetExplicitScale(float scale) { _explicitScale = scale; }
    const Engine::Vector3& EulerRotation() const { return _eulerRotation; }
    void SetEulerRotation(const Engine::Vector3& degrees) { _eulerRotation = degrees; }

    void Paint(Engine::Painter& painter) const override;

protected:
    void OnLateFrame() override { Repaint(); }  // bodies move by themselves

private:
    Engine::Matrix4 ToElement(const ACanvasMeshProvider& provider) const;

    Engine::Ref<Engine::Transform> _rootTransform;
    std::vector<Engine::Ref<ACanvasMeshProvider>> _meshProviders;
    Engine::Vector3 _eulerRotation{0, 0, 0};
    float _explicitScale = 1;
    mutable FlatMesh _flat;  // keeps its memory from frame to frame
};

}  // namespace Orvo::CustomUI
