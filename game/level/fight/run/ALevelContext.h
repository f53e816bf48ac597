#pragma once

#include "engine/Log.h"
#include "engine/content/AssetReference.h"
#include "engine/types/TypeFwd.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Orvo::View {
class WindowDefinition;
}

namespace Entities::Level {

class ALevelMutator;
class LevelSkillChoiceSet;
class RunInstance;
class StageInstance;
class WorldLevelDifficultyScalingPreset;

// The switches of a level that measures damage. All other levels have none of them on.
struct LevelTestRules {
    bool SpreadWeaponTargets = true;
    bool IgnoreEnemyAffinities = true;
    bool IgnoreEnemyEffectImmunities = true;
    bool DisableDamageVariability = true;
    bool SuppressAccountModifiers = true;
    bool DisableStageDifficultyScaling = true;

    static void Describe(Engine::TypeBuilder<LevelTestRules>& type);
    static const LevelTestRules& None();
    bool IsAnyRuleActive() const;
    std::string Text() const;  // for the log
};

// Hooks into the life of a run, such as those of a season. Each kind of hook is an interface of its own, and whoever has one is Tracked.
class IRunLifecycleHook {
public:
    virtual ~IRunLifecycleHook() = default;
};
class IRunStartingHook : public IRunLifecycleHook {
public:
    virtual void OnRunStarting(RunInstance& run) = 0;
};
class IBattleExitingHook : public IRunLifecycleHook {
public:
    virtual void OnBattleExiting(RunInstance& run) = 0;
};
class IRunFinishedHook : public IRunLifecycleHook {  // before the window that ends the run
public:
    virtual Engine::Task<> OnRunFinished(std::shared_ptr<RunInstance> run) = 0;
};
class IRunFinishedAfterWindowHook : public IRunLifecycleHook {
public:
    virtual Engine::Task<> OnRunFinishedAfterWindow(std::shared_ptr<RunInstance> run) = 0;
};
class IRunLevelClosedHook : public IRunLifecycleHook {  // the player is back where he came from
public:
    virtual Engine::Task<> OnRunLevelClosed(std::shared_ptr<RunInstance> run) = 0;
};

// What a run plays, and where it stands. Everything that depends on the kind of a run asks this, and nobody asks which
// kind it is.
class ALevelContext : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ALevelContext>& type);

    virtual std::string StateID() const = 0;
    virtual std::string GameModeAnalyticsID() const = 0;
    virtual std::string StageGroupAnalyticsID() const = 0;
    virtual int StageNumber() const = 0;  // from 1 on
    virtual std::shared_ptr<StageInstance> Stage() const = 0;
    virtual AStageDefinition* StageDefinition() const = 0;
    virtual ALevelFlowDefinition* LevelFlowDefinition() const = 0;
    virtual const LevelSkillChoiceSet& SkillChoices() const = 0;
    virtual int TowerCountLimit() const { return std::numeric_limits<int>::max(); }
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisualBundle() const = 0;
    virtual BiomeDefinition* Biome() const { return nullptr; }
    virtual Utils::TextureScrollerPreset* GetBackgroundScrollerPreset() const { return nullptr; }
    virtual InGameLevelDefinition* OverrideInGameLevelingDefinition() const {
        return StageDefinition() ? StageDefinition()->OverrideInGameLevelingDefinition() : nullptr;
    }
    virtual std::vector<Engine::Ref<ALevelMutator>> GetLevelMutators() const { return {}; }
    virtual Engine::AssetReference<Engine::StageObject> LevelUiOverride() const { return {}; }
    virtual std::vector<IRunLifecycleHook*> RunLifecycleHooks() const { return {}; }
    template <class Hook>
    std::vector<Engine::Ref<Hook>> HooksOf() const {
        std::vector<Engine::Ref<Hook>> fitting;
        for (IRunLifecycleHook* hook : RunLifecycleHooks()) {
            if (auto* own = Engine::As<Hook>(hook)) fitting.push_back(own);
        }
        return fitting;
    }
    // One that fails keeps no other from being called, nor the level from going on. One may be the end of another.
    template <class Hook>
    void CallHooks(void (Hook::*hook)(RunInstance&), RunInstance& run) const {
        for (const auto& own : HooksOf<Hook>()) {
            if (own) Engine::Guarded("What belongs to a run", [&] { ((*own).*hook)(run); });
        }
    }
    virtual Orvo::View::WindowDefinition* AfterLevelWindow() const { return nullptr; }

    // What the run has earned so far. Nothing where this kind of run pays nothing.
    virtual RunRewardsState GetCurrentRewardState(const RunInstance&) const { return {}; }
    virtual int EvaluateAchievedStars(const RunInstance& run) const;

    // None for a run that isn't a stage of the campaign.
    virtual std::optional<StageDiffMode> CampaignMode() const { return std::nullopt; }
    virtual int CampaignStageIndex() const { return -1; }
    virtual bool IsChallenge() const { return false; }
    virtual bool IsTest() const { return false; }  // what happens in it counts for nothing
    // How its enemies grow with the number of the stage. None for the campaign, whose modes say so.
    virtual WorldLevelDifficultyScalingPreset* DifficultyScalingPreset() const { return nullptr; }
    // Whether the player finds it again after the game has ended in its middle. What it plays must be saved with it.
    virtual bool CanBeContinued() const { return false; }
    // By which the spawner draws: the same stage is the same battle.
    virtual int SpawnSeed() const { return 0; }
    virtual const LevelTestRules& TestRules() const { return LevelTestRules::None(); }
    virtual bool HidesWeaknessHint() const { return false; }

    // It is over. What is kept of it here is in the same save as its pay.
    virtual void RecordResult(const RunInstance&) {}
    // What comes after a victory, when the player wants to go on. None where he can't.
    virtual std::shared_ptr<ALevelContext> CreateNextContext() const { return nullptr; }
    // A run of several floors goes on with the next one in place. False where victory ends the run.
    virtual bool HasNextFloor() const { return false; }
    virtual void ProceedToNextFloor(const RunInstance& won) {}
    // The one that is played now, from 0 on. None where a run has no others.
    virtual std::optional<int> Floor() const { return std::nullopt; }
    // On a later one nobody has to press for the battle.
    bool BeginsInBattle() const { return Floor().value_or(0) > 0; }
    // A test that repeats its waves. False when it is done.
    virtual bool StartNextPass() { return false; }

    int CurrentWaveIndex = 0;
    float RemainingPlayerHpPct = 1;  // a fraction of all his health
    bool WasAutoNextStageStarted = false;
};

}  // namespace Entities::Level
