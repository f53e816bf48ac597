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

    std::string GroupingID;   // only compared to find equal settings
    AttackInfo Attack;        // damage of each hit
    float ApplyInterval = 1;  // seconds between two hits

private:
    Orvo::Modifiers::FloatModifiableVariable& CurrentDuration() const;
    mutable Orvo::Modifiers::FloatModifiableVariable _dotDuration;  // its base value follows the duration of the expiration
};

struct DamageOverTimeEntry : EffectEntry<DamageOverTimeEffectConfig> {
    explicit DamageOverTimeEntry(std::shared_ptr<DamageOverTimeEffectConfig> config)
        : EffectEntry(std::move(config)), Expiration(Config->GetExpirationCopy()) {}
    bool IsExpired() const { return Expiration && Expiration->IsExpired(CurrentTime); }
    // Prolongs this application if the other one would end later. Returns false if one of them doesn't end by a duration.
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

    bool SetDamageFromHit = false;    // takes the damage from the hit that applies the effect
    float DamageFromHitModifier = 0;  // fraction of that damage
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
    Orvo::ValueScalingType ValueScaling = Orvo::ValueScalingType::Multiplier;  // has no effect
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
    bool UseAbsoluteHealth = false;                          // uses absoluteHealthRegenPerSecond in place of the percentage
    float AbsoluteHealthRegenPerSecond = 0;                  // health points
    float ApplyInterval = 1;                                 // seconds between two healings
    std::string ApplyIntervalLocID = "COOLDOWN";             // parameter of the description for applyInterval
    std::string HealPerSecondLocID = "HEAL_PER_SECOND";      // parameter of the description for the healing per second
    std::string HealPerIntervalLocID = "HEAL_PER_INTERVAL";  // parameter of the description for the healing per interval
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

    float SpeedModifier = 1;                                                   // factor of the speed; 0.5 is half as fast
    Orvo::ValueScalingType ValueScaling = Orvo::ValueScalingType::Multiplier;  // only counts if easeMode is set
    // If this isn't None, valueScaling is used. The speed doesn't change over time in any case.
    Orvo::Tweening::EaseType EaseMode = Orvo::Tweening::EaseType::None;
    Engine::Ease Ease = Engine::Ease::InOutQuad;                                // has no effect
    Engine::AnimationCurve Curve = Engine::AnimationCurve::Linear(0, 1, 1, 1);  // has no effect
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

// Replaces an effect type in data that this version of the game doesn't know. It does nothing.
class InvalidatedEffectTypeDefinition : public AEffectTypeDefinition {
public:
    std::unique_ptr<AEffectInstance> CreateEffectInstance() override { return nullptr; }
    std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const override { return nullptr; }
};
class EffectTypeDefinitions
    : public Orvo::Saving::DefinitionsTranslator<AEffectTypeDefinition, EffectTypeDefinitions, InvalidatedEffectTypeDefinition> {};

}  // namespace Entities::Level
