#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "liveops/board/BoardDefinition.h"
#include "liveops/quests/QuestInstance.h"
#include "liveops/seasons/SeasonInstance.h"
#include "liveops/seasons/modules/IModuleWithMoney.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"

namespace Entities::Seasonality {

using Orvo::Currencies::CurrencyAmount;
using Orvo::Seasonality::SeasonInstance;
using Orvo::Seasonality::SeasonState;

class BoardEventSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<BoardEventSaveData>& type);

    int CurrentBoardPosition() const { return _currentBoardPosition; }
    void SetCurrentBoardPosition(int position) { Change(_currentBoardPosition, position); }
    int CompletedLaps() const { return _completedLaps; }
    void SetCompletedLaps(int laps) { Change(_completedLaps, laps); }
    bool PremiumDiceTutorialShown() const { return _premiumDiceTutorialShown; }
    void SetPremiumDiceTutorialShown() { Change(_premiumDiceTutorialShown, true); }
    bool AnalyticsFirstOpenLogged() const { return _analyticsFirstOpenLogged; }
    void SetAnalyticsFirstOpenLogged() { Change(_analyticsFirstOpenLogged, true); }
    bool AnalyticsSummaryLogged() const { return _analyticsSummaryLogged; }
    void SetAnalyticsSummaryLogged() { Change(_analyticsSummaryLogged, true); }
    int CompletedTasksCount() const { return _completedTasksCount; }
    void CountCompletedTask() { Change(_completedTasksCount, _completedTasksCount + 1); }

private:
    int _currentBoardPosition = 0;
    int _completedLaps = 0;
    bool _premiumDiceTutorialShown = false;
    bool _analyticsFirstOpenLogged = false;
    bool _analyticsSummaryLogged = false;
    int _completedTasksCount = 0;
};

enum class BoardCurrencyResetPolicy { Persist = 0, ResetOnEventStart = 1, ResetOnEventEnd = 2 };

// A currency of the event, and the time at which its balance is reset.
struct BoardEventCurrencyConfig {
    static void Describe(Engine::TypeBuilder<BoardEventCurrencyConfig>& type);
    bool IsValid() const { return static_cast<bool>(Currency); }
    int Balance() const;

    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> Currency;
    BoardCurrencyResetPolicy ResetPolicy = BoardCurrencyResetPolicy::ResetOnEventStart;
};

// The result of one roll. The rewards are already granted; they only need to be shown.
struct BoardRollResult {
    int Multiplier = 1;
    std::vector<int> DiceValues;
    int Steps = 0;
    int StartIndex = 0;
    int LandedIndex = 0;  // the tile on which the walk ended
    int FinalIndex = 0;   // the destination of the shortcut if one begins on that tile; otherwise the same tile
    int LapsCompleted = 0;
    int LapRewardMultiplier = 1;
    bool ShortcutTriggered = false;
    std::vector<BoardTileSlot> PaidSlots;
    Orvo::Rewards::Reward CombinedReward;  // null if the tiles have no reward
    Orvo::Rewards::IGlobalRewardClaimer::Result Claim;

    // Opens the claim window for the reward, unless the reward was already shown.
    void Show() const;
};

// A dice board in a season. The player pays for a roll, the token walks around the board, and the tile on which it lands pays a reward. Price,
// position and reward are saved in one step, so that they match even if the game is closed.
class BoardEventModule : public Orvo::Seasonality::UniqueSeasonModule,
                         public Orvo::Seasonality::IModuleWithWindow,
                         public Orvo::Seasonality::IModuleWithMoney {
public:
    static void Describe(Engine::TypeBuilder<BoardEventModule>& type);

    const BoardDefinition* Board() const { return _board.Get(); }
    const BoardEventCurrencyConfig& RollCurrency() const { return _rollCurrency; }
    const BoardEventCurrencyConfig& ProgressCurrency() const { return _progressCurrency; }
    const BoardEventCurrencyConfig& ExchangeCurrency() const { return _exchangeCurrency; }
    const BoardEventCurrencyConfig& PremiumRollCurrency() const { return _premiumRollCurrency; }
    bool IsEventVariant() const { return _isEventVariant; }
    bool HasPremiumDice() const { return _premiumRollCurrency.Balance() > 0; }
    // Returns 0 before this event has started, because the points of an earlier event are only reset then.
    int ProgressPoints() const { return ParentSeason() && ParentSeason()->HasStarted() ? _progressCurrency.Balance() : 0; }

    // Sets the board of the scene. Without it, the player can't roll.
    void BindBoard(BoardTopology topology) { _topology = std::move(topology); }
    bool HasBoard() const { return _board && _topology.Length() > 0; }
    const BoardTopology& Topology() const { return _topology; }
    int CurrentBoardPosition() const;
    int CompletedLaps() const;
    BoardEventSaveData* SaveData() const { return GetOrCreateSaveData<BoardEventSaveData>(); }

    // Takes the price of a roll, moves the token and grants the reward. Returns nullopt and changes nothing if rolling isn't possible or the player
    // can't pay.
    std::optional<BoardRollResult> TryRoll(const BoardRollMultiplier& multiplier);
    // Moves the token by steps tiles, for a price in premium dice.
    std::optional<BoardRollResult> TryRollCustom(int steps, const BoardRollMultiplier& multiplier);

    // For developers: sets the position of the token and the number of completed laps without a roll.
    void ForceSetBoardPosition(int index);
    void ForceSetCompletedLaps(int laps);

    void OpenBoardEventWindow();
    std::optional<Window> TryGetWindowWithContext() override;
    // Returns the dice, which can't be used after the event.
    Orvo::Seasonality::SeasonMoney MoneyOfTheSeason() const override;

    void Initialize() override;
    void OnSeasonStarting() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { EndEvent(); }
    // Called after the module that sends unclaimed rewards by letter, and before modules that grant something at the start of the event.
    int InitPriority() const override { return -5; }

private:
    bool CanRoll() const;
    std::optional<BoardRollResult> Roll(std::vector<int> dice, int multiplier, const CurrencyAmount& cost);
    BoardRollResult Walk(std::vector<int> dice, int multiplier) const;

    void EndEvent();
    void ResetCurrencies(BoardCurrencyResetPolicy policy, bool keepsDice = false) const;
    bool IsClockBehind() const;
    void TryLogEndOfEventSummary();
    void OnQuestCompleted(const Orvo::QuestSystem::EventQuestCompleted& event);

    Engine::Ref<Orvo::View::WindowDefinition> _boardEventWindow;  // the window with the board
    Engine::Ref<BoardDefinition> _board;                          // the rules of the board
    bool _isEventVariant = false;                                 // marks the board of a large event, which can have other looks
    BoardEventCurrencyConfig _rollCurrency;                       // the normal dice, which pay for a roll
    BoardEventCurrencyConfig _progressCurrency;                   // the currency that counts for progress rewards
    BoardEventCurrencyConfig _exchangeCurrency;                   // the currency for the event's offers
    BoardEventCurrencyConfig _premiumRollCurrency;                // the golden dice, with which the player chooses the number of steps

    BoardTopology _topology;
};

struct BoardRollEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    int Multiplier = 1;
    int Steps = 0;
    CurrencyAmount Cost;  // has no currency if the roll was free
    bool ShortcutTriggered = false;
    Orvo::Rewards::Reward Reward;
    int ProgressGained = 0;
};
struct BoardWindowOpenedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    bool FirstOpen = false;
};
struct BoardTaskCompletedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    std::string TaskId;
    std::string CategoryId;
};
// The player's progress, sent once at the end of each event.
struct BoardEventEndedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    int ProgressPoints = 0;
    int CompletedTasksCount = 0;
    int MilestonesClaimed = 0;
    int DailyLoginDays = 0;
    int DailyLoginClaimed = 0;
    int CompletedLaps = 0;
    int BoardPosition = 0;
};

}  // namespace Entities::Seasonality
