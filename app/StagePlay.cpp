/*
 * Plays one campaign stage on a temporary save and prints the result as a line of text. The
 * constructor redirects the save and seeds the random numbers, so it must run before the game
 * loads. GoToStage then waits for the game, clears away what would cover the stage, listens for
 * the start and end of the run, and starts the level. The events lead back to OnRunStarted and
 * OnRunEnded, and the destructor deletes the save.
 */
#include "app/StagePlay.h"

#include <fmt/format.h>
#include <unistd.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Paths.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/ads/IRewardedVideos.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/pace/AutoPlayManager.h"
#include "game/level/run/RunEvents.h"
#include "game/level/skills/ASkillDefinition.h"
#include "game/level/stages/IWorldProgress.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/LocalProfileManager.h"

namespace App {

using namespace Entities::Level;
using Orvo::Core::AGame;

// The process ID in the folder's name keeps games that run side by side from sharing a save.
StagePlay::StagePlay(int stage, int seed, bool automatic, int towerLevel)
    : _stage(stage), _seed(seed), _automatic(automatic), _towerLevel(towerLevel),
      _save(std::filesystem::temp_directory_path() / fmt::format("stage-{}", getpid())) {
    Engine::Paths::SetPersistentData(_save);
    Engine::Random::Seed(seed);  // already now: some draw while the level is built
    // However fast this machine is, everything is loaded in the same frames.
    if (automatic) Engine::Time::SetRealClock([] { return Engine::Time::UnscaledNow(); });
}

StagePlay::~StagePlay() {
    std::error_code ignored;
    // With an error code, remove_all reports a failure there instead of throwing, which would end
    // the program in a destructor.
    std::filesystem::remove_all(_save, ignored);
}

// The task and both event handlers keep a reference to `self`, so it must live until the game is
// done with them.
Engine::Task<> StagePlay::GoToStage(StagePlay& self) {
    co_await Engine::Until(AGame::IsLoaded);
    auto& levels = co_await AGame::WaitForService<LevelManager>();
    auto& world = co_await AGame::WaitForService<IWorldProgress>();
    // Stages are numbered from 1 on the command line but from 0 here, so stage 3 is asked for as
    // 2.
    AStageDefinition* definition = world.GetStageDefinition(self._stage - 1, StageDiffMode::Normal);
    if (!definition) {
        Engine::Log::Error(fmt::format("There is no stage {}", self._stage));
        Engine::Application::Quit(1);
        co_return;
    }
    co_await Engine::UnscaledSeconds(1);  // what greets the player has come up by then
    if (auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>()) tutorials->SkipAllTutorials();
    if (auto* unlocks = AGame::Service<Entities::Features::FeatureUnlockOverlay>()) unlocks->SetEnabled(false);
    AGame::Service<Orvo::View::WindowManager>()->CloseAllWindowsImmediately();
    // Both handlers are registered before the level starts, so that the start of the run can't be
    // missed.
    AGame::GlobalEventAggregator().Register<RunStartedEvent>([&self](const RunStartedEvent& event) { self.OnRunStarted(event); });
    AGame::GlobalEventAggregator().Register<RunEndedEvent>([&self](const RunEndedEvent& event) { self.OnRunEnded(event); });
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) tower->SaveData()->SetCurrentLoadoutLevel(self._towerLevel);
    // About as well known as a player who has come this far.
    if (auto* profile = AGame::Service<Entities::Profile::LocalProfileManager>()) profile->Data().SetProfileLevel(self._stage);
    auto* autoPlay = AGame::Service<AutoPlayManager>();
    if (autoPlay && self._automatic) autoPlay->SetAutoPlayActive(true);
    // Nobody would answer whether the hero may stand up again.
    if (self._automatic) AGame::UnregisterService<IRewardedVideos>();
    co_await levels.StartLevelAsync(std::make_shared<StageLevelContext>(definition, self._stage - 1));
}

// Loading may draw a varying count of random numbers. Seeding again here lets each run begin from
// the same state, whatever was drawn before.
void StagePlay::OnRunStarted(const RunStartedEvent&) { Engine::Random::Seed(_seed); }

// One line that tools/balance reads.
void StagePlay::OnRunEnded(const RunEndedEvent& event) {
    const RunInstance& run = *event.Run;
    std::string skills;
    // Each skill brings its own leading space, so a run without skills ends the line right after
    // the word. A skill without a definition still appears, as a question mark.
    for (const auto& skill : run.CurrentSkills()) skills += " " + (skill->Definition() ? skill->Definition()->AnalyticsID() : "?");
    // The wave's index starts at 0, so index 9 of 20 waves is printed as 10/20.
    fmt::print("stage {} seed {} {} stars {} seconds {:.0f} wave {}/{} health {:.2f} skills{}\n", _stage, _seed, run.IsWin() ? "won" : "lost",
               event.AchievedStars, run.ElapsedTime, run.WaveIndex() + 1, run.WaveCount(), run.LevelContext().RemainingPlayerHpPct, skills);
    // Output to a pipe is buffered, so without this a reader would get the line late.
    std::fflush(stdout);
    if (_automatic && !Engine::Application::HasPlayer) Engine::Application::Quit();
}

}  // namespace App
