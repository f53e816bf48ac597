/*
 * Carries out the status effects on units and describes their settings to the type system. An
 * application passes through Add, which stores it as an entry and may change the unit at once.
 * TickEffect then ages the entries and, depending on the effect, deals damage, heals or renews the
 * speed factor. Expired entries are erased without touching the unit, so stat modifiers and stuns
 * stay until Terminate undoes them. Modifiers are set and removed under the UniqueID of the effect
 * type, which all applications of that type share.
 */
#include "game/level/fight/units/effects/EffectKinds.h"

#include "engine/types/Type.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/text/FormatHelper.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/towers/TowerController.h"

namespace Entities::Level {

namespace {

// Compares the exact dynamic types first, so settings of a derived class never equal those of
// their base. The cast in the second operand relies on this check having succeeded.
template <class T>
bool AreSame(const T& first, const AEffectConfig& second, bool (*equal)(const T&, const T&)) {
    return typeid(second) == typeid(T) && equal(first, static_cast<const T&>(second));
}

// Calls act for each interval that has passed since an entry acted last. act may remove or add entries.
template <class Entry>
void ActWhenDue(std::vector<Entry>& entries, auto act) {
    // Works with an index and reads the size again at every step, because act may reallocate or
    // shrink the vector. If act removes the current entry, the loop goes on with the one that
    // moved into its place.
    for (std::size_t i = 0; i < entries.size(); ++i) {
        while (i < entries.size()) {
            Entry& entry = entries[i];
            // This copy of the shared pointer keeps the settings alive while act runs, even if the
            // entry is removed meanwhile.
            auto config = entry.Config;
            // An interval of 0 or less never acts; without this check the loop would not end.
            if (config->ApplyInterval <= 0 || entry.LastApplyTime + config->ApplyInterval > entry.CurrentTime) break;
            // Advances by one interval instead of jumping to the current time, so no time is lost.
            // With an interval of 1 and a time of 2.5, act runs twice, LastApplyTime becomes 2 and
            // the remaining 0.5 counts towards the next turn. This must precede act, after which
            // the reference to the entry may be invalid.
            entry.LastApplyTime += config->ApplyInterval;
            act(*config);
        }
    }
}

// Sets the modifier to the value of the oldest active application. If this application ends, the value stays until another one is added.
template <class Entries, class Value>
void SetFirst(const Entries& entries, Orvo::Modifiers::FloatModifiableVariable& stat, const AEffectTypeDefinition& type, Value value) {
    // The entries must not be empty here, so callers add theirs first. With 0.5 active and 0.8
    // added later, the factor stays 0.5.
    stat.SetModifier(type.UniqueID(), (*entries.front().Config).*value, Orvo::ValueScalingType::Multiplier);
}

}  // namespace

bool DurationEffectExpiration::operator==(const AEffectExpiration& other) const {
    auto* same = dynamic_cast<const DurationEffectExpiration*>(&other);
    return same && same->Duration == Duration;
}

// Compares the identity of the tokens, not their state: two separate tokens differ even if neither
// has expired, while a copy equals its original because both share one token.
bool TokenExpiration::operator==(const AEffectExpiration& other) const {
    auto* same = dynamic_cast<const TokenExpiration*>(&other);
    return same && same->_token == _token;
}

bool NoExpiration::operator==(const AEffectExpiration& other) const { return dynamic_cast<const NoExpiration*>(&other) != nullptr; }

// Only the expiration counts, because the multiplier belongs to the effect type and not to these
// settings.
bool DamageModifierEffectConfig::operator==(const AEffectConfig& other) const {
    return AreSame<DamageModifierEffectConfig>(*this, other, [](const auto& a, const auto& b) { return a.HasEqualExpiration(b); });
}

// Processor hands out the address of _processor, so that pointer is valid only as long as this
// instance exists.
DamageModifierEffectInstance::DamageModifierEffectInstance(DamageModifierEffectTypeDefinition& definition) : EffectInstanceOf(definition) {
    constexpr int Late = 1000;
    _processor = {.ProcessAction = {this, &DamageModifierEffectInstance::ProcessAttack}, .Type = AttackProcessorType::PreHit, .Priority = Late};
}

void DamageModifierEffectInstance::ProcessAttack(AttackProcessingData& data) const {
    // An entry has the time 0 until its first tick, so hits that are processed before then keep
    // their damage.
    bool hasBegun = std::ranges::any_of(_entries, [](const auto& entry) { return entry.CurrentTime > 0; });
    if (hasBegun) data.Damage *= EffectDefinition().DamageMultiplier;
}

// Settings that differ only in the source of the attack or in bonuses to the duration count as
// equal.
bool DamageOverTimeEffectConfig::operator==(const AEffectConfig& other) const {
    return AreSame<DamageOverTimeEffectConfig>(*this, other, [](const auto& a, const auto& b) {
        return a.HasEqualExpiration(b) && a.ApplyInterval == b.ApplyInterval && a.Attack.BaseDamage == b.Attack.BaseDamage &&
               a.Attack.DamageType == b.Attack.DamageType && a.GroupingID == b.GroupingID;
    });
}

void DamageOverTimeEffectConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    float damagePerSecond = 0;
    if (ApplyIfSame(GlobalAttributes::DotDamagePerSecond(), attribute, value, damagePerSecond)) {
        // Converts damage per second into damage per hit: 10 per second at an interval of 0.5
        // gives 5. The interval is read now, so changing it later doesn't adjust the damage.
        if (std::holds_alternative<float>(value)) Attack.BaseDamage = damagePerSecond * ApplyInterval;
    } else if (GlobalAttributes::DotDuration() == &attribute) {
        SetDuration(value);
    }
}

// Brings the base value up to date on each access, so a duration changed by SetDuration takes
// effect without any notification. With another kind of expiration the base value is left alone.
Orvo::Modifiers::FloatModifiableVariable& DamageOverTimeEffectConfig::CurrentDuration() const {
    auto* duration = Engine::As<DurationEffectExpiration>(_expiration.get());
    if (duration && _dotDuration.BaseValue() != duration->Duration) _dotDuration.SetBaseValue(duration->Duration);
    return _dotDuration;
}

// Fixes the duration with its bonuses at this moment: 4 seconds with a bonus of half give 6, and
// later bonuses don't reach the copy. Without an expiration the result is null, and an entry made
// from it never expires.
EffectExpiration DamageOverTimeEffectConfig::GetExpirationCopy() const {
    if (Engine::Is<DurationEffectExpiration>(_expiration.get())) return std::make_shared<DurationEffectExpiration>(CurrentDuration());
    return _expiration ? _expiration->GetCopy() : nullptr;
}

// If the bonuses stayed, they would count twice: 4 seconds raised by half become 6 in the copy,
// which would then report 9.
std::shared_ptr<AEffectConfig> DamageOverTimeEffectConfig::GetCopy() const {
    std::shared_ptr<AEffectConfig> copy = GetCopyWithExpiration(GetExpirationCopy());
    // Clears the bonuses of the copy, because its duration already contains them.
    static_cast<DamageOverTimeEffectConfig&>(*copy)._dotDuration.Clear();
    return copy;
}

bool DamageOverTimeEntry::TryStackWith(const DamageOverTimeEntry& other) {
    auto* current = Engine::As<DurationEffectExpiration>(Expiration.get());
    auto* added = Engine::As<DurationEffectExpiration>(other.Expiration.get());
    if (!current || !added) return false;
    // Compares the added duration with the time left. At 3 of 5 seconds, 2 are left; adding 4
    // raises the duration by 2 to 7, so the effect ends 4 seconds from now. Adding 1 changes
    // nothing, but still counts as stacked. The age of other is ignored, so it should be a new
    // entry.
    current->Duration += std::max(0.0f, added->Duration - (current->Duration - CurrentTime));
    return true;
}

void DamageOverTimeEffectTypeDefinition::ProcessEffectData(AEffectConfig& config, const AttackInfo& attack) const {
    auto* damageConfig = SetDamageFromHit ? Engine::As<DamageOverTimeEffectConfig>(&config) : nullptr;
    if (!damageConfig) return;
    damageConfig->Attack.Source = attack.Source;
    // This is the damage of each hit, not per second: a hit of 80 with a modifier of 0.25 gives 20
    // per interval. It replaces any damage set before.
    damageConfig->Attack.BaseDamage = attack.BaseDamage * DamageFromHitModifier;
}

// Tries the newest entry first. Merging only moves the end of the existing application, which
// keeps its own damage and interval; the settings of the new one are dropped. A separate entry
// arises only if no pair has fixed durations.
void DamageOverTimeEffectInstance::Add(DamageOverTimeEntry entry, EffectsController&) {
    for (std::size_t i = _entries.size(); i-- > 0;) {
        if (_entries[i].TryStackWith(entry)) return;
    }
    _entries.push_back(std::move(entry));
}

void DamageOverTimeEffectInstance::TickEffect(float deltaTime, EffectsController& effects) {
    // Ages the entries first, so that hits falling due within this tick are dealt now.
    EffectInstanceOf::TickEffect(deltaTime, effects);
    ActWhenDue(_entries, [&](const DamageOverTimeEffectConfig& config) {
        Hits::InitiateAttack(nullptr, *effects.Unit(), config.Attack.CopyWithSource(config.Attack.Source.As(DamageSource::Type::Effect)));
    });
}

bool DamageTakenEffectConfig::operator==(const AEffectConfig& other) const {
    return AreSame<DamageTakenEffectConfig>(*this, other, [](const auto& a, const auto& b) {
        return a.HasEqualExpiration(b) && a.DamageTakenModifier == b.DamageTakenModifier && a.ValueScaling == b.ValueScaling;
    });
}

void DamageTakenEffectConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (GlobalAttributes::DamageTakenEffectDuration() == &attribute) SetDuration(value);
}

void DamageTakenEffectInstance::Add(EffectEntry<DamageTakenEffectConfig> entry, EffectsController& effects) {
    EffectInstanceOf::Add(std::move(entry), effects);
    SetFirst(_entries, effects.Unit()->DamageTaken(), EffectDefinition(), &DamageTakenEffectConfig::DamageTakenModifier);
}

// The unit can be null here, and then there is no modifier left to undo.
void DamageTakenEffectInstance::Terminate(EffectsController& effects) {
    EffectInstanceOf::Terminate(effects);
    if (effects.Unit()) effects.Unit()->DamageTaken().RemoveModifier(EffectDefinition().UniqueID());
}

// Returns a reference, so the null pointer needs static storage. FreezeEntry checks the duration
// itself, because the check of its base would never report an end without an expiration.
const EffectExpiration& FreezeEffectConfig::Expiration() const {
    static const EffectExpiration empty;
    return empty;
}

// Compares durations including their bonuses. A copy takes the current value as its own duration
// and thus equals the original.
bool FreezeEffectConfig::operator==(const AEffectConfig& other) const {
    return AreSame<FreezeEffectConfig>(
        *this, other, [](const auto& a, const auto& b) { return a.FreezeDuration().CurrentValue() == b.FreezeDuration().CurrentValue(); });
}

void FreezeEffectConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    const float* duration = std::get_if<float>(&value);
    if (duration && GlobalAttributes::FreezeDuration() == &attribute) FreezeDuration().SetBaseValue(*duration);
}

void FreezeEffectInstance::Add(FreezeEntry entry, EffectsController& effects) {
    EffectInstanceOf::Add(std::move(entry), effects);
    // The flag lets only the first application stun the unit, so several of them are matched by
    // the single release in Terminate.
    if (!std::exchange(_hasStunned, true)) effects.Unit()->ToggleStun(true);
}

void FreezeEffectInstance::Terminate(EffectsController& effects) {
    EffectInstanceOf::Terminate(effects);
    // The exchange comes first, so the flag is cleared even without a unit and a second call does
    // nothing.
    if (std::exchange(_hasStunned, false) && effects.Unit()) effects.Unit()->ToggleStun(false);
}

bool HealthRegenEffectConfig::operator==(const AEffectConfig& other) const {
    return AreSame<HealthRegenEffectConfig>(*this, other, [](const auto& a, const auto& b) {
        // Comparing the healing per interval ignores the rate that isn't in use.
        return a.HasEqualExpiration(b) && a.UseAbsoluteHealth == b.UseAbsoluteHealth && a.HealPerApplyInterval() == b.HealPerApplyInterval() &&
               a.ApplyInterval == b.ApplyInterval;
    });
}

// Rounds to tenths: 2.46 becomes 2.5.
static float AtMostOneDecimal(float value) { return std::round(value * 10) / 10; }

void HealthRegenEffectConfig::PopulateParams(Orvo::Localization::LocalizedString& text) const {
    using Orvo::Utils::FormatHelper;
    auto show = [&](const std::string& name, float value) {
        // An empty name leaves the parameter out of the text.
        if (name.empty()) return;
        text.AddStringVariable(name, UseAbsoluteHealth ? FormatHelper::FormatLargeNumber(std::lround(value))
                                                       : FormatHelper::FormatPercent(AtMostOneDecimal(value)));
    };
    if (!ApplyIntervalLocID.empty()) text.AddStringVariable(ApplyIntervalLocID, FormatHelper::FormatNumber(AtMostOneDecimal(ApplyInterval)));
    show(HealPerSecondLocID, UseAbsoluteHealth ? AbsoluteHealthRegenPerSecond : HealthPercentagePerSecond);
    show(HealPerIntervalLocID, HealPerApplyInterval());
}

void HealthEffectRegenInstance::TickEffect(float deltaTime, EffectsController& effects) {
    EffectInstanceOf::TickEffect(deltaTime, effects);
    IUnit* unit = effects.Unit();
    ActWhenDue(_entries, [unit](HealthRegenEffectConfig& config) {
        // The amount grows with the interval, so the rate stays the same: 2 percent per second at
        // an interval of 0.5 heals 1 percent each time.
        float amount = config.HealPerApplyInterval();
        config.UseAbsoluteHealth ? unit->Heal(amount) : unit->HealByPercent(amount);
    });
}

bool SpeedEffectConfig::operator==(const AEffectConfig& other) const {
    return AreSame<SpeedEffectConfig>(*this, other, [](const auto& a, const auto& b) {
        return a.HasEqualExpiration(b) && a.SpeedModifier == b.SpeedModifier && a.ValueScaling == b.ValueScaling && a.EaseMode == b.EaseMode &&
               a.Ease == b.Ease && a.Curve == b.Curve;
    });
}

void SpeedEffectConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (GlobalAttributes::SpeedEffectDuration() == &attribute) SetDuration(value);
}

void SpeedEffectInstance::Add(EffectEntry<SpeedEffectConfig> entry, EffectsController& effects) {
    EffectInstanceOf::Add(std::move(entry), effects);
    // Must come before ApplyEase, which overwrites this factor if an application has an ease mode.
    SetFirst(_entries, effects.Unit()->MovementSpeed(), EffectDefinition(), &SpeedEffectConfig::SpeedModifier);
    ApplyEase(effects);
}

void SpeedEffectInstance::TickEffect(float deltaTime, EffectsController& effects) {
    EffectInstanceOf::TickEffect(deltaTime, effects);
    // Repeated each tick because entries expire without notice: once the last one with an ease
    // mode is gone, an earlier one with an ease mode takes over.
    ApplyEase(effects);
}

// If any active application has an ease mode, the last one of these defines the factor of the speed and how it is applied.
void SpeedEffectInstance::ApplyEase(EffectsController& effects) const {
    // Runs through to the end without stopping, so later entries overwrite earlier ones.
    for (const auto& entry : _entries) {
        if (entry.Config->EaseMode == Orvo::Tweening::EaseType::None) continue;
        effects.Unit()->MovementSpeed().SetModifier(EffectDefinition().UniqueID(), entry.Config->SpeedModifier, entry.Config->ValueScaling);
    }
}

void SpeedEffectInstance::Terminate(EffectsController& effects) {
    EffectInstanceOf::Terminate(effects);
    if (effects.Unit()) effects.Unit()->MovementSpeed().RemoveModifier(EffectDefinition().UniqueID());
}

void DurationEffectExpiration::Describe(Engine::TypeBuilder<DurationEffectExpiration>& type) {
    // A duration of 0 counts as expired at the first check.
    type.Field<&DurationEffectExpiration::Duration>().AtLeast(0);
    type.Saved<&DurationEffectExpiration::Duration>();
}
// Lists types that declare no Describe function of their own.
static const Engine::Described<TokenExpiration, NoExpiration, DamageTakenEffectTypeDefinition, FreezeEffectTypeDefinition,
                               HealthRegenEffectTypeDefinition, SpeedEffectTypeDefinition, InvalidatedEffectTypeDefinition, EffectTypeDefinitions>
    described;

void DamageModifierEffectConfig::Describe(Engine::TypeBuilder<DamageModifierEffectConfig>& type) {
    type.Both<&DamageModifierEffectConfig::_expiration>();
}
void DamageModifierEffectTypeDefinition::Describe(Engine::TypeBuilder<DamageModifierEffectTypeDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&DamageModifierEffectTypeDefinition::AttackProcessorType>();
    type.Field<&DamageModifierEffectTypeDefinition::DamageMultiplier>().Between(0, 100);
}

void DamageOverTimeEffectConfig::Describe(Engine::TypeBuilder<DamageOverTimeEffectConfig>& type) {
    using Self = DamageOverTimeEffectConfig;
    type.Field<&Self::GroupingID>();
    // Saved data uses this key instead of the member's name, so changing the string would affect
    // data that is already stored.
    type.Saved("stackingId", &Self::GroupingID);
    type.Both<&Self::_expiration>();
    type.Both("attackInfo", &Self::Attack);
    // 0 is allowed and means that the effect never hits, see ActWhenDue.
    type.Both<&Self::ApplyInterval>().AtLeast(0);
}
void DamageOverTimeEffectTypeDefinition::Describe(Engine::TypeBuilder<DamageOverTimeEffectTypeDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&DamageOverTimeEffectTypeDefinition::SetDamageFromHit>();
    type.Field<&DamageOverTimeEffectTypeDefinition::DamageFromHitModifier>().Between(0, 10);
}

void DamageTakenEffectConfig::Describe(Engine::TypeBuilder<DamageTakenEffectConfig>& type) {
    using Self = DamageTakenEffectConfig;
    type.Field<&Self::_expiration>();
    // Holds the whole expiration, of whichever kind, not just a number of seconds.
    type.Saved("dur", &Self::_expiration);
    type.BothCapitalized<&Self::DamageTakenModifier>();
    type.Field<&Self::ValueScaling>();
    type.Saved("ValScl", &Self::ValueScaling);
}

void FreezeEffectConfig::Describe(Engine::TypeBuilder<FreezeEffectConfig>& type) {
    // Describes the variable of the stat, since these settings have no duration member of their
    // own.
    type.Both("duration", &StatOf<IFreezeDurationVariableOwner>::Variable).Between(0, 60);
}

void HealthRegenEffectConfig::Describe(Engine::TypeBuilder<HealthRegenEffectConfig>& type) {
    using Self = HealthRegenEffectConfig;
    type.Both<&Self::_expiration, &Self::UseAbsoluteHealth, &Self::AbsoluteHealthRegenPerSecond>();
    type.Both<&Self::HealthPercentagePerSecond>().Between(0, 100);
    type.Both<&Self::ApplyInterval>().AtLeast(0);
    type.Both<&Self::HealPerIntervalLocID>().field.Names("placeholder");
    type.Both<&Self::HealPerSecondLocID>().field.Names("placeholder");
    type.Both<&Self::ApplyIntervalLocID>().field.Names("placeholder");
}

void SpeedEffectConfig::Describe(Engine::TypeBuilder<SpeedEffectConfig>& type) {
    using Self = SpeedEffectConfig;
    type.Field<&Self::_expiration>();
    type.Saved("dur", &Self::_expiration);
    // 0 stops the unit when applied as a factor, and 10 makes it ten times as fast.
    type.Both<&Self::SpeedModifier>().Between(0, 10);
    type.Field<&Self::ValueScaling>();
    type.Saved("ValScl", &Self::ValueScaling);
    type.Field<&Self::EaseMode>();
    type.Saved("easeT", &Self::EaseMode);
    type.Both<&Self::Ease, &Self::Curve>();
}

}  // namespace Entities::Level
