/*
 * Runs the dice board of a season: it checks whether a roll is allowed, works out where the token
 * ends, takes the price and stores the new position along with the reward claim. TryRoll and
 * TryRollCustom differ in their dice and price, but both go through Roll, which gets the outcome
 * from Walk and commits it inside a deal. Position, laps and the one-time analytics flags live in
 * BoardEventSaveData, while the topology is held only in memory and has to be bound before a roll.
 * The season callbacks reset currencies according to their policies, and the end of the event also
 * sends a summary.
 */
#include "liveops/board/BoardEventModule.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/modules/SeasonalQuestModule.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Rewards::IGlobalRewardClaimer;

// Outside the running event this fails silently. During the event a missing board definition or an
// empty topology is logged, because then the setup is incomplete.
bool BoardEventModule::CanRoll() const {
    if (!IsInProgress()) return false;
    if (!HasBoard()) Debug::LogError("Board Event: board is not configured (no route bound — open the board window first).");
    return HasBoard();
}

std::optional<BoardRollResult> BoardEventModule::TryRoll(const BoardRollMultiplier& multiplier) {
    if (!CanRoll()) return std::nullopt;
    CurrencyAmount cost;
    // With a RollCost of 0 the cost stays undefined, so Roll adds no price and the roll currency
    // doesn't even have to be assigned.
    if (multiplier.RollCost > 0) {
        if (!_rollCurrency.IsValid()) {
            Debug::LogError("Board Event: roll currency is not assigned.");
            return std::nullopt;
        }
        cost = {_rollCurrency.Currency.Get(), static_cast<double>(multiplier.RollCost)};
    }
    return Roll(BoardDice(*_board, _topology, CurrentBoardPosition()).Throw(), multiplier.Multiplier, cost);
}

std::optional<BoardRollResult> BoardEventModule::TryRollCustom(int steps, const BoardRollMultiplier& multiplier) {
    if (!CanRoll()) return std::nullopt;
    if (steps < 1 || !_premiumRollCurrency.IsValid()) {
        Debug::LogError(steps < 1 ? fmt::format("Board Event: custom roll distance must be at least 1 (was {}).", steps)
                                  : "Board Event: premium roll currency is not assigned.");
        return std::nullopt;
    }
    // The price is the multiplier itself; RollCost plays no part here. With 4 steps and a
    // multiplier of 3, three premium dice are taken and the result holds the single dice value 4.
    return Roll({steps}, multiplier.Multiplier, {_premiumRollCurrency.Currency.Get(), static_cast<double>(multiplier.Multiplier)});
}

// Commits a roll. Callers must have passed CanRoll first, because Walk dereferences the board and
// divides by the length of the topology.
std::optional<BoardRollResult> BoardEventModule::Roll(std::vector<int> dice, int multiplier, const CurrencyAmount& cost) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    BoardEventSaveData* data = SaveData();
    if (!claimer || !data) return std::nullopt;
    // The outcome is fixed before the deal starts, since Walk reads the saved position and laps
    // that the deal overwrites. The reward generated here is the same object that is claimed and
    // announced below.
    BoardRollResult result = Walk(std::move(dice), multiplier);

    std::vector<CurrencyAmount> prices;
    if (cost.IsDefined()) prices.push_back(cost);
    // These are the raw saved values, not the clamped position, so that a refused claim puts back
    // exactly what was stored.
    int position = data->CurrentBoardPosition(), laps = data->CompletedLaps();
    auto paid = Orvo::Currencies::MakeDeal({.Prices = std::move(prices), .Give = [&] {
                                                data->SetCurrentBoardPosition(result.FinalIndex);
                                                data->SetCompletedLaps(laps + result.LapsCompleted);
                                                // A roll without a reward succeeds at once and is
                                                // still paid for. If the claim fails, position and
                                                // laps are restored and false is returned, so the
                                                // deal doesn't count as done.
                                                if (!result.CombinedReward || claimer->TryClaimSilently(result.CombinedReward, result.Claim))
                                                    return true;
                                                data->SetCurrentBoardPosition(position);
                                                data->SetCompletedLaps(laps);
                                                return false;
                                            }});
    if (paid != Orvo::Currencies::DealResult::Done) return std::nullopt;

    // The reference is tested after the announcement, because listeners run in between and the
    // module may be gone by then.
    Engine::Ref<BoardEventModule> self(this);
    BoardRollEvent event{.Season = ParentSeason(),
                         .Multiplier = multiplier,
                         .Steps = result.Steps,
                         .Cost = cost,
                         .ShortcutTriggered = result.ShortcutTriggered,
                         .Reward = result.CombinedReward};
    // Counts the reward after multiplication, so the event reports the progress that was really
    // granted.
    for (const CurrencyAmount& amount : Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(result.CombinedReward)) {
        if (amount.Definition() == _progressCurrency.Currency.Get()) event.ProgressGained += amount.Value();
    }
    Orvo::Core::Announce("The dice were rolled", event);
    if (self) DispatchStateChanged();
    return result;
}

// Calculates the result of a roll without changing anything.
BoardRollResult BoardEventModule::Walk(std::vector<int> dice, int multiplier) const {
    BoardRollResult result{.Multiplier = multiplier, .DiceValues = std::move(dice)};
    for (int value : result.DiceValues) result.Steps += value;
    result.StartIndex = CurrentBoardPosition();
    result.LandedIndex = result.FinalIndex = _topology.IndexAfter(result.StartIndex, result.Steps);
    // Integer division counts how often the end of the board is passed. On 20 tiles, 5 steps from
    // index 18 give 23 / 20 = 1 lap, and 2 steps give exactly 20 / 20 = 1, while 5 steps from
    // index 3 give 0. This relies on a start index below the length, which CurrentBoardPosition
    // ensures.
    if (_topology.Looping) result.LapsCompleted = (result.StartIndex + result.Steps) / _topology.Length();
    // Laps finished by this roll are included, so the roll that completes a lap is already paid at
    // the multiplier of the new count.
    result.LapRewardMultiplier = _board->GetLapRewardMultiplier(CompletedLaps() + result.LapsCompleted);

    // Tiles are paid in the order of the walk: the landing tile, then the road of the shortcut,
    // then its destination. Tiles that are merely passed pay nothing.
    result.PaidSlots.push_back(_topology.MainPath[result.LandedIndex]);
    if (const BoardShortcutLink* shortcut = _topology.TryGetShortcut(result.LandedIndex)) {
        result.ShortcutTriggered = true;
        std::ranges::copy(shortcut->Road, std::back_inserter(result.PaidSlots));
        // If the destination isn't an index of the main path, the token stays on the landing tile,
        // though the road tiles are still paid. A jump never changes LapsCompleted, which was
        // settled above.
        if (shortcut->DestinationMainIndex >= 0 && shortcut->DestinationMainIndex < _topology.Length()) {
            result.FinalIndex = shortcut->DestinationMainIndex;
            result.PaidSlots.push_back(_topology.MainPath[result.FinalIndex]);
        }
    }

    Orvo::Rewards::RewardList rewards;
    for (const BoardTileSlot& slot : result.PaidSlots) {
        // Tiles that generate nothing are skipped. If none generates a reward, CombinedReward
        // stays null and Roll skips the claim.
        if (auto reward = slot.Reward.TryGenerateReward(true, nullptr)) rewards.push_back(std::move(reward));
    }
    if (!rewards.empty()) result.CombinedReward = Orvo::Rewards::RewardUtils::FromList(std::move(rewards));
    // Both multipliers apply to the combined reward, so a roll multiplier of 3 and a lap
    // multiplier of 2 give a factor of 6 for every paid tile.
    int factor = multiplier * result.LapRewardMultiplier;
    if (result.CombinedReward && factor > 1)
        Orvo::Rewards::CurrencyRewardsExtensionMethods::MultiplyCurrencies(result.CombinedReward, static_cast<float>(factor), true);
    return result;
}

void BoardRollResult::Show() const {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    // Claim stays empty after a roll without a reward, and then no window opens.
    if (claimer && Claim && !Claim->AlreadyVisuallyClaimed) claimer->OpenClaimWindow({CombinedReward, Claim, nullptr});
}

int BoardEventModule::CurrentBoardPosition() const {
    // A saved position can lie beyond the bound board: 25 on a board of 20 tiles is read as 19.
    // With no board bound the length is 0, and the inner max keeps the upper limit at 0, because
    // std::clamp requires it not to be below the lower one. The saved value itself stays as it is.
    return std::clamp(SavedData<BoardEventSaveData>().CurrentBoardPosition(), 0, std::max(_topology.Length() - 1, 0));
}

int BoardEventModule::CompletedLaps() const { return SavedData<BoardEventSaveData>().CompletedLaps(); }

void BoardEventModule::ForceSetBoardPosition(int index) {
    // The index is stored as given; CurrentBoardPosition limits it to the board on reading.
    if (BoardEventSaveData* data = SaveData()) data->SetCurrentBoardPosition(index);
    DispatchStateChanged();
}
void BoardEventModule::ForceSetCompletedLaps(int laps) {
    if (BoardEventSaveData* data = SaveData()) data->SetCompletedLaps(laps);
    DispatchStateChanged();
}

void BoardEventModule::OpenBoardEventWindow() {
    if (!_boardEventWindow) return Debug::LogError("Board Event Window is not assigned!");
    _boardEventWindow->OpenWindow(ParentSeason());
    BoardEventSaveData* data = SaveData();
    // FirstOpen has to be read before the flag is set below, otherwise it would be false even for
    // the first opening. Without save data it is false too.
    BoardWindowOpenedEvent event{.Season = ParentSeason(), .FirstOpen = data && !data->AnalyticsFirstOpenLogged()};
    if (data) data->SetAnalyticsFirstOpenLogged();
    Orvo::Core::Announce("The dice board was opened", event);
}

std::optional<BoardEventModule::Window> BoardEventModule::TryGetWindowWithContext() {
    if (!_boardEventWindow || !ParentSeason()) return std::nullopt;
    return Window{_boardEventWindow.Get(), ParentSeason()};
}

Orvo::Seasonality::SeasonMoney BoardEventModule::MoneyOfTheSeason() const {
    Orvo::Seasonality::SeasonMoney dice{_rollCurrency.Currency.Get(), _premiumRollCurrency.Currency.Get()};
    // Unassigned currencies appear as null and are removed. ResetCurrencies also uses this list to
    // decide which balances to spare.
    std::erase(dice, nullptr);
    return dice;
}

void BoardEventModule::Initialize() {
    _subscriptions.ListenToEvent<Orvo::QuestSystem::EventQuestCompleted>({this, &BoardEventModule::OnQuestCompleted});
}

void BoardEventModule::OnQuestCompleted(const Orvo::QuestSystem::EventQuestCompleted& event) {
    auto* quests = TryGetModule<Orvo::Seasonality::SeasonalQuestModule>();
    BoardEventSaveData* data = SaveData();
    // Completed quests of other categories arrive here as well; only those in this season's quest
    // module count.
    if (!quests || !data || !quests->Contains(event.Category.Get())) return;
    data->CountCompletedTask();
    // A quest without a definition is still counted, but announced with an empty TaskId.
    auto* definition = event.Quest ? event.Quest->Definition() : nullptr;
    BoardTaskCompletedEvent completed{
        .Season = ParentSeason(), .TaskId = definition ? definition->UniqueID() : "", .CategoryId = event.Category->UniqueID()};
    Orvo::Core::Announce("A task of the dice board was done", completed);
}

// If the clock was set back, keeps the dice, because the player may have paid for them in the event that was running before.
void BoardEventModule::OnSeasonStarting() { ResetCurrencies(BoardCurrencyResetPolicy::ResetOnEventStart, IsClockBehind()); }

// Returns true if the clock was probably set back, because another event has started whose start is in the future. If that start is more than four
// weeks ahead, the clock may have been wrong when that event started. So it only counts if no other event has started in the past.
bool BoardEventModule::IsClockBehind() const {
    bool hasNearFutureStart = false, hasFutureStart = false, hasPastStart = false;
    for (const auto& season : ParentSeason()->AllSeasons()) {
        // Only other seasons that have already started can reveal a wrong clock, so this season is
        // left out.
        bool hasBegun = season && season.get() != ParentSeason() && season->HasStarted() && season->IsValid();
        if (!hasBegun || season->Definition()->GetModuleTemplates<BoardEventModule>().empty()) continue;
        bool startsInFuture = season->StartDate() > Orvo::Timer::TimerUtils::UtcNow();
        hasNearFutureStart |= startsInFuture && !Orvo::Timer::Period::IsTooFarAhead(season->StartDate());
        hasFutureStart |= startsInFuture;
        hasPastStart |= !startsInFuture;
    }
    // Another board starting in three days is enough for true. One that starts in 60 days counts
    // only while no other started board has a start in the past.
    return hasNearFutureStart || (hasFutureStart && !hasPastStart);
}

void BoardEventModule::OnSeasonStateChanged(SeasonState newState) {
    // Both states can occur in one event, so EndEvent must tolerate repetition: the summary is
    // guarded by a saved flag, and a second reset just sets the same balances to 0.
    if (newState == SeasonState::Overtime || newState == SeasonState::Ended) EndEvent();
    DispatchStateChanged();
}

void BoardEventModule::EndEvent() {
    // The summary has to come first, because it reads the progress balance that the reset may
    // clear.
    TryLogEndOfEventSummary();
    ResetCurrencies(BoardCurrencyResetPolicy::ResetOnEventEnd);
}

void BoardEventModule::ResetCurrencies(BoardCurrencyResetPolicy policy, bool keepsDice) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    Orvo::Currencies::UncountedChanges uncounted;  // so that quests don't count the reset as spending
    auto keptCurrencies = keepsDice ? MoneyOfTheSeason() : Orvo::Seasonality::SeasonMoney();
    for (const auto* config : {&_rollCurrency, &_progressCurrency, &_exchangeCurrency, &_premiumRollCurrency}) {
        // The policy must match exactly, and callers pass only the start or end policy, so a
        // Persist currency is never touched. Keeping the dice spares both dice currencies, while
        // progress and exchange are still reset.
        bool isReset = config->IsValid() && config->ResetPolicy == policy && !Engine::Holds(keptCurrencies, config->Currency.Get());
        if (currencies && isReset) currencies->SetCurrency({config->Currency.Get(), 0});
    }
}

void BoardEventModule::TryLogEndOfEventSummary() {
    BoardEventSaveData* data = SaveData();
    if (!data || data->AnalyticsSummaryLogged()) return;
    // The flag is set before the announcement, so a listener that leads back here can't cause a
    // second summary.
    data->SetAnalyticsSummaryLogged();
    auto* milestones = TryGetModule<BoardProgressRewardsModule>();
    auto* days = TryGetModule<BoardDailyLoginModule>();
    Orvo::Core::Announce("A dice board has ended", BoardEventEndedEvent{.Season = ParentSeason(),
                                                                        .ProgressPoints = ProgressPoints(),
                                                                        .CompletedTasksCount = data->CompletedTasksCount(),
                                                                        .MilestonesClaimed = milestones ? milestones->ClaimedRewardsCount() : 0,
                                                                        .DailyLoginDays = days ? days->Reached() : 0,
                                                                        .DailyLoginClaimed = days ? days->ClaimedRewardsCount() : 0,
                                                                        .CompletedLaps = data->CompletedLaps(),
                                                                        .BoardPosition = data->CurrentBoardPosition()});
}

int BoardEventCurrencyConfig::Balance() const {
    // An unassigned currency or a missing pocket reads as 0, which lets callers compare balances
    // without checking first.
    auto* pocket = IsValid() ? ICurrencyManager::PocketOf(Currency.Get()) : nullptr;
    return pocket ? pocket->Value() : 0;
}

void BoardEventCurrencyConfig::Describe(Engine::TypeBuilder<BoardEventCurrencyConfig>& type) {
    type.Fields<&BoardEventCurrencyConfig::Currency, &BoardEventCurrencyConfig::ResetPolicy>();
}
void BoardEventSaveData::Describe(Engine::TypeBuilder<BoardEventSaveData>& type) {
    using Self = BoardEventSaveData;
    type.SaveName("BoardEventData").Base<ASeasonModuleSaveData>();
    // The quoted names are the keys of the saved fields, so renaming one would separate existing
    // saves from their values.
    type.Saved("pos", &Self::_currentBoardPosition).AtLeast(0);
    type.Saved("laps", &Self::_completedLaps).AtLeast(0);
    type.Saved("premiumTut", &Self::_premiumDiceTutorialShown);
    type.Saved("anFirstOpen", &Self::_analyticsFirstOpenLogged);
    type.Saved("anSummary", &Self::_analyticsSummaryLogged);
    type.Saved("tasksDone", &Self::_completedTasksCount).AtLeast(0);
}
void BoardEventModule::Describe(Engine::TypeBuilder<BoardEventModule>& type) {
    using Self = BoardEventModule;
    type.SaveName("BoardEventModule").Base<UniqueSeasonModule>();
    type.Field("window", &Self::_boardEventWindow).Needed();
    type.Field<&Self::_board>().Needed();
    // The topology isn't listed, because BindBoard supplies it at runtime.
    type.Fields<&Self::_isEventVariant, &Self::_rollCurrency, &Self::_progressCurrency, &Self::_exchangeCurrency, &Self::_premiumRollCurrency>();
}

}  // namespace Entities::Seasonality
