#pragma once

#include "game/level/fight/hit_modifiers/HitModifierOf.h"

// Hit modifiers for projectiles. They can keep a projectile from ending with its hit.
namespace Entities::Level {

class AProjectile;

// Lets a projectile fly through enemies.
class PierceHitModifier : public WithStats<HitModifierOf<PierceHitModifier>,
                                           Stat<IProjectileMaxPiercesVariableOwner>> {  // negative pierces all
public:
    static void Describe(Engine::TypeBuilder<PierceHitModifier>& type);
    bool operator==(const AHitModifier& other) const override { return this == &other; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
};

// Redirects a projectile to another enemy after a hit.
class RedirectHitModifier : public HitModifierOf<RedirectHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<RedirectHitModifier>& type);
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    int _redirectCount = 1;    // times that one projectile can be redirected
    float _redirectRange = 5;  // greatest distance to the next enemy
    bool _canRehit = false;    // may choose enemies again that the projectile has already hit
};

// Reflects a projectile from walls on the reflection layers.
class ReflectionHitModifier
    : public WithStats<HitModifierOf<ReflectionHitModifier>, Stat<IReflectionCountVariableOwner, 1>> {  // negative has no limit
public:
    static void Describe(Engine::TypeBuilder<ReflectionHitModifier>& type);
    ReflectionHitModifier() { _reactsToColliders = true; }
    bool ThrowsBackOffWalls() const override { return ReflectionCount() != 0; }

protected:
    void ModifyHitCore(IDamageable&, const AttackInfo&) override {}
    void ModifyHitCore(Engine::Collider& collider, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    bool _enableReflectionForSecondaryProjectiles = false;  // also reflects all projectiles of a shot but the first
};

// Splits a projectile into several weaker ones when it hits.
class SplitHitModifier
    : public WithStats<HitModifierOf<SplitHitModifier>, Stat<ISplitSpawnProjectileCountVariableOwner>, Stat<IMaxSplitActivationsVariableOwner>,
                       Stat<ISplitDamageKeptPctVariableOwner>> {  // fraction of the damage that is kept with each split
public:
    static constexpr float SAME_TARGET_IGNORE_DUR = 0.5f;
    static void Describe(Engine::TypeBuilder<SplitHitModifier>& type);

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    float GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const;

    std::vector<float> _concurrentProjectileArcAngles;  // degrees between the new projectiles: for two, for three, and so on
    bool _skipCenterProjectile = false;                 // creates no projectile that flies straight on
    bool _retargetProjectiles = false;                  // each new projectile flies towards the nearest free enemy
    Engine::Ref<AProjectile> _projectileOverride;       // template of the new projectiles; if missing, that of the weapon
};

}  // namespace Entities::Level
