#pragma once

#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "game/level/towers/ATowerDefinition.h"

namespace Entities::Level {

class DamageTypeDefinition;
class EnemyClassDefinition;
class EnemyDefinition;
class TowerCategoryDefinition;
class ITowerFilter;

// Marks who holds bonuses for the player as a whole, such as his equipment.
class IPlayerVariableOwner {
public:
    virtual ~IPlayerVariableOwner() = default;
};

// A constraint for one kind of tower, so that previews can ask for which.
class ITowerModifierConstraint {
public:
    virtual ~ITowerModifierConstraint() = default;
    virtual ATowerDefinition* TowerDefinition() const = 0;
};

// Each lets a bonus reach some of those who have its stat.
class GameModifierConstraint : public Orvo::Modifiers::AModifierApplyConstraint {
public:
    bool CanConstraint(const Orvo::Modifiers::IModifier&) const final { return true; }
};

#define CONSTRAINT_BASICS(name, id)                                               \
    static void Describe(Engine::TypeBuilder<name>& type);                        \
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override; \
    std::string UniqueID() const override { return id; }

class EnemyModifierApplyConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(EnemyModifierApplyConstraint, "Enemy")
};
class EnemyClassModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(EnemyClassModifierConstraint, "EnemyClass")
    Engine::Ref<EnemyClassDefinition> EnemyClass;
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
// Weapons, or what isn't one.
class PlayerTowerTypeModifierConstraint : public GameModifierConstraint {
public:
    CONSTRAINT_BASICS(PlayerTowerTypeModifierConstraint, "TowerType")
    Level::TowerType TowerType = Level::TowerType::Offensive;
};
// All that carries the name of one tower: its weapon, its hit modifiers, its areas.
class SpecificPlayerTowerModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    CONSTRAINT_BASICS(SpecificPlayerTowerModifierConstraint, "TowerType")
    explicit SpecificPlayerTowerModifierConstraint(ATowerDefinition* definition = nullptr) : Definition(definition) {}
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
};
// Of these only what belongs to one named group of its attributes.
class SpecificTowerScopeModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    CONSTRAINT_BASICS(SpecificTowerScopeModifierConstraint, "TowerScope")
    explicit SpecificTowerScopeModifierConstraint(ATowerDefinition* definition = nullptr, std::string scopeID = "")
        : Definition(definition), ScopeID(std::move(scopeID)) {}
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
    std::string ScopeID;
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
    Engine::Ref<DamageTypeDefinition> DamageType;
};
#undef CONSTRAINT_BASICS

// The towers that a filter selects at this moment.
class DynamicTowerModifierConstraint : public GameModifierConstraint {
public:
    explicit DynamicTowerModifierConstraint(const ITowerFilter& filter);
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "Dynamic Tower"; }

private:
    std::vector<std::string> _towerIDs;
};

}  // namespace Entities::Level
