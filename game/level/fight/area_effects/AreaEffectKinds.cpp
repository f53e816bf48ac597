/*
 * Defines what each kind of area does to the units or projectiles that touch it. OnInitialize
 * prepares the values of one use, then Act runs once per frame and returns false when the area
 * must end. Hit and laser areas compare the elapsed time with a count of past hits, so a slow
 * frame delays hits but doesn't lose them. Vortices change velocities in each frame, while the
 * blocking and status areas react to what enters or leaves. The attack must be set before the
 * initialization, because damage and layers are taken from it there. An attack can end the area,
 * and the pool can then reuse the object, so loops that hit compare the activation.
 */
#include "game/level/fight/area_effects/AreaEffectKinds.h"

#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/numbers/VectorExtensionMethods.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/lasers/LaserBeamController.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/effects/EffectKinds.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;
using Vectors = Orvo::Core::VectorExtensionMethods;

// Returns at least 10 ms, because a tiny interval would cause an endless number of hits in one frame. 0 stays 0.
static float Interval(float designed) { return designed > 0 ? std::max(designed, 0.01f) : 0; }

// The base class handles duration, size, effects and follow-ups. Damage is tried in any case,
// because the base class doesn't report whether it used the attribute.
void HitAreaConfig::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AAreaEffectConfig::ApplyAttributeCore(attribute, value);
    ApplyIfSame(GlobalAttributes::Damage(), attribute, value, Damage);
}

// Resets everything that an earlier use of this pooled object may have left. Without an attack,
// the damage is calculated from 0 and the hit modifiers get no tower kind.
void HitAreaEffect::OnInitialize() {
    Damage().SetBaseValue(Config().GetDamage(Attack() ? Attack()->BaseDamage : 0));
    TowerController* tower = Attack() ? Attack()->Source.ParentTower.Get() : nullptr;
    _hitModifiers.Initialize(Config().HitModifiers, tower ? tower->KindID() : "", *this);
    _hitCount = 0;
    constexpr float Endless = 1e9f;
    _interval = Interval(Config().HitInterval);
    _totalHits = Config().MaxHits;
    // Without a maximum, the hits are those that fit into the duration: 3 s with an interval of
    // 0.5 s give 6. An interval of 0 gives none. The clamp keeps the quotient within the range of
    // int. The number is fixed here, so a later change of the duration doesn't alter it.
    if (_totalHits < 1) _totalHits = _interval > 0 ? static_cast<int>(std::clamp(AreaEffectDuration() / _interval, 0.0f, Endless)) : 0;
}

bool HitAreaEffect::Act(float elapsed, float) {
    // Both conditions are needed, because a hit can be due at or after the end. With a duration of
    // 2 s, an interval of 1 s and 5 hits, the area stays until the hit at 5 s and ends in the next
    // frame.
    if (elapsed >= AreaEffectDuration() && _hitCount >= _totalHits) return false;
    // Without a delay, the first hit comes after one interval. A delay of 0.2 s and an interval of
    // 0.5 s give hits at 0.2, 0.7 and 1.2 s.
    float firstHitTime = Config().FirstHitDelay > 0 ? Config().FirstHitDelay : _interval;
    std::uint32_t activation = Activation();
    // Catches up on all hits that are due. With an interval of 0, all of them happen in the same
    // frame.
    while (_hitCount < _totalHits && elapsed >= firstHitTime + _interval * static_cast<float>(_hitCount)) {
        // Counts before hitting: if the hit leads to a new use of this object, OnInitialize has
        // set the count to 0, and a later increment would take a hit from that use.
        ++_hitCount;
        Hit();
        // Returns true although this use is over, because false would ask to end an area that may
        // already be in its next use.
        if (!IsInitialized() || Activation() != activation) return true;
    }
    return true;
}

// Uses two copies of the attack: origin for the hit modifiers and hit for the damage. Without an
// attack, nothing is hit, although Act still counts the hit.
void HitAreaEffect::Hit() {
    if (!Attack()) return;
    // Hit modifiers get the damage and the index of the original attack.
    AttackInfo origin = Attack()->CopyWithSource(Attack()->Source.As(Level::DamageSource::Type::AreaEffect));
    AttackInfo hit = origin;
    // AttackerDamage doesn't use the bonuses of this area, because the damage of the original attack already contains them.
    hit.BaseDamage = Config().DamageSource == AreaEffectDamageSource::OwnDamage ? Damage().CurrentValue() : Damage().BaseValue();
    hit.DamageVariability = 0;
    hit.AttackIndex = 0;
    hit.CollisionMask = _affectedUnitsLayerMask;
    TowerController* tower = hit.Source.ParentTower.Get();
    hit.DamageType = tower && tower->Attachment() ? tower->Attachment()->DamageType() : nullptr;
    ForEachUnit([&](IUnit& unit) {
        // The modifiers come before the damage, while the unit is still alive: ForEachUnit has
        // checked that just before this call.
        WeaponHitModifiers::Modify(_hitModifiers.All(), unit, origin);
        Hits::InitiateAttack(nullptr, unit, hit);
    });
}

void LaserAreaEffect::OnInitialize() {
    // Fixed for the whole use. A base damage of 40 and a multiplier of 0.25 give 10 per tick.
    _damagePerTick = (Attack() ? Attack()->BaseDamage : 0) * Config().DamageMultiplier;
    _tickCount = 0;
}

bool LaserAreaEffect::Act(float elapsed, float) {
    if (elapsed >= AreaEffectDuration()) return false;
    // Targets must be selected before the beams are counted. Afterwards there are never more beams
    // than targets, so the loop below can use one index for both lists.
    SelectTargets();
    SetBeamCount(_targets.size());
    Vector3 from = GetTransform().Position();
    for (std::size_t i = 0; i < _beams.size(); ++i) {
        Vector3 targetPosition = _targets[i]->Position();
        // The beam ends at the height of the area, not of the target, so it stays level.
        if (_beams[i]) _beams[i]->UpdateBeam(from, {targetPosition.x, from.y, targetPosition.z});
    }
    float interval = Interval(Config().HitInterval);
    std::uint32_t activation = Activation();
    // Ticks are due at 0, one interval, two intervals and so on, so the first one comes at once.
    // With an interval of 0.5 s, one past tick and 1.1 s elapsed, the ticks of 0.5 and 1.0 s
    // happen now, and the one of 1.5 s stops the loop. With an interval of 0, there is exactly one
    // tick per frame.
    do {
        if (interval > 0 && elapsed < interval * static_cast<float>(_tickCount)) break;
        ++_tickCount;
        Hit();
    } while (interval > 0 && IsInitialized() && Activation() == activation);
    return true;
}

// Rebuilds the list in each frame, so that beams leave units that died or went out. Up to the
// limit, units keep the order in which they entered.
void LaserAreaEffect::SelectTargets() {
    _targets.clear();
    std::ranges::copy_if(AffectedUnits(), std::back_inserter(_targets), [](const UnitRef& unit) { return unit && unit->IsAlive(); });
    auto maxTargets = static_cast<std::size_t>(std::max(Config().MaxTargets, 0));
    // A limit of 0 or less means no limit.
    if (maxTargets == 0 || _targets.size() <= maxTargets) return;
    Vector3 centre = GetTransform().Position();
    // Only the nearest units need sorting: with 7 units and a limit of 3, the 3 nearest come first
    // and the other 4 are cut off.
    std::ranges::partial_sort(_targets, _targets.begin() + maxTargets, {},
                              [&](const UnitRef& unit) { return glm::distance(unit->Position(), centre); });
    _targets.resize(maxTargets);
}

// Takes only the missing beams from the pool and returns only the surplus ones, so the others are
// kept from frame to frame.
void LaserAreaEffect::SetBeamCount(std::size_t count) {
    auto* pools = AGame::Service<LevelPools>();
    while (pools && _beams.size() < count) {
        auto* beam = pools->GetInstance(Config().LaserBeamPrefab.Get(), GetTransform().Position(), Engine::Quaternion(1, 0, 0, 0), &GetTransform());
        if (beam) beam->SetBeamWidth(Config().LaserWidth);
        // A null beam is stored too. Otherwise the list wouldn't grow, and the loop would never
        // end if the pool gave nothing.
        _beams.emplace_back(beam);
    }
    for (; _beams.size() > count; _beams.pop_back()) {
        if (pools && _beams.back()) pools->ReturnInstance(_beams.back().Get());
    }
}

void LaserAreaEffect::Hit() {
    if (!Attack()) return;
    AttackInfo hit = Attack()->CopyWithDamageOverridden(_damagePerTick);
    for (std::size_t i = _targets.size(); i-- > 0;) {
        // Compares the index with the current size, so that the loop stays within the list even if
        // an attack shortens it.
        IUnit* target = i < _targets.size() ? _targets[i].Get() : nullptr;
        if (target) Hits::InitiateAttack(nullptr, *target, hit, target->Position());
    }
}

// Changes the velocity of enemies that have a rigidbody; other units inside are left alone.
bool VortexAreaEffect::Act(float elapsed, float deltaTime) {
    if (elapsed >= AreaEffectDuration()) return false;
    const VortexAreaEffectConfig& config = Config();
    ForEachUnit([&](IUnit& unit) {
        auto* enemy = unit.Kind() == UnitKind::Enemy ? Engine::As<EnemyController>(&unit) : nullptr;
        if (!enemy || !enemy->Rigidbody()) return;
        Vector3 towardsCentre = GetTransform().Position() - unit.Position(), inward = Vectors::Normalize(towardsCentre);
        // The full pull applies outside the eye. At EyeRadius or closer, it is multiplied by
        // EyeForceMultiplier.
        float pullForce = config.PullForce * (glm::length(towardsCentre) > config.EyeRadius ? 1 : config.EyeForceMultiplier);
        // The cross product with the up axis gives a horizontal direction at a right angle to the
        // pull: if the centre lies towards +x, the swirl goes towards +z.
        Vector3 force = Vectors::Normalize(glm::cross(inward, {0, 1, 0})) * config.SwirlForce + inward * pullForce;
        // The frame time makes the effect independent of the frame rate. A force of 10, a
        // resistance of 0.25 and a frame of 0.02 s change the velocity by 0.15. A resistance of 1
        // cancels the force.
        enemy->Rigidbody()->Velocity += force * ((1 - enemy->Definition().UnitKnockbackResistance()) * deltaTime);
    });
    return true;
}

// Returns whether the projectile belongs to the player. Checks the owner as well as the tower, because projectiles of the hero have no tower.
static bool IsOfPlayer(const AProjectile& projectile) {
    IUnit* thrower = projectile.Weapon() ? projectile.Weapon()->OwnerUnit() : nullptr;
    return projectile.ParentTower() || (thrower && thrower->Kind() == UnitKind::Hero);
}

// Replaces the handling of units in the base class: anything that isn't a projectile is ignored,
// and so is every contact while the area isn't initialized.
void ProjectileBlockAreaEffect::OnTriggerEnter(Engine::Collider&, Engine::Collider& other) {
    using Owner = ProjectileBlockAreaEffectConfig::ProjectileOwnerType;
    auto* projectile = IsInitialized() ? other.GetComponent<AProjectile>() : nullptr;
    if (!projectile) return;
    Owner blockedOwner = Config().BlockedProjectileOwner;
    // The two comparisons must agree: Player blocks projectiles of the player, and a setting other
    // than All and Player blocks the rest, including those with neither a tower nor an owner.
    if (blockedOwner == Owner::All || (blockedOwner == Owner::Player) == IsOfPlayer(*projectile)) projectile->DestroyProjectile(true);
}

void ABaseAreaEffect::OnInitialize() {
    // A mask in the settings takes precedence over the layers of the attack. Without an attack,
    // even a mask of 0 is used, so that no earlier value remains.
    if (Config().AffectedUnitsLayerMask || !Attack()) _affectedUnitsLayerMask = Config().AffectedUnitsLayerMask;
    // The null expiration makes the effect last until the unit leaves.
    if (Config().Effect()) _statusApplier.AddOnEnter({Config().Effect(), Config().GetEffectConfig(nullptr)});
}

// The base class first ends the effect that was bound to the stay. Then, unless RemoveOnExit is
// set, the unit gets the same effect again with a limited duration. Each unit needs its own
// expiration object, so the settings are created anew for each exit.
void ABaseAreaEffect::UnitExitedArea(IUnit& unit) {
    AreaEffectOf::UnitExitedArea(unit);
    EffectsController* effects = Config().RemoveOnExit || !Config().Effect() ? nullptr : unit.EffectsController();
    if (effects)
        effects->ApplyEffect(*Config().Effect(), Config().GetEffectConfig(std::make_shared<DurationEffectExpiration>(Config().AfterExitDuration)));
}

// Creates a new object per call, because the same modifier is used with different expirations:
// none inside the area, a duration after leaving it.
std::shared_ptr<AEffectConfig> DamageTakenAreaEffectConfig::GetEffectConfig(EffectExpiration expiration) const {
    return std::make_shared<DamageTakenEffectConfig>(std::move(expiration), DamageTakenModifier);
}
std::shared_ptr<AEffectConfig> SpeedModifierAreaEffectConfig::GetEffectConfig(EffectExpiration expiration) const {
    return std::make_shared<SpeedEffectConfig>(std::move(expiration), SpeedModifier);
}

void HitAreaConfig::Describe(Engine::TypeBuilder<HitAreaConfig>& type) {
    using Self = HitAreaConfig;
    type.Base<AAreaEffectConfig>();
    type.Field<&Self::HitModifiers>();
    // An interval of 0 is allowed, but then hits happen only if MaxHits is at least 1.
    type.Field<&Self::HitInterval>().Between(0, 60);
    type.Field<&Self::MaxHits>();
    type.Field<&Self::FirstHitDelay>().AtLeast(0);
    type.Fields<&Self::DamageSource, &Self::Damage>();
    type.Field<&Self::DamageMultiplier>().Between(0, 100);
}
void LaserAreaConfig::Describe(Engine::TypeBuilder<LaserAreaConfig>& type) {
    using Self = LaserAreaConfig;
    type.Base<AAreaEffectConfig>();
    type.Fields<&Self::LaserBeamPrefab, &Self::LaserWidth>();
    type.Field<&Self::HitInterval>().AtLeast(0);
    type.Field<&Self::MaxTargets>().Between(0, 100);
    type.Field<&Self::DamageMultiplier>().Between(0, 100);
}
void VortexAreaEffectConfig::Describe(Engine::TypeBuilder<VortexAreaEffectConfig>& type) {
    type.Base<AAreaEffectConfig>();
    type.Fields<&VortexAreaEffectConfig::PullForce, &VortexAreaEffectConfig::SwirlForce>();
    type.Field<&VortexAreaEffectConfig::EyeRadius>().AtLeast(0);
    type.Field<&VortexAreaEffectConfig::EyeForceMultiplier>();
}
void ProjectileBlockAreaEffectConfig::Describe(Engine::TypeBuilder<ProjectileBlockAreaEffectConfig>& type) {
    type.Base<AAreaEffectConfig>();
    type.Field<&ProjectileBlockAreaEffectConfig::BlockedProjectileOwner>();
}
void ABaseAreaEffectConfig::Describe(Engine::TypeBuilder<ABaseAreaEffectConfig>& type) {
    type.Base<AAreaEffectConfig>();
    type.Fields<&ABaseAreaEffectConfig::AffectedUnitsLayerMask, &ABaseAreaEffectConfig::RemoveOnExit>();
    type.Field<&ABaseAreaEffectConfig::AfterExitDuration>().AtLeast(0);
    type.Field<&ABaseAreaEffectConfig::_effectDefinition>();
}
void DamageTakenAreaEffectConfig::Describe(Engine::TypeBuilder<DamageTakenAreaEffectConfig>& type) {
    // Names ABaseAreaEffectConfig, which describes the fields that both status areas share and
    // itself builds on AAreaEffectConfig.
    type.Base<ABaseAreaEffectConfig>();
    type.Field<&DamageTakenAreaEffectConfig::DamageTakenModifier>().Between(0, 10);
}
void SpeedModifierAreaEffectConfig::Describe(Engine::TypeBuilder<SpeedModifierAreaEffectConfig>& type) {
    type.Base<ABaseAreaEffectConfig>();
    type.Field<&SpeedModifierAreaEffectConfig::SpeedModifier>().Between(0, 10);
}
static const Engine::Described<HitAreaEffect, LaserAreaEffect, VortexAreaEffect, ProjectileBlockAreaEffect, DamageTakenAreaEffect,
                               SpeedModifierAreaEffect>
    described;

}  // namespace Entities::Level
