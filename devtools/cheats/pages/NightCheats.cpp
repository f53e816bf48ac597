/*
 * Controls the night that is being played and begins others. ListNights shows the entries of
 * ListRun only while a run exists, then those that edit plan, the shared choice of stage, wave and
 * difficulty that BeginNight receives as a copy. Entries that need the run or the scene fetch them
 * through CurrentNight and Scene at the time of use, and these throw when there is none.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/EngineCheats.h"
#include "devtools/cheats/pages/Need.h"
#include "engine/content/Assets.h"
#include "framework/core/presentation/PropviewColors.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/draft/progression/InGameLevelDefinition.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Orvo::Debugging::Cheats {

using namespace Entities::Level;

// Stage and wave count from 1, as they are shown; the code that uses them subtracts 1 to get
// indices.
struct NightToBegin {
    int Stage = 1, Wave = 1;
    bool IsHard = false;
};
static NightToBegin plan;

static StageDiffMode ModeOf(const NightToBegin& night) { return night.IsHard ? StageDiffMode::Hard : StageDiffMode::Normal; }
static AStageDefinition& StageOf(const NightToBegin& night) {
    if (AStageDefinition* stage = Need<IWorldProgress>().GetStageDefinition(night.Stage - 1, ModeOf(night))) return *stage;
    throw std::invalid_argument(fmt::format("There is no stage {}", night.Stage));
}

// Takes the night by value, so that changes to plan during the waits below don't affect the night
// being started.
static Engine::Task<> BeginNight(NightToBegin night) {
    auto& levels = Need<LevelManager>();
    StageDiffMode mode = ModeOf(night);
    // Looked up before the open level is closed, so a stage that doesn't exist throws while the
    // current night is still there.
    AStageDefinition* stage = &StageOf(night);
    if (levels.IsLevelOpen()) co_await levels.CloseLevelAsync();
    auto context = std::make_shared<StageLevelContext>(stage, night.Stage - 1, mode);
    // A temporary run is made from the context just to learn the number of waves. A negative count
    // sets no limit, otherwise the wave is capped: wave 12 gives index 9 if there are 10 waves,
    // and index 11 if the count is -1.
    int waves = RunInstance(context).WaveCount();
    context->CurrentWaveIndex = waves < 0 ? night.Wave - 1 : std::min(night.Wave, waves) - 1;
    co_await levels.StartLevelAsync(context);
}

static RunInstance& CurrentNight() {
    if (RunInstance* run = CurrentLevel::Run()) return *run;
    throw std::runtime_error("There is no night now");
}

static LevelScene& Scene() {
    if (LevelScene* scene = CurrentLevel::Scene()) return *scene;
    throw std::runtime_error("There is no night now");
}

static void ListSkills(CheatList& list) {
    // The inner lambda holds the skill and the tower but not the list, because it runs when the
    // entry is chosen, not while the page is filled. A null tower means that the skill isn't tied
    // to one.
    auto add = [&list](ASkillDefinition* skill, ATowerDefinition* tower, const std::string& name) {
        list.Method(name, [skill = Engine::Ref(skill), tower = Engine::Ref(tower)] {
            Need<SkillManager>().AddSkill(skill->TryGenerateSkillInstance(tower.Get()), true);
        });
    };
    list.Foldout("For the whole watch").Expanded = true;
    for (const auto& skill : SkillDefinitionsTranslator::Instance()->GetDefinitions()) {
        // Kinds that are tied to a tower are left out here and listed under the towers below.
        if (skill->Type() != SkillDefinitionType::UpgradeTower && skill->Type() != SkillDefinitionType::SpawnNewTower)
            add(skill.Get(), nullptr, skill->UniqueID());
    }
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        list.Foldout(tower->UniqueID());
        for (const auto& skill : SkillDefinitionsTranslator::Instance()->GetDefinitions()) {
            if (skill->Type() == SkillDefinitionType::SpawnNewTower) add(skill.Get(), tower, "A new " + tower->UniqueID());
        }
        for (ASkillDefinition* skill : tower->AllUpgradeSkills()) add(skill, tower, skill->UniqueID());
    }
}

static void ListEnemies(CheatList& list) {
    for (const auto& enemy : EnemyDefinitionsTranslator::Instance()->GetDefinitions()) {
        list.Method(enemy->UniqueID(), [enemy] {
            RunInstance& run = CurrentNight();
            // Places the enemy 80 percent of the arena size along z from the hero's start, not
            // from where the hero stands now: with a size of 50 that is 40.
            Engine::Vector3 position = run.Player()->GetArenaStartPosition() + Engine::Vector3(0, 0, run.ArenaSize * 0.8f);
            if (!Scene().Get<EnemySpawnerController>()->SpawnEnemy(run, *enemy, position)) throw std::runtime_error("It can't come now");
        });
    }
}

static void ListRun(CheatList& list) {
    list.Box("The night that is on").DefaultColor = External::PropviewColors::Blue;
    // This is a pointer to the function, not a run, so the entries that copy it fetch the current
    // run whenever they are used.
    auto run = CurrentNight;
    auto hero = [run]() -> PlayerController& {
        if (PlayerController* hero = run().Player()) return *hero;
        throw std::runtime_error("There is no hero now");
    };
    list.Fact("Wave", [run] { return fmt::format("{} of {}", run().WaveIndex() + 1, run().WaveCount()); });
    // A jump that is asked for but not made yet takes precedence over the current wave. Both are
    // indices, so index 6 shows as 7, and entering 7 passes on 6.
    list.Number(
            "Jump to wave", [run] { return run().NextWaveIndex.value_or(run().WaveIndex()) + 1; },
            [run](double wave) {
                bool jumps = Scene().Get<EnemySpawnerController>()->TryJumpToWave(run(), static_cast<int>(wave) - 1);
                if (!jumps) throw std::runtime_error("No wave is on, or there is no such wave");
            })
        .Between(1, 9999);
    list.Fact("Enemies", [run] { return std::to_string(run().Enemies().Count()); });
    list.Method("Win", [run] { run().ForceWin(); });
    list.Method("Lose", [run] { run().Surrender(); });
    list.Method("Kill all enemies", [run] {
        const auto& enemies = run().Enemies().Enemies();
        // Loops over a copy, so that a death can change the collection of enemies without
        // disturbing the loop. The check skips those that are gone by the time their turn comes.
        for (const auto& enemy : std::vector<Engine::Ref<EnemyController>>(enemies.begin(), enemies.end())) {
            if (enemy) enemy->Die();
        }
    });
    list.Page("Send an enemy", &ListEnemies);
    list.Page("Take a skill", &ListSkills);
    list.Method("Choose a skill", [] { Need<SkillManager>().OpenSkillChoiceWindow({}, "Cheat", false); });
    list.Method("All abilities are ready", [] {
        // Moves the abilities on by a huge step instead of marking them ready, so they get there
        // through their own Tick.
        for (const auto& ability : Scene().Get<ActiveAbilityManager>()->Abilities()) ability->Tick(1e6f);
    });
    list.Method("Heal the hero", [hero] { hero().HealByPercent(100); });
    list.Bool("The hero can't die", [hero] { return hero().IsImmortal; }, [hero](bool isImmortal) { hero().IsImmortal = isImmortal; });
    auto speed = [] { return Need<TimeScaleManager>().CurrentTimeScaleBySpeedup(); };
    list.Number("Speed", speed, [](double scale) { Need<TimeScaleManager>().SetCurrentTimeScaleBySpeedup(static_cast<float>(scale)); })
        .Between(0.1, 10)
        .By(0.5);
}

static void ListNights(CheatList& list) {
    if (CurrentLevel::Run()) ListRun(list);
    list.Box("Another night");
    list.Number("Stage", [] { return plan.Stage; }, [](double stage) { plan.Stage = static_cast<int>(stage); }).Between(1, 9999);
    list.Number("From wave", [] { return plan.Wave; }, [](double wave) { plan.Wave = static_cast<int>(wave); }).Between(1, 9999);
    list.Bool("Hard", [] { return plan.IsHard; }, [](bool isHard) { plan.IsHard = isHard; });
    list.Method("Log what each draft costs", [] {
        AStageDefinition& stage = StageOf(plan);
        // A stage can bring its own definition; null stands for the common one.
        auto* replacement = stage.OverrideInGameLevelingDefinition();
        (replacement ? replacement : Engine::Assets::Load<InGameLevelDefinition>("data/level/experience"))->TestXpDistribution(stage);
    });
    list.Method("Begin", [] {
        Engine::Task<> start = BeginNight(plan);
        // A start that failed at once, for example for a missing stage, leaves the panel open
        // because Close is never reached. One that is still under way isn't waited for, and the
        // panel closes.
        if (start.IsDone()) start.Result();  // throws if the night could not be started
        Need<EngineCheats>().Close();
    });
}
static const CheatCategory night("Night", &ListNights, "cn_world/moon");

}  // namespace Orvo::Debugging::Cheats
#endif
