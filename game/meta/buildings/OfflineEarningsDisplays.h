/*
 * Declares the UI for a building's offline earnings: a controller for one entry and two displays
 * that pass entries to it. Both displays do their main work in Refresh, which reads the current
 * state of the module. The widget types are only forward declared here, so code that uses a widget
 * must include its header.
 */
#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/OfflineEarningsModule.h"

namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::CustomUI {
class AProgressBarController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

namespace Entities::Buildings {

// Shows one entry of a building's offline earnings and the amount that can be claimed. All widgets are optional.
class OfflineEarningsEntryDisplayController : public Engine::Component {
public:
    // Selects the state of _entryTypeMultistate. Currency also covers entries that are neither
    // materials nor blueprints.
    enum class EntryType { Currency = 0, Material = 1, Blueprints = 2 };
    static void Describe(Engine::TypeBuilder<OfflineEarningsEntryDisplayController>& type);
    // data must belong to entry, and entry to module, because the amounts of one are combined with
    // the level of the other.
    void SetEntry(const AOfflineEarningsEntry& entry, const OfflineEarningsModule::RewardData& data, const OfflineEarningsModule& module);

private:
    TextRef _amountPerIntervalText;
    TextRef _nextAmountPerIntervalText;  // at the next level
    TextRef _currentAmountText;
    TextRef _maxAmountText;
    TextRef _unlockedAtLevelText;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _progressBar;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _entryTypeMultistate;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    ToggleRef _isLockedToggle;
    // Off if there is no next level or if it earns the same amount.
    ToggleRef _hasNextLevelToggle;
};

// The list follows the number of entries, unlike the fixed displays of
// OfflineEarningsRewardsDisplay.
class OfflineEarningsDisplay : public ARefreshingModuleDisplay<OfflineEarningsModule> {
public:
    static void Describe(Engine::TypeBuilder<OfflineEarningsDisplay>& type);

protected:
    void OnCreate() override;
    void DisplayModule(OfflineEarningsModule& module) override;
    void Refresh() override;

private:
    void OnClaimClicked();

    Engine::Ref<Engine::Button> _claimAllButton;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _fullGenerationTimer;
    ToggleRef _isClaimableToggle;
    ToggleRef _isAllGeneratedToggle;
    Orvo::CustomUI::DynamicStageObjectList<OfflineEarningsEntryDisplayController> _rewardEntries;
};

// Shows the entries in a fixed number of displays.
class OfflineEarningsRewardsDisplay : public ARefreshingModuleDisplay<OfflineEarningsModule> {
public:
    static void Describe(Engine::TypeBuilder<OfflineEarningsRewardsDisplay>& type);

protected:
    void Refresh() override;

private:
    std::vector<Engine::Ref<OfflineEarningsEntryDisplayController>> _entryDisplays;
};

}  // namespace Entities::Buildings
