#include "game/meta/buildings/CurrencyGeneratorDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Entities::Buildings {

using Orvo::Rewards::FlyInClaimMetaData;

// StorageEntry

void StorageEntry::OnCreate() {
    if (_claimButton) _claimButton->Clicked.AddListener({this, [this] { _clicked.Dispatch(*this); }});
}
void StorageEntry::SetCurrency(const CurrencyAmount& amount) {
    if (_currencyDisplay) _currencyDisplay->SetAmount(amount);
}
void StorageEntry::SetTimerId(const std::string& timerID) {
    if (_currentGenerationTimer) _currentGenerationTimer->SetTimerID(timerID);
}
void StorageEntry::SetState(State state) {
    if (_currencyState) _currencyState->ApplyState(state);
}
void StorageEntry::SetExpiration(bool visible, const std::string& timerID) {
    Orvo::View::SetToggle(_expirationStateToggle, visible);
    if (_expirationTimer) _expirationTimer->SetTimerID(timerID);
}

// CurrencyGeneratorDisplay

void CurrencyGeneratorDisplay::OnCreate() {
    ARefreshingModuleDisplay::OnCreate();
    if (_claimAllButton) _claimAllButton->Clicked.AddListener({this, &CurrencyGeneratorDisplay::OnClaimAllClicked});
    _storageList.OnButtonClickedIndex.AddListener({this, &CurrencyGeneratorDisplay::OnSlotClicked});
}

void CurrencyGeneratorDisplay::Refresh() {
    CurrencyGeneratorModule* module = Module();
    if (!module) return;
    module->MarkAsSeen();
    Orvo::View::SetToggle(_isClaimableToggle, module->CanClaimReward());
    int places = module->MaxUnlockableStorage();
    _storageList.UpdateActiveStates(places);
    for (int i = 0; i < places; ++i) ShowSlot(_storageList[i], i);
}

void CurrencyGeneratorDisplay::ShowSlot(StorageEntry& entry, int index) const {
    using State = StorageEntry::State;
    const CurrencyGeneratorModule& module = *Module();
    int filled = module.GeneratedStorageCount();
    bool isLocked = index >= module.CurrentStorageLimit() && index >= filled;
    entry.SetCurrency(module.CurrentReward());
    entry.SetTimerId(module.TimerId());
    entry.SetState(isLocked ? State::Locked : index < filled ? State::ReadyToClaim : index == filled ? State::Generating : State::Empty);
    if (isLocked) entry.SetUnlockInLevel(module.GetRequiredLevelForStorage(index));
    entry.SetExpiration(index < filled && module.HasExpiration(), module.GetExpirationTimerId(index));
}

void CurrencyGeneratorDisplay::OnClaimAllClicked() {
    if (Module()) Module()->ClaimAllRewards(std::make_shared<FlyInClaimMetaData>(&_storageList[0].GetTransform()));
}
void CurrencyGeneratorDisplay::OnSlotClicked(int index) {
    if (!Module() || index < 0 || index >= Module()->GeneratedStorageCount()) return;
    Module()->TryClaimReward(index, std::make_shared<FlyInClaimMetaData>(&_storageList[index].GetTransform()));
}

// Preview of the next level

void UpgradePreviewDisplay::SetValues(std::string currentValue, std::string nextValue) {
    GetObject().SetActive(currentValue != nextValue);
    Orvo::View::SetText(_currentValue, std::move(currentValue));
    Orvo::View::SetText(_nextValue, std::move(nextValue));
}

void CurrencyGeneratorUpgradePreviewDisplay::Refresh() {
    if (!Module()) return;
    CurrencyGeneratorModule& module = *Module();
    auto* upgrading = module.TryGetModule<UpgradingModule>();
    int level = upgrading ? std::max(upgrading->CurrentLevel(), 1) : 1;
    if (_rewardDisplay) _rewardDisplay->SetAmount(module.GetRewardForLevel(level));
    if (!upgrading || upgrading->IsMaxLevel()) return;
    auto show = [&](const Preview& preview, auto valueAt) {
        if (preview) preview->SetValues(valueAt(level), valueAt(level + 1));
    };
    show(_levelPreview, [](int at) { return std::to_string(at); });
    show(_generationTimePreview, [&](int at) {
        Orvo::TimeSpan time = module.GetUpgradeTime(at);
        return _generationTimeFormatter ? _generationTimeFormatter->Format(time) : Orvo::ToText(time);
    });
    show(_storagePreview, [&](int at) { return Orvo::Utils::FormatHelper::FormatLargeNumber(module.GetStorageLimit(at)); });
    show(_rewardPreview, [&](int at) { return module.GetRewardForLevel(at).GetFormattedValue(); });
}

// Skipping the wait

void SkipGenerationWithAdDisplay::OnCreate() {
    ASkipGenerationDisplay::OnCreate();
    if (_finishNowVideoButton) _finishNowVideoButton->Clicked.AddListener({this, &SkipGenerationWithAdDisplay::Watch});
}
Engine::Task<> SkipGenerationWithAdDisplay::Watch() {
    if (!Module() || !Module()->IsSkipAvailable()) co_return;
    Engine::Ref<SkipGenerationWithAdModule> module = Module();  // the display may show another building after the video ad
    std::string location = Building()->UniqueID() + "_skip_generation";
    auto portion = Orvo::Rewards::CurrencyRewardsExtensionMethods::ToRewardInstance(module->TryGetModule<CurrencyGeneratorModule>()->CurrentReward());
    if (!co_await Orvo::Skipits::SkipitsManager::SkipOrWatch(location, &_finishNowVideoButton->GetTransform(), portion)) {
        Orvo::Adverts::CallWhenRewardArrives(location, *this, {this, [this, module] {
                                                                   if (module == Module()) Watch();
                                                               }});
        co_return;
    }
    if (module && module->IsSkipAvailable()) module->TrySkipNow();
    // If the portion was completed during the video ad, the player can use the reward of the ad for a later portion.
    else if (auto* ads = Orvo::Core::AGame::Service<Orvo::Adverts::IAds>()) ads->KeepReward(location);
}

void SkipGenerationWithCurrencyDisplay::OnCreate() {
    ASkipGenerationDisplay::OnCreate();
    if (_finishNowButton) _finishNowButton->Clicked.AddListener({this, &SkipGenerationWithCurrencyDisplay::OnClicked});
}
void SkipGenerationWithCurrencyDisplay::OnClicked() {
    if (Module()) Module()->TrySkipNow();
}
void SkipGenerationWithCurrencyDisplay::Refresh() {
    ASkipGenerationDisplay::Refresh();
    if (Module() && Module()->IsSkipAvailable() && _finishNowCurrencyDisplay)
        _finishNowCurrencyDisplay->SetAmount(Module()->FinishNowForCurrencyAmount());
}

void StorageEntry::Describe(Engine::TypeBuilder<StorageEntry>& type) {
    using Display = StorageEntry;
    type.Fields<&Display::_currencyDisplay, &Display::_currentGenerationTimer, &Display::_expirationTimer, &Display::_claimButton,
                &Display::_unlockInLevelText, &Display::_expirationStateToggle>();
    type.Field<&Display::_currencyState>().Shows<StorageEntry::State>();
}
void CurrencyGeneratorDisplay::Describe(Engine::TypeBuilder<CurrencyGeneratorDisplay>& type) {
    using Display = CurrencyGeneratorDisplay;
    DescribeModuleDisplay(type);
    type.Fields<&Display::_claimAllButton, &Display::_isClaimableToggle, &Display::_storageList>();
}
void UpgradePreviewDisplay::Describe(Engine::TypeBuilder<UpgradePreviewDisplay>& type) {
    using Display = UpgradePreviewDisplay;
    type.Fields<&Display::_currentValue, &Display::_nextValue>();
}
void CurrencyGeneratorUpgradePreviewDisplay::Describe(Engine::TypeBuilder<CurrencyGeneratorUpgradePreviewDisplay>& type) {
    using Display = CurrencyGeneratorUpgradePreviewDisplay;
    DescribeModuleDisplay(type);
    type.Fields<&Display::_levelPreview, &Display::_generationTimePreview, &Display::_storagePreview, &Display::_generationTimeFormatter,
                &Display::_rewardPreview, &Display::_rewardDisplay>();
}
void SkipGenerationWithAdDisplay::Describe(Engine::TypeBuilder<SkipGenerationWithAdDisplay>& type) {
    using Display = SkipGenerationWithAdDisplay;
    DescribeSkipDisplay(type);
    type.Field<&Display::_finishNowVideoButton>();
}
void SkipGenerationWithCurrencyDisplay::Describe(Engine::TypeBuilder<SkipGenerationWithCurrencyDisplay>& type) {
    using Display = SkipGenerationWithCurrencyDisplay;
    DescribeSkipDisplay(type);
    type.Fields<&Display::_finishNowButton, &Display::_finishNowCurrencyDisplay>();
}

}  // namespace Entities::Buildings
