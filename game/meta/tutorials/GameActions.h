#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

// Actions for the steps of a tutorial. They do nothing if a service that they need is missing.
namespace Entities::Tutorials {

using Orvo::Tutorials::ATutorialAction;
using Orvo::Tutorials::ATutorialSceneObjectReference;

// Pauses the battle until Release is called or the tutorial ends.
namespace TutorialPause {

void Hold();
void Release();

}  // namespace TutorialPause

class TogglePauseGameAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<TogglePauseGameAction>& type);
    void Execute() override { _pause ? TutorialPause::Hold() : TutorialPause::Release(); }

private:
    bool _pause = true;
};

// Claims the first chest of the selected stage.
class ClaimChestRewardAction : public ATutorialAction {
public:
    void Execute() override;
};

// Scrolls to the first stage that isn't completed yet.
class NextStageTutorialAction : public ATutorialAction {
public:
    void Execute() override;
};
class PreviousStageTutorialAction : public ATutorialAction {
public:
    void Execute() override;
};

// Changes the state of the level, for example from preparation to battle.
class ChangeLevelStateTutorialAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ChangeLevelStateTutorialAction>& type);
    void Execute() override;

private:
    Level::LevelStateType _targetState = Level::LevelStateType::Battle;
    bool _immediate = false;
};

class SkipTutorialAction : public ATutorialAction {
public:
    void Execute() override;
};

class AddCurrencyAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<AddCurrencyAction>& type);
    void Execute() override;

private:
    Orvo::Currencies::CurrencyAmount _currencyAmount;
};

// Adds cards of a tower. If no tower is set, adds them for the hero's weapon.
class AddTowerMaterialsAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<AddTowerMaterialsAction>& type);
    void Execute() override;

private:
    Loadout::TowerMaterialAmount _materialAmount;
};

// Grants the cards and the money that the player lacks to upgrade one tower. Uses _tower, or the tower of the card at _targetReference if _tower
// can't be upgraded. If neither can be upgraded, uses the first unlocked tower on the screen that isn't at its highest level, but only if the player
// can't pay for an upgrade of any tower. Waits up to 60 frames until the cards are loaded. Logs a warning if it can't help the tower of the step.
// With a _flag, grants only once, even if the tutorial is repeated.
class EnsureUpgradeableTowerAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnsureUpgradeableTowerAction>& type);
    void Execute() override { Grant(*this); }

private:
    static Engine::Task<> Grant(EnsureUpgradeableTowerAction action);  // has a copy, because the step may end earlier
    Loadout::ATowerDefinition* Target() const;

    Engine::Ref<Loadout::ATowerDefinition> _tower;
    Engine::Ref<ATutorialSceneObjectReference> _targetReference;
    int _materialSurplus = 0;
    bool _logDiagnostics = true;  // also logs the levels and prices of all towers if no tower can be upgraded
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
};

// Grants what the player lacks to upgrade the _upgradeCount cheapest items of the hero's equipment. With a _flag, grants only once.
class EnsureUpgradeableEquipmentAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnsureUpgradeableEquipmentAction>& type);
    void Execute() override;

private:
    int _upgradeCount = 1;
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
};

class CloseAllWindowsAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<CloseAllWindowsAction>& type);
    void Execute() override;

private:
    bool _closeImmediately = false;
};

class EnableReferencedObject : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnableReferencedObject>& type);
    void Execute() override;

private:
    Engine::Ref<ATutorialSceneObjectReference> _reference;
    bool _state = false;
    float _fadeOutDuration = 0;
};

// Opens the window of the first tower that the player can upgrade. The hero's current weapon comes first, and other weapons come last.
class OpenUpgradeableTowerWindowAction : public ATutorialAction {
public:
    void Execute() override;
};

// Opens the window of an equipment item with the first gem on the screen.
class OpenGemDetailsWindowAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<OpenGemDetailsWindowAction>& type);
    void Execute() override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

class ToggleLevelUIInteractibility : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ToggleLevelUIInteractibility>& type);
    void Execute() override;

private:
    bool _enableInteractibility = false;
};

class ToggleScrollerInteractibility : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ToggleScrollerInteractibility>& type);
    void Execute() override;

private:
    Engine::Ref<ATutorialSceneObjectReference> _scrollerReference;
    bool _enableScrolling = false;
};

}  // namespace Entities::Tutorials
