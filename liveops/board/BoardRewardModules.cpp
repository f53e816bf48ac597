/*
 * Tracks which ladder rewards of a board event are reached and claimed, and settles the rest when
 * the event ends. A ladder combines its configured steps, the claimed goals in the save data and
 * Reached(), which comes from counted days or from the progress currency. Claims by the player and
 * by letter both go through TryGiveClaimable, which marks the goals and informs listeners. After
 * the event, the letter module empties each ladder this way, moves event money to the player's
 * balance and sends what remains as a news entry.
 */
#include "liveops/board/BoardRewardModules.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Core::Announce;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::Reward;
using Orvo::Rewards::RewardLadder;

// Without save data, a step counts as not claimable, so that the views have a state to show.
Orvo::Rewards::ClaimState ABoardLadderModule::StateOf(int goal) const {
    auto* data = Data();
    return data ? data->Ladder().StateOf(goal, Reached()) : Orvo::Rewards::ClaimState::NotClaimable;
}

// The ladder isn't given the player's progress here, so the result depends only on the steps and
// the claims.
const Orvo::Rewards::LadderStep* ABoardLadderModule::Next() const {
    auto* data = Data();
    return data ? data->Ladder().Next(_rewards) : nullptr;
}

int ABoardLadderModule::ClaimedRewardsCount() const {
    auto* data = Data();
    return data ? static_cast<int>(data->Ladder().Claimed().size()) : 0;
}

int ABoardLadderModule::ClaimableRewardsCount() const {
    auto* data = Data();
    return data ? static_cast<int>(data->Ladder().Claimable(_rewards, Reached()).size()) : 0;
}

void BoardLadderData::ReadOldClaims(const RewardLadder::Steps& steps) {
    // Setting the count to 0 makes further calls do nothing. The minimum covers a ladder that has
    // become shorter: an old count of 6 marks 4 goals if there are 4 steps. The old claims are
    // assumed to follow the order of the steps, so a count of 2 with the goals 1, 3 and 5 marks 1
    // and 3.
    int count = std::min(std::exchange(_oldClaimedCount, 0), static_cast<int>(steps.size()));
    for (int i = 0; i < count; ++i) _ladder.Mark(steps[i].Goal);
}

void ABoardLadderModule::Initialize() {
    if (auto* data = Data()) data->ReadOldClaims(_rewards);
}

// Combines the rewards of all claimable goals into one and passes it to give. If give returns
// false, the method returns false and no listener is told. The result is also false if there is
// nothing to claim.
bool ABoardLadderModule::TryGiveClaimable(Engine::FunctionRef<bool(const Reward& reward)> give, bool isByLetter) {
    auto* data = Data();
    if (!data) return false;
    data->ReadOldClaims(_rewards);  // the season may have ended before this module was initialised
    auto goals = data->Ladder().Claimable(_rewards, Reached());
    if (goals.empty()) return false;
    Reward reward = RewardLadder::RewardFor(_rewards, goals);
    // Done before give runs, because the module may be gone afterwards. Saving waits until the end
    // of the frame, so the new claims are included.
    data->SetChanged();
    // Giving a reward can run other code that destroys this module. The reference tells whether it
    // still exists.
    Engine::Ref<ABoardLadderModule> self(this);
    if (!data->Ladder().TryClaim(goals, [&] { return give(reward); })) return false;
    // Still a success, because the reward has been given. Only the notifications are dropped.
    if (!self) return true;
    Notify(static_cast<int>(goals.size()), reward, isByLetter);
    // Checked again, because a listener of Notify can destroy the module too.
    if (self) DispatchStateChanged();
    return true;
}

void ABoardLadderModule::ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    // Leaves before any goal is marked, so the rewards can still be claimed later.
    if (!claimer) return;
    TryGiveClaimable(
        [&](const Reward& reward) { return claimer->TryClaim(reward, metaData ? std::move(metaData) : Orvo::Rewards::FittingClaimWindow(reward)); });
}

void ABoardLadderModule::OpenRewardsWindow() {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    if (windows && _rewardsWindow && !windows->IsWindowOpened(*_rewardsWindow)) _rewardsWindow->OpenWindow();
}

std::optional<ABoardLadderModule::Window> ABoardLadderModule::TryGetWindowWithContext() {
    return _rewardsWindow ? std::optional(Window{_rewardsWindow.Get(), {}}) : std::nullopt;
}

bool BoardDailyLoginData::TryCountToday() {
    auto day = Orvo::Timer::Period::Day();
    // Decides by calendar period, not by a streak: visits on Monday and Thursday count as 2 days.
    // The last visit changes together with the count, so a second call on the same day returns
    // false.
    if (!day.HasPassedSince(_lastVisit)) return false;
    _lastVisit = day.CountCycle(_lastVisit);
    ++_visitedDays;
    SetChanged();
    return true;
}

// The saved count can grow beyond the ladder: 9 days on a ladder of 7 steps give 7. A goal above
// the number of steps can therefore not be reached.
int BoardDailyLoginModule::Reached() const { return std::min(SavedData<BoardDailyLoginData>().VisitedDays(), static_cast<int>(Rewards().size())); }

void BoardDailyLoginModule::Initialize() {
    // Must come first: CountToday announces the number of claimed rewards, which has to include
    // the claims of an older save.
    ABoardLadderModule::Initialize();
    CountToday();
    // Counts the new day for a player who keeps the game running past midnight in local time.
    _midnight.emplace(Orvo::DateTimeKind::Local, Engine::Action<>(this, &BoardDailyLoginModule::CountToday));
}

// The season can start while the game is running. Extra calls do no harm, because a day is counted
// only once.
void BoardDailyLoginModule::OnSeasonStateChanged(SeasonState) { CountToday(); }

void BoardDailyLoginModule::CountToday() {
    if (!IsInProgress()) return;
    if (Orvo::Timer::TimerUtils::UtcNow() >= ParentSeason()->EndDate()) return;  // the event is over, but the season's state isn't updated yet
    if (auto* data = Data(); !data || !data->TryCountToday()) return;
    // Sent after the count, so Reached() includes today. It stays at the number of steps once the
    // ladder is complete, so later days report the same value.
    Announce("A new day of the dice board has begun", BoardDailyLoginAdvancedEvent{{}, ParentSeason(), Reached(), ClaimedRewardsCount()});
    DispatchStateChanged();
}

void BoardDailyLoginModule::Notify(int claimedCount, const Reward& reward, bool isByLetter) const {
    if (isByLetter) return;  // reported when the player claims the letter
    Announce("A daily reward of the dice board was claimed",
             BoardDailyLoginRewardClaimedEvent{{}, ParentSeason(), claimedCount, ClaimedRewardsCount(), reward});
}

int BoardProgressRewardsModule::Reached() const {
    auto* board = TryGetModule<BoardEventModule>();
    return board ? board->ProgressPoints() : 0;
}

void BoardProgressRewardsModule::Initialize() {
    ABoardLadderModule::Initialize();
    auto* board = TryGetModule<BoardEventModule>();
    auto* pocket = board ? Orvo::Currencies::ICurrencyManager::PocketOf(board->ProgressCurrency().Currency.Get()) : nullptr;
    // Progress is read from the balance on demand, so this signal is what makes the views refresh
    // when points arrive.
    if (pocket) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &BoardProgressRewardsModule::OnCurrencyChange});
}

void BoardProgressRewardsModule::Notify(int claimedCount, const Reward& reward, bool) const {
    Announce("A milestone of the dice board was claimed",
             BoardProgressRewardClaimedEvent{{}, ParentSeason(), claimedCount, ClaimedRewardsCount(), reward});
}

// Treats the current state like a change, so that a game started after the end of the event still
// sends the letter.
void BoardEndOfEventMailModule::Initialize() { OnSeasonStateChanged(ParentSeason()->CurrentState()); }

void BoardEndOfEventMailModule::OnSeasonStateChanged(SeasonState newState) {
    // Doesn't create save data: if there are none, no letter has been sent and there is nothing to
    // reset.
    auto* data = newState == SeasonState::InProgress ? TryGetSaveData<BoardEndOfEventMailData>() : nullptr;
    if (data) data->SetWasDelivered(false);  // allows another letter, because the event had only seemed to be over while the clock was ahead
    if (newState == SeasonState::Overtime || newState == SeasonState::Ended) SendLeftoversByLetter();
}

void BoardEndOfEventMailModule::SendLeftoversByLetter() {
    auto* data = GetOrCreateSaveData<BoardEndOfEventMailData>();
    // These checks must come before the rewards are collected. Collecting marks them as claimed,
    // so they would be lost if no letter could follow.
    if (!data || data->WasDelivered() || !AGame::IsServiceRegistered<Orvo::News::INewsFeed>()) return;
    if (!ParentSeason()->Definition()->IsOpen()) return;  // the player has never seen the board, but days are counted anyway
    Orvo::Rewards::RewardList unclaimed;
    for (auto* ladder : ParentSeason()->GetModulesImplementing<ABoardLadderModule>()) {
        // Accepts each reward, so that the ladder marks its goals. Each ladder adds at most one
        // combined reward to the list.
        auto collect = [&](const Reward& reward) {
            unclaimed.push_back(reward);
            return true;
        };
        ladder->TryGiveClaimable(collect, true);
    }
    if (unclaimed.empty()) return;  // tries again at the end of the overtime, in which the player may still earn rewards
    // Also set if only event money was left and no letter is sent below.
    data->SetWasDelivered(true);
    Reward bundle = Orvo::Rewards::RewardUtils::ToMultiRewardInstance(std::move(unclaimed));
    Reward reward = PocketEventMoney(Orvo::Rewards::CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(bundle));
    if (!Engine::Is<Orvo::Rewards::IEmptyRewardInstance>(reward.get())) SendLetter(reward);
}

Reward BoardEndOfEventMailModule::PocketEventMoney(const Reward& reward) const {
    auto* board = TryGetModule<BoardEventModule>();
    if (!board) return reward;
    // This is a local copy, so adding the exchange currency doesn't change the board's own list.
    auto money = board->MoneyOfTheSeason();
    if (_excludeExchangeCurrency && board->ExchangeCurrency().IsValid()) money.push_back(board->ExchangeCurrency().Currency.Get());
    return Orvo::Seasonality::PocketSeasonMoney(reward, money);
}

void BoardEndOfEventMailModule::SendLetter(const Reward& reward) const {
    Orvo::News::NewsEntry letter{.ID = ParentSeason()->LetterID(*this), .Text = _mailText, .IsPopup = _isPopup};
    // If the player returns late, the time to claim begins now.
    Orvo::DateTime start = std::max(ParentSeason()->EndDate(), Orvo::Timer::TimerUtils::UtcNow());
    // With the default of 3 days, an event that ended on day 10 gives a letter until day 13, but
    // until day 17 if the player returns on day 14.
    letter.Time.LimitedDuration = {start, start + _mailAvailableDuration};
    letter.Components.push_back(std::make_shared<Orvo::News::RewardInstanceNewsComponent>(reward));
    // Used without a check, because SendLeftoversByLetter has already made sure that the news feed
    // is registered.
    AGame::Service<Orvo::News::INewsFeed>()->AddPersistentNewsEntry(std::move(letter));
}

void BoardEndOfEventMailModule::ResolveTimeFrame(const SeasonInstance& season, Orvo::DateTime& start, Orvo::DateTime& end) const {
    start = season.StartDate();
    // The added time lets the player still earn and claim rewards after the end of the event.
    end = season.EndDate() + _overtimeDuration;
}

void BoardEndOfEventMailModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(Orvo::News::INewsFeed));
}

void BoardLadderData::Describe(Engine::TypeBuilder<BoardLadderData>& type) {
    type.Base<ASeasonModuleSaveData>().Saved("claimed", &BoardLadderData::_ladder);
    // Only read, not written: new saves contain the claimed goals themselves. The count waits in
    // the data until ReadOldClaims knows the steps.
    type.Read("claimedCount", &BoardLadderData::ReadClaimedCount);
}
void BoardDailyLoginData::Describe(Engine::TypeBuilder<BoardDailyLoginData>& type) {
    type.SaveName("BoardDailyLoginData").Base<BoardLadderData>();
    type.Saved("visitDays", &BoardDailyLoginData::_visitedDays).AtLeast(0);
    type.Saved("lastDay", &BoardDailyLoginData::_lastVisit);
}
void BoardProgressRewardsData::Describe(Engine::TypeBuilder<BoardProgressRewardsData>& type) {
    type.SaveName("BoardProgressRewardsData").Base<BoardLadderData>();
}
void BoardEndOfEventMailData::Describe(Engine::TypeBuilder<BoardEndOfEventMailData>& type) {
    type.SaveName("BoardEndOfEventMailData").Base<ASeasonModuleSaveData>();
    type.Saved<&BoardEndOfEventMailData::_wasDelivered>();
}
void ABoardLadderModule::Describe(Engine::TypeBuilder<ABoardLadderModule>& type) {
    type.Base<UniqueSeasonModule>();
    type.Field("window", &ABoardLadderModule::_rewardsWindow).Needed();
    type.Field<&ABoardLadderModule::_rewards>();
}
void BoardDailyLoginModule::Describe(Engine::TypeBuilder<BoardDailyLoginModule>& type) {
    type.SaveName("BoardDailyLoginModule").Base<ABoardLadderModule>();
}
void BoardProgressRewardsModule::Describe(Engine::TypeBuilder<BoardProgressRewardsModule>& type) {
    type.SaveName("BoardProgressRewardsModule").Base<ABoardLadderModule>();
}
void BoardEndOfEventMailModule::Describe(Engine::TypeBuilder<BoardEndOfEventMailModule>& type) {
    using Self = BoardEndOfEventMailModule;
    type.SaveName("BoardEndOfEventMailModule").Base<UniqueSeasonModule>();
    type.Fields<&Self::_mailText, &Self::_isPopup, &Self::_excludeExchangeCurrency, &Self::_mailAvailableDuration, &Self::_overtimeDuration>();
}

}  // namespace Entities::Seasonality
