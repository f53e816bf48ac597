#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/core/presentation/tweens/EaseBundle.h"
#include "game/level/fight/units/effects/AEffect.h"

namespace Entities::Level {

// A type of effect with the classes of its settings and its instances.
template <class TSelf, class TConfig, class TInstance>
class EffectTypeOf : public AEffectTypeDefinition {
public:
    std::unique_ptr<AEffectInstance> CreateEffectInstance() override { return std::make_unique<TInstance>(static_cast<TSelf&>(*this)); }
    std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const override { return std::make_shared<TConfig>(); }
};

// The settings of effects that end by an expiration.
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

    EffectExpiration _expiration;  // when the effect ends

private:
    std::shared_ptr<AEffectConfig> CopyWith(EffectExpiration expiration) const {
        auto copy = std::make_shared<Self>(static_cast<const Self&>(*this));
        copy->_expiration = std::move(expiration);
        return copy;
    }
};

// Multiplies the damage of hits that the unit takes or deals.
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
    float DamageMultiplier = 0.5f;  // factor of the damage
    EffectAttackProcessorType AttackProcessorType =
        EffectAttackProcessorType::Incoming;  // Incoming changes hits that the unit takes, Outgoing those that it deals
};

// Multiplies the damage once, even if there are several applications.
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

// Damages the unit in intervals, such as burning or poison.
class DamageOverTimeEffectConfig : public ExpiringEffectConfig<DamageOverTimeEffectConfig>, public IDotDurationVariableOwner {
public:
    static void Describe(Engine::TypeBuilder<DamageOverTimeEffectConfig>& type);
    using ExpiringEffectConfig::ExpiringEffectConfig;
    bool operator==(const AEffectConfig& other) const override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    // Returns the duration including all bonuses.
    Orvo::Modifiers::FloatModifiableVariable& DotDuration() override { return CurrentDuration(); }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&DotDuration()}; }
    EffectExpiration GetExpirationCopy() const;
    std::shared_ptr<AEffectConfig> GetCopy() const override;

    std::string GroupingID;   // not used by the effect itself, but settings with different IDs count as different
    AttackInfo Attack;        // damage of each hit
    float ApplyInterval = 1;  // seconds between two hits

private:
    Orvo::Modifiers::FloatModifiableVariable& CurrentDuration() const;
    mutable Orvo::Modifiers::FloatModifiableVariable _dotDuration;  // its base value is the duration of the expiration, which may change
};

struct DamageOverTimeEntry : EffectEntry<DamageOverTimeEffectConfig> {
    explicit DamageOverTimeEntry(std::shared_ptr<DamageOverTimeEffectConfig> config)
        : EffectEntry(std::move(config)), Expiration(Config->GetExpirationCopy()) {}
    bool IsExpired() const { return Expiration && Expiration->IsExpired(CurrentTime); }
    // Prolongs this application to the end of other, if other ends later. Returns false if one of the two doesn't end after a fixed duration.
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

    bool SetDamageFromHit = false;    // if true, the damage is calculated from the hit that applies the effect
    float DamageFromHitModifier = 0;  // fraction of the damage of the hit that applies the effect; only used if setDamageFromHit is true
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

    float DamageTakenModifier = 1;                                             // factor of the damage
    Orvo::ValueScalingType ValueScaling = Orvo::ValueScalingType::Multiplier;  // not used: damageTakenModifier is always a factor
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

// Stuns the unit: it doesn't move or attack.
class FreezeEffectConfig : public WithStats<AEffectConfig, Stat<IFreezeDurationVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<FreezeEffectConfig>& type);
    explicit FreezeEffectConfig(float duration = 1) { FreezeDuration() = duration; }
    const EffectExpiration& Expiration() const override;  // always null, because it ends by its own duration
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

// Heals the unit in intervals.
class HealthRegenEffectConfig : public ExpiringEffectConfig<HealthRegenEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<HealthRegenEffectConfig>& type);
    using ExpiringEffectConfig::ExpiringEffectConfig;
    bool operator==(const AEffectConfig& other) const override;
    void PopulateParams(Orvo::Localization::LocalizedString& text) const override;
    float HealPerApplyInterval() const { return (UseAbsoluteHealth ? AbsoluteHealthRegenPerSecond : HealthPercentagePerSecond) * ApplyInterval; }

    float HealthPercentagePerSecond = 2;                     // percent of the maximum health
    bool UseAbsoluteHealth = false;                          // if true, uses absoluteHealthRegenPerSecond; if false, uses healthPercentagePerSecond
    float AbsoluteHealthRegenPerSecond = 0;                  // health points that the unit gets per second
    float ApplyInterval = 1;                                 // seconds between two healings
    std::string ApplyIntervalLocID = "COOLDOWN";             // name of the parameter for applyInterval in the description
    std::string HealPerSecondLocID = "HEAL_PER_SECOND";      // name of the parameter for the healing per second in the description
    std::string HealPerIntervalLocID = "HEAL_PER_INTERVAL";  // name of the parameter for the healing per interval in the description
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

// Changes the speed of the unit.
class SpeedEffectConfig : public ExpiringEffectConfig<SpeedEffectConfig> {
public:
    static void Describe(Engine::TypeBuilder<SpeedEffectConfig>& type);
    SpeedEffectConfig() = default;
    SpeedEffectConfig(EffectExpiration expiration, float modifier) : ExpiringEffectConfig(std::move(expiration)), SpeedModifier(modifier) {}
    bool operator==(const AEffectConfig& other) const override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    float SpeedModifier = 1;  // factor of the speed; 0.5 is half as fast
    // Defines how speedModifier changes the speed; only used if easeMode isn't None.
    Orvo::ValueScalingType ValueScaling = Orvo::ValueScalingType::Multiplier;
    // Only decides whether valueScaling is used: None ignores it. The speed always changes at once.
    Orvo::Tweening::EaseType EaseMode = Orvo::Tweening::EaseType::None;
    Engine::Ease Ease = Engine::Ease::InOutQuad;                                // not used
    Engine::AnimationCurve Curve = Engine::AnimationCurve::Linear(0, 1, 1, 1);  // not used
};

class SpeedEffectInstance;
class SpeedEffectTypeDefinition : public EffectTypeOf<SpeedEffectTypeDefinition, SpeedEffectConfig, SpeedEffectInstance> {};

class SpeedEffectInstance : public EffectInstanceOf<SpeedEffectTypeDefinition, SpeedEffectConfig> {
public:
    using EffectInstanceOf::EffectInstanceOf;
    void TickEffect(float deltaTime, EffectsController& effects) override;
    void Terminate(EffectsController& effects) override;

protected:
    void Add(EffectEntry<SpeedEffectConfig> entry, EffectsController& effects) override;

private:
    void ApplyEase(EffectsController& effects) const;
};

// Replaces an effect type in data that this version of the game doesn't know. It does nothing.
class InvalidatedEffectTypeDefinition : public AEffectTypeDefinition {
public:
    std::unique_ptr<AEffectInstance> CreateEffectInstance() override { return nullptr; }
    std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const override { return nullptr; }
};
class EffectTypeDefinitions
    : public Orvo::Saving::DefinitionsTranslator<AEffectTypeDefinition, EffectTypeDefinitions, InvalidatedEffectTypeDefinition> {};

}  // namespace Entities::Level
