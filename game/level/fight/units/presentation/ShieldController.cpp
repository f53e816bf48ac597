/*
 * Keeps three shader values in step with the state of the shield, each with its stored amount and
 * the tween that drives it. Each change passes through Set, so that the next tween can start from
 * the amount reached by the last one. Growing and breaking share ToggleShield, while the hit flash
 * runs on its own value and so can overlap both.
 */
#include "game/level/fight/units/presentation/ShieldController.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/tween/Animate.h"
#include "engine/tween/Sequence.h"
#include "engine/types/Type.h"

namespace Entities::Level {

// The amount is stored even without a renderer, because later tweens read their start from it.
void ShieldController::Set(Value& value, float amount) {
    value.current = amount;
    if (_shieldRenderer) _shieldRenderer->OwnValues.SetFloat(value.property, amount);
}

Engine::Tween& ShieldController::Animate(Value& value, float from, float to, float duration, Engine::Ease ease) {
    auto& tween = Engine::Animate(from, to, duration, [this, &value](float amount) { Set(value, amount); });
    tween.SetEase(ease).SetTarget(this);
    return tween;
}

// The collider switches at once and doesn't wait for the animation. A new shield also stops a
// running break, which would otherwise keep raising the break value after the reset to 0.
void ShieldController::ToggleShield(bool enabled, bool immediate) {
    if (_shieldCollider) _shieldCollider->SetEnabled(enabled);
    if (enabled || immediate) {
        if (_break.tween) _break.tween->Kill();
    }
    if (_fill.tween) _fill.tween->Kill();
    if (immediate) return Set(_fill, enabled ? 1 : 0);
    if (enabled) {
        Set(_break, 0);
        _fill.tween = &Animate(_fill, _fill.current, 1, _shieldCreateDuration, _shieldCreateEase);
    } else {
        // Only resets the stored value: the visible bubble stays full while it breaks, and the next one grows from 0.
        _fill.current = 0;
        _break.tween = &Animate(_break, _break.current, 1, _shieldDestroyDuration, _shieldDestroyEase);
    }
}

// A hit during a flash continues from the present amount: at 0.6 it rises from 0.6 to 1 and then
// falls to 0, without a jump.
void ShieldController::GetHit() {
    if (_damaged.tween) _damaged.tween->Kill();
    Engine::Sequence& flash = Engine::NewSequence();
    flash.Append(Animate(_damaged, _damaged.current, 1, _hitFlashInDuration, _hitFlashEase));
    flash.Append(Animate(_damaged, 1, 0, _hitFlashOutDuration, _hitFlashEase)).SetTarget(this);
    _damaged.tween = &flash;
}

void ShieldController::Describe(Engine::TypeBuilder<ShieldController>& type) {
    using Self = ShieldController;
    type.Fields<&Self::_shieldRenderer, &Self::_shieldCollider, &Self::_shieldCreateDuration, &Self::_shieldCreateEase, &Self::_shieldDestroyDuration,
                &Self::_shieldDestroyEase, &Self::_hitFlashInDuration, &Self::_hitFlashOutDuration, &Self::_hitFlashEase>();
}

}  // namespace Entities::Level
