/*
 * Makes a kill deal splash damage around the place where the target died, and lets the kills of a
 * splash set off further splashes. The handler runs after a hit, ignores targets that are still
 * alive and turns a kill into a queued entry with position, radius and attack data. The first kill
 * starts a loop over the queue, and kills that reach the handler meanwhile only append to it. The
 * queue, the running flag and the target list are shared by these nested calls. The damage comes
 * from an exchangeable source: the killing hit, the attacker's weapon or the victim's weapon.
 */
#include "game/level/draft/mod_behaviours/SplashDamageOnKill.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/ModifierExtensions.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/behaviours/ActionModules.h"

namespace Entities::Level {

using Orvo::Core::AGame;

namespace {

// Follows the chain from unit to enemy, weapon data and damage stat. If a link is missing, for
// example because the unit is not an EnemyController, the result is 0.
float WeaponDamage(IDamageable* unit) {
    auto* enemy = Engine::As<EnemyController>(unit);
    auto* data = enemy ? enemy->TryGetModuleData<WeaponBehaviourControllerData>() : nullptr;
    auto* weapon = data ? Engine::As<IDamageVariableOwner>(data->WeaponController()) : nullptr;
    return weapon ? weapon->Damage().CurrentValue() : 0;
}

// Returns the collision layers of the units that the splash damages. These are the layers that the killer attacks. If an enemy was killed by another
// enemy, for example by a reflected projectile, the splash damages enemies.
std::uint32_t SplashMask(const AttackProcessingData& kill) {
    bool isEnemy = kill.Target->Kind() == UnitKind::Enemy;
    std::uint32_t enemies = GameplayGlobalData::GroundEnemyLayers() | GameplayGlobalData::FlyingEnemyLayers();
    // Must come before the general case, which would take the mask of the killing enemy and so
    // splash the units that enemies attack.
    if (isEnemy && kill.Attacker && kill.Attacker->Kind() == UnitKind::Enemy) return enemies;
    std::uint32_t mask = kill.Attacker ? kill.Attacker->TargetCollisionMask() : 0;
    TowerController* tower = kill.Source.ParentTower.Get();
    // The attacker's own mask has priority; the tower's mask is used only if there is no attacker
    // or its mask is 0.
    if (!mask && tower) mask = tower->TargetMask();
    // An enemy that was killed by an ability of the hero has neither an attacker's mask nor a tower; the splash then damages enemies.
    return mask || !isEnemy ? mask : enemies;
}

// The stats of one splash, with the bonuses of the tower that killed.
class ModifiableConfig : public WithStats<Engine::Tracked, Stat<ISplashRadiusVariableOwner>, Stat<ISplashDamageMultiplierVariableOwner>>,
                         public Orvo::Modifiers::IModifierReceiverFilter {
public:
    ModifiableConfig(float radius, float damage, const TowerController* tower) {
        SplashRadius() = radius;
        SplashDamageMultiplier() = damage;
        // The list stays empty for a kill without a tower.
        if (tower && tower->Definition()) _filters.push_back(tower->Definition()->UniqueID());
    }
    std::vector<std::string>& ModifierFiltersList() override { return _filters; }

private:
    std::vector<std::string> _filters;
};

class SplashDamageOnKillBehaviourInstance : public AAttackProcessorBehaviourInstanceWithFilter {
public:
    SplashDamageOnKillBehaviourInstance(IModBehaviourDefinition& definition, HitFilter filter, SplashDamageOnKillConfig config)
        : AAttackProcessorBehaviourInstanceWithFilter(definition, std::move(filter)), _config(std::move(config)) {}

protected:
    // A kill can only be recognized once the damage has been dealt, because the handler tests
    // whether the target is still alive.
    AttackProcessorType ProcessorType() const override { return AttackProcessorType::PostHit; }
    void ProcessFilteredAttack(AttackProcessingData& hit) override {
        if (!hit.Target || hit.Target->IsAlive()) return;
        Prepare(hit);
        // The kill is queued in either case. If a splash of this instance is already running, its
        // loop reaches the new entry later, so no second loop may start here.
        if (!_isSplashing) SplashAll();
    }

private:
    // Position and radius are fixed at the time of the kill, so the entry does not depend on where
    // the dead unit is when its turn comes.
    struct Splash {
        Engine::Vector3 position;
        float radius;
        AttackInfo attack;
    };

    void Prepare(const AttackProcessingData& kill) {
        Engine::Vector3 position = kill.Target->Position();
        TowerController* tower = kill.Source.ParentTower.Get();
        // The stat starts with the full damage and not with a factor: if GetDamage returns 30, it
        // starts at 30, and its value after the modifiers becomes BaseDamage directly. A null
        // Damage gives 0.
        ModifiableConfig splash(_config.Range, _config.Damage ? _config.Damage->GetDamage(kill) : 0, tower);
        if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>())
            Orvo::Modifiers::ApplyModifiers(splash, modifiers->CurrentModifiers());
        // Read after the modifiers are applied, so that the particles and the search for targets
        // use the same final radius.
        float radius = splash.SplashRadius();
        HitParticles::Spawn(_config.ExplosionParticlesPrefab.Get(), position, radius);

        std::uint32_t mask = SplashMask(kill);
        if (!mask) Debug::LogError("No collision mask found for the attacker!");
        AttackInfo attack{.Source = kill.Source.As(DamageSource::Type::ModBehaviour),
                          .BaseDamage = splash.SplashDamageMultiplier(),
                          .DamageType = kill.DamageType,
                          .CollisionMask = mask};
        _pendingSplashes.push_back({position, radius, attack});
    }

    // Processes the queued splashes one after the other. Recursion could overflow the stack, because a whole crowd may die in a chain.
    void SplashAll() {
        // The destructor resets the state on every way out, including an exception. If
        // _isSplashing stayed true, later kills would be queued but never processed.
        struct Splashing {
            SplashDamageOnKillBehaviourInstance& self;
            ~Splashing() {
                self._isSplashing = false;
                self._pendingSplashes.clear();
            }
        } splashing{*this};
        _isSplashing = true;
        // The size is read again in each pass because the hits below can append entries. If the
        // first splash kills two units that pass the filter, the size grows from 1 to 3 and the
        // loop goes on with indices 1 and 2.
        for (std::size_t i = 0; i < _pendingSplashes.size(); ++i) {
            // This must be a copy: an append during the hits may reallocate the vector and leave a
            // reference dangling.
            Splash splash = _pendingSplashes[i];
            CombatUtility::GetTargetsInRange(splash.position, splash.radius, splash.attack.CollisionMask, _targets);
            for (IDamageable* target : _targets) {
                // A target can die after the list was filled, through an effect of an earlier hit
                // in the same splash, so it is tested right before its own hit.
                if (target->IsAlive()) Hits::InitiateAttack(nullptr, *target, splash.attack);
            }
        }
    }

    SplashDamageOnKillConfig _config;
    std::vector<Splash> _pendingSplashes;
    bool _isSplashing = false;
    // Units in range of the current splash. Nested kills only queue, so they do not overwrite the
    // list while the loop walks through it.
    std::vector<IDamageable*> _targets;
};

}  // namespace

float SourceDamageSplash::GetDamage(const AttackProcessingData& kill) const {
    // For a critical kill with Damage 50, CritDamageMultiplier 2 and Multiplier 0.5, the result is
    // 50 * 2 * 0.5 = 50 with IncludeCritDamage and 25 without it.
    return kill.Damage * (IncludeCritDamage && kill.IsCritical() ? kill.CritDamageMultiplier : 1) * Multiplier;
}
float AttackerBaseDamageSplash::GetDamage(const AttackProcessingData& kill) const { return WeaponDamage(kill.Attacker) * Multiplier; }
float TargetBaseDamageSplash::GetDamage(const AttackProcessingData& kill) const { return WeaponDamage(kill.Target) * Multiplier; }

std::shared_ptr<IModBehaviourInstance> SplashDamageOnKillBehaviourTemplate::GenerateInstanceWithFilter(IModBehaviourDefinition& definition,
                                                                                                       HitFilter filter) const {
    // The instance receives its own copy of Config, so a later change of Range in the template
    // does not reach existing instances.
    return std::make_shared<SplashDamageOnKillBehaviourInstance>(definition, std::move(filter), Config);
}

void SourceDamageSplash::Describe(Engine::TypeBuilder<SourceDamageSplash>& type) {
    type.Field<&SourceDamageSplash::IncludeCritDamage>();
    type.Field<&SourceDamageSplash::Multiplier>().Between(0, 100);
}
void AttackerBaseDamageSplash::Describe(Engine::TypeBuilder<AttackerBaseDamageSplash>& type) {
    type.Field<&AttackerBaseDamageSplash::Multiplier>().Between(0, 100);
}
void TargetBaseDamageSplash::Describe(Engine::TypeBuilder<TargetBaseDamageSplash>& type) {
    type.Field<&TargetBaseDamageSplash::Multiplier>().Between(0, 100);
}
void SplashDamageOnKillConfig::Describe(Engine::TypeBuilder<SplashDamageOnKillConfig>& type) {
    type.Fields<&SplashDamageOnKillConfig::ExplosionParticlesPrefab, &SplashDamageOnKillConfig::Damage>();
    type.Field<&SplashDamageOnKillConfig::Range>().Between(0, 20);
}
void SplashDamageOnKillBehaviourTemplate::Describe(Engine::TypeBuilder<SplashDamageOnKillBehaviourTemplate>& type) {
    type.SaveName("SplashDamageOnKillBehaviour").FormerName("UnitKilledSpawnAreaEffectBehaviourTemplate").Base<AModBehaviourTemplateWithFilter>();
    type.Field<&SplashDamageOnKillBehaviourTemplate::Config>();
}

}  // namespace Entities::Level
