#pragma once

#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/ModifierConstraints.h"

namespace Entities::Level {

// Declares the functions of each constraint below. Such a constraint limits a bonus to a group, for example to the enemies of a rank.
#define CONSTRAINT_BASICS(name, id)                                                                                                                  \
    static void Describe(Engine::TypeBuilder<name>& type);                                                                                           \
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;                                                                    \
    std::string UniqueID() const override { return id; }

class EnemyClassModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(EnemyClassModifierConstraint, "EnemyClass")
    Engine::Ref<EnemyClassDefinition> EnemyClass;  // the class of enemies that get the bonus
};
class EnemySpecificModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(EnemySpecificModifierConstraint, "SpecificEnemy")
    Engine::Ref<EnemyDefinition> Definition;
};
class PlayerModifierApplyConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(PlayerModifierApplyConstraint, "Player")
};
// Limits a bonus to towers that attack, or to those that don't.
class PlayerTowerTypeModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(PlayerTowerTypeModifierConstraint, "TowerType")
    Level::TowerType TowerType = Level::TowerType::Offensive;  // the type of towers that get the bonus
};
class TowerCategoryModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(TowerCategoryModifierConstraint, "TowerCategory")
    std::vector<Engine::Ref<TowerCategoryDefinition>> Categories;
};
class TowerDefinitionModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    CONSTRAINT_BASICS(TowerDefinitionModifierConstraint, "TowerDefinition")
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
};
class TowersByDamageTypeModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(TowersByDamageTypeModifierConstraint, "TowersByDamageType")
    Engine::Ref<DamageTypeDefinition> DamageType;  // the damage type of the towers that get the bonus
};
#undef CONSTRAINT_BASICS

}  // namespace Entities::Level
