/*
 * Shows the offline earnings of a building in UI widgets. Two displays read the same kind of
 * module: one has a claim button, a timer and a list sized to the number of entries, the other
 * fills a fixed set of displays. Both pass each entry that isn't null, together with its
 * RewardData, to SetEntry, which writes the numbers, toggles, progress and currency. No amounts
 * are kept here, so each Refresh reads them from the module again.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/OfflineEarningsModule.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Buildings {

using Orvo::View::SetNumber;
using Orvo::View::SetToggle;

// Shows one entry of a building's offline earnings and the amount that can be claimed. All widgets are optional.
class OfflineEarningsEntryDisplayController : public Engine::Component {
public:
    enum class EntryType { Currency = 0, Material = 1, Blueprints = 2 };
    static void Describe(Engine::TypeBuilder<OfflineEarningsEntryDisplayController>& type) {
        using Self = OfflineEarningsEntryDisplayController;
        type.Fields<&Self::_amountPerIntervalText, &Self::_nextAmountPerIntervalText, &Self::_currentAmountText, &Self::_maxAmountText,
                    &Self::_unlockedAtLevelText, &Self::_progressBar, &Self::_entryTypeMultistate, &Self::_currencyDisplay, &Self::_isLockedToggle,
                    &Self::_hasNextLevelToggle>();
    }
    // The amounts come from data, but the level comes from module, so data must be fetched from
    // the same module just before the call.
    void SetEntry(const AOfflineEarningsEntry& entry, const OfflineEarningsModule::RewardData& data, const OfflineEarningsModule& module) {
        int currentLevel = module.CurrentLevel();
        int amount = currentLevel < 1 ? 0 : data.AmountPerInterval;  // an unfinished building earns nothing
        SetNumber(_amountPerIntervalText, amount);
        // GetAmountPerInterval returns 0 below the unlock level. An entry that unlocks at level 3
        // therefore has a next amount of 0 at level 1, and its first real one at level 2.
        int nextAmount = entry.GetAmountPerInterval(currentLevel + 1);
        SetNumber(_nextAmountPerIntervalText, nextAmount);
        // Off at the last level, and also if the upgrade wouldn't change the amount, for example
        // because both levels round to 3.
        SetToggle(_hasNextLevelToggle, module.HasNextLevel() && nextAmount != amount);
        SetNumber(_currentAmountText, data.CurrentAmount);
        SetNumber(_maxAmountText, data.MaxAmount);
        // MaxAmount is 0 while the entry is locked, hence SafeRatio instead of a plain division.
        // The casts keep the fraction, which an integer division of 3 by 8 would lose.
        if (_progressBar)
            _progressBar->SetProgress(Orvo::View::SafeRatio(static_cast<float>(data.CurrentAmount), static_cast<float>(data.MaxAmount)));
        SetToggle(_isLockedToggle, currentLevel < entry.UnlockedAtLevel());
        SetNumber(_unlockedAtLevelText, entry.UnlockedAtLevel());
        auto* currency = Engine::As<const CurrencyOfflineEarningsEntry>(&entry);
        auto* equipment = Orvo::Core::AGame::Service<Equipment::SocketedEquipmentManager>();
        bool isMaterial = Engine::Is<const MaterialsOfflineEarningsEntry>(&entry),
             isBlueprint = Engine::Is<const BlueprintOfflineEarningsEntry>(&entry);
        // Currency is the fallback: a new type of entry appears as Currency until it gets its own
        // case here.
        if (_entryTypeMultistate)
            _entryTypeMultistate->ApplyState(isMaterial ? EntryType::Material : isBlueprint ? EntryType::Blueprints : EntryType::Currency);
        if (_currencyDisplay && currency) _currencyDisplay->SetCurrencyDefinition(currency->CurrencyDefinition());
        // A blueprint entry has no currency of its own, because the types are drawn only when the
        // reward is generated. A general currency stands for all of them.
        if (_currencyDisplay && isBlueprint && equipment) _currencyDisplay->SetCurrencyDefinition(equipment->UnknownBlueprintCurrency());
    }

private:
    TextRef _amountPerIntervalText;
    TextRef _nextAmountPerIntervalText;  // the amount that one interval earns at the next level of the building
    TextRef _currentAmountText;
    TextRef _maxAmountText;
    TextRef _unlockedAtLevelText;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _progressBar;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _entryTypeMultistate;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    ToggleRef _isLockedToggle;
    ToggleRef _hasNextLevelToggle;
};

// Shows all entries of a building and claims them together with one button.
class OfflineEarningsDisplay : public ARefreshingModuleDisplay<OfflineEarningsModule> {
public:
    static void Describe(Engine::TypeBuilder<OfflineEarningsDisplay>& type) {
        using Self = OfflineEarningsDisplay;
        DescribeModuleDisplay(type);
        type.Fields<&Self::_claimAllButton, &Self::_fullGenerationTimer, &Self::_isClaimableToggle, &Self::_isAllGeneratedToggle,
                    &Self::_rewardEntries>();
    }

protected:
    void OnCreate() override {
        ARefreshingModuleDisplay::OnCreate();
        // Added here and not in DisplayModule, so that displaying another module doesn't add the
        // listener again. OnClaimClicked asks for Module() at the time of the click for the same
        // reason.
        if (_claimAllButton) _claimAllButton->Clicked.AddListener({this, &OfflineEarningsDisplay::OnClaimClicked});
    }
    void DisplayModule(OfflineEarningsModule& module) override {
        // The timer ID contains the ID of the building, so it has to be set for each module that
        // is displayed.
        if (_fullGenerationTimer) _fullGenerationTimer->SetTimerID(module.FullGenerationTimerId());
        ARefreshingModuleDisplay::DisplayModule(module);
    }
    void Refresh() override {
        const OfflineEarningsModule* module = Module();
        if (!module) return Debug::LogWarning("OfflineEarningsModule is not set.", this);
        SetToggle(_isClaimableToggle, module->IsClaimable());
        if (_claimAllButton) _claimAllButton->SetInteractable(module->IsClaimable());
        SetToggle(_isAllGeneratedToggle, module->IsAllGenerated());
        const auto& entries = module->Rewards();
        // Adjusts the list before the loop indexes it. Null entries are counted too, so that index
        // i means the same entry in both lists.
        _rewardEntries.UpdateActiveStates(static_cast<int>(entries.size()));
        for (int i = 0; i < std::ssize(entries); ++i) {
            if (entries[i]) _rewardEntries[i].SetEntry(*entries[i], module->GetDataForRewardEntry(*entries[i]), *module);
        }
    }

private:
    void OnClaimClicked() {
        if (Module()) Module()->Claim();
        else Debug::LogWarning("OfflineEarningsModule is not set.", this);
    }

    Engine::Ref<Engine::Button> _claimAllButton;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _fullGenerationTimer;
    ToggleRef _isClaimableToggle;
    ToggleRef _isAllGeneratedToggle;
    Orvo::CustomUI::DynamicStageObjectList<OfflineEarningsEntryDisplayController> _rewardEntries;
};

// Shows the offline earnings of a building. Designers place one display for each kind of reward.
class OfflineEarningsRewardsDisplay : public ARefreshingModuleDisplay<OfflineEarningsModule> {
public:
    static void Describe(Engine::TypeBuilder<OfflineEarningsRewardsDisplay>& type) {
        DescribeModuleDisplay(type);
        type.Field<&OfflineEarningsRewardsDisplay::_entryDisplays>();
    }

protected:
    void Refresh() override {
        if (!Module()) return;
        const auto& entries = Module()->Rewards();
        // Pairs display i with entry i. With 3 displays and 2 entries the third display is hidden;
        // with 4 entries the fourth isn't shown.
        for (std::size_t i = 0; i < _entryDisplays.size(); ++i) {
            if (!_entryDisplays[i]) continue;
            // The index is checked first, because there may be fewer entries than displays. A null
            // entry hides its display as well.
            bool isShown = i < entries.size() && entries[i];
            _entryDisplays[i]->GetObject().SetActive(isShown);
            if (isShown) _entryDisplays[i]->SetEntry(*entries[i], Module()->GetDataForRewardEntry(*entries[i]), *Module());
        }
    }

private:
    std::vector<Engine::Ref<OfflineEarningsEntryDisplayController>> _entryDisplays;
};

}  // namespace Entities::Buildings
