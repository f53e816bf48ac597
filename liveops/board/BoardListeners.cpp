/*
 * Listens to the events of the dice board and passes them on to three other features. A roll
 * counts for a quest and earns battle pass points from its steps; an analytics module turns rolls,
 * window openings, tasks, daily logins and the end of an event into log entries. The listeners
 * don't call each other or the board: they work from the fields of the event that they receive.
 * The only state kept between events is whether a level run has started.
 */
#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"
#include "game/level/fight/run/RunEvents.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/quests/QuestCounters.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

// A quest counter, a source of battle pass points and analytics that use the events of the dice board.
namespace Entities::Seasonality {

using namespace Orvo::Analytics;

// Counts rolls for a quest. A roll with a multiplier counts as one roll.
class BoardRolls : public Quests::EventCounter<BoardRollEvent> {};

// Gives points of a battle pass for each tile that the token walks.
class BoardRollPointsListener : public Orvo::Seasonality::ABattlePassPointsListener {
public:
    // The limit rules out a negative factor, with which a roll would take points away.
    static void Describe(Engine::TypeBuilder<BoardRollPointsListener>& type) { type.Field<&BoardRollPointsListener::_pointsPerStep>().AtLeast(0); }
    void Initialize(Orvo::Seasonality::BattlePassSeasonModule&) override {
        // The listener doesn't compare the season of a roll with the season of the pass, so a roll
        // on any board earns points.
        _subscriptions.ListenToEvent<BoardRollEvent>({this, &BoardRollPointsListener::OnRoll});
    }

private:
    // Rounds once per roll, not once per tile: 3 steps at 0.3 points give 0.9, which becomes 1
    // point, while rounding each tile would give 0. The roll's multiplier isn't part of the
    // product.
    void OnRoll(const BoardRollEvent& event) { PointsEarned.Dispatch(Orvo::Utils::MathHelper::MultiplyAndRound(event.Steps, _pointsPerStep)); }
    float _pointsPerStep = 1;  // points of the pass for each step on the board
};

namespace {

class BoardEventAnalyticsModule : public AAnalyticsModule {
protected:
    // Returns the started entry, so that each caller can append its own parameters. An event
    // without a season gets an empty target.
    auto Action(std::string_view action, const Engine::Ref<SeasonInstance>& season) {
        return LogEngagementAction(Analytics(), "board_event", action).TargetId(season ? season->IDText() : "");
    }
    void RegisterListeners() override {
        // Nothing sets this flag back, so "before_gameplay" is 1 only for windows opened before
        // the first run.
        On<Level::RunStartedEvent>([this](const Level::RunStartedEvent&) { _gameplayStartedThisSession = true; });
        On<BoardRollEvent>([this](const BoardRollEvent& event) {
            std::string season = event.Season ? event.Season->IDText() : "";
            // The roll's reward is logged as an earning even if the roll was free. The claim
            // method tells both kinds apart.
            LogEconomyEarn(Analytics(), "board_event", event.Cost.IsDefined() ? ClaimMethod::Currency : ClaimMethod::Free)
                .SourceId(season)
                .Param("multiplier", event.Multiplier)
                .Param("steps", event.Steps)
                .Param("shortcut", event.ShortcutTriggered ? 1 : 0)
                .Param("progress_gained", event.ProgressGained)
                .ParamReward(event.Reward);
            // A paid roll thus makes two entries, one for the reward and one for the price.
            if (event.Cost.IsDefined()) LogEconomySpend(Analytics(), "board_event").SinkId(season).ParamAmounts(event.Cost);
        });
        On<BoardWindowOpenedEvent>([this](const BoardWindowOpenedEvent& event) {
            int isBeforeGameplay = _gameplayStartedThisSession ? 0 : 1;
            Action("window_opened", event.Season).Param("first_open", event.FirstOpen ? 1 : 0).Param("before_gameplay", isBeforeGameplay);
            // The first opening is logged twice: as "window_opened" with first_open = 1, and as an
            // action of its own. Counting both actions would count it double.
            if (event.FirstOpen) Action("first_open", event.Season).Param("before_gameplay", isBeforeGameplay);
        });
        On<BoardEventEndedEvent>([this](const BoardEventEndedEvent& event) {
            Action("summary", event.Season)
                .Param("progress_points", event.ProgressPoints)
                .Param("tasks_completed", event.CompletedTasksCount)
                .Param("milestones_claimed", event.MilestonesClaimed)
                .Param("daily_login_days", event.DailyLoginDays)
                .Param("daily_login_claimed", event.DailyLoginClaimed)
                .Param("laps", event.CompletedLaps)
                .Param("board_position", event.BoardPosition);
        });
        On<BoardTaskCompletedEvent>([this](const BoardTaskCompletedEvent& event) {
            Action("task_completed", event.Season).TargetDetail(event.TaskId).Param("category_id", event.CategoryId);
        });
        On<BoardDailyLoginAdvancedEvent>([this](const BoardDailyLoginAdvancedEvent& event) {
            Action("daily_login_advanced", event.Season).Param("visited_days", event.VisitedDays).Param("claimed", event.ClaimedRewardsCount);
        });
        // Rewards that go into the letter at the end of the event don't arrive here, because
        // BoardDailyLoginModule::Notify sends no event for them.
        On<BoardDailyLoginRewardClaimedEvent>([this](const BoardDailyLoginRewardClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "board_event", ClaimMethod::Free)
                .SourceId(event.Season ? event.Season->IDText() : "")
                .SourceDetail("daily_login")
                .Param("claimed", event.ClaimedCount)
                .Param("total_claimed", event.TotalClaimedCount)
                .ParamReward(event.Reward);
        });
    }

private:
    bool _gameplayStartedThisSession = false;
};
const Engine::Described<BoardEventAnalyticsModule> analytics;

}  // namespace

static const Engine::Described<BoardRolls> described;

}  // namespace Entities::Seasonality
