#pragma once

#include "game/level/fight/area_effects/AreaEffectConfigs.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"

namespace Entities::Level {

class LaserBeamController;

// The base of areas whose settings have the type TConfig.
template <class TConfig>
class AreaEffectOf : public AAreaEffect {
public:
    bool IsConfigValid(const AAreaEffectConfig& config) const override { return Engine::Is<TConfig>(&config); }

protected:
    const TConfig& Config() const { return static_cast<const TConfig&>(*BaseConfig()); }
};

// The damage of each hit: AttackerDamage is a fraction of the damage of the attack that created the area. OwnDamage is a number in the settings.
enum class AreaEffectDamageSource { AttackerDamage = 0, OwnDamage = 1 };

// Damages all units inside in intervals.
class HitAreaConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<HitAreaConfig>& type);
    float GetDamage(float attackerDamage) const {
        return DamageSource == AreaEffectDamageSource::OwnDamage ? Damage : DamageMultiplier * attackerDamage;
    }

    Level::HitModifiers HitModifiers;  // further effects of each hit
    float HitInterval = 1;             // seconds
    int MaxHits = 0;                   // number of hits, even if they take longer than the duration; 0 means as many as fit into the duration
    float FirstHitDelay = 0;           // seconds until the first hit; 0 means one hitInterval
    AreaEffectDamageSource DamageSource = AreaEffectDamageSource::AttackerDamage;
    float DamageMultiplier = 0.5f;  // fraction of the damage of the attack that created the area
    float Damage = 0;               // damage of each hit if damageSource is OwnDamage

protected:
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
};
class HitAreaEffect : public WithStats<AreaEffectOf<HitAreaConfig>, Stat<IDamageVariableOwner>> {
protected:
    void OnInitialize() override;
    bool Act(float elapsed, float deltaTime) override;
    void OnTerminate() override { _hitModifiers.Clear(); }

private:
    void Hit();

    WeaponHitModifiers _hitModifiers;
    int _hitCount = 0;
    int _totalHits = 0;
    float _interval = 0;
};

// Hits units inside with beams from the center.
class LaserAreaConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<LaserAreaConfig>& type);
    Engine::Ref<LaserBeamController> LaserBeamPrefab;  // the template of the beam
    float LaserWidth = 0.1f;                           // in world units
    float HitInterval = 0.5f;                          // seconds
    float DamageMultiplier = 0.5f;                     // fraction of the damage of the attack that created the area
    int MaxTargets = 0;                                // greatest number of units that are hit at the same time, the nearest first; 0 means no limit
};
class LaserAreaEffect : public AreaEffectOf<LaserAreaConfig> {
protected:
    void OnInitialize() override;
    bool Act(float elapsed, float deltaTime) override;
    void OnTerminate() override { SetBeamCount(0); }

private:
    void SelectTargets();
    void SetBeamCount(std::size_t count);
    void Hit();

    float _damagePerTick = 0;
    int _tickCount = 0;
    std::vector<UnitRef> _targets;
    std::vector<Engine::Ref<LaserBeamController>> _beams;
};

// Pulls enemies towards the center and makes them circle around it.
class VortexAreaEffectConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<VortexAreaEffectConfig>& type);
    float PullForce = 5;               // acceleration towards the center, in world units per second squared
    float SwirlForce = 2;              // acceleration around the center, in world units per second squared
    float EyeRadius = 0.2f;            // distance from the center within which the pull is multiplied by eyeForceMultiplier
    float EyeForceMultiplier = -0.5f;  // factor of pullForce near the center; a negative factor pushes enemies away
};
class VortexAreaEffect : public AreaEffectOf<VortexAreaEffectConfig> {
protected:
    bool Act(float elapsed, float deltaTime) override;
};

// Destroys the projectiles of one side or of both.
class ProjectileBlockAreaEffectConfig : public AAreaEffectConfig {
public:
    enum class ProjectileOwnerType { All = 0, Player = 1, Enemy = 2 };
    static void Describe(Engine::TypeBuilder<ProjectileBlockAreaEffectConfig>& type);
    ProjectileOwnerType BlockedProjectileOwner = ProjectileOwnerType::All;  // side whose projectiles are destroyed
};
class ProjectileBlockAreaEffect : public AreaEffectOf<ProjectileBlockAreaEffectConfig> {
public:
    void OnTriggerEnter(Engine::Collider& ownCollider, Engine::Collider& other) override;
};

// Applies one effect to all units while they are inside.
class ABaseAreaEffectConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<ABaseAreaEffectConfig>& type);
    AEffectTypeDefinition* Effect() const override { return _effectDefinition.Get(); }
    virtual std::shared_ptr<AEffectConfig> GetEffectConfig(EffectExpiration expiration) const = 0;

    // Layers of the affected units: 512 for walking, 1024 for flying, 1536 for both. If it is 0 and a shot creates the area, the area affects the
    // layers that the weapon can hit.
    std::uint32_t AffectedUnitsLayerMask = 0;
    bool RemoveOnExit = true;     // if true, the effect on a unit ends when the unit leaves the area
    float AfterExitDuration = 0;  // seconds that the effect continues after a unit has left, if removeOnExit is false

private:
    Engine::Ref<AEffectTypeDefinition> _effectDefinition;  // effect that each unit has while it is inside
};
class ABaseAreaEffect : public AreaEffectOf<ABaseAreaEffectConfig> {
protected:
    void OnInitialize() override;
    void UnitExitedArea(IUnit& unit) override;
};

// Changes the damage that units inside take.
class DamageTakenAreaEffectConfig : public ABaseAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<DamageTakenAreaEffectConfig>& type);
    std::shared_ptr<AEffectConfig> GetEffectConfig(EffectExpiration expiration) const override;
    float DamageTakenModifier = 0.8f;  // factor of the damage that units inside take
};
class DamageTakenAreaEffect : public ABaseAreaEffect {
public:
    bool IsConfigValid(const AAreaEffectConfig& config) const override { return Engine::Is<DamageTakenAreaEffectConfig>(&config); }
};
// Changes the speed of units inside.
class SpeedModifierAreaEffectConfig : public ABaseAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<SpeedModifierAreaEffectConfig>& type);
    std::shared_ptr<AEffectConfig> GetEffectConfig(EffectExpiration expiration) const override;
    float SpeedModifier = 0.5f;  // factor of the speed of units inside
};
class SpeedModifierAreaEffect : public ABaseAreaEffect {
public:
    bool IsConfigValid(const AAreaEffectConfig& config) const override { return Engine::Is<SpeedModifierAreaEffectConfig>(&config); }
};

}  // namespace Entities::Level
