#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

namespace Entities::Level {

// Creates an area that moves with the enemy. Inside an on-death module, the area is left where the enemy died.
class CreateAreaEffectBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<CreateAreaEffectBehaviourModule>& type);
    std::string_view Id() const override { return "CreateAreaEffect"; }
    void CreateInstances(Instances& into) override;

    AreaEffectWithConfig AreaEffect;         // the area
    bool SameEffectForbiddenOnSelf = false;  // if true, the enemy is immune to the effect of its own area
};

class CreateAreaEffectBehaviourModuleInstance final : public UnitBehaviourOf<CreateAreaEffectBehaviourModule> {
public:
    Engine::Task<> Behaviour() override;
    void Terminate() override;

protected:
    void OnBehaviourEnabled() override;

private:
    AAreaEffect* SpawnAreaEffect();
    void HandleEffectTerminated();
    Engine::Ref<AAreaEffect> _areaEffect;
};

// Enables modules when the enemy dies.
class OnDeathBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<OnDeathBehaviourModule>& type);
    std::string_view Id() const override { return "OnDeath"; }
    void CreateInstances(Instances& into) override;
    void CollectSpawns(std::vector<Offspring>& into) const override;
    void ForEachSwitched(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const override { ForEach(Behaviours, act); }

    BehaviourModules Behaviours;  // modules that are enabled when the enemy dies
};

class OnDeathBehaviourModuleInstance final : public UnitBehaviourOf<OnDeathBehaviourModule> {
public:
    explicit OnDeathBehaviourModuleInstance(std::vector<std::shared_ptr<AUnitBehaviourModuleInstance>> behaviours)
        : _behaviours(std::move(behaviours)) {}
    void OnUnitDied() override;

private:
    std::vector<std::shared_ptr<AUnitBehaviourModuleInstance>> _behaviours;
};

// Plays an animation of the template when it is enabled.
class PlayAnimationBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<PlayAnimationBehaviourModule>& type);
    std::string_view Id() const override { return "PlayAnimation"; }
    void CreateInstances(Instances& into) override;
    std::string AnimationKey;  // name of the animation
};

// Kills the enemy after some seconds.
class SelfDestructBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SelfDestructBehaviourModule>& type);
    std::string_view Id() const override { return "SelfDestruct"; }
    void CreateInstances(Instances& into) override;
    float DelaySeconds = 10;  // seconds until the unit dies
};

// Spawns other enemies around this one, once or repeatedly.
class SpawnUnitBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SpawnUnitBehaviourModule>& type);
    std::string_view Id() const override { return "SpawnUnit"; }
    void CreateInstances(Instances& into) override;
    void CollectSpawns(std::vector<Offspring>& into) const override { into.push_back({UnitDefinition.Get(), UnitsToSpawn, Loop ? Cooldown : 0}); }

    Engine::Ref<EnemyDefinition> UnitDefinition;  // enemy that is spawned
    int UnitsToSpawn = 1;                         // number of enemies
    float DelayBetweenSpawns = 0;                 // seconds between two enemies of one group
    float SpawnRadius = 1;                        // distance between this enemy and the places of the new enemies, in world units
    float SpawnAngleCenter = 0;                   // direction in degrees: 0 is ahead, 90 to the right
    float SpawnAngleSpread = 180;                 // greatest random deviation from this direction in degrees
    bool Loop = false;                            // if true, spawns groups again and again; if false, spawns one group
    float InitialCooldown = 0;                    // seconds before the first group of a loop
    float Cooldown = 2;                           // seconds between two groups of a loop
    bool TweenSpawnPosition = true;               // if true, the new enemies appear at the position of this enemy and move to their places
    float SpawnPositionTweenDuration = 0.5f;      // seconds of this movement
};

class SpawnUnitBehaviourModuleInstance final : public UnitBehaviourOf<SpawnUnitBehaviourModule> {
public:
    // For a loop, the saved value is the number of seconds until the next group, or -1 if the module is disabled.
    void AddProgress(std::vector<float>& values) const override;
    void ContinueFrom(std::span<const float>& values) override;

protected:
    void OnBehaviourEnabled() override;

private:
    Engine::Task<> SpawnTask(std::stop_token token);
    Engine::Task<> SpawnBatch();
    float _nextGroupTime = 0;             // in ActiveTime of the enemy
    std::optional<float> _restoredPause;  // seconds until the first group in an interrupted night
};

// Protects the enemy from weapons, or from everything.
class TargetabilityBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<TargetabilityBehaviourModule>& type);
    std::string_view Id() const override { return "Targetability"; }
    void CreateInstances(Instances& into) override;
    TargetabilityState Targetability = TargetabilityState::Untargetable;  // whether towers can target the unit
    float Delay = 0;                                                      // seconds between the start of the module and this change
};

class TargetabilityBehaviourModuleInstance final : public UnitBehaviourOf<TargetabilityBehaviourModule> {
public:
    Engine::Task<> Behaviour() override;
    void Terminate() override { Controller().SetTargetability(TargetabilityState::Targetable); }

protected:
    void OnBehaviourEnabled() override;
    void OnBehaviourDisabled() override { Controller().SetTargetability(TargetabilityState::Targetable); }

private:
    void TryApply();
    float _enableTime = 0;
    bool _applied = false;
};

// Attacks with a weapon on the template as soon as the hero is in its range.
class WeaponBehaviourModule : public AUnitBehaviourModule, public Orvo::Attributes::IAttributeSetHolder {
public:
    static void Describe(Engine::TypeBuilder<WeaponBehaviourModule>& type);
    std::string_view Id() const override { return "WeaponBehaviour"; }
    const std::string& DataId() const override { return _dataId; }
    void CreateInstances(Instances& into) override;
    float WeaponDps() const override;

    Level::WeaponConfig* WeaponConfig() const { return _weaponConfig.get(); }
    const Orvo::Attributes::AttributeSet& AttributeSet() const { return _attributeSet; }
    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    using IAttributeSetHolder::TryGetAttributeValue;
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& definition, std::optional<int> level = {}) const override {
        return _attributeSet.TryGetAttributeValue(definition, level.value_or(1));
    }

private:
    std::string _dataId;                                 // ID of the weapon on the template; only needed if the template has several weapons
    std::shared_ptr<Level::WeaponConfig> _weaponConfig;  // settings of the weapon
    Orvo::Attributes::AttributeSet _attributeSet;        // stats of the weapon; override those of the enemy
};

// The weapon on the template of an enemy.
class WeaponBehaviourControllerData : public AUnitControllerModuleData {
public:
    static void Describe(Engine::TypeBuilder<WeaponBehaviourControllerData>& type);
    const std::type_info& BehaviourType() const override { return typeid(WeaponBehaviourModule); }
    AAttachmentController* WeaponController() const { return _weaponController.Get(); }

private:
    Engine::Ref<AAttachmentController> _weaponController;
};

class WeaponBehaviourModuleInstance final : public UnitBehaviourOf<WeaponBehaviourModule, WeaponBehaviourControllerData> {
public:
    void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) override;
    Engine::Task<> Behaviour() override;
    void Terminate() override;

    AAttachmentController* WeaponController() const { return _weapon.Get(); }
    IWeaponAttachmentWithRange* WeaponWithRange() const { return Engine::As<IWeaponAttachmentWithRange>(WeaponController()); }

protected:
    void OnBehaviourEnabled() override;
    void OnBehaviourDisabled() override;

private:
    void PlayAnimation(const std::string& key);
    void PlayAnimationWithCallback(const std::string& key, const Engine::Action<>& callback);
    bool IsStoppedForAttack() const;
    bool IsFarAway() const;
    bool MayFire() const;

    Engine::Ref<AAttachmentController> _weapon;                  // copied from the template's data, to read less memory
    Orvo::Modifiers::FloatModifiableVariable* _range = nullptr;  // range of the weapon, or null
};

}  // namespace Entities::Level
