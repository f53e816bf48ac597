#pragma once

#include "game/level/fight/hit_modifiers/HitModifierOf.h"

// What becomes of a projectile that hits. Those that keep it flying say so before it is ended.
namespace Entities::Level {

class AProjectile;

class PierceHitModifier : public HitModifierOf<PierceHitModifier>, public IProjectileMaxPiercesVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<PierceHitModifier>& type);
    Orvo::Modifiers::IntModifiableVariable& MaxPierces() override { return _maxPierces; }
    bool operator==(const AHitModifier& other) const override { return this == &other; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override { into.push_back(&_maxPierces); }

private:
    Orvo::Modifiers::IntModifiableVariable _maxPierces{0};  // without a limit below 0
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
class ReflectionHitModifier : public HitModifierOf<ReflectionHitModifier>, public IReflectionCountVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<ReflectionHitModifier>& type);
    ReflectionHitModifier() { _reactsToColliders = true; }
    Orvo::Modifiers::IntModifiableVariable& ReflectionCount() override { return _reflectionCount; }

protected:
    void ModifyHitCore(IDamageable&, const AttackInfo&) override {}
    void ModifyHitCore(Engine::Collider& collider, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override { into.push_back(&_reflectionCount); }

private:
    Orvo::Modifiers::IntModifiableVariable _reflectionCount{1};  // without a limit below 0
    bool _enableReflectionForSecondaryProjectiles = false;
};

// Bursts a projectile into several weaker ones.
class SplitHitModifier : public HitModifierOf<SplitHitModifier>,
                         public ISplitSpawnProjectileCountVariableOwner,
                         public IMaxSplitActivationsVariableOwner,
                         public ISplitDamageKeptPctVariableOwner {
public:
    static constexpr float SAME_TARGET_IGNORE_DUR = 0.5f;
    static void Describe(Engine::TypeBuilder<SplitHitModifier>& type);
    Orvo::Modifiers::IntModifiableVariable& SplitSpawnProjectileCount() override { return _splitSpawnProjectileCount; }
    Orvo::Modifiers::IntModifiableVariable& MaxSplitActivations() override { return _maxSplitActivations; }
    Orvo::Modifiers::FloatModifiableVariable& SplitDamageKeptPct() override { return _splitDamageKeptPct; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override {
        into.insert(into.end(), {&_splitSpawnProjectileCount, &_maxSplitActivations, &_splitDamageKeptPct});
    }

private:
    float GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const;

    Orvo::Modifiers::IntModifiableVariable _splitSpawnProjectileCount{0};
    Orvo::Modifiers::IntModifiableVariable _maxSplitActivations{0};
    Orvo::Modifiers::FloatModifiableVariable _splitDamageKeptPct{0};  // of the damage, with each further split
    std::vector<float> _concurrentProjectileArcAngles;                // for two, for three...
    bool _skipCenterProjectile = false;
    bool _retargetProjectiles = false;
    Engine::Ref<AProjectile> _projectileOverride;
};

}  // namespace Entities::Level
