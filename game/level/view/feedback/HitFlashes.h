#pragma once

#include "engine/draw/Renderer.h"
#include "engine/tween/Tween.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Entities::Level {

class EnemyController;
class IDamageable;
class PlayerController;

// Makes a unit's model flash when the unit is damaged. Belongs to the same object as the unit.
class DamageFlashEffect : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DamageFlashEffect>& type);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { _subscriptions.End(); }

private:
    void OnHealthChanged(float before, float now);
    bool WasHealthBarDepleted(float before, float now) const;
    void SetDamage(float value);

    std::vector<Engine::Ref<Engine::Renderer>> _meshRenderers;
    Engine::Ref<Engine::StageObject> _figure;  // its meshes flash too; for models whose parts change at runtime
    float _fadeDuration = 0.1f;
    Engine::Ease _fadeEase = Engine::Ease::OutQuad;
    bool _flashOnBarDepletedOnly = false;  // if the unit has several health bars, only flashes when a hit empties one of them

    Engine::Ref<IDamageable> _unit;
    Engine::Ref<EnemyController> _enemy;
    Engine::Ref<Engine::Tween> _fade;  // the fading flash; the same tween is restarted by each hit
    Engine::Subscriptions _subscriptions;
};

// Tints the whole screen when the hero loses health or shield. More damage gives a stronger tint. Lost health also plays a sound.
class ScreenFlashController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScreenFlashController>& type);
    void PlayDamageFlashAnimation() { Play(_damageFlash.Get(), 1); }

protected:
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override { _subscriptions.End(); }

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
    Engine::Subscriptions _subscriptions;
};

}  // namespace Entities::Level
