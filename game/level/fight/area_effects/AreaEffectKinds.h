#pragma once

#include "game/level/fight/area_effects/AreaEffectConfigs.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"

namespace Entities::Level {

class LaserBeamController;

// Binds an area to its settings.
template <class TConfig>
class AreaEffectOf : public AAreaEffect {
public:
    bool IsConfigValid(const AAreaEffectConfig& config) const override { return Engine::Is<TConfig>(&config); }

protected:
    const TConfig& Config() const { return static_cast<const TConfig&>(*BaseConfig()); }
};

enum class AreaEffectDamageSource { AttackerDamage = 0, OwnDamage = 1 };

// Hits everybody inside, several times.
class HitAreaConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<HitAreaConfig>& type);
    float GetDamage(float attackerDamage) const {
        return DamageSource == AreaEffectDamageSource::OwnDamage ? Damage : DamageMultiplier * attackerDamage;
    }

    Level::HitModifiers HitModifiers;
    float HitInterval = 1;
    int MaxHits = 0;          // as many as fit into its time
    float FirstHitDelay = 0;  // one interval
    AreaEffectDamageSource DamageSource = AreaEffectDamageSource::AttackerDamage;
    float DamageMultiplier = 0.5f;
    float Damage = 0;

protected:
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
};
class HitAreaEffect : public WithStats<AreaEffectOf<HitAreaConfig>, Stat<IDamageVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<HitAreaEffect>& type);

protected:
    void OnInitialize() override;
    bool Act(float elapsed, float deltaTime) override;
    void OnTerminate() override { _hitModifiers.Clear(); }

private:
    void Hit();

    WeaponHitModifiers _hitModifiers;
    int _hits = 0;
    int _totalHits = 0;
    float _interval = 0;
};

// Draws beams to those inside.
class LaserAreaConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<LaserAreaConfig>& type);
    Engine::Ref<LaserBeamController> LaserBeamPrefab;
    float LaserWidth = 0.1f;
    float HitInterval = 0.5f;
    float DamageMultiplier = 0.5f;
    int MaxTargets = 0;  // all
};
class LaserAreaEffect : public AreaEffectOf<LaserAreaConfig> {
public:
    static void Describe(Engine::TypeBuilder<LaserAreaEffect>& type);

protected:
    void OnInitialize() override;
    bool Act(float elapsed, float deltaTime) override;
    void OnTerminate() override { SetBeamCount(0); }

private:
    void SelectTargets();
    void SetBeamCount(std::size_t count);
    void Hit();

    float _damagePerTick = 0;
    int _ticks = 0;
    std::vector<UnitRef> _targets;
    std::vector<Engine::Ref<LaserBeamController>> _beams;
};

// Pulls enemies in and whirls them about.
class VortexAreaEffectConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<VortexAreaEffectConfig>& type);
    float PullForce = 5;
    float SwirlForce = 2;
    float EyeRadius = 0.2f;
    float EyeForceMultiplier = -0.5f;
};
class VortexAreaEffect : public AreaEffectOf<VortexAreaEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<VortexAreaEffect>& type);

protected:
    bool Act(float elapsed, float deltaTime) override;
};

// Destroys the projectiles of one side.
class ProjectileBlockAreaEffectConfig : public AAreaEffectConfig {
public:
    enum class ProjectileOwnerType { All = 0, Player = 1, Enemy = 2 };
    static void Describe(Engine::TypeBuilder<ProjectileBlockAreaEffectConfig>& type);
    ProjectileOwnerType BlockedProjectileOwner = ProjectileOwnerType::All;
};
class ProjectileBlockAreaEffect : public AreaEffectOf<ProjectileBlockAreaEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<ProjectileBlockAreaEffect>& type);
    void OnTriggerEnter(Engine::Collider& own, Engine::Collider& other) override;
};

// Keeps one effect on everybody inside.
class ABaseAreaEffectConfig : public AAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<ABaseAreaEffectConfig>& type);
    AEffectTypeDefinition* Effect() const override { return _effectDefinition.Get(); }
    virtual std::shared_ptr<AEffectConfig> GetEffectConfig(EffectExpiration expiration) const = 0;

    std::uint32_t AffectedUnitsLayerMask = 0;  // 512 who walks, 1024 who flies, 1536 both; not needed where a tower's shot brings it
    bool RemoveOnExit = true;
    float AfterExitDuration = 0;  // how long it lingers, if it does

private:
    Engine::Ref<AEffectTypeDefinition> _effectDefinition;
};
class ABaseAreaEffect : public AreaEffectOf<ABaseAreaEffectConfig> {
protected:
    void OnInitialize() override;
    void UnitEnteredArea(IUnit& unit) override;
    void UnitExitedArea(IUnit& unit) override;

private:
    struct Token {
        UnitRef unit;
        std::shared_ptr<TokenExpiration::Token> token;
    };
    std::vector<Token> _tokens;
};

class DamageTakenAreaEffectConfig : public ABaseAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<DamageTakenAreaEffectConfig>& type);
    std::shared_ptr<AEffectConfig> GetEffectConfig(EffectExpiration expiration) const override;
    float DamageTakenModifier = 0.8f;
};
class DamageTakenAreaEffect : public ABaseAreaEffect {
public:
    static void Describe(Engine::TypeBuilder<DamageTakenAreaEffect>& type);
    bool IsConfigValid(const AAreaEffectConfig& config) const override { return Engine::Is<DamageTakenAreaEffectConfig>(&config); }
};
class SpeedModifierAreaEffectConfig : public ABaseAreaEffectConfig {
public:
    static void Describe(Engine::TypeBuilder<SpeedModifierAreaEffectConfig>& type);
    std::shared_ptr<AEffectConfig> GetEffectConfig(EffectExpiration expiration) const override;
    float SpeedModifier = 0.5f;
};
class SpeedModifierAreaEffect : public ABaseAreaEffect {
public:
    static void Describe(Engine::TypeBuilder<SpeedModifierAreaEffect>& type);
    bool IsConfigValid(const AAreaEffectConfig& config) const override { return Engine::Is<SpeedModifierAreaEffectConfig>(&config); }
};

}  // namespace Entities::Level
