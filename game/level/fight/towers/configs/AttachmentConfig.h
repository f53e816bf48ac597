#pragma once

#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// The settings of a weapon, or of a tower that heals, shields or earns coins. All towers of one kind, tier and level share one object, so it
// must not change while they exist.
class AttachmentConfig : public Engine::Tracked, public IAttributeApplier {
public:
    float Cooldown() const { return _cooldown; }
    // Limits a cooldown with bonuses to at least a fifth of its base value. Otherwise some combinations of cards would let a tower act in every frame.
    static float LimitCooldown(float base, float withBonuses) { return std::max(base / 5, withBonuses); }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    // Sets each attribute in fields to its value at this level, multiplied by the first entry for this attribute in multipliers.
    AttachmentConfig& ApplyAttributes(const AttributeFields& fields, int level, const AttributeMultipliers& multipliers = {});
    // Applies each group of attributes to the hit modifiers and areas that refer to the group's ID.
    virtual void ApplyAttributeScopes(const AttributeScopes& scopes, int level) {}
    // Replaces the settings of carried areas by copies. Must be called after this object was copied, because the copy still shares these settings
    // with the original.
    virtual void CopyAreas() {}

private:
    float _cooldown = 1;
};

// The settings of anything that deals damage.
class WeaponConfig : public AttachmentConfig {
public:
    static void Describe(Engine::TypeBuilder<WeaponConfig>& type);

    float Damage() const { return _damage; }
    float DamageVariabilityPct() const { return _damageVariabilityPct; }
    float CriticalChance() const { return _criticalChance; }
    float CriticalDamageMultiplier() const { return _criticalDamageMultiplier > 0 ? _criticalDamageMultiplier : 1; }
    const HitModifiers& BaseHitModifiers() const { return _baseHitModifiers; }
    // Returns the hit modifiers for the next weapon that is initialized with these settings. They must be set before attributes are applied, because
    // attributes also change the modifiers.
    const HitModifiers& RuntimeHitModifiers() const { return _runtimeHitModifiers; }
    void SetRuntimeHitModifiers(HitModifiers modifiers) { _runtimeHitModifiers = std::move(modifiers); }

    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level) override;
    // Estimates the damage per second from the attributes in fields. If a needed attribute is missing, logs an error and returns 0.
    virtual float GetWeaponDps(const AttributeFields& fields, int level) const;

protected:
    // Returns the values of the needed attributes. If one is missing, logs an error and returns nullopt.
    static std::optional<std::vector<float>> FindForDps(const AttributeFields& fields, int level,
                                                        std::initializer_list<const AttributeDefinition*> needed, std::string_view names);

private:
    float _damage = 1;
    float _criticalChance = 0;
    float _criticalDamageMultiplier = 1;
    float _damageVariabilityPct = 10;  // random spread of the damage in percent: 10 deals 90% to 110%
    HitModifiers _baseHitModifiers;    // further effects of a hit, such as burning or splash damage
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
    // Returns a template for the object that chooses targets. Each weapon uses a copy of it.
    virtual const std::shared_ptr<ITargetResolver>& TargetResolver() const = 0;
};

// Changes a setting of one weapon while a special rule is active, for example the rule of a card. If several overrides of one type are active, the
// newest counts.
class AAttachmentConfigOverride : public Engine::Tracked {};
using AttachmentConfigOverrides = std::vector<std::shared_ptr<AAttachmentConfigOverride>>;

// Changes the damage type of a tower's weapon.
class AttachmentConfigDamageTypeOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigDamageTypeOverride>& type);
    Engine::Ref<DamageTypeDefinition> DamageType;  // replaces the damage type of the tower
};

// Adds hit modifiers to a weapon. If several are active, all of them count, the oldest first.
class AttachmentConfigAddHitModifiersOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigAddHitModifiersOverride>& type);
    Level::HitModifiers HitModifiers;             // further effects of a hit
    Orvo::Attributes::AttributeSet AttributeSet;  // stats of these hit modifiers
    Level::AttributeScopes AttributeScopes;       // named groups of stats; they apply to those hit modifiers that refer to the group's ID
};

}  // namespace Entities::Level
