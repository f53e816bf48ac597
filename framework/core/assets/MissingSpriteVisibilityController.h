#pragma once

#include "engine/tween/Tween.h"

namespace Orvo::FetchableAssets {

// Selects how an image is hidden while its sprite is missing.
enum class MissingSpriteVisibility { None = 0, DisableComponent = 1, HideAlpha = 2, HideAlphaFadeIn = 3 };

// Calculates the duration of a fade-in. If the image was fading out shortly before, the fade-in takes at most as long as the fade-out has been
// running.
class FadeInTimer {
public:
    void BeginFadeOut();
    float BeginFadeIn(float fullDuration);

private:
    std::optional<double> _fadeOutStart;
};

// Shows a sprite in an Image or a SpriteRenderer and hides the component while there is no sprite.
class MissingSpriteVisibilityController {
public:
    static void Describe(Engine::TypeBuilder<MissingSpriteVisibilityController>& type);

    MissingSpriteVisibility Mode = MissingSpriteVisibility::HideAlphaFadeIn;
    std::optional<float> FadeInDuration;  // seconds; by default, 0.5 for an Image and 0.25 for a SpriteRenderer
    float FadeOutDuration = 0.25f;
    float TargetAlpha = 1;

    void SetTargets(Engine::Image* image, Engine::SpriteRenderer* spriteRenderer);
    Engine::Image* Image() const { return _image.Get(); }
    Engine::SpriteRenderer* SpriteRenderer() const { return _spriteRenderer.Get(); }
    Engine::Sprite* Sprite() const;  // null if nothing is shown

    void BeginFadeOut();  // call it when the next sprite starts to load
    void Show(Engine::Sprite& sprite);
    void Hide();  // hides the image and removes its sprite

private:
    void Apply(bool isVisible, float duration);
    float Alpha() const;

    Engine::Ref<Engine::Image> _image;
    Engine::Ref<Engine::SpriteRenderer> _spriteRenderer;
    Engine::Ref<Engine::Tween> _fade;
    FadeInTimer _fadeInTimer;
};

}  // namespace Orvo::FetchableAssets
