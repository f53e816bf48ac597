#pragma once

#include "framework/economy/displays/PriceDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/view/Fwd.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::Currencies::PriceDisplays;

// Shows the state of the construction, and lets the player start it.
class ConstructionModuleDisplay : public ARefreshingModuleDisplay<ConstructionModule> {
public:
    static void Describe(Engine::TypeBuilder<ConstructionModuleDisplay>& type);

protected:
    void OnShow() override;
    void Refresh() override;

private:
    void OnClicked();
    Engine::Task<> Construct();

    Engine::Ref<Engine::Button> _constructionButton;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _constructionTimer;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _constructionState;
    PriceDisplays _costDisplay;
    TextRef _constructionDurationText;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Unlockables::LockedDisplayView> _lockedDisplayView;
};

// Shows the level of the building, and lets the player start or skip an upgrade.
class BuildingUpgradeDisplay : public ARefreshingModuleDisplay<UpgradingModule> {
public:
    enum class UpgradingState { Locked = 0, MaxLevel = 1, Available = 2, Upgrading = 3 };
    static void Describe(Engine::TypeBuilder<BuildingUpgradeDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override { RequireCurrencies(true); }
    void OnHide() override { RequireCurrencies(false); }
    void DisplayModule(UpgradingModule& module) override;
    void Refresh() override;

private:
    UpgradingState FindState() const;
    void RequireCurrencies(bool isVisible) const;
    void OnSkipClicked();
    Engine::Task<> Upgrade();

    TextRef _level;
    TextRef _upgradeDurationText;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _upgradingState;
    Engine::Ref<Engine::Button> _upgradeButton;
    Engine::Ref<Engine::Button> _skipUpgradeButton;
    PriceDisplays _upgradeCostDisplay;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _upgradeTimer;
    TextRef _stageUnlockText;
    ToggleRef _hasEnoughCurrencyForUpgradeToggle;
    ToggleRef _isBreakthroughToggle;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    Engine::Ref<Engine::ParticleSystem> _upgradeParticles;
    bool _registerRequiredCurrencies = false;  // if true, the menu shows the balances of the currencies that the next level costs
};

// Shows the price for finishing the running upgrade immediately.
class SkipUpgradeDisplay : public ABaseBuildingModuleDisplay<UpgradingModule> {
public:
    static void Describe(Engine::TypeBuilder<SkipUpgradeDisplay>& type);

protected:
    void OnShow() override;
    void OnFrame() override;
    void DisplayModule(UpgradingModule& module) override;

private:
    Engine::Task<> Skip();

    Engine::Ref<Engine::Button> _skipButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _skipCostDisplay;
    Orvo::View::ToggleRef _isFreeToggle;
    bool _closeWindow = true;
};

// Shows the bonuses for battles that grow with the level of the building, at the current and at the next level.
class BuildingModifiersDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingModifiersDisplay>& type);

protected:
    void DisplayBuilding(BuildingDefinition& building) override;

private:
    void Refresh();

    Orvo::CustomUI::DynamicStageObjectList<Level::LevelableModifierValueDisplay> _rows;
    ToggleRef _hasNextLevelToggle;
};

// Shows how much health the next level of the building adds to the player's hero.
class BuildingUpgradeHealthChangeDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingUpgradeHealthChangeDisplay>& type);

protected:
    void DisplayBuilding(BuildingDefinition& building) override;

private:
    void Refresh();

    TextRef _healthIncrement;
    ToggleRef _hasChange;
};

}  // namespace Entities::Buildings
