#pragma once

#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

enum class UnitKind : std::uint8_t;

// Marks objects that receive the bonuses of the player although they don't belong to a level, such as the calculation of the hero's health for a
// window.
class IPlayerVariableOwner {
public:
    virtual ~IPlayerVariableOwner() = default;
};

// A constraint for one kind of tower. Previews use it to find the tower.
class ITowerModifierConstraint {
public:
    virtual ~ITowerModifierConstraint() = default;
    virtual ATowerDefinition* TowerDefinition() const = 0;
};

// The base of constraints that limit a bonus to some of the objects that have the changed stat.
class GameModifierConstraint : public Orvo::Modifiers::AModifierApplyConstraint {
public:
    bool CanConstraint(const Orvo::Modifiers::IModifier&) const final { return true; }
};

// Returns the unit that owns the receiver if it is of this kind, otherwise null.
IUnit* OwnerOf(Orvo::Modifiers::IModifierReceiver& receiver, UnitKind kind);

// Limits a bonus to enemies.
class EnemyModifierApplyConstraint : public GameModifierConstraint {
public:
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "Enemy"; }
};
// Limits a bonus to everything of one kind of tower: its weapon, hit modifiers and areas.
class SpecificPlayerTowerModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    static void Describe(Engine::TypeBuilder<SpecificPlayerTowerModifierConstraint>& type);
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "TowerType"; }
    explicit SpecificPlayerTowerModifierConstraint(ATowerDefinition* definition = nullptr) : Definition(definition) {}
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
};
// Limits a bonus to hit modifiers and areas of one kind of tower that belong to one group of its attributes.
class SpecificTowerScopeModifierConstraint : public GameModifierConstraint, public ITowerModifierConstraint {
public:
    static void Describe(Engine::TypeBuilder<SpecificTowerScopeModifierConstraint>& type);
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "TowerScope"; }
    explicit SpecificTowerScopeModifierConstraint(ATowerDefinition* definition = nullptr, std::string scopeID = "")
        : Definition(definition), ScopeID(std::move(scopeID)) {}
    ATowerDefinition* TowerDefinition() const override { return Definition.Get(); }
    Engine::Ref<ATowerDefinition> Definition;
    std::string ScopeID;  // the part of the tower that gets the bonus: an attributeScopeID of its weapon, area or effect
};

// Limits a bonus to the towers that a filter selects when the constraint is created.
class DynamicTowerModifierConstraint : public GameModifierConstraint {
public:
    explicit DynamicTowerModifierConstraint(const ITowerFilter& filter);
    bool CanApplyTo(Orvo::Modifiers::IModifierReceiver& receiver) const override;
    std::string UniqueID() const override { return "Dynamic Tower"; }

private:
    std::vector<std::string> _towerIDs;
};

}  // namespace Entities::Level
