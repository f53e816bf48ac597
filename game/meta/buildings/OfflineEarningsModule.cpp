/*
 * Earns rewards for a building in intervals and hands them out when they are claimed.
 * UpdateGeneration compares the saved start time with the clock, lets Accrue add the missing
 * intervals to the saved amounts and starts the timers again. The interval timer, a new level and
 * a new interval count all lead back to it. A claim combines the saved amounts into one reward,
 * passes it to the global claimer and then begins again with no intervals. All of this needs
 * _data, which exists only between Initialize and Terminate.
 */
#include "game/meta/buildings/OfflineEarningsModule.h"
#include "engine/content/KnownNames.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::Buildings {

// Used by fullTimers and by Initialize, so that both agree on the ID. It contains the building's
// ID, because each building has its own timer.
static std::string FullTimerOf(const BuildingDefinition& building) { return building.UniqueID() + "_OfflineEarnings_GenFull"; }
static const Engine::NamesOf<BuildingDefinition> fullTimers("timer", &FullTimerOf);

using Orvo::Core::AGame;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::MultiRewardInstance;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using Orvo::Utils::RandomHelper;

// Rounds to the nearest integer. A value exactly between two integers is rounded to the even one: 2.5 becomes 2.
static int Round(float value) { return Engine::Truncate<int>(std::nearbyint(value)); }

int AOfflineEarningsEntry::GetAmountPerInterval(int level) const {
    if (!_amountPerInterval || level < _unlockedAtLevel) return 0;
    float amount = _amountPerInterval->Evaluate(static_cast<float>(level));
    for (const auto& multiplier : _conditionalModifiers) {
        if (multiplier) amount *= multiplier->GetEffectiveMultiplier();
    }
    // Rounds only once, after all multipliers. For 3 and two multipliers of 1.5 the product is
    // 6.75, which becomes 7; rounding after each step would give 4 and then 6.
    return Round(amount);
}

Orvo::Rewards::Reward CurrencyOfflineEarningsEntry::GenerateRewardWithAmount(int amount) const {
    return std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(_currencyDefinition.Get(), amount);
}

// Returns a reward that consists of amount single units. Each of them is drawn randomly from candidates.
template <class TReward, class T>
static Orvo::Rewards::Reward Share(int amount, const std::vector<T*>& candidates) {
    // Counts the draws, so that each item gets one reward with its total: the draws A, B, A become
    // 2 of A and 1 of B.
    std::vector<std::pair<T*, int>> drawCounts;
    // Without candidates nothing is drawn, and the returned reward contains no parts.
    for (int i = 0; i < amount && !candidates.empty(); ++i) {
        T* item = RandomHelper::RandomItem(candidates);
        auto found = std::ranges::find(drawCounts, item, &std::pair<T*, int>::first);
        if (found == drawCounts.end()) drawCounts.emplace_back(item, 1);
        else ++found->second;
    }
    auto rewards = std::make_shared<MultiRewardInstance>();
    for (auto [item, count] : drawCounts) rewards->AddReward(std::make_shared<TReward>(item, count));
    return rewards;
}

Orvo::Rewards::Reward MaterialsOfflineEarningsEntry::GenerateRewardWithAmount(int amount) const {
    auto* loadout = AGame::Service<Loadout::LoadoutManager>();
    // Without the service the result is null, and TryCreateMultiReward leaves this entry out.
    return loadout ? Share<Loadout::TowerMaterialRewardInstance>(amount, loadout->AllUnlockedTowers()) : nullptr;
}

Orvo::Rewards::Reward BlueprintOfflineEarningsEntry::GenerateRewardWithAmount(int amount) const {
    auto currencies = Equipment::SocketedEquipmentManager::BlueprintCurrencies();
    // Limits the types to those that exist. The units are then drawn from this selection only:
    // with a limit of 2 and 5 currencies, 10 units are spread over at most 2 types.
    int types = std::min(_maxBlueprintTypes, static_cast<int>(currencies.size()));
    return Share<Orvo::Rewards::CurrencyIntRewardInstance>(amount, RandomHelper::RandomItems(currencies, types));
}

ABuildingModule::ModuleTypes OfflineEarningsModule::GetDependencies() const { return {typeid(UpgradingModule)}; }

void OfflineEarningsModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    auto* upgrading = TryGetModule<UpgradingModule>();
    // _data stays null in this case, so the module neither earns nor becomes claimable.
    if (!upgrading) return Debug::LogError("OfflineEarningsModule requires UpgradingModule to be present on the building.");
    _subscriptions.Listen(upgrading->LevelChanged, {this, &OfflineEarningsModule::OnLevelChanged});
    // Must be set before UpdateGeneration is called, which returns at once without it.
    _data = &building.GetOrCreateDataModule<OfflineEarningsData>();
    _fullTimer.Enable(FullTimerOf(building));
    _intervalTimer.Enable(building.UniqueID() + "_OfflineEarnings_GenInterval");
    // Removes the saved timer, because it may be outdated: if a listener closes the base while the earnings are claimed, the earnings are reset, but
    // not the timer. UpdateGeneration below starts a new timer.
    _intervalTimer.RemoveTimer();
    // Added after RemoveTimer, so that removing the saved timer can't trigger an update. From here
    // on, each interval that ends leads to UpdateGeneration, which starts the next one.
    _intervalTimer.SignalOnTimerStateChange.AddListener({this, &OfflineEarningsModule::UpdateGeneration});
    UpdateGeneration();
    // A condition that becomes met or unmet changes IntervalCount while the module is running, so
    // the module has to follow each requirement.
    for (const auto& multiplier : _intervalCountMultipliers) {
        auto* requirement = multiplier ? multiplier->Requirement() : nullptr;
        if (requirement) requirement->AddFollower({this, &OfflineEarningsModule::OnIntervalCountChanged}, _subscriptions);
    }
}

void OfflineEarningsModule::Terminate() {
    _intervalTimer.Dispose();
    _fullTimer.Dispose();
    // Marks the module as closed. ClaimAllRewardsSilent checks this after a claim, because a
    // listener may have called Terminate meanwhile.
    _data = nullptr;
    ABuildingModule::Terminate();
}

// Starts earning at level 1, which the building gets when it is constructed.
void OfflineEarningsModule::OnLevelChanged() {
    UpdateGeneration();
    InvokeStateChanged();
}

// Continues earning if the maximum number of intervals has risen. Restarts the timers, because the time until all intervals are complete has changed.
void OfflineEarningsModule::OnIntervalCountChanged() {
    UpdateGeneration();
    // UpdateGeneration returns early while the interval timer is running, so without this call
    // _fullTimer would keep its old end. StartTimers reads GenerationStart, which is why it must
    // be set.
    if (_data && _data->GenerationStart) StartTimers();
    InvokeStateChanged();
}

int OfflineEarningsModule::CurrentLevel() const { return UpgradingModule::LevelOf(OwnerBuilding(), 1); }

bool OfflineEarningsModule::HasNextLevel() const {
    auto* upgrading = TryGetModule<UpgradingModule>();
    return upgrading && !upgrading->IsMaxLevel();
}

void OfflineEarningsModule::InvokeStateChanged() {
    StateChanged.Dispatch();
    NotificationStateChanged.Dispatch();
}

int OfflineEarningsModule::IntervalCount() const {
    int count = _generationIntervalCount;
    for (const auto& multiplier : _intervalCountMultipliers) {
        // Rounds after each multiplier, so the order of the list can matter: 5 times 1.5 is 7.5
        // and becomes 8, and another 1.5 makes it 12. Rounding once would turn 11.25 into 11.
        if (multiplier && multiplier->IsConditionMet()) count = Round(multiplier->Multiplier() * static_cast<float>(count));
    }
    // At least 1, because OnSuccessfulClaim divides by the count and ResetGeneration uses it as an
    // upper bound.
    return std::max(count, 1);
}

void OfflineEarningsModule::UpdateGeneration() {
    // Below level 1 the building isn't constructed yet. Intervals without a positive length can't
    // be counted.
    if (!_data || CurrentLevel() < 1 || Orvo::TimeSpan(_generationInterval) <= Orvo::TimeSpan::zero()) return;
    Orvo::DateTime now = TimerUtils::UtcNow();
    // Once all intervals are complete, a single amount above 0 is enough to stop here and wait for
    // the claim.
    if (IsAllGenerated()) {
        auto isClaimable = [this](const auto& entry) { return entry && GetDataForRewardEntry(*entry).CurrentAmount > 0; };
        if (std::ranges::any_of(_rewards, isClaimable)) return;
        // An update has removed everything that was earned. Keeps the amounts, because another version may know them.
        _data->GenerationStart = now;
        _data->CurrentGeneratedIntervals = 0;
        _data->SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    // Starts again if the clock was set back, because the timer would run until the old start time is reached.
    if (_data->GenerationStart && _data->GenerationStart->UTC() > now) return ResetGeneration(0);
    // The first start grants half of the intervals as a gift: 4 of 8, but none if the count is 1,
    // because the division drops the remainder.
    if (!_data->GenerationStart) return ResetGeneration(IntervalCount() / 2);
    if (_intervalTimer.IsRunning()) return;

    // Counts from the start time instead of the last update, which includes the time when the game
    // was closed. With one-hour intervals, a count of 8, 10 hours passed and 3 intervals already
    // earned, min(10, 8) - 3 = 5 intervals are added. The limit is applied in 64 bits, before the
    // conversion to int.
    auto passedIntervals =
        std::min<std::int64_t>(TimerUtils::GetPassedCycles(now, _generationInterval, _data->GenerationStart->UTC()), IntervalCount());
    // Never removes intervals, even if an update has made them longer.
    Accrue(static_cast<int>(std::max<std::int64_t>(passedIntervals - _data->CurrentGeneratedIntervals, 0)));
    StartTimers();
    InvokeStateChanged();
}

// Values all new intervals at the present level. Amounts added earlier stay as they are, so an
// upgrade raises only what is added later. The callers make sure that the total doesn't exceed
// IntervalCount.
void OfflineEarningsModule::Accrue(int intervals) {
    if (intervals <= 0) return;
    _data->CurrentGeneratedIntervals += intervals;
    for (const auto& entry : _rewards) {
        if (!entry || entry->UnlockedAtLevel() > CurrentLevel()) continue;
        // Creates the amount with 0 when the entry earns for the first time.
        int& amount = _data->GeneratedAmounts[entry->ID()];
        // Adds in double, because the product may not fit into an int: 3 intervals of
        // 1,000,000,000 are already too much.
        amount = Engine::Truncate<int>(static_cast<double>(amount) + static_cast<double>(intervals) * entry->GetAmountPerInterval(CurrentLevel()));
    }
    _data->SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Uses only the data itself, so that it also works for a module that has been terminated during a
// claim.
void OfflineEarningsData::StartAgain() {
    GenerationStart = TimerUtils::UtcNow();
    CurrentGeneratedIntervals = 0;
    GeneratedAmounts.clear();
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void OfflineEarningsModule::ResetGeneration(int presentIntervals) {
    presentIntervals = std::clamp(presentIntervals, 0, IntervalCount());
    _data->StartAgain();
    Accrue(presentIntervals);
    // Moves the start back by the granted intervals, so that the elapsed time matches the interval
    // count. If 4 one-hour intervals are granted at 12:00, the start becomes 08:00 and the fifth
    // interval ends at 13:00. Without this step it would end at 17:00. StartTimers needs the moved
    // start, so it comes afterwards.
    _data->GenerationStart = _data->GenerationStart->UTC() - Orvo::TimeSpan(_generationInterval) * presentIntervals;
    StartTimers();
    InvokeStateChanged();
}

void OfflineEarningsModule::StartTimers() {
    // No interval is left to wait for. The next claim starts the timers again through
    // ResetGeneration.
    if (IsAllGenerated()) {
        _intervalTimer.RemoveTimer();
        return;
    }
    // Both durations are what remains from now on. With one-hour intervals, a count of 8, 3
    // complete intervals and 3:20 hours elapsed, _fullTimer gets 4:40 hours plus one second, and
    // _intervalTimer gets 40 minutes.
    Orvo::TimeSpan elapsed = TimerUtils::UtcNow() - _data->GenerationStart->UTC();
    _fullTimer.StartTimer(FullGenerationTime() - elapsed + std::chrono::seconds(1));
    _intervalTimer.StartTimer(Orvo::TimeSpan(_generationInterval) * (_data->CurrentGeneratedIntervals + 1) - elapsed);
}

OfflineEarningsModule::RewardData OfflineEarningsModule::GetDataForRewardEntry(const AOfflineEarningsEntry& entry) const {
    RewardData data;
    data.AmountPerInterval = entry.GetAmountPerInterval(CurrentLevel());
    // A building that isn't finished yet shows what it will hold at level 1.
    data.MaxAmount = entry.GetAmountPerInterval(std::max(CurrentLevel(), 1)) * IntervalCount();
    if (!_data) return data;
    // The earned amount is saved, but the maximum follows the present level. After an upgrade from
    // 10 to 15 for each of 8 intervals, a full 80 is shown against a maximum of 120.
    auto earnedAmount = _data->GeneratedAmounts.find(entry.ID());
    if (earnedAmount != _data->GeneratedAmounts.end()) data.CurrentAmount = earnedAmount->second;
    return data;
}

// Requires _data. Only reads the saved amounts, so that a failed claim loses nothing; they are
// removed after the claim has succeeded.
OfflineEarningsModule::MultiReward OfflineEarningsModule::TryCreateMultiReward() const {
    auto rewards = std::make_shared<MultiRewardInstance>();
    for (const auto& entry : _rewards) {
        auto earnedAmount = entry ? _data->GeneratedAmounts.find(entry->ID()) : _data->GeneratedAmounts.end();
        if (earnedAmount == _data->GeneratedAmounts.end() || earnedAmount->second < 1) continue;
        if (auto reward = entry->GenerateRewardWithAmount(earnedAmount->second)) rewards->AddReward(std::move(reward));
    }
    // Runs before the check for an empty reward, so that the check sees the result of the
    // modifier.
    if (_modifier) _modifier->ModifyReward(rewards, nullptr);
    return rewards->Rewards().empty() ? nullptr : rewards;
}

bool OfflineEarningsModule::Claim() {
    IGlobalRewardClaimer::Result result;
    Orvo::Rewards::Reward claimed;
    if (!ClaimAllRewardsSilent(result, claimed)) {
        Debug::LogWarning(IsClaimable() ? "Failed to claim rewards." : "No earnings to claim.");
        return false;
    }
    // Needs no check for null, because ClaimAllRewardsSilent returns true only after it has used
    // this service.
    AGame::Service<IGlobalRewardClaimer>()->OpenClaimWindow({claimed, result, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>()});
    return true;
}

bool OfflineEarningsModule::ClaimAllRewardsSilent(IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed) {
    result = nullptr;
    claimed = nullptr;
    // IsClaimable comes first, because TryCreateMultiReward reads _data without a check. A call
    // from a listener during a claim gets no reward and ends at the next line.
    MultiReward reward = IsClaimable() && !_isClaiming ? TryCreateMultiReward() : nullptr;
    if (!reward) return false;
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!claimer) {
        Debug::LogError("GlobalRewardClaimer service is not available.");
        return false;
    }
    // _isClaiming prevents that a listener claims the same earnings again.
    Engine::Ref<OfflineEarningsData> data = _data;
    // busy exists only within this if statement, so _isClaiming covers just the claim itself.
    // After a failure the earnings remain and can be claimed later.
    if (Engine::Busy busy(_isClaiming); !claimer->TryClaimSilently(reward, result, true)) {
        Debug::LogError("Failed to claim rewards silently.");
        return false;
    }
    claimed = reward;
    if (_data) OnSuccessfulClaim(reward);
    else if (data) data->StartAgain();  // a listener of the reward has closed the base
    return true;
}

void OfflineEarningsModule::OnSuccessfulClaim(const MultiReward& reward) {
    OfflineEarningsClaimedEvent event;
    event.Building = OwnerBuilding();
    // Must be read before ResetGeneration, which sets the intervals back to 0. For 6 of 8
    // intervals the value is 0.75.
    event.Progress = static_cast<float>(_data->CurrentGeneratedIntervals) / static_cast<float>(IntervalCount());
    event.RewardsClaimed = reward;
    // Comes before the announcement, so that listeners find the module already reset.
    ResetGeneration(0);
    Orvo::Core::Announce("Offline earnings were claimed", event);
}

void AOfflineEarningsEntry::Describe(Engine::TypeBuilder<AOfflineEarningsEntry>& type) {
    using Self = AOfflineEarningsEntry;
    type.Field<&Self::_unlockedAtLevel>();
    type.Both<&Self::_id>();
    type.Field<&Self::_amountPerInterval>().FormerName("amountPerIntervalConfig");
    type.Saved("amountPerIntervalFunc", &Self::_amountPerInterval);
    type.Both<&Self::_conditionalModifiers>();
}
void CurrencyOfflineEarningsEntry::Describe(Engine::TypeBuilder<CurrencyOfflineEarningsEntry>& type) {
    type.SaveName("CurrencyOfflineEarningsEntry").Base<AOfflineEarningsEntry>();
    type.Field("currency", &CurrencyOfflineEarningsEntry::_currencyDefinition).FormerName("currencyDefinition").Needed();
    type.Saved("currDef", &CurrencyOfflineEarningsEntry::_currencyDefinition);
}
void BlueprintOfflineEarningsEntry::Describe(Engine::TypeBuilder<BlueprintOfflineEarningsEntry>& type) {
    type.SaveName("BlueprintOfflineEarningsEntry").Base<AOfflineEarningsEntry>();
    // With a limit of 0, Share would have no candidates and the reward would contain nothing.
    type.Field<&BlueprintOfflineEarningsEntry::_maxBlueprintTypes>().AtLeast(1);
}
void MaterialsOfflineEarningsEntry::Describe(Engine::TypeBuilder<MaterialsOfflineEarningsEntry>& type) {
    type.SaveName("MaterialsOfflineEarningsEntry").Base<AOfflineEarningsEntry>();
}
void OfflineEarningsData::Describe(Engine::TypeBuilder<OfflineEarningsData>& type) {
    type.SaveName("OfflineEarningsBuildingData").Base<ABuildingDataModule>();
    type.Saved<&OfflineEarningsData::GenerationStart>();
    // The key is written out and differs from the member's name, so renaming the member doesn't
    // affect it.
    type.Saved("generatedIntervals", &OfflineEarningsData::CurrentGeneratedIntervals).AtLeast(0);
    type.Saved<&OfflineEarningsData::GeneratedAmounts>().AtLeast(0);
}
void OfflineEarningsModule::Describe(Engine::TypeBuilder<OfflineEarningsModule>& type) {
    type.SaveName("OfflineEarningsBuildingModule").Base<ABuildingModule>();
    type.Both<&OfflineEarningsModule::_generationInterval>();
    // Applies to the configured count only. Multipliers can still lower the result, so
    // IntervalCount has its own minimum.
    type.Both<&OfflineEarningsModule::_generationIntervalCount>().AtLeast(1);
    type.Both("generationIntervalCountMultipliers", &OfflineEarningsModule::_intervalCountMultipliers);
    type.Both<&OfflineEarningsModule::_rewards>();
    type.Field<&OfflineEarningsModule::_modifier>();
}

}  // namespace Entities::Buildings
