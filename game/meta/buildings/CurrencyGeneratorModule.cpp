/*
 * Generates currency from the saved start time of the current portion, so that time spent with the
 * game closed counts too. Generation begins at level 1. From then on timer events, level changes
 * and claims lead to UpdateGeneration, which drops expired portions, adds finished ones and starts
 * the next timer. Claim takes portions out, hands over their reward and updates again, because
 * slots are free. Listeners may call back into the module or terminate it at many points, so flags
 * mark the running operation and _data is checked again after events are sent.
 */
#include "game/meta/buildings/CurrencyGeneratorModule.h"

#include "engine/Log.h"
#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::TimeSpan;
using Orvo::Core::AGame;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Saving::DirtyFlag;
using Orvo::Timer::TimerState;
namespace TimerUtils = Orvo::Timer::TimerUtils;

ABuildingModule::ModuleTypes CurrencyGeneratorModule::GetDependencies() const { return {typeid(UpgradingModule)}; }

int CurrencyGeneratorModule::CurrentLevel() const { return UpgradingModule::LevelOf(OwnerBuilding()); }

CurrencyGeneratorModule::GenerationConfig CurrencyGeneratorModule::GetUpgradeConfig(int level) const {
    // Levels count from 1, the list from 0. Level 0 uses the first entry and high levels the last:
    // with three entries, level 5 gives index 2. An empty list is excluded first, because
    // std::clamp is undefined for the bounds 0 and -1.
    if (!_upgrades.empty()) return _upgrades[std::clamp<int>(level - 1, 0, static_cast<int>(_upgrades.size()) - 1)];
    Debug::LogWarning("No upgrades defined for CurrencyGeneratorBuildingModule.");
    // The default storage limit is 0, so the storage counts as full and nothing is generated.
    return {};
}

int CurrencyGeneratorModule::MaxUnlockableStorage() const {
    // Searches all entries instead of taking the last one, so the limits needn't rise with the
    // level. std::ranges::max requires a range that isn't empty.
    return _upgrades.empty() ? 0 : std::ranges::max(_upgrades, {}, &GenerationConfig::StorageLimit).StorageLimit;
}

int CurrencyGeneratorModule::GetRequiredLevelForStorage(int storageIndex) const {
    // The slot with index n needs a limit of at least n + 1. With the limits 2, 2 and 4, slot 2 is
    // first covered by the entry at index 2, which is level 3.
    auto firstEnough = std::ranges::find_if(_upgrades, [&](const GenerationConfig& upgrade) { return upgrade.StorageLimit > storageIndex; });
    return firstEnough == _upgrades.end() ? -1 : static_cast<int>(firstEnough - _upgrades.begin()) + 1;
}

std::optional<Orvo::DateTime> CurrencyGeneratorModule::GenerationStart() const {
    if (!_data || !_data->CurrentGenerationStart) return std::nullopt;
    return _data->CurrentGenerationStart->UTC();
}

std::string CurrencyGeneratorModule::GetExpirationTimerId(int index) const {
    // Timers are added as slots come into use, and none exist without expiration, so a valid slot
    // may have no timer yet.
    return index >= 0 && index < std::ssize(_expirationTimers) ? _expirationTimers[index].TimerID() : "";
}

void CurrencyGeneratorModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    auto* upgrading = TryGetModule<UpgradingModule>();
    if (!upgrading) return Debug::LogError("UpgradingModule is required for CurrencyGeneratorBuildingModule to function properly.");
    _data = &building.GetOrCreateDataModule<CurrencyGeneratorData>();
    _subscriptions.Listen(upgrading->LevelChanged, {this, &CurrencyGeneratorModule::OnLevelChanged});
    // At level 0 nothing starts yet. OnLevelChanged does it when the first level is reached.
    if (CurrentLevel() > 0) InitializeGeneration();
}

void CurrencyGeneratorModule::InitializeGeneration() {
    // Must be set before UpdateGeneration, which otherwise returns immediately.
    _isInitialized = true;
    // The ID depends only on the building, so a timer saved in an earlier session has the same
    // one.
    _generationTimer.Enable(OwnerBuilding()->UniqueID() + "_Generation");
    _generationTimer.SignalOnTimerStateChange.AddListener({this, &CurrencyGeneratorModule::UpdateGeneration});
    UpdateGeneration();
    // UpdateGeneration sets these timers only if it adds or removes portions. With a full storage
    // or a portion still in progress, they would otherwise not run.
    UpdateExpirationTimers();
}

void CurrencyGeneratorModule::Terminate() {
    _generationTimer.Dispose();
    for (auto& timer : _expirationTimers) timer.Dispose();
    _expirationTimers.clear();
    // Lets OnLevelChanged start generation again if the module is later initialized with a save in
    // which the building is at level 0.
    _isInitialized = false;
    _data = nullptr;
    ABuildingModule::Terminate();
}

void CurrencyGeneratorModule::OnLevelChanged() {
    if (CurrentLevel() > 0 && !_isInitialized) return InitializeGeneration();
    KeepCurrentPortion();
    // A higher storage limit can make room in a full storage, where no timer is running. This
    // starts the next portion.
    UpdateGeneration();
    // Sent even if nothing was generated, because the stored portions now have the value of the
    // new level.
    InvokeStateChanged();
}

// If portions take longer at the new level, sets the start of the current portion to an earlier time, so that the portion is still ready when its
// running timer ends.
void CurrencyGeneratorModule::KeepCurrentPortion() {
    if (!IsGenerationInProgress()) return;
    // Example: a portion of 30 minutes began 20 minutes ago, and the new level takes 60. The start
    // moves to 50 minutes ago, so a full 60 minutes have passed when the timer ends in 10. With
    // the old start it would be only 30, and no portion would be counted.
    Orvo::DateTime now = TimerUtils::UtcNow(), start = now + RemainingGenerationTime() - GetUpgradeTime(CurrentLevel());
    // A shorter portion time gives a later start. It is ignored, so the time already waited isn't
    // lost.
    if (start >= *GenerationStart()) return;
    _data->CurrentGenerationStart = start;
    _data->SetDirty(DirtyFlag::OnEndOfFrame);
}

void CurrencyGeneratorModule::InvokeStateChanged() {
    StateChanged.Dispatch();
    NotificationStateChanged.Dispatch();
}

void CurrencyGeneratorModule::UpdateGeneration() {
    // Generate starts timers and announces events, whose listeners may lead back here. _isUpdating
    // ends such nested calls.
    if (!_data || !_isInitialized || _isUpdating) return;
    if (Generate()) InvokeStateChanged();
}

bool CurrencyGeneratorModule::Generate() {
    Engine::Busy busy(_isUpdating);
    Orvo::DateTime now = TimerUtils::UtcNow();
    // Done first, because the slots that become free decide whether the storage is full below.
    if (_hasExpiration) RemoveExpired(now);
    if (!_data) return false;  // a listener of CurrencyGeneratorExpiredEvent may have closed the base
    // A running timer is only valid if the saved start time isn't in the future. Otherwise the clock was set back, and the timer would run too long.
    // If the start time is missing, the game was killed after it saved the timer.
    bool isRunning = _generationTimer.IsRunning() && GenerationStart() && *GenerationStart() <= now;
    // The flag is only touched if no timer is running. It is set at once, so later calls don't
    // grant the initial portions again.
    bool isFirst = !isRunning && !std::exchange(_data->FirstInitializationCompleted, true);
    // With 10 minutes per portion and 2 initial slots, the start is 20 minutes ago, and Generate
    // counts 2 finished portions.
    if (isFirst) _data->CurrentGenerationStart = now - GetUpgradeTime(CurrentLevel()) * _initialGeneratedSlotsCount;
    bool generates = !isRunning && !IsStorageFull() && GetUpgradeTime(CurrentLevel()) > TimeSpan::zero();
    if (generates) Generate(now, isFirst);
    return generates;
}

void CurrencyGeneratorModule::Generate(const Orvo::DateTime& now, bool isFirst) {
    const TimeSpan portionTime = GetUpgradeTime(CurrentLevel());
    // A full portion from now on. This remains in place if there is no usable start time or the
    // player has skipped the wait.
    Orvo::DateTime next = now + portionTime;
    std::int64_t newEntries = 0;
    if (auto start = GenerationStart(); start && *start <= now) {  // otherwise the clock was set back
        std::int64_t finishedPortions = TimerUtils::GetPassedCycles(now, portionTime, *start);
        // If the player has skipped the wait, one portion is ready early. Other timers that end early add nothing: they were left by a game that was
        // killed.
        bool isSkipped = finishedPortions == 0 && _isFinishedNow;
        newEntries = isSkipped ? 1 : finishedPortions;
        // Keeps the progress of the portion in work. With a start 25 minutes ago and 10 minutes
        // per portion, 2 are finished and the next is ready at start + 30 minutes, which is in 5
        // minutes.
        if (!isSkipped) next = *start + portionTime * (finishedPortions + 1);
        // Portions above the limit are lost, but next is already set, so the current one keeps its
        // progress. The initial portions aren't limited.
        if (!isFirst && _limitBackgroundGeneration) newEntries = std::min<std::int64_t>(newEntries, _limitBackgroundGenerationCount);
    }
    // The caller has checked that the storage isn't full, so the upper bound is at least 1.
    newEntries = std::clamp<std::int64_t>(newEntries, 0, FreeStorageCount());
    // Every new portion gets the current time, even if it was finished while the game was closed,
    // so its expiration counts from now. Adding at the end keeps the oldest first.
    _data->GeneratedEntries.insert(_data->GeneratedEntries.end(), newEntries, {now});
    if (IsStorageFull()) {
        // Time spent with a full storage earns nothing: without a start time, a whole new portion
        // begins when a slot becomes free.
        _data->CurrentGenerationStart = std::nullopt;
    } else {
        _data->CurrentGenerationStart = next - portionTime;
        _generationTimer.StartTimer(next - now);
    }
    _data->SetDirty(DirtyFlag::OnEndOfFrame);
    UpdateExpirationTimers();
}

void CurrencyGeneratorModule::RemoveExpired(const Orvo::DateTime& now) {
    auto expired =
        std::erase_if(_data->GeneratedEntries, [&](const GeneratedCurrencyData& slot) { return slot.GeneratedTime.UTC() + _expirationTime <= now; });
    if (expired == 0) return;
    _data->SetDirty(DirtyFlag::OnEndOfFrame);
    CurrencyGeneratorExpiredEvent event;
    event.Building = OwnerBuilding();
    event.SlotsExpired = static_cast<int>(expired);
    Orvo::Core::Announce("Generated currency has expired", event);
    // Timers belong to slots, not to portions, so the portions that moved up need their slot's
    // timer set again.
    UpdateExpirationTimers();
}

void CurrencyGeneratorModule::UpdateExpirationTimers() {
    if (!_data || !_hasExpiration) return;
    for (int i = 0; i < CurrentStorageLimit(); ++i) {
        if (i == std::ssize(_expirationTimers)) {
            // The loop visits the slots in order, so at most one timer is missing at each step.
            // Adding to the end of a deque leaves references to the other timers valid.
            auto& added = _expirationTimers.emplace_back(fmt::format("{}_Expiration_{}", OwnerBuilding()->UniqueID(), i));
            added.SignalOnTimerStateChange.AddListener({this, &CurrencyGeneratorModule::OnExpirationTimer});
        }
        auto& timer = _expirationTimers[i];
        if (i >= GeneratedStorageCount()) {
            timer.Disable();
            continue;
        }
        if (!timer.IsRunning()) timer.Enable();
        timer.StartTimer(_data->GeneratedEntries[i].GeneratedTime.UTC() + _expirationTime - TimerUtils::UtcNow());
    }
}

void CurrencyGeneratorModule::OnExpirationTimer(TimerState state) {
    if (state != TimerState::Expired || _isUpdating) return;
    // UpdateGeneration sends no change if it only removes expired portions while the current one
    // is still in progress. Comparing the counts detects that case.
    int previousCount = GeneratedStorageCount();
    UpdateGeneration();
    if (GeneratedStorageCount() != previousCount) InvokeStateChanged();
}

bool CurrencyGeneratorModule::TryGenerateNow() {
    // Generates the portion in this frame, because the player has paid for it and the game may be killed in the next one.
    Engine::Busy busy(_isFinishedNow);
    // ExpireTimer triggers UpdateGeneration, which sees _isFinishedNow and counts one portion
    // although its time hasn't passed.
    bool isFinished = CanGenerateNow() && _generationTimer.ExpireTimer(true, true);
    if (!isFinished) Debug::LogWarning("No generation in progress to finish.");
    return isFinished;
}

bool CurrencyGeneratorModule::Claim(int first, int count, Engine::FunctionRef<bool(const Reward&)> claim) {
    // Also ends a claim of all portions when the storage is empty, because count is then 0.
    if (_isClaiming || first < 0 || count < 1 || first + count > GeneratedStorageCount()) return false;
    auto reward = std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(CurrentReward().Multiply(count));
    // Removes the portions before the reward is claimed, because listeners may claim again, close the base or change the other portions.
    Engine::Ref<CurrencyGeneratorData> data = _data;
    auto slots = data->GeneratedEntries.begin() + first;
    std::vector<GeneratedCurrencyData> entries(slots, slots + count);
    data->GeneratedEntries.erase(slots, slots + count);
    data->SetDirty(DirtyFlag::OnEndOfFrame);
    bool isGiven = false;
    // If claim throws, isGiven stays false and the portions are restored below.
    Engine::Guarded("Claiming generated currency", [&] {
        Engine::Busy busy(_isClaiming);
        isGiven = claim(reward);
    });
    if (!isGiven) {
        if (!data) return false;
        // The list may have become shorter meanwhile. If first is 3 but only 2 portions remain,
        // they are inserted at index 2, the end.
        auto found = data->GeneratedEntries.begin() + std::min<std::ptrdiff_t>(first, std::ssize(data->GeneratedEntries));
        data->GeneratedEntries.insert(found, entries.begin(), entries.end());
        return false;
    }
    // The reward has been given, so this is a success even though the module was terminated.
    if (!_data) return true;
    // If the storage was full, this starts the next portion. If one is already in progress it
    // changes no timers, so the expiration timers are updated separately.
    UpdateGeneration();
    UpdateExpirationTimers();

    CurrencyGeneratorClaimedEvent event;
    event.Building = OwnerBuilding();
    event.SlotsClaimed = count;
    event.Reward = reward;
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* pocket = currencies ? currencies->GetCurrencyPocket(reward->CurrencyDefinition()) : nullptr;
    event.TotalCurrencyInInventory = pocket ? pocket->Value() : 0;
    Orvo::Core::Announce("Generated currency was claimed", event);
    InvokeStateChanged();
    // Lowers the seen count to what is left. Otherwise, with 3 seen and all claimed, a
    // notification shown only once would stay off until a fourth portion.
    MarkAsSeen();
    return true;
}

static bool ClaimVisibly(const Orvo::Rewards::Reward& reward, Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!metaData) metaData = std::make_shared<Orvo::Rewards::FlyInClaimMetaData>();
    return claimer && claimer->TryClaim(reward, std::move(metaData), true);
}

bool CurrencyGeneratorModule::TryClaimReward(int index, ClaimMetaData metaData) {
    if (!CanClaimReward()) {
        Debug::LogWarning("No rewards available to claim.");
        return false;
    }
    // Claim calls the function at most once, so metaData can be moved out of it.
    return Claim(index, 1, [&](const Reward& reward) { return ClaimVisibly(reward, std::move(metaData)); });
}
bool CurrencyGeneratorModule::ClaimAllRewards(ClaimMetaData metaData) {
    return Claim(0, GeneratedStorageCount(), [&](const Reward& reward) { return ClaimVisibly(reward, std::move(metaData)); });
}
bool CurrencyGeneratorModule::ClaimAllRewardsSilent(IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed) {
    // Claim can fail without calling the function, so both results are reset here.
    result = nullptr;
    claimed = nullptr;
    return Claim(0, GeneratedStorageCount(), [&](const Reward& reward) {
        auto* claimer = AGame::Service<IGlobalRewardClaimer>();
        if (!claimer || !claimer->TryClaimSilently(reward, result, true)) return false;
        claimed = reward;
        return true;
    });
}

bool CurrencyGeneratorModule::IsNotificationEnabled() const {
    // In the first mode, only portions beyond the seen count matter: with 2 seen, the third turns
    // the notification on.
    return _showNotificationOnlyOnce ? _data && _data->SeenGeneratedEntriesCount < GeneratedStorageCount() : CanClaimReward();
}

void CurrencyGeneratorModule::MarkAsSeen() {
    if (!_data) return;
    if (std::exchange(_data->SeenGeneratedEntriesCount, GeneratedStorageCount()) != GeneratedStorageCount()) _data->SetDirty(DirtyFlag::OnEndOfFrame);
    if (_showNotificationOnlyOnce) NotificationStateChanged.Dispatch();
}

void GeneratedCurrencyData::Describe(Engine::TypeBuilder<GeneratedCurrencyData>& type) {
    // The generation time is stored under this name. Existing saves can only be read if the string
    // stays the same.
    type.Saved("amountPerInterval", &GeneratedCurrencyData::GeneratedTime);
}
void CurrencyGeneratorData::Describe(Engine::TypeBuilder<CurrencyGeneratorData>& type) {
    using Self = CurrencyGeneratorData;
    type.SaveName("CurrGenBuildingModuleData").Base<ABuildingDataModule>();
    type.Saved("init", &Self::FirstInitializationCompleted);
    type.Saved<&Self::SeenGeneratedEntriesCount>().AtLeast(0);
    type.Saved<&Self::GeneratedEntries, &Self::CurrentGenerationStart>();
    type.Saved("lastAdRefresh", &Self::LastFinishNowForAdRefresh);
    type.Saved<&Self::FinishNowWatchedCount>().AtLeast(0);
}
void CurrencyGeneratorModule::GenerationConfig::Describe(Engine::TypeBuilder<GenerationConfig>& type) {
    type.Both<&GenerationConfig::GenerationTime>();
    type.Both<&GenerationConfig::StorageLimit>().AtLeast(0);
}
void CurrencyGeneratorModule::Describe(Engine::TypeBuilder<CurrencyGeneratorModule>& type) {
    using Self = CurrencyGeneratorModule;
    type.SaveName("CurrencyGeneratorModule").Base<ABuildingModule>();
    type.Both<&Self::_hasExpiration, &Self::_expirationTime, &Self::_limitBackgroundGeneration, &Self::_currencyAmount, &Self::_upgrades,
              &Self::_showNotificationOnlyOnce>();
    type.Both<&Self::_limitBackgroundGenerationCount>().AtLeast(0);
    // With 1, the first start lies one portion time in the past, so a new generator begins with a
    // finished portion if it has a slot.
    type.Both<&Self::_initialGeneratedSlotsCount>().AtLeast(1);
}

}  // namespace Entities::Buildings
