#pragma once

#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// The settings of one kind of weapon or helper. All towers of one kind, tier and level share such an object, which stays as it is.
class AttachmentConfig : public Engine::Tracked, public IAttributeApplier {
public:
    float Cooldown() const { return _cooldown; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    // Each field's value at the level, times the first multiplier for its attribute.
    AttachmentConfig& ApplyAttributes(const AttributeFields& fields, int level, const AttributeMultipliers& multipliers = {});
    // Also to what it carries, where that belongs to a group of attributes.
    virtual void ApplyAttributeScopes(const AttributeScopes& scopes, int level) {}
    // A copy shares the areas that it carries until it is told to take its own.
    virtual void TakeOwnAreas() {}

private:
    float _cooldown = 1;
};

class WeaponConfig : public AttachmentConfig {
public:
    static void Describe(Engine::TypeBuilder<WeaponConfig>& type);

    float Damage() const { return _damage; }
    float DamageVariabilityPct() const { return _damageVariabilityPct; }
    float CriticalChance() const { return _criticalChance; }
    float CriticalDamageMultiplier() const { return _criticalDamageMultiplier > 0 ? _criticalDamageMultiplier : 1; }
    const HitModifiers& BaseHitModifiers() const { return _baseHitModifiers; }
    // Those in force for whoever is initialised next. The owner sets them before he applies attributes.
    const HitModifiers& RuntimeHitModifiers() const { return _runtimeHitModifiers; }
    void SetRuntimeHitModifiers(HitModifiers modifiers) { _runtimeHitModifiers = std::move(modifiers); }

    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level) override;
    // An estimate from these fields alone. 0, with an error, where one that it needs is missing.
    virtual float GetWeaponDps(const AttributeFields& fields, int level) const;

protected:
    // None, with an error, where one is missing.
    static std::optional<std::vector<float>> FindForDps(const AttributeFields& fields, int level,
                                                        std::initializer_list<const AttributeDefinition*> needed, std::string_view names);

private:
    float _damage = 1;
    float _criticalChance = 0;
    float _criticalDamageMultiplier = 1;
    float _damageVariabilityPct = 10;
    HitModifiers _baseHitModifiers;
    HitModifiers _runtimeHitModifiers;
};

class IWeaponWithRangeConfig {
public:
    virtual ~IWeaponWithRangeConfig() = default;
    virtual float WeaponRelativeRange() const = 0;
    virtual float WeaponRelativeMinimalRange() const = 0;
    virtual Level::WeaponRangeAreaType WeaponRangeAreaType() const = 0;
};

class ITargetingTowerConfig {
public:
    virtual ~ITargetingTowerConfig() = default;
    // A template: each weapon takes a copy.
    virtual const std::shared_ptr<ITargetResolver>& TargetResolver() const = 0;
};

// Changes how one attachment uses its configuration while a rule is in force. The newest of a kind counts.
class AAttachmentConfigOverride : public Engine::Tracked {};
using AttachmentConfigOverrides = std::vector<std::shared_ptr<AAttachmentConfigOverride>>;

class AttachmentConfigDamageTypeOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigDamageTypeOverride>& type);
    Engine::Ref<DamageTypeDefinition> DamageType;
};

// Of these all count, the oldest first.
class AttachmentConfigAddHitModifiersOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigAddHitModifiersOverride>& type);
    Level::HitModifiers HitModifiers;
    Orvo::Attributes::AttributeSet AttributeSet;
    Level::AttributeScopes AttributeScopes;
};

}  // namespace Entities::Level
