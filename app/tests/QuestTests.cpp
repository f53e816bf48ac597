/*
 * Plays the game from its home screen and checks how quests open, fill up, pay and are replaced. A
 * test first brings the player to a certain state with helpers such as BeginInASeason or
 * UnlockMenu, then mostly raises the counters of quests directly instead of playing for them. The
 * quests come from the running category behind a definition in data/quests, and the windows show
 * the same progress. Taps find elements by name, and Play lets time run before the result is read.
 * The tests that replace the clock or the content with local objects end the game themselves
 * before those objects go away.
 */
#include "app/tests/ContentCopy.h"
#include "app/tests/TheGame.h"
#include "engine/ui/ScrollRect.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/modules/SeasonalQuestModule.h"
#include "services/ads/placements/MonetizationManager.h"
#include "services/news/NewsManager.h"

namespace {

using namespace App;

// The parts of this test build on each other: the won night completes the daily quest whose reward
// is taken, and can give the weekly quest the progress that leads to a question. A new step in
// between can change the coins, points or top window that later lines rely on.
TEST_F(TheGame, HasQuestsForTheDayTheWeekAndTheSeason) {
    using namespace Orvo::QuestSystem;
    EXPECT_FALSE(Find(Home(), "Quests")->Children().front()->IsActive()) << "New players must not see quests yet";
    for (const char* category : {"deeds", "daily", "errand", "weekly"})
        EXPECT_FALSE(Assets::Load<AQuestCategoryDefinition>(std::string("data/quests/") + category)->RunningCategory().CurrentQuests().empty())
            << category << " must count from the first night on";
    BeginInASeason();
    // Returns a copy of the current list, so each check has to call it again to see quests that
    // were added or replaced since.
    auto quests = [](const std::string& id) {
        return Assets::Load<AQuestCategoryDefinition>("data/quests/" + id)->RunningCategory().CurrentQuests();
    };
    ASSERT_FALSE(quests("daily").empty());
    auto* seasons = AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    // Completes the first unclaimed quest in the category that belongs to the active season. The
    // highest int reaches the goal whatever it is. Claimed quests are passed over, so the second
    // call below gets another quest than the one whose reward was taken before. The quest is
    // returned because the callers need its points.
    auto finishQuestOfSeason = [&] {
        auto* module = seasons->TryGetActiveModule<Orvo::Seasonality::SeasonalQuestModule>();
        auto isOfSeason = [&](const auto& category) { return module->Contains(category.Get()); };
        auto all = (*std::ranges::find_if(AGame::Service<QuestManager>()->QuestCategories(), isOfSeason))->RunningCategory().CurrentQuests();
        auto* quest = As<ACountingQuest>(std::ranges::find_if(all, [](const auto& quest) { return !quest->IsClaimed(); })->get());
        quest->RaiseTo(std::numeric_limits<int>::max());
        Play(0.2);
        return quest;
    };
    Tap(Home(), "Play");
    Play(3);
    Tap(Level(), "Go");
    Play(1);
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(5);
    EndNight();
    Play(2);
    EXPECT_TRUE(std::ranges::any_of(quests("daily"), [](const auto& quest) { return quest->IsClaimable(); }))
        << "The won night completes a daily quest";
    SeeWhatOpened();
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->CancelCurrentTutorial();
    Play(0.5);
    // Read only after the windows about opened features are done, so that their rewards can't be
    // mistaken for the payment of the quest. The second reading, paid, is the base for the reward
    // of the step: with 100, 150 and 170 coins both checks pass, with 100, 150 and 150 the second
    // one fails.
    int before = Pocket("coins").Value();
    Tap(Home(), "Quests");
    Play(0.5);
    Tap(*Find(*Find(*TopWindow(), "Day"), "Quest(Clone)"), "Take");
    Play(1);
    int paid = Pocket("coins").Value();
    EXPECT_GT(paid, before);
    Tap(*TopWindow(), "Step(Clone)");
    Play(1);
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_GT(Pocket("coins").Value(), paid);
    Tap(*TopWindow(), "Week");
    const StageObject& week = *Find(*Find(*TopWindow(), "Pages"), "Week");
    auto width = [&] { return RectTransform::Of(*Find(week, "Times")).Size().x; };
    float closed = width();
    // Kept for comparison, because Swap either replaces the quest at once or opens a question
    // above this window. The test accepts both and answers only if another window is on top.
    StageObject* questsWindow = TopWindow();
    Tap(*Find(week, "Quest(Clone)"), "Swap");
    Play(0.5);
    if (TopWindow() != questsWindow) Tap(*TopWindow(), "Right");  // asks if the won night counts for this quest
    Play(0.5);
    EXPECT_GT(width(), closed) << "The time until the next replacement is shown";
    Tap(*TopWindow(), "Done");
    Play(0.5);

    auto* pass = seasons->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    ASSERT_NE(pass, nullptr);
    // The expected total is set before the reward is taken. A pass with 20 points and a quest
    // worth 10 must show exactly 30 after the tap on Take, so points that are missing or counted
    // twice are noticed.
    int points = pass->CumulativeProgressPoints() + finishQuestOfSeason()->Definition()->Points();
    Tap(*Find(Home(), "Season"), "Button");
    Play(0.5);
    Tap(*Find(*TopWindow(), "Tabs"), "Quests");
    Tap(*Find(*Find(*TopWindow(), "Pages"), "Quests"), "Take");
    Play(0.5);
    EXPECT_EQ(pass->CumulativeProgressPoints(), points);

    // The season's other pass also counts its quests.
    Tap(*Find(*TopWindow(), "Tabs"), "Pass");
    Tap(*Find(*TopWindow(), "Pass2"), "Button");
    Tap(*Find(*TopWindow(), "Activate"), "Button");
    // Both passes are modules of the same type, so the ID is needed to get this one. Its points
    // are read before the next quest is finished. Afterwards they must have grown by that quest's
    // points, while the first pass stays at its earlier total.
    auto* other = seasons->TryGetActiveUniqueModule<Orvo::Seasonality::BattlePassSeasonModule>(
        Assets::Load<Orvo::Seasonality::SeasonModuleID>("data/seasons/modules/trail"));
    int otherPoints = other->CumulativeProgressPoints();
    int questPoints = finishQuestOfSeason()->Definition()->Points();
    Tap(*Find(*TopWindow(), "Tabs"), "Quests");
    Play(0.5);
    Tap(*Find(*Find(*TopWindow(), "Pages"), "Quests"), "Take");
    Play(0.5);
    EXPECT_EQ(other->CumulativeProgressPoints(), otherPoints + questPoints);
    EXPECT_EQ(pass->CumulativeProgressPoints(), points);

    // Each page starts scrolled to the top.
    auto& list = *Find(*Find(*TopWindow(), "Pages"), "Quests")->GetComponentInChildren<Engine::ScrollRect>();
    // Makes the list 500 units shorter so that there is something to scroll. In normalized
    // positions 0 is the bottom and 1 the top. The check for 0 proves that the list really left
    // the top, otherwise the last check would pass without any reset.
    list.GetComponent<RectTransform>()->SetSizeDelta({0, -500});
    Play(0.1);
    list.SetNormalizedPosition({0, 0});
    EXPECT_EQ(list.NormalizedPosition().y, 0);
    Tap(*Find(*TopWindow(), "Tabs"), "About");
    Tap(*Find(*TopWindow(), "Tabs"), "Quests");
    EXPECT_EQ(list.NormalizedPosition().y, 1);
}

TEST_F(TheGame, KeepsQuestsUntilThePlayerCanSeeThem) {
    using namespace Orvo::QuestSystem;
    // The clock stands still at this moment except when returnLater moves it, so the result
    // doesn't depend on the day of the run. It is set before the new beginning, so that the new
    // game starts at this time. The game reads it through a reference to a local variable.
    Time::WallTime now = std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::hours(12);
    Time::SetWallClock([&] { return now; });
    StartAgainFromTheBeginning();
    auto count = [](const char* category, auto which) {
        auto quests = Assets::Load<AQuestCategoryDefinition>(std::string("data/quests/") + category)->RunningCategory().CurrentQuests();
        return std::ranges::count_if(quests, which);
    };
    auto isClaimable = [](const auto& quest) { return quest->IsClaimable(); };
    // Serves as a condition for count_if but changes what it looks at: the comma runs RaiseTo
    // first and then yields true. One call thus finishes the quests of a category and returns how
    // many there are.
    auto finish = [](const auto& quest) { return As<ACountingQuest>(quest.get())->RaiseTo(1000), true; };
    EXPECT_EQ(count("daily", finish), 2);
    EXPECT_EQ(count("errand", finish), 1);
    // Three days are more than one change of the daily quests, so quests that the game doesn't
    // hold back are replaced during this absence. The result is the number of letters about quests
    // after the new start.
    auto returnLater = [&] {
        Play(0.2);
        now += std::chrono::days(3);
        Start();
        return std::ranges::count_if(AGame::Service<Orvo::News::NewsManager>()->NewsInstances(),
                                     [](const auto& letter) { return letter->Entry().ID.starts_with("quests_"); });
    };
    EXPECT_EQ(returnLater(), 0) << "A letter refers to quests that the player has never seen";
    EXPECT_EQ(count("daily", isClaimable), 2);
    EXPECT_EQ(count("errand", isClaimable), 1);
    // From here on the player has come far enough to see quests. The same absence that changed
    // nothing before must now bring letters and remove the finished daily quests.
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(4);
    EXPECT_GT(returnLater(), 0);
    EXPECT_EQ(count("daily", isClaimable), 0);
    application.reset();  // ends the game first, because it uses the clock of this test
}

// A designer moves quests to a later night. Players who have them keep them, and others wait for that night.
TEST_F(TheGame, KeepsQuestsThatMoveToALaterNight) {
    // Searches again at each call, because objects found before a new start belong to the earlier
    // run.
    auto hasQuests = [this] { return Find(Home(), "Quests")->Children().front()->IsActive(); };
    UnlockMenu(5);
    EXPECT_TRUE(hasQuests());
    Play(1);
    ContentCopy content;
    Json open = ContentCopy::Read("data/quests/open");
    // Changes only the requirement for the stage and leaves the others as they are. UnlockMenu(5)
    // is enough for the original value but not for 40, so the same progress gives different
    // results before and after the change.
    for (Json& requirement : open["requirement"]["requirements"]) {
        if (requirement["$type"] == "StageIndexUnlockedRequirement") requirement["activationVal"] = 40;
    }
    content.Write("data/quests/open", open.dump());
    Start();
    EXPECT_TRUE(hasQuests());
    StartAgainFromTheBeginning();
    UnlockMenu(5);
    EXPECT_FALSE(hasQuests());
    application.reset();  // ends the game before its content is removed
}

TEST_F(TheGame, IgnoresTapsOnAQuestThatHasJustAppeared) {
    using namespace Orvo::QuestSystem;
    BeginInASeason();
    As<ACountingQuest>(Assets::Load<AQuestCategoryDefinition>("data/quests/road")->RunningCategory().CurrentQuests().front().get())->RaiseTo(100);
    Tap(Home(), "Quests");
    Play(0.5);
    Found window = TopWindow();
    Tap(*Find(*window, "Tabs"), "Deeds");
    Play(0.5);
    StageObject& row = *Find(*Find(*Find(*window, "Pages"), "Deeds"), "Quest(Clone)");
    Tap(row, "Take");
    // Waits in steps of 0.05 seconds, at most 2 seconds, until the row shows the next quest. Small
    // steps matter, because the tap has to come right after the quest appears. The second tap
    // comes about 2 seconds later and must work.
    for (int i = 0; i < 40 && !Find(row, "Go")->IsActiveInHierarchy(); ++i) Play(0.05);
    Tap(row, "Go");
    Play(0.5);
    EXPECT_EQ(TopWindow(), window) << "A tap on a quest that has just appeared is ignored";
    Play(1.5);
    Tap(row, "Go");
    Play(0.5);
    EXPECT_NE(TopWindow(), window);
}

TEST_F(TheGame, TakesTheRewardsOfAllQuestsWithOneTap) {
    using namespace Orvo::QuestSystem;
    BeginInASeason();
    Tap(Home(), "Quests", 1);
    // Includes dailyLadder although the test never raises it directly, so a step of the ladder
    // that is left over also fails the last check.
    auto isClaimable = [] {
        for (const char* category : {"errand", "daily", "dailyLadder"}) {
            auto quests = Assets::Load<AQuestCategoryDefinition>(std::string("data/quests/") + category)->RunningCategory().CurrentQuests();
            if (std::ranges::any_of(quests, &AQuestInstance::IsClaimable)) return true;
        }
        return false;
    };
    EXPECT_FALSE(Find(*TopWindow(), "TakeAll")->IsActive());
    // The window is already open when the quests are finished, so TakeAll has to appear without
    // opening the window again.
    for (const char* category : {"data/quests/errand", "data/quests/daily"}) {
        for (const auto& quest : Assets::Load<AQuestCategoryDefinition>(category)->RunningCategory().CurrentQuests())
            As<ACountingQuest>(quest.get())->RaiseTo(1000);
    }
    Play(0.1);
    EXPECT_TRUE(isClaimable());
    Tap(*TopWindow(), "TakeAll", 1);
    EXPECT_FALSE(isClaimable());
}

TEST_F(TheGame, ShowsTheWallOfTheLastDeedInAWindow) {
    using namespace Orvo::QuestSystem;
    auto quests = Assets::Load<AQuestCategoryDefinition>("data/quests/deeds")->RunningCategory().CurrentQuests();
    // Compares the definition of each quest with the loaded asset. The quest is then claimed in
    // code, without a tap or an open quest window, so the window checked below must open by
    // itself.
    auto dawn = std::ranges::find(quests, Assets::Load<AQuestDefinition>("data/quests/deeds/dawn"), &AQuestInstance::Definition);
    ASSERT_NE(dawn, quests.end());
    As<ACountingQuest>(dawn->get())->RaiseTo(365);
    EXPECT_TRUE((*dawn)->TryClaim());
    Play(1);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(TopWindow()->Name(), "Claim(Clone)");
}

// The errand is above the quests of the day. Its row must not disappear while the player takes their rewards.
TEST_F(TheGame, KeepsQuestsInPlaceWhileThePlayerTakesRewards) {
    using namespace Orvo::QuestSystem;
    BeginInASeason();
    for (const char* category : {"data/quests/errand", "data/quests/daily"}) {
        for (const auto& quest : Assets::Load<AQuestCategoryDefinition>(category)->RunningCategory().CurrentQuests())
            As<ACountingQuest>(quest.get())->RaiseTo(1000);
    }
    Tap(Home(), "Quests", 1);
    StageObject& list = *Find(*Find(*Find(*TopWindow(), "Pages"), "Today"), "List");
    // The rows are collected before the first tap, and the height of the last one is the measure:
    // if a row above it disappeared, it would move. It must stay until the third reward is taken
    // and has to move within the 2 seconds after that.
    std::vector<StageObject*> rows;
    for (auto* row : list.GetComponentsInChildren<AQuestDisplay>()) rows.push_back(&row->GetObject());
    ASSERT_EQ(rows.size(), 3);
    auto place = [&] { return rows.back()->GetTransform().Position().y; };
    float before = place();
    for (StageObject* row : rows) {
        EXPECT_EQ(place(), before);
        Tap(*row, "Take", 0.7);
    }
    Play(2);
    EXPECT_NE(place(), before);
}

TEST_F(TheGame, AsksBeforeAQuestWithProgressIsReplaced) {
    using namespace Orvo::QuestSystem;
    BeginInASeason();
    auto& weekly = Assets::Load<AQuestCategoryDefinition>("data/quests/weekly")->RunningCategory();
    auto quests = weekly.CurrentQuests();
    // Gives each weekly quest some progress, so it doesn't matter which one the first row shows.
    for (const auto& quest : quests) As<ACountingQuest>(quest.get())->RaiseTo(1);
    Tap(Home(), "Quests");
    Play(0.5);
    StageObject& window = *TopWindow();
    Tap(*Find(window, "Tabs"), "Week");
    Play(0.5);
    StageObject& row = *Find(*Find(*Find(window, "Pages"), "Week"), "Quest(Clone)");
    // The check in the second round also proves that the answer Left replaced nothing. Only after
    // Right may the list differ from the copy made at the beginning.
    for (const char* answer : {"Left", "Right"}) {
        Tap(row, "Swap");
        Play(0.5);
        ASSERT_NE(TopWindow(), &window);
        EXPECT_EQ(weekly.CurrentQuests(), quests);
        Tap(*TopWindow(), answer);
        Play(1);
    }
    EXPECT_NE(weekly.CurrentQuests(), quests);
}

TEST_F(TheGame, OnlyGivesTheQuestToDoubleRewardsWhileEnoughAreLeft) {
    Assets::Load<Orvo::Saving::PersistentIntVariable>("data/ads/videosWatched")->SetValue(3);
    auto* quest = Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/daily/doubled");
    auto* doubled = Entities::Monetization::MonetizationManager::Find("doubleReward");
    // The use is registered after the check, together with the countdown, so usesLeft matches the
    // placement in each round. With 3 uses the quest is available at 3 and 2, but not at 1 and 0.
    for (int usesLeft = doubled->MaxUses(); usesLeft >= 0; --usesLeft, doubled->RegisterUse())
        EXPECT_EQ(quest->IsAvailable(), usesLeft >= 2) << usesLeft;
}

TEST_F(TheGame, OpensThePlaceWhereAQuestCanBeDone) {
    auto canGo = [] { return Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/deeds/gear")->HasValidNavigation(); };
    EXPECT_FALSE(canGo()) << "The screen for equipment is locked";
    BeginInASeason();
    EXPECT_TRUE(canGo());
    auto go = [&](const std::string& quest) {
        Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/" + quest)->Navigate();
        Play(0.5);
    };
    // The first target changes the difficulty, which no window shows, so the world is asked. The
    // second one opens a window that must be gone 5 seconds later.
    go("daily/hard");
    EXPECT_EQ(AGame::Service<Entities::WorldProgress::WorldManager>()->CurrentStageDiffMode(), Entities::Level::StageDiffMode::Hard);
    go("daily/videos");
    EXPECT_NE(TopWindow(), nullptr) << "A video plays";
    Play(5);
    EXPECT_EQ(TopWindow(), nullptr);
}

}  // namespace
