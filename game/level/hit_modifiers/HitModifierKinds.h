/*
 * Declares the effects a hit can have, grouped by what they act on: the projectile on its way, the
 * surroundings of the hit, or the unit that was hit. A kind does its work in ModifyHitCore and
 * takes upgrades through ApplyAttributeCore or through its modifiable variables. Such a variable
 * is reachable in two ways, by the accessor of its owner interface and by the list from
 * AppendOwnModifiableVariables, so a new one has to be added to both. Two templates supply copying
 * and the rule for conflicts by type; the kinds that put effects on units bring their own conflict
 * rule.
 */
#pragma once

#include "engine/tasks/Task.h"
#include "game/level/area_effects/AAreaEffect.h"
#include "game/level/hit_modifiers/AHitModifier.h"
#include "game/level/hit_modifiers/TargetModifiers.h"

namespace Engine {
class ParticleSystem;
}

namespace Entities::Level {

// The names alone are enough here, as they are used only as arguments of Ref.
class AProjectile;
class EnemyClassDefinition;

// What most kinds have in common: copies are made by their copy constructor, and one of a kind replaces another.
template <class Self>
class HitModifierOf : public AHitModifier {
public:
    // The type alone decides: two of a kind conflict even if their values or filters differ.
    bool IsConflictingWith(const AHitModifier& other) const override { return Engine::Is<Self>(&other); }

protected:
    // The downcast is valid only if Self is the class that derives from this template, so each
    // kind has to pass its own name. A class derived from such a kind would be copied as the kind
    // alone, without its own fields, unless it overrides this again.
    std::shared_ptr<AHitModifier> CreateCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

// On the way of the projectile. Those that keep it flying say so before it is ended.

class PierceHitModifier : public HitModifierOf<PierceHitModifier>, public IProjectileMaxPiercesVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<PierceHitModifier>& type);
    Orvo::Modifiers::IntModifiableVariable& MaxPierces() override { return _maxPierces; }
    // Equality by identity, so a copy differs from its source even when all values agree.
    bool operator==(const AHitModifier& other) const override { return this == &other; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    // The pointers lead into this very object. They hold only as long as it lives, and a copy has
    // variables of its own that must be asked for separately.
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
    // This kind acts on colliders and not on units, so it sets the base's flag for them on
    // construction. The copy constructor doesn't run this body; a copy takes the flag over with
    // the rest of the base.
    ReflectionHitModifier() { _reactsToColliders = true; }
    Orvo::Modifiers::IntModifiableVariable& ReflectionCount() override { return _reflectionCount; }

protected:
    // A hit on a unit does nothing here. Both overloads are declared, since declaring just one
    // would hide the other from calls made through this class.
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
        // The braces form a list of base class pointers, which lets int and float variables go in
        // with one call.
        into.insert(into.end(), {&_splitSpawnProjectileCount, &_maxSplitActivations, &_splitDamageKeptPct});
    }

private:
    float GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const;

    Orvo::Modifiers::IntModifiableVariable _splitSpawnProjectileCount{0};
    Orvo::Modifiers::IntModifiableVariable _maxSplitActivations{0};
    Orvo::Modifiers::FloatModifiableVariable _splitDamageKeptPct{0};  // of the damage, with each further split
    // In this order the entry for n projectiles has the index n - 2: two use entry 0, three use
    // entry 1. A single projectile has no entry.
    std::vector<float> _concurrentProjectileArcAngles;                // for two, for three...
    bool _skipCenterProjectile = false;
    bool _retargetProjectiles = false;
    Engine::Ref<AProjectile> _projectileOverride;
};

// Around the hit

// Damage for all others within a radius.
class ASplashHitModifier : public AHitModifier,
                           public ISplashRadiusVariableOwner,
                           public ISplashRadiusMultiplierVariableOwner,
                           public ISplashDamageMultiplierVariableOwner,
                           public IDamageVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<ASplashHitModifier>& type);
    Orvo::Modifiers::FloatModifiableVariable& SplashRadius() override { return _splashRadius; }
    Orvo::Modifiers::FloatModifiableVariable& SplashRadiusMultiplier() override { return _splashRadiusMultiplier; }
    Orvo::Modifiers::FloatModifiableVariable& SplashDamageMultiplier() override { return _splashDamageMultiplier; }
    Orvo::Modifiers::FloatModifiableVariable& Damage() override { return _damage; }

protected:
    // Each kind passes its starting damage and multiplier. They count only as a product, so either
    // of them at 0 means no damage until an upgrade raises it.
    ASplashHitModifier(float damage, float multiplier) : _damage(damage), _splashDamageMultiplier(multiplier) {}
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override {
        into.insert(into.end(), {&_splashRadius, &_splashRadiusMultiplier, &_damage, &_splashDamageMultiplier});
    }
    // With the starting values this is 1 * 3 = 3. A multiplier of 1.5 makes it 4.5. It is worked
    // out anew on each call, so a changed variable counts from the next hit on.
    float CurrentRadius() const { return _splashRadiusMultiplier * _splashRadius; }
    float CurrentDamage() const { return _damage * _splashDamageMultiplier; }
    // Works without an object, so a caller can pass a place, radius and damage that were settled
    // earlier or that differ from the current variables.
    static void Splash(const Engine::Vector3& centre, float radius, float damage, const AttackInfo& attack, const IDamageable* except);
    void SplashNow(IDamageable& target, const AttackInfo& attack) const;

private:
    // Private, so that the kinds read radius and damage through CurrentRadius and CurrentDamage
    // and no multiplier is forgotten.
    Orvo::Modifiers::FloatModifiableVariable _splashRadius{3};
    Orvo::Modifiers::FloatModifiableVariable _splashRadiusMultiplier{1};
    Orvo::Modifiers::FloatModifiableVariable _damage;
    Orvo::Modifiers::FloatModifiableVariable _splashDamageMultiplier;

protected:
    Engine::Ref<Engine::ParticleSystem> _splashPrefab;
};

// Repeats the copy and conflict rules of HitModifierOf, because deriving from that as well would
// bring in a second AHitModifier base. The conflict is tested against Self and not against
// ASplashHitModifier, so different splash kinds can stand side by side.
template <class Self>
class SplashHitModifierOf : public ASplashHitModifier {
public:
    bool IsConflictingWith(const AHitModifier& other) const override { return Engine::Is<Self>(&other); }

protected:
    using ASplashHitModifier::ASplashHitModifier;
    std::shared_ptr<AHitModifier> CreateCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

class SplashDamageHitModifier : public SplashHitModifierOf<SplashDamageHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<SplashDamageHitModifier>& type);
    // Starts with 1 * 0.5 = 0.5 damage within a radius of 3.
    SplashDamageHitModifier() : SplashHitModifierOf(1, 0.5f) {}
    // Radius and damage are left out: one with radius 3 and one with radius 5 count as equal if
    // their filters match.
    bool operator==(const AHitModifier& other) const override { return Engine::Is<SplashDamageHitModifier>(&other) && AreFiltersEqual(other); }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override { SplashNow(target, attack); }
};

class NthAttackExplodeHitModifier : public SplashHitModifierOf<NthAttackExplodeHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<NthAttackExplodeHitModifier>& type);
    // The damage starts at 0 * 33 = 0 and stays there until the base damage is raised. A base
    // damage of 2 would then give 66.
    NthAttackExplodeHitModifier() : SplashHitModifierOf(0, 33) {}
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;

private:
    float _projectileNumber = 10;
};

// Marks the place, and explodes there a little later, maybe several times.
class DelayedExplosionHitModifier : public SplashHitModifierOf<DelayedExplosionHitModifier>, public IMaxDelayedExplosionsVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<DelayedExplosionHitModifier>& type);
    // The inherited multiplier starts at 0, so CurrentDamage gives 1 * 0 = 0 at first. The 0.8 in
    // _baseDamageMultiplier is a separate factor that CurrentDamage knows nothing of.
    DelayedExplosionHitModifier() : SplashHitModifierOf(1, 0) {}
    Orvo::Modifiers::IntModifiableVariable& MaxDelayedExplosions() override { return _maxDelayedExplosions; }
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override;

private:
    // Static, with self as a shared pointer, so the coroutine keeps the modifier alive while it
    // waits; a member coroutine would hold no more than a bare this. The attack and the centre are
    // taken by value for the same reason, since references could dangle by the time it resumes.
    // The damage comes in as a plain number, fixed when the call is made.
    static Engine::Task<> Explode(std::shared_ptr<DelayedExplosionHitModifier> self, AttackInfo attack, Engine::Vector3 centre, float damage);

    Orvo::Modifiers::IntModifiableVariable _maxDelayedExplosions{0};
    float _delaySeconds = 2;
    float _baseDamageMultiplier = 0.8f;
    Engine::Ref<Engine::StageObject> _explosionWarningPrefab;
};

// Pushes the enemy.
class KnockBackHitModifier : public HitModifierOf<KnockBackHitModifier>, public IKnockBackForceMultiplierVariableOwner {
public:
    // The numbers are written out, so entries can be reordered without changing a value.
    // Renumbering one changes the meaning of any mode that is kept as a number.
    enum class KnockBackMode {
        None = 0, ProjectileDirection = 1, TargetDirection = 2, RandomDirection = 3, ExplosionAtProjectile = 4, ExplosionAtTarget = 5,
        UpDirection = 6, DownDirection = 7, LeftDirection = 8, RightDirection = 9
    };
    static void Describe(Engine::TypeBuilder<KnockBackHitModifier>& type);
    Orvo::Modifiers::FloatModifiableVariable& KnockBackForceMultiplier() override { return _knockBackForceMultiplier; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override {
        into.push_back(&_knockBackForceMultiplier);
    }

private:
    void Push(IDamageable& target, const AttackInfo& attack) const;
    Engine::Vector3 FindDirection(const IDamageable& target, const AttackInfo& attack) const;

    Orvo::Modifiers::FloatModifiableVariable _knockBackForceMultiplier{1};
    // Copies made by the copy constructor share this object instead of getting one each, so a
    // change to it would show in all of them.
    std::shared_ptr<ATargetModifier> _targetModifier;  // who is pushed; the one that was hit where there is none
    KnockBackMode _mode = KnockBackMode::ExplosionAtProjectile;
    std::vector<Engine::Ref<EnemyClassDefinition>> _knockableEnemies;  // the default rank where there are none
    float _force = 1;
};

// Has no variables or attributes of its own: what it spawns is settled by the configured area
// effect. Comparison is left to the base as well.
class SpawnAreaEffectHitModifier : public HitModifierOf<SpawnAreaEffectHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<SpawnAreaEffectHitModifier>& type);

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;

private:
    AreaEffectWithConfig _areaEffect;
};

// On the unit

// Knows which effect it puts on a unit, so that a better one of the same kind replaces it.
class IEffectHitModifier {
public:
    // Kept apart from AHitModifier, so that kinds without an effect need not answer. Whoever holds
    // an AHitModifier has to cast across to get here.
    virtual ~IEffectHitModifier() = default;
    virtual AEffectTypeDefinition* Effect() const = 0;
};

// Doesn't take its copy and conflict rules from HitModifierOf, since a conflict by type alone
// would let one effect push out a quite different one.
class ApplyEffectHitModifier : public AHitModifier,
                               public IEffectHitModifier,
                               public ISplashRadiusVariableOwner,
                               public ISplashRadiusMultiplierVariableOwner,
                               public IHitModifierWithMultipleModifierReceivers {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectHitModifier>& type);
    // Names the single effect even if several are applied; those in _effects don't show up here.
    AEffectTypeDefinition* Effect() const override { return _effect.Effect(); }
    Orvo::Modifiers::FloatModifiableVariable& SplashRadius() override { return _splashRadius; }
    Orvo::Modifiers::FloatModifiableVariable& SplashRadiusMultiplier() override { return _splashRadiusMultiplier; }
    std::vector<Orvo::Modifiers::IModifierReceiverFilter*> GetAdditionalModifierReceivers() override;
    bool IsConflictingWith(const AHitModifier& other) const override;
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    std::shared_ptr<AHitModifier> CreateCopy() const override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
    void AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) override {
        into.insert(into.end(), {&_splashRadius, &_splashRadiusMultiplier});
    }

private:
    // A view and not a copy: it must not outlive this object or a change to _effects. A span can
    // cover one element as well as a whole vector, so the same loop serves both cases.
    std::span<const EffectWithConfig> Effects() const;

    EffectWithConfig _effect;
    std::vector<EffectWithConfig> _effects;
    bool _applyMultipleEffects = false;
    bool _useSplashRadius = false;
    // The radius starts at 3 * 1 = 3 as in ASplashHitModifier, but this class isn't derived from
    // that one and has no splash damage.
    Orvo::Modifiers::FloatModifiableVariable _splashRadius{3};
    Orvo::Modifiers::FloatModifiableVariable _splashRadiusMultiplier{1};
};

// Only once one tower has hit the same enemy several times within a moment.
class ApplyEffectOnMultiHIt : public HitModifierOf<ApplyEffectOnMultiHIt>, public IEffectHitModifier {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectOnMultiHIt>& type);
    AEffectTypeDefinition* Effect() const override { return _effect.Effect(); }
    // Replaces the rule by type from HitModifierOf; copying still comes from there.
    bool IsConflictingWith(const AHitModifier& other) const override;
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    EffectWithConfig _effect;
    // Together with the count below, the starting values ask for 2 hits within 0.1. The hits seen
    // so far have no field in this class.
    float _hitDuration = 0.1f;
    int _hitCount = 2;
};

}  // namespace Entities::Level
