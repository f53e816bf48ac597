#include "framework/ui/screen/transitions/FadeTransitions.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"

namespace Orvo::View {

using Engine::Task;

Task<> FadeOutTransition::OnOldScreenClosing(IScreenDetail*) {
    _image = &TransitionOverlay::Show<Engine::Image>("ScreenTransitionImage");
    _image->SetSprite(_optionalSprite.Get());
    _image->SetColor(_color);
    SetAlpha(0);
    co_await Play(_hideDuration, _hidingEase, [this](float fraction) { SetAlpha(fraction); });
}

Task<> FadeOutTransition::Animate() {
    return Play(_showDuration, _showingEase, [this](float fraction) { SetAlpha(1 - fraction); });
}

void FadeOutTransition::SetAlpha(float alpha) const {
    if (_image) _image->SetAlpha(alpha);
}

void FadeOutTransition::Cleanup() {
    if (_image) _image->SetEnabled(false);
}

Task<> ScreenshotFadeOut::OnOldScreenClosing(IScreenDetail*) {
    _picture.Show();
    _picture.SetAlpha(1);
    co_return;
}

Task<> ScreenshotFadeOut::Animate() {
    return Play(_showDuration, _showingEase, [this](float fraction) { _picture.SetAlpha(1 - fraction); });
}

void FadeOutTransition::Describe(Engine::TypeBuilder<FadeOutTransition>& type) {
    using Self = FadeOutTransition;
    type.Base<AScreenTransition>();
    type.Fields<&Self::_optionalSprite, &Self::_color, &Self::_hideDuration, &Self::_hidingEase, &Self::_showDuration, &Self::_showingEase>();
}
void ScreenshotFadeOut::Describe(Engine::TypeBuilder<ScreenshotFadeOut>& type) {
    type.Base<AScreenTransition>();
    type.Fields<&ScreenshotFadeOut::_picture, &ScreenshotFadeOut::_showDuration, &ScreenshotFadeOut::_showingEase>();
}

}  // namespace Orvo::View
