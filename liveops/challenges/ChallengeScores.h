#pragma once

#include "game/level/fight/Fwd.h"
#include "liveops/challenges/BossDamageTracker.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Entities::Seasonality {

class ChallengeScoreSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    using Stats = std::map<std::string, double>;
    static void Describe(Engine::TypeBuilder<ChallengeScoreSaveData>& type);
    void Add(int score, const Stats& stats);
    void Clear();

    int TotalScore = 0;
    int BestScore = 0;
    Stats CumulativeStats;
    Stats BestRunStats;
};

// Adds up the scores of a season's runs, and keeps the best score.
class AChallengeScoreModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    using Stats = ChallengeScoreSaveData::Stats;

    int TotalScore() const { return Data().TotalScore; }
    int BestScore() const { return Data().BestScore; }
    const Stats& CumulativeStats() const { return Data().CumulativeStats; }
    const Stats& BestRunStats() const { return Data().BestRunStats; }
    Orvo::Utils::SafeSignal<> ScoreUpdated;

    // Ignores a run whose score is 0 or less.
    void AddRunScore(int runScore, const Stats& runStats = {});
    void ResetScore();

private:
    const ChallengeScoreSaveData& Data() const;
};

// Gives points for the stage, for the hero's level in the run, and for each second that the run lasted.
class ChallengeScoreModule : public AChallengeScoreModule {
public:
    static void Describe(Engine::TypeBuilder<ChallengeScoreModule>& type);
    int CalculateRunScore(int stageIndex, bool won, int playerInGameLevel, float elapsedSeconds) const;
    void Initialize() override;

private:
    void OnRunEnded(const Level::RunEndedEvent& event);

    int _pointsPerRun = 100'000;       // points for each stage up to the one at which the attempt began; a lost attempt counts two stages fewer
    int _pointsPerInGameLevel = 1000;  // points for each level of the hero in the run
    int _pointsPerSecond = 1;          // points for each second that the run has lasted
};

// Gives one point for each point of damage to the boss.
class ChallengeBossDamageScoreModule : public AChallengeScoreModule, public BossHooks {
public:
    static constexpr const char* HEALTHBARS_KEY = "hbars";
    static void Describe(Engine::TypeBuilder<ChallengeBossDamageScoreModule>& type);
    int TotalHealthbarsDepleted() const;

protected:
    void OnBossFought(Level::RunInstance& run, const BossDamage& damage) override;

private:
    Engine::Ref<Level::AfterLevelDataKey> _healthbarsDataKey;  // the key with which the window after the run finds the number of lost health bars
};

// Wins the battle when the boss dies, even if other enemies are alive.
class ChallengeBossDefeatVictoryModule : public Orvo::Seasonality::ASeasonModule, public BossHooks {
public:
    static void Describe(Engine::TypeBuilder<ChallengeBossDefeatVictoryModule>& type);
    std::string UniqueID() const override { return "ChallengeBossDefeatVictory"; }

protected:
    void OnBossDefeated(Level::RunInstance& run) override;
};

}  // namespace Entities::Seasonality
