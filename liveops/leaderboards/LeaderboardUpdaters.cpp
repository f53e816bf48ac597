#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/seasons/SeasonalityManager.h"

// Sources of scores for leaderboards. A lower score than the current one is ignored. An equal score from the campaign or a challenge is sent, so
// that other players see the player's new name and look.
namespace Entities::Leaderboards {

using Level::RunEndedEvent;
using Orvo::Core::AGame;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::Seasonality::SeasonInstance;
using Orvo::Seasonality::SeasonModuleID;
using Orvo::Seasonality::SeasonState;
namespace TimerUtils = Orvo::Timer::TimerUtils;

// Updates the score after each run.
class ARunLeaderboardUpdater : public ALeaderboardUpdater {
public:
    void Initialize(LeaderboardInstance& leaderboard) override {
        _leaderboard = &leaderboard;
        _subscriptions.ListenToEvent<RunEndedEvent>({this, &ARunLeaderboardUpdater::OnRunEnded});
    }

protected:
    // Returns the player's new score after the run. score is the score before the run. Returns nullopt if the run doesn't count.
    virtual std::optional<double> ScoreAfter(Level::RunInstance& run, double score) const = 0;

private:
    void OnRunEnded(const RunEndedEvent& event) {
        if (!event.Run || !_leaderboard) return;
        auto score = ScoreAfter(*event.Run, _leaderboard->Score());
        if (score) _leaderboard->AddScore(*score, {}, ScoreAfter(*event.Run, _leaderboard->NextScore()).value_or(0));
    }
    Engine::Ref<LeaderboardInstance> _leaderboard;
};

// Counts each defeated enemy, also in a lost run.
class EnemiesDefeatedUpdater : public ARunLeaderboardUpdater {
protected:
    std::optional<double> ScoreAfter(Level::RunInstance& run, double score) const override {
        double previousScore = score;
        for (const auto& kills : run.EnemyKills()) score += kills.second;
        return score > previousScore ? std::optional(score) : std::nullopt;
    }
};

// The score is the highest stage that the player has won.
class CampaignStageLeaderboardUpdater : public ARunLeaderboardUpdater {
protected:
    std::optional<double> ScoreAfter(Level::RunInstance& run, double score) const override {
        const Level::ALevelContext& level = run.LevelContext();
        if (!run.IsWin() || !level.CampaignMode() || level.IsTest()) return std::nullopt;
        return std::max(score, static_cast<double>(level.StageNumber()));
    }
};

// The score is the player's progress points on the board of an event.
class BoardProgressLeaderboardUpdater : public ALeaderboardUpdater {
public:
    static void Describe(Engine::TypeBuilder<BoardProgressLeaderboardUpdater>& type) {
        type.Field("board", &BoardProgressLeaderboardUpdater::_boardProgressModuleId);
    }
    void Initialize(LeaderboardInstance& leaderboard) override {
        _leaderboard = &leaderboard;
        // Submits the points again when the leaderboard changes, because it may have had no running cycle when the player earned them.
        _subscriptions.Listen(leaderboard.Changed, {this, &BoardProgressLeaderboardUpdater::Submit});
        if (auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>())
            _subscriptions.Listen(currencies->SignalOnCurrencyChange(), {this, &BoardProgressLeaderboardUpdater::OnCurrencyChanged});
    }

private:
    // Returns the board only while its event is running. Its progress remains until the next event, and would be counted again in the new cycle.
    Seasonality::BoardEventModule* Board() const {
        auto* board = SeasonalityManager::FindActive<Seasonality::BoardEventModule>(_boardProgressModuleId.Get());
        const SeasonInstance* event = board ? board->ParentSeason() : nullptr;
        bool isRunning = event && event->CurrentState() == SeasonState::InProgress && TimerUtils::UtcNow() < event->EndDate();
        return isRunning ? board : nullptr;
    }
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange&) {
        auto* board = Board();
        if (board && &pocket.Definition() == board->ProgressCurrency().Currency.Get()) Submit();
    }
    void Submit() {
        auto* board = Board();
        if (board && _leaderboard && board->ProgressPoints() > _leaderboard->Score()) _leaderboard->AddScore(board->ProgressPoints());
    }
    Engine::Ref<SeasonModuleID> _boardProgressModuleId;
    Engine::Ref<LeaderboardInstance> _leaderboard;
};

enum class ChallengeScoreMode { Cumulative = 0, Best = 1 };

// The score is the total or the best score of a challenge. The statistics of the challenge are added as metadata.
class ChallengeScoreLeaderboardUpdater : public ALeaderboardUpdater {
public:
    static void Describe(Engine::TypeBuilder<ChallengeScoreLeaderboardUpdater>& type) {
        type.Field("challenge", &ChallengeScoreLeaderboardUpdater::_challengeModuleId);
        type.Field("score", &ChallengeScoreLeaderboardUpdater::_scoreModuleId);
        type.Field("mode", &ChallengeScoreLeaderboardUpdater::_scoreMode);
    }
    void Initialize(LeaderboardInstance& leaderboard) override {
        _leaderboard = &leaderboard;
        ListenToChallenge();
    }

private:
    using ScoreModule = Seasonality::AChallengeScoreModule;
    void OnSeasonStateChanged(SeasonInstance&, Orvo::Seasonality::SeasonState) { ListenToChallenge(); }
    // Listens to the seasons and to the score of the challenge that is active now.
    void ListenToChallenge() {
        _subscriptions.End();
        auto* seasons = AGame::Service<SeasonalityManager>();
        if (!seasons) return;
        _subscriptions.Listen(seasons->SeasonStateChanged, {this, &ChallengeScoreLeaderboardUpdater::OnSeasonStateChanged});
        auto* module = seasons->TryGetActiveUniqueModule<ScoreModule>(_scoreModuleId.Get());
        bool isWantedChallenge = module && module->ParentSeason()->TryGetModule<Seasonality::CheckpointChallengeModule>(_challengeModuleId.Get());
        _boundModule = isWantedChallenge ? module : nullptr;
        if (isWantedChallenge) _subscriptions.Listen(module->ScoreUpdated, {this, &ChallengeScoreLeaderboardUpdater::OnScoreUpdated});
    }
    void OnScoreUpdated() {
        bool isBest = _scoreMode == ChallengeScoreMode::Best;
        double score = isBest ? _boundModule->BestScore() : _boundModule->TotalScore();
        if (!_leaderboard || score <= 0) return;
        bool isInNext = _leaderboard->NextCycle() && _boundModule->ParentSeason()->StartDate() >= *_leaderboard->NextCycle();
        if (score < _leaderboard->Score() && !isInNext) return;
        LeaderboardMetadata metadata;
        for (const auto& [name, value] : isBest ? _boundModule->BestRunStats() : _boundModule->CumulativeStats()) metadata.SetValue(name, value);
        _leaderboard->AddScore(std::max(score, _leaderboard->Score()), metadata, isInNext ? score : 0);
    }

    Engine::Ref<SeasonModuleID> _challengeModuleId, _scoreModuleId;
    ChallengeScoreMode _scoreMode = ChallengeScoreMode::Cumulative;
    Engine::Ref<LeaderboardInstance> _leaderboard;
    Engine::Ref<ScoreModule> _boundModule;
};

static const Engine::Described<EnemiesDefeatedUpdater, CampaignStageLeaderboardUpdater> described;

}  // namespace Entities::Leaderboards
