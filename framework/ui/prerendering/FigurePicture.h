#pragma once

#include "engine/content/Assets.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Orvo::Render {

// Shows a figure in the image beside it: a template, or one that stands in a scene. It needs no sprite of its own, and shares the picture with
// whoever shows the same.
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

// Shows the figure that the look of a thing names in such a picture.
class FigurePictureVisualSwitcher : public VisualPresets::AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualPresets::VisualValue& value, const VisualPresets::ABaseVisualID& visualID) override;
};

}  // namespace Orvo::Render
