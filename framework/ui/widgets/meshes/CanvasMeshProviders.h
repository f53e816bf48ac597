#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/objects/StageObject.h"

namespace Orvo::CustomUI {

// Provides meshes for a CanvasMeshRenderer.
class ACanvasMeshProvider : public Engine::Component {
public:
    using Visit = Engine::FunctionRef<void(const Engine::Mesh& mesh, const Engine::Matrix4& toProvider)>;
    static void Describe(Engine::TypeBuilder<ACanvasMeshProvider>& type);

    virtual void ForEachMesh(Visit visit) const = 0;
    virtual Engine::Material* GetMaterial() const = 0;
    int UVChannel() const { return _uvChannel; }

private:
    int _uvChannel = 0;
};

// Provides a single mesh.
class CanvasMeshProvider : public ACanvasMeshProvider {
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshProvider>& type);
    void ForEachMesh(Visit visit) const override;
    Engine::Material* GetMaterial() const override { return _material.Get(); }

private:
    Engine::Ref<Engine::Mesh> _mesh;
    Engine::Ref<Engine::Material> _material;
};

// Provides the mesh of the renderer on its object. A mesh with bones is provided in its current pose.
class CanvasSceneMeshProvider : public ACanvasMeshProvider {
public:
    CanvasSceneMeshProvider();
    ~CanvasSceneMeshProvider() override;
    void ForEachMesh(Visit visit) const override;
    Engine::Material* GetMaterial() const override;

private:
    mutable std::unique_ptr<Engine::Mesh> _posed;
};

}  // namespace Orvo::CustomUI
