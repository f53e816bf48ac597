#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "game/level/fight/Fwd.h"

// References to the objects at which tutorials point, and conditions for their steps.
namespace Entities::Tutorials {

// Finds the first card of a tower that can still be upgraded.
class UpgradeableLoadoutTowerDisplayReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<UpgradeableLoadoutTowerDisplayReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    bool _returnButton = false;
    bool _affordable = false;  // if true, ignores towers whose upgrade the player can't pay for
};

// Finds the first gem in the player's inventory.
class InventoryGemCellReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    Engine::StageObject* GetValue() const override;
};

// Finds an object in an open window, either by name or by a path. The first name of a path can be at any depth.
class OpenedWindowChildReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<OpenedWindowChildReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    std::string _childName;  // the name or path of the object; if empty, the window itself is found
};

// Finds the cell of the next level in the window with all levels of a tower.
class NextTowerUpgradeTrackCellReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<NextTowerUpgradeTrackCellReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _trackWindow;
    bool _returnButton = false;
};

// Finds a tower on the grid of the battle.
class TowerTutorialReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<TowerTutorialReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Level::ATowerDefinition> _towerDefinition;
    bool _equipped = true;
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

class IsAnyLoadoutTowerUpdated : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsAnyLoadoutTowerUpdated>& type);

protected:
    bool GetValue() const override;

private:
    std::vector<Engine::Ref<Level::ATowerDefinition>> _ignoredTowers;
};

// Met if a gem is in the equipment set that the player uses.
class AnyGemEquipedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<AnyGemEquipedCondition>& type);

protected:
    bool GetValue() const override;
};
// Met if a gem in the inventory would improve an item without replacing a gem with another bonus.
class GemInlaymentAvailable : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<GemInlaymentAvailable>& type);

protected:
    bool GetValue() const override;
};
// Met if the player can upgrade an item of the hero's equipment.
class EquipmentBlueprintUpgradeAvailableCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<EquipmentBlueprintUpgradeAvailableCondition>& type);

protected:
    bool GetValue() const override;
};

// Met if the stage selector shows the stage with the index _targetStageIndex.
class IsStageIndexSelectedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsStageIndexSelectedCondition>& type);

protected:
    bool GetValue() const override;

private:
    int _targetStageIndex = 0;
};

// Met if the player has completed a stage in hard mode.
class HasWonOnHardCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

class ViewVisibilityCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<ViewVisibilityCondition>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<Orvo::View::ViewIdentifier> _viewID;
};

class WindowOpenCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<WindowOpenCondition>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    bool _onTop = false;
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
// Met if _window has the required state. Closed requires that no window at all is open.
class WindowsOpenedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<WindowsOpenedCondition>& type);
    bool Evaluate() const override;

private:
    WindowRequiredState _windowRequiredState = WindowRequiredState::Closed;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

}  // namespace Entities::Tutorials
