#pragma once

#include "engine/tasks/Task.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"

// Hit modifiers that affect an area.
namespace Entities::Level {

class EnemyClassDefinition;

// Damages all other enemies within a radius around the hit.
class ASplashHitModifier : public WithStats<AHitModifier, Stat<ISplashRadiusVariableOwner, 3>, Stat<ISplashRadiusMultiplierVariableOwner, 1>,
                                            Stat<ISplashDamageMultiplierVariableOwner>, Stat<IDamageVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<ASplashHitModifier>& type);

protected:
    ASplashHitModifier(float damage, float multiplier) {
        Damage() = damage;
        SplashDamageMultiplier() = multiplier;
    }
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    float CurrentRadius() const { return SplashRadiusMultiplier() * SplashRadius(); }
    float CurrentDamage() const { return Damage() * SplashDamageMultiplier(); }
    static void Splash(const Engine::Vector3& centre, float radius, float damage, const AttackInfo& attack, const IDamageable* except);
    void SplashNow(IDamageable& target, const AttackInfo& attack) const;

    Engine::Ref<Engine::ParticleSystem> _splashPrefab;  // particles, scaled with the radius
};

template <class Self>
class SplashHitModifierOf : public ASplashHitModifier {
public:
    bool IsConflictingWith(const AHitModifier& other) const override { return Engine::Is<Self>(&other); }

protected:
    using ASplashHitModifier::ASplashHitModifier;
    std::shared_ptr<AHitModifier> CreateCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

// Explodes with every hit.
class SplashDamageHitModifier : public SplashHitModifierOf<SplashDamageHitModifier> {
public:
    SplashDamageHitModifier() : SplashHitModifierOf(1, 0.5f) {}
    bool operator==(const AHitModifier& other) const override { return Engine::Is<SplashDamageHitModifier>(&other) && AreFiltersEqual(other); }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override { SplashNow(target, attack); }
};

// Explodes with every n-th attack of the weapon.
class NthAttackExplodeHitModifier : public SplashHitModifierOf<NthAttackExplodeHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<NthAttackExplodeHitModifier>& type);
    NthAttackExplodeHitModifier() : SplashHitModifierOf(0, 33) {}
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;

private:
    float _projectileNumber = 10;  // number of attacks for one explosion: with 10, every tenth attack explodes
};

// Explodes some seconds after the hit at the same place, once or several times.
class DelayedExplosionHitModifier : public WithStats<SplashHitModifierOf<DelayedExplosionHitModifier>, Stat<IMaxDelayedExplosionsVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<DelayedExplosionHitModifier>& type);
    DelayedExplosionHitModifier() : WithStats(1, 0) {}
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    static Engine::Task<> Explode(std::shared_ptr<DelayedExplosionHitModifier> self, AttackInfo attack, Engine::Vector3 centre, float damage);

    float _delaySeconds = 2;                                   // seconds before each explosion
    float _baseDamageMultiplier = 0.8f;                        // not used: the damage of the explosion doesn't depend on it
    Engine::Ref<Engine::StageObject> _explosionWarningPrefab;  // template of the marker before the explosion
};

// Chooses the units that a hit modifier affects.
class ATargetModifier {
public:
    virtual ~ATargetModifier() = default;
    virtual void GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const = 0;
    virtual bool operator==(const ATargetModifier& other) const = 0;
};

// Chooses the target and all units within a radius around it.
class RangeTargetModifier : public ATargetModifier {
public:
    static void Describe(Engine::TypeBuilder<RangeTargetModifier>& type);
    void GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const override;
    bool operator==(const ATargetModifier& other) const override;

private:
    float _radius = 0;
};

// Pushes enemies away.
class KnockBackHitModifier : public WithStats<HitModifierOf<KnockBackHitModifier>, Stat<IKnockBackForceMultiplierVariableOwner, 1>> {
public:
    enum class KnockBackMode {
        // clang-format off
        None = 0, ProjectileDirection = 1, TargetDirection = 2, RandomDirection = 3, ExplosionAtProjectile = 4, ExplosionAtTarget = 5,
        UpDirection = 6, DownDirection = 7, LeftDirection = 8, RightDirection = 9
        // clang-format on
    };
    static void Describe(Engine::TypeBuilder<KnockBackHitModifier>& type);

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    void Push(IDamageable& target, const AttackInfo& attack) const;
    Engine::Vector3 FindDirection(const IDamageable& target, const AttackInfo& attack) const;

    std::shared_ptr<ATargetModifier> _targetModifier;                  // chooses the enemies that are pushed; if null, only the enemy that was hit
    KnockBackMode _mode = KnockBackMode::ExplosionAtProjectile;        // direction of the push
    std::vector<Engine::Ref<EnemyClassDefinition>> _knockableEnemies;  // ranks that can be pushed; if empty, only the default rank
    float _force = 1;                                                  // impulse of the push
};

// Creates an area where the hit lands.
class SpawnAreaEffectHitModifier : public HitModifierOf<SpawnAreaEffectHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<SpawnAreaEffectHitModifier>& type);

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;

private:
    AreaEffectWithConfig _areaEffect;  // the area that a hit creates
};

}  // namespace Entities::Level
