#pragma once

#include "engine/Log.h"
#include "engine/content/AssetReference.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

// Special rules for levels that measure damage. They are all off in other levels.
struct LevelTestRules {
    bool SpreadWeaponTargets = true;            // each weapon gets an enemy of its own if possible
    bool IgnoreEnemyAffinities = true;          // enemies have no weaknesses and resistances
    bool IgnoreEnemyEffectImmunities = true;    // all status effects can be applied
    bool DisableDamageVariability = true;       // hits deal exactly their damage
    bool SuppressAccountModifiers = true;       // the player's equipment, buildings, talents and skins add no bonuses
    bool DisableStageDifficultyScaling = true;  // enemies don't get stronger with the stage

    static void Describe(Engine::TypeBuilder<LevelTestRules>& type);
    static const LevelTestRules& None();
    bool operator==(const LevelTestRules&) const = default;
    bool IsAnyRuleActive() const { return *this != None(); }
    std::string Text() const;  // returns the active rules as text for the log
};

// A hook that is called at one point of a run, for example by a season. Each point has its own interface. Classes with a hook must also derive
// from Tracked.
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
class IRunFinishedHook : public IRunLifecycleHook {  // called before the window at the end of the run
public:
    virtual Engine::Task<> OnRunFinished(std::shared_ptr<RunInstance> run) = 0;
};
class IRunFinishedAfterWindowHook : public IRunLifecycleHook {
public:
    virtual Engine::Task<> OnRunFinishedAfterWindow(std::shared_ptr<RunInstance> run) = 0;
};
class IRunLevelClosedHook : public IRunLifecycleHook {  // called when the player has returned from the level
public:
    virtual Engine::Task<> OnRunLevelClosed(std::shared_ptr<RunInstance> run) = 0;
};

// Describes what a run plays and how far it is. Everything that differs between campaign, challenges and tests is a virtual function here,
// so that no other code has to check the type of a run.
class ALevelContext : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ALevelContext>& type);

    virtual std::string StateID() const = 0;
    virtual std::string GameModeAnalyticsID() const = 0;
    virtual std::string StageGroupAnalyticsID() const = 0;
    virtual int StageNumber() const = 0;  // starts at 1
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
            if (auto* fittingHook = Engine::As<Hook>(hook)) fitting.push_back(fittingHook);
        }
        return fitting;
    }
    // Calls all hooks of this type. Logs exceptions and continues with the next one. A hook may destroy others.
    template <class Hook>
    void CallHooks(void (Hook::*hook)(RunInstance&), RunInstance& run) const {
        for (const auto& listener : HooksOf<Hook>()) {
            if (listener) Engine::Guarded("A hook of a run", [&] { ((*listener).*hook)(run); });
        }
    }
    virtual Orvo::View::WindowDefinition* AfterLevelWindow() const { return nullptr; }

    // Returns the rewards that the run has earned so far. Empty if this type of run has no rewards.
    virtual RunRewardsState GetCurrentRewardState(const RunInstance&) const { return {}; }
    virtual int EvaluateAchievedStars(const RunInstance& run) const;

    // Returns the difficulty mode of a campaign stage, or nullopt if the run isn't a stage of the campaign.
    virtual std::optional<StageDiffMode> CampaignMode() const { return std::nullopt; }
    virtual int CampaignStageIndex() const { return -1; }
    virtual bool IsChallenge() const { return false; }
    virtual bool IsTest() const { return false; }  // if true, the run doesn't change the player's progress
    // Returns the bonuses that make enemies stronger from stage to stage. Returns null in the campaign, because it has separate bonuses for each
    // difficulty mode.
    virtual WorldLevelDifficultyScalingPreset* DifficultyScalingPreset() const { return nullptr; }
    // Returns whether the run can be continued after the game was closed. The context must be savable then.
    virtual bool CanBeContinued() const { return false; }
    // Returns the seed for deviations of spawn times, so that they are the same in each try at a stage. Positions still differ.
    virtual int SpawnSeed() const { return 0; }
    virtual const LevelTestRules& TestRules() const { return LevelTestRules::None(); }
    virtual bool HidesWeaknessHint() const { return false; }

    // Saves that the current floor is won, before the victory is shown. The game may be closed during the animation.
    virtual void SaveVictory(const RunInstance& won) {}
    // Called at the end of a run. Changes are written together with its rewards in one save.
    virtual void RecordResult(const RunInstance&) {}
    // Returns the level that follows after a victory, or null if there is none.
    virtual std::shared_ptr<ALevelContext> CreateNextContext() const { return nullptr; }
    // Returns whether a victory leads to the next floor of the same run. If false, a victory ends the run.
    virtual bool HasNextFloor() const { return false; }
    virtual void ProceedToNextFloor() {}
    // Returns the index of the current floor, from 0, or nullopt if the run has no floors.
    virtual std::optional<int> Floor() const { return std::nullopt; }
    // Returns whether the battle starts automatically, without the player. This is the case on all floors after the first one.
    bool BeginsInBattle() const { return Floor().value_or(0) > 0; }
    // Starts the next repetition of a test. Returns false if the test is finished.
    virtual bool StartNextPass() { return false; }

    int CurrentWaveIndex = 0;
    float RemainingPlayerHpPct = 1;  // fraction of the hero's maximum health, 0 to 1
    bool WasAutoNextStageStarted = false;
};

}  // namespace Entities::Level
