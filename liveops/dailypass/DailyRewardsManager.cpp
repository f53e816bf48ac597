/*
 * Runs a week of daily rewards: derives the state of each day from the saved start of the week and
 * three flags per day, pays out rewards, and begins a new week when the old one is over. Timers,
 * corrections of the server time, a replaced save and the unlock requirement all lead to OnNewDay,
 * which updates the save and then tells the views through NotifyChanged. A click on a day goes
 * through TryClaimRewards, which offers a deal first if the day was missed, to Claim. Claim
 * announces an event, from which the analytics module at the end logs what was earned and spent.
 */
#include "liveops/dailypass/DailyRewardsManager.h"
#include "engine/content/KnownNames.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"
#include "services/cloud/backend/ABackend.h"
#include "services/news/INewsFeed.h"
#include "services/news/Leftovers.h"

namespace Entities::DailyPass {

using Orvo::Core::AGame;
using Orvo::EngineGameServices::ABackend;
using Orvo::Rewards::Reward;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using std::chrono::days;

// Returns the last local midnight, by the server's clock.
static Orvo::DateTime LastMidnight() {
    // The conversion to local time must come first, because the remainder is the time since
    // midnight in the zone of the ticks. At 15:30 local time it is 15.5 hours, and subtracting it
    // gives 00:00 of the same day.
    Orvo::DateTime now = ABackend::Now().ToLocal();
    return now - now.ticks % days(1);
}

// Rounds to full days, because the week may have begun in another time zone, where midnight is at another time.
int DailyRewardsManager::DaysSinceStart() const {
    // For example, a week begins on Monday at 00:00 in UTC+2, and the player is in UTC+5 on
    // Thursday. The two midnights are 2 days and 21 hours apart, which rounds to 3, while cutting
    // off the fraction would give 2. Before the first week the result is 0.
    return Data().Week ? static_cast<int>(std::chrono::round<days>(LastMidnight() - Data().Week->ToLocal()).count()) : 0;
}

// The clamp keeps the result a valid index into Days. A week that starts tomorrow gives 0 instead
// of -1, and a week that began 9 days ago gives 6 instead of 9.
int DailyRewardsManager::Today() const { return std::clamp(DaysSinceStart(), 0, DaysInWeek - 1); }

// Returns true if the day is later in this week than today, so that it doesn't count as missed.
bool DailyRewardsManager::IsInFuture(int day) const {
    // Compares with the unclamped day count. If the clock goes back, a day with a login or a
    // claimed basic reward still doesn't become a future day, so its rewards stay within reach.
    const auto& state = Data().Days[day];
    return !state.HasLoggedIn && !state.IsBasicClaimed && day > DaysSinceStart();
}

// The order of the checks matters: Future wins over Claimed, and only an unclaimed day that has
// begun is divided into free and paid. PremiumState relies on this, because it passes a locked
// premium reward as a future one.
static DayState StateOf(bool isClaimed, bool isFuture, bool hasLoggedIn) {
    if (isFuture) return DayState::Future;
    if (isClaimed) return DayState::Claimed;
    return hasLoggedIn ? DayState::Claimable : DayState::ClaimableForHc;
}

DayState DailyRewardsManager::BasicState(int day) const {
    const auto& state = Data().Days[day];
    return StateOf(state.IsBasicClaimed, IsInFuture(day), state.HasLoggedIn);
}

// If the player has bought back a day, its premium reward can be claimed as well.
DayState DailyRewardsManager::PremiumState(int day) const {
    const auto& state = Data().Days[day];
    // Without the premium pass the state is Future, even for past days. On a missed day with the
    // pass, both rewards are ClaimableForHc until the day is bought, and one payment then covers
    // both.
    return StateOf(state.IsPremiumClaimed, IsInFuture(day) || !PremiumUnlocked(), state.HasLoggedIn || state.IsBasicClaimed);
}

// Missed days don't count, so the notification isn't switched on for something that the player
// would have to pay for.
bool DailyRewardsManager::IsAnyRewardClaimable() const {
    for (int day = 0; day < DaysInWeek; ++day) {
        if (BasicState(day) == DayState::Claimable || PremiumState(day) == DayState::Claimable) return true;
    }
    return false;
}

Engine::Task<bool> DailyRewardsManager::TryClaimRewards(Engine::Component& buyer, int day, Engine::Ref<Engine::Selectable> button) {
    // Must come before the first BasicState, which indexes Days without a check of its own.
    if (day < 0 || day >= DaysInWeek) co_return false;
    bool isMissed = BasicState(day) == DayState::ClaimableForHc;
    if (!isMissed) co_return (BasicState(day) == DayState::Claimable || PremiumState(day) == DayState::Claimable) && Claim(day);
    // The deal can stay open past the end of the week. StartWeek changes PassUid, so comparing it
    // with this copy keeps a purchase for day 2 of the old week from opening day 2 of the new one.
    // The callbacks go through self, because the manager may be destroyed in the meantime.
    std::string week = Data().PassUid;
    Engine::Ref<DailyRewardsManager> self(this);
    auto result = co_await Orvo::Currencies::OfferDeal(
        buyer,
        {.Prices = {_missedDayPrice},
         .IsOpen = [=] { return self && self->Data().PassUid == week && self->BasicState(day) == DayState::ClaimableForHc; },
         .Give = [=] { return self && self->Claim(day); }},
        button);
    co_return result == Orvo::Currencies::DealResult::Done;
}

// Returns the context for rewards that depend on the player's progress, or null if there are no such rewards.
static const Orvo::Rewards::IRewardGeneratorContext* RewardContext() {
    auto* provider = AGame::Service<Orvo::Rewards::IRewardGeneratorContextProvider>();
    return provider ? provider->GetContext() : nullptr;
}

// Neither takes a price nor checks the state of the day, so the caller must have done both. Claims
// whatever is still unclaimed and unlocked, as one combined reward.
bool DailyRewardsManager::Claim(int day) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    const RewardDayDefinition* rewards = Rewards(day);
    if (!claimer || !rewards) return false;
    DailyRewardsSO::Day& state = Data().Days[day];
    // A copy, not a reference. It is needed to undo the flags if the claim fails, and to tell
    // afterwards whether the day had to be paid for.
    const DailyRewardsSO::Day previousState = state;
    Orvo::Rewards::RewardList unclaimed;
    if (!state.IsBasicClaimed) unclaimed.push_back(rewards->BasicReward.TryGenerateReward(true, RewardContext()));
    if (!state.IsPremiumClaimed && PremiumUnlocked()) unclaimed.push_back(rewards->PremiumReward.TryGenerateReward(true, RewardContext()));
    // A generator may give null, for example if a day has no such reward. If nothing remains, the
    // method returns before it marks the day as claimed.
    std::erase(unclaimed, nullptr);
    if (unclaimed.empty()) return false;
    // The flags are set before the reward is handed over, so that code that runs during TryClaim
    // already sees the day as claimed.
    state.IsBasicClaimed = true;
    // Stays false without the pass. If the player buys the pass later in the week, PremiumState
    // turns Claimable for this day, and a second claim gives only the premium reward.
    state.IsPremiumClaimed = PremiumUnlocked();
    Data().SetChanged();
    Reward reward = Orvo::Rewards::RewardUtils::FromList(std::move(unclaimed));
    if (!claimer->TryClaim(reward, Orvo::Rewards::FittingClaimWindow(reward))) {
        Data().Days[day] = previousState;
        return false;
    }
    Orvo::Audio::ISoundManager::Play(_claimSound);
    // The price is reported only if the day had neither a login nor a claimed basic reward before
    // this claim. When a player buys back a day and claims its premium reward later, the second
    // event has an empty amount and counts as free. The day number starts at 1.
    Orvo::Core::Announce(
        "A day of the daily pass was claimed",
        DailyPassClaimEvent{{},
                            Data().PassUid,
                            PremiumUnlocked(),
                            reward,
                            day + 1,
                            previousState.HasLoggedIn || previousState.IsBasicClaimed ? Orvo::Currencies::CurrencyAmount() : _missedDayPrice});
    NotifyChanged();
    return true;
}

Engine::Task<> DailyRewardsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _data->Replaced.AddListener({this, &DailyRewardsManager::OnNewDay});
    auto inDays = [](int count) { return ABackend::ToDeviceClock(LastMidnight() + days(count)); };
    // Today is clamped to 0 to 6, so the end is 7 to 1 midnights ahead. On day 2 it is 7 - 2 = 5
    // midnights away. Without a week there is no end to wait for.
    auto end = [this, inDays] { return Data().Week ? inDays(DaysInWeek - Today()) : std::nullopt; };
    _nextDay.emplace("WeekDayTimer", [inDays] { return inDays(1); }, Engine::Action<>(this, &DailyRewardsManager::OnNewDay));
    _weekEnd.emplace(ResetTimerID, end, Engine::Action<>(this, &DailyRewardsManager::OnNewDay));
    AGame::WhenService<ABackend>().Then({this, &DailyRewardsManager::ListenTo});
    AGame::The<Orvo::UniversalOffers::OfferManager>().OfferPurchased.AddListener({this, &DailyRewardsManager::OnOfferPurchased});
    if (_unlockRequirement) _unlockRequirement->AddFollower({this, &DailyRewardsManager::OnNewDay});
    // Catches up on days that passed while the game was closed. Runs after both timers exist,
    // because OnNewDay restarts _weekEnd.
    OnNewDay();
    co_return;
}

// Returns the rewards that the player could have claimed without paying. Missed days aren't included, because they have a price.
Reward DailyRewardsManager::Leftovers() const {
    Orvo::Rewards::RewardList unclaimed;
    // The smaller count is the limit, because _days comes from configuration and may be longer or
    // shorter than the seven saved days.
    for (int day = 0; day < std::min<int>(DaysInWeek, std::ssize(_days)); ++day) {
        if (BasicState(day) == DayState::Claimable) unclaimed.push_back(_days[day].BasicReward.TryGenerateReward(true, RewardContext()));
        if (PremiumState(day) == DayState::Claimable) unclaimed.push_back(_days[day].PremiumReward.TryGenerateReward(true, RewardContext()));
    }
    std::erase(unclaimed, nullptr);
    return Orvo::Rewards::RewardUtils::FromList(std::move(unclaimed));
}

// Keeps the weekday on which weeks begin, even if the player was away for several weeks.
void DailyRewardsManager::StartWeek() {
    // Must stay first: Leftovers reads the old flags and the old start of the week, and the
    // message carries the old PassUid. Before the first week no day has a login, so there is
    // nothing left over.
    Orvo::News::TrySendLeftovers("pass_" + Data().PassUid, Leftovers(), "Week/Title");
    Data().PassUid = Orvo::Utils::StringHelper::GetGloballyUniqueID();
    // If a week began on a Monday and the player returns 16 days later, 16 % 7 = 2 puts the new
    // start on the Monday two days ago. That Monday and Tuesday then count as missed. The first
    // week starts today, because DaysSinceStart is 0 without a week.
    Data().Week = LastMidnight() - days(DaysSinceStart() % DaysInWeek);
    Data().PremiumUnlocked = false;
    Data().Days = {};
}

void DailyRewardsManager::OnNewDay() {
    // The requirement matters only before the first week. Once a week has begun, later weeks
    // follow even if the requirement is no longer met.
    if (!Data().Week && !Orvo::Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement)) return;
    if (!Data().Week || DaysSinceStart() >= DaysInWeek) StartWeek();
    // If the week starts in the future, it was started while the clock was ahead. Moves its start to today, so that nothing is granted twice.
    if (DaysSinceStart() < 0 && ABackend::IsNowCertain()) Data().Week = LastMidnight();
    // Follows StartWeek, which clears all the flags. OnNewDay may run several times a day, and
    // setting the flag again changes nothing.
    Data().Days[Today()].HasLoggedIn = true;
    // The end of the week depends on Data().Week, which may just have changed, so the timer has to
    // find its moment again. It doesn't exist before LoadRoutine or after OnDestroy.
    if (_weekEnd) _weekEnd->StartForNextMoment();
    Data().SetChanged();
    NotifyChanged();
}

void DailyRewardsManager::ListenTo(ABackend& backend) { backend.ServerTimeCorrected.AddListener({this, &DailyRewardsManager::OnNewDay}); }

void DailyRewardsManager::OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    // The signal reports purchases of other offers too. The flag lasts until StartWeek clears it,
    // so a pass is valid for one week.
    if (!_premiumOffer || !_premiumOffer->TryGetOffer(purchase.OfferID)) return;
    Data().PremiumUnlocked = true;
    Data().SetChanged();
    NotifyChanged();
}

void DailyRewardsManager::NotifyChanged() {
    if (_notification) _notification->SetOwnNotificationEnabled(IsAnyRewardClaimable());
    AvailableRewardsChanged.Dispatch();
}

void DailyRewardsManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    _nextDay.reset();
    _weekEnd.reset();
}

void DailyRewardItemDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &DailyRewardItemDisplay::OnClicked});
}
void DailyRewardItemDisplay::OnShow() {
    AViewBehaviour::OnShow();
    auto* pass = AGame::Service<DailyRewardsManager>();
    // ShowRewards uses Rewards(_day) without a null check and relies on this one, because it is
    // scheduled only from here.
    if (!pass || !pass->Rewards(_day)) return;
    ListenWhileShown(pass->AvailableRewardsChanged, {this, &DailyRewardItemDisplay::Refresh});
    Refresh();
    AGame::AddEOFCallback({this, &DailyRewardItemDisplay::ShowRewards});  // views can't be added while others are being shown
}

void DailyRewardItemDisplay::ShowRewards() {
    auto* pass = AGame::Service<DailyRewardsManager>();
    if (!pass) return;
    auto show = [](const auto& display, const Orvo::Rewards::GeneratorRecord& reward) {
        if (!display) return;
        display->CleanDisplay();
        display->DisplayReward(reward, RewardContext());
    };
    show(_basicReward, pass->Rewards(_day)->BasicReward);
    show(_premiumReward, pass->Rewards(_day)->PremiumReward);
}
void DailyRewardItemDisplay::Refresh() {
    auto* pass = AGame::Service<DailyRewardsManager>();
    if (!pass) return;
    Orvo::View::SetNumber(_dayText, _day + 1);
    DayState basic = pass->BasicState(_day), premium = pass->PremiumState(_day);
    if (_basicState) _basicState->ApplyState(basic);
    if (_premiumState) _premiumState->ApplyState(premium);
    if (_missedDayPrice) _missedDayPrice->SetAmount(pass->MissedDayPrice());
    // Once the basic reward is claimed, the sign follows the premium reward: Claimed and Claimable
    // give Claimable. If the premium reward is Future, because the pass isn't owned, the sign
    // stays Claimed.
    if (_signState) _signState->ApplyState(basic == DayState::Claimed && premium != DayState::Future ? premium : basic);
    auto isOpen = [](DayState state) { return state == DayState::Claimable || state == DayState::ClaimableForHc; };
    if (_button) _button->SetInteractable(isOpen(basic) || isOpen(premium));
}
void DailyRewardItemDisplay::OnClicked() {
    auto* pass = AGame::Service<DailyRewardsManager>();
    if (pass) _claim = pass->TryClaimRewards(*this, _day, _button.Get());
}

namespace {

// Tied to AvailableRewardsChanged, because OnNewDay and OnOfferPurchased, through which the
// premium flag changes, both end in NotifyChanged, which dispatches that signal.
class PremiumDailyRewardsPurchasedRequirement
    : public Orvo::Unlockables::AServiceRequirement<DailyRewardsManager, &DailyRewardsManager::AvailableRewardsChanged> {
public:
    static void Describe(Engine::TypeBuilder<PremiumDailyRewardsPurchasedRequirement>& type) {
        type.SaveName("PremDRPurch").Base<ABoolRequirement>();
    }
    bool IsMet(const DailyRewardsManager& pass) const override { return pass.PremiumUnlocked(); }
};

using namespace Orvo::Analytics;
class DailyPassAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<DailyPassClaimEvent>([this](const DailyPassClaimEvent& event) {
            // An amount that isn't defined marks a free claim. A paid claim is logged twice, as
            // earned rewards and as spent currency, both under the PassUID of the week.
            bool isPaid = event.CurrencySpent.IsDefined();
            LogEconomyEarn(Analytics(), "daily_pass", isPaid ? ClaimMethod::Currency : ClaimMethod::Free)
                .SourceId(event.PassUID)
                .Param("is_premium", event.IsPremium ? 1 : 0)
                .Param("day_number", event.DayNumber)
                .ParamReward(event.Rewards);
            if (isPaid) LogEconomySpend(Analytics(), "daily_pass").SinkId(event.PassUID).ParamAmounts(event.CurrencySpent);
        });
    }
};
const Engine::Described<DailyPassAnalyticsModule> analytics;

}  // namespace

void DailyRewardsSO::Describe(Engine::TypeBuilder<DailyRewardsSO>& type) {
    using Self = DailyRewardsSO;
    type.Saved<&Self::PassUid, &Self::Week, &Self::PremiumUnlocked>();
    // Saves each flag as one list of numbers with an entry per day, instead of one record per day.
    auto flags = [&](const char* name, bool Day::* flag) {
        type.Saved(
                name,
                [=](const Self& save) {
                    std::vector<int> flagOfEachDay;
                    for (const Day& day : save.Days) flagOfEachDay.push_back(day.*flag);
                    return flagOfEachDay;
                },
                [=](Self& save, std::vector<int> set) {
                    // Writes all seven days, whatever the length of the list. {1, 0, 1} sets days
                    // 0 and 2 and clears the others, and entries after the seventh are ignored.
                    for (int day = 0; day < DaysInWeek; ++day) save.Days[day].*flag = day < std::ssize(set) && set[day];
                })
            .Replace();
    };
    flags("basicClaimed", &Day::IsBasicClaimed);
    flags("premiumClaimed", &Day::IsPremiumClaimed);
    flags("loginDays", &Day::HasLoggedIn);
}
void RewardDayDefinition::Describe(Engine::TypeBuilder<RewardDayDefinition>& type) {
    type.Field("basic", &RewardDayDefinition::BasicReward);
    type.Field("premium", &RewardDayDefinition::PremiumReward);
}
static const Engine::KnownNames timers("timer",
                                       [](const Engine::AssetReview::Names&) { return std::vector<std::string>{DailyRewardsManager::ResetTimerID}; });

void DailyRewardsManager::Describe(Engine::TypeBuilder<DailyRewardsManager>& type) {
    using Self = DailyRewardsManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_data, &Self::_days, &Self::_unlockRequirement, &Self::_missedDayPrice, &Self::_premiumOffer, &Self::_notification>();
    type.Field<&Self::_claimSound>().Names("sound");
}
static const Engine::Reviewed<DailyRewardsManager> reviewed([](const DailyRewardsManager& week, Engine::AssetReview& review) {
    // Index 6 must exist and index 7 must not, which together means exactly seven entries. Six
    // fail the first test and eight fail the second.
    if (!week.Rewards(DaysInWeek - 1) || week.Rewards(DaysInWeek)) review.Report("A week has seven days. Set a reward for each.", "days");
});
void DailyRewardItemDisplay::Describe(Engine::TypeBuilder<DailyRewardItemDisplay>& type) {
    using Self = DailyRewardItemDisplay;
    type.Base<AViewBehaviour>();
    // BasicState and PremiumState index the saved days with this number unchecked, so the range
    // has to hold here.
    type.Field<&Self::_day>().Between(0, DaysInWeek - 1);
    type.Fields<&Self::_dayText, &Self::_button, &Self::_basicReward, &Self::_premiumReward, &Self::_missedDayPrice>();
    type.Field<&Self::_signState>().Shows<DayState>();
    type.Field<&Self::_premiumState>().Shows<DayState>();
    type.Field<&Self::_basicState>().Shows<DayState>();
}
static const Engine::Described<DailyRewardsDataVariable> variable;

}  // namespace Entities::DailyPass
