#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

enum class WaveResultType { Undefined = 0, AllUnitsSpawned = 1, Finished = 2, Failure = 3, Surrender = 4 };

// A single try at a level: what is played, the towers, skills and enemies, and the result. It is saved, so that it can be continued after the game
// was closed; see UnfinishedLevel.
class RunInstance : public Orvo::Saving::APersistentSaveNode, public std::enable_shared_from_this<RunInstance>, public Battlefield {
public:
    static constexpr int MAX_STARS = 3;
    static constexpr int MaxGridWidth = 5;
    static constexpr int MaxGridHeight = 1;
    static void Describe(Engine::TypeBuilder<RunInstance>& type);

    explicit RunInstance(std::shared_ptr<ALevelContext> context = nullptr);
    ~RunInstance() override;
    void Initialize(const Engine::Ref<PlayerController>& player);
    // Returns false if this version of the game doesn't know the level of a saved run.
    bool CanContinue() const;

    const std::string& ID() const { return _id; }
    int RunIndex() const { return _runIndex; }
    int RunNumber() const { return _runIndex + 1; }
    ALevelContext& LevelContext() const { return *_levelContext; }
    const std::shared_ptr<ALevelContext>& SharedContext() const { return _levelContext; }
    const LevelTestRules& TestRules() const { return _levelContext->TestRules(); }

    // Functions for the waves of the run. WaveCount returns -1 if the waves never end.
    int WaveIndex() const { return _levelContext->CurrentWaveIndex; }
    int WaveCount() const;
    bool IsInLastWave() const;
    std::optional<int> NextWaveIndex;  // replaces the wave after the current one; only used by cheats
    const WavePreset* GetCurrentWave() const;
    void SetWaveResult(WaveResultType result);
    bool TryStartNextPass();
    // The rest of the current wave if the game was closed during it, or null.
    std::shared_ptr<Level::RestOfWave> RestOfWave;
    Engine::Signal<int>& WaveStarted() { return _waveStarted; }

    // Result
    RunResultType Result = RunResultType::Loss;
    bool IsWin() const { return Result == RunResultType::Win; }
    bool IsLastWaveOver = false;
    void Surrender();
    Engine::Signal<>& SurrenderSignal() { return _surrenderSignal; }
    void ForceWin() { _forceWinSignal.Dispatch(); }
    Engine::Signal<>& ForceWinSignal() { return _forceWinSignal; }
    int EvaluateAchievedStars() const { return _levelContext->EvaluateAchievedStars(*this); }
    RunRewardsState GetCurrentRewardState() const { return _levelContext->GetCurrentRewardState(*this); }
    std::shared_ptr<Orvo::Rewards::IRewardInstance> GenerateReward() const;
    Orvo::Currencies::CurrencyAmount Spoils;  // coins found in chests
    void DispatchRunEndedEvent(std::shared_ptr<Orvo::Rewards::IRewardInstance> reward);
    // Returns the damage type that concerns most enemies of the stage, among those to which more enemies are weak than resistant. Returns nullopt if
    // there is none, and in the first stages, to keep them simple.
    std::optional<AccumulatedAffinity> MostSignificantWeakness() const;
    AfterLevelDataBag& AfterLevelData() { return *_afterLevelData; }

    // Finds a target for a weapon. Weapons must not call their resolver directly, because test levels add rules here.
    IUnit* GetTargetByFilter(AAttachmentController& owner, ITargetResolver& resolver, const TargetFilter* filter);
    TargetClaimRegistry& TargetClaims() { return _targetClaims; }
    void RegisterKill(EnemyDefinition& definition);
    const std::unordered_map<Engine::Ref<EnemyDefinition>, int>& EnemyKills() const { return _enemyKills; }
    std::shared_ptr<ALevelDifficultyScaling> LevelDifficultyScaling;
    // Returns whether the stage was won before in this mode. This unlocks its faster game speeds.
    bool IsStageCleared() const;

    // Towers and skills
    Level::Grid& Grid() { return *_grid; }
    using Towers = std::vector<std::shared_ptr<TowerInstance>>;
    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;
    const Towers& GridTowers() const { return _gridTowers; }
    void SetGridTowers(Towers towers);
    const Skills& CurrentSkills() const { return _currentSkills; }
    void SetCurrentSkills(Skills skills);

    int AdRerollCount = 0;
    int FreeRerollCount = 0;
    int CurrencyRerollCount = 0;
    int TotalRerollCount() const { return AdRerollCount + FreeRerollCount + CurrencyRerollCount; }
    int PlayerInGameLevel = 0;
    int FirstInGameLevel = 0;  // the hero's level at the start of this floor
    int LevelsGained() const { return PlayerInGameLevel - FirstInGameLevel; }
    float ElapsedTime = 0;
    float AutoPlayElapsedTime = 0;
    int ReviveCount = 0;

    // Only for analytics
    std::string ReviveResult;
    std::string DroneResult;
    std::string MagicButtonResult;
    std::string SkillChoiceTakeAll;

private:
    void AfterRead();

    std::string _id;
    int _runIndex = 0;
    std::shared_ptr<ALevelContext> _levelContext;
    std::unique_ptr<Level::Grid> _grid;
    Towers _gridTowers;
    Skills _currentSkills;
    std::unique_ptr<AfterLevelDataBag> _afterLevelData;
    std::unordered_map<Engine::Ref<EnemyDefinition>, int> _enemyKills;
    TargetClaimRegistry _targetClaims;
    Orvo::Utils::SafeSignal<> _surrenderSignal;
    Orvo::Utils::SafeSignal<> _forceWinSignal;
    Orvo::Utils::SafeSignal<int> _waveStarted;
};

}  // namespace Entities::Level
