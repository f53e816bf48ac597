#pragma once

#include "game/level/fight/hit_modifiers/HitModifierOf.h"
#include "game/level/fight/units/effects/EffectsController.h"

// Effects that a hit leaves on units.
namespace Entities::Level {

// Knows which effect it puts on a unit, so that a better one of the same kind replaces it.
class IEffectHitModifier {
public:
    virtual ~IEffectHitModifier() = default;
    virtual AEffectTypeDefinition* Effect() const = 0;
};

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

    EffectWithConfig _effect;
    std::vector<EffectWithConfig> _effects;
    bool _applyMultipleEffects = false;
    bool _useSplashRadius = false;
};

// Only once one tower has hit the same enemy several times within a moment.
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
    float _hitDuration = 0.1f;
    int _hitCount = 2;
};

}  // namespace Entities::Level
