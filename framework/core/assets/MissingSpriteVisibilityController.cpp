/*
 * Assigns sprites to an Image, a SpriteRenderer or both, and switches their visibility according
 * to Mode. BeginFadeOut, Show and Hide end in Apply, which stops the running fade first.
 * FadeInTimer links two of them: BeginFadeOut records a time, and Show uses it to shorten the next
 * fade-in. SetTargets must come first, because without targets nothing visible changes.
 */
#include "framework/core/assets/MissingSpriteVisibilityController.h"

#include "engine/Time.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"

namespace Orvo::FetchableAssets {

using Engine::Ref;

void FadeInTimer::BeginFadeOut() { _fadeOutStart = Engine::Time::UnscaledNow(); }

// Uses up the recorded start, so a fade-in without a new fade-out takes its full duration. With
// fullDuration 0.5, a fade-out that began 0.1 s ago gives 0.1, and one that began 2 s ago gives
// 0.5.
float FadeInTimer::BeginFadeIn(float fullDuration) {
    std::optional<double> start = std::exchange(_fadeOutStart, std::nullopt);
    return start ? std::min(fullDuration, static_cast<float>(Engine::Time::UnscaledNow() - *start)) : fullDuration;
}

void MissingSpriteVisibilityController::SetTargets(Engine::Image* image, Engine::SpriteRenderer* spriteRenderer) {
    _image = image;
    _spriteRenderer = spriteRenderer;
    if (!Sprite()) Apply(false, 0);
}

Engine::Sprite* MissingSpriteVisibilityController::Sprite() const {
    Engine::Sprite* sprite = _image ? _image->GetSprite() : nullptr;
    return sprite || !_spriteRenderer ? sprite : _spriteRenderer->GetSprite();
}

static void SetSprite(Engine::Image* image, Engine::SpriteRenderer* spriteRenderer, Engine::Sprite* sprite) {
    if (image) image->SetOverrideSprite(nullptr);
    if (image) image->SetSprite(sprite);
    if (spriteRenderer) spriteRenderer->SetSprite(sprite);
}

void MissingSpriteVisibilityController::BeginFadeOut() {
    // An image that is already invisible starts no measurement, so a quick load doesn't make its
    // fade-in abrupt.
    if (Alpha() > 0) _fadeInTimer.BeginFadeOut();
    Apply(false, FadeOutDuration);
}

void MissingSpriteVisibilityController::Show(Engine::Sprite& sprite) {
    SetSprite(Image(), SpriteRenderer(), &sprite);
    Apply(true, _fadeInTimer.BeginFadeIn(FadeInDuration.value_or(_image ? 0.5f : 0.25f)));
}

void MissingSpriteVisibilityController::Hide() {
    SetSprite(Image(), SpriteRenderer(), nullptr);
    // Forgets a started fade-out, so that the next sprite gets the full fade-in.
    _fadeInTimer = {};
    Apply(false, 0);
}

float MissingSpriteVisibilityController::Alpha() const {
    return std::max(_image ? _image->Alpha() : 0, _spriteRenderer ? _spriteRenderer->GetColor().a : 0);
}

void MissingSpriteVisibilityController::Apply(bool isVisible, float duration) {
    // Otherwise the old fade would go on writing its alpha over the new state.
    if (_fade) _fade->Kill();
    if (Mode == MissingSpriteVisibility::None) return;
    if (Mode == MissingSpriteVisibility::DisableComponent) {
        if (_image) _image->SetEnabled(isVisible);
        if (_spriteRenderer) _spriteRenderer->SetEnabled(isVisible);
        return;
    }
    // Holds copies of the Refs and not this, so a running fade doesn't depend on the controller
    // and skips a destroyed target.
    auto setAlpha = [image = _image, spriteRenderer = _spriteRenderer](float alpha) {
        if (image) image->SetAlpha(alpha);
        if (!spriteRenderer) return;
        Engine::Color color = spriteRenderer->GetColor();
        color.a = alpha;
        spriteRenderer->SetColor(color);
    };
    float goal = isVisible ? TargetAlpha : 0;
    if (Mode == MissingSpriteVisibility::HideAlpha || duration <= 0) return setAlpha(goal);
    // Starts at the current alpha, so an interrupted fade turns round without a jump.
    _fade = &Engine::Animate(Alpha(), goal, duration, setAlpha);
    _fade->SetUnscaled();  // so that it also fades while the game is paused
}

void MissingSpriteVisibilityController::Describe(Engine::TypeBuilder<MissingSpriteVisibilityController>& type) {
    using Self = MissingSpriteVisibilityController;
    type.Fields<&Self::Mode, &Self::FadeInDuration, &Self::FadeOutDuration>();
    type.Field<&Self::TargetAlpha>().Between(0, 1);
}

}  // namespace Orvo::FetchableAssets
