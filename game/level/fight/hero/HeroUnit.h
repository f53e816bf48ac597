#pragma once

#include "engine/animation/Animator.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// The root of a hero's model. Registers itself with the HeroUnitController above it, because each skin has its own model.
class HeroUnit : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroUnit>& type);
    Engine::Transform* ShootOrigin() const { return _shootOrigin.Get(); }
    Engine::Animator* Animator() const { return _animator.Get(); }
    Engine::Signal<bool> ReloadingSignal;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Engine::Transform> _shootOrigin;
    Engine::Ref<Engine::Animator> _animator;
};

// Shows the equipped skin of the hero, and plays its animations for shooting, reloading and dying. Must be placed below the hero's weapon,
// or reference the cell of this weapon.
class HeroUnitController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroUnitController>& type);

    void BindHeroUnit(Level::HeroUnit& hero);
    Level::HeroUnit* HeroUnit() const { return _heroUnit.Get(); }
    // Returns the speed at which a clip lasts for targetDuration, limited to range.
    static float GetSpeedMultiplier(float clipLength, float targetDuration, const Engine::Vector2& range);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ApplySkin();
    void SubscribeToWeapon();
    // Lets the weapon use the muzzle and the ejector of the hero's model.
    void ConnectWeaponWithModel();
    void OnSceneReady(Engine::Ref<LevelScene> scene);
    void OnWeaponAnimation(const std::string& key);
    void ShowWhetherPlayerIsAlive();
    void MeasureClips();
    void SetReloading(bool isReloading);

    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcherBundle;
    Engine::Ref<Engine::Transform> _towerShootOrigin;
    Engine::Ref<CellController> _cell;
    std::string _shootClipName = "HeroUnit_Shoot";
    std::string _reloadClipName = "heroUnit_Reload";
    float _shootAnimationFill = 1;  // fraction of the time between two shots that the clip takes
    Engine::Vector2 _shootSpeedRange{1, 4};
    Engine::Vector2 _reloadSpeedRange{0.5f, 4};

    Engine::Ref<Level::HeroUnit> _heroUnit;
    Engine::Ref<AAttachmentController> _attachment;
    Engine::Ref<PlayerController> _player;
    Orvo::Core::Subscriptions _whileEnabled;
    Engine::Subscriptions _weapon;
    float _shootLength = 0;
    float _reloadLength = 0;
};

// Lets the hero flash and grow for a moment when something is collected. Must be placed on the object of the HeroUnitController. If the model has no
// such controller, it must be placed above the model.
class HeroUnitXpCollectFeedback : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroUnitXpCollectFeedback>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnOrbsController(XpOrbsController& orbs);
    void PlayFeedback();
    bool FindModel();
    void SetFlash(float value);
    // Returns whether minInterval has passed since lastTime, so that simultaneous pickups only play one effect.
    static bool IsDue(double& lastTime, float minInterval);

    Engine::Color _flashColor;
    float _flashStrength = 0.7f;
    float _flashDuration = 0.2f;
    Engine::Ease _flashEase = Engine::Ease::OutQuad;
    float _flashMinInterval = 0.05f;
    bool _useScalePunch = true;
    Engine::Vector3 _scalePunch{0.04f, 0.04f, 0.04f};
    float _scalePunchDuration = 0.25f;
    float _punchMinInterval = 0.05f;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _collectSound;
    float _collectSoundVolume = 0.5f;
    float _soundMinInterval = 0.05f;

    Orvo::Core::Subscriptions _whileEnabled;
    Engine::Ref<HeroUnit> _model;
    std::vector<Engine::Ref<Engine::Renderer>> _renderers;  // renderers that can flash
    Engine::Vector3 _baseScale{1, 1, 1};
    Engine::Ref<Engine::Tween> _flash;
    Engine::Ref<Engine::Tween> _punch;
    double _lastFlash = -1000, _lastPunch = -1000, _lastSound = -1000;
};

}  // namespace Entities::Level
