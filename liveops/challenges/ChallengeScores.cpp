/*
 * Turns finished runs and boss fights into season scores and stores the totals. OnRunEnded and
 * OnBossFought both end in AddRunScore, which updates the save data before it dispatches a signal,
 * so listeners read the new numbers. ChallengeBossDefeatVictoryModule keeps no score and only
 * turns a boss's death into a win.
 */
#include "liveops/challenges/ChallengeScores.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "liveops/challenges/ChallengeLevelContext.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;

// Limits a value to the range from 0 to the largest int before the cast, because converting a
// double outside that range is undefined. NaN fails the comparison and gives 0.
static int ToScore(double value) { return value > 0 ? static_cast<int>(std::min(value, static_cast<double>(std::numeric_limits<int>::max()))) : 0; }

void ChallengeScoreSaveData::Add(int score, const Stats& stats) {
    // Adds in double so that the sum can't overflow: 2,147,483,000 plus 1,000 stays at
    // 2,147,483,647.
    TotalScore = ToScore(static_cast<double>(TotalScore) + score);
    for (const auto& [name, value] : stats) CumulativeStats[name] += value;
    // A run that only equals the best score leaves the stats of the earlier run in place.
    if (score > BestScore) {
        BestScore = score;
        BestRunStats = stats;
    }
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void ChallengeScoreSaveData::Clear() {
    TotalScore = BestScore = 0;
    CumulativeStats.clear();
    BestRunStats.clear();
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

const ChallengeScoreSaveData& AChallengeScoreModule::Data() const { return SavedData<ChallengeScoreSaveData>(); }

void AChallengeScoreModule::AddRunScore(int runScore, const Stats& runStats) {
    // A score of 0 or less doesn't create save data or send a signal, and the run's stats are
    // dropped with it.
    auto* data = runScore > 0 ? GetOrCreateSaveData<ChallengeScoreSaveData>() : nullptr;
    if (!data) return;
    data->Add(runScore, runStats);
    // A listener may destroy this module during the first dispatch, so the reference is checked
    // before ScoreUpdated is touched.
    Engine::Ref<AChallengeScoreModule> self(this);
    DispatchStateChanged();
    if (self) ScoreUpdated.Dispatch();
}

void AChallengeScoreModule::ResetScore() {
    if (auto* data = GetOrCreateSaveData<ChallengeScoreSaveData>()) data->Clear();
    DispatchStateChanged();
}

// With the default points, stage index 4, hero level 7 and 93.8 seconds give 5 * 100,000 + 7 *
// 1,000 + 93 = 507,093 for a victory and 307,093 for a defeat. The lower limit of 0 keeps a defeat
// at index 0 from costing points.
int ChallengeScoreModule::CalculateRunScore(int stageIndex, bool won, int playerInGameLevel, float elapsedSeconds) const {
    double stages = std::max(won ? stageIndex + 1 : stageIndex - 1, 0);
    return ToScore(stages * _pointsPerRun + static_cast<double>(playerInGameLevel) * _pointsPerInGameLevel +
                   std::floor(static_cast<double>(elapsedSeconds)) * _pointsPerSecond);
}

void ChallengeScoreModule::OnRunEnded(const Level::RunEndedEvent& event) {
    auto* level = ChallengeLevelContext::Of(event.Run.get());
    // Runs without a challenge context, or with that of another season, don't count here.
    if (!level || level->Season() != ParentSeason()) return;
    AddRunScore(CalculateRunScore(level->StartStageIndex(), event.Run->IsWin(), event.Run->PlayerInGameLevel, event.Run->ElapsedTime));
}

void ChallengeScoreModule::Initialize() { _subscriptions.ListenToEvent<Level::RunEndedEvent>({this, &ChallengeScoreModule::OnRunEnded}); }

int ChallengeBossDamageScoreModule::TotalHealthbarsDepleted() const {
    auto bars = CumulativeStats().find(HEALTHBARS_KEY);
    return bars == CumulativeStats().end() ? 0 : ToScore(bars->second);
}

void ChallengeBossDamageScoreModule::OnBossFought(Level::RunInstance& run, const BossDamage& damage) {
    run.AfterLevelData().Set(_healthbarsDataKey.Get(), damage.BarsDepleted);
    // Halves round to even in the default rounding mode, so 0.5 damage becomes 0. AddRunScore then
    // ignores the fight, including its health bars, although AfterLevelData already has them.
    AddRunScore(ToScore(std::nearbyint(static_cast<double>(damage.Damage))), {{HEALTHBARS_KEY, damage.BarsDepleted}});
}

void ChallengeBossDefeatVictoryModule::OnBossDefeated(Level::RunInstance& run) { run.ForceWin(); }

void ChallengeScoreSaveData::Describe(Engine::TypeBuilder<ChallengeScoreSaveData>& type) {
    type.SaveName("ChallengeScoreSaveData").Base<ASeasonModuleSaveData>();
    type.Saved("score", &ChallengeScoreSaveData::TotalScore).AtLeast(0);
    type.Saved("best", &ChallengeScoreSaveData::BestScore).AtLeast(0);
    type.Saved("cumStats", &ChallengeScoreSaveData::CumulativeStats);
    type.Saved("bestStats", &ChallengeScoreSaveData::BestRunStats);
}
void ChallengeScoreModule::Describe(Engine::TypeBuilder<ChallengeScoreModule>& type) {
    type.SaveName("ChallengeScoreModule").Base<AChallengeScoreModule>();
    type.Fields<&ChallengeScoreModule::_pointsPerRun, &ChallengeScoreModule::_pointsPerInGameLevel, &ChallengeScoreModule::_pointsPerSecond>();
}
void ChallengeBossDamageScoreModule::Describe(Engine::TypeBuilder<ChallengeBossDamageScoreModule>& type) {
    type.SaveName("ChallengeBossDamageScoreModule").Base<AChallengeScoreModule>();
    type.Fields<&ChallengeBossDamageScoreModule::_bossClass, &ChallengeBossDamageScoreModule::_healthbarsDataKey>();
}
void ChallengeBossDefeatVictoryModule::Describe(Engine::TypeBuilder<ChallengeBossDefeatVictoryModule>& type) {
    type.SaveName("ChallengeBossDefeatVictoryModule").Base<ASeasonModule>();
    type.Field<&ChallengeBossDefeatVictoryModule::_bossClass>();
}

}  // namespace Entities::Seasonality
