#pragma once

#include "engine/tasks/FrameWaits.h"
#include "framework/core/collections/CollectionUtils.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/towers/ITowerAttachment.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// The base of everything with which a tower, the hero or an enemy acts: weapons, and attachments that heal, shield or earn coins. Holds the owner,
// the cooldown, and the settings that special rules override while they are active. Subclasses run a loop while they are enabled.
class AAttachmentController : public WithStats<Engine::Component, Stat<ICooldownVariableOwner, &AttachmentConfig::Cooldown>>,
                              public ITowerAttachment,
                              public IUnitComponent,
                              public Orvo::Modifiers::IModifierReceiverFilter {
public:
    static constexpr const char* COOLDOWN_ANIM_KEY = "Cooldown";
    static constexpr const char* ANTICIPATION_ANIM_KEY = "Anticipation";
    static void Describe(Engine::TypeBuilder<AAttachmentController>& type);

    bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) override;
    void Preload() override {}
    void EnableBehaviour() override { _behaviourEnabled = true; }
    void DisableBehaviour() override { _behaviourEnabled = false; }
    void Terminate() override;
    void OnParentSlotChanged() override {}
    AAttachmentController& Controller() final { return *this; }
    // Returns whether the settings have the class that this attachment needs.
    virtual bool CanUse(const AttachmentConfig& config) const { return true; }
    bool IsInitialized() const { return _config.WasSet(); }
    bool IsBehaviourEnabled() const { return _behaviourEnabled; }
    virtual void ResetCooldown() = 0;

    AttachmentConfig* BaseConfig() const { return _config.Get(); }
    IUnit* OwnerUnit() override { return _ownerUnit.Get(); }
    TowerController* ParentTower() const { return _parentTower.Get(); }
    DamageSource Source() { return {.Kind = DamageSource::Type::Attachment, .ParentTower = _parentTower}; }
    // Returns the damage type from the last added override that has one. Without such an override, returns the damage type of the tower.
    DamageTypeDefinition* DamageType() const;
    bool IsLevelInPlay() const;
    RunInstance* Run() const;
    // Returns the layers of the units that this attachment can hit. The tower defines them, or the owner if there is no tower.
    std::uint32_t TargetMask() const;
    // Returns the ID of the tower's kind, or an empty string without a tower. Bonuses for this kind of tower apply to all objects with this ID as a
    // filter.
    std::string OwnerFilter() const;

    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

    // Returns the duration of a cooldown with all bonuses.
    float CooldownSeconds() const { return AttachmentConfig::LimitCooldown(Cooldown().BaseValue(), Cooldown()); }
    // Returns the remaining fraction of the cooldown, from 1 to 0. If a frame lasts longer than the rest of a cooldown, the next cooldown is
    // shortened by the excess.
    float CooldownProgress() const { return _cooldownProgress; }
    void ChangeCooldown(float deltaTime);
    void SetCooldownProgress(float progress);
    // Waits for the next frame in which the owner is neither stunned nor suspended. The loops of all attachments wait with this function.
    auto NextFrame() const {
        return Engine::Until([this] { return !_ownerUnit || !_ownerUnit->IsHeld(); });
    }

    void AddAttachmentConfigOverrides(const AttachmentConfigOverrides& overrides);
    void RemoveAttachmentConfigOverrides(const AttachmentConfigOverrides& overrides);
    template <class T>
    T* TryGetAttachmentConfigOverride() const {
        return Orvo::Core::CollectionUtils::TryGetFirstT<T>(std::views::reverse(_overrides));
    }
    const AttachmentConfigOverrides& Overrides() const { return _overrides; }

    Engine::Signal<const std::string&>& AnimationSignal() { return _animationSignal; }
    // Requests an animation by its name. The listener must call the action when the animation has ended, or at once if there is no such animation.
    Engine::Signal<const std::string&, const Engine::Action<>&>& AnimationWithCallbackRequested() { return _animationWithCallback; }
    Engine::Signal<AAttachmentController&>& ActionCompleted() { return _actionCompleted; }

protected:
    void OnCooldownStarted() { _animationSignal.Dispatch(COOLDOWN_ANIM_KEY); }
    virtual void OnAttachmentConfigOverridesChanged() {}
    // Starts the loop that runs while the attachment is enabled. begin runs at once until its first wait. During this time, it may stop or restart
    // the loop.
    void StartLoop(Engine::FunctionRef<Engine::Task<>()> begin);
    void StopLoop();
    int LoopCount() const { return _loopCount; }  // changes whenever the loop starts or stops
    // Requests the animation before an attack, and waits until it has ended or was replaced by another animation. If tickCooldown is true, the
    // cooldown continues to run during the animation.
    Engine::Task<> DispatchAnticipation(bool tickCooldown);
    void ShowCooldown();

    static void ReportWrongConfigType(const std::type_info& wantedType);
    Level::LevelPools* LevelPools() const { return _levelPools.Get(); }

private:
    Engine::Ref<TowerMaterialController> _materialController;
    Engine::Ref<Level::LevelPools> _levelPools;
    Engine::Ref<AttachmentConfig> _config;
    Engine::Ref<IUnit> _ownerUnit;
    Engine::Ref<TowerController> _parentTower;
    bool _behaviourEnabled = false;
    Engine::Task<> _loop;
    int _loopCount = 0;
    float _cooldownProgress = 0;
    float _cooldownOverflow = 0;
    std::vector<std::string> _modifierFilters;
    AttachmentConfigOverrides _overrides;
    Engine::Signal<const std::string&> _animationSignal;
    Engine::Signal<const std::string&, const Engine::Action<>&> _animationWithCallback;
    Engine::Signal<AAttachmentController&> _actionCompleted;
};

// The base of attachments whose settings have the type TConfig.
template <class TConfig>
class AttachmentWith : public AAttachmentController {
public:
    bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) override {
        if (auto* fitting = Engine::As<TConfig>(config)) {
            AAttachmentController::Initialize(config, ownerUnit, parentTower);
            _typedConfig = fitting;
            OnInitialize(*fitting);
            return true;
        }
        ReportWrongConfigType(typeid(TConfig));
        return false;
    }
    bool CanUse(const AttachmentConfig& config) const override { return Engine::Is<TConfig>(&config); }

protected:
    // Returns the settings, which are never changed. During initialization, the stats get their base values from the settings.
    const TConfig& Config() const { return *_typedConfig; }
    // Copies values from the settings. Overrides must call their base first.
    virtual void OnInitialize(TConfig& config) {}

private:
    Engine::Ref<TConfig> _typedConfig;
};

// Creates the data of a hit from the current state of the weapon.
AttackInfo MakeAttackInfo(AAttachmentController& weapon, float damage, float variabilityPct, int attackIndex);

// Interfaces through which other classes use weapons. A weapon implements those that apply to it.
class IWeaponController : public virtual IDamageVariableOwner,
                          public virtual ICriticalChanceVariableOwner,
                          public virtual ICriticalDamageVariableOwner {
public:
    virtual AttackInfo GetAttackInfo(float multiplyDamageBy = 1) = 0;
    virtual int AttackIndex() const = 0;
};
// The base of all attachments that deal damage.
template <class TConfig>
class WeaponWith : public WithStats<AttachmentWith<TConfig>, Stat<IDamageVariableOwner, &WeaponConfig::Damage>,
                                    Stat<ICriticalChanceVariableOwner, &WeaponConfig::CriticalChance>,
                                    Stat<ICriticalDamageVariableOwner, &WeaponConfig::CriticalDamageMultiplier>>,
                   public IWeaponController {
public:
    AttackInfo GetAttackInfo(float multiplyDamageBy = 1) override {
        return MakeAttackInfo(*this, this->Damage() * multiplyDamageBy, this->Config().DamageVariabilityPct(), _attackIndex);
    }
    int AttackIndex() const override { return _attackIndex; }

protected:
    void OnInitialize(TConfig& config) override {
        AttachmentWith<TConfig>::OnInitialize(config);
        this->StartStats(config);
        _attackIndex = 0;
    }
    void CountAttack() { ++_attackIndex; }

private:
    int _attackIndex = 0;
};

class IWeaponWithCooldown {
public:
    virtual ~IWeaponWithCooldown() = default;
    virtual float GetCooldown() = 0;
    virtual float GetCurrentCooldown() = 0;
};
class IWeaponWithShootCadence {
public:
    virtual ~IWeaponWithShootCadence() = default;
    virtual float GetShootInterval() = 0;
};
class IWeaponWithMagazine {
public:
    virtual ~IWeaponWithMagazine() = default;
    virtual int GetMagazineSize() = 0;
    virtual int GetCurrentAmmo() = 0;
    virtual bool HasUnlimitedAmmo() = 0;
    virtual float GetReloadTime() = 0;
    virtual float GetCurrentReloadTime() = 0;
    virtual bool IsReloading() = 0;
};
class IWeaponAttachmentWithRange {
public:
    virtual ~IWeaponAttachmentWithRange() = default;
    virtual float CurrentRelativeRange() = 0;
    virtual float CurrentRelativeMinimalRange() = 0;
    virtual void OverrideRange(float relativeRange) = 0;
    virtual void OverrideMinimalRange(float relativeRange) = 0;
    virtual void ResetRange() = 0;
};
class IWeaponWithRangeVisualizer {
public:
    virtual ~IWeaponWithRangeVisualizer() = default;
    virtual bool IsRangeVisualizerActive() const = 0;
    virtual void SetRangeVisualizerActive(bool active) = 0;
};
class IShootOriginProvider {
public:
    virtual ~IShootOriginProvider() = default;
    // Returns the muzzle for the next shot. If consume is true, the next call returns the following muzzle. If it is false, the next call returns the
    // same one.
    virtual Engine::Transform* GetShootOrigin(bool consume) = 0;
    virtual Engine::Transform* ShootOriginAt(int index) = 0;
};
class IProjectileSpawningWeapon {
public:
    virtual ~IProjectileSpawningWeapon() = default;
    virtual Engine::Signal<AProjectile&>& ProjectileSpawnedSignal() = 0;
};
// A weapon that the player can aim with a finger.
class IWeaponWithManualAim {
public:
    virtual ~IWeaponWithManualAim() = default;
    virtual Engine::Transform* RotationObject() = 0;
    virtual IUnit* Target() = 0;
    virtual Engine::Transform* ShootOrigin() = 0;
    virtual void ClearTarget() = 0;
    virtual bool IsReadyToShowAimPreview() = 0;
};

}  // namespace Entities::Level
