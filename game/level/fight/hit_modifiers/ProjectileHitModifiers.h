#pragma once

#include "game/level/fight/hit_modifiers/HitModifierOf.h"

// What becomes of a projectile that hits. Those that keep it flying say so before it is ended.
namespace Entities::Level {

class AProjectile;

class PierceHitModifier : public WithStats<HitModifierOf<PierceHitModifier>,
                                           Stat<IProjectileMaxPiercesVariableOwner>> {  // without a limit below 0
public:
    static void Describe(Engine::TypeBuilder<PierceHitModifier>& type);
    bool operator==(const AHitModifier& other) const override { return this == &other; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
};

class RedirectHitModifier : public HitModifierOf<RedirectHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<RedirectHitModifier>& type);
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    int _redirectCount = 1;
    float _redirectRange = 5;
    bool _canRehit = false;
};

// Throws a projectile back off walls that are made for it.
class ReflectionHitModifier : public WithStats<HitModifierOf<ReflectionHitModifier>,
                                               Stat<IReflectionCountVariableOwner, 1>> {  // without a limit below 0
public:
    static void Describe(Engine::TypeBuilder<ReflectionHitModifier>& type);
    ReflectionHitModifier() { _reactsToColliders = true; }
    bool ThrowsBackOffWalls() const override { return ReflectionCount() != 0; }

protected:
    void ModifyHitCore(IDamageable&, const AttackInfo&) override {}
    void ModifyHitCore(Engine::Collider& collider, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    bool _enableReflectionForSecondaryProjectiles = false;
};

// Bursts a projectile into several weaker ones.
class SplitHitModifier : public WithStats<HitModifierOf<SplitHitModifier>,
                                          Stat<ISplitSpawnProjectileCountVariableOwner>,
                                          Stat<IMaxSplitActivationsVariableOwner>,
                                          Stat<ISplitDamageKeptPctVariableOwner>> {  // of the damage, with each further split
public:
    static constexpr float SAME_TARGET_IGNORE_DUR = 0.5f;
    static void Describe(Engine::TypeBuilder<SplitHitModifier>& type);

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    float GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const;

    std::vector<float> _concurrentProjectileArcAngles;                // for two, for three...
    bool _skipCenterProjectile = false;
    bool _retargetProjectiles = false;
    Engine::Ref<AProjectile> _projectileOverride;
};

}  // namespace Entities::Level
