/*
 * Turns the attributes of a weapon or other attachment into settings for one level.
 * ApplyAttributes computes each value and hands it to the virtual ApplyAttribute, where a weapon
 * passes it to its hit modifiers, then tries its own fields and leaves the rest to the base class.
 * The estimate of damage per second takes a separate path: it reads the attribute fields directly
 * and ignores the stored settings and multipliers.
 */
#include "game/level/fight/towers/configs/AttachmentConfig.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"

namespace Entities::Level {

// Keeps the type of the value. Whole numbers lose their fraction: 5 times 1.5 gives 7, and 3 times
// 0.3 gives 0.
AttributeValue Multiplied(const AttributeValue& value, float multiplier) {
    if (const float* number = std::get_if<float>(&value)) return *number * multiplier;
    return static_cast<int>(static_cast<float>(std::get<int>(value)) * multiplier);
}

// The end of the chain of overrides: an attribute other than the cooldown is ignored here.
void AttachmentConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (GlobalAttributes::Cooldown() != &attribute) return;
    _cooldown = std::visit([](auto number) { return static_cast<float>(number); }, value);
}

// Empty fields and fields without a definition are skipped. Returns this object so that calls can
// be chained.
AttachmentConfig& AttachmentConfig::ApplyAttributes(const AttributeFields& fields, int level, const AttributeMultipliers& multipliers) {
    for (const auto& field : fields) {
        AttributeDefinition* attribute = field ? field->Definition() : nullptr;
        if (!attribute) continue;
        auto multiplier = std::ranges::find(multipliers, attribute, &Orvo::Attributes::AttributeMultiplier::Attribute);
        AttributeValue value = field->GetValue(level);
        ApplyAttribute(*attribute, multiplier == multipliers.end() ? value : Multiplied(value, multiplier->Multiplier()));
    }
    return *this;
}

void WeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    // The modifiers come first and get every attribute, because the returns below end the method
    // as soon as the weapon itself uses one.
    for (const auto& modifier : _runtimeHitModifiers) {
        if (modifier) modifier->ApplyAttribute(attribute, value);
    }
    if (ApplyIfSame(GlobalAttributes::Damage(), attribute, value, _damage)) return;
    if (ApplyIfSame(GlobalAttributes::CriticalChance(), attribute, value, _criticalChance)) return;
    if (ApplyIfSame(GlobalAttributes::CriticalDamageMultiplier(), attribute, value, _criticalDamageMultiplier)) return;
    AttachmentConfig::ApplyAttribute(attribute, value);
}

void WeaponConfig::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    for (const auto& modifier : _runtimeHitModifiers) {
        if (modifier) modifier->ApplyAttributeScopes(scopes, level);
    }
}

// The values come in the order of needed, and callers read them by index. A null attribute counts
// as missing.
std::optional<std::vector<float>> WeaponConfig::FindForDps(const AttributeFields& fields, int level,
                                                           std::initializer_list<const AttributeDefinition*> needed, std::string_view names) {
    std::vector<float> values;
    for (const AttributeDefinition* attribute : needed) {
        auto field =
            std::ranges::find_if(fields, [&](const auto& candidate) { return attribute && candidate && candidate->Definition() == attribute; });
        if (field == fields.end()) {
            Debug::LogError(fmt::format("Weapon definition is missing required attributes: {}", names));
            return std::nullopt;
        }
        values.push_back(std::visit([](auto number) { return static_cast<float>(number); }, (*field)->GetValue(level)));
    }
    return values;
}

float WeaponConfig::GetWeaponDps(const AttributeFields& fields, int level) const {
    auto found = FindForDps(fields, level, {GlobalAttributes::Damage(), GlobalAttributes::Cooldown()}, "Damage or Cooldown");
    if (!found) return 0;
    float damage = (*found)[0], cooldown = (*found)[1];
    // Damage 20 with a cooldown of 0.5 gives 40. Without a positive cooldown, the damage of one
    // hit is returned, which avoids a division by zero.
    return cooldown > 0 ? damage / cooldown : damage;
}

void WeaponConfig::Describe(Engine::TypeBuilder<WeaponConfig>& type) {
    using Self = WeaponConfig;
    type.Base<AttachmentConfig>();
    // At 100 the damage spreads from 0 to twice its value; a larger spread would reach negative
    // damage.
    type.Field<&Self::_damageVariabilityPct>().Between(0, 100);
    type.Field<&Self::_baseHitModifiers>();
    type.Saved("Damage", &Self::_damage);
    type.Saved("CriticalChance", &Self::_criticalChance);
    type.Saved("CriticalDamageMultiplier", &Self::_criticalDamageMultiplier);
    type.Saved("DamageVariabilityPct", &Self::_damageVariabilityPct);
    type.Saved("HitModifiers", &Self::_baseHitModifiers).Replace();
}

void AttachmentConfigDamageTypeOverride::Describe(Engine::TypeBuilder<AttachmentConfigDamageTypeOverride>& type) {
    type.Field<&AttachmentConfigDamageTypeOverride::DamageType>();
}
void AttachmentConfigAddHitModifiersOverride::Describe(Engine::TypeBuilder<AttachmentConfigAddHitModifiersOverride>& type) {
    type.Fields<&AttachmentConfigAddHitModifiersOverride::HitModifiers, &AttachmentConfigAddHitModifiersOverride::AttributeSet,
                &AttachmentConfigAddHitModifiersOverride::AttributeScopes>();
}

}  // namespace Entities::Level
