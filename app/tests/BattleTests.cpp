/*
 * Plays nights in the running game and checks the battle, its drafts of cards, its windows and the
 * way back to Home. A test usually begins a night through BeginNight(), LevelManager or the "Play"
 * button, lets time pass with Play(), and reads the result from CurrentLevel and the services. A
 * night waits in the state Initial until it is started, goes on in Battle and ends in AfterLevel.
 * Open drafts stop the battle, so many tests answer or block them before they measure anything.
 * Start() replaces the running game, so runs, scenes and services must be looked up again after
 * it.
 */
#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/content/Files.h"
#include "engine/physics/Physics.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScreenRect.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/scene/CameraService.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/PlaylistController.h"
#include "framework/core/sound/SoundEffectPlayer.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/hero/HeroUnit.h"
#include "game/level/fight/hero/HeroUnitHorizontalMovement.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/pace/BonusSpeedup.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/towers/TowerMerger.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/IEquippedSkins.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/behaviours/ContainerModules.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/night/lifecycle/UnfinishedLevel.h"
#include "game/level/view/events/GameplayEventsManager.h"
#include "game/level/view/feedback/HealthBars.h"
#include "game/level/view/skills/SkillCards.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/MagicButton.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/world/StageSelectorController.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/vip/VipManager.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/news/NewsComponents.h"

namespace {

using namespace App;

// Opens several kinds of windows during one battle. Each must stop the clock, mute the mixer group
// of the battle sounds and hold the timer of the bonus speed, and closing it must undo this.
TEST_F(TheGame, PausesTheNightWhileAMessageIsOpen) {
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    const AudioMixerGroup& hum = *Assets::Load<Orvo::Audio::SoundEffectDefinition>("data/sounds/ray")->MixerGroup();
    auto& speedup = *AGame::Service<Entities::Level::BonusSpeedupManager>();
    // The bonus is started only to have a countdown that can be compared before and after the
    // pause.
    speedup.StartBonusSpeedup();
    for (const char* window : {"error", "startAnew", "dialog", "login", "claim", "makersWord"}) {
        SCOPED_TRACE(window);
        // A waiting draft would stop the time as well. It must be gone before the checks that the
        // battle is running, or the window couldn't be shown to be the cause.
        AnswerDrafts();
        EXPECT_GT(Time::Scale(), 0);
        EXPECT_FLOAT_EQ(hum.Volume(), 1);
        float secondsLeft = speedup.RemainingSeconds();
        Orvo::Debugging::WindowSamples::Open(std::string("data/windows/") + window);
        Play(0.5);
        EXPECT_EQ(Time::Scale(), 0);
        EXPECT_LT(hum.Volume(), 0.001f);
        // An exact comparison is right here, because nothing may be subtracted while the time
        // scale is 0.
        EXPECT_EQ(speedup.RemainingSeconds(), secondsLeft);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(0.5);
    }
}

TEST_F(TheGame, StartsANightAndReturnsHomeAfterSurrender) {
    Tap(Home(), "Play");
    Play(3);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Level");
    ASSERT_NE(Scene::Find("Level"), nullptr);
    StageObject& level = Level();
    Tap(level, "Go");
    Play(2);
    // A mask with only bit 16 set, so the rays below can hit nothing but objects on layer 16.
    constexpr std::uint32_t EdgeOfTheWorld = 1u << 16;
    // One ray along each of the six directions of the axes. All of them must hit the border within
    // 100 units.
    for (Vector3 offset : {Vector3(1, 0, 0), Vector3(0, 1, 0), Vector3(0, 0, 1), Vector3(-1, 0, 0), Vector3(0, -1, 0), Vector3(0, 0, -1)}) {
        EXPECT_TRUE(Physics::RaycastNearest({0, 0, 0}, offset, 100, EdgeOfTheWorld, TriggerQuery::Collide)) << "No border stops a shot that misses";
    }
    auto levelIsOn = [] {
        using namespace Entities::Level;
        return CurrentLevel::States()->CurrentStateType() == LevelStateType::Battle;
    };
    int endings = 0;
    // Counts only waves that ended for a reason other than AllUnitsSpawned, so the ordinary
    // progress of the battle leaves it at 0 and giving up must raise it to exactly 1.
    Action<const Entities::Level::WaveCompletedEvent&> count = [&](const Entities::Level::WaveCompletedEvent& event) {
        endings += event.Result != Entities::Level::WaveResultType::AllUnitsSpawned;
    };
    AGame::GlobalEventAggregator().Register<Entities::Level::WaveCompletedEvent>(count);
    // Going to the background and returning in the same frame must leave a window open that holds
    // the battle.
    Application::Pause(true);
    Application::Pause(false);
    Play(0.5);
    ASSERT_NE(TopWindow(), nullptr) << "The battle must not continue before the returning player is ready";
    EXPECT_EQ(Time::Scale(), 0);
    Tap(*TopWindow(), "GiveUp");
    EXPECT_TRUE(levelIsOn()) << "A short tap must not end the night, only a long press";
    // Opposite corners give the centre of the button. The finger then stays down for a second, in
    // contrast to the tap before it, which must have no effect.
    auto corners = RectTransform::Of(*Find(*TopWindow(), "GiveUp")).WorldCorners();
    Input::TouchDown(0, Vector2(corners[0] + corners[2]) / 2.f);
    Play(1);
    Input::TouchUp(0);
    Play(5);
    EXPECT_EQ(endings, 1);
    ASSERT_NE(TopWindow(), nullptr);
    EndNight();
    Play(3);
    EXPECT_EQ(Scene::Find("Level"), nullptr);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
    EXPECT_EQ(AGame::Service<Entities::WorldProgress::WorldManager>()->LostRunsCount(), 1);
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(R"("screen":"Level")"));
}

TEST_F(TheGame, GrantsStarChestsAndUnlocksTheNextStageAfterAVictory) {
    using namespace Entities::WorldProgress;
    // The service is looked up at each use, because Start() below replaces the game and a stored
    // pointer would belong to the old one.
    auto world = [] { return AGame::Service<WorldManager>(); };
    auto card = [this]() -> StageObject& {
        // The card is also looked up each time, since "Previous" and a victory change which cell
        // is the current one.
        return Find(Home(), "Stages")->GetComponent<StageSelectorScrollView>()->TryGetCurrentCellDisplay()->GetObject();
    };
    // No stage is named, so the victory counts for the default stage. The checks show that this is
    // stage 1, whose victory selects stage 2.
    world()->RecordResult({.IsWin = true, .RemainingHealth = 0.7f, .ElapsedTime = 100});
    Play(0.5);
    EXPECT_EQ(world()->GetCurrentStage()->StageNumber(), 2);
    Tap(Home(), "Previous");
    EXPECT_EQ(world()->GetCurrentStage()->StageNumber(), 1);
    Tap(*Find(card(), "First"), "Chest");
    Tap(*TopWindow(), "Take");
    Tap(card(), "Hard");
    EXPECT_EQ(world()->CurrentStageDiffMode(), Entities::Level::StageDiffMode::Normal) << "Hard mode is still locked";
    EXPECT_TRUE(Find(*Find(card(), "Hard"), "Icon")->IsActive()) << "The button shows a lock";

    // After a restart the claimed chest must still be known. Instances are counted from 0, so
    // GetStageInstance(0) is the stage with number 1.
    Start();
    EXPECT_EQ(world()->GetStageInstance(0)->ClaimedStarRewardsCountAcrossAllModes(), 1);
    UnlockMenu();
    SeeWhatOpened();
    Tap(*Find(Home(), "Side"), "Unfold");
    Tap(Home(), "All stages");
    auto selected = [this] { return Find(*Find(*TopWindow(), "Choose"), "Number")->GetComponent<Text>()->GetText(); };
    // The same button works in both directions: the first tap jumps to stage 1, and the second to
    // the newest one. Stages unlock in order, so the newest number equals the count of unlocked
    // stages.
    Tap(*TopWindow(), "Lowest");
    EXPECT_EQ(selected(), "1");
    Tap(*TopWindow(), "Lowest");
    EXPECT_EQ(selected(), std::to_string(world()->UnlockedStageInstances().size())) << "The player must find the way back to the newest night";
    // Escape must close the window just as its own button would.
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr);
}

// After a victory, the list of nights at Home returns to the night that was won and shows its chests. If the player taps immediately, the next night
// must start all the same.
TEST_F(TheGame, CanStartTheNextNightWhileNewChestsAreShown) {
    UnlockMenu(3);
    SeeWhatOpened();
    Tap(Home(), "Info");
    // The amount shown before the night is kept and compared with the coins that the victory
    // really pays.
    int promised = std::stoi(Find(*Find(*TopWindow(), "Reward"), "Amount")->GetComponent<Text>()->GetText());
    Tap(*TopWindow(), "Close");
    int coins = Pocket("coins").Value();
    BeginNight();
    auto night = [] { return Entities::Level::CurrentLevel::Run()->LevelContext().StageNumber(); };
    // UnlockMenu(3) leaves index 3 as the last completed stage, so the next night has index 4 and
    // number 5. Index 4 is therefore the night that has just been won in the checks below.
    ASSERT_EQ(night(), 5);
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(5);
    EXPECT_EQ(Pocket("coins").Value() - coins, promised);
    EndNight("Leave", 1);
    auto* selector = Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorController>();
    // Waits up to 60 times 0.05 seconds until the list has moved back to the night that was won.
    // The tap must fall into just this moment.
    for (int i = 0; i < 60 && !selector->IsStageSelected(4); ++i) Play(0.05);
    ASSERT_TRUE(selector->IsStageSelected(4));
    // Only 0.1 seconds pass, so the list is still showing the old night while the new one begins
    // to load.
    Tap(Home(), "Play", 0.1);
    EXPECT_TRUE(selector->IsStageSelected(4)) << "The loading screen doesn't cover Home yet";
    Play(3);
    ASSERT_NE(Entities::Level::CurrentLevel::Run(), nullptr);
    // The list stood at night 5, but number 6 must start.
    EXPECT_EQ(night(), 6);
}

// Home shows the stages of one difficulty, and "hard" has fewer stages. So a shortcut to a chest must first switch to the difficulty of the chest.
TEST_F(TheGame, SwitchesToTheDifficultyOfAStarChest) {
    using Entities::Level::StageDiffMode;
    UnlockMenu();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    // Records a victory without playing. The mode decides which set of chests gets the reward.
    auto win = [&](int stage, StageDiffMode mode) {
        world->RecordResult({.StageIndex = stage, .Mode = mode, .IsWin = true, .RemainingHealth = 0.3f, .ElapsedTime = 100});
        Play(0.5);
    };
    // Follows a shortcut to a chest and opens it there. The shortcut must select both the stage
    // and the mode, and its icon must vanish once the chest is taken.
    auto goTo = [&](const char* shortcut, int stage, StageDiffMode mode) {
        Tap(*Find(Home(), shortcut), "Chest", 1);
        EXPECT_EQ(world->GetCurrentStage()->StageIndex(), stage);
        EXPECT_EQ(world->CurrentStageDiffMode(), mode);
        auto& card =
            Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>()->TryGetCurrentCellDisplay()->GetObject();
        Tap(*Find(card, "First"), "Chest", 2);
        // ASSERT_NE only leaves this lambda, not the whole test. The checks after the call still
        // run if no window has opened.
        ASSERT_NE(TopWindow(), nullptr);
        Tap(*TopWindow(), "Take", 1);
        EXPECT_FALSE(Find(*Find(Home(), shortcut), "Chest")->IsActive());
    };
    win(0, StageDiffMode::Hard);
    goTo("Chest before", 0, StageDiffMode::Hard);
    Play(1.5);
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), world->HighestStageIndexCompleted() + 1) << "The next night is selected afterwards";
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Normal);
    win(4, StageDiffMode::Normal);
    // Scrolls back to the first stage, so that the chest of index 4 lies after the visible one and
    // the shortcut "Chest after" applies.
    Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>()->ScrollToIndex(0);
    Play(1.5);
    goTo("Chest after", 4, StageDiffMode::Normal);
}

TEST_F(TheGame, UpdatesAStarChestAtHomeWhenItIsOpenedElsewhere) {
    UnlockMenu();
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    world->RecordResult({.StageIndex = 4, .IsWin = true, .RemainingHealth = 0.3f, .ElapsedTime = 100});
    // Seen isn't the same as claimed. The chest stays unopened and must still glow at Home, but it
    // no longer counts as new.
    world->GetStageInstance(4)->GetModeInstance(Entities::Level::StageDiffMode::Normal).SetAllStarRewardsSeen();
    GoTo("towers");
    GoTo("home");
    Play(2);
    auto& stages = *Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>();
    stages.ScrollToIndex(4);
    Play(1);
    // This reference is kept while the window is open. The same object must change its look,
    // without Home being opened again.
    StageObject& atHome = *Find(stages.TryGetCurrentCellDisplay()->GetObject(), "First");
    EXPECT_TRUE(Find(atHome, "Glow")->IsActive());
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/stages")->OpenWindow();
    Play(1);
    for (const auto& row : Find(*TopWindow(), "Content")->Children()) {
        // Rows that are switched off are skipped, and so are rows without a glowing first chest.
        // The first match is the reward that was recorded above.
        StageObject* chest = row->IsActive() ? Find(*row, "First") : nullptr;
        if (!chest || !Find(*chest, "Glow")->IsActive()) continue;
        Tap(*chest, "Chest", 2);
        break;
    }
    Tap(*TopWindow(), "Take", 1);
    EXPECT_FALSE(Find(atHome, "Glow")->IsActive());
    EXPECT_TRUE(Find(atHome, "Open")->IsActive());
}

TEST_F(TheGame, ReturnsToHardModeAfterAChestOfNormalModeIsOpened) {
    using Entities::Level::StageDiffMode;
    UnlockMenu();
    SeeWhatOpened();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    world->RecordResult({.StageIndex = 1, .IsWin = true, .RemainingHealth = 0.3f, .ElapsedTime = 100});
    Play(0.5);
    auto& stages = *Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>();
    // Puts Home into hard mode while an unopened chest of normal mode is waiting. The shortcut has
    // to leave hard mode for it and come back afterwards.
    Tap(stages.TryGetCurrentCellDisplay()->GetObject(), "Hard", 1);
    ASSERT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard);
    Tap(*Find(Home(), "Chest after"), "Chest", 1);
    Tap(*Find(stages.TryGetCurrentCellDisplay()->GetObject(), "First"), "Chest", 2);
    Tap(*TopWindow(), "Take", 3);
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard);
    ASSERT_NE(stages.TryGetCurrentCellDisplay(), nullptr) << "Hard mode has fewer stages, but one must be shown";
    // It isn't enough that a cell exists. After the change of the list it must also come to rest
    // in the middle.
    EXPECT_LT(stages.TryGetCurrentCellDisplay()->DistanceFromCenter(), 0.1f);
}

TEST_F(TheGame, KeepsTheModeThatThePlayerChoosesWhileChestsAreClosed) {
    using Entities::Level::StageDiffMode;
    UnlockMenu();
    SeeWhatOpened();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    // Two victories give two chests, so the shortcuts have to lead the player through both, one
    // after the other.
    for (int stage : {1, 2}) world->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 0.3f, .ElapsedTime = 100});
    Play(0.5);
    auto& stages = *Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>();
    Tap(*Find(Home(), "Chest before"), "Chest", 1);
    // The player chooses hard mode by hand after a shortcut has already switched to normal mode.
    // This later choice is the one that must hold at the end.
    Tap(stages.TryGetCurrentCellDisplay()->GetObject(), "Hard", 1);
    ASSERT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard);
    // Each of the two chests switches Home to normal mode again. The 3 seconds after "Take" leave
    // time for the way back before the next shortcut is used.
    for (int i = 0; i < 2; ++i) {
        Tap(*Find(Home(), "Chest after"), "Chest", 1);
        Tap(*Find(stages.TryGetCurrentCellDisplay()->GetObject(), "First"), "Chest", 1);
        Tap(*TopWindow(), "Take", 3);
    }
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard);
}

TEST_F(TheGame, ShowsWhatUnlocksTheNextHardNight) {
    using Entities::Level::StageDiffMode;
    // With index 2 as the last completed stage, the first hard night is open but the second one
    // isn't.
    UnlockMenu(2);
    SeeWhatOpened();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    auto& lock = *Find(Home(), "Next lock");
    world->SetStageMode(StageDiffMode::Hard);
    Play(0.5);
    EXPECT_FALSE(lock.IsActiveInHierarchy()) << "The player can still play this night";
    // Once the first hard night is won, the next hard one is due, and Home must say what it is
    // waiting for.
    world->RecordResult({.StageIndex = 0, .Mode = StageDiffMode::Hard, .IsWin = true, .RemainingHealth = 1, .ElapsedTime = 100});
    Play(0.5);
    EXPECT_TRUE(lock.IsActiveInHierarchy());
    EXPECT_NE(lock.GetComponent<Engine::Text>()->GetText().find("night 4"), std::string::npos);
    // Index 3 is night 4, the one that the text has named. Completing it must remove the lock
    // without a restart.
    world->SetHighestStageIndexCompleted(3);
    Play(0.5);
    EXPECT_FALSE(lock.IsActiveInHierarchy());
}

// The player was on another screen when the chests of a victory should have been shown. Home must show them when the player returns.
TEST_F(TheGame, ShowsNewStarChestsWhenThePlayerReturnsHome) {
    using Entities::Level::StageDiffMode;
    UnlockMenu();
    SeeWhatOpened();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    GoTo("towers");
    // Home is left in hard mode, while the victory below counts for normal mode. Home must
    // therefore change its mode to show the chest.
    world->SetStageMode(StageDiffMode::Hard);
    world->RecordResult({.StageIndex = 3, .IsWin = true, .RemainingHealth = 0.3f, .ElapsedTime = 100});
    // True as long as the player hasn't been shown the chest. It is checked once before the
    // return, so that the test can't pass merely because nothing was waiting.
    auto isNew = [&] { return world->GetStageInstance(3)->GetModeInstance(StageDiffMode::Normal).HasUnseenStarReward(); };
    ASSERT_TRUE(isNew());
    GoTo("home");
    Play(5);
    EXPECT_FALSE(isNew());
    EXPECT_NE(Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>()->TryGetCurrentCellDisplay(), nullptr);
}

// The player leaves the game while Home shows an old stage, and the phone ends the game in the background. At the next start, Home must show the next
// night.
TEST_F(TheGame, SelectsTheNextNightAtStartEvenIfAnOldOneWasSelected) {
    // As the game is started again below, the service is fetched at each use.
    UnlockMenu();
    auto world = [] { return AGame::Service<Entities::WorldProgress::WorldManager>(); };
    world()->RecordResult({.StageIndex = 0, .IsWin = true, .RemainingHealth = 0.3f, .ElapsedTime = 100});
    Play(0.5);
    // Selects an old stage in the same way as a player does, so the game has a reason to remember
    // it.
    Tap(*Find(Home(), "Chest before"), "Chest", 1);
    ASSERT_EQ(world()->GetCurrentStage()->StageIndex(), 0);
    Start();
    EXPECT_EQ(world()->GetCurrentStage()->StageIndex(), world()->HighestStageIndexCompleted() + 1);
}

// The save can name a stage that isn't unlocked, because developers can start any stage. Then the game must offer an unlocked one.
TEST_F(TheGame, SelectsAnUnlockedNightIfTheSavedOneIsLocked) {
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    // Index 4 is night 5, which a new player hasn't unlocked. After the restart the game must fall
    // back to night 1.
    world->SetCurrentStage(world->GetStageInstance(4));
    Play(0.1);
    Start();
    Tap(Home(), "Play", 3);
    ASSERT_TRUE(Entities::Level::CurrentLevel::Run());
    EXPECT_EQ(Entities::Level::CurrentLevel::Run()->LevelContext().StageNumber(), 1);
}

TEST_F(TheGame, KeepsTheLastAutomaticAbilityUseForAGiant) {
    using namespace Entities::Level;
    UnlockMenu();
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // The automatic use is switched on before the night begins, so the ability has it from the
    // start.
    AGame::Service<IEquippedSkins>()->ActiveAbilities().front()->SetAutoActive(true);
    BeginNight();
    AnswerDrafts();
    auto& ray = *CurrentLevel::Get<ActiveAbilityManager>()->Abilities().front();
    ASSERT_EQ(ray.Definition()->MaxUses(), 2);
    // Puts the ability into the state after its first use. With a maximum of 2, one use remains.
    ray.Restore(1, 0);
    // Ordinary enemies may come during these 2 seconds, but the count must stay at 1.
    Play(2);
    EXPECT_EQ(ray.UseCount(), 1);
    RunInstance& run = *CurrentLevel::Run();
    EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    auto enemies = spawner.GetSpawnableEnemyDefinitions(run);
    // Any enemy of this night that drops an elite choice will do. find_if gives an iterator to a
    // pointer, hence the two stars. Half a second after it appears the last use must be spent.
    spawner.SpawnEnemy(run, **std::ranges::find_if(enemies, &EnemyDefinition::DropsEliteSkillChoice), Vector3(0, 0, 15));
    Play(0.5);
    EXPECT_EQ(ray.UseCount(), 2);
}

// A tower can be built after the player took a card for it, for example if the card was kept from an earlier attempt. The card must still improve the
// tower.
TEST_F(TheGame, AppliesACardToATowerThatIsBuiltLater) {
    using namespace Entities::Level;
    BeginNight();
    auto* tower = Assets::Load<ATowerDefinition>("data/towers/lance");
    auto* skills = AGame::Service<SkillManager>();
    // The card is added while no such tower stands on the field. The tower built afterwards must
    // count it as one upgrade and begin at tier 2.
    skills->AddSkill(Assets::Load<ASkillDefinition>("data/skills/secondFloor")->TryGenerateSkillInstance(tower), false);
    TowerController* built = CurrentLevel::Get<TowersManager>()->TrySpawnTower(*tower);
    ASSERT_NE(built, nullptr);
    EXPECT_EQ(built->Instance()->NumActiveSkillUpgrades(), 1);
    EXPECT_EQ(built->Instance()->Tier(), 2);
}

TEST_F(TheGame, StaysInANightIfAnotherScreenIsOpenedWhileItLoads) {
    UnlockMenu();
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // Only 0.1 seconds pass after the tap, so the night is still loading when another screen is
    // asked for. The night must win.
    Tap(Home(), "Play", 0.1);
    GoTo("towers");
    Play(4);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Level");
}

TEST_F(TheGame, RefundsEnergyIfANightIsLeftBeforeItStarts) {
    int energy = Pocket("energy").Value();
    Tap(Home(), "Play");
    Play(3);
    EXPECT_LT(Pocket("energy").Value(), energy);
    // "Go" hasn't been tapped, so the night is still waiting for its start. The energy was already
    // taken and must be returned in full.
    Tap(Level(), "Pause");
    auto corners = RectTransform::Of(*Find(*TopWindow(), "GiveUp")).WorldCorners();
    Input::TouchDown(0, Vector2(corners[0] + corners[2]) / 2.f);
    Play(1);
    Input::TouchUp(0);
    Play(3);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
    EXPECT_EQ(Pocket("energy").Value(), energy);
}

TEST_F(TheGame, TheHeroFollowsAFingerThatWasPutDownWhileTheCardsDisappeared) {
    using namespace Entities::Level;
    BeginNight();
    AnswerDrafts();
    auto& skills = *AGame::Service<SkillManager>();
    auto openCards = [&] {
        // An empty context asks for an ordinary draft. The 2 seconds let its cards appear fully,
        // as earlier touches are ignored.
        skills.OpenSkillChoiceWindow({}, "a test", false);
        Play(2);
    };
    // The finger goes down 0.1 or 0.6 seconds after the card was taken, at two different moments
    // of its animation, and then moves right or left.
    for (auto [pause, direction] : {std::pair(0.1, 1), {0.6, -1}}) {
        openCards();
        Tap(*TopWindow(), "Card(Clone)", pause);
        Vector2 place = Screen::Size() * Vector2(0.5f, 0.25f);
        Input::TouchDown(1, place);
        Play(1.5);
        float before = CurrentLevel::Run()->Player()->Position().x;
        // Moves the finger by 1% of the screen width in each of 20 steps, a fifth of the width
        // within 0.4 seconds.
        for (int step = 0; step < 20; ++step) {
            Input::TouchMove(1, place += Vector2(direction * Screen::Size().x / 100, 0));
            Play(0.02);
        }
        // Multiplying by the direction makes the distance positive for both cases. A hero who
        // stands still or goes the wrong way fails.
        EXPECT_GT((CurrentLevel::Run()->Player()->Position().x - before) * static_cast<float>(direction), 0.1f) << pause;

        openCards();
        std::size_t taken = skills.CurrentSkills().size();
        // The finger has been down since before these cards opened. It moves onto them and is
        // lifted there, which must not count as a choice.
        Input::TouchMove(1, Screen::Size() * 0.5f);
        Input::TouchUp(1);
        EXPECT_EQ(skills.CurrentSkills().size(), taken) << "The same finger must not take the next card";
        AnswerDrafts();
    }
}

TEST_F(TheGame, LeansTheHeroWhileThePlayerDragsHim) {
    BeginNight();
    auto* figure = Entities::Level::CurrentLevel::Run()->Player()->GetObject().GetComponentInChildren<Entities::Level::StrideAnimator>();
    ASSERT_NE(figure, nullptr);
    Vector2 place = Screen::Size() * Vector2(0.5f, 0.2f);
    Quaternion upright = figure->GetTransform().LocalRotation();
    float lean = 0;
    Input::TouchDown(0, place);
    for (int step = 0; step < 20; ++step) {
        Input::TouchMove(0, place += Vector2(Screen::Size().x / 100, 0));
        Play(0.02);
        // Compares the figure with its upright pose at each step and keeps the largest angle,
        // because the lean may already be fading when the finger stops. The inverse of the first
        // rotation leaves only the difference between the two.
        lean = std::max(lean, glm::degrees(glm::angle(glm::inverse(upright) * figure->GetTransform().LocalRotation())));
    }
    Input::TouchUp(0);
    EXPECT_GT(lean, 2);
}

TEST_F(TheGame, ShowsTheHealthOfHurtEnemiesAgainWhenACrowdIsGone) {
    using namespace Entities::Level;
    BeginNight();
    AnswerDrafts();
    RunInstance& run = *CurrentLevel::Run();
    std::vector<EnemyController*> crowd;
    // Adds 25 enemies and hurts only the last one. This leaves exactly one candidate for a health
    // bar.
    auto addCrowd = [&] {
        for (int i = 0; i < 25; ++i)
            crowd.push_back(CurrentLevel::Get<EnemySpawnerController>()->SpawnEnemy(run, *Assets::Load<EnemyDefinition>("data/enemies/walker"),
                                                                                    Vector3(0, 0, 12)));
        Play(0.1);
        crowd.back()->OverrideHealth(crowd.back()->MaxHealth() * 0.9f);
    };
    auto shownBars = [&] {
        Play(0.1);
        int shown = 0;
        for (auto* bar : Level().GetComponentsInChildren<WorldUIHealthBarDisplay>()) shown += bar->IsEnabled();
        return shown;
    };
    addCrowd();
    EXPECT_EQ(shownBars(), 0);
    // Counts how many of the crowd have ended, beginning with the oldest. The hurt enemy is the
    // last of its crowd and survives both loops.
    std::size_t ended = 0;
    while (run.Enemies().Count() > 22) crowd[ended++]->Terminate();
    EXPECT_EQ(shownBars(), 0) << "The next enemies could hide them again";
    while (ended + 1 < crowd.size()) crowd[ended++]->Terminate();
    // With the crowd gone only the hurt enemy is left, and its bar returns.
    EXPECT_EQ(shownBars(), 1);
    crowd.back()->Terminate();
    addCrowd();
    // The number of enemies falls to 0, as it does when a crowd is beaten. The bars must stay
    // hidden all the same.
    run.Enemies().Clear();
    EXPECT_EQ(shownBars(), 0) << "The enemies are still visible after a defeat";
}

// The boss decides the night, although his many companions fear something else.
TEST_F(TheGame, RecommendsTheDamageThatTheBossFears) {
    auto* night = Assets::Load<Entities::Level::AStageDefinition>("data/world/stages/19");
    // The night with number 19 has the index 18.
    auto feared = night->GetMostSignificantWeakness(18);
    ASSERT_TRUE(feared);
    EXPECT_EQ(feared->DamageType->UniqueID(), "frost");
    // The most frequent weakness must be a different one here. Otherwise the test couldn't tell
    // the weakness of the boss from that of the crowd.
    EXPECT_NE(night->GetAccumulatedAffinities(18).front().DamageType->UniqueID(), "frost");
}

TEST_F(TheGame, RecommendsTheSameDamageInAllNightsOfAPlace) {
    for (auto [nights, damage] : {std::pair(std::vector{14, 15, 16}, "fire"), std::pair(std::vector{17, 18}, "storm"),
                                  std::pair(std::vector{20, 21, 22}, "frost"), std::pair(std::vector{23, 24}, "blast")}) {
        // File names use the number of the night and the weakness its index, so night 14 is read
        // from "data/world/stages/14" with index 13.
        for (int night : nights) {
            auto feared =
                Assets::Load<Entities::Level::AStageDefinition>(fmt::format("data/world/stages/{}", night))->GetMostSignificantWeakness(night - 1);
            ASSERT_TRUE(feared) << night;
            EXPECT_EQ(feared->DamageType->UniqueID(), damage) << night;
        }
    }
}

TEST_F(TheGame, PaysCoinsInsteadOfCardsForTheLastGiant) {
    using namespace Entities::Level;
    expected.push_back("was not preloaded");  // these enemies don't appear in the first night, so they aren't preloaded
    BeginNight();
    AnswerDrafts();
    RunInstance& run = *CurrentLevel::Run();
    // Kills a giant in the given wave, next to an optional companion, and returns how many coins
    // this has added. The wave index is set directly, so no waves have to be played.
    auto spoils = [&](int wave, const char* companion = nullptr) {
        run.LevelContext().CurrentWaveIndex = wave;
        EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
        auto spawn = [&](const char* enemy) { return spawner.SpawnEnemy(run, *Assets::Load<EnemyDefinition>(enemy), Vector3(0, 0, 12)); };
        EnemyController* giant = spawn("data/enemies/broodMother");
        EnemyController* other = companion ? spawn(companion) : nullptr;
        double before = run.Spoils.ExactValue();
        giant->Die();
        // The companion is removed only after the giant, so it is alive at the moment that decides
        // on cards or coins.
        if (other) other->Terminate();
        return run.Spoils.ExactValue() - before;
    };
    int last = run.WaveCount() - 1;
    // In the last wave but one a giant still gives cards, so no coins are added.
    EXPECT_EQ(spoils(last - 1), 0);
    for (const char* companion : {"data/enemies/broodMother", "data/enemies/bossOgre"})
        EXPECT_EQ(spoils(last, companion), 0) << "A giant is still alive, so the reward is a draft of cards";
    // Coins replace the cards, so the number of promised choices must not grow with this giant.
    std::size_t promised = AGame::Service<SkillManager>()->Choices().Promised().size();
    double found = spoils(last, "data/enemies/runner");
    EXPECT_GT(found, 0);
    EXPECT_EQ(AGame::Service<SkillManager>()->Choices().Promised().size(), promised);
    run.Result = RunResultType::Win;
    // The currency is read now, because Spoils is emptied below.
    const auto* coins = run.Spoils.Definition();
    // Adds up the coins of the whole reward and ignores other currencies. It can be called
    // repeatedly to compare rewards under different conditions.
    auto pay = [&] {
        double all = 0;
        for (const auto& part : Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(run.GenerateReward()))
            all += part.Definition() == coins ? part.ExactValue() : 0;
        return all;
    };
    double all = pay();
    run.Spoils = {};
    // The same victory is priced with and without the spoils. The difference must be exactly what
    // the giant has dropped.
    EXPECT_EQ(all - pay(), found);
    // Prices a defeat in the given wave after the given time. Both values matter: a night of 1
    // second pays nothing, while 60 seconds in the same wave pay something.
    auto payDefeat = [&](int wave, float seconds) {
        run.Result = RunResultType::Loss;
        run.LevelContext().CurrentWaveIndex = wave;
        run.ElapsedTime = seconds;
        return pay();
    };
    EXPECT_EQ(payDefeat(1, 1), 0) << "A night that was given up at once pays nothing";
    double firstWave = payDefeat(1, 60);
    EXPECT_GT(firstWave, 0);
    EXPECT_GT(payDefeat(last, 60), 2 * firstWave) << "Each survived wave is paid";
    run.ForceWin();
    // Three giants were killed above for cards: one in the wave before the last, and two beside
    // another giant. Spoils was emptied since, so the amount is three times `found`.
    EXPECT_EQ(run.Spoils.ExactValue(), 3 * found) << "The night ended before the player could open the first three chests";
}

TEST_F(TheGame, ShowsANewTowerAfterTheAnimationOfItsCard) {
    using namespace Entities::Level;
    BeginNight();
    AnswerDrafts();
    // Counts the places whose tower is displayed, which can differ from the number of towers that
    // the grid already holds.
    auto shown = [&] {
        int count = 0;
        for (const char* place : {"Tower1", "Tower2", "Tower3", "Tower4", "Tower5"})
            count += Find(*Find(Level(), place), "Shown")->GetComponent<Orvo::StateControls::AToggleableBehaviour>()->State();
        return count;
    };
    auto& skills = *AGame::Service<SkillManager>();
    ForcedSkillDefinitionRequest tower;
    tower.SkillDefinition = Assets::Load<ASkillDefinition>("data/skills/newTower");
    // The request forces a card for a new tower into the draft, so the test doesn't depend on
    // chance.
    skills.RequestSkill(tower);
    skills.OpenSkillChoiceWindow({.SkillOptionCount = 3}, "a test", false);
    Play(2);
    int before = shown();
    Tap(*TopWindow(), "Card(Clone)", 0.1);
    // Right after the tap the tower already exists for the battle, but the display waits for the
    // card's animation. The two counts must differ by one until then.
    EXPECT_EQ(CurrentLevel::Get<GridController>()->CurrentTowers().size(), static_cast<std::size_t>(before) + 1);
    EXPECT_EQ(shown(), before);
    Play(2);
    EXPECT_EQ(shown(), before + 1);
}

TEST_F(TheGame, TakesNoCardWithAFingerThatWasDownBeforeTheCardsAppeared) {
    using namespace Entities::Level;
    BeginNight();
    AnswerDrafts();
    auto& skills = *AGame::Service<SkillManager>();
    std::size_t before = skills.CurrentSkills().size();
    skills.OpenSkillChoiceWindow({.RoundCount = 2}, "a test", false);
    // Stops at the first frame in which the window exists, so the touches below begin as early as
    // possible.
    for (int i = 0; i < 200 && !TopWindow(); ++i) Play(frame);
    ASSERT_NE(TopWindow(), nullptr);
    Input::MultiTouchEnabled = true;  // so that one draft tests several moments
    constexpr int Fingers = 6;
    // Six fingers go down at intervals of 0.05 seconds, the last one 0.25 seconds after the first.
    // All stay down while the cards appear, and none of them may take a card when it is lifted.
    for (int finger = 0; finger < Fingers; ++finger) {
        Input::TouchDown(finger, Vector2(Engine::Screen::Size()) / 2.f);
        Play(0.05);
    }
    Play(1);
    for (int finger = 0; finger < Fingers; ++finger) Input::TouchUp(finger);
    EXPECT_EQ(skills.CurrentSkills().size(), before);

    Tap(*TopWindow(), "Card(Clone)", 0.1);
    // The first card has just been taken, and this finger rests on the place where the cards of
    // round two will appear. Lifting it must leave the count at one card.
    Input::TouchDown(1, Vector2(Engine::Screen::Size()) / 2.f);
    Play(1.5);
    Input::TouchUp(1);
    EXPECT_EQ(skills.CurrentSkills().size(), before + 1) << "The cards of the next round have appeared under the finger";
}

TEST_F(TheGame, TakesNoCardIfThePlayerIsTappingWhenTheCardsAppear) {
    using namespace Entities::Level;
    BeginNight();
    AnswerDrafts();
    auto& skills = *AGame::Service<SkillManager>();
    std::size_t before = skills.CurrentSkills().size();
    skills.OpenSkillChoiceWindow({.SkillOptionCount = 3}, "a test", false);
    for (int i = 0; i < 200 && !TopWindow(); ++i) Play(frame);
    ASSERT_NE(TopWindow(), nullptr);
    // Taps every tenth of a second for about 0.6 seconds, like a player who was busy tapping when
    // the window opened. None of these taps may take a card.
    for (double time = 0; time < 0.6; time += 0.1) {
        Input::Tap({Engine::Screen::Width() / 2.f, Engine::Screen::Height() / 2.f});
        Play(0.1);
    }
    EXPECT_EQ(skills.CurrentSkills().size(), before);
    // After half a second without a touch, the next tap counts as intended.
    Play(0.5);
    Input::Tap({Engine::Screen::Width() / 2.f, Engine::Screen::Height() / 2.f});
    Play(0.1);
    EXPECT_EQ(skills.CurrentSkills().size(), before + 1);

    // The player has bought the next choice and expects the cards. Only a double touch on the price is ignored.
    Play(3);
    skills.OpenSkillChoiceWindow({.PromisedSkill = skills.FindCardForSale(SkillChoiceType::DefaultOnLevelUp)}, "a test", false);
    for (int i = 0; i < 200 && !TopWindow(); ++i) Play(frame);
    ASSERT_NE(TopWindow(), nullptr);
    // The first tap comes 0.25 seconds after the window and is still ignored, so the count stays
    // at before + 1 from the first draft. The second tap, about 0.5 seconds after the window,
    // takes a card and gives before + 2.
    for (std::size_t taken : {1, 2}) {
        Play(0.25);
        Input::Tap({Engine::Screen::Width() / 2.f, Engine::Screen::Height() / 2.f});
        Play(frame);
        EXPECT_EQ(skills.CurrentSkills().size(), before + taken);
    }
}

TEST_F(TheGame, AnnouncesNoMasterworkThatTheSameChoiceHasOffered) {
    using namespace Entities::Level;
    BeginNight();
    AnswerDrafts();
    auto& skills = *AGame::Service<SkillManager>();
    auto* crossbow = Assets::Load<ATowerDefinition>("data/towers/crossbow");
    auto card = [&](const char* id) { return Assets::Load<ASkillDefinition>(std::string("data/skills/") + id)->TryGenerateSkillInstance(crossbow); };
    // Two cards for the crossbow are given in advance. The promised third one completes what
    // "hailOfBolts" needs, so that it can be offered in round two.
    for (const char* id : {"heavierShots", "quickHands"}) skills.AddSkill(card(id), false);
    skills.OpenSkillChoiceWindow({.RoundCount = 2, .PromisedSkill = card("keenEyes")}, "a test", false);
    for (const char* id : {"keenEyes", "hailOfBolts"}) {
        Play(2);
        ASSERT_NE(TopWindow(), nullptr);
        auto cards = TopWindow()->GetComponentsInChildren<SkillChoicePurchaseController>();
        // A display can be without a card, so the pointer is checked before the ID is read.
        auto shown = std::ranges::find_if(cards, [&](auto* display) { return display->Skill() && display->Skill()->Definition()->UniqueID() == id; });
        ASSERT_NE(shown, cards.end()) << id;
        // One side is made a std::string, because comparing two char pointers would compare
        // addresses instead of letters.
        bool isMasterwork = id == std::string("hailOfBolts");  // the player takes another card
        // In round one the wanted card itself is tapped. In round two it is the neighbour: card 1
        // if the masterwork comes first, otherwise card 0.
        Tap((isMasterwork ? cards[shown == cards.begin() ? 1 : 0] : *shown)->GetObject(), "Body");
    }
    Play(3);
    // The masterwork was refused, not missed. No further window may announce it.
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, AddsTheExtraHealthOfACardImmediately) {
    using namespace Entities::Level;
    BeginNight();
    PlayerController& warden = *CurrentLevel::Run()->Player();
    // The hero starts damaged, so that the added health can be told apart from a full healing.
    warden.OverrideHealth(50);
    float most = warden.MaxHealth();
    // Cards that belong to no tower are generated with nullptr.
    AGame::Service<SkillManager>()->AddSkill(Assets::Load<ASkillDefinition>("data/skills/thickWalls")->TryGenerateSkillInstance(nullptr), false);
    EXPECT_GT(warden.MaxHealth().CurrentValue(), most);
    // Health grows by the same amount as the maximum. If the maximum rises by 20, for example, 50
    // becomes 70.
    EXPECT_FLOAT_EQ(warden.CurrentHealth(), 50 + warden.MaxHealth() - most);
    warden.OverrideHealth(1);
    AGame::Service<SkillManager>()->AddSkill(Assets::Load<ASkillDefinition>("data/skills/secondWind")->TryGenerateSkillInstance(nullptr), false);
    EXPECT_EQ(warden.CurrentHealth(), warden.MaxHealth()) << "This card heals all damage";
}

TEST_F(TheGame, RemovesCardBonusesBeforeTheResultIsShown) {
    using namespace Entities::Level;
    BeginNight();
    auto* skills = AGame::Service<SkillManager>();
    skills->AddSkill(Assets::Load<ASkillDefinition>("data/skills/thickWalls")->TryGenerateSkillInstance(nullptr), false);
    // Makes sure that the card has an effect at all, or the check after the victory would prove
    // nothing.
    EXPECT_FALSE(skills->GetCurrentModifiers().empty());
    CurrentLevel::Run()->ForceWin();
    Play(5);
    EXPECT_TRUE(skills->GetCurrentModifiers().empty()) << "Windows behind the result must not include bonuses of cards";
    // The cards stay listed for the result. Only their effects are taken away.
    EXPECT_FALSE(skills->CurrentSkills().empty());
}

TEST_F(TheGame, HeroCheersOnlyForEpicCards) {
    using namespace Entities::Level;
    BeginNight();
    int cheers = 0;
    AGame::Service<GameplayEventsManager>()->OnAvatarReaction.AddListener(
        [&](GameplayEventsManager::AvatarReactions reaction) { cheers += reaction == GameplayEventsManager::AvatarReactions::EpicSkill; });
    for (const char* card : {"secondFloor", "secondWind"}) {
        // This looks at the card of the round before. The first check is trivial, and the second
        // shows that "secondFloor" caused no cheer, so the one counted at the end comes from
        // "secondWind".
        EXPECT_EQ(cheers, 0);
        auto* tower = Assets::Load<ATowerDefinition>("data/towers/lance");
        AGame::Service<SkillManager>()->AddSkill(Assets::Load<ASkillDefinition>(std::string("data/skills/") + card)->TryGenerateSkillInstance(tower),
                                                 true);
    }
    EXPECT_EQ(cheers, 1);
}

TEST_F(TheGame, BattleMusicDoesNotAlwaysStartAtItsBeginning) {
    UnlockMenu();
    // Enough energy for up to ten more nights.
    Pocket("energy").Set(500, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    BeginNight();
    auto musicTime = [] {
        float time = 0;
        auto& playlist = AGame::Service<Orvo::Audio::ISoundManager>()->GetPlaylistController()->GetObject();
        // The playlist can use several sources, so the furthest position among them is taken.
        for (auto* music : playlist.GetComponents<AudioSource>()) time = std::max(time, music->Time());
        return time;
    };
    // Repeats nights until the music is past 8 seconds. In the loop a battle has run for only
    // about 2 seconds at each check, so such a position can't be reached from the beginning of the
    // track.
    for (int night = 0; night < 10 && musicTime() < 8; ++night) {
        Entities::Level::CurrentLevel::Run()->Surrender();
        Play(5);
        EndNight("Next", 5);
        Tap(Level(), "Go", 2);
    }
    EXPECT_GT(musicTime(), 8);
    EXPECT_EQ(AGame::Service<Orvo::Audio::ISoundManager>()->GetPlaylistController()->CurrentPlaylistItem()->Id(), "mus_fight");
}

TEST_F(TheGame, OffersTheSameNightAgainAfterADefeat) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    BeginNight();
    // The index is remembered before the defeat, since the run is replaced by a new one.
    int stage = CurrentLevel::Run()->LevelContext().CampaignStageIndex();
    CurrentLevel::Run()->Surrender();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    EndNight("Next");
    Play(5);
    ASSERT_TRUE(levels->IsLevelOpen());
    EXPECT_EQ(CurrentLevel::Run()->LevelContext().CampaignStageIndex(), stage);
    // The next night is open but waits for the player, just like one that was started from Home.
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Initial);
    EXPECT_EQ(TopWindow(), nullptr) << "Greetings are only shown at Home";

    // Starts the change to the next night and takes the energy away while it is under way. The
    // loading screen must go away although no night can follow.
    levels->CloseLevelAndStartNext(CurrentLevel::Run()->SharedContext(), false);
    Pocket("energy").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);  // spent on another device while the level closes
    Play(5);
    EXPECT_FALSE(AGame::Service<Orvo::View::LoadingOverlay>()->CurrentState()) << "The player must see Home if the night can't start";
}

TEST_F(TheGame, ResumesANightAfterTheGameIsKilledAndPaysOnce) {
    using namespace Entities::Level;
    // A folder beside the device folder that holds a copy of the files as they were at the moment
    // of the kill.
    std::string killed = device.string() + "-killed";
    auto run = [] { return CurrentLevel::Run(); };
    // The old copy is removed first, because a plain recursive copy fails on files that already
    // exist.
    auto remember = [&](const std::string& moment) {
        std::filesystem::remove_all(moment);
        std::filesystem::remove(device / "links");  // removes the socket on which the running game receives links, because sockets can't be copied
        std::filesystem::copy(device, moment, std::filesystem::copy_options::recursive);
    };
    // The running game ends before its files are replaced. Anything it writes while closing is
    // thrown away, as it would be if the phone had killed it.
    auto startAfterKill = [&](const std::string& moment) {  // starts the game with the files that remember(moment) has copied
        application.reset();
        std::filesystem::remove_all(device);
        std::filesystem::copy(moment, device, std::filesystem::copy_options::recursive);
        Start();
    };
    // Returns the number of all enemies of the run: killed, alive, and still to come.
    auto everybody = [&] {
        // Adds up the whole night, so the sum doesn't depend on how far the battle has got. An
        // enemy only moves from one part to another: to come, alive, killed.
        int count = run()->Enemies().Count();
        for (const auto& [enemy, killed] : run()->EnemyKills()) count += killed;
        auto restOfWave = CurrentLevel::Get<EnemySpawnerController>()->RestOfWave(*run());
        for (const auto& group : restOfWave->Groups) count += group.Count;
        for (int wave = run()->WaveIndex() + 1; wave < run()->WaveCount(); ++wave) {
            for (const auto& group : run()->LevelContext().LevelFlowDefinition()->GetWavePreset(wave)->Enemies) count += group.Count;
        }
        return count;
    };
    // Returns the values that must be restored: towers, skills, experience, and the remaining uses of the video reward.
    auto state = [&] {
        // Experience still lying on the ground is added to the collected part. A restart may move
        // it from one to the other, but must not lose any.
        int experience = AGame::Service<Orvo::Currencies::ICurrencyManager>()
                             ->GetCurrencyPocket(Orvo::Currencies::CurrencyGlobalData::Instance()->RunXP.Get())
                             ->Value();
        std::string text = fmt::format("wave {}, level {}, experience {}, {} enemies:", run()->WaveIndex(), run()->PlayerInGameLevel,
                                       experience + AGame::Service<XpOrbsController>()->UncollectedXp(), everybody());
        for (const auto& tower : run()->GridTowers())
            text += fmt::format(" {} {} at {} with {}", tower->Definition()->UniqueID(), tower->Tier(), tower->SlotCoords().x,
                                tower->NumActiveSkillUpgrades());
        for (const auto& skill : AGame::Service<SkillManager>()->CurrentSkills()) text += " " + skill->Definition()->UniqueID();
        for (const auto& request : AGame::Service<SkillManager>()->RequestedSkills()) text += " " + request->ToString();
        for (const auto& ability : CurrentLevel::Get<ActiveAbilityManager>()->Abilities())
            text += fmt::format(", {} used {} times", ability->Definition()->UniqueID(), ability->UseCount());
        return text;
    };

    auto boost = []() -> BoostAbilityController& { return *CurrentLevel::Get<BoostAbilityController>(); };

    // The restarts below lead to the question about the unfinished night and not to Home.
    startsAtHome = false;
    UnlockMenu();
    Tap(Home(), "Play");
    Play(3);
    Tap(Level(), "Go");
    auto& skillManager = *AGame::Service<SkillManager>();
    ForcedSkillInstanceRequest bought;
    bought.SkillInstance = skillManager.GenerateChoiceBundle(1, skillManager.GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp)).at(0);
    // With such a long delay the bought card is still only requested when the files are copied. It
    // appears in state() among the requests, so the test notices if it gets lost.
    bought.ActivationDelay = 1000;
    skillManager.RequestSkill(bought);
    auto dealt = [] { return AGame::Service<LevelAnalyticsController>()->CurrentWaveStats()->TotalDamageDealt(); };
    std::string before, remembered;
    auto oldest = [&] {
        float age = 0;
        for (EnemyController* enemy : run()->Enemies().Enemies()) age = std::max(age, enemy->Age());
        return age;
    };
    float dealtBefore = 0, ageBefore = 0;
    // The last state recorded here, and not the one at the moment of copying, is what the resumed
    // night must match.
    skillManager.Choices().PromisedChanged.AddListener([&] {
        remembered = state();
        dealtBefore = dealt();
        ageBefore = oldest();
    });
    // Plays for at most 300 seconds of 60 frames each and ends as soon as a copy was made.
    for (int frames = 0; frames < 60 * 300 && before.empty(); ++frames) {
        std::size_t skills = run()->CurrentSkills().size();
        // Windows are answered once per second and not in each frame, so their cards have time to
        // appear.
        if (TopWindow() && frames % 60 == 0) AnswerBattle();
        // Uses the abilities whenever they allow it, so the saved number of uses isn't simply 0.
        for (const auto& ability : CurrentLevel::Get<ActiveAbilityManager>()->Abilities()) ability->TryActivate();
        // Health, shield and boost are kept at unusual values. A resumed night that began with
        // fresh ones would be noticed in the checks below.
        run()->Player()->OverrideHealth(run()->Player()->MaxHealth().CurrentValue() / 2);
        run()->Player()->SetShield(2);
        boost().AddDuration(-boost().TotalDuration());
        Play(1.0 / 60);
        // Waits for a frame in which the number of cards changes in the fourth wave or later, as
        // the index starts at 0.
        if (run()->WaveIndex() < 3 || run()->CurrentSkills().size() == skills) continue;
        before = remembered;
        remember(killed);
    }
    ASSERT_FALSE(before.empty()) << "No card was taken";
    // The battle goes on after the copy was made. None of this may be found in the resumed night.
    Play(5);
    startAfterKill(killed);
    ASSERT_NE(TopWindow(), nullptr) << "The game must ask whether to resume the night";
    Tap(*TopWindow(), "Answer(Clone)");
    // Run and states can be missing while the night loads, so both are checked before they are
    // used.
    auto fights = [&] { return run() && CurrentLevel::States() && CurrentLevel::States()->IsInPlay(); };
    for (int frames = 0; frames < 600 && !fights(); ++frames) Play(1.0 / 60);
    ASSERT_TRUE(fights());
    auto& loadingScreen = *AGame::Service<Orvo::View::LoadingOverlay>();
    Engine::Subscriptions drawing;
    // Checks each drawn frame, because the title screen might show through for a single one that a
    // check after Play() would miss.
    drawing.Listen(Application::Drawing(),
                   [&] { EXPECT_TRUE(loadingScreen.CurrentState() || !Scene::Find("Boot")) << "The title screen must not appear behind the night"; });
    while (loadingScreen.CurrentState()) Play(1.0 / 60);
    EXPECT_TRUE(loadingScreen.IsFading());
    // The listener ends before the rest of the test, where other restarts show the title screen
    // rightfully.
    drawing.End();
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::Not(testing::HasSubstr("progression_start")))
        << "The resumed night must not be reported as a new start";
    EXPECT_EQ(state(), before);
    // The boost was emptied in each frame before the kill, so more than half of it would mean that
    // it was refilled.
    EXPECT_LT(boost().RemainingDuration(), boost().TotalDuration() / 2);
    EXPECT_LE(run()->Player()->Shield(), 2) << "The shield must not be refilled";
    EXPECT_GT(dealtBefore, 0);
    EXPECT_GE(dealt(), dealtBefore) << "The damage of the towers is restored";
    EXPECT_GE(oldest(), ageBefore) << "The age of the enemies is restored";
    // The text of state() ends with the uses of the ability. If the button shows 1 of 2 uses, the
    // text must end with "used 1 times".
    EXPECT_TRUE(before.ends_with(fmt::format("used {} times", 2 - std::stoi(Find(Level(), "Uses")->GetComponent<Text>()->GetText()))))
        << "The button shows the remaining uses";
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Battle);
    EXPECT_NEAR(run()->LevelContext().RemainingPlayerHpPct, 0.5, 0.1);
    Play(10);
    EXPECT_GT(run()->Enemies().Count(), 0);

    // Returns to the same moment again, this time to refuse the night with the second answer.
    startAfterKill(killed);
    double had = Pocket("coins").Value();
    Tap(*Find(*TopWindow(), "Answers")->Children()[1], "Answer(Clone)");
    Play(4);
    double paid = Pocket("coins").Value() - had;
    EXPECT_GT(paid, 0) << "The completed waves are paid";
    // The reward has been paid but its window is still open. The files of this moment must already
    // record that the night is over, or it would be paid twice.
    remember(killed);  // the player sees the reward, and the game is killed again
    startAfterKill(killed);
    Play(2);
    EXPECT_EQ(run(), nullptr);
    EXPECT_EQ(AGame::Service<LevelManager>()->Night().Unfinished(), nullptr);
    EXPECT_EQ(Pocket("coins").Value(), had + paid);
    std::filesystem::remove_all(killed);
}

// Dies once and restarts twice while the question of the revive is open. The hero must still be
// dead each time, and the final refusal must pay only once.
TEST_F(TheGame, OffersTheReviveAgainEachTimeTheGameIsKilledBeforeTheAnswer) {
    using namespace Entities::Level;
    auto hero = [] { return CurrentLevel::Run()->Player(); };
    auto figure = [&] { return hero()->GetObject().GetComponentInChildren<HeroUnit>()->Animator(); };
    startsAtHome = false;
    UnlockMenu();
    BeginNight();
    AnswerDrafts();
    // A later wave is set directly, so that the defeat has completed waves to pay for.
    CurrentLevel::Run()->LevelContext().CurrentWaveIndex = 2;
    CurrentLevel::Run()->ElapsedTime = 60;  // shorter nights pay nothing after a defeat
    AGame::Service<SkillManager>()->AddSkill(Assets::Load<ASkillDefinition>("data/skills/campfire")->TryGenerateSkillInstance(nullptr), false);
    // The hero is in the middle of another animation when he dies. His death must replace it.
    figure()->SetTrigger("shoot");
    hero()->TakeDamage(1e6f);
    Play(2);
    // Looks at the window three times: after the death, after a kill and after an ordinary
    // restart. The third round leaves it open for "Decline".
    for (int kill = 0; kill < 3; ++kill) {
        ASSERT_NE(TopWindow(), nullptr);
        ASSERT_TRUE(Find(*TopWindow(), "Decline")) << "A revive is offered after " << kill << " kills";
        EXPECT_FALSE(hero()->IsAlive()) << "The campfire doesn't heal a dead hero";
        EXPECT_EQ(figure()->CurrentState(), "Death");
        if (kill == 2) break;
        if (kill == 0) KillGame();  // the second time, the player closes it
        Start();
        Tap(*TopWindow(), "Answer(Clone)", 5);
    }
    // Read just before the refusal, so the difference is exactly the reward of the defeat.
    double had = Pocket("coins").Value();
    Tap(*TopWindow(), "Decline", 3);
    EXPECT_EQ(CurrentLevel::Run()->Result, RunResultType::Loss);
    double paid = Pocket("coins").Value() - had;
    EXPECT_GT(paid, 0);
    // Kills the game while the result is shown. Neither the run nor its reward may come back.
    KillGame();
    Start();
    EXPECT_EQ(CurrentLevel::Run(), nullptr);
    EXPECT_EQ(AGame::Service<LevelManager>()->Night().Unfinished(), nullptr);
    EXPECT_EQ(Pocket("coins").Value(), had + paid);
}

// Otherwise the bright field would flash between the dark windows.
TEST_F(TheGame, HidesTheFieldAfterANightUntilTheNextOneBegins) {
    using namespace Entities::Level;
    UnlockMenu();
    BeginNight();
    AnswerDrafts();
    CurrentLevel::Run()->Player()->TakeDamage(1e6f);
    Play(2);
    auto* loading = AGame::Service<Orvo::View::LoadingOverlay>();
    // Two things can cover the field: the loading screen, or the cover of the level when it is
    // fully opaque.
    auto isHidden = [&] { return loading->CurrentState() || Find(Level(), "Cover")->GetComponent<CanvasGroup>()->Alpha() == 1; };
    EXPECT_FALSE(isHidden()) << "A revived hero continues there";
    for (const char* answer : {"Decline", "Next"}) {
        ASSERT_TRUE(TopWindow() && Find(*TopWindow(), answer)) << answer;
        // Only one frame passes, so the loop sees the first moment after the window closes.
        Tap(*TopWindow(), answer, frame);
        for (int i = 0; i < 120 && !loading->CurrentState(); ++i) {
            // Whenever no window is open on the way to the loading screen, the field must be
            // covered. A single bright frame fails.
            if (!TopWindow()) ASSERT_TRUE(isHidden()) << answer << ", frame " << i;
            Play(frame);
        }
    }
    Play(3);
    EXPECT_FALSE(isHidden());
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Initial);
}

TEST_F(TheGame, ContinuesADamagedNightWithoutEnemiesThatCouldNeverArrive) {
    using namespace Entities::Level;
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    auto* runner = Assets::Load<EnemyDefinition>("data/enemies/runner");
    UnfinishedLevel damaged;
    // An aliasing shared_ptr with an empty owner: it points to the run without owning it, so the
    // damaged record doesn't delete the run when it goes out of scope.
    damaged.Run = {std::shared_ptr<void>(), CurrentLevel::Run()};
    // Of the two saved enemies one is so far away that it would never reach the hero. Only the one
    // at distance 12 may return, hence one enemy more.
    damaged.Enemies = {{runner, {0, 0, 2e9f}, 1}, {runner, {0, 0, 12}, 1}};
    int before = damaged.Run->Enemies().Count();
    damaged.RestoreField();
    EXPECT_EQ(damaged.Run->Enemies().Count(), before + 1);
}

// Enemies that call others must not begin again after a restart.
TEST_F(TheGame, ContinuesWhatEnemiesWereDoing) {
    using namespace Entities::Level;
    BeginNight();
    accepted = LogLevel::Warning;  // these enemies aren't preloaded
    auto run = CurrentLevel::Run()->shared_from_this();
    auto& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    // Enemies are looked up by name each time, because restoring the field creates new ones and
    // old pointers no longer apply.
    auto find = [&](const std::string& name) {
        std::vector<EnemyController*> found;
        for (EnemyController* enemy : run->Enemies().Enemies()) {
            if (enemy->Definition().UniqueID() == name) found.push_back(enemy);
        }
        return found;
    };
    for (const char* name : {"packLeader", "nest"}) {
        auto* enemy = spawner.SpawnEnemy(*run, *Assets::Load<EnemyDefinition>(std::string("data/enemies/") + name), {0, 0, 14});
        // The towers must not shoot the two callers before they have done their work.
        enemy->SetTargetability(TargetabilityState::Untargetable);
    }
    auto fight = [&](float seconds) {
        // The time is measured by the age of the nest and not by Play(), because an open draft
        // stops the battle but not the loop.
        for (float end = find("nest").front()->Age() + seconds; find("nest").front()->Age() < end; Play(0.1)) {
            if (TopWindow()) AnswerBattle();
        }
    };
    auto state = [&] { return find("packLeader").front()->TryGetBehaviour<StateMachineBehaviourModuleInstance>()->CurrentStateIndex(); };
    // After 10.5 seconds the leader must be in the middle of its call. This is the moment at which
    // a wrongly restored enemy would begin again.
    fight(10.5);
    EXPECT_EQ(state(), 1) << "The leader calls its pack";
    UnfinishedLevel saved = UnfinishedLevel::Record(run, {});
    auto runners = find("runner").size();
    EXPECT_GT(find("midge").size(), 0);
    EXPECT_GT(runners, 0);

    // Clears the field of the running battle and fills it from the record, which stands for a
    // restart without loading the game.
    spawner.ClearSpawnedEnemies();
    saved.RestoreField();
    EXPECT_EQ(state(), 1);
    fight(4.2);
    EXPECT_EQ(state(), 2);
    // The nest calls 3 and then 4. More than 7 would mean that it began anew after the
    // restoration.
    EXPECT_LE(find("midge").size(), 3 + 4) << "The nest only completes its second group";
    // The leader had already called its runners. Their number may fall, but a second call would
    // raise it.
    EXPECT_LE(find("runner").size(), runners);
}

// A restart must not save the player from enemies that another one is calling, or that it would call next.
TEST_F(TheGame, ContinuesTheGroupsThatEnemiesCall) {
    using namespace Entities::Level;
    BeginNight();
    accepted = LogLevel::Warning;  // these enemies aren't preloaded
    auto run = CurrentLevel::Run()->shared_from_this();
    auto& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    // Covers the called enemies, too, so that none of them is shot before they are counted.
    spawner.EnemySpawnedSignal().AddListener(
        [](EnemyController& enemy, EnemyClassDefinition*) { enemy.SetTargetability(TargetabilityState::Untargetable); });
    auto fight = [&](float seconds) {
        for (double end = Engine::Time::Now() + seconds; Engine::Time::Now() < end; Play(0.05)) {
            if (TopWindow()) AnswerBattle();
        }
    };
    // One enemy that calls others, how long it fights before and after the interruption, and how
    // many called ones must stand on the field at the end.
    struct Case {
        std::string caller, called;
        float secondsBefore, secondsAfter;
        int count;
    };
    for (const Case& each : std::vector<Case>{{"packLeader", "runner", 9.3f, 1.5f, 7},  // interrupted after two runners
                                              {"nest", "midge", 4.1f, 1, 3},
                                              {"bossOgre", "swarmling", 6, 3, 3},  // interrupted between two groups
                                              {"rimeGiant", "moth", 4, 3.5f, 2 * 5}}) {
        spawner.ClearSpawnedEnemies();
        auto* caller = spawner.SpawnEnemy(*run, *Assets::Load<EnemyDefinition>("data/enemies/" + each.caller), {0, 0, 14});
        caller->OverrideHealth(caller->MaxHealth().CurrentValue() / 2);
        // Ends at a point where the caller has begun but hasn't finished, so the record must
        // contain the missing part.
        fight(each.secondsBefore);
        if (each.called == "runner") caller->Die();  // the rest of its group still comes
        UnfinishedLevel saved = UnfinishedLevel::Record(run, {});
        fight(1.5);  // until the rest of the group has appeared in the interrupted battle, too
        spawner.ClearSpawnedEnemies();
        // The interrupted battle has played its rest and was cleared. What is counted below comes
        // from the record alone.
        saved.RestoreField();
        fight(each.secondsAfter);
        auto isCalled = [&](const EnemyController* enemy) { return enemy->Definition().UniqueID() == each.called; };
        // An exact count catches both mistakes: a group that is called twice and one whose rest is
        // lost.
        EXPECT_EQ(std::ranges::count_if(run->Enemies().Enemies(), isCalled), each.count) << each.caller;
    }
}

// A player who doesn't like the cards must not get others by a restart, and a player whose phone has died must not lose a good offer.
TEST_F(TheGame, OffersTheSameCardsAfterARestart) {
    using namespace Entities::Level;
    // Describes a card by ID, tower and rarity. The ", " at the end separates cards and is used
    // below to cut off the first one.
    auto textOf = [](const ASkillInstance& card) {
        return fmt::format("{} {} {}, ", card.Definition()->UniqueID(), card.Tower() ? card.Tower()->UniqueID() : "", card.RarityNumber());
    };
    // Waits up to 5 seconds for cards and joins those that are shown. Without a window the text is
    // empty, which the first comparison below rejects.
    auto cards = [&] {
        std::string text;
        for (int i = 0; i < 50 && !(TopWindow() && Find(*TopWindow(), "Card(Clone)")); ++i) Play(0.1);
        if (!TopWindow()) return text;
        for (auto* card : TopWindow()->GetComponentsInChildren<SkillChoicePurchaseController>()) {
            if (card->Skill() && card->GetObject().IsActiveInHierarchy()) text += textOf(*card->Skill());
        }
        return text;
    };
    // Kills the game and resumes the night with the first answer. Services and windows are
    // replaced by this, so the code below fetches them again.
    auto restart = [this] {
        KillGame();
        Start();
        Tap(*TopWindow(), "Answer(Clone)");
    };
    auto cardOfTrader = [&] {
        Tap(CurrentLevel::Get<MagicButtonController>()->GetObject(), "Button", 1);
        std::string card = textOf(*Find(*TopWindow(), "Ware")->GetComponentInChildren<SkillDisplay>()->Skill());
        Tap(*TopWindow(), "Close", 1);
        return card;
    };
    startsAtHome = false;
    UnlockMenu();
    auto* trader = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    // The trader normally appears by chance. These values make him come in the very first wave.
    trader->ChanceToDisplay = 1;
    trader->MinWaveToSpawnIn = trader->MaxWaveToSpawnIn = 0;
    BeginNight();
    AnswerDrafts();
    std::string shown = cardOfTrader();
    restart();
    Play(2);
    ASSERT_NE(CurrentLevel::Run(), nullptr);
    EXPECT_EQ(cardOfTrader(), shown);
    // An ordinary draft, one of three rounds, and the two kinds of elite chests. The short stops
    // of time keep the test fast.
    const SkillChoiceWindowContext choices[] = {{},
                                                {.RoundCount = 3},
                                                {.SkillChoiceType = SkillChoiceType::EliteClaimAll, .TimeStopDuration = 0.1f},
                                                {.SkillChoiceType = SkillChoiceType::EliteReveal, .ChoicesPerRound = 3, .TimeStopDuration = 0.1f}};
    for (const SkillChoiceWindowContext& choice : choices) {
        SCOPED_TRACE(fmt::format("type {}, {} rounds", static_cast<int>(choice.SkillChoiceType), choice.RoundCount));
        AGame::Service<SkillManager>()->OpenSkillChoiceWindow(choice, "a test", false);
        std::string offered = cards();
        EXPECT_NE(offered, "");
        // The index of the choice must be restored as well, not only the cards that are on the
        // screen.
        int index = AGame::Service<SkillManager>()->SkillChoiceIndex();
        restart();
        EXPECT_EQ(cards(), offered);
        EXPECT_EQ(AGame::Service<SkillManager>()->SkillChoiceIndex(), index);
        // Only the simple draft is rerolled. The new cards must survive a restart, and the reroll
        // must stay counted so that it can't be had again for less.
        if (choice.SkillChoiceType == SkillChoiceType::DefaultOnLevelUp && choice.RoundCount == 1) {
            Play(1);
            Tap(*TopWindow(), "Again", 1);
            std::string others = cards();
            EXPECT_NE(others, offered);
            int rerolls = CurrentLevel::Run()->TotalRerollCount();
            restart();
            EXPECT_EQ(cards(), others);
            EXPECT_EQ(CurrentLevel::Run()->TotalRerollCount(), rerolls);
        }
        // After one card the second of three rounds is open. A restart must return to this round
        // and not to the first.
        if (choice.RoundCount > 1) {
            Play(1);
            Tap(*TopWindow(), "Card(Clone)", 2);
            std::string next = cards();
            EXPECT_NE(next, offered);
            restart();
            EXPECT_EQ(cards(), next);
            EXPECT_EQ(Find(*TopWindow(), "Panel")->FindChild("Count")->GetComponent<Text>()->GetText(), "2/3");
        }
        if (choice.SkillChoiceType == SkillChoiceType::EliteReveal) {
            // Looks at the second of the remaining displays, and asks whether its card needs a
            // video.
            auto lastNeedsVideo = [this] { return TopWindow()->GetComponentsInChildren<SkillChoicePurchaseController>()[1]->Skill()->RequiresAd(); };
            Play(1);
            Tap(*TopWindow(), "Card(Clone)", 1);
            bool needsVideo = lastNeedsVideo();
            restart();
            // The first card was taken, so the text after the first ", " is expected: "a x 1, b y
            // 2, " leaves "b y 2, ".
            EXPECT_EQ(cards(), offered.substr(offered.find(", ") + 2)) << "The player can still reveal the other cards";
            EXPECT_EQ(lastNeedsVideo(), needsVideo) << "A restart must not decide again";
        }
        // Clears the table for the next kind of choice.
        AnswerDrafts();
    }
}

// If the hero earns two levels at once, the second one is granted after a pause. The game is killed during this pause.
TEST_F(TheGame, GrantsAnEarnedLevelAfterARestartWithoutFurtherExperience) {
    using namespace Entities::Level;
    startsAtHome = false;
    UnlockMenu();
    BeginNight();
    auto level = [] { return CurrentLevel::Run()->PlayerInGameLevel; };
    // Enough for two levels at once. Only the first is granted before the kill, as the check for
    // level 1 shows.
    Pocket("runXP").Add(70, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Play(3);
    ASSERT_NE(TopWindow(), nullptr);
    AnswerBattle();
    Play(1);
    ASSERT_EQ(level(), 1);
    KillGame();
    Start();
    Tap(*TopWindow(), "Answer(Clone)");
    // Loading takes a while, so this waits up to 10 seconds for the battle.
    for (int i = 0; i < 100 && !(CurrentLevel::States() && CurrentLevel::States()->IsInPlay()); ++i) Play(0.1);
    ASSERT_NE(CurrentLevel::Run(), nullptr);
    // Without shooting towers no kills add experience, so the second level can only come from what
    // was earned before the kill.
    for (const auto& tower : CurrentLevel::Get<GridController>()->CurrentTowers()) tower->DisableBehaviour();
    Play(3);
    EXPECT_EQ(level(), 2);
}

TEST_F(TheGame, UpdatesThePowerOfAllTowersWhileItIsShown) {
    using namespace Entities::Level;
    BeginNight();
    Tap(Level(), "More");
    StageObject& meter = *Find(Level(), "DamageMeter");
    Tap(meter, "Open");
    // Reads the number that the player sees and not the value behind it, because the display has
    // to follow each card.
    auto power = [&] { return std::stoi(Find(*Find(meter, "Power"), "Value")->GetComponent<Text>()->GetText()); };
    int alone = power();
    auto take = [](const char* skill, const char* tower) {
        AGame::Service<SkillManager>()->AddSkill(
            Assets::Load<ASkillDefinition>(skill)->TryGenerateSkillInstance(Assets::Load<ATowerDefinition>(tower)), false);
    };
    // A new tower must raise the power while the meter stays open, and then a card for this tower
    // must raise it again.
    take("data/skills/newTower", "data/towers/cannon");
    Play(1);
    int withCannon = power();
    EXPECT_GT(withCannon, alone);
    take("data/skills/heavyShots", "data/towers/cannon");
    Play(1);
    EXPECT_GT(power(), withCannon);
}

TEST_F(TheGame, RevivesTheHeroAndDoublesTheRewardForVideoAds) {
    using namespace Entities::Level;
    BeginNight();
    PlayerController& warden = *CurrentLevel::Run()->Player();
    AGame::Service<SkillManager>()->AddSkill(Assets::Load<ASkillDefinition>("data/skills/campfire")->TryGenerateSkillInstance(nullptr), false);
    // Five hits without a frame in between, so their sounds would all start at the same moment.
    for (int blow = 0; blow < 5; ++blow) warden.TakeDamage(10);
    int groans = 0;
    AGame::Service<Orvo::Audio::ISoundManager>()->GetSoundEffectPlayer()->GetObject().ForEachInChildren<AudioSource>(
        true, [&](const AudioSource& source) { groans += source.IsPlaying() && source.Clip()->Name() == "hurt"; });
    EXPECT_EQ(groans, 1) << "Several hits in a row play only one sound";
    warden.TakeDamage(1e6f);
    // The draft is requested while the hero is dead. It has to wait behind the offer of a revive,
    // which must be the window that opens.
    AGame::Service<SkillManager>()->OpenSkillChoiceWindow({.SkillOptionCount = 3}, "LevelUp", false);
    Play(2);
    ASSERT_NE(TopWindow(), nullptr) << "A revive is offered";
    const Transform& ring = Find(warden.GetObject(), "Ring")->GetTransform();
    // The ring at the hero's feet is scaled to nothing while he is dead and back to full size
    // after the revive.
    EXPECT_EQ(ring.LocalScale().x, 0);
    Tap(*TopWindow(), "Video");
    Play(6);
    EXPECT_EQ(ring.LocalScale().x, 1);
    ASSERT_NE(TopWindow(), nullptr) << "The draft that was earned before the death opens after the revive";
    EXPECT_NE(warden.GetObject().GetComponentInChildren<HeroUnit>()->Animator()->CurrentState(), "Death")
        << "The hero stands up before the next shot";
    AnswerBattle();
    Play(2);
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_NEAR(warden.CurrentHealth(), warden.MaxHealth().CurrentValue(), 5) << "An enemy may have hit the hero since";
    EXPECT_TRUE(warden.EffectsController()->IsEffectActive(*Assets::Load<AEffectTypeDefinition>("data/level/effects/healing")))
        << "The campfire still heals the hero";
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Battle);

    // Adds up the cards of all towers, as the reward may spread them over several.
    auto cards = [] {
        int sum = 0;
        for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) sum += tower->MaterialCount();
        return sum;
    };
    int before = Pocket("coins").Value(), cardsBefore = cards();
    CurrentLevel::Run()->ForceWin();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(CurrentLevel::Run()->EvaluateAchievedStars(), 3) << "The revive restored all health";
    // These values are taken before the window is closed, so the doubling below can be compared
    // with what was already paid.
    int paid = Pocket("coins").Value() - before, paidCards = cards() - cardsBefore, experience = Pocket("profileXP").Value();
    EXPECT_GT(paid, 0) << "The reward is paid before the window is closed";
    Tap(*TopWindow(), "Double");
    Play(6);
    // The video pays the same amount once more, so the sum is twice the first payment. The
    // experience of the profile isn't doubled.
    EXPECT_EQ(Pocket("coins").Value() - before, 2 * paid);
    EXPECT_GT(paidCards, 0);
    EXPECT_EQ(cards() - cardsBefore, 2 * paidCards);
    EXPECT_EQ(Pocket("profileXP").Value(), experience);
    EndNight("Next");
    Play(5);
    ASSERT_NE(CurrentLevel::Run(), nullptr);
    EXPECT_EQ(CurrentLevel::Run()->LevelContext().StageNumber(), 2);
    EXPECT_EQ(TopWindow(), nullptr) << "Greetings are only shown at Home";
}

// An enemy can die while the hero is dead, for example on burning ground. If it leaves a chest, the player must get the chest after the revive.
TEST_F(TheGame, GrantsAChestThatWasDroppedWhileTheHeroWasDead) {
    using namespace Entities::Level;
    accepted = LogLevel::Warning;  // accepts the warning that the enemy wasn't preloaded
    BeginNight();
    AnswerDrafts();
    RunInstance& run = *CurrentLevel::Run();
    auto* plunderer =
        CurrentLevel::Get<EnemySpawnerController>()->SpawnEnemy(run, *Assets::Load<EnemyDefinition>("data/enemies/plunderer"), {0, 0, 9});
    // The hero falls first and the enemy right after him, so the chest drops while the revive is
    // still open.
    run.Player()->TakeDamage(1e6f);
    plunderer->TakeFinalDamage(1e6f);
    Play(4);
    Tap(*TopWindow(), "Video");
    Play(6);
    // Tells the draft of a chest from an ordinary one by the ID of the window.
    auto isChest = [this] { return TopWindow() && AGame::Service<WindowManager>()->GetTopWindow()->ID() == "skillChoiceElite"; };
    // Other drafts may come first. They are answered until the chest appears, for at most 20
    // rounds.
    for (int i = 0; i < 20 && !isChest(); ++i) {
        Play(1.5);
        if (TopWindow() && !isChest()) AnswerBattle();
    }
    EXPECT_TRUE(isChest());

    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // After the second death no revive is offered, so 4 seconds later the night is already over.
    run.Player()->TakeDamage(1e6f);
    Play(4);
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::AfterLevel) << "The hero is only revived once";
}

// Each chest must contain cards or coins, even if several enemies drop one at the same time.
TEST_F(TheGame, RewardsEachOfThreeChestsThatDropTogether) {
    using namespace Entities::Level;
    accepted = LogLevel::Warning;  // accepts the warning that the enemies weren't preloaded
    BeginNight();
    AnswerDrafts();
    RunInstance& run = *CurrentLevel::Run();
    EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    int drafts = 0;
    AGame::GlobalEventAggregator().Register<EventTakeAllSkillChoice>([&](const auto&) { ++drafts; });
    // Heals the hero in each step and answers the drafts, so the battle can run for long without a
    // defeat.
    auto play = [&](float seconds) {
        for (float played = 0; played < seconds; played += 0.2f) {
            run.Player()->HealByPercent(100);
            Play(0.2);
            if (TopWindow()) AnswerBattle();
        }
    };
    // Lets three elite enemies die at once while the given number of others is alive. Returns the
    // number of drafts, and the coins as a multiple of the price of the first chest.
    auto dropThree = [&](int others) {
        auto spawn = [&](const char* enemy) { return spawner.SpawnEnemy(run, *Assets::Load<EnemyDefinition>(enemy), Vector3(0, 0, 15)); };
        drafts = 0;
        run.Spoils = {};
        // A copy, because ending the enemies changes the list of the run. The others are spawned
        // before the old ones end, so the field isn't empty in between.
        std::vector<EnemyController*> old = run.Enemies().Enemies();
        for (int i = 0; i < others; ++i) spawn("data/enemies/brute");
        for (EnemyController* enemy : old) enemy->Terminate();
        std::array giants{spawn("data/enemies/eliteBrute"), spawn("data/enemies/eliteBrute"), spawn("data/enemies/eliteBrute")};
        for (EnemyController* giant : giants) giant->Die();
        play(9);
        return std::pair(drafts, run.Spoils.ExactValue() / GameplayGlobalData::Instance()->Spoils->GetPrice(0).ExactValue());
    };
    EXPECT_EQ(dropThree(5), std::pair(3, 0.0)) << "The drafts don't wait for the pause between levels";
    run.LevelContext().CurrentWaveIndex = run.WaveCount() - 1;
    // Waits until the last wave has sent all its enemies, because only then do coins replace
    // drafts.
    for (int i = 0; i < 100 && (!run.IsLastWaveOver || spawner.IsSpawningInProgress()); ++i) play(1);
    // With 20 others left there is still use for cards, so two chests give drafts and one gives
    // coins. With 5 left all three give coins.
    EXPECT_EQ(dropThree(20), std::pair(2, 1.0)) << "The last chest of a night contains coins";
    EXPECT_EQ(dropThree(5), std::pair(0, 3.0)) << "Cards would be useless against the last few enemies";
    EXPECT_FALSE(run.IsWin()) << "The coins are paid before the end of the night";
}

TEST_F(TheGame, UnlocksHigherSpeedForCompletedStages) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    auto* world = AGame::Service<IWorldProgress>();
    // Starts the first stage and returns its speed control. Each night builds its own, so the
    // pointer has to be replaced after each start.
    auto begin = [&]() -> StageObject& {
        levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(0, StageDiffMode::Normal)));
        Play(2);
        return *Find(Level(), "Speed");
    };
    StageObject* speed = &begin();
    // Before the first victory the button must not change the speed, only explain why.
    Tap(*speed, "Button");
    EXPECT_EQ(Time::Scale(), 1);
    auto* bubble = AGame::Service<WindowManager>()->TopUI()->GetObject().GetComponentInChildren<Orvo::InfoBubbles::ABaseInfoBubbleController>();
    EXPECT_TRUE(bubble && bubble->IsVisible()) << "A bubble explains why the speed is locked";

    levels->CloseLevel();
    Play(2);
    world->RecordResult({.IsWin = true, .RemainingHealth = 0.7f, .ElapsedTime = 100});
    // The victory unlocks 1.5, which applies at once without a tap. The next tap goes back to 1.
    speed = &begin();
    EXPECT_EQ(Time::Scale(), 1.5);
    Tap(*speed, "Button");
    EXPECT_EQ(Time::Scale(), 1);

    levels->CloseLevel();
    Play(2);
    speed = &begin();
    // The choice of 1 is now the player's own, so a new night must not raise it again.
    EXPECT_EQ(Time::Scale(), 1) << "The next night keeps the speed that the player chose";
    Tap(*speed, "Button");
    EXPECT_EQ(Find(*speed, "Now")->GetComponent<Text>()->GetText(), "x1.5");
}

TEST_F(TheGame, KeepsTheSpeedThatAMemberHasChosenUntilTheNextMembership) {
    using namespace Entities::Vip;
    using namespace std::chrono;
    // Hours are counted from midnight of one day, so 23h is still that day and 25h is one o'clock
    // on the next.
    auto setTime = [this](hours time) {
        Time::SetWallClock([time] { return sys_days(January / 10 / 2027) + time; });
        Play(2);
    };
    auto closeWindows = [this] {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(1);
    };
    // A membership lasts 3 hours. The one that begins at 23h is still valid at 25h, while the one
    // from 25h has ended at 30h.
    auto join = [](VipType tier) { AGame::Service<VipManager>()->Subscribe(tier, Orvo::DateTime::UtcNow() + 3h); };
    auto speed = [this] { return Find(*Find(Level(), "Speed"), "Now")->GetComponent<Text>()->GetText(); };
    UnlockMenu();
    setTime(23h);
    closeWindows();
    Tap(Home(), "Play");
    Play(3);
    EXPECT_EQ(speed(), "x1.5");
    Tap(*Find(Level(), "Speed"), "Button");
    EXPECT_EQ(speed(), "x1");
    // Joining raises the speed at once, although the player had chosen the slowest one before.
    join(VipType::Basic);
    EXPECT_EQ(speed(), "x2");
    Play(1);
    closeWindows();  // the welcome reward
    Tap(*Find(Level(), "Speed"), "Button");
    EXPECT_EQ(speed(), "x1");
    int night = Entities::Level::CurrentLevel::Run()->LevelContext().CampaignStageIndex();
    // Wins the present night, which unlocks a faster speed. It may only show when the next
    // membership begins, so the last check expects 2.5 and not 2.
    AGame::Service<Entities::Level::IWorldProgress>()->RecordResult({.StageIndex = night, .IsWin = true, .RemainingHealth = 1});
    setTime(25h);
    EXPECT_EQ(speed(), "x1") << "After midnight, members only get a new daily reward, even if the victory has unlocked a faster speed";
    join(VipType::Premium);
    EXPECT_EQ(speed(), "x1") << "Both memberships have the same speeds";
    setTime(30h);
    EXPECT_EQ(speed(), "x1");
    // The earlier memberships have run out, so this one is new and may set the speed again.
    join(VipType::Basic);
    EXPECT_EQ(speed(), "x2.5");
}

// The hint for the speed must not cover the buttons in the corner.
TEST_F(TheGame, PausesWithOneTapWhileTheSpeedHintIsVisible) {
    using namespace Entities::Level;
    UnlockMenu();
    auto* world = AGame::Service<IWorldProgress>();
    world->RecordResult({.StageIndex = 1, .IsWin = true, .RemainingHealth = 1, .ElapsedTime = 100});
    AGame::Service<LevelManager>()->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(1, StageDiffMode::Normal), 1));
    Play(3);
    Tap(Level(), "Go");
    Tap(*Find(Level(), "Speed"), "Button");
    auto* hint = Assets::Load<Orvo::InfoBubbles::InfoBubbleDefinition>("data/help/speedHint");
    // Several bubbles may exist at once, so each is compared with the hint for the speed.
    auto isHintVisible = [&] {
        bool isVisible = false;
        AGame::Service<WindowManager>()->TopUI()->GetObject().ForEachInChildren<Orvo::InfoBubbles::ABaseInfoBubbleController>(
            false, [&](auto& bubble) { isVisible |= bubble.IsVisible() && bubble.CurrentBaseDefinition() == hint; });
        return isVisible;
    };
    // Sends the event of a new wave by hand, so the test needn't fight until the hint is due.
    CurrentLevel::Run()->WaveStarted().Dispatch(1);
    Play(1);
    EXPECT_TRUE(isHintVisible());
    Tap(*Find(Level(), "Speed"), "Button");
    EXPECT_EQ(Time::Scale(), 1.5);
    EXPECT_FALSE(isHintVisible());
    // The hint appears a second time. "Pause" must then open its window with the first tap,
    // without one being used up to close the hint.
    CurrentLevel::Run()->WaveStarted().Dispatch(1);
    Tap(Level(), "Pause");
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(TopWindow()->Name(), "Pause(Clone)");
}

// From night 26 on, this stage replaces its warchief by a great splitter.
TEST_F(TheGame, NamesTheEnemyThatLeadsAWave) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    // Both nights use the definition of stage 13. Night 58 is beyond 26, so the other leader is
    // expected. The context takes the index, hence night - 1.
    for (auto [night, name] : {std::pair(13, "warchief"), std::pair(58, "great splitter")}) {
        levels->StartLevel(std::make_shared<StageLevelContext>(Assets::Load<AStageDefinition>("data/world/stages/13"), night - 1));
        Play(2);
        auto run = CurrentLevel::Run()->shared_from_this();
        // Lets the test cancel the wave that it spawns itself. This is done before the level
        // closes, so that the wave doesn't go on.
        std::stop_source battle;
        CurrentLevel::Get<EnemySpawnerController>()->SpawnWave(run, *run->LevelContext().LevelFlowDefinition()->GetWavePreset(6), battle.get_token());
        Play(0.5);
        EXPECT_NE(Find(*Find(Level(), "EliteWarning(Clone)"), "Text")->GetComponent<Text>()->GetText().find(name), std::string::npos) << night;
        EXPECT_TRUE(Find(*Find(Level(), "New"), "Weak")->IsActive()) << night;
        battle.request_stop();
        levels->CloseLevel();
        Play(2);
    }
}

TEST_F(TheGame, PausesABattleWhileThePlayerIsAway) {
    using namespace Entities::Level;
    UnlockMenu();
    BeginNight();
    // The phone may report the pause twice. The second report must not end it.
    for (int i = 0; i < 2; ++i) Application::Pause(true);
    Play(0.1);
    EXPECT_EQ(Time::Scale(), 0);
    // Automatic play lifts the pause, and switching it off brings the pause back, because the
    // player is still away.
    AGame::Service<AutoPlayManager>()->SetAutoPlayActive(true);
    Play(0.1);
    EXPECT_GT(Time::Scale(), 0) << "An automatic battle continues";
    AGame::Service<AutoPlayManager>()->SetAutoPlayActive(false);
    Play(0.1);
    EXPECT_EQ(Time::Scale(), 0);
    AGame::Service<LevelManager>()->CloseLevel();
    Play(5);
    // The game was never told that the player has returned. The pause belongs to the battle and
    // must not stop Home.
    EXPECT_EQ(Time::Scale(), 1) << "The pause must end with the battle";
}

TEST_F(TheGame, ShowsTheRoundNumberInADraftOfSeveralRounds) {
    BeginNight();
    // Opens the window with sample data instead of a real draft, as only the counter is of
    // interest.
    Orvo::Debugging::WindowSamples::Open("data/windows/skillChoiceMulti");
    for (const char* round : {"1/3", "2/3"}) {
        Play(2);
        EXPECT_EQ(Find(*TopWindow(), "Panel")->FindChild("Count")->GetComponent<Text>()->GetText(), round);
        Tap(*TopWindow(), "Card(Clone)");
    }
}

TEST_F(TheGame, ClosesWindowsOfHomeWhenANightBegins) {
    UnlockMenu();
    Tap(Home(), "Play");
    // The window opens after the night was requested but before its scene is there.
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/letters")->OpenWindow();
    Play(3);
    Tap(Level(), "Go");
    Play(1);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, RefundsEnergyIfANightIsClosedWhileItLoads) {
    auto* levels = AGame::Service<Entities::Level::LevelManager>();
    int energy = Pocket("energy").Value();
    // No time passes after the tap, so the night is closed at the earliest moment of its loading.
    // The energy must return, and a new night must be possible.
    Tap(Home(), "Play", 0);
    levels->CloseLevel();
    Play(5);
    EXPECT_TRUE(levels->CanStartLevel());
    EXPECT_EQ(Pocket("energy").Value(), energy);
}

// On a weak phone, loading takes longer than the delay of the automatic start.
TEST_F(TheGame, StartsANightAutomaticallyOnlyAfterItHasLoaded) {
    using namespace Entities::Level;
    UnlockMenu();
    AGame::Service<AutoPlayManager>()->SetAutoPlayActive(true);
    std::string loadedIn;
    // Remembers the state at the moment when loading has finished. Had the night begun too early,
    // this would already be Battle.
    CurrentLevel::Loaded().AddOnce([&] { loadedIn = EnumText(CurrentLevel::States()->CurrentStateType()); });
    Tap(Home(), "Play", 0);
    // From here on each frame takes a third of a second, like on a slow phone.
    frame = 0.33;
    Play(15);
    ASSERT_EQ(loadedIn, "Initial");
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Battle);
}

TEST_F(TheGame, FollowsTheSwitchOfAutomaticPlayBeforeABattle) {
    using namespace Entities::Level;
    UnlockMenu();
    auto& autoPlay = *AGame::Service<AutoPlayManager>();
    Tap(Home(), "Play", 4);
    ASSERT_NE(CurrentLevel::States(), nullptr);
    // Switched on for one second only, which is shorter than the delay of the start. The start
    // must be cancelled, so the night still waits 5 seconds later.
    autoPlay.SetAutoPlayActive(true);
    Play(1);
    autoPlay.SetAutoPlayActive(false);
    Play(5);
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Initial);
    autoPlay.SetAutoPlayActive(true);
    Play(5);
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Battle);
}

TEST_F(TheGame, ClosesAWindowThatOpensWhenTheNightEnds) {
    BeginNight();
    AnswerDrafts();
    // The window opens in the middle of the change of state, after the night has been given up but
    // before the result is shown.
    Entities::Level::CurrentLevel::States()->OnBeforeCurrentStateChangedSignal().AddOnce(
        [](Entities::Level::ALevelState*) { Assets::Load<Orvo::View::WindowDefinition>("data/windows/letters")->OpenWindow(); });
    Entities::Level::CurrentLevel::Run()->Surrender();
    Play(5);
    // Only the result may be left. The other window would otherwise lie over it or come back after
    // it.
    ASSERT_EQ(AGame::Service<WindowManager>()->OpenedWindows().size(), 1);
    EXPECT_EQ(TopWindow()->Name(), "AfterLevel(Clone)");
}

TEST_F(TheGame, SellsRerollsAfterTheFreeOnesAreUsed) {
    using namespace Entities::Level;
    auto pocket = [](const std::string& currency) {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency);
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition);
    };
    UnlockMenu();
    pocket("gems")->Add(100, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    AGame::Service<LevelManager>()->StartLevel(
        std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    Tap(Level(), "Go");
    // Adds one free reroll to the one that each draft has, so the first two taps cost nothing.
    CurrentLevel::Variables()->FreeReroll().SetBaseValue(1);
    AGame::Service<SkillManager>()->OpenSkillChoiceWindow({}, "test", false);
    Play(2);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_FALSE(Find(*TopWindow(), "More")->IsActiveInHierarchy()) << "The first time is free";
    Tap(*TopWindow(), "Again");
    Play(1);
    EXPECT_FALSE(Find(*TopWindow(), "More")->IsActiveInHierarchy()) << "The bonus adds a second free reroll";
    Tap(*TopWindow(), "Again");
    Play(1);
    auto gems = pocket("gems")->Value(), rerolls = pocket("rerolls")->Value();
    EXPECT_FALSE(Find(*TopWindow(), "Again")->IsActiveInHierarchy()) << "The player can't pay, so lenses are offered in its place";
    // The place is remembered, because the offer disappears when it is used and "Again" takes its
    // place. The second touch hits that button.
    Vector2 offer = ScreenRect(RectTransform::Of(*Find(*TopWindow(), "More"))).Center();
    for (int touch = 0; touch < 2; ++touch) {
        Input::Tap(offer);
        Play(0.5);
    }
    Play(1);
    EXPECT_TRUE(Find(*TopWindow(), "Again")->IsActiveInHierarchy());
    EXPECT_FALSE(Find(*TopWindow(), "More")->IsActiveInHierarchy());
    // One purchase costs 10 gems and gives 5 lenses. If the second touch counted as a reroll,
    // fewer than 5 would be added.
    EXPECT_EQ(pocket("gems")->Value(), gems - 10);
    EXPECT_EQ(pocket("rerolls")->Value(), rerolls + 5) << "A second touch must not replace the cards";

    CurrentLevel::Variables()->FreeReroll().SetBaseValue(2);
    auto& again = *TopWindow()->GetComponentInChildren<SkillChoiceRerollController>();
    // Sets the control up anew with a tutorial flag that isn't finished. In this case a price is
    // shown and paid even though free rerolls are left: 5 lenses become 4.
    again.Teardown();
    again.Initialize(CurrentLevel::Run(), Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/hard"),
                     SkillChoiceType::DefaultOnLevelUp);
    Tap(*TopWindow(), "Again");
    EXPECT_EQ(pocket("rerolls")->Value(), rerolls + 4) << "An unfinished tutorial shows a price, so the free reroll isn't used";
    Play(1);
    pocket("rerolls")->Add(10, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto lenses = pocket("rerolls")->Value();
    Vector2 place = ScreenRect(RectTransform::Of(*Find(*TopWindow(), "Again"))).Center();
    for (int touch = 0; touch < 2; ++touch) {
        Input::Tap(place);
        Play(0.5);
    }
    // The price rises with each paid reroll. The first cost 1 lens, and the next two cost 2 and 3,
    // so 5 are gone in total.
    EXPECT_EQ(pocket("rerolls")->Value(), lenses - 2 - 3) << "A player who taps every half second gets other cards each time";
}

TEST_F(TheGame, PaysNothingForASecondTapAfterTheLastFreeReroll) {
    using namespace Entities::Level;
    UnlockMenu();
    Pocket("rerolls").Set(50, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    BeginNight();
    RunInstance& run = *CurrentLevel::Run();
    // Six cases: the left and the right part of the button, each with a second tap after 0.1, 0.4
    // and 0.7 seconds. The look of the button changes after the first tap, so both matter.
    for (float side : {0.2f, 0.8f}) {
        for (double pause : {0.1, 0.4, 0.7}) {
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            // Both counters are reset, so each case begins with its free reroll.
            run.FreeRerollCount = run.CurrencyRerollCount = 0;
            AGame::Service<SkillManager>()->OpenSkillChoiceWindow({}, "test", false);
            Play(3);
            Ref<StageObject> window = TopWindow();
            Rect again = ScreenRect(RectTransform::Of(*Find(*window, "Again")));
            // A point at 20% or 80% of the width, halfway up the button. It is computed once, so
            // both taps hit the same place.
            Vector2 place = again.min + again.size * Vector2(side, 0.5f);
            Input::Tap(place);
            Play(pause);
            Input::Tap(place);
            Play(1);
            EXPECT_EQ(run.FreeRerollCount, 1);
            EXPECT_EQ(run.CurrencyRerollCount, 0) << "It costs a lens after " << pause << " s at " << side;
            EXPECT_EQ(TopWindow(), window) << "It starts an advert after " << pause << " s at " << side;
        }
    }
}

TEST_F(TheGame, OffersNoCardsAfterTheLastEnemy) {
    using namespace Entities::Level;
    UnlockMenu();
    BeginNight();
    RunInstance& run = *CurrentLevel::Run();
    EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    // The state of the battle is kept, so that it can be asked at the very end whether there is
    // more to fight.
    ALevelState& battle = *CurrentLevel::States()->CurrentState();
    // Three conditions together mean the end: the last wave has begun, the field is empty, and the
    // spawner has nothing left to send.
    auto isOver = [&] { return run.IsInLastWave() && run.Enemies().IsEmpty() && spawner.IsWaitingForEndOfWave(); };
    for (int i = 0; i < 3000 && !isOver(); ++i) {
        if (TopWindow()) AnswerBattle();
        EXPECT_TRUE(battle.HasMoreToFight() || run.IsInLastWave());
        // Goes through a copy, because each death changes the list of enemies.
        for (const auto& enemy : std::vector(run.Enemies().Enemies().begin(), run.Enemies().Enemies().end())) enemy->Die();
        Play(0.2);
    }
    ASSERT_TRUE(isOver());
    EXPECT_FALSE(battle.HasMoreToFight());
}

TEST_F(TheGame, EnemiesGrowWhenTheyAppear) {
    using namespace Entities::Level;
    expected.push_back("was not preloaded");
    BeginNight();
    AnswerDrafts();
    // The first group ends while it is still small. If its size were kept in the reused objects,
    // the next groups would show it.
    for (float age : {0.1f, 0.4f, 0.4f}) {  // later enemies use the same objects, even if the last ones ended while they were growing
        std::vector<EnemyController*> enemies;
        for (const char* kind : {"data/enemies/walker", "data/enemies/dragonfly", "data/enemies/brute"}) {
            enemies.push_back(CurrentLevel::Get<EnemySpawnerController>()->SpawnEnemy(*CurrentLevel::Run(), *Assets::Load<EnemyDefinition>(kind),
                                                                                      Vector3(0, 0, 12)));
            // Checked before any time passes, so an enemy must not be seen at full size for even
            // one frame.
            EXPECT_EQ(enemies.back()->VisualParent()->LocalScale(), Vector3(0)) << kind;
        }
        Play(age);
        for (EnemyController* enemy : enemies) {
            // Both sides are either true or false: after 0.1 seconds no enemy may be nearly full
            // size, after 0.4 seconds each must be.
            EXPECT_EQ(enemy->VisualParent()->LocalScale().y > 0.9f, age > 0.3f) << enemy->Name();
            enemy->Terminate();
        }
        Play(0.5);
    }
}

TEST_F(TheGame, GiantsAppearAboveTheGround) {
    using namespace Entities::Level;
    expected.push_back("was not preloaded");
    BeginNight();
    AnswerDrafts();
    EnemyController* giant = CurrentLevel::Get<EnemySpawnerController>()->SpawnEnemy(
        *CurrentLevel::Run(), *Assets::Load<EnemyDefinition>("data/enemies/broodMother"), Vector3(0, 0, 12));
    // A single frame is enough to place the giant, but not for it to come down.
    Play(frame);
    EXPECT_GT(giant->VisualParent()->LocalPosition().y, 8);
}

TEST_F(TheGame, EnemiesOfANestAppearBesideIt) {
    using namespace Entities::Level;
    UnlockMenu();
    AGame::Service<LevelManager>()->StartLevel(
        std::make_shared<StageLevelContext>(Assets::Load<AStageDefinition>("data/world/stages/12"), 11, StageDiffMode::Normal));
    Play(3);
    Tap(Level(), "Go");
    RunInstance& run = *CurrentLevel::Run();
    EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    EnemyController* nest = spawner.SpawnEnemy(run, *Assets::Load<EnemyDefinition>("data/enemies/nest"), Vector3(1, 0, 4));
    // The nest must survive the towers until it has called its first enemy.
    nest->MaxHealth().SetBaseValue(1e6f);
    nest->OverrideHealth(1e6f);
    std::optional<float> distance;
    int count = 0;
    // Reacts to the first midge while the nest is calling its group. The stun comes inside the
    // signal, so the rest of the group is still missing.
    spawner.EnemySpawnedSignal().AddListener([&](EnemyController& enemy, EnemyClassDefinition*) {
        if (&enemy.Definition() != Assets::Load<EnemyDefinition>("data/enemies/midge")) return;
        distance = glm::distance(enemy.Position(), nest->Position());
        nest->ToggleStun(true);
        ++count;
    });
    // Answers drafts on the way and waits up to 12 seconds for the first midge.
    for (int i = 0; i < 60 && !distance; ++i) {
        AnswerDrafts();
        Play(0.2);
    }
    ASSERT_TRUE(distance);
    EXPECT_LT(*distance, 2);
    Play(1);
    EXPECT_EQ(count, 1) << "A stunned nest must not spawn the rest of the group";
}

TEST_F(TheGame, CountsTheDamageOfEachWaveSeparately) {
    using namespace Entities::Level;
    UnlockMenu();
    BeginNight();
    auto& analytics = *AGame::Service<LevelAnalyticsController>();
    auto& tower = *Assets::Load<ATowerDefinition>("data/towers/cannon");
    // Adds a known amount in the first wave. It must stay in the sum of the night, but not in the
    // numbers of the next wave.
    analytics.TrackTowerDamage(tower, 1000);
    // Spawns a real walker and reads its health, since the strength of the wave is applied when an
    // enemy appears.
    auto healthOfAWalker = [] {
        auto& walker = *Assets::Load<EnemyDefinition>("data/enemies/walker");
        return CurrentLevel::Get<EnemySpawnerController>()->SpawnEnemy(*CurrentLevel::Run(), walker, {0, 0, 12})->MaxHealth().CurrentValue();
    };
    float healthBefore = healthOfAWalker();
    for (int i = 0; i < 200 && CurrentLevel::Run()->WaveIndex() == 0; ++i) {
        AnswerDrafts();
        Play(1);
    }
    Play(0.1);
    EXPECT_GT(healthOfAWalker(), healthBefore) << "Enemies get stronger with each wave";
    EXPECT_LT(analytics.CurrentWaveStats()->GetTowerDamageDealt(tower), 1000);
    EXPECT_GE(analytics.LevelAggregativeStats()->GetTowerDamageDealt(tower), 1000);
}

TEST_F(TheGame, RevealsATowerWhenRubbleIsClearedForScrap) {
    using namespace Entities::Level;
    UnlockMenu();
    auto* levels = AGame::Service<LevelManager>();
    levels->StartLevel(std::make_shared<StageLevelContext>(Assets::Load<AStageDefinition>("data/world/stages/08"), 7, StageDiffMode::Normal));
    Play(3);
    Tap(Level(), "Go");
    GridController& grid = *CurrentLevel::Get<GridController>();
    CellController& rubble = *grid.CellControllers()[3];
    // Finds the cell on the screen through the camera and taps it there, as the rubble is part of
    // the field and not a button.
    auto tap = [&] {
        Vector3 position = AGame::Service<Entities::Utils::CameraService>()->Camera()->WorldToScreen(rubble.SnapPosition());
        Input::Tap({position.x, position.y});
        Play(0.5);
    };
    auto* wallet = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* scrap = Orvo::Currencies::CurrencyGlobalData::Instance()->RunCoins.Get();
    EXPECT_EQ(grid.GetFreeCellCount(), 2);
    // 30 is less than the price and 55 is enough. As fewer than 15 may remain, the price lies
    // above 40.
    wallet->SetCurrency({scrap, 30.0});
    tap();
    EXPECT_FALSE(rubble.IsUnlocked()) << "30 scrap aren't enough";
    auto* storm = Assets::Load<ATowerDefinition>("data/towers/storm");
    // The player holds a card for a tower that isn't on the field. The rubble should reveal just
    // this tower.
    AGame::The<SkillManager>().AddSkill(Assets::Load<ASkillDefinition>("data/skills/heavyShots")->TryGenerateSkillInstance(storm), false);
    wallet->SetCurrency({scrap, 55.0});
    tap();
    ASSERT_TRUE(rubble.IsUnlocked());
    EXPECT_LT(wallet->GetCurrencyPocket(scrap)->Value(), 15);
    ASSERT_TRUE(rubble.IsOccupied());
    std::shared_ptr<TowerInstance> found = rubble.OccupiedTower()->Instance();
    EXPECT_EQ(found->Definition(), storm) << "A tower with cards is found first";
    // The tower must be in the record as soon as it is found, and not only after the next wave.
    std::shared_ptr<UnfinishedLevel> saved = levels->Night().Unfinished();
    ASSERT_NE(saved, nullptr);
    EXPECT_TRUE(std::ranges::any_of(saved->Run->GridTowers(), [&](const auto& tower) { return tower->Definition() == storm; }))
        << "The tower must be saved, so that a restart doesn't find another one";

    // Two towers of the same kind merge into one.
    TowerController* twin = CurrentLevel::Get<TowersManager>()->TrySpawnTower(*found->Definition());
    ASSERT_NE(twin, nullptr);
    EXPECT_TRUE(grid.GetObject().GetComponentInChildren<TowerMerger>()->TryMerge(*twin));
    // The twin occupies a cell until the animation of the merge is over, so the number of free
    // cells goes from 2 to 1 and back to 2.
    EXPECT_EQ(grid.GetFreeCellCount(), 1);
    Play(3);
    EXPECT_EQ(grid.GetFreeCellCount(), 2);
    EXPECT_EQ(found->Tier(), 2);
    // The older tower keeps its place and its instance and rises to tier 2. The twin is the one
    // that disappears.
    EXPECT_EQ(rubble.OccupiedTower()->Instance(), found);

    TowersManager& towers = *CurrentLevel::Get<TowersManager>();
    // Two other towers are placed, so that the next find has to choose between kinds that are on
    // the field and kinds that aren't.
    for (const char* id : {"data/towers/lance", "data/towers/frost"}) towers.TrySpawnTower(*Assets::Load<ATowerDefinition>(id));
    CurrentLevel::Variables()->BuildArea().SetBaseValue(2);
    Play(3);
    EXPECT_TRUE(grid.CellControllers()[4]->IsUnlocked()) << "The larger build area unlocks the cell without payment";
    EXPECT_TRUE(grid.CellControllers()[4]->IsOccupied()) << "A tower that isn't on the field is found before one that merges";
}

TEST_F(TheGame, OffersCardsForScrapOnlyWhileThereIsRubble) {
    using namespace Entities::Level;
    UnlockMenu();
    AGame::Service<LevelManager>()->StartLevel(
        std::make_shared<StageLevelContext>(Assets::Load<AStageDefinition>("data/world/stages/08"), 7, StageDiffMode::Normal));
    Play(3);
    Tap(Level(), "Go");
    auto* sieve = Assets::Load<ATowerDefinition>("data/towers/sieve");
    ASSERT_TRUE(CurrentLevel::Get<TowersManager>()->TrySpawnTower(*sieve));
    auto cardsForScrap = [&] {
        auto& skills = AGame::The<SkillManager>();
        std::set<std::string> found;
        // Cards are drawn by chance, so 200 bundles of 3 are collected. A card that is possible at
        // all is then practically sure to be among them.
        for (int i = 0; i < 200; ++i) {
            for (const auto& card : skills.GenerateChoiceBundle(3, skills.GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp))) {
                const std::string& id = card->Definition()->UniqueID();
                if (card->Tower() == sieve || id == "finerMesh") found.insert(id);
            }
        }
        return found;
    };
    // With a build area of 1 there is still rubble, and the cards of the sieve are offered. With 2
    // there is none, so neither they nor "finerMesh" may appear.
    for (int cleared : {1, 2}) {
        CurrentLevel::Variables()->BuildArea().SetBaseValue(cleared);
        Play(0.5);
        EXPECT_EQ(cardsForScrap(), cleared < 2 ? std::set<std::string>({"annex", "finerMesh", "quickHands"}) : std::set<std::string>());
    }
}

TEST_F(TheGame, AbilitiesDamageEnemiesAndEndAutomatically) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    auto* world = AGame::Service<IWorldProgress>();
    levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    StageObject& level = Level();
    Tap(level, "Go");
    LevelScene& scene = *CurrentLevel::Scene();
    // The hero can't die and the towers don't shoot, so any damage to the enemies comes from the
    // ability under test.
    scene.Get<PlayerController>()->IsImmortal = true;
    for (const auto& tower : scene.Get<GridController>()->CurrentTowers()) tower->DisableBehaviour();
    Play(16);
    // Prevents drafts, because they would stop the battle. The player gets experience even for enemies that explode at the wall.
    auto quiet = AGame::Service<SkillManager>()->BlockSkillChoice();
    constexpr float Tough = 1e6f;
    // A reference to the live list, so each use below sees the enemies that are present at that
    // time.
    auto& enemies = CurrentLevel::Run()->Enemies().Enemies();
    EXPECT_TRUE(Find(level, "Ability(Clone)")->IsActive()) << "Each hero has an ability";
    scene.Get<ActiveAbilityManager>()->RemoveAll();
    for (const char* id : {"frostWave", "dragonsBreath", "starfall", "firstLight", "whirlwind"}) {
        auto* definition = Assets::Load<AActiveAbilityDefinition>(std::string("data/abilities/") + id);
        AActiveAbilityController& ability = *scene.Get<ActiveAbilityManager>()->AddAbility(definition);
        // Lets 100 seconds pass for the ability alone, so that it is ready to use.
        ability.Tick(100);
        for (EnemyController* enemy : enemies) enemy->OverrideHealth(Tough);
        Play(0.1);
        Tap(level, "Ability(Clone)");
        EXPECT_EQ(ability.UseCount(), 1) << id;
        Play(3);
        // At least one enemy must have lost health, but less than half of this very large amount.
        // The ability must do damage without simply killing.
        EXPECT_TRUE(std::ranges::any_of(enemies, [](EnemyController* enemy) {
            return enemy->CurrentHealth() < Tough && enemy->CurrentHealth() > Tough / 2;
        })) << id;
        EXPECT_FALSE(ability.IsActive()) << id;
        EXPECT_GT(ability.RemainingCooldown(), 0) << id;
        // The button is found by its name, so the old ability must be gone before the next one is
        // added.
        scene.Get<ActiveAbilityManager>()->RemoveAll();
        Play(0.1);
    }
}

TEST_F(TheGame, AutomaticFireWaitsUntilItReachesEnemies) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    levels->StartLevel(std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    Tap(Level(), "Go");
    LevelScene& scene = *CurrentLevel::Scene();
    for (const auto& tower : scene.Get<GridController>()->CurrentTowers()) tower->DisableBehaviour();
    auto quiet = AGame::Service<SkillManager>()->BlockSkillChoice();
    auto* breath = Assets::Load<AActiveAbilityDefinition>("data/abilities/dragonsBreath");
    // Set on the definition before the ability is added from it, so the controller starts with
    // automatic use.
    breath->SetAutoActive(true);
    scene.Get<ActiveAbilityManager>()->RemoveAll();
    AActiveAbilityController& ability = *scene.Get<ActiveAbilityManager>()->AddAbility(breath);
    // The ability waits without enemies in reach. For up to 30 seconds the test only watches for
    // the first use, without touching anything.
    for (int i = 0; i < 300 && ability.UseCount() == 0; ++i) Play(0.1);
    ASSERT_EQ(ability.UseCount(), 1);
    constexpr float Tough = 1e6f;
    auto& enemies = CurrentLevel::Run()->Enemies().Enemies();
    for (EnemyController* enemy : enemies) enemy->OverrideHealth(Tough);
    Play(3);
    EXPECT_TRUE(std::ranges::any_of(enemies, [](auto* enemy) { return enemy->CurrentHealth() < Tough && enemy->CurrentHealth() > Tough / 2; }));

    accepted = LogLevel::Warning;  // slingers aren't preloaded for this stage
    auto* slinger = Assets::Load<EnemyDefinition>("data/enemies/slinger");
    EnemyController* distant = scene.Get<EnemySpawnerController>()->SpawnEnemy(*CurrentLevel::Run(), *slinger, Vector3(0, 0, 15));
    distant->OverrideHealth(Tough);
    CurrentLevel::Run()->Player()->OverrideHealth(Tough);
    // Kills everybody but the slinger, so that only an enemy far away is left as a target. If the
    // ability waited for it to come closer, the second use wouldn't happen.
    for (int i = 0; i < 400 && ability.UseCount() == 1; ++i) {
        for (EnemyController* enemy : std::vector(enemies.begin(), enemies.end())) {
            if (enemy != distant) enemy->Die();
        }
        Play(0.1);
    }
    Play(3);
    EXPECT_LT(distant->CurrentHealth(), Tough) << "Ranged enemies don't come closer";
}

TEST_F(TheGame, FlameTowerAttacksOnlyNearbyEnemies) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    levels->StartLevel(std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(4, StageDiffMode::Normal)));
    Play(3);
    Tap(Level(), "Go");
    LevelScene& scene = *CurrentLevel::Scene();
    for (const auto& tower : scene.Get<GridController>()->CurrentTowers()) tower->DisableBehaviour();
    // The other towers are switched off, so the flame tower is the only one that can hurt an
    // enemy.
    auto& tower = *scene.Get<TowersManager>()->TrySpawnTower(*Assets::Load<ATowerDefinition>("data/towers/flame"));
    auto& enemies = CurrentLevel::Run()->Enemies().Enemies();
    auto isHurt = [](EnemyController* enemy) { return enemy->CurrentHealth() < enemy->MaxHealth(); };
    auto isNear = [&](EnemyController* enemy) { return glm::distance(enemy->GetTransform().Position(), tower.GetTransform().Position()) < 5; };
    StageObject* fire = Find(tower.GetObject(), "Fire");
    for (int i = 0; i < 300 && std::ranges::none_of(enemies, isHurt); ++i) {
        Play(0.1);
        // While the flame is visible at least one enemy must be within 5 units of the tower. This
        // is checked in each step, not only when the first enemy is hurt.
        if (fire->IsActive()) EXPECT_TRUE(std::ranges::any_of(enemies, isNear)) << "The tower attacks although no enemy is near";
    }
    EXPECT_TRUE(std::ranges::any_of(enemies, isHurt));
    // With the last tower off, further damage can only come from enemies that are already burning.
    tower.DisableBehaviour();
    auto damage = [] { return AGame::Service<LevelAnalyticsController>()->LevelAggregativeStats()->TotalDamageDealt(); };
    float damageBefore = damage();
    Play(1);
    EXPECT_GT(damage(), damageBefore) << "The enemy still burns";
}

TEST_F(TheGame, StartsTheNextFloorOfAChallengeInTheBattle) {
    using namespace Entities::Level;
    UnlockMenu(40);
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* seasons = AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    // Can be null if no challenge is running, so it is checked before the run is started.
    auto* challenge = seasons->TryGetActiveModule<Entities::Seasonality::CheckpointChallengeModule>();
    ASSERT_TRUE(challenge && challenge->TryStartRun());
    Play(4);
    Tap(Level(), "Go", 2);
    AnswerDrafts();
    // A value far from full health, to show that the next floor takes it over and doesn't heal the
    // hero.
    CurrentLevel::Run()->Player()->OverrideHealth(30);
    CurrentLevel::Run()->ForceWin();
    auto* overlay = AGame::Service<Orvo::View::LoadingOverlay>();
    // Waits first until the loading screen covers the field and then until it is gone. At both
    // moments the towers must stand there, because the player sees the field just before and just
    // after.
    for (bool isLoading : {true, false}) {
        for (int i = 0; i < 100 && overlay->CurrentState() != isLoading; ++i) Play(frame);
        EXPECT_FALSE(CurrentLevel::Get<GridController>()->CurrentTowers().empty()) << "The player still sees the field, or sees it again";
    }
    // The player sees the level from now on.
    EXPECT_EQ(CurrentLevel::Run()->LevelContext().Floor(), 1);
    EXPECT_EQ(CurrentLevel::States()->CurrentStateType(), LevelStateType::Battle) << "The button that starts the first floor isn't shown again";
    EXPECT_EQ(CurrentLevel::Run()->Player()->CurrentHealth(), 30);
    Play(2);
    // The new floor opens a draft by itself, without a tap on "Go".
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_NE(Find(*TopWindow(), "Card(Clone)"), nullptr);
}

}  // namespace
