#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "game/level/fight/Fwd.h"

// References to the objects at which tutorials point, and conditions for their steps.
namespace Entities::Tutorials {

// Finds the first gem in the player's inventory.
class InventoryGemCellReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    Engine::StageObject* GetValue() const override;
};

// Met if the player can upgrade a tower whose card is visible on the current screen.
class TowerUpgradeEligible : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeEligible>& type);

protected:
    bool GetValue() const override;

private:
    bool _withoutCard = false;  // also counts towers without a visible card, for hints on other screens
};

class IsScreenActiveCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsScreenActiveCondition>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<Orvo::View::ScreenDefinition> _screenDefinition;
};

enum class WindowRequiredState { Opened = 0, OpenedOnTop = 1, Closed = 2 };

}  // namespace Entities::Tutorials
