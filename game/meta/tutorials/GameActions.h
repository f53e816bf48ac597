#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

// What the steps of a tutorial do. Where the part of the game isn't there that one needs, it does nothing.
namespace Entities::Tutorials {

using Orvo::Tutorials::ATutorialAction;
using Orvo::Tutorials::ATutorialSceneObjectReference;

// The battle stands still on behalf of a tutorial, at the longest until that ends.
class TutorialPause {
public:
    static void Hold();
    static void Release();
};

class TogglePauseGameAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<TogglePauseGameAction>& type);
    void Execute() override { _pause ? TutorialPause::Hold() : TutorialPause::Release(); }

private:
    bool _pause = true;
};

// Takes the first chest that the player has earned in the stage he has chosen.
class ClaimChestRewardAction : public ATutorialAction {
public:
    void Execute() override;
};

// To the first stage that isn't won yet.
class NextStageTutorialAction : public ATutorialAction {
public:
    void Execute() override;
};
class PreviousStageTutorialAction : public ATutorialAction {
public:
    void Execute() override;
};

// To another phase of the level, such as from its preparation to the battle.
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

// For the weapon in the hero's hands where no tower is named.
class AddTowerMaterialsAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<AddTowerMaterialsAction>& type);
    void Execute() override;

private:
    Loadout::TowerMaterialAmount _materialAmount;
};

// Gives the player what he lacks for the next level of a tower: this one, or that of the card that the step points at, or else the
// first one unless he can pay for any. It waits a moment for the cards to be there.
class EnsureUpgradeableTowerAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnsureUpgradeableTowerAction>& type);
    void Execute() override { Grant(_tower, _targetReference, _materialSurplus); }

private:
    using Tower = Engine::Ref<Loadout::ATowerDefinition>;
    using Target = Engine::Ref<ATutorialSceneObjectReference>;
    static Engine::Task<> Grant(Tower tower, Target target, int surplus);

    Tower _tower;
    Target _targetReference;
    int _materialSurplus = 0;
};

// Gives the player what he lacks for the next levels of so many things that the hero wears, the cheapest ones.
class EnsureUpgradeableEquipmentAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnsureUpgradeableEquipmentAction>& type);
    void Execute() override;

private:
    int _upgradeCount = 1;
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

// That of the first tower whose next level the player can pay for; of weapons that the hero doesn't carry only if there is no other.
class OpenUpgradeableTowerWindowAction : public ATutorialAction {
public:
    void Execute() override;
};

// That of the item for which the first gem on the screen is.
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
