#pragma once

#include "engine/draw/Renderer.h"
#include "engine/tween/Tween.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Engine {
class CanvasGroup;
}

namespace Entities::Level {

class EnemyController;
class IDamageable;
class PlayerController;

// Has a unit's model light up when it is hurt. It stands beside the unit.
class DamageFlashEffect : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DamageFlashEffect>& type);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnHealthChanged(float before, float now);
    bool WasHealthBarDepleted(float before, float now) const;
    void SetDamage(float value);

    std::vector<Engine::Ref<Engine::Renderer>> _meshRenderers;
    Engine::Ref<Engine::StageObject> _figure;  // in their place, where what stands below it comes and goes
    float _fadeDuration = 0.1f;
    Engine::Ease _fadeEase = Engine::Ease::OutQuad;
    bool _flashOnBarDepletedOnly = false;  // matters for units with several bars

    Engine::Ref<IDamageable> _unit;
    Engine::Ref<EnemyController> _enemy;
    Engine::Ref<Engine::Tween> _fade;  // kept for the next hit
};

// Tints the whole screen when the hero loses health, which is also heard, and otherwise when he loses his shield; the more, the stronger.
class ScreenFlashController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScreenFlashController>& type);
    void PlayDamageFlashAnimation() { Play(_damageFlash.Get(), 1); }

protected:
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnHealthChanged(float before, float now);
    void OnShieldChanged(float before, float now);
    float StrengthOf(float loss) const;
    void Play(Engine::CanvasGroup* overlay, float strength) const;

    Engine::Ref<Engine::CanvasGroup> _damageFlash;
    Engine::Ref<Engine::CanvasGroup> _shieldDamageFlash;
    float _flashDuration = 0.3f;
    Engine::Ease _flashEase = Engine::Ease::OutQuad;
    Engine::Ref<PlayerController> _playerController;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _damageSound;
    double _lastSound = -1;
};

}  // namespace Entities::Level
