#pragma once

#include "game/level/fight/hit_modifiers/HitModifierOf.h"
#include "game/level/fight/units/effects/EffectsController.h"

// Hit modifiers that apply status effects.
namespace Entities::Level {

// A hit modifier with an effect. A modifier with the same effect replaces it when it is added by an upgrade.
class IEffectHitModifier {
public:
    virtual ~IEffectHitModifier() = default;
    virtual AEffectTypeDefinition* Effect() const = 0;
};

// Applies effects to the target, or to all enemies around it.
class ApplyEffectHitModifier : public WithStats<AHitModifier, Stat<ISplashRadiusVariableOwner, 3>, Stat<ISplashRadiusMultiplierVariableOwner, 1>>,
                               public IEffectHitModifier,
                               public IHitModifierWithMultipleModifierReceivers {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectHitModifier>& type);
    AEffectTypeDefinition* Effect() const override { return _effect.Effect(); }
    std::vector<Orvo::Modifiers::IModifierReceiverFilter*> GetAdditionalModifierReceivers() override;
    bool IsConflictingWith(const AHitModifier& other) const override;
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    std::shared_ptr<AHitModifier> CreateCopy() const override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    std::span<const EffectWithConfig> Effects() const;

    EffectWithConfig _effect;                // used if applyMultipleEffects is false
    std::vector<EffectWithConfig> _effects;  // used if applyMultipleEffects is true
    bool _applyMultipleEffects = false;
    bool _useSplashRadius = false;  // also applies them to all enemies within splashRadius
};

// Applies an effect if the same tower hits an enemy several times within a short time.
class ApplyEffectOnMultiHIt : public HitModifierOf<ApplyEffectOnMultiHIt>, public IEffectHitModifier {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectOnMultiHIt>& type);
    AEffectTypeDefinition* Effect() const override { return _effect.Effect(); }
    bool IsConflictingWith(const AHitModifier& other) const override;
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    EffectWithConfig _effect;
    float _hitDuration = 0.1f;  // seconds for which a hit counts
    int _hitCount = 2;          // hits that are needed
};

}  // namespace Entities::Level
