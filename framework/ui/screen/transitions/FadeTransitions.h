#pragma once

#include "framework/ui/screen/transitions/AScreenTransition.h"
#include "framework/ui/screen/transitions/TransitionOverlay.h"

namespace Orvo::View {

// Fades a colour or a sprite in over the old screen, and out over the new one.
class FadeOutTransition : public AScreenTransition {
public:
    static void Describe(Engine::TypeBuilder<FadeOutTransition>& type);
    Engine::Task<> OnOldScreenClosing(IScreenDetail* oldScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return true; }
    Engine::Task<> Animate() override;
    void Cleanup() override;

private:
    void SetAlpha(float alpha) const;  // overrides the alpha of _color, so that the old screen is always covered completely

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
    static void Describe(Engine::TypeBuilder<ScreenshotFadeOut>& type);
    Engine::Task<> OnOldScreenClosing(IScreenDetail* oldScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return true; }
    Engine::Task<> Animate() override;
    void Cleanup() override { _picture.Release(); }

private:
    ScreenPicture _picture;
    float _showDuration = 0.3f;
    Engine::Ease _showingEase = Engine::Ease::InQuad;
};

}  // namespace Orvo::View
