#include "workshop/StagePlay.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "services/ads/IAds.h"
#include "workshop/Chores.h"
#include "workshop/Shortcuts.h"

namespace App {

using namespace Entities;
using namespace Entities::Level;
using Entities::Loadout::LoadoutManager;
using Orvo::Adverts::IAds;
using Orvo::Core::AGame;

StagePlay::StagePlay(const Options& options) : _options(options), _ownSave(options.save.empty()) {
    Engine::Random::Seed(options.seed);  // must happen before the level is built, which already uses random numbers
}

// Returns the context of a challenge on the next day on which it is active, or null if there is no such challenge.
static std::shared_ptr<ALevelContext> EnterChallenge(const std::string& name, int stageIndex) {
    auto& seasons = *AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    auto* id = Engine::Assets::Load<Orvo::Seasonality::SeasonModuleID>("data/challenges/modules/" + name);
    for (int daysAhead = 0; daysAhead < 366; ++daysAhead) {
        auto day = std::chrono::system_clock::now() + std::chrono::days(daysAhead);
        if (daysAhead > 0) Engine::Time::SetWallClock([day] { return day; });
        if (daysAhead > 0) seasons.RefreshSeasons(true);
        auto* challenge = seasons.TryGetActiveUniqueModule<Seasonality::CheckpointChallengeModule>(id);
        if (!challenge || challenge->ParentSeason()->CurrentState() != Orvo::Seasonality::SeasonState::InProgress) continue;
        challenge->ForceSetCurrentStage(stageIndex);
        return challenge->GenerateLevelContext();
    }
    return nullptr;
}

// Returns the challenge, shooting range or stage to play, or null if it doesn't exist.
static std::shared_ptr<ALevelContext> FindLevel(const Options& options) {
    int index = options.stage - 1;
    if (!options.challenge.empty()) return EnterChallenge(options.challenge, index);
    if (options.range > 0) {
        auto range = std::make_shared<DpsTestLevelContext>(Engine::Assets::Load<AStageDefinition>("data/world/stages/range"), 0);
        range->ConfigureSegment(0, std::numeric_limits<int>::max() - 1, options.range);
        return range;
    }
    StageDiffMode mode = options.hard ? StageDiffMode::Hard : StageDiffMode::Normal;
    AStageDefinition* definition = AGame::Service<IWorldProgress>()->GetStageDefinition(index, mode);
    return definition ? std::make_shared<StageLevelContext>(definition, index, mode) : nullptr;
}

Engine::Task<> StagePlay::GoToStage(StagePlay& self) {
    StartAtHome();
    if (self._options.automatic) AllowAutoPlay();
    co_await Engine::Until(AGame::IsLoaded);
    auto& levels = co_await AGame::WaitForService<LevelManager>();
    co_await AGame::WaitForService<IWorldProgress>();
    const Options& options = self._options;
    co_await SkipTutorials();
    self.PrepareTowers();
    co_await CloseAutomaticWindows();
    AGame::GlobalEventAggregator().Register<RunStartedEvent>([&self](const RunStartedEvent& event) { self.OnRunStarted(event); });
    AGame::GlobalEventAggregator().Register<RunEndedEvent>([&self](const RunEndedEvent& event) { self.OnRunEnded(event); });
    auto* autoPlay = AGame::Service<AutoPlayManager>();
    if (autoPlay && options.automatic) autoPlay->SetAutoPlayActive(true);
    if (options.automatic) ActivateAbilitiesAutomatically();
    // Without a player, nobody could answer the offer to revive the hero.
    if (options.automatic) AGame::UnregisterService<IAds>();
    std::shared_ptr<ALevelContext> level = FindLevel(options);
    // The date of the challenge was set, so other windows open automatically, and are closed here.
    if (!options.challenge.empty()) co_await SkipTutorials();
    if (level) co_return co_await levels.StartLevelAsync(std::move(level));
    Engine::Log::Error(options.challenge.empty() ? fmt::format("There is no stage {}", options.stage)
                                                 : fmt::format("There is no challenge {}", options.challenge));
    Engine::Application::Quit(1);
}

namespace {

std::string TowerLevels() {
    std::vector<int> levels;
    for (ATowerDefinition* tower : LoadoutManager::AllTowers()) levels.push_back(tower->CurrentLoadoutLevel());
    return fmt::format("{}", fmt::join(levels, ","));
}

int Coins() {
    auto* coins = Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get();
    return static_cast<int>(AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(coins)->Value());
}

}  // namespace

void StagePlay::PrepareTowers() {
    if (!_options.save.empty()) {
        ClaimStarChests();
        ClaimQuestRewards();
        ClaimFreeOffers();
        SpendOnTowers();
    } else {
        for (ATowerDefinition* tower : LoadoutManager::AllTowers()) tower->SaveData()->SetCurrentLoadoutLevel(_options.towerLevel);
        // The number of won nights, so that features are unlocked as for a player at this stage. Challenges are unlocked after the ninth night.
        int nights = _options.challenge.empty() ? _options.stage : std::max(_options.stage, 10);
        if (auto* profile = AGame::Service<Profile::LocalProfileManager>()) profile->Data().SetProfileLevel(nights);
    }
}

void StagePlay::OnRunStarted(const RunStartedEvent&) {
    Engine::Random::Seed(_options.seed);
    if (!std::exchange(_isFighting, true)) Watch(*this);
}

Engine::Task<> StagePlay::Watch(StagePlay& self) {
    Measurements& measurements = self._measurements = {};
    float time = 0, empty = 0;
    while (self._isFighting) {
        co_await Engine::NextFrame();
        auto* run = CurrentLevel::Run();
        auto* skills = AGame::Service<SkillManager>();
        if (!run || !skills || !CurrentLevel::States() || CurrentLevel::States()->CurrentStateType() != LevelStateType::Battle) continue;
        auto elapsed = static_cast<float>(Engine::Time::Delta());
        time += elapsed;
        // The time without enemies is only stored when another enemy appears, so the time after the last enemy isn't counted.
        if (run->Enemies().IsEmpty()) empty += elapsed;
        else measurements.emptyField = std::max(measurements.emptyField, std::exchange(empty, 0.0f));
        measurements.mostEnemies = std::max(measurements.mostEnemies, run->Enemies().Count());
        if (skills->SkillChoiceIndex() + 1 <= measurements.drafts) continue;
        if (float pause = time - std::exchange(measurements.lastDraft, time);
            measurements.drafts == 1 || (measurements.drafts > 1 && pause < measurements.shortestPause))
            measurements.shortestPause = pause;
        ++measurements.drafts;
    }
}

// Prints the result in one line, which tools/balance reads.
void StagePlay::OnRunEnded(const RunEndedEvent& event) {
    const RunInstance& run = *event.Run;
    _isFighting = false;
    std::string skills;
    for (const auto& skill : run.CurrentSkills()) {
        skills += " " + (skill->Definition() ? skill->Definition()->AnalyticsID() : "?");
        if (skill->Tower()) skills += ":" + skill->Tower()->UniqueID();
    }
    fmt::print("stage {} seed {} {} stars {} seconds {:.0f} wave {}/{} health {:.2f} most {} empty {:.1f} drafts {} pause {:.0f} level {} coins {} "
               "towers {} skills{}\n",
               _options.stage, _options.seed, run.IsWin() ? "won" : "lost", event.AchievedStars, run.ElapsedTime, run.WaveIndex() + 1,
               run.WaveCount(), run.LevelContext().RemainingPlayerHpPct, _measurements.mostEnemies, _measurements.emptyField, _measurements.drafts,
               _measurements.shortestPause, run.PlayerInGameLevel, Coins(), TowerLevels(), skills);
    std::fflush(stdout);
    bool goesOn = run.IsWin() && run.LevelContext().HasNextFloor();
    if (_options.automatic && !goesOn && !Engine::Application::HasPlayer) Engine::Application::Quit();
}

}  // namespace App
