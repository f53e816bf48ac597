/*
 * Puts the picture of a figure, which PrerenderManager renders and shares, into the image on the
 * same object. Both SetFigure methods end in Show, which exchanges the figure. OnEnable requests
 * the picture and OnDisable gives it back, so the manager knows who still uses it. The switcher
 * below sets the figure from visual presets.
 */
#include "framework/ui/prerendering/FigurePicture.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/prerendering/PrerenderManager.h"

namespace Orvo::Render {

using Engine::StageObject;

void FigurePicture::SetFigure(StageObject* figure) {
    // Drops an earlier load, so that its result can't replace this figure later.
    _loading.Release();
    Show(figure);
}

void FigurePicture::SetFigure(const Engine::AssetReference<StageObject>& figure) {
    _loading = figure.LoadAsync();
    _loading.AddListener({this, &FigurePicture::OnLoaded});
}

void FigurePicture::OnLoaded(const Engine::LoadHandle& handle) {
    // If another figure was requested during the load, _loading is a different handle and the
    // older result is ignored.
    if (handle == _loading) Show(_loading.Result());
}

void FigurePicture::Show(StageObject* figure) {
    if (_figure.Get() == figure) return;
    // Has to run before _figure changes, because it releases the picture by the old figure's id. A
    // disabled component only stores the figure, and OnEnable requests its picture later.
    if (IsActiveAndEnabled()) OnDisable();
    _figure = figure;
    if (IsActiveAndEnabled()) OnEnable();
}

void FigurePicture::OnEnable() {
    auto* manager = Core::AGame::Service<PrerenderManager>();
    auto* image = GetComponent<Engine::Image>();
    if (!image) return;
    if (manager && _figure) image->SetSprite(&manager->GetPicture(*_figure, *this));
    image->SetEnabled(image->GetSprite());  // an image without a sprite would be a white rectangle
}

void FigurePicture::OnDisable() {
    // The image lets go of the sprite first, because the release may destroy it.
    if (auto* image = GetComponent<Engine::Image>()) image->SetSprite(nullptr);
    if (auto* manager = Core::AGame::Service<PrerenderManager>()) manager->ReleasePicture(_figure.Id(), *this);
}

// Shows the figure that is defined in the visuals of an object.
class FigurePictureVisualSwitcher : public VisualPresets::AVisualSwitcher {
    bool Fits(const Engine::Component& target, const VisualPresets::ABaseVisualID& id) const override {
        return Engine::Is<FigurePicture>(&target) && Engine::Is<VisualPresets::PrefabVisualID>(&id);
    }
    void ApplyValue(Engine::Component& target, const VisualPresets::VisualValue& value, const VisualPresets::ABaseVisualID&) override {
        auto* picture = Engine::As<FigurePicture>(&target);
        if (!picture) return;
        // The value holds either the object itself or a reference that must be loaded first.
        if (const auto* figure = value.As<Engine::Ref<StageObject>>()) picture->SetFigure(figure->Get());
        else if (const auto* reference = value.As<Engine::AssetReference<StageObject>>()) picture->SetFigure(*reference);
    }
};

void FigurePicture::Describe(Engine::TypeBuilder<FigurePicture>& type) { type.Field<&FigurePicture::_figure>(); }
static const Engine::Described<FigurePictureVisualSwitcher> described;
static const Engine::NeedsComponent<FigurePicture, Engine::Image> figureNeedsImage;

}  // namespace Orvo::Render
