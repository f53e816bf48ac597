/*
 * Tracks the best progress in a challenge and gives the rewards whose goals it has reached.
 * Subclasses report progress through TryUpdateProgress, which stores a new maximum in the
 * persistent entry; OnChanged then drops the cached reward list, updates the badge and notifies
 * listeners. The list is built on demand from fixed and repeating rewards. Claims by the player
 * and leftovers sent by letter both go through TryGiveClaimable. A reset, periodic or requested by
 * a caller, sends the leftovers before it clears progress and claims.
 */
#include "liveops/challenges/ChallengeProgressRewards.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/scheduling/timers/Period.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "liveops/challenges/ChallengeLevelContext.h"
#include "liveops/seasons/modules/SeasonBadge.h"
#include "services/news/INewsFeed.h"
#include "services/news/Leftovers.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Rewards::LadderStep;
using Orvo::Rewards::Reward;
using Orvo::Rewards::RewardLadder;
using Orvo::Timer::Period;
namespace TimerUtils = Orvo::Timer::TimerUtils;

// Can return null, so each caller checks the result. Without an entry, the progress is 0, no
// reward is claimable and new progress is ignored.
ChallengeProgressRewardsPersistentEntry* AChallengeProgressRewardsModule::Entry() const {
    return PersistentEntryOf<ChallengeProgressRewardsPersistentEntry>(*this, _persistenceProvider);
}

// The returned reference is valid only until OnChanged or SetDisplayLimit drops the cache. Don't
// keep it across calls that can change progress, claims or the limit.
const AChallengeProgressRewardsModule::Steps& AChallengeProgressRewardsModule::Rewards() const {
    if (!_rewards) _rewards = BuildRewards();
    return *_rewards;
}

AChallengeProgressRewardsModule::Steps AChallengeProgressRewardsModule::BuildRewards() const {
    int maxProgress = MaxProgress();
    // The fixed rewards all go in first, and their goals take precedence over those of the
    // repeating rewards.
    Steps steps = _fixedRewards;
    std::set<int> fixedGoals;
    for (const LadderStep& step : _fixedRewards) fixedGoals.insert(step.Goal);
    for (const RepeatingProgressReward& repeating : _repeatingRewards) {
        int count = 0;
        // The goal is 64 bits wide so that adding a large interval can't overflow before the check
        // against MaxProgressValue. The interval must be at least 1, or the loop might not end.
        for (std::int64_t goal = repeating.StartAt; repeating.MaxCount <= 0 || count < repeating.MaxCount; goal += repeating.Interval) {
            if ((count >= _displayLimit && goal > maxProgress) || goal > MaxProgressValue) break;
            // A goal that is already taken by a fixed reward is skipped without counting towards
            // MaxCount. With StartAt 5, Interval 5, MaxCount 3 and a fixed reward at 10, the
            // repeating goals are 5, 15 and 20.
            if (fixedGoals.contains(static_cast<int>(goal))) continue;
            steps.push_back({static_cast<int>(goal), repeating.Preset});
            ++count;
        }
    }
    // Sorting by goal is required by the cut below and by the binary search in ReachedRewardCount.
    // It is stable, so repeating rewards with the same goal stay in their configured order.
    std::ranges::stable_sort(steps, {}, &LadderStep::Goal);
    // Cuts only rewards that are both beyond the limit and not reached. With the goals 5, 10, 15,
    // 20, 25 and a limit of 3, progress 17 leaves three rewards, but progress 22 leaves four,
    // because 20 is reached.
    auto firstHidden =
        std::ranges::find_if(steps, [&](const LadderStep& step) { return step.Goal > maxProgress && &step - steps.data() >= _displayLimit; });
    steps.erase(firstHidden, steps.end());
    return steps;
}

// The limit is at least 1. The cache is dropped only if the value changes, and no state change is
// dispatched, so a view can call this while it refreshes.
void AChallengeProgressRewardsModule::SetDisplayLimit(int limit) {
    int previous = std::exchange(_displayLimit, std::max(limit, 1));
    if (_displayLimit != previous) _rewards.reset();
}

int AChallengeProgressRewardsModule::MaxProgress() const {
    auto* entry = Entry();
    return entry ? entry->MaxProgress : 0;
}
int AChallengeProgressRewardsModule::ClaimedRewardsCount() const {
    return static_cast<int>(
        std::ranges::count_if(Rewards(), [this](const LadderStep& step) { return StateOf(step.Goal) == Orvo::Rewards::ClaimState::Claimed; }));
}
// Finds the first goal above the progress in the sorted list; its index is the number of reached
// rewards. With the goals 5, 10, 15 and progress 10, the result is 2.
int AChallengeProgressRewardsModule::ReachedRewardCount() const {
    return static_cast<int>(std::ranges::upper_bound(Rewards(), MaxProgress(), {}, &LadderStep::Goal) - Rewards().begin());
}
Orvo::Rewards::ClaimState AChallengeProgressRewardsModule::StateOf(int goal) const {
    auto* entry = Entry();
    return entry ? entry->Claimed.StateOf(goal, entry->MaxProgress) : Orvo::Rewards::ClaimState::NotClaimable;
}
bool AChallengeProgressRewardsModule::HasClaimableRewards() const {
    auto* entry = Entry();
    return entry && !entry->Claimed.Claimable(Rewards(), entry->MaxProgress).empty();
}

// The cache must be dropped before the badge is updated and listeners are told, because both may
// read Rewards() and would see the old list.
void AChallengeProgressRewardsModule::OnChanged() {
    if (auto* entry = Entry()) entry->SetChanged();
    _rewards.reset();
    UpdateBadge();
    DispatchStateChanged();
}

void AChallengeProgressRewardsModule::UpdateBadge() {
    Orvo::Seasonality::SetSeasonBadge(_badge.Get(), *this, &AChallengeProgressRewardsModule::HasClaimableRewards);
}

void AChallengeProgressRewardsModule::TryUpdateProgress(int progress) {
    auto* entry = Entry();
    // Progress stops at MaxProgressValue: 12,000 is stored as 10,000, and later reports then
    // change nothing. Equal or lower progress is ignored as well, so the maximum falls only in
    // ResetRewards.
    progress = std::min(progress, MaxProgressValue);
    if (!entry || progress <= entry->MaxProgress) return;
    entry->MaxProgress = progress;
    OnChanged();
    if (ParentSeason()->CurrentState() == SeasonState::Ended) SendLeftovers();  // the season ended during the battle
}

// Combines all claimable goals into one reward and passes it to give. Returns true only if there
// was something to give and the claim succeeded, so repeated calls with nothing claimable do
// nothing.
bool AChallengeProgressRewardsModule::TryGiveClaimable(Engine::FunctionRef<bool(const Reward& reward)> give) {
    auto* entry = Entry();
    auto goals = entry ? entry->Claimed.Claimable(Rewards(), entry->MaxProgress) : RewardLadder::Goals();
    if (goals.empty()) return false;
    Reward reward = Orvo::Rewards::RewardUtils::FlattenRewardInstance(RewardLadder::RewardFor(Rewards(), goals));
    // The callback runs code outside this class, so the module is checked again before OnChanged.
    // The entry is marked as changed beforehand, because that mark would be missing if OnChanged
    // were skipped.
    Engine::Ref<AChallengeProgressRewardsModule> self(this);
    entry->SetChanged();
    if (!entry->Claimed.TryClaim(goals, [&] { return give(reward); })) return false;
    if (self) OnChanged();
    return true;
}

void AChallengeProgressRewardsModule::ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer) return;
    if (!metaData) metaData = std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>();
    // The callback moves metaData away, so it is only good for one call.
    TryGiveClaimable([&](const Reward& reward) { return claimer->TryClaim(reward, std::move(metaData)); });
}

void AChallengeProgressRewardsModule::SendLeftovers() {
    TryGiveClaimable([this](const Reward& reward) {
        return Orvo::News::TrySendLeftovers(ParentSeason()->IDText() + "_" + UniqueID(), reward, "Challenges/Title");
    });
}

void AChallengeProgressRewardsModule::ResetRewards() {
    // This must come before the entry is cleared, because the unclaimed rewards are worked out
    // from its progress and claims. LastPeriodicReset is kept, so a reset at a checkpoint doesn't
    // shift the periodic schedule.
    SendLeftovers();
    auto* entry = Entry();
    if (!entry) return;
    entry->MaxProgress = 0;
    entry->Claimed = {};
    OnChanged();
}

// Zero means that there is no periodic reset, that no time has been saved yet, or that the reset
// is due. With the default anchor and interval, a last reset on Saturday, 6 January 2024 makes the
// next one due on Thursday, 11 January.
Orvo::TimeSpan AChallengeProgressRewardsModule::TimeUntilPeriodicReset() const {
    auto* entry = _periodicRewardsReset ? Entry() : nullptr;
    if (!entry || !entry->LastPeriodicReset) return {};
    Orvo::DateTime next = Period::Cycle(_resetInterval, _resetAnchor.UTC(), Orvo::DateTimeKind::Utc).EndFor(*entry->LastPeriodicReset);
    return std::max(next - TimerUtils::UtcNow(), Orvo::TimeSpan::zero());
}

// The first call only saves the time, because there is nothing to reset yet.
void AChallengeProgressRewardsModule::TryResetPeriodically() {
    auto* entry = _periodicRewardsReset && IsInProgress() ? Entry() : nullptr;
    if (!entry || !Period::Cycle(_resetInterval, _resetAnchor.UTC(), Orvo::DateTimeKind::Utc).HasPassedSince(entry->LastPeriodicReset)) return;
    // Must be read before the next line sets the time.
    bool isFirst = !entry->LastPeriodicReset;
    entry->LastPeriodicReset = Period::Count(entry->LastPeriodicReset);
    entry->SetChanged();
    // The new time is already stored here, so listeners that are notified by the reset read the
    // time until the next one.
    if (!isFirst) ResetRewards();
}

// Sets the timer to the next reset. Stops it if the season isn't in progress, because the next run of the season uses a timer with the same name.
void AChallengeProgressRewardsModule::UpdateResetTimer() {
    // Runs first so that an overdue reset is done and a first time is saved before the timer asks
    // for the remaining time.
    TryResetPeriodically();
    bool isOn = _periodicRewardsReset && IsInProgress();
    if (!isOn) return _timer.reset();
    if (_timer) return;
    // Captures this, so the timer must not outlive the module; Terminate destroys it.
    auto next = [this]() -> std::optional<Orvo::DateTime> { return TimerUtils::Now() + TimeUntilPeriodicReset(); };
    _timer.emplace(ResetTimerID(), next, Engine::Action<>(this, &AChallengeProgressRewardsModule::TryResetPeriodically));
}

// Sends unclaimed rewards at the end of the season, because the player can't claim them before the next one.
void AChallengeProgressRewardsModule::OnSeasonStateChanged(SeasonState newState) {
    UpdateResetTimer();
    if (newState == SeasonState::Ended) SendLeftovers();
    // Needed even after SendLeftovers, which updates the badge only if it gave something.
    UpdateBadge();
}

void AChallengeProgressRewardsModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    // SendLeftovers sends its letters through the news service, so that has to be available to
    // this module.
    dependencies.insert(typeid(Orvo::News::INewsFeed));
}

void AChallengeProgressRewardsModule::Initialize() {
    WarnWithoutProvider(*this, _persistenceProvider);
    UpdateResetTimer();
    UpdateBadge();
}

void ChallengeStageProgressRewardsModule::Initialize() {
    AChallengeProgressRewardsModule::Initialize();
    _subscriptions.ListenToEvent<Level::RunEndedEvent>({this, &ChallengeStageProgressRewardsModule::OnRunEnded});
}
void ChallengeStageProgressRewardsModule::OnRunEnded(const Level::RunEndedEvent& event) {
    auto* level = ChallengeLevelContext::Of(event.Run.get());
    // Runs outside a challenge have no such context, and runs of another season must not raise the
    // progress here.
    if (!level || level->Season() != ParentSeason()) return;
    TryUpdateProgress(event.Run->PlayerInGameLevel);
}

void ChallengeProgressRewardsPersistentEntry::Describe(Engine::TypeBuilder<ChallengeProgressRewardsPersistentEntry>& type) {
    type.SaveName("ChallengeProgressRewardsPersistentEntry").Base<APersistenceProviderEntry>();
    // The same upper limit as in TryUpdateProgress.
    type.Saved("progress", &ChallengeProgressRewardsPersistentEntry::MaxProgress).Between(0, AChallengeProgressRewardsModule::MaxProgressValue);
    type.Saved<&ChallengeProgressRewardsPersistentEntry::Claimed>();
    type.Saved("lastReset", &ChallengeProgressRewardsPersistentEntry::LastPeriodicReset);
}
void RepeatingProgressReward::Describe(Engine::TypeBuilder<RepeatingProgressReward>& type) {
    type.Field<&RepeatingProgressReward::StartAt>().AtLeast(1);
    // BuildRewards relies on this minimum to get to the next goal.
    type.Field<&RepeatingProgressReward::Interval>().AtLeast(1);
    type.Field<&RepeatingProgressReward::MaxCount>();
    type.Field("reward", &RepeatingProgressReward::Preset);
}
void AChallengeProgressRewardsModule::Describe(Engine::TypeBuilder<AChallengeProgressRewardsModule>& type) {
    using Self = AChallengeProgressRewardsModule;
    type.Base<UniqueSeasonModule>();
    type.Fields<&Self::_title, &Self::_fixedRewards, &Self::_repeatingRewards, &Self::_persistenceProvider, &Self::_badge,
                &Self::_periodicRewardsReset, &Self::_resetInterval, &Self::_resetAnchor>();
}
void ChallengeStageProgressRewardsModule::Describe(Engine::TypeBuilder<ChallengeStageProgressRewardsModule>& type) {
    type.SaveName("ChallengeStageProgressRewardsModule").FormerName("ChallengeProgressRewardsModule").Base<AChallengeProgressRewardsModule>();
}
void BossHealthProgressRewardsModule::Describe(Engine::TypeBuilder<BossHealthProgressRewardsModule>& type) {
    type.SaveName("BossHealthProgressRewardsModule").Base<AChallengeProgressRewardsModule>();
    type.Field<&BossHealthProgressRewardsModule::_bossClass>();
}

}  // namespace Entities::Seasonality
