#pragma once

#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

class ITowerFilter;
class IUnit;
enum class UnitKind : std::uint8_t;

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

// The unit to which the receiver of a bonus belongs, if it is of this kind.
IUnit* OwnerOf(Orvo::Modifiers::IModifierReceiver& receiver, UnitKind kind);

// For all enemies.
class EnemyModifierApplyConstraint : public GameModifierConstraint {
public:
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "Enemy"; }
};
// All that carries the name of one tower: its weapon, its hit modifiers, its areas.
class SpecificPlayerTowerModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    static void Describe(Engine::TypeBuilder<SpecificPlayerTowerModifierConstraint>& type);
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "TowerType"; }
    explicit SpecificPlayerTowerModifierConstraint(ATowerDefinition* definition = nullptr) : Definition(definition) {}
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
};
// Of these only what belongs to one named group of its attributes.
class SpecificTowerScopeModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    static void Describe(Engine::TypeBuilder<SpecificTowerScopeModifierConstraint>& type);
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "TowerScope"; }
    explicit SpecificTowerScopeModifierConstraint(ATowerDefinition* definition = nullptr, std::string scopeID = "")
        : Definition(definition), ScopeID(std::move(scopeID)) {}
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
    std::string ScopeID;
};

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
