/*
 * Applies status effects to units that are hit, either directly or once a tower has hit the same
 * enemy often enough within a short time. Both modifiers copy the stored config, pass the copy
 * through the effect together with the attack, and hand it to the effects controller of the unit.
 * Recent hits are recorded on the enemy and not in the modifier, so the hits of several towers
 * share one list there. Attributes change the stored configs, from which the copies for later hits
 * are made.
 */
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/hit_modifiers/TargetList.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/effects/EffectsController.h"

// Hit modifiers that apply status effects.
namespace Entities::Level {

// A hit modifier that applies an effect. It is replaced if an upgrade adds another one with the same effect.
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
    // Returns the effects that are in use. The span points into this modifier, so it must not
    // outlive it or a change of the list.
    std::span<const EffectWithConfig> Effects() const;

    EffectWithConfig _effect;                // used if applyMultipleEffects is false
    std::vector<EffectWithConfig> _effects;  // used if applyMultipleEffects is true
    bool _applyMultipleEffects = false;      // if true, applies all of `effects` instead of `effect`
    bool _useSplashRadius = false;           // if true, also applies the effects to all enemies within splashRadius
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
    EffectWithConfig _effect;   // the status effect
    float _hitDuration = 0.1f;  // seconds within which the hits must land
    // The current hit is counted too, so with 0 or 1 a single hit is enough.
    int _hitCount = 2;          // number of hits that are needed to apply the effect
};

using A = GlobalAttributes;

namespace {

// Does nothing if the effect or its config is missing, so an entry that is only partly filled in
// is skipped without an error.
void ApplyEffect(const EffectWithConfig& effect, EffectsController& effects, const AttackInfo& attack) {
    if (!effect.Effect() || !effect.Config()) return;
    // The stored config serves later hits as well. The effect therefore processes a copy, whose
    // ownership then passes to the controller of the unit.
    std::shared_ptr<AEffectConfig> config = effect.Config()->GetCopy();
    effect.Effect()->ProcessEffectData(*config, attack);
    effects.ApplyEffect(*effect.Effect(), std::move(config));
}

// Compares the effect definitions by identity, whatever the class of the modifiers. An
// ApplyEffectOnMultiHIt therefore conflicts with an ApplyEffectHitModifier that has the same
// effect. Modifiers without an effect interface don't conflict.
bool HaveSameEffect(const IEffectHitModifier& modifier, const AHitModifier& other) {
    auto* same = Engine::As<const IEffectHitModifier>(&other);
    return same && same->Effect() == modifier.Effect();
}

}  // namespace

std::span<const EffectWithConfig> ApplyEffectHitModifier::Effects() const {
    // A single effect is presented as a span of length one, so that callers need only one loop for
    // both modes.
    return _applyMultipleEffects ? std::span<const EffectWithConfig>(_effects) : std::span<const EffectWithConfig>(&_effect, 1);
}

void ApplyEffectHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // This checks the unit that was hit, also in splash mode: if it has no controller, its
    // neighbours get no effects either.
    if (!target.EffectsController()) return Debug::LogError("Missing effects controller");
    // With a splash radius of 3 and a multiplier of 1.5, the effects reach 4.5 units far. If the
    // product is 0, only the unit that was hit is affected, as without splash.
    float radius = _useSplashRadius ? SplashRadius() * SplashRadiusMultiplier() : 0;
    TargetList targets;
    if (radius > 0) CombatUtility::GetTargetsInRange(target.Position(), radius, attack.CollisionMask, *targets);
    else targets->push_back(&target);
    for (std::size_t i = 0; i < targets->size(); ++i) {
        EffectsController* effects = (*targets)[i]->EffectsController();
        for (const EffectWithConfig& effect : Effects()) {
            // Checked again before each effect, because an earlier one may have killed the unit.
            // Units in the area may also lack a controller, which is not reported as an error
            // here.
            if (effects && (*targets)[i]->IsAlive()) ApplyEffect(effect, *effects, attack);
        }
    }
}

// Returns the configs of the effects in use. The pointers don't own them, so they must not be kept
// longer than this modifier holds its configs.
std::vector<Orvo::Modifiers::IModifierReceiverFilter*> ApplyEffectHitModifier::GetAdditionalModifierReceivers() {
    std::vector<Orvo::Modifiers::IModifierReceiverFilter*> receivers;
    for (const EffectWithConfig& effect : Effects()) {
        if (effect.Config()) receivers.push_back(effect.Config().get());
    }
    return receivers;
}

std::shared_ptr<AHitModifier> ApplyEffectHitModifier::CreateCopy() const {
    auto copy = std::make_shared<ApplyEffectHitModifier>(*this);
    // Attributes are applied to the configs in place, so a config shared with the original would
    // change for both modifiers. The effects are copied in both members, also in the one that the
    // current mode doesn't use.
    copy->_effect = _effect.GetCopy();
    for (EffectWithConfig& effect : copy->_effects) effect = effect.GetCopy();
    return copy;
}

void ApplyEffectHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::SplashRadius(), attribute, value, SplashRadius());
    SetBase(A::SplashRadiusMultiplier(), attribute, value, SplashRadiusMultiplier());
    // Each attribute is also passed on to the configs, even if it was one of the two above,
    // because a config can have values of its own that depend on it. Only the effects in use
    // receive it.
    for (const EffectWithConfig& effect : Effects()) {
        if (effect.Config()) effect.Config()->ApplyAttribute(attribute, value);
    }
}

bool ApplyEffectHitModifier::IsConflictingWith(const AHitModifier& other) const { return HaveSameEffect(*this, other); }

bool ApplyEffectHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const ApplyEffectHitModifier>(&other);
    // Only the effects in use are compared, in their order. A difference in the member that the
    // mode ignores doesn't make two modifiers unequal.
    return same && AreFiltersEqual(other) && _applyMultipleEffects == same->_applyMultipleEffects && _useSplashRadius == same->_useSplashRadius &&
           std::ranges::equal(Effects(), same->Effects());
}

void ApplyEffectOnMultiHIt::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // The records of recent hits are members of EnemyController, so hits on other kinds of units
    // are ignored.
    auto* enemy = target.Kind() == UnitKind::Enemy ? Engine::As<EnemyController>(&target) : nullptr;
    if (!enemy) return;
    float now = Now();
    // Expired records of all towers are removed first, so that the count below contains only hits
    // that are still recent. This also keeps the list from growing during a long fight.
    std::erase_if(enemy->HitValueRecords, [&](const HitValueRecord& record) { return record.ExpireTime <= now; });
    // Added before counting, so that the current hit is included. With a duration of 0.1 and a
    // count of 2, a hit at second 5 expires at 5.1: another one by the same tower at 5.05 applies
    // the effect, but one at 5.2 starts again with a count of 1.
    enemy->HitValueRecords.push_back({now + _hitDuration, attack.Source.ParentTower});
    auto hits =
        std::ranges::count_if(enemy->HitValueRecords, [&](const HitValueRecord& record) { return record.AttackTower == attack.Source.ParentTower; });
    if (!enemy->EffectsController()) return Debug::LogError("Missing effects controller");
    // The records stay when there are too few hits, so that a later hit can complete the series.
    if (hits < _hitCount) return;
    ApplyEffect(_effect, *enemy->EffectsController(), attack);
    // Starts a new series, so the next hit doesn't apply the effect again at once. This also drops
    // the records of other towers, which have to start over on this enemy.
    enemy->HitValueRecords.clear();
}

void ApplyEffectOnMultiHIt::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    // Changes the stored config, so the new value takes effect with the next copy made for a hit,
    // not in copies that were handed out before.
    if (_effect.Config()) _effect.Config()->ApplyAttribute(attribute, value);
}

bool ApplyEffectOnMultiHIt::IsConflictingWith(const AHitModifier& other) const { return HaveSameEffect(*this, other); }

bool ApplyEffectOnMultiHIt::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const ApplyEffectOnMultiHIt>(&other);
    return same && AreFiltersEqual(other) && _effect == same->_effect && _hitDuration == same->_hitDuration && _hitCount == same->_hitCount;
}

void ApplyEffectHitModifier::Describe(Engine::TypeBuilder<ApplyEffectHitModifier>& type) {
    type.Base<AHitModifier>();
    type.BothCapitalized<&ApplyEffectHitModifier::_effect, &ApplyEffectHitModifier::_effects>();
    type.Both<&ApplyEffectHitModifier::_applyMultipleEffects, &ApplyEffectHitModifier::_useSplashRadius>();
    // The two stats are inherited from WithStats and both are called Variable there, so their
    // names are given explicitly.
    type.Both("splashRadius", &StatOf<ISplashRadiusVariableOwner>::Variable).Between(0, 20);
    type.Both("splashRadiusMultiplier", &StatOf<ISplashRadiusMultiplierVariableOwner>::Variable);
}
void ApplyEffectOnMultiHIt::Describe(Engine::TypeBuilder<ApplyEffectOnMultiHIt>& type) {
    type.Base<AHitModifier>();
    type.BothCapitalized<&ApplyEffectOnMultiHIt::_effect>();
    type.Field<&ApplyEffectOnMultiHIt::_hitDuration>().Between(0, 60);
    type.Field<&ApplyEffectOnMultiHIt::_hitCount>().Between(0, 100);
}

}  // namespace Entities::Level
