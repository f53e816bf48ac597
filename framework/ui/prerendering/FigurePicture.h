#pragma once

#include "engine/content/AssetReference.h"
#include "engine/content/Assets.h"

namespace Orvo::Render {

// Shows a 3D figure in the image on its object. The figure is a template or an object in a scene. It needs no sprite asset, and shares the rendered
// texture with all components that show the same figure.
class FigurePicture : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FigurePicture>& type);
    void SetFigure(Engine::StageObject* figure);
    void SetFigure(const Engine::AssetReference<Engine::StageObject>& figure);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show(Engine::StageObject* figure);
    void OnLoaded(const Engine::LoadHandle& handle);

    Engine::Ref<Engine::StageObject> _figure;
    Engine::AssetHandle<Engine::StageObject> _loading;
};

}  // namespace Orvo::Render
