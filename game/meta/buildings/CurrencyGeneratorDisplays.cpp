/*
 * Shows currency generators to the player: the slots of the storage, a preview of the next level,
 * and two ways to skip the wait for a portion. The displays read their values from the module in
 * Refresh() and keep no copy of the generator's state. Clicks go the other way, as calls to the
 * module to claim or to skip. StorageEntry and UpgradePreviewDisplay are passive parts that show
 * what the display above them passes in. A display may have no module, so both refreshing and
 * clicking check for one first.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/ui/widgets/lists/DynamicButtonList.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/SkipGenerationModules.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Entities::Buildings {

using Orvo::Rewards::FlyInClaimMetaData;

// Shows how many more times the player may skip the wait.
template <class TSkipModule>
class ASkipGenerationDisplay : public ARefreshingModuleDisplay<TSkipModule> {
protected:
    // Takes the builder of the derived display, so that each of them can include these shared
    // fields in its own description.
    static void DescribeSkipDisplay(auto& type) {
        ABaseBuildingModuleDisplay<TSkipModule>::DescribeModuleDisplay(type);
        type.template Field<&ASkipGenerationDisplay::_isSkipAvailableToggle>();
        type.Field("remainingFinishNowAvailableCountText", &ASkipGenerationDisplay::_remainingText);
        type.Field("totalFinishNowCountText", &ASkipGenerationDisplay::_totalText);
    }
    void Refresh() override {
        if (!this->Module()) return;
        Orvo::View::SetToggle(_isSkipAvailableToggle, this->Module()->IsSkipAvailable());
        Orvo::View::SetNumber(_remainingText, this->Module()->RemainingFinishNowCount());
        Orvo::View::SetNumber(_totalText, this->Module()->FinishNowCount());
    }

private:
    ToggleRef _isSkipAvailableToggle;
    TextRef _remainingText, _totalText;
};

// Shows one slot of a generator's storage.
class StorageEntry : public Engine::Component, public Orvo::CustomUI::IClickableComponent {
public:
    enum class State { Locked = 0, Empty = 1, Generating = 2, ReadyToClaim = 3 };
    static void Describe(Engine::TypeBuilder<StorageEntry>& type) {
        using Display = StorageEntry;
        type.Fields<&Display::_currencyDisplay, &Display::_currentGenerationTimer, &Display::_expirationTimer, &Display::_claimButton,
                    &Display::_unlockInLevelText, &Display::_expirationStateToggle>();
        type.Field<&Display::_currencyState>().Shows<StorageEntry::State>();
    }

    // The currency display, the state control and the timers are optional: the setters skip a part
    // that isn't assigned.
    void SetCurrency(const CurrencyAmount& amount) {
        if (_currencyDisplay) _currencyDisplay->SetAmount(amount);
    }
    void SetTimerId(const std::string& timerID) {
        if (_currentGenerationTimer) _currentGenerationTimer->SetTimerID(timerID);
    }
    void SetState(State state) {
        if (_currencyState) _currencyState->ApplyState(state);
    }
    void SetUnlockInLevel(int level) { Orvo::View::SetNumber(_unlockInLevelText, level); }
    void SetExpiration(bool visible, const std::string& timerID) {
        Orvo::View::SetToggle(_expirationStateToggle, visible);
        if (_expirationTimer) _expirationTimer->SetTimerID(timerID);
    }
    Engine::Signal<IClickableComponent&>& OnClicked() override { return _clicked; }

protected:
    void OnCreate() override {
        // Passes the entry itself along with the click, so that the receiver can tell which slot
        // it was.
        if (_claimButton) _claimButton->Clicked.AddListener({this, [this] { _clicked.Dispatch(*this); }});
    }

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _currencyState;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _currentGenerationTimer;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _expirationTimer;
    Engine::Ref<Engine::Button> _claimButton;
    TextRef _unlockInLevelText;
    ToggleRef _expirationStateToggle;
    Engine::Signal<IClickableComponent&> _clicked;
};

// Shows the storage of a generator as a list of slots, and claims a single slot or all of them.
class CurrencyGeneratorDisplay : public ARefreshingModuleDisplay<CurrencyGeneratorModule> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorDisplay>& type) {
        using Display = CurrencyGeneratorDisplay;
        DescribeModuleDisplay(type);
        type.Fields<&Display::_claimAllButton, &Display::_isClaimableToggle, &Display::_storageList>();
    }

protected:
    void OnCreate() override {
        ARefreshingModuleDisplay::OnCreate();
        if (_claimAllButton) _claimAllButton->Clicked.AddListener({this, &CurrencyGeneratorDisplay::OnClaimAllClicked});
        _storageList.OnButtonClickedIndex.AddListener({this, &CurrencyGeneratorDisplay::OnSlotClicked});
    }
    void Refresh() override {
        CurrencyGeneratorModule* module = Module();
        if (!module) return;
        // Displaying the generator is enough to count as seen; no click is needed.
        module->MarkAsSeen();
        Orvo::View::SetToggle(_isClaimableToggle, module->CanClaimReward());
        // Includes slots that a higher level still has to unlock, so the player sees them as
        // locked.
        int slotCount = module->MaxUnlockableStorage();
        // The list has to be brought to the right size before its entries are accessed by index
        // below.
        _storageList.UpdateActiveStates(slotCount);
        for (int i = 0; i < slotCount; ++i) ShowSlot(_storageList[i], i);
    }

private:
    // Derives the look of a slot from its index. With 5 slots, a limit of 3 and 2 filled, slots 0
    // and 1 are ready to claim, slot 2 is generating, and slots 3 and 4 are locked. With none
    // filled, slot 0 is generating and slots 1 and 2 are empty.
    void ShowSlot(StorageEntry& entry, int index) const {
        using State = StorageEntry::State;
        const CurrencyGeneratorModule& module = *Module();
        int filledSlots = module.GeneratedStorageCount();
        // A filled slot is never shown as locked, even above the limit: with a limit of 2 and 3
        // filled, slot 2 can still be claimed.
        bool isLocked = index >= module.CurrentStorageLimit() && index >= filledSlots;
        entry.SetCurrency(module.CurrentReward());
        entry.SetTimerId(module.TimerId());
        // Locked has to be tested first. If the storage is full with 3 of 3, index 3 equals
        // filledSlots and would otherwise be shown as generating.
        entry.SetState(isLocked               ? State::Locked
                       : index < filledSlots  ? State::ReadyToClaim
                       : index == filledSlots ? State::Generating
                                              : State::Empty);
        if (isLocked) entry.SetUnlockInLevel(module.GetRequiredLevelForStorage(index));
        // Just the filled slots can show an expiration, since an unfinished portion has nothing to
        // lose yet.
        entry.SetExpiration(index < filledSlots && module.HasExpiration(), module.GetExpirationTimerId(index));
    }
    void OnClaimAllClicked() {
        // One claim covers all slots, so the first slot stands for them as the origin; a click on
        // a single slot uses that slot's own transform.
        if (Module()) Module()->ClaimAllRewards(std::make_shared<FlyInClaimMetaData>(&_storageList[0].GetTransform()));
    }
    void OnSlotClicked(int index) {
        // Filled slots occupy the lowest indexes, so with 2 filled a click on index 2 or above
        // does nothing.
        if (!Module() || index < 0 || index >= Module()->GeneratedStorageCount()) return;
        Module()->TryClaimReward(index, std::make_shared<FlyInClaimMetaData>(&_storageList[index].GetTransform()));
    }

    Engine::Ref<Engine::Button> _claimAllButton;
    ToggleRef _isClaimableToggle;
    Orvo::CustomUI::DynamicButtonList<StorageEntry> _storageList;
};

// Shows a value at the current and at the next level. Hidden if they are equal.
class UpgradePreviewDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<UpgradePreviewDisplay>& type) {
        using Display = UpgradePreviewDisplay;
        type.Fields<&Display::_currentValue, &Display::_nextValue>();
    }
    void SetValues(std::string currentValue, std::string nextValue) {
        // The comparison has to come before the texts are set, because both strings are moved from
        // there.
        GetObject().SetActive(currentValue != nextValue);
        Orvo::View::SetText(_currentValue, std::move(currentValue));
        Orvo::View::SetText(_nextValue, std::move(nextValue));
    }

private:
    TextRef _currentValue;
    TextRef _nextValue;
};

// Shows what the next level of a generator improves.
class CurrencyGeneratorUpgradePreviewDisplay : public ARefreshingModuleDisplay<CurrencyGeneratorModule> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorUpgradePreviewDisplay>& type) {
        using Display = CurrencyGeneratorUpgradePreviewDisplay;
        DescribeModuleDisplay(type);
        type.Fields<&Display::_levelPreview, &Display::_generationTimePreview, &Display::_storagePreview, &Display::_generationTimeFormatter,
                    &Display::_rewardPreview, &Display::_rewardDisplay>();
    }

protected:
    void Refresh() override {
        if (!Module()) return;
        CurrencyGeneratorModule& module = *Module();
        auto* upgrading = module.TryGetModule<UpgradingModule>();
        // Level 0 and a missing UpgradingModule are both treated as level 1, so at level 0 the
        // preview compares levels 1 and 2.
        int level = upgrading ? std::max(upgrading->CurrentLevel(), 1) : 1;
        // Set before the return below, so the current reward also appears at the maximum level or
        // without upgrades.
        if (_rewardDisplay) _rewardDisplay->SetAmount(module.GetRewardForLevel(level));
        if (!upgrading || upgrading->IsMaxLevel()) return;
        // Formats both levels with the same function and compares the finished texts. A storage
        // limit of 4 at both levels hides that preview, and so do different values that are
        // formatted alike.
        auto show = [&](const Preview& preview, auto valueAt) {
            if (preview) preview->SetValues(valueAt(level), valueAt(level + 1));
        };
        show(_levelPreview, [](int at) { return std::to_string(at); });
        show(_generationTimePreview, [&](int at) {
            Orvo::TimeSpan time = module.GetUpgradeTime(at);
            // The formatter is optional; without it the time is shown in the general text form.
            return _generationTimeFormatter ? _generationTimeFormatter->Format(time) : Orvo::ToText(time);
        });
        show(_storagePreview, [&](int at) { return Orvo::Utils::FormatHelper::FormatLargeNumber(module.GetStorageLimit(at)); });
        show(_rewardPreview, [&](int at) { return module.GetRewardForLevel(at).GetFormattedValue(); });
    }

private:
    using Preview = Engine::Ref<UpgradePreviewDisplay>;
    Preview _levelPreview, _generationTimePreview, _storagePreview, _rewardPreview;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _generationTimeFormatter;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _rewardDisplay;
};

// Lets the player skip the wait for the current portion by watching a video ad.
class SkipGenerationWithAdDisplay : public ASkipGenerationDisplay<SkipGenerationWithAdModule> {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithAdDisplay>& type) {
        using Display = SkipGenerationWithAdDisplay;
        DescribeSkipDisplay(type);
        type.Field<&Display::_finishNowVideoButton>();
    }

protected:
    void OnCreate() override {
        ASkipGenerationDisplay::OnCreate();
        if (_finishNowVideoButton) _finishNowVideoButton->Clicked.AddListener({this, &SkipGenerationWithAdDisplay::Watch});
    }

private:
    // Runs across a wait of unknown length, so everything learned before the co_await is checked
    // again after it. The skip itself happens at the end, once the ad has been accepted as watched
    // or skipped.
    Engine::Task<> Watch() {
        if (!Module() || !Module()->IsSkipAvailable()) co_return;
        Engine::Ref<SkipGenerationWithAdModule> module = Module();  // the display may show another building after the video ad
        std::string location = Building()->UniqueID() + "_skip_generation";
        // Taken before the wait, so it describes the portion that the player was offered on the
        // click.
        auto portion =
            Orvo::Rewards::CurrencyRewardsExtensionMethods::ToRewardInstance(module->TryGetModule<CurrencyGeneratorModule>()->CurrentReward());
        if (!co_await Orvo::Skipits::SkipitsManager::SkipOrWatch(location, &_finishNowVideoButton->GetTransform(), portion)) {
            // The reward may still arrive later. Watch() then starts again, but only if the
            // display still shows the same module, so that the reward isn't used on another
            // generator.
            Orvo::Adverts::CallWhenRewardArrives(location, *this, {this, [this, module] {
                                                                       if (module == Module()) Watch();
                                                                   }});
            co_return;
        }
        // The module may be gone, or no longer skippable, after the wait.
        if (module && module->IsSkipAvailable()) module->TrySkipNow();
        // If the portion was completed during the video ad, the player can use the reward of the ad for a later portion.
        else if (auto* ads = Orvo::Core::AGame::Service<Orvo::Adverts::IAds>()) ads->KeepReward(location);
    }

    Engine::Ref<Engine::Button> _finishNowVideoButton;
};

// Offers the same skip for a price in currency, which is shown next to the button.
class SkipGenerationWithCurrencyDisplay : public ASkipGenerationDisplay<SkipGenerationWithCurrencyModule> {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithCurrencyDisplay>& type) {
        using Display = SkipGenerationWithCurrencyDisplay;
        DescribeSkipDisplay(type);
        type.Fields<&Display::_finishNowButton, &Display::_finishNowCurrencyDisplay>();
    }

protected:
    void OnCreate() override {
        ASkipGenerationDisplay::OnCreate();
        if (_finishNowButton) _finishNowButton->Clicked.AddListener({this, &SkipGenerationWithCurrencyDisplay::OnClicked});
    }
    void Refresh() override {
        ASkipGenerationDisplay::Refresh();
        // The price is asked for only while a skip is possible; otherwise the last amount stays in
        // the display.
        if (Module() && Module()->IsSkipAvailable() && _finishNowCurrencyDisplay)
            _finishNowCurrencyDisplay->SetAmount(Module()->FinishNowForCurrencyAmount());
    }

private:
    void OnClicked() {
        // Checks just for a module and leaves it to TrySkipNow() to decide whether the skip can
        // happen.
        if (Module()) Module()->TrySkipNow();
    }

    Engine::Ref<Engine::Button> _finishNowButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _finishNowCurrencyDisplay;
};

}  // namespace Entities::Buildings
