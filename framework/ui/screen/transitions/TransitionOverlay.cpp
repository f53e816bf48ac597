/*
 * Supplies the graphics that transitions lay over a screen, and manages the screenshot shown on
 * one of them. Objects are kept under the bottom window layer and found again by name, so whatever
 * a user changes on them must be reset.
 */
#include "framework/ui/screen/transitions/TransitionOverlay.h"

#include "engine/draw/RenderTexture.h"
#include "engine/types/Type.h"
#include "framework/ui/view/ViewSystemException.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {

Engine::StageObject& TransitionOverlay::FindOrCreate(const std::string& name) {
    auto* windows = Core::AGame::Service<WindowManager>();
    if (!windows || !windows->BottomUI()) throw ViewSystemException("There is no layer for a transition to lie on");
    Engine::StageObject& layer = windows->BottomUI()->GetObject();
    Engine::StageObject* object = layer.FindChild(name);
    if (!object) {
        object = &Engine::StageObject::Create(name, &layer);
        // Done only on creation. A reused object keeps the anchors it was left with.
        Engine::RectTransform::Of(*object).Stretch();
    }
    object->SetAsLastSibling();
    return *object;
}

void ScreenPicture::Show() {
    // Gives back the texture of an earlier Show before _picture is overwritten.
    Release();
    // Taken before the overlay is enabled. The mask is inverted: ignoring 0 captures every layer.
    _picture = &CachedRenderTextures::CreateScreenshot(_downSample, ~_screenshotIgnoresLayers);
    _image = &TransitionOverlay::Show<Engine::RawImage>("ScreenTransitionRawImage");
    _image->SetTexture(_picture.Get());
    _image->SetColor(_color);
}

void ScreenPicture::SetAlpha(float alpha) {
    if (_image) _image->SetAlpha(alpha);
}

void ScreenPicture::Release() {
    if (_image) {
        // A swipe has moved the anchors, and the next user of this object expects it to fill the
        // screen.
        _image->GetRectTransform().Stretch();
        _image->SetTexture(nullptr);
        _image->SetEnabled(false);
    }
    _image = nullptr;
    CachedRenderTextures::ReleaseScreenshot(_picture.Get());
    _picture = nullptr;
}

void ScreenPicture::Describe(Engine::TypeBuilder<ScreenPicture>& type) {
    type.Fields<&ScreenPicture::_color, &ScreenPicture::_downSample, &ScreenPicture::_screenshotIgnoresLayers>();
}

}  // namespace Orvo::View
