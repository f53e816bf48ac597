#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/EngineCheats.h"
#include "devtools/cheats/pages/Need.h"
#include "framework/core/presentation/PropviewColors.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/pace/TimeScaleManager.h"
#include "game/level/run/RunInstance.h"
#include "game/level/run/StageLevelContext.h"
#include "game/level/skills/SkillManager.h"
#include "game/level/stages/IWorldProgress.h"
#include "game/level/units/EnemyController.h"
#include "game/level/units/PlayerController.h"

namespace Orvo::Debugging::Cheats {

using namespace Entities::Level;

struct NightToBegin {
    int Stage = 1, Wave = 1;
    bool IsHard = false;
};
static NightToBegin plan;

static Engine::Task<> BeginNight(NightToBegin night) {
    auto& levels = Need<LevelManager>();
    StageDiffMode mode = night.IsHard ? StageDiffMode::Hard : StageDiffMode::Normal;
    AStageDefinition* stage = Need<IWorldProgress>().GetStageDefinition(night.Stage - 1, mode);
    if (!stage) throw std::invalid_argument(fmt::format("There is no stage {}", night.Stage));
    if (levels.IsLevelOpen()) co_await levels.CloseLevelAsync();
    auto context = std::make_shared<StageLevelContext>(stage, night.Stage - 1, mode);
    int waves = RunInstance(context).WaveCount();
    context->CurrentWaveIndex = waves < 0 ? night.Wave - 1 : std::min(night.Wave, waves) - 1;
    co_await levels.StartLevelAsync(context);
}

static void ListRun(CheatList& list) {
    list.Box("The night that is on").DefaultColor = External::PropviewColors::Blue;
    auto run = []() -> RunInstance& {
        if (RunInstance* run = LevelManager::CurrentRun()) return *run;
        throw std::runtime_error("There is no night now");
    };
    auto hero = [run]() -> PlayerController& {
        if (PlayerController* hero = run().Player()) return *hero;
        throw std::runtime_error("There is no hero now");
    };
    list.Fact("Wave", [run] { return fmt::format("{} of {}", run().WaveIndex() + 1, run().WaveCount()); });
    list.Fact("Enemies", [run] { return std::to_string(run().Enemies().Count()); });
    list.Method("Win", [run] { run().ForceWin(); });
    list.Method("Lose", [run] { run().Surrender(); });
    list.Method("Kill all enemies", [run] {
        for (const Engine::Ref<EnemyController>& enemy : std::vector<Engine::Ref<EnemyController>>(run().Enemies().Enemies().begin(), run().Enemies().Enemies().end())) {
            if (enemy) enemy->Die();
        }
    });
    list.Method("Choose a skill", [] { Need<SkillManager>().OpenSkillChoiceWindow({}, "Cheat", false); });
    list.Method("Heal the hero", [hero] { hero().HealByPercent(100); });
    list.Bool("The hero can't die", [hero] { return hero().IsImmortal; }, [hero](bool isImmortal) { hero().IsImmortal = isImmortal; });
    auto speed = [] { return Need<TimeScaleManager>().CurrentTimeScaleBySpeedup(); };
    list.Number("Speed", speed, [](double scale) { Need<TimeScaleManager>().SetCurrentTimeScaleBySpeedup(static_cast<float>(scale)); }).Between(0.1, 10).By(0.5);
}

static void ListNights(CheatList& list) {
    if (LevelManager::CurrentRun()) ListRun(list);
    list.Box("Another night");
    list.Number("Stage", [] { return plan.Stage; }, [](double stage) { plan.Stage = static_cast<int>(stage); }).Between(1, 9999);
    list.Number("From wave", [] { return plan.Wave; }, [](double wave) { plan.Wave = static_cast<int>(wave); }).Between(1, 9999);
    list.Bool("Hard", [] { return plan.IsHard; }, [](bool isHard) { plan.IsHard = isHard; });
    list.Method("Begin", [] {
        Engine::Task<> begun = BeginNight(plan);
        if (begun.IsDone()) begun.Result();  // it has failed
        Need<EngineCheats>().Close();
    });
}
static const CheatCategory night("Night", &ListNights);

}  // namespace Orvo::Debugging::Cheats
#endif
