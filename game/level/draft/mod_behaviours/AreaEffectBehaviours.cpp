/*
 * Puts areas on projectiles, hits, kills and the ends of other areas, gives status effects to the
 * hero or to enemies, and overrides the configs of weapons. Each template holds the data of a rule
 * and creates an instance, which copies what it needs and begins to work in Initialize. Some
 * instances wait for signals about spawned projectiles, areas or enemies, others get the
 * attachments of towers from a scan, and those for hits and kills process attacks that pass their
 * filter. Signals are connected through _subscriptions, so they end with the rule.
 */
#include "game/level/draft/mod_behaviours/AreaEffectBehaviours.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/draft/mod_behaviours/TowerScan.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/area_effects/AreaEffectConfigs.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

namespace {

// Skips entries without an effect, and does nothing for a unit without an effects controller. The
// config is taken from a copy of the entry, not from the entry that the rule keeps for further
// units.
void ApplyEffects(IUnit& unit, const std::vector<EffectWithConfig>& effects) {
    EffectsController* controller = unit.EffectsController();
    for (const EffectWithConfig& effect : effects) {
        if (controller && effect.Effect()) controller->ApplyEffect(*effect.Effect(), effect.GetCopy().Config());
    }
}

// Compares only the effects and not their configs, so the same effect with another strength counts
// as shared. Entries without an effect match nothing; otherwise two unfinished entries would look
// like a common effect.
bool ShareEffect(const std::vector<EffectWithConfig>& first, const std::vector<EffectWithConfig>& second) {
    return std::ranges::any_of(first, [&](const EffectWithConfig& effect) {
        return effect.Effect() && std::ranges::find(second, effect.Effect(), &EffectWithConfig::Effect) != second.end();
    });
}

// Adds an area to every projectile that passes the filter.
class AddAreaEffectToProjectileBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AddAreaEffectToProjectileBehaviourTemplate>& type) {
        type.SaveName("AddAreaEffectToProjectileBehaviourTemplate").Base<ABaseModBehaviourTemplate>();
        type.Fields<&AddAreaEffectToProjectileBehaviourTemplate::AttackerFilter, &AddAreaEffectToProjectileBehaviourTemplate::CarriedAreaEffect>();
    }
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    // The base class lets a new rule replace an earlier one of the same type. Here they exist side
    // by side, so a projectile can get the area of each.
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<AAttackerFilter> AttackerFilter;  // only affects projectiles of these attackers; all if null
    Level::CarriedAreaEffect CarriedAreaEffect;       // the area that moves with the projectile
};

// Listens to one static signal for projectiles of whatever origin, so the filter has to be checked
// for each projectile when it spawns. Projectiles that were already in flight before Initialize
// get no area.
class AddAreaEffectToProjectileBehaviourInstance : public AModBehaviourInstance {
public:
    AddAreaEffectToProjectileBehaviourInstance(IModBehaviourDefinition& definition, const AddAreaEffectToProjectileBehaviourTemplate& rule)
        : AModBehaviourInstance(definition), _attackerFilter(rule.AttackerFilter), _carried(rule.CarriedAreaEffect) {}
    void Initialize() override {
        AModBehaviourInstance::Initialize();
        _subscriptions.Listen(AProjectile::SpawnedSignal(), {this, &AddAreaEffectToProjectileBehaviourInstance::OnProjectileSpawned});
    }

private:
    void OnProjectileSpawned(AProjectile& projectile) {
        AAttachmentController* weapon = projectile.Weapon();
        // The attacker filter checks hits, so the new projectile is described as if it were one.
        // There is no target yet, and a projectile without a weapon has no attacker either; a
        // filter that needs these has to cope with null.
        AttackProcessingData shot{.Attacker = weapon ? weapon->OwnerUnit() : nullptr,
                                  .Source = projectile.Attack().Source,
                                  .Position = projectile.GetTransform().Position(),
                                  .DamageType = projectile.Attack().DamageType.Get()};
        if (!_attackerFilter || _attackerFilter->Check(shot)) AttachAreaEffect(_carried, projectile);
    }

    std::shared_ptr<AAttackerFilter> _attackerFilter;
    CarriedAreaEffect _carried;
};

// Adds an area to every projectile of certain towers.
class AddAreaEffectToTowerProjectileBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AddAreaEffectToTowerProjectileBehaviourTemplate>& type) {
        type.SaveName("AddAreaEffectToTowerProjectileBehaviourTemplate").Base<ABaseModBehaviourTemplate>();
        type.Fields<&AddAreaEffectToTowerProjectileBehaviourTemplate::TowerFilter,
                    &AddAreaEffectToTowerProjectileBehaviourTemplate::CarriedAreaEffect>();
    }
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<ITowerFilter> TowerFilter;   // the towers whose projectiles get the area; all if null
    Level::CarriedAreaEffect CarriedAreaEffect;  // the area that moves with the projectile
};

// In contrast to the rule for all projectiles, this one subscribes to each weapon that the scan
// reports. The tower filter goes to the base class, so OnProjectileSpawned can attach the area
// without a further check.
class AddAreaEffectToTowerProjectileBehaviourInstance : public ATowerScanBehaviourInstance {
public:
    AddAreaEffectToTowerProjectileBehaviourInstance(IModBehaviourDefinition& definition, const AddAreaEffectToTowerProjectileBehaviourTemplate& rule)
        : ATowerScanBehaviourInstance(definition, rule.TowerFilter), _carried(rule.CarriedAreaEffect) {}

protected:
    // Attachments that don't spawn projectiles get no subscription and are answered with false.
    bool OnAttachmentFound(AAttachmentController& attachment) override {
        auto* weapon = Engine::As<IProjectileSpawningWeapon>(&attachment);
        if (weapon)
            _subscriptions.Listen(weapon->ProjectileSpawnedSignal(), {this, &AddAreaEffectToTowerProjectileBehaviourInstance::OnProjectileSpawned});
        return weapon;
    }

private:
    void OnProjectileSpawned(AProjectile& projectile) { AttachAreaEffect(_carried, projectile); }

    CarriedAreaEffect _carried;
};

// Spawns another area when an area ends.
class AddEndAreaEffectBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AddEndAreaEffectBehaviourTemplate>& type) {
        type.SaveName("AddEndAreaEffectBehaviourTemplate").Base<ABaseModBehaviourTemplate>();
        type.Fields<&AddEndAreaEffectBehaviourTemplate::TowerFilter, &AddEndAreaEffectBehaviourTemplate::EndAreaEffect>();
    }
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    // Several of these rules can be active together, and each adds its own follow-up to an area.
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<ITowerFilter> TowerFilter;          // the towers whose areas are affected; all if null
    std::shared_ptr<AreaEffectFollowUp> EndAreaEffect;  // the area that appears when another one ends
};

// Adds the follow-up when an area appears, so that it is in place whenever this area ends. Areas
// that were there before Initialize aren't changed.
class AddEndAreaEffectBehaviourInstance : public AModBehaviourInstance {
public:
    AddEndAreaEffectBehaviourInstance(IModBehaviourDefinition& definition, const AddEndAreaEffectBehaviourTemplate& rule)
        : AModBehaviourInstance(definition), _towers(rule.TowerFilter), _followUp(rule.EndAreaEffect) {}
    void Initialize() override {
        AModBehaviourInstance::Initialize();
        // Without the spawner service the rule is still initialized, but has no effect.
        if (auto* areas = AGame::Service<AreaEffectSpawner>())
            _subscriptions.Listen(areas->AreaEffectSpawnedSignal(), {this, &AddEndAreaEffectBehaviourInstance::OnAreaSpawned});
    }

private:
    void OnAreaSpawned(AAreaEffect& area) {
        // An area without an attack or a parent tower leaves tower null. It then gets the
        // follow-up only if the rule has no tower filter, since there is no definition to check.
        TowerController* tower = area.Attack() ? area.Attack()->Source.ParentTower.Get() : nullptr;
        if (!_towers || (tower && _towers->Check(tower->Definition()))) area.AddEndAreaEffect(_followUp);
    }

    std::shared_ptr<ITowerFilter> _towers;
    std::shared_ptr<AreaEffectFollowUp> _followUp;
};

// Adds the overrides when the scan finds an attachment and removes them when the attachment
// leaves. Both calls pass the same member, which must not change in between, so that what is
// removed is what was added.
class ApplyAttachmentConfigOverridesBehaviourInstance : public ATowerScanBehaviourInstance {
public:
    ApplyAttachmentConfigOverridesBehaviourInstance(IModBehaviourDefinition& definition, const ApplyAttachmentConfigOverridesBehaviourTemplate& rule)
        : ATowerScanBehaviourInstance(definition, rule.TowerFilter), _overrides(rule.AttachmentConfigOverrides) {}

protected:
    // Accepts attachments of all kinds, unlike the rule for projectiles above, because a config
    // can be overridden whatever the weapon does.
    bool OnAttachmentFound(AAttachmentController& attachment) override {
        attachment.AddAttachmentConfigOverrides(_overrides);
        return true;
    }
    void OnAttachmentLeft(AAttachmentController& attachment) override { attachment.RemoveAttachmentConfigOverrides(_overrides); }

private:
    AttachmentConfigOverrides _overrides;
};

// Applies status effects to the hero. They remain when the rule ends.
class ApplyEffectToPlayerBehaviour : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectToPlayerBehaviour>& type) {
        type.Base<ABaseModBehaviourTemplate>().Field("effects", &ApplyEffectToPlayerBehaviour::Effects);
    }
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    // Reads the configs of the template itself, so the text can be filled without an active
    // instance. Entries without a config add no values.
    void PopulateParams(Orvo::Localization::LocalizedString& description, int) const override {
        for (const EffectWithConfig& effect : Effects) {
            if (effect.Config()) effect.Config()->PopulateParams(description);
        }
    }
    // One common effect is enough for a conflict. A rule with the effects A and B conflicts with
    // one that has B and C, but not with one that has only C, so rules for different effects can
    // be combined.
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override {
        auto* same = Engine::As<const ApplyEffectToPlayerBehaviour>(&other);
        return same && ShareEffect(Effects, same->Effects);
    }

    std::vector<EffectWithConfig> Effects;  // the status effects that the hero gets
};

class ApplyEffectToPlayerBehaviourInstance : public AModBehaviourInstance {
public:
    ApplyEffectToPlayerBehaviourInstance(IModBehaviourDefinition& definition, const ApplyEffectToPlayerBehaviour& rule)
        : AModBehaviourInstance(definition), _effects(rule.Effects) {}
    void Initialize() override {
        AModBehaviourInstance::Initialize();
        PlayerController* hero = CurrentLevel::Get<PlayerController>();
        // The rule doesn't wait for a hero: if there is none now, it neither applies effects nor
        // subscribes.
        if (!hero) return;
        ApplyEffects(*hero, _effects);
        // Applies the effects again after a revive, because the death of the hero has removed them.
        _subscriptions.Listen(hero->BehaviourStateChangedSignal(), {this, [this, hero](bool isRevived) {
                                                                        // The lambda holds plain pointers to the rule and
                                                                        // the hero, so the subscription must not outlive
                                                                        // either of them. The signal also arrives with
                                                                        // false, which needs no action here.
                                                                        if (isRevived) ApplyEffects(*hero, _effects);
                                                                    }});
    }

private:
    std::vector<EffectWithConfig> _effects;
};

// Applies status effects to all current and future enemies.
class ApplyEffectToSpawnedUnit : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectToSpawnedUnit>& type) {
        type.Base<ABaseModBehaviourTemplate>();
        type.Fields<&ApplyEffectToSpawnedUnit::Filter, &ApplyEffectToSpawnedUnit::Effects>();
    }
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    // The filters aren't compared, so two rules with a common effect conflict even if they are
    // meant for different enemies.
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override {
        auto* same = Engine::As<const ApplyEffectToSpawnedUnit>(&other);
        return same && ShareEffect(Effects, same->Effects);
    }

    std::shared_ptr<IUnitFilter<EnemyController>> Filter;  // only affects these enemies; all if null
    std::vector<EffectWithConfig> Effects;                 // the status effects that the enemies get
};

class ApplyEffectToSpawnedUnitBehaviourInstance : public AModBehaviourInstance {
public:
    ApplyEffectToSpawnedUnitBehaviourInstance(IModBehaviourDefinition& definition, const ApplyEffectToSpawnedUnit& rule)
        : AModBehaviourInstance(definition), _filter(rule.Filter), _effects(rule.Effects) {}
    // Enemies reach Apply in two ways: the signal brings those that spawn from now on, and the
    // loop below covers those already on the battlefield. Both are needed for a rule that starts
    // in the middle of a fight.
    void Initialize() override {
        AModBehaviourInstance::Initialize();
        if (EnemySpawnerController* spawner = CurrentLevel::Get<EnemySpawnerController>())
            _subscriptions.Listen(spawner->EnemySpawnedSignal(), {this, &ApplyEffectToSpawnedUnitBehaviourInstance::OnEnemySpawned});
        // Only the enemies already present need the battlefield. The subscription made above
        // remains if there is none.
        if (!CurrentLevel::Battlefield()) return;
        // The loop runs over a list of its own, so it stays valid even if an effect changes the
        // battlefield's list of enemies.
        std::vector<EnemyController*> enemies = CurrentLevel::Battlefield()->Enemies().Enemies();
        for (EnemyController* enemy : enemies) Apply(*enemy);
    }

private:
    void OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition*) { Apply(enemy); }
    void Apply(EnemyController& enemy) {
        if (!_filter || _filter->Matches(enemy)) ApplyEffects(enemy, _effects);
    }

    std::shared_ptr<IUnitFilter<EnemyController>> _filter;
    std::vector<EffectWithConfig> _effects;
};

// Spawns an area at the position of a hit, with the probability ChanceToApply.
class ASpawnAreaEffectBehaviourTemplate : public AModBehaviourTemplateWithFilter {
public:
    static void Describe(Engine::TypeBuilder<ASpawnAreaEffectBehaviourTemplate>& type) {
        type.Base<AModBehaviourTemplateWithFilter>();
        type.Field<&ASpawnAreaEffectBehaviourTemplate::ChanceToApply>().Between(0, 1);
        type.Field<&ASpawnAreaEffectBehaviourTemplate::AreaEffect>();
    }
    float ChanceToApply = 1;          // from 0 to 1
    AreaEffectWithConfig AreaEffect;  // the area that is spawned
};

// Holds the common steps of the rules for hits and kills. Subclasses decide in ShouldSpawn whether
// a hit counts and in GetSpawnPosition where the area goes. The position is requested only after
// ShouldSpawn has returned true, so GetSpawnPosition may rely on what was checked there.
class ASpawnAreaEffectBehaviourInstance : public AAttackProcessorBehaviourInstanceWithFilter {
public:
    ASpawnAreaEffectBehaviourInstance(IModBehaviourDefinition& definition, HitFilter filter, const ASpawnAreaEffectBehaviourTemplate& rule)
        : AAttackProcessorBehaviourInstanceWithFilter(definition, std::move(filter)), _chance(rule.ChanceToApply), _area(rule.AreaEffect) {}

protected:
    // The rule for kills has to see whether the target survived, which isn't known in the default
    // PreHit phase.
    AttackProcessorType ProcessorType() const override { return AttackProcessorType::PostHit; }
    virtual bool ShouldSpawn(const AttackProcessingData& hit) const = 0;
    virtual Engine::Vector3 GetSpawnPosition(const AttackProcessingData& hit) const = 0;

    // Tells hits by a weapon or its projectile from those by areas, status effects and rules.
    // Areas that a tower's hit spawns below attack with the kind ModBehaviour, so their hits give
    // false.
    static bool IsOfWeapon(const AttackProcessingData& hit) {
        return hit.Source.Kind == DamageSource::Type::Attachment || hit.Source.Kind == DamageSource::Type::Projectile;
    }

    void ProcessFilteredAttack(AttackProcessingData& hit) override {
        auto* areas = ShouldSpawn(hit) ? AGame::Service<AreaEffectSpawner>() : nullptr;
        if (!areas) return;
        TowerController* tower = hit.Source.ParentTower.Get();
        // The ID of the tower's definition is passed along so that bonuses for this tower can
        // count. A hit without a tower or definition uses the plain chance.
        float chance = tower && tower->Definition() ? ChanceWithBonuses(_chance, {tower->Definition()->UniqueID()}) : _chance;
        // A chance of 1 or more needs no random number. With a chance of 0.25, a value of 0.2 goes
        // on to spawn the area, while 0.25 or more ends here. A chance of 0 therefore never spawns
        // one, even if the random value is 0.
        if (chance < 1 && chance <= Engine::Random::Value()) return;
        // The collision mask below comes from the tower. Without one, the area is spawned without
        // an attack.
        if (!tower) {
            areas->SpawnAreaEffect(_area, GetSpawnPosition(hit));
            return;
        }
        // The area starts from the damage that this hit has now: after a hit of 40, its base
        // damage is 40. The new source has to keep its ParentTower, because
        // SpawnAreaEffectOnHitBehaviourInstance accepts other kinds of sources if they have no
        // tower, and the area's hits would then spawn further areas.
        AttackInfo attack{.Source = hit.Source.As(DamageSource::Type::ModBehaviour),
                          .BaseDamage = hit.Damage,
                          .DamageType = hit.DamageType,
                          .CollisionMask = tower->TargetMask()};
        // Points to a local variable, so the attack can be read through this pointer only until
        // the method returns.
        areas->SpawnAreaEffect(_area, GetSpawnPosition(hit), &attack);
    }

private:
    float _chance;
    AreaEffectWithConfig _area;
};

class SpawnAreaEffectOnHitBehaviourInstance : public ASpawnAreaEffectBehaviourInstance {
public:
    using ASpawnAreaEffectBehaviourInstance::ASpawnAreaEffectBehaviourInstance;

protected:
    // Returns whether the hit spawns an area. Hits by a tower's areas, status effects and rules don't, so that areas don't spawn further areas.
    bool ShouldSpawn(const AttackProcessingData& hit) const override {
        // A status effect caused by a tower fails both parts: it isn't a weapon, and it has a
        // ParentTower. The same kind of source without a tower passes the second part. None is
        // excluded there, because it says nothing about the origin of the hit.
        return IsOfWeapon(hit) || (hit.Source.Kind != DamageSource::Type::None && !hit.Source.ParentTower);
    }
    Engine::Vector3 GetSpawnPosition(const AttackProcessingData& hit) const override { return hit.Position; }
};

class SpawnAreaEffectOnKillBehaviourInstance : public ASpawnAreaEffectBehaviourInstance {
public:
    using ASpawnAreaEffectBehaviourInstance::ASpawnAreaEffectBehaviourInstance;

protected:
    // The check for a target also protects GetSpawnPosition, which uses hit.Target without a check
    // of its own.
    bool ShouldSpawn(const AttackProcessingData& hit) const override { return hit.Target && !hit.Target->IsAlive() && IsOfWeapon(hit); }
    // Takes the position of the unit and not that of the hit, so the area appears where the unit
    // died and not where the projectile touched it.
    Engine::Vector3 GetSpawnPosition(const AttackProcessingData& hit) const override { return hit.Target->Position(); }
};

}  // namespace

// Defines GenerateInstance for templates whose instance needs nothing but the definition and the
// template. It is used only below the instance classes, because make_shared needs the complete
// class. The tower filter has no name and isn't passed on, so these rules follow only the filters
// in their own data, even if a tower generates them.
#define GENERATES(rule, instance)                                                                                                                    \
    std::shared_ptr<IModBehaviourInstance> rule::GenerateInstance(IModBehaviourDefinition& definition, std::shared_ptr<ITowerFilter>) const {        \
        return std::make_shared<instance>(definition, *this);                                                                                        \
    }
GENERATES(AddAreaEffectToProjectileBehaviourTemplate, AddAreaEffectToProjectileBehaviourInstance)
GENERATES(AddAreaEffectToTowerProjectileBehaviourTemplate, AddAreaEffectToTowerProjectileBehaviourInstance)
GENERATES(AddEndAreaEffectBehaviourTemplate, AddEndAreaEffectBehaviourInstance)
GENERATES(ApplyAttachmentConfigOverridesBehaviourTemplate, ApplyAttachmentConfigOverridesBehaviourInstance)
GENERATES(ApplyEffectToPlayerBehaviour, ApplyEffectToPlayerBehaviourInstance)
GENERATES(ApplyEffectToSpawnedUnit, ApplyEffectToSpawnedUnitBehaviourInstance)
#undef GENERATES

class SpawnAreaEffectOnHitBehaviourTemplate : public ASpawnAreaEffectBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<SpawnAreaEffectOnHitBehaviourTemplate>& type) {
        type.SaveName("SpawnAreaEffectOnHitBehaviourTemplate").Base<ASpawnAreaEffectBehaviourTemplate>();
    }

protected:
    // The filter arrives complete from GenerateInstance of the base class, which has already put
    // in the default tower filter where needed. The template passes itself only for the chance and
    // the area.
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override {
        return std::make_shared<SpawnAreaEffectOnHitBehaviourInstance>(definition, std::move(filter), *this);
    }
};

// Spawns an area where a weapon or projectile has killed a unit. It is stricter than the rule for
// hits: a kill by another kind of source doesn't count even if no tower is involved.
class SpawnAreaEffectOnKillBehaviourTemplate : public ASpawnAreaEffectBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<SpawnAreaEffectOnKillBehaviourTemplate>& type) {
        type.SaveName("SpawnAreaEffectOnKillBehaviourTemplate").Base<ASpawnAreaEffectBehaviourTemplate>();
    }

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override {
        return std::make_shared<SpawnAreaEffectOnKillBehaviourInstance>(definition, std::move(filter), *this);
    }
};

void ApplyAttachmentConfigOverridesBehaviourTemplate::Describe(Engine::TypeBuilder<ApplyAttachmentConfigOverridesBehaviourTemplate>& type) {
    type.SaveName("ApplyAttachmentConfigOverridesBehaviourTemplate").Base<ABaseModBehaviourTemplate>();
    type.Fields<&ApplyAttachmentConfigOverridesBehaviourTemplate::TowerFilter,
                &ApplyAttachmentConfigOverridesBehaviourTemplate::AttachmentConfigOverrides>();
}

}  // namespace Entities::Level
