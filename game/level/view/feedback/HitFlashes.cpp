/*
 * Turns losses of health or shield into short flashes, on a unit's model and on the whole screen.
 * Both components listen to change signals while they are enabled, and ignore changes that aren't
 * a loss. A hit sets the effect to its strength at once, then a tween takes it back to 0. The
 * model flash goes through a shader value on the unit's renderers, the screen flash through the
 * alpha of an overlay. The screen flash scales with the loss, while the model flash has one
 * strength.
 */
#include "game/level/view/feedback/HitFlashes.h"

#include "engine/Time.h"
#include "engine/draw/Mesh.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

static const Engine::Property DAMAGE_PROPERTY = "_Damage";

void DamageFlashEffect::OnCreate() {
    _unit = GetComponent<IDamageable>();
    _enemy = GetComponent<EnemyController>();
    // Drops the entries that can't show the flash: empty references, materials without the
    // property, and renderers without a material that aren't mesh renderers.
    std::erase_if(_meshRenderers, [](const Engine::Ref<Engine::Renderer>& renderer) {
        if (!renderer) return true;
        // A mesh without a material uses the default shader for bodies, which supports the flash.
        const Engine::Material* material = renderer->GetMaterial();
        return material ? !material->Has(DAMAGE_PROPERTY) : Engine::As<Engine::MeshRenderer>(renderer.Get()) == nullptr;
    });
    // The meshes below _figure aren't checked here, because they can change later. With a figure
    // set, an empty list is therefore no error.
    if (!_meshRenderers.empty() || _figure) return;
    Debug::LogError(fmt::format("Could not find material supporting shader property '{}'", DAMAGE_PROPERTY.Id()), this);
    SetEnabled(false);
}

void DamageFlashEffect::OnEnable() {
    // A fade that is still running would write over the 0 set next, so it is paused first.
    if (_fade) _fade->Pause();
    SetDamage(0);
    if (_unit) _subscriptions.Listen(_unit->HealthChangedSignal(), {this, &DamageFlashEffect::OnHealthChanged});
}

void DamageFlashEffect::OnHealthChanged(float before, float now) {
    // With _flashOnBarDepletedOnly, a loss within one bar gives no flash.
    if (now >= before || (_flashOnBarDepletedOnly && !WasHealthBarDepleted(before, now))) return;
    // The first hit creates the tween. It isn't killed at its end, so later hits can restart it,
    // even in the middle of a fade.
    if (!_fade)
        _fade =
            &Engine::Animate(1, 0, _fadeDuration, [this](float value) { SetDamage(value); }).SetEase(_fadeEase).SetAutoKill(false).SetTarget(this);
    else _fade->Restart();
    // Shows the full flash right away, without waiting for the tween's next update.
    SetDamage(1);
}

// Compares the number of bars that are at least partly filled before and after the hit. With 4
// bars and a maximum of 400, a fall from 350 to 310 keeps 4 bars and gives false. A fall from 310
// to 300 leaves exactly 3 and gives true. With a single bar or no maximum health the result is
// true, so each loss flashes.
bool DamageFlashEffect::WasHealthBarDepleted(float before, float now) const {
    float maxHealth = _unit->MaxHealth();
    int bars = _enemy ? _enemy->Definition().HealthBarCount() : 1;
    if (bars <= 1 || maxHealth <= 0) return true;
    // The clamp keeps health below 0 or above the maximum within 0 to the number of bars.
    auto barsLeft = [&](float health) { return std::clamp(static_cast<int>(std::ceil(health / maxHealth * static_cast<float>(bars))), 0, bars); };
    return barsLeft(now) < barsLeft(before);
}

void DamageFlashEffect::SetDamage(float value) {
    for (const auto& renderer : _meshRenderers) {
        // A listed renderer can vanish after OnCreate, so its reference is tested again at each
        // write.
        if (renderer) renderer->OwnValues.SetFloat(DAMAGE_PROPERTY, value);
    }
    if (_figure)
        _figure->ForEachInChildren<Engine::MeshRenderer>(
            true, [&](Engine::MeshRenderer& renderer) { renderer.OwnValues.SetFloat(DAMAGE_PROPERTY, value); });
}

// Hides both overlays, so that no tint is visible before the first hit.
void ScreenFlashController::OnStart() {
    for (const auto& overlay : {_damageFlash, _shieldDamageFlash}) {
        if (overlay) overlay->SetAlpha(0);
    }
}

void ScreenFlashController::OnEnable() {
    if (!_playerController) return;
    _subscriptions.Listen(_playerController->HealthChangedSignal(), {this, &ScreenFlashController::OnHealthChanged});
    _subscriptions.Listen(_playerController->ShieldChangedSignal(), {this, &ScreenFlashController::OnShieldChanged});
}

void ScreenFlashController::OnHealthChanged(float before, float now) {
    if (now >= before) return;
    Play(_damageFlash.Get(), StrengthOf(before - now));
    // The limit applies to the sound alone: after a sound at 10.0 s, a hit at 10.5 s still tints
    // the screen but is silent. The start value of -1 for _lastSound lets a hit at time 0 be
    // heard.
    constexpr double Breath = 0.8;  // minimum time between two sounds in seconds
    if (Engine::Time::UnscaledNow() < _lastSound + Breath) return;
    _lastSound = Engine::Time::UnscaledNow();
    Orvo::Audio::ISoundManager::Play(_damageSound.Get(), StrengthOf(before - now));
}

void ScreenFlashController::OnShieldChanged(float before, float now) {
    if (now < before) Play(_shieldDamageFlash.Get(), StrengthOf(before - now));
}

// Returns the strength of the tint (0 to 1). A loss of a tenth of the maximum health gives the full strength.
float ScreenFlashController::StrengthOf(float loss) const {
    // With a maximum health of 200, a loss of 5 gives 0.3 + 0.7 * 5 / 20 = 0.475, and a loss of 20
    // or more gives 1. The divisor is at least 1, which prevents a division by zero. Shield losses
    // are measured against the maximum health too.
    constexpr float Least = 0.3f, Worst = 0.1f;
    float maxHealth = _playerController->MaxHealth();
    return std::min(Least + (1 - Least) * loss / std::max(maxHealth * Worst, 1.f), 1.f);
}

void ScreenFlashController::Play(Engine::CanvasGroup* overlay, float strength) const {
    if (!overlay) return;
    // Ends the earlier fade of this overlay, otherwise two tweens would write its alpha at the
    // same time.
    Engine::Tweens::KillTarget(overlay);
    // A weak hit doesn't dim a stronger tint: at an alpha of 0.8, a strength of 0.4 leaves 0.8,
    // which then fades over the full duration. The fade is unscaled, so it keeps its speed in slow
    // motion.
    overlay->SetAlpha(std::max(overlay->Alpha(), strength));
    Engine::Animate(*overlay, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, 0, _flashDuration).SetEase(_flashEase).SetUnscaled();
}

void DamageFlashEffect::Describe(Engine::TypeBuilder<DamageFlashEffect>& type) {
    using Self = DamageFlashEffect;
    type.Fields<&Self::_meshRenderers, &Self::_figure, &Self::_fadeDuration, &Self::_fadeEase, &Self::_flashOnBarDepletedOnly>();
}

void ScreenFlashController::Describe(Engine::TypeBuilder<ScreenFlashController>& type) {
    using Self = ScreenFlashController;
    type.Fields<&Self::_damageFlash, &Self::_shieldDamageFlash, &Self::_flashDuration, &Self::_flashEase, &Self::_playerController,
                &Self::_damageSound>();
}

}  // namespace Entities::Level
