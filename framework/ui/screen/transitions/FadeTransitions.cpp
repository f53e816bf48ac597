/*
 * Hides a screen change behind an overlay graphic and then fades that graphic away. Both
 * transitions put their cover up in OnOldScreenClosing, so the new screen loads behind it. As the
 * cover is opaque by then, the old screen may be disposed before Animate lowers the alpha to 0.
 * Cleanup takes the graphic off the screen.
 */
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/ui/screen/transitions/AScreenTransition.h"
#include "framework/ui/screen/transitions/TransitionOverlay.h"

namespace Orvo::View {

using Engine::Task;

// Fades a colour or a sprite in over the old screen, and out over the new one.
class FadeOutTransition : public AScreenTransition {
public:
    static void Describe(Engine::TypeBuilder<FadeOutTransition>& type) {
        using Self = FadeOutTransition;
        type.Base<AScreenTransition>();
        type.Fields<&Self::_optionalSprite, &Self::_color, &Self::_hideDuration, &Self::_hidingEase, &Self::_showDuration, &Self::_showingEase>();
    }
    Task<> OnOldScreenClosing(IScreenDetail*) override {
        _image = &TransitionOverlay::Show<Engine::Image>("ScreenTransitionImage");
        // The overlay object is reused by name, so the sprite and colour of an earlier transition
        // have to be overwritten, even with no sprite.
        _image->SetSprite(_optionalSprite.Get());
        _image->SetColor(_color);
        // SetColor has also applied the alpha of _color, so the fade has to be set back to its
        // start.
        SetAlpha(0);
        // Awaited here, so that loading starts only when the old screen is fully covered.
        co_await Play(_hideDuration, _hidingEase, [this](float fraction) { SetAlpha(fraction); });
    }
    bool DisposeOldScreenBeforeAnimation() const override { return true; }
    Task<> Animate() override {
        // Runs backwards: a fraction of 0.25 gives alpha 0.75, and the last call gives 0.
        return Play(_showDuration, _showingEase, [this](float fraction) { SetAlpha(1 - fraction); });
    }
    void Cleanup() override {
        // Only disables the image, because the next transition finds the same object again. _image
        // is null if the overlay was never shown.
        if (_image) _image->SetEnabled(false);
    }

private:
    // Overrides the alpha of _color, so that the old screen is always covered completely.
    void SetAlpha(float alpha) const {
        if (_image) _image->SetAlpha(alpha);
    }

    Engine::Ref<Engine::Sprite> _optionalSprite;
    Engine::Color _color = Engine::Color::Black;
    float _hideDuration = 0.5f;
    Engine::Ease _hidingEase = Engine::Ease::OutQuad;
    float _showDuration = 0.3f;
    Engine::Ease _showingEase = Engine::Ease::InQuad;
    Engine::Ref<Engine::Image> _image;
};

// Shows a screenshot of the old screen while the new one loads, and fades it out.
class ScreenshotFadeOut : public AScreenTransition {
public:
    static void Describe(Engine::TypeBuilder<ScreenshotFadeOut>& type) {
        type.Base<AScreenTransition>();
        type.Fields<&ScreenshotFadeOut::_picture, &ScreenshotFadeOut::_showDuration, &ScreenshotFadeOut::_showingEase>();
    }
    Task<> OnOldScreenClosing(IScreenDetail*) override {
        // The screenshot must be taken now, while the old screen is still there.
        _picture.Show();
        _picture.SetAlpha(1);
        // Nothing is awaited, so loading can start without a fade before it.
        co_return;
    }
    bool DisposeOldScreenBeforeAnimation() const override { return true; }
    Task<> Animate() override {
        return Play(_showDuration, _showingEase, [this](float fraction) { _picture.SetAlpha(1 - fraction); });
    }
    void Cleanup() override { _picture.Release(); }

private:
    ScreenPicture _picture;
    float _showDuration = 0.3f;
    Engine::Ease _showingEase = Engine::Ease::InQuad;
};

}  // namespace Orvo::View
