#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/core/presentation/tweens/EaseBundle.h"
#include "game/level/fight/units/effects/AEffect.h"

namespace Entities::Level {

// Binds a kind of effect to its settings and to what it does on a unit.
template <class TSelf, class TConfig, class TInstance>
class EffectTypeOf : public AEffectTypeDefinition {
public:
    std::unique_ptr<AEffectInstance> CreateEffectInstance() override { return std::make_unique<TInstance>(static_cast<TSelf&>(*this)); }
    std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const override { return std::make_shared<TConfig>(); }
};

// Settings of the kinds that end by an expiration.
template <class Self>
class ExpiringEffectConfig : public AEffectConfig {
public:
    explicit ExpiringEffectConfig(EffectExpiration expiration = std::make_shared<DurationEffectExpiration>()) : _expiration(std::move(expiration)) {}

    const EffectExpiration& Expiration() const override { return _expiration; }
    std::shared_ptr<AEffectConfig> GetCopy() const override { return CopyWith(_expiration ? _expiration->GetCopy() : nullptr); }
    std::shared_ptr<AEffectConfig> GetCopyWithExpiration(EffectExpiration expiration) const override { return CopyWith(std::move(expiration)); }

protected:
    bool HasEqualExpiration(const ExpiringEffectConfig& other) const {
        return _expiration && other._expiration ? *_expiration == *other._expiration : _expiration == other._expiration;
    }
    void SetDuration(const AttributeValue& value) {
        auto* duration = Engine::As<DurationEffectExpiration>(_expiration.get());
        if (duration) Take(value, duration->Duration);
    }

    EffectExpiration _expiration;

private:
    std::shared_ptr<AEffectConfig> CopyWith(EffectExpiration expiration) const {
        auto copy = std::make_shared<Self>(static_cast<const Self&>(*this));
        copy->_expiration = std::move(expiration);
        return copy;
    }
};

// Scales the damage of hits that the unit takes or deals.
class DamageModifierEffectConfig : public ExpiringEffectConfig<DamageModifierEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<DamageModifierEffectConfig>& type);
    using ExpiringEffectConfig::ExpiringEffectConfig;
    bool operator==(const AEffectConfig& other) const override;
};

class DamageModifierEffectInstance;
class DamageModifierEffectTypeDefinition
    : public EffectTypeOf<DamageModifierEffectTypeDefinition, DamageModifierEffectConfig, DamageModifierEffectInstance> {
public:
    static void Describe(Engine::TypeBuilder<DamageModifierEffectTypeDefinition>& type);
    float DamageMultiplier = 0.5f;
    EffectAttackProcessorType AttackProcessorType = EffectAttackProcessorType::Incoming;
};

// However many applications there are, it counts once.
class DamageModifierEffectInstance : public EffectInstanceOf<DamageModifierEffectTypeDefinition, DamageModifierEffectConfig>, public Engine::Tracked {
public:
    explicit DamageModifierEffectInstance(DamageModifierEffectTypeDefinition& definition);
    const AttackProcessor* Processor(EffectAttackProcessorType side) const override {
        return side == EffectDefinition().AttackProcessorType ? &_processor : nullptr;
    }

private:
    void ProcessAttack(AttackProcessingData& data) const;
    AttackProcessor _processor;
};

// Hits the unit again and again: a burn, a poison.
class DamageOverTimeEffectConfig : public ExpiringEffectConfig<DamageOverTimeEffectConfig>, public IDotDurationVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<DamageOverTimeEffectConfig>& type);
    using ExpiringEffectConfig::ExpiringEffectConfig;
    bool operator==(const AEffectConfig& other) const override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    // The configured duration with all bonuses.
    Orvo::Modifiers::FloatModifiableVariable& DotDuration() override { return CurrentDuration(); }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&DotDuration()}; }
    EffectExpiration GetExpirationCopy() const;
    std::shared_ptr<AEffectConfig> GetCopy() const override;

    std::string GroupingID;
    AttackInfo Attack;
    float ApplyInterval = 1;

private:
    Orvo::Modifiers::FloatModifiableVariable& CurrentDuration() const;
    mutable Orvo::Modifiers::FloatModifiableVariable _dotDuration;  // follows the configured one
};

struct DamageOverTimeEntry : EffectEntry<DamageOverTimeEffectConfig> {
    explicit DamageOverTimeEntry(std::shared_ptr<DamageOverTimeEffectConfig> config)
        : EffectEntry(std::move(config)), Expiration(Config->GetExpirationCopy()) {}
    bool IsExpired() const { return Expiration && Expiration->IsExpired(CurrentTime); }
    // Lasts as long as the longer of the two from now on. False unless both end by a duration.
    bool TryStackWith(const DamageOverTimeEntry& other);

    EffectExpiration Expiration;
    float LastApplyTime = 0;
};

class DamageOverTimeEffectInstance;
class DamageOverTimeEffectTypeDefinition
    : public EffectTypeOf<DamageOverTimeEffectTypeDefinition, DamageOverTimeEffectConfig, DamageOverTimeEffectInstance> {
public:
    static void Describe(Engine::TypeBuilder<DamageOverTimeEffectTypeDefinition>& type);
    void ProcessEffectData(AEffectConfig& config, const AttackInfo& attack) const override;

    bool SetDamageFromHit = false;  // from the hit that applies it
    float DamageFromHitModifier = 0;
};

class DamageOverTimeEffectInstance : public EffectInstanceOf<DamageOverTimeEffectTypeDefinition, DamageOverTimeEffectConfig, DamageOverTimeEntry> {
public:
    using EffectInstanceOf::EffectInstanceOf;
    void TickEffect(float deltaTime, EffectsController& effects) override;

protected:
    void Add(DamageOverTimeEntry entry, EffectsController& effects) override;
};

// Multiplies all damage that the unit takes.
class DamageTakenEffectConfig : public ExpiringEffectConfig<DamageTakenEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<DamageTakenEffectConfig>& type);
    DamageTakenEffectConfig() = default;
    DamageTakenEffectConfig(EffectExpiration expiration, float modifier)
        : ExpiringEffectConfig(std::move(expiration)), DamageTakenModifier(modifier) {}
    bool operator==(const AEffectConfig& other) const override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    float DamageTakenModifier = 1;
    Orvo::ValueScalingType ValueScaling = Orvo::ValueScalingType::Multiplier;
};

class DamageTakenEffectInstance;
class DamageTakenEffectTypeDefinition : public EffectTypeOf<DamageTakenEffectTypeDefinition, DamageTakenEffectConfig, DamageTakenEffectInstance> {};

class DamageTakenEffectInstance : public EffectInstanceOf<DamageTakenEffectTypeDefinition, DamageTakenEffectConfig> {
public:
    using EffectInstanceOf::EffectInstanceOf;
    void Terminate(EffectsController& effects) override;

protected:
    void Add(EffectEntry<DamageTakenEffectConfig> entry, EffectsController& effects) override;
};

// The unit does nothing at all.
class FreezeEffectConfig : public WithStats<AEffectConfig, Stat<IFreezeDurationVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<FreezeEffectConfig>& type);
    explicit FreezeEffectConfig(float duration = 1) { FreezeDuration() = duration; }
    const EffectExpiration& Expiration() const override;  // none: it ends by its own duration
    std::shared_ptr<AEffectConfig> GetCopy() const override { return std::make_shared<FreezeEffectConfig>(FreezeDuration().CurrentValue()); }
    std::shared_ptr<AEffectConfig> GetCopyWithExpiration(EffectExpiration) const override { return GetCopy(); }
    bool operator==(const AEffectConfig& other) const override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

};

struct FreezeEntry : EffectEntry<FreezeEffectConfig> {
    using EffectEntry::EffectEntry;
    bool IsExpired() const { return CurrentTime >= Config->FreezeDuration(); }
};

class FreezeEffectInstance;
class FreezeEffectTypeDefinition : public EffectTypeOf<FreezeEffectTypeDefinition, FreezeEffectConfig, FreezeEffectInstance> {};

class FreezeEffectInstance : public EffectInstanceOf<FreezeEffectTypeDefinition, FreezeEffectConfig, FreezeEntry> {
public:
    using EffectInstanceOf::EffectInstanceOf;
    void Terminate(EffectsController& effects) override;

protected:
    void Add(FreezeEntry entry, EffectsController& effects) override;

private:
    bool _hasStunned = false;
};

class HealthRegenEffectConfig : public ExpiringEffectConfig<HealthRegenEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<HealthRegenEffectConfig>& type);
    using ExpiringEffectConfig::ExpiringEffectConfig;
    bool operator==(const AEffectConfig& other) const override;
    void PopulateParams(Orvo::Localization::LocalizedString& text) const override;
    float HealPerApplyInterval() const { return (UseAbsoluteHealth ? AbsoluteHealthRegenPerSecond : HealthPercentagePerSecond) * ApplyInterval; }

    float HealthPercentagePerSecond = 2;  // of all its health
    bool UseAbsoluteHealth = false;
    float AbsoluteHealthRegenPerSecond = 0;
    float ApplyInterval = 1;
    std::string ApplyIntervalLocID = "COOLDOWN";
    std::string HealPerSecondLocID = "HEAL_PER_SECOND";
    std::string HealPerIntervalLocID = "HEAL_PER_INTERVAL";
};

struct HealthRegenEntry : EffectEntry<HealthRegenEffectConfig> {
    using EffectEntry::EffectEntry;
    float LastApplyTime = 0;
};

class HealthEffectRegenInstance;
class HealthRegenEffectTypeDefinition : public EffectTypeOf<HealthRegenEffectTypeDefinition, HealthRegenEffectConfig, HealthEffectRegenInstance> {};

class HealthEffectRegenInstance : public EffectInstanceOf<HealthRegenEffectTypeDefinition, HealthRegenEffectConfig, HealthRegenEntry> {
public:
    using EffectInstanceOf::EffectInstanceOf;
    void TickEffect(float deltaTime, EffectsController& effects) override;
};

// Slows the unit or hastens it.
class SpeedEffectConfig : public ExpiringEffectConfig<SpeedEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<SpeedEffectConfig>& type);
    SpeedEffectConfig() = default;
    SpeedEffectConfig(EffectExpiration expiration, float modifier) : ExpiringEffectConfig(std::move(expiration)), SpeedModifier(modifier) {}
    bool operator==(const AEffectConfig& other) const override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    float SpeedModifier = 1;
    Orvo::ValueScalingType ValueScaling = Orvo::ValueScalingType::Multiplier;
    Orvo::Tweening::EaseType EaseMode = Orvo::Tweening::EaseType::None;
    Engine::Ease Ease = Engine::Ease::InOutQuad;
    Engine::AnimationCurve Curve = Engine::AnimationCurve::Linear(0, 1, 1, 1);
};

class SpeedEffectInstance;
class SpeedEffectTypeDefinition : public EffectTypeOf<SpeedEffectTypeDefinition, SpeedEffectConfig, SpeedEffectInstance> {};

class SpeedEffectInstance : public EffectInstanceOf<SpeedEffectTypeDefinition, SpeedEffectConfig> {
public:
    using EffectInstanceOf::EffectInstanceOf;
    void Terminate(EffectsController& effects) override;

protected:
    void Add(EffectEntry<SpeedEffectConfig> entry, EffectsController& effects) override;
};

// Stands in for a type that this version doesn't know.
class InvalidatedEffectTypeDefinition : public AEffectTypeDefinition {
public:
    std::unique_ptr<AEffectInstance> CreateEffectInstance() override { return nullptr; }
    std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const override { return nullptr; }
};
class EffectTypeDefinitions
    : public Orvo::Saving::DefinitionsTranslator<AEffectTypeDefinition, EffectTypeDefinitions, InvalidatedEffectTypeDefinition> {};

}  // namespace Entities::Level
