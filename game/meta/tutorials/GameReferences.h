#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Orvo::View {
class ScreenDefinition;
class ViewIdentifier;
class WindowDefinition;
}  // namespace Orvo::View
namespace Entities::Level {
class ATowerDefinition;
}

// Where the steps of a tutorial point at, and whether they still make sense.
namespace Entities::Tutorials {

// The first card of a tower that isn't at its highest level yet.
class UpgradeableLoadoutTowerDisplayReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<UpgradeableLoadoutTowerDisplayReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    bool _returnButton = false;
    bool _affordable = false;  // only one whose next level the player can pay for
};

// The first gem that lies in the player's inventory.
class InventoryGemCellReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    Engine::StageObject* GetValue() const override;
};

// Something inside a window while that is open: by its name, or by a path that begins with a name.
class OpenedWindowChildReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<OpenedWindowChildReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    std::string _childName;  // the window itself if empty
};

// Where the player buys the next level, in the window with all levels of a tower.
class NextTowerUpgradeTrackCellReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<NextTowerUpgradeTrackCellReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _trackWindow;
    bool _returnButton = false;
};

// A tower that stands on the grid.
class TowerTutorialReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<TowerTutorialReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Level::ATowerDefinition> _towerDefinition;
    bool _equipped = true;
};

// The player can pay for a tower's next level.
class TowerUpgradeEligible : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeEligible>& type);

protected:
    bool GetValue() const override;
};

class IsAnyLoadoutTowerUpdated : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsAnyLoadoutTowerUpdated>& type);

protected:
    bool GetValue() const override;

private:
    std::vector<Engine::Ref<Level::ATowerDefinition>> _ignoredTowers;
};

// In the set that the player plays with.
class AnyGemEquipedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<AnyGemEquipedCondition>& type);

protected:
    bool GetValue() const override;
};
// A gem would make some item better without taking another one out.
class GemInlaymentAvailable : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<GemInlaymentAvailable>& type);

protected:
    bool GetValue() const override;
};
// The player can pay for the next level of something that the hero wears.
class EquipmentBlueprintUpgradeAvailableCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<EquipmentBlueprintUpgradeAvailableCondition>& type);

protected:
    bool GetValue() const override;
};

// The main view shows this stage.
class IsStageIndexSelectedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsStageIndexSelectedCondition>& type);

protected:
    bool GetValue() const override;

private:
    int _targetStageIndex = 0;
};

// The player has held a night on hard.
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
// Closed means all of them.
class WindowsOpenedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<WindowsOpenedCondition>& type);
    bool Evaluate() const override;

private:
    WindowRequiredState _windowRequiredState = WindowRequiredState::Closed;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

}  // namespace Entities::Tutorials
