/*
 * Drives the real game through its home screen, windows and levels to check what seasons, battle
 * passes, leaderboards, the dice board and challenges do as time passes and the game restarts. A
 * test sets the wall clock to a date, starts the game through the TheGame fixture, taps named
 * buttons, and lets time pass with Play before it reads pockets, modules, letters or windows.
 * Moving the clock only takes effect while the game runs, so a Play or a new Start follows each
 * jump before results are read. Modules are looked up again after a restart, because the earlier
 * pointers belong to the game that has ended.
 */
#include <regex>

#include "app/tests/ContentCopy.h"
#include "app/tests/TheGame.h"
#include "engine/content/Files.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/challenges/TrialCardModule.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/luckywheel/LuckyWheelReward.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/SeasonGenerators.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/news/NewsManager.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace {

using namespace App;

// Walks through the end of one season, the break after it and the start of the next. Season
// currency that is left over must turn into coins at both changes, including currency that arrives
// during the break.
TEST_F(TheGame, ConvertsSeasonCurrencyToCoinsWhenTheSeasonEnds) {
    using namespace std::chrono;
    auto now = std::make_shared<Time::WallTime>(sys_days(January / 30 / 2025));
    // The lambda shares ownership of the time point, so later additions to *now move the game's
    // clock, and the clock stays valid even after this test has returned.
    Time::SetWallClock([now] { return *now; });
    // The running game has to end before its folder is deleted. The next Start then finds no save
    // there and begins with a new player.
    application.reset();
    std::filesystem::remove_all(device);
    Start();
    TakeGift();
    int coins = Pocket("coins").Value();
    EXPECT_EQ(Pocket("fireflies").Value(), 10);
    UnlockMenu(35);
    Tap(*Find(Home(), "Season"), "Button");
    // Keeps hold of the season window itself, because TopWindow returns the coin window once that
    // opens above it. The time lambda goes on reading the label of this one.
    StageObject& window = *TopWindow();
    auto time = [&] { return Find(*Find(window, "Time"), "Left")->GetComponent<Text>()->GetText(); };
    EXPECT_EQ(time(), "1d");

    *now += days(1);
    Play(2);
    ASSERT_NE(TopWindow(), &window) << "A window shows the coins for the remaining season currency";
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_EQ(Pocket("fireflies").Value(), 0);
    // The expected coins are the reward for one unit times the number of units, so 10 fireflies
    // give 10 * forOne, and the 4 added later bring the total to 14 * forOne.
    int forOne = Orvo::Rewards::PayScale::RewardFor(0.05).Value();
    EXPECT_EQ(Pocket("coins").Value(), coins + 10 * forOne);
    // The season ended on January 31, and the window now counts down the break. Three days later,
    // on February 3, it shows the 25 days of the new season.
    EXPECT_EQ(time(), "3d");

    Pocket("fireflies").Add(4, Orvo::Saving::DirtyFlag::OnEndOfFrame);  // simulates the reward of a quest of the old season
    *now += days(3);
    Play(2);
    Tap(*TopWindow(), "Take");
    Play(1);
    // The 4 late fireflies were converted and the new season brought its own 10. A value of 14
    // would mean that the old ones had been carried over.
    EXPECT_EQ(Pocket("fireflies").Value(), 10);
    EXPECT_EQ(Pocket("coins").Value(), coins + 14 * forOne);
    EXPECT_EQ(time(), "25d");
}

// Two seasons follow each other without a break. A window that sells something of the first season must not stay open in the second one.
TEST_F(TheGame, ClosesSeasonOffersWhenTheSeasonEnds) {
    // Set before BeginInASeason, so that the altered seasons are in place for the game in which
    // the test plays.
    changeContent = [] {
        // A start on January 6 and a length of 25 days put the first change on January 31 and the
        // second on February 25. The clock in the loop below uses exactly these dates.
        JsonSerializer().Populate(
            R"({"presets": [{"$type": "PeriodicSeasonPreset", "id": "withoutBreaks", "Start": {"_dateTime": "2025-01-06T00:00:00Z"},
                                                   "Duration": {"TimeSpan": "25.00:00:00"}}]})",
            *Assets::Load<Orvo::Seasonality::SeasonDefinition>("data/seasons/fireflyNights"));
        JsonSerializer().Populate(R"({"records": []})", *Assets::Load<Orvo::Seasonality::ASeasonGenerator>("data/seasons/months"));
    };
    BeginInASeason();
    Tap(*Find(Home(), "Season"), "Button");
    Found window = TopWindow();
    for (std::string offer : {"Get", "Skip"}) {
        Tap(*window, offer);
        ASSERT_NE(TopWindow(), window);
        // The first offer is open when the clock reaches January 31, the second when it reaches
        // February 25. The lambda copies the offer, since the clock is still read after this pass
        // of the loop.
        Time::SetWallClock([offer] { return std::chrono::sys_days(std::chrono::January / 31 / 2025) + std::chrono::days(offer == "Get" ? 0 : 25); });
        Play(2);
        Tap(*TopWindow(), "Take");
        Play(1);
        // Taking the coins closes the window that announces them. If the season window is on top
        // right after that, the offer between the two must be gone.
        EXPECT_EQ(TopWindow(), window) << offer;
    }
}

// Buys the pass, claims its rewards, buys one more tier, and then restarts to prove that all of
// this was saved. The gems are followed as 200, then 50 after the purchase, then 70 after the
// claim.
TEST_F(TheGame, GrantsTheRewardsOfAPurchasedSeasonPass) {
    BeginInASeason();
    // Asks the manager on every call, because the restart further down replaces the module.
    auto pass = [] {
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    };
    ASSERT_NE(pass(), nullptr);
    Pocket("gems").Set(200, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    int coins = Pocket("coins").Value();
    Tap(*Find(Home(), "Season"), "Button");
    Play(1);
    // Points earned before the purchase make sure that ClaimAll has something to grant as soon as
    // the pass is bought.
    pass()->AddProgressPoints(12);
    Play(0.5);
    Tap(*TopWindow(), "Get");
    Play(0.5);
    Tap(*TopWindow(), "Buy");
    EXPECT_EQ(Pocket("gems").Value(), 200) << "A high price needs a confirmation";
    Tap(*TopWindow(), "Yes");
    Play(1);
    EXPECT_EQ(Pocket("gems").Value(), 50);
    Tap(*TopWindow(), "ClaimAll");
    EXPECT_GT(Pocket("coins").Value(), coins);
    // The claimed rewards include 20 gems, which lifts the 50 left after the purchase to 70.
    EXPECT_EQ(Pocket("gems").Value(), 70);
    Play(2);
    Tap(*TopWindow(), "Take");  // in the window with the rewards
    Play(1);
    int tier = pass()->CurrentTier();
    Tap(*TopWindow(), "Skip");
    Play(0.5);
    Tap(*TopWindow(), "Buy");
    Play(1);
    // This purchase goes through without a tap on Yes, unlike that of the pass.
    EXPECT_LT(Pocket("gems").Value(), 70);

    Start();
    EXPECT_EQ(pass()->CurrentTier(), tier + 1);
    EXPECT_TRUE(pass()->IsAnyTrackPurchased());
    // ClaimAll ran before the tier was skipped, so the two open rewards belong to the tier that
    // was bought afterwards.
    EXPECT_EQ(pass()->GetNumberOfUnclaimedRewards(), 2);
}

// A content update may raise the night at which the season opens. A player who already has the
// season, and has even paid for its pass, must not lose it through that.
TEST_F(TheGame, KeepsTheSeasonIfItMovesToALaterNight) {
    BeginInASeason();
    auto pass = [] {
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    };
    Pocket("gems").Set(200, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Tap(*Find(Home(), "Season"), "Button");
    for (const char* button : {"Get", "Buy", "Yes"}) Tap(*TopWindow(), button);
    ASSERT_TRUE(pass()->IsAnyTrackPurchased());
    ContentCopy update;
    std::string opening = ContentCopy::Read("data/features/opening/season").dump();
    // The pattern depends on dump writing no spaces and on the content holding the value 15. If
    // that value is ever changed, change the pattern too: regex_replace returns the text as it was
    // when nothing matches.
    update.Write("data/features/opening/season", std::regex_replace(opening, std::regex("\"activationVal\":15"), "\"activationVal\":40"));
    // The restart must follow the write, so that the game loads the changed opening condition
    // together with the old save.
    Start();
    ASSERT_TRUE(Find(Home(), "Season")->IsActiveInHierarchy());
    Tap(*Find(Home(), "Season"), "Button");
    EXPECT_FALSE(Find(*TopWindow(), "Get")->IsActiveInHierarchy()) << "The player has bought the pass";
    application.reset();  // ends the game before its content is deleted
}

// Two passes run in the same season, and the reminder must look at both, not just at the one that
// TryGetActiveModule returns.
TEST_F(TheGame, ReminderCountsTheUnclaimedRewardsOfAllPasses) {
    BeginInASeason();
    auto* pass = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    ASSERT_NE(pass, nullptr);
    auto passes = pass->ParentSeason()->GetModulesImplementing<Orvo::Seasonality::BattlePassSeasonModule>();
    ASSERT_EQ(passes.size(), 2);
    // With everything claimed in the first pass, the total over both passes equals the count of
    // the second one, which is the number the text is searched for.
    passes[0]->TryClaimReward(Orvo::Seasonality::BattlePassClaimMode::All);
    passes[1]->AddProgressPoints(100);
    auto* reminder = Assets::Load<Orvo::Notifications::LocalNotificationPreset>("data/notifications/presets/season");
    // The space and the full stop around the number keep a part of a longer number from matching:
    // for 2 unclaimed rewards, " 2." is not found in a text with " 12.".
    EXPECT_NE(reminder->Text().find(" " + std::to_string(passes[1]->GetNumberOfUnclaimedRewards()) + "."), std::string::npos) << reminder->Text();
}

// The pass is only sold while its rewards are worth its price. Rewards that are granted immediately always count. Rewards that must still be earned
// only count while there is enough time for them.
TEST_F(TheGame, SellsAPassOnlyWhileItIsWorthItsPrice) {
    BeginInASeason();
    auto pass = [] {
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    };
    ASSERT_NE(pass(), nullptr);
    // Looks up the offer of the last track afresh on each call, so the same check works before and
    // after the restart and after points are added.
    auto isSold = [&] { return pass()->TryGetTrackOffer(pass()->Tracks().back().TrackDefinition.Get())->IsAvailable(); };
    EXPECT_TRUE(isSold());
    // Must be computed before the clock is moved, as it depends on the current time.
    auto remaining = std::chrono::duration_cast<Time::WallTime::duration>(pass()->ParentSeason()->EndDate() - Orvo::Timer::TimerUtils::UtcNow());
    // Puts the clock ten minutes before the end of the season. This relies on BeginInASeason
    // having set it to January 10: with an end at midnight on January 31, remaining is 21 days and
    // the clock shows 23:50 on January 30.
    Time::SetWallClock([remaining] { return std::chrono::sys_days(std::chrono::January / 10 / 2025) + remaining - std::chrono::minutes(10); });
    Start();
    EXPECT_FALSE(isSold());
    // Ten minutes are still all that is left, but the points make rewards available at once with
    // the purchase, so the pass is worth its price again.
    pass()->AddProgressPoints(200);
    EXPECT_TRUE(isSold());
}

// Uses the free draw of the wheel, takes a reward from the ladder that counts the draws, and
// checks that free draws go on after the end of January.
TEST_F(TheGame, SeasonWheelGrantsDrawsAndLadderRewards) {
    BeginInASeason();
    auto* wheel = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<Entities::Seasonality::LuckyDrawModule>();
    ASSERT_TRUE(wheel && wheel->IsFreeDrawAvailable());
    Tap(*Find(Home(), "Season"), "Button");
    Tap(*Find(*TopWindow(), "Tabs"), "Wheel");
    Tap(*Find(*Find(*TopWindow(), "Pages"), "Wheel"), "Single");
    Play(6);
    EXPECT_EQ(wheel->DrawCount(), 1);
    // Stops as soon as the window with the ladder is on top again. The limit of five keeps a
    // window that never closes from hanging the test.
    for (int i = 0; i < 5 && !Find(*TopWindow(), "Ladder"); ++i) ClaimOpenRewards();  // the reward may contain more rewards
    EXPECT_FALSE(wheel->IsFreeDrawAvailable());

    // Sets the count directly to a step of the ladder instead of spinning, so no random draw
    // rewards can disturb the energy measured below.
    wheel->SetDrawCount(3);
    Play(0.5);
    int energy = Pocket("energy").Value();
    Tap(*Find(*TopWindow(), "Ladder"), "Take");
    EXPECT_EQ(Pocket("energy").Value(), energy + 15);

    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::February / 1 / 2025); });
    Start();
    // Asks for the active module this time, so the wheel must still be running on February 1 and
    // not merely exist.
    wheel = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Entities::Seasonality::LuckyDrawModule>();
    EXPECT_TRUE(wheel->IsFreeDrawAvailable()) << "Free draws continue until the wheel closes";
}

// A won amount is booked in the pocket as soon as the reward is claimed, while the displayed
// amount stays behind until the player has seen the spin. Both must agree at the end.
TEST_F(TheGame, WheelOfCoinsShowsItsCoinsAfterTheSpin) {
    BeginInASeason();
    using namespace Entities::LuckyWheel;
    AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(
        std::make_shared<LuckyWheelReward>(Assets::Load<ALuckyWheelTypeDefinition>("data/luckyWheel/coins")));
    Play(1);
    ASSERT_EQ(TopWindow()->Name(), "LuckyWheel(Clone)");
    // The value is ahead of the display here, which shows that the wheel has paid before it was
    // spun. Closing the game now would not change the result.
    EXPECT_GT(Pocket("coins").Value(), Pocket("coins").DisplayValue());
    Tap(*TopWindow(), "Spin");
    Tap(*TopWindow(), "Skip");
    Play(1);
    Tap(*Find(*TopWindow(), "Won"), "Take");
    Play(2);
    EXPECT_EQ(Pocket("coins").Value(), Pocket("coins").DisplayValue());
}

// Follows one score from the running board to the finished one: 3600 points end on rank 6, which
// pays 15 gems exactly once.
TEST_F(TheGame, PaysForTheRankAtTheEndOfASeason) {
    BeginInASeason();
    auto* ranks = &Assets::Load<Entities::Leaderboards::LeaderboardDefinition>("data/leaderboards/season")->Board();
    ranks->AddScore(3600);
    Tap(*Find(Home(), "Season"), "Button");
    Tap(*Find(*TopWindow(), "Tabs"), "Ranks", frame);
    auto& list = *Find(*Find(*Find(*TopWindow(), "Pages"), "Ranks"), "Content");
    // Inactive children are left out, because only active rows are visible to the player.
    EXPECT_EQ(std::ranges::count_if(list.Children(), [](const auto& row) { return row->IsActive(); }), 10);

    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::February / 1 / 2025); });
    Play(3);
    EXPECT_EQ(ranks->Past().LastRankedLeaderboardRank(), 6);
    auto* gems =
        AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(Orvo::Currencies::CurrencyGlobalData::Instance()->Gems.Get());
    // Read after the season has ended and before the tap, so that the difference is the rank
    // reward alone.
    int before = gems->Value();
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_EQ(gems->Value(), before + 15);
    EXPECT_FALSE(ranks->Past().IsRewardClaimable());
}

// The list keeps the rows of an ended dice board until the next one begins, so the player's rank below it must stay, too.
TEST_F(TheGame, KeepsTheRankVisibleAfterTheDiceBoardHasEnded) {
    using namespace std::chrono;
    Time::SetWallClock([] { return sys_days(December / 22 / 2026); });
    Start();
    UnlockMenu(35);
    auto& ranks = *Assets::Load<Entities::Leaderboards::LeaderboardDefinition>("data/leaderboards/round");
    ranks.Board().AddScore(5001);
    Play(0.5);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/ranks")->OpenWindow(&ranks);
    Play(1);
    // One minute after the last day of the round, which ends with December 27. The window stays
    // open across the change, since its refresh is what is being tested.
    Time::SetWallClock([] { return sys_days(December / 28 / 2026) + minutes(1); });
    Play(3);
    EXPECT_TRUE(Find(*Find(*TopWindow(), "Now"), "Rank")->IsActive());
}

// Each leaderboard keeps the reward for the player's rank until the player returns. The dice board has ended by then, so its reward is sent by
// letter.
TEST_F(TheGame, KeepsRankRewardsUntilThePlayerReturns) {
    auto board = [](const std::string& name) {
        return &Assets::Load<Entities::Leaderboards::LeaderboardDefinition>("data/leaderboards/" + name)->Board();
    };
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    UnlockMenu(35);
    // Only the first entry needs to be written as std::pair. It fixes the element type of the
    // list, which could not be deduced from braces alone.
    for (const auto& [name, score] : {std::pair("round", 5001), {"challenge", 1}, {"stages", 8}}) board(name)->AddScore(score);
    Play(0.5);
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 12 / 2027); });
    Play(3);
    const auto& letters = AGame::Service<Orvo::News::NewsManager>()->NewsInstances();
    EXPECT_TRUE(std::ranges::any_of(letters, [](const auto& letter) { return letter->Entry().Text.Title.GetTerm() == "Ranks/LetterTitle"; }));
    for (std::string location : {"challenge", "stages"}) {
        SCOPED_TRACE(location);
        // Greetings can open one after another, so closing them once is not enough. They must be
        // gone before the window of the leaderboard can be on top.
        for (int greeting = 0; greeting < 3; ++greeting) {
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            Play(1);
        }
        if (location == "challenge") Tap(*Find(Home(), "Challenges"), "Button", 1);
        if (location == "stages")
            AGame::Service<WindowManager>()->OpenWindowOnRoot(Assets::Load<Orvo::View::WindowDefinition>("data/windows/stages"));
        Play(1);
        EXPECT_TRUE(board(location)->Past().IsRewardClaimable());
        ASSERT_EQ(TopWindow()->Name(), "Ranks end(Clone)");
        // The player's own row may only show for ranks below the first three. On rank 2 the
        // comparison is true and the row must be hidden; on rank 7 it is false and the row must be
        // active.
        EXPECT_NE(Find(*TopWindow(), "Own")->IsActive(), board(location)->Past().LastRankedLeaderboardRank() <= 3)
            << "The player must not appear twice";
        Tap(*TopWindow(), "Take", 1);
        EXPECT_FALSE(board(location)->Past().IsRewardClaimable());
    }
}

// The board stores the new position at the moment of the roll, while the token follows in an
// animation. The test checks both sides of this: where the token is seen, and which position
// survives a restart.
TEST_F(TheGame, MovesTheDiceBoardTokenAndSavesItsPosition) {
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    UnlockMenu(35);
    Play(1);
    EXPECT_EQ(Pocket("dice").Value(), 10);
    EXPECT_EQ(Assets::Load<Orvo::Saving::PersistentIntVariable>("data/quests/openingSave")->GetValue(), 1) << "The first day of the quests is saved";
    Tap(*Find(Home(), "Round"), "Button");
    Play(1);
    Tap(*TopWindow(), "Step(Clone)");  // takes the reward of the first day
    Play(3);
    EXPECT_EQ(Pocket("dice").Value(), 15);
    Tap(*TopWindow(), "Done");
    Play(1);
    auto* board = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<Entities::Seasonality::BoardEventModule>();
    // Reward windows may cover the board later, so the board window is kept instead of being
    // fetched with TopWindow.
    StageObject& window = *TopWindow();
    // Measures from the token to the tile on which the board says it stands. Dividing by the scale
    // of the tile makes the limits of 100 and 50 independent of the screen size.
    auto distance = [&] {
        StageObject& tile = *Find(window, "Tile " + std::to_string(board->CurrentBoardPosition()));
        return glm::distance(Find(window, "Token")->GetTransform().Position(), tile.GetTransform().Position()) / tile.GetTransform().LossyScale().x;
    };
    Tap(window, "Roll");
    EXPECT_GT(distance(), 100) << "The token must not move before the dice have landed";
    Tap(window, "Skip");
    // Checks right after the skip and then nine more times, 0.3 apart, to catch a token that jumps
    // to its tile and is then moved away again by a leftover animation.
    for (int i = 0; i < 10; ++i) {
        EXPECT_LT(distance(), 50) << "The token must stay on its new tile";
        Play(0.3);
    }
    for (int i = 0; i < 5 && TopWindow() != &window; ++i) ClaimOpenRewards();  // the reward may contain more rewards
    constexpr int before = 5;  // no roll from this tile ends on the shortcut, so the token can't return to this tile
    board->ForceSetBoardPosition(before);
    Tap(window, "Roll");
    for (int i = 0; i < 20; ++i) {
        Vector3 position = Find(window, "Token")->GetTransform().Position();
        // Corner 0 is the lower left one, so the token must stay above the lower edge of the panel
        // on its whole way.
        EXPECT_TRUE(RectTransform::Of(*Find(window, "Panel")).WorldCorners()[0].y < position.y) << "The token left the board";
        Play(0.1);
    }
    int position = board->CurrentBoardPosition();
    EXPECT_NE(position, before);
    // The logged steps must match the way on the board: a move from tile 5 to tile 9 needs
    // "steps":4 in the file. The comma in the pattern keeps 4 from matching 40.
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()),
                testing::HasSubstr(fmt::format(R"("steps":{},)", position - before)));
    Start();  // the game is killed while the token moves
    Play(3);
    board = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<Entities::Seasonality::BoardEventModule>();
    EXPECT_EQ(board->SaveData()->CurrentBoardPosition(), position);
    Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/round/rolls")->Navigate();
    Play(1);
    EXPECT_TRUE(TopWindow() && TopWindow()->Name() == "Board(Clone)") << "The quest opens the dice board";
}

// Plays a whole round. Each day, one roll is seen to its end, and the game is killed after another one, a little later each time.
TEST_F(TheGame, PaysEachDiceRollOnceEvenIfTheGameIsKilled) {
    using Entities::Seasonality::BoardRollEvent;
    // Lives in the test and not in the game, so its totals survive every kill. They are the
    // reference for what the saved pocket must hold.
    struct Rolls : Tracked {
        void Receive(const BoardRollEvent& event) { ++count, steps += event.ProgressGained; }
        int count = 0, steps = 0;
    } rolls;
    auto setDay = [](int day) { Time::SetWallClock([day] { return std::chrono::sys_days(std::chrono::December / day / 2026); }); };
    // Brings the player to the open board after each start. It has to return void, since ASSERT_EQ
    // leaves it with a plain return.
    auto open = [&] {
        Start();
        UnlockMenu(35);
        // Registered anew for every started game. The count of two rolls a day further down holds
        // only if each roll reaches this receiver once.
        AGame::GlobalEventAggregator().Register<BoardRollEvent>({&rolls, &Rolls::Receive});
        auto* greetings = Assets::Load<Orvo::TaskQueue::TaskQueueDefinition>("data/taskQueues/home");
        // Suspending comes first, so that the queue cannot begin another greeting once the current
        // one is cancelled.
        greetings->PushSuspend();
        greetings->CancelExecution();
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(0.5);
        Tap(*Find(Home(), "Round"), "Button");
        Play(1);
        for (int i = 0; i < 5 && TopWindow()->Name() != "Board(Clone)"; ++i) {  // closes the windows of the daily gift
            StageObject* done = Find(*TopWindow(), "Done");
            if (done && done->IsActive()) Tap(*TopWindow(), "Done", 2);
            else ClaimOpenRewards();
        }
        ASSERT_EQ(TopWindow()->Name(), "Board(Clone)");
    };
    application.reset();
    std::filesystem::remove_all(device);
    frame = 1.0 / 20;
    for (int day = 21; day < 28; ++day) {
        SCOPED_TRACE(day);
        setDay(day);
        open();
        // On every day but the first, this is the check of the roll during which the game was
        // killed the day before: its steps must be in the pocket once, neither lost nor paid
        // again.
        EXPECT_EQ(Pocket("steps").Value(), rolls.steps);
        Tap(*TopWindow(), "Roll");
        for (int i = 0; i < 20 && TopWindow()->Name() == "Board(Clone)"; ++i) Play(0.5);
        for (int i = 0; i < 5 && TopWindow()->Name() != "Board(Clone)"; ++i) ClaimOpenRewards();  // the reward may contain more rewards
        EXPECT_EQ(Pocket("steps").Value(), rolls.steps);
        // Waits just one frame, so that the delay before the kill is set by the next line.
        Tap(*TopWindow(), "Roll", frame);
        // The delay grows from 0 on day 21 by 0.8 a day to 4.8 on day 27, so the kills hit
        // different moments of the animation.
        Play((day - 21) * 0.8);
        // Two rolls a day: 2 after day 21 and 14 after day 27. On day 21 no time has passed since
        // the tap, so the event must be sent at the start of the roll.
        EXPECT_EQ(rolls.count, 2 * (day - 20));
        KillGame();
    }
    // The clock still shows day 27. This extra start checks the last killed roll, which no further
    // pass of the loop would cover.
    open();
    EXPECT_EQ(Pocket("steps").Value(), rolls.steps);
    // Must be added up before the round ends, because the end empties these pockets.
    int remainingMoney = 0;
    for (const char* currency : {"feathers", "dice", "goldenDice"}) remainingMoney += Pocket(currency).Value();
    setDay(28);
    Play(2);
    if (TopWindow()->Name() == "Ranks end(Clone)") Tap(*TopWindow(), "Take", 1.5);
    ASSERT_EQ(TopWindow()->Name(), "Board(Clone)") << "No daily gift must open after the round";
    EXPECT_TRUE(Find(*TopWindow(), "Over")->Children().front()->IsActive()) << "The board shows that the round is over";
    EXPECT_EQ(Pocket("steps").Value(), rolls.steps);
    EXPECT_EQ(Pocket("feathers").Value(), 0);
    // Counts the letters of the round, either those about feathers or the other ones. The equality
    // binds more tightly than &&, so the prefix is required in both cases.
    auto count = [](bool isAboutFeathers) {
        return std::ranges::count_if(AGame::Service<Orvo::News::NewsManager>()->NewsInstances(), [&](const auto& letter) {
            return letter->ID().starts_with("nightRound") && letter->ID().ends_with("round.feathers") == isAboutFeathers;
        });
    };
    // Compares a count with a truth value, so it demands exactly one letter if anything was left
    // and none otherwise.
    EXPECT_EQ(count(true), remainingMoney > 0) << "Remaining feathers and dice are paid by letter";
    // The other letter depends on the distance: none for 499 steps, exactly one from 500 on.
    EXPECT_EQ(count(false), rolls.steps >= 500);
}

TEST_F(TheGame, KeepsDiceForTheNextRoundIfTheyArriveTooLate) {
    auto setTime = [](std::chrono::sys_days day) { Time::SetWallClock([day] { return day + std::chrono::hours(5); }); };
    using namespace std::chrono;
    setTime(December / 22 / 2026);
    Start();
    UnlockMenu(35);
    setTime(December / 31 / 2026);  // the dice board has ended
    Start();
    Pocket("dice").Add(6, Orvo::Saving::DirtyFlag::OnEndOfFrame);  // simulates dice from a letter
    Play(1);
    setTime(January / 12 / 2027);  // the next round begins
    Start();
    // Only the late dice are added to the 10 of the new round. A value of 26 would mean that the
    // dice of the first round had survived too, and 10 that the late ones were lost.
    EXPECT_EQ(Pocket("dice").Value(), 10 + 6);
}

// The rewards of the round's quests are worthless once it is over, so progress made on its last
// day must not come back as a letter.
TEST_F(TheGame, SendsNoDiceForQuestsOfAnEndedRound) {
    // Counted from December 27, the two cases are December 29, just after the end, and April 6,
    // 2027.
    for (int away : {2, 100}) {  // after 100 days, another round is running
        SCOPED_TRACE(away);
        application.reset();
        std::filesystem::remove_all(device);
        auto setDay = [](int day) {
            Time::SetWallClock([day] { return std::chrono::sys_days(std::chrono::December / 27 / 2026) + std::chrono::days(day); });
        };
        setDay(0);
        Start();
        // Only raises the counters and claims nothing, so whatever is earned is still open when
        // the round ends.
        for (const auto& quest : Assets::Load<Orvo::QuestSystem::AQuestCategoryDefinition>("data/quests/round")->RunningCategory().CurrentQuests())
            As<Orvo::QuestSystem::ACountingQuest>(quest.get())->Add(1000);
        Play(0.5);
        setDay(away);
        Start();
        for (const auto& letter : AGame::Service<Orvo::News::NewsManager>()->NewsInstances())
            EXPECT_FALSE(letter->ID().starts_with("quests_round")) << letter->ID();
    }
}

// Plays three attempts in a row. The first wins floor 1 and gives up on floor 2, the second goes
// on from floor 2 and wins three floors, and the third follows directly on floor 5. Health,
// skills, kept cards and the number of attempts are checked at each change.
TEST_F(TheGame, ContinuesAChallengeAtTheFloorOfTheDefeat) {
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    UnlockMenu(35);
    Play(1);
    Tap(*Find(Home(), "Challenges"), "Button");
    Play(1);
    Tap(*TopWindow(), "Entry(Clone)");
    Play(1);
    Tap(*TopWindow(), "Done");  // closes the description of the challenge
    Play(1);
    auto challenge = [] {
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Entities::Seasonality::CheckpointChallengeModule>();
    };
    auto* attempts = challenge()->TryGetModule<Entities::Seasonality::ChallengeEntryCostModule>();
    Tap(*TopWindow(), "Play");
    Tap(Home(), "Challenges");  // a second touch while the battle opens must have no effect
    Play(4);
    EXPECT_EQ(attempts->RemainingAttempts(), 2);
    auto run = [] { return Entities::Level::CurrentLevel::Run(); };
    Tap(Level(), "Go");
    Play(1);
    AnswerDrafts();
    run()->Player()->OverrideHealth(20);
    // Counted before the choice is opened, so that the card still owed from this floor is part of
    // the later difference.
    std::size_t cards = run()->CurrentSkills().size();
    AGame::Service<Entities::Level::SkillManager>()->OpenSkillChoiceWindow({}, "LevelUp", true);
    // The victory comes while the choice is still unanswered. The draft must be made up for on the
    // next floor, together with the one that floor brings itself.
    run()->ForceWin();
    frame = 0.33;  // the next floor loads as slowly as on a weak phone
    Play(6);
    frame = 1.0 / 60;
    EXPECT_EQ(run()->LevelContext().StageNumber(), 2) << "The next floor starts automatically";
    // The health set to 20 on the first floor must carry over. The limit of 40 leaves room for
    // small gains but not for a refilled hero.
    EXPECT_LT(run()->Player()->CurrentHealth(), 40);
    for (const char* field : {R"("attempt_index":1)", R"("autostarted":0)", "heroes:warden"})
        EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(field));
    for (int i = 0; i < 12 && run()->CurrentSkills().size() < cards + 2; ++i) {  // there is a pause between two drafts
        AnswerDrafts();
        Play(1);
    }
    EXPECT_EQ(run()->CurrentSkills().size(), cards + 2) << "One card for the new floor, and one that was earned on the last floor";
    for (const char* card : {"giantSlayer", "weakSpots", "thickWalls", "cruelHits"}) {  // more than the player can choose from at once
        auto* skill = Assets::Load<Entities::Level::ASkillDefinition>(std::string("data/skills/") + card);
        AGame::Service<Entities::Level::SkillManager>()->AddSkill(skill->TryGenerateSkillInstance(nullptr), false);
    }
    run()->Surrender();
    Play(4);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Next floor"), "Number")->GetComponent<Text>()->GetText(), "2");
    EndNight();
    Play(6);
    // The index counts from zero, so 1 stands for floor 2, the number shown in the window before.
    EXPECT_EQ(challenge()->CurrentStageIndex(), 1);
    ASSERT_EQ(TopWindow()->Name(), "TrialCardChoice(Clone)");
    int rerolls = 0;
    AGame::GlobalEventAggregator().Register<Entities::Level::EventSkillChoiceRerollUsed>([&](const auto&) { ++rerolls; });
    Pocket("skips").Set(1, Orvo::Saving::DirtyFlag::OnEndOfFrame);  // replaces the video ad
    Tap(*TopWindow(), "Others");
    // The button belongs to the top UI and not to a window, so TopWindow cannot be used to find
    // it.
    Tap(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Pay", 2);
    EXPECT_EQ(rerolls, 1) << "Other cards must count for quests here, too";
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(1);
    ASSERT_EQ(TopWindow()->Name(), "TrialCardChoice(Clone)") << "The back key must not throw the card away";
    Tap(*TopWindow(), "Card(Clone)");
    Play(3);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(TopWindow()->Name(), "Challenge(Clone)") << "The window with the progress opens";
    EXPECT_EQ(Find(*TopWindow(), "Count")->GetComponent<Text>()->GetText(), "1/5");
    // Refers to the module's own list, so the second card shows up here later without another
    // lookup.
    const auto& kept = challenge()->TryGetModule<Entities::Seasonality::TrialCardModule>()->StoredCards();
    ASSERT_EQ(kept.size(), 1u);
    Tap(*TopWindow(), "Play");
    Play(4);
    Tap(Level(), "Go");
    Play(1);
    // Compares definitions, because the same card can be present in the run as a different
    // instance.
    auto copies = [&] {
        return std::ranges::count_if(run()->CurrentSkills(), [&](const auto& skill) { return skill->Definition() == kept.front()->Definition(); });
    };
    EXPECT_EQ(copies(), 1) << "The kept card is active from the start";

    for (int floor = 0; floor < 3; ++floor) {
        AnswerDrafts();
        // Taken after the drafts, since the player may pick a further copy of the kept card there.
        auto before = copies();
        run()->ForceWin();
        Play(6);
        EXPECT_EQ(copies(), before) << "The kept card must not be added again on the next floor";
    }
    EndNight("Next");
    Play(4);
    ASSERT_EQ(TopWindow()->Name(), "TrialCardChoice(Clone)") << "The player keeps a card although the next attempt begins directly";
    Tap(*TopWindow(), "Card(Clone)");
    Play(6);
    // The second attempt began on floor 2 and won floors 2, 3 and 4.
    EXPECT_EQ(run()->LevelContext().StageNumber(), 5);
    EXPECT_EQ(kept.size(), 2u);
    // The first attempt left 2 and the second leaves 1. The third, which followed the victory, has
    // cost nothing.
    EXPECT_EQ(attempts->RemainingAttempts(), 1) << "The attempt after a victory is free";
}

TEST_F(TheGame, TellsThatNoAttemptsAtAChallengeAreLeft) {
    using namespace Entities::Seasonality;
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    UnlockMenu(35);
    Pocket("gems").Set(1000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto* challenge = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<CheckpointChallengeModule>();
    ASSERT_NE(challenge, nullptr);
    auto* attempts = challenge->TryGetModule<ChallengeEntryCostModule>();
    // Buys until the sale is refused and only then uses up all attempts. In the other order, the
    // bought attempts would remain and the battle would start.
    while (attempts->TryPurchaseAttempt()) {
    }
    while (attempts->TryConsumeAttempt()) {
    }
    // Shows the description once and closes it, so that it does not lie above the window whose
    // Play button is tapped.
    challenge->OpenInfoWindow();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    challenge->OpenWindow();
    Play(1);
    Tap(*TopWindow(), "Play");
    Play(1);
    EXPECT_EQ(TopWindow()->Name(), "ChallengeAttempts(Clone)");
    EXPECT_TRUE(Find(*TopWindow(), "None")->IsActiveInHierarchy()) << "The window must say that no more attempts are for sale";
}

// An attempt is taken when the level opens and returned if the player leaves before the battle. A
// level that cannot be loaded costs nothing, and the event for a begun run is sent only with the
// battle.
TEST_F(TheGame, CountsNoAttemptIfAChallengeDoesNotBegin) {
    using namespace Entities::Seasonality;
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    UnlockMenu(35);
    int begun = 0;
    Action<const ChallengeRunStartedEvent&> count = [&](const ChallengeRunStartedEvent&) { ++begun; };  // battle passes give points for this event
    AGame::GlobalEventAggregator().Register<ChallengeRunStartedEvent>(count);
    auto* challenge = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<CheckpointChallengeModule>();
    ASSERT_NE(challenge, nullptr);
    // The second root has no content, so the level cannot load from there. The proper content is
    // opened again before anything else needs it.
    for (const char* root : {"content", "nowhere"}) {
        Content::Open(root);
        EXPECT_TRUE(challenge->TryStartRun());
        Play(3);
        Content::Open("content");
        bool isThere = Scene::Find("Level");
        // With the level open, 2 of 3 attempts remain. The 3 expected in the second pass also
        // proves that the first one was given back on leaving.
        EXPECT_EQ(challenge->TryGetModule<ChallengeEntryCostModule>()->RemainingAttempts(), isThere ? 2 : 3);
        AGame::Service<Entities::Level::LevelManager>()->CloseLevel();  // leaves the level before the battle begins
        Play(3);
    }
    EXPECT_EQ(begun, 0);
    EXPECT_TRUE(challenge->TryStartRun());
    Play(4);
    Tap(Level(), "Go");
    Play(1);
    EXPECT_EQ(begun, 1);
    // The failed loading must have been reported. Taking the text out with std::exchange also
    // leaves trouble empty.
    EXPECT_NE(std::exchange(trouble, ""), "");
}

// Progress and reward must be stored at the moment of the victory, not when the player closes the
// windows that follow it.
TEST_F(TheGame, KeepsAWonChallengeIfTheGameIsClosedDuringTheVictory) {
    using namespace Entities::Seasonality;
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 5 / 2027); });  // an attempt at this challenge has one floor
    Start();
    UnlockMenu(35);
    Play(1);
    auto challenge = [] { return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<CheckpointChallengeModule>(); };
    ASSERT_NE(challenge(), nullptr);
    AGame::Service<Entities::Level::LevelManager>()->StartLevel(challenge()->GenerateLevelContext());
    Play(4);
    Tap(Level(), "Go");
    Play(1);
    AnswerDrafts();
    Entities::Level::CurrentLevel::Run()->ForceWin();
    // Long enough for the victory to register, but too short for its windows to be finished.
    Play(0.2);
    Start();
    EXPECT_EQ(challenge()->MaxReachedStageIndex(), 1);
    const auto& letters = AGame::Service<Orvo::News::NewsManager>()->NewsInstances();
    EXPECT_TRUE(std::ranges::any_of(letters, [](const auto& letter) { return letter->ID().starts_with("challenge.ogre"); }))
        << "The reward of the floor";
}

// Ends a battle against the same boss in four ways on one continuing save. Damage counts whenever
// the run ends properly, and not at all while it is still open.
TEST_F(TheGame, CountsBossDamageAfterVictoryDefeatAndSurrender) {
    using namespace Entities::Level;
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 5 / 2027); });
    // Selects the module by its ID, because asking by type alone could return a different
    // checkpoint challenge.
    auto challenge = [] {
        auto* id = Assets::Load<Orvo::Seasonality::SeasonModuleID>("data/challenges/modules/ogre");
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveUniqueModule<Entities::Seasonality::CheckpointChallengeModule>(
            id);
    };
    auto score = [&] { return challenge()->TryGetModule<Entities::Seasonality::ChallengeBossDamageScoreModule>()->TotalScore(); };
    // A boss is recognised by its class having a health bar for the screen. Enemies without a
    // class are ruled out first.
    auto isBoss = [](EnemyDefinition* enemy) { return enemy->EnemyClass() && enemy->EnemyClass()->ScreenHpBarPrefab(); };
    int before = 0;
    for (std::string end : {"he gives up", "he falls", "the ogre falls", "the plug is pulled"}) {
        Start();
        UnlockMenu(35);
        for (int greeting = 0; greeting < 4; ++greeting) {  // closes the windows that open at Home
            Play(1.5);
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
        ASSERT_NE(challenge(), nullptr);
        AGame::Service<LevelManager>()->StartLevel(challenge()->GenerateLevelContext());
        Play(4);
        Tap(Level(), "Go");
        Play(1);
        AnswerDrafts();
        RunInstance& run = *CurrentLevel::Run();
        EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
        auto enemies = spawner.GetSpawnableEnemyDefinitions(run);
        EnemyController* ogre = spawner.SpawnEnemy(run, **std::ranges::find_if(enemies, isBoss), Vector3(0, 0, 20));
        float health = ogre->MaxHealth();
        // Deals exactly 100 damage, whatever the maximum is: 5000 becomes 4900.
        ogre->OverrideHealth(health - 100);
        bool isFelled = end == "the ogre falls", isOver = end != "the plug is pulled";
        if (end == "he gives up") run.Surrender();
        if (end == "he falls") run.Player()->Die();
        // The health goes to 0 before the death, so the whole bar counts as damage instead of just
        // the 100 from above.
        if (isFelled) ogre->OverrideHealth(0), ogre->Die();
        if (isOver) Play(5);
        // The score is a running total, so only the growth since the previous ending is compared.
        // For a maximum of 5000, that is 100, 100, 5000 and 0 in the order of the list; the
        // tolerance of 1 allows for rounding.
        EXPECT_NEAR(score() - before, isFelled ? health : isOver ? 100 : 0, 1) << end;
        // Only checked after surrender and defeat. The condition is already true if the boss has
        // fallen or the run is still open.
        EXPECT_TRUE(isFelled || !isOver || Find(*TopWindow(), "Bars")->Children().front()->IsActive()) << "The report shows the broken health bars";
        before = score();
    }
}

}  // namespace
