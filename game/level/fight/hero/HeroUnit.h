#pragma once

#include "engine/animation/Animator.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Engine {
class Renderer;
class Tween;
}  // namespace Engine
namespace Orvo::Audio {
class SoundEffectDefinition;
}

namespace Entities::Level {

class AAttachmentController;
class CellController;
class IWeaponWithMagazine;
class IWeaponWithShootCadence;
class LevelScene;
class PlayerController;
class XpOrb;
class XpOrbsController;

// The root of a hero's model. It makes itself known to the controller above it, whichever skin it belongs to.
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

// Puts on the model that the player has chosen, and has it shoot, reload and die. It stands below the hero's weapon, or names
// the cell whose tower he commands.
class HeroUnitController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroUnitController>& type);

    void BindHeroUnit(Level::HeroUnit& hero);
    Level::HeroUnit* HeroUnit() const { return _heroUnit.Get(); }
    // How much faster a clip has to run to last as long as it should.
    static float GetSpeedMultiplier(float clipLength, float targetDuration, const Engine::Vector2& range);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ApplySkin();
    void SubscribeToWeapon();
    void ForgetWeapon();
    void OnSceneReady(Engine::Ref<LevelScene> scene);
    void OnWeaponAnimation(const std::string& key);
    void OnPlayerDied();
    void MeasureClips();
    void SetReloading(bool isReloading);

    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcherBundle;
    Engine::Ref<Engine::Transform> _towerShootOrigin;
    Engine::Ref<CellController> _cell;
    std::string _shootClipName = "HeroUnit_Shoot";
    std::string _reloadClipName = "heroUnit_Reload";
    float _shootAnimationFill = 1;  // the part of the time between two shots that the clip takes
    Engine::Vector2 _shootSpeedRange{1, 4};
    Engine::Vector2 _reloadSpeedRange{0.5f, 4};

    Engine::Ref<Level::HeroUnit> _heroUnit;
    Engine::Ref<AAttachmentController> _attachment;
    Engine::Ref<PlayerController> _player;
    Orvo::Core::Subscriptions _whileEnabled;
    float _shootLength = 0;
    float _reloadLength = 0;
};

// Has the hero shine and swell when something is collected. It stands beside the controller, or above a model that
// has none.
class HeroUnitXpCollectFeedback : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroUnitXpCollectFeedback>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnOrbsController(XpOrbsController& orbs);
    void OnOrbCollected(XpOrb&) { React(); }
    void React();
    bool FindModel();
    void SetFlash(float value);
    // One effect for all that arrives at about the same time.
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
    std::vector<Engine::Ref<Engine::Renderer>> _renderers;  // those that can flash
    Engine::Vector3 _baseScale{1, 1, 1};
    Engine::Ref<Engine::Tween> _flash;
    Engine::Ref<Engine::Tween> _punch;
    double _lastFlash = -1000, _lastPunch = -1000, _lastSound = -1000;
};

}  // namespace Entities::Level
