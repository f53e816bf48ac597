#pragma once

#include "game/level/draft/mod_behaviours/AModBehaviour.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

// Rules that add areas, status effects and overrides for weapons.
namespace Entities::Level {

// Adds an area to every projectile that passes the filter.
class AddAreaEffectToProjectileBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AddAreaEffectToProjectileBehaviourTemplate>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<AAttackerFilter> AttackerFilter;  // only affects projectiles of these attackers; all if null
    Level::CarriedAreaEffect CarriedAreaEffect;       // the area that moves with the projectile
};

// Adds an area to every projectile of certain towers.
class AddAreaEffectToTowerProjectileBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AddAreaEffectToTowerProjectileBehaviourTemplate>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<ITowerFilter> TowerFilter;   // the towers whose projectiles get the area; all if null
    Level::CarriedAreaEffect CarriedAreaEffect;  // the area that moves with the projectile
};

// Spawns another area when an area ends.
class AddEndAreaEffectBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AddEndAreaEffectBehaviourTemplate>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<ITowerFilter> TowerFilter;          // the towers whose areas are affected; all if null
    std::shared_ptr<AreaEffectFollowUp> EndAreaEffect;  // the area that appears when another one ends
};

// Overrides the configs of weapons while the rule is active.
class ApplyAttachmentConfigOverridesBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ApplyAttachmentConfigOverridesBehaviourTemplate>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<ITowerFilter> TowerFilter;                   // the towers whose weapons are changed; all if null
    Level::AttachmentConfigOverrides AttachmentConfigOverrides;  // the new values for the configs of these weapons
};

// Applies status effects to the hero. They remain when the rule ends.
class ApplyEffectToPlayerBehaviour : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectToPlayerBehaviour>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const override;
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override;

    std::vector<EffectWithConfig> Effects;  // the status effects that the hero gets
};

// Applies status effects to all current and future enemies.
class ApplyEffectToSpawnedUnit : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ApplyEffectToSpawnedUnit>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override;

    std::shared_ptr<IUnitFilter<EnemyController>> Filter;  // only affects these enemies; all if null
    std::vector<EffectWithConfig> Effects;                 // the status effects that the enemies get
};

// Spawns an area at the position of a hit, with the probability ChanceToApply.
class ASpawnAreaEffectBehaviourTemplate : public AModBehaviourTemplateWithFilter {
public:
    static void Describe(Engine::TypeBuilder<ASpawnAreaEffectBehaviourTemplate>& type);
    float ChanceToApply = 1;          // from 0 to 1
    AreaEffectWithConfig AreaEffect;  // the area that is spawned
};

class SpawnAreaEffectOnHitBehaviourTemplate : public ASpawnAreaEffectBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<SpawnAreaEffectOnHitBehaviourTemplate>& type);

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override;
};

class SpawnAreaEffectOnKillBehaviourTemplate : public ASpawnAreaEffectBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<SpawnAreaEffectOnKillBehaviourTemplate>& type);

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override;
};

}  // namespace Entities::Level
