/*
 * Plays the game as a player would and checks its letters and reminders. A test can set
 * changeContent first, then starts the game, lets time pass with Play and taps objects in the
 * window that is on top. Results are read outside the tapped window where possible: from balances,
 * from window names, and from the files that analytics and notifications write. Several tests
 * start the game a second time to see what it remembers, so the order of starting, waiting and
 * checking is part of what they test.
 */
#include "app/tests/TheGame.h"
#include "engine/content/Files.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/notifications/NotificationGroups.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/notifications/FileNotificationDevice.h"

namespace {

using namespace App;

TEST_F(TheGame, DeliversLettersWithRewards) {
    // Set before the game begins. The assignment to News replaces the whole configured list, so
    // the greeting with its 100 coins is the only letter from this file, and the expected amounts
    // don't depend on the other letters in the content.
    changeContent = [] {
        auto* money = Assets::Load<Orvo::Currencies::CurrencyDefinitionInt>("data/currencies/coins");
        auto gift = std::make_shared<Orvo::News::RewardInstanceNewsComponent>(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(money, 100));
        Assets::Load<Orvo::News::NewsConfig>("data/news/config")->News = {
            {.ID = "greeting", .Text = Orvo::News::NewsTextConfig::Plain("Good evening", "", ""), .Components = {gift}}};
    };
    BeginInASeason();
    // Both balances are read before a letter is opened, so the checks below compare differences
    // and hold for any starting amount.
    int fireflies = Pocket("fireflies").Value(), coins = Pocket("coins").Value();
    Tap(*Find(Home(), "Side"), "Unfold");
    Tap(Home(), "Letters");
    // Ends the test here if no window opened, because the next lines dereference TopWindow().
    ASSERT_NE(TopWindow(), nullptr);
    // The letter opened first pays 5 fireflies, so it isn't the greeting. TopWindow() is called
    // anew for each tap, because windows open and close between the steps.
    Tap(*TopWindow(), "Row(Clone)");
    Tap(*TopWindow(), "Take");
    Play(2);
    EXPECT_EQ(Pocket("fireflies").Value(), fireflies + 5);
    Tap(*TopWindow(), "Close");
    Play(0.5);
    // Collects what is left in the list. The fireflies must not be paid again: their balance stays
    // 5 above the start, while the coins rise by at least 100.
    Tap(*TopWindow(), "ClaimAll");
    Play(0.5);
    EXPECT_GE(Pocket("coins").Value(), coins + 100) << "The coins of the letter weren't granted";
    EXPECT_EQ(Pocket("fireflies").Value(), fireflies + 5) << "The season at the earlier clock time was still locked";
    ClaimOpenRewards();
    Tap(*TopWindow(), "Row(Clone)");
    Play(0.5);
    Tap(*Find(*TopWindow(), "Go"), "Button");
    Play(1);
    EXPECT_EQ(TopWindow()->Name(), "Season(Clone)");
    // The text is compared as it was written, so the check depends on the order of the two keys
    // and on having no spaces between them.
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(R"("feature":"news","action":"clicked")"));

    // If a feature sends a letter with IsPopup, the letter opens automatically, at the latest at the next start of the game.
    using namespace Orvo::News;
    // Here the currency comes from the global data and not from a path. The last check looks at
    // the pocket of coins, so both must be the same currency.
    auto* money = Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get();
    auto prize = std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(money, 30));
    Orvo::DateTime today = Orvo::Timer::TimerUtils::UtcNow();
    // The entry is added to the running game, but the letter is looked for after Start(), so the
    // feed has to keep it over a restart. It is valid for 29 days from now, so it hasn't ended by
    // then.
    AGame::Service<INewsFeed>()->AddPersistentNewsEntry({.ID = "prize",
                                                         .Text = NewsTextConfig::Plain("Well done", "", ""),
                                                         .Time = {.LimitedDuration = NewsInterval{today, today + std::chrono::days(29)}},
                                                         .IsPopup = true,
                                                         .Components = {prize}});
    Play(0.1);
    Start();
    Play(1);
    ASSERT_TRUE(TopWindow() && TopWindow()->Name() == "Letter(Clone)");
    // Read again, since the claims above have changed the balance.
    coins = Pocket("coins").Value();
    // Found once and checked before and after Take, so both checks are about the same object.
    const StageObject& timeLeft = *Find(*TopWindow(), "Time");
    EXPECT_TRUE(timeLeft.IsActiveInHierarchy());
    Tap(*TopWindow(), "Take");
    EXPECT_FALSE(timeLeft.IsActiveInHierarchy()) << "A reward that was taken has no end";
    Play(0.5);
    EXPECT_EQ(Pocket("coins").Value(), coins + 30);
}

// Expected order once the letters are read: the gift first, although no priority is set for it,
// because its reward is unclaimed; then the word with priority 5, then the note with 1. The
// content lists them differently, so a list that isn't sorted fails.
TEST_F(TheGame, ListsUnclaimedLettersBeforeTheOtherReadOnes) {
    using namespace Orvo::News;
    changeContent = [] {
        auto* money = Assets::Load<Orvo::Currencies::CurrencyDefinitionInt>("data/currencies/coins");
        auto gift = std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(money, 100));
        Assets::Load<NewsConfig>("data/news/config")->News = {{.ID = "note", .Text = NewsTextConfig::Plain("A note", "", ""), .Priority = 1},
                                                              {.ID = "word", .Text = NewsTextConfig::Plain("A word", "", ""), .Priority = 5},
                                                              {.ID = "gift", .Text = NewsTextConfig::Plain("A gift", "", ""), .Components = {gift}}};
    };
    Start();
    UnlockMenu();
    SeeWhatOpened();
    WindowManager::GetWindowDefinitionFromID("letters")->OpenWindow();
    Play(1);
    for (std::size_t i = AGame::Service<NewsManager>()->NewsInstances().size(); i > 0; --i) {  // opens all letters, also that of the season
        Tap(*TopWindow(), "Row(Clone)", 1);
        Tap(*TopWindow(), "Close", 1);
    }
    std::string list;
    // Writes the window as text, in which an earlier position stands for a higher row. A missing
    // gift fails as well, because find then returns npos, the largest value.
    Describe(*TopWindow(), "", list);
    EXPECT_LT(list.find("A gift"), list.find("A word"));
    EXPECT_LT(list.find("A word"), list.find("A note")) << "It has a lower priority";
}

TEST_F(TheGame, GrantsTheRewardOfAnExpiredLetterAutomatically) {
    using namespace Orvo::News;
    Time::WallTime now = std::chrono::sys_days(std::chrono::January / 10 / 2025);
    // The clock refers to the local variable, so the test moves the time of the game by changing
    // now.
    Time::SetWallClock([&] { return now; });
    Start();
    UnlockMenu();
    auto* money = Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get();
    auto prize = std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(money, 30));
    Orvo::DateTime today = Orvo::Timer::TimerUtils::UtcNow();
    // The letter ends on January 14th. After five days the clock shows January 15th, so the reward
    // expires unclaimed between two starts. IsPopup isn't set here, yet the letter is expected to
    // open by itself.
    AGame::Service<INewsFeed>()->AddPersistentNewsEntry({.ID = "prize",
                                                         .Text = NewsTextConfig::Plain("Well done", "", ""),
                                                         .Time = {.LimitedDuration = NewsInterval{today, today + std::chrono::days(4)}},
                                                         .Components = {prize}});
    Play(0.1);
    int coins = Pocket("coins").Value();
    now += std::chrono::days(5);
    Start();
    Play(1);
    ASSERT_TRUE(TopWindow() && TopWindow()->Name() == "Letter(Clone)");
    EXPECT_EQ(Pocket("coins").Value(), coins + 30);
    EXPECT_TRUE(Find(*TopWindow(), "By itself")->IsActiveInHierarchy());
    EXPECT_FALSE(Find(*TopWindow(), "Take")->IsActiveInHierarchy());
    Tap(*TopWindow(), "Close");
    // Another start without moving the clock: neither the window nor the 30 coins may come a
    // second time.
    Start();
    Play(1);
    EXPECT_FALSE(TopWindow() && TopWindow()->Name() == "Letter(Clone)") << "The letter must not open again";
    EXPECT_EQ(Pocket("coins").Value(), coins + 30);
    application.reset();  // ends the game first, because it uses the clock of this test
}

TEST_F(TheGame, SchedulesNotificationsOfTheEnabledGroups) {
    BeginInASeason();
    // Reads the file anew at each call and joins the waiting titles in the order in which the
    // parsed file gives them. Titles outside the known four are skipped, so other reminders don't
    // disturb the comparison.
    auto waiting = [] {
        static const std::set<std::string> known{"The season ends soon", "The hammers rest", "A gift waits", "The patrol is back"};
        std::string ids;
        Json told = Json::parse(*ReadFile(Orvo::Notifications::FileNotificationDevice::FilePath()));
        for (const auto& [id, notification] : told["waiting"].items()) {
            auto title = notification["title"].get<std::string>();
            if (known.contains(title)) ids += title + ". ";
        }
        return ids;
    };
    // An hour is far longer than the test plays, so the timer is still running at each pause
    // below.
    AGame::Service<Orvo::Timer::ITimerManager>()->CreateTimer("forge_UpgradeTimer", std::chrono::hours(1));
    // Reminders are expected to wait only while the game is paused, so each change of the settings
    // is checked with a pause of its own.
    Application::Pause(true);
    EXPECT_EQ(waiting(), "The season ends soon. The hammers rest. A gift waits. The patrol is back. ");
    Application::Pause(false);
    EXPECT_EQ(waiting(), "");

    Tap(Home(), "Settings");
    Tap(*Find(*TopWindow(), "Reminders"), "More");
    // Turns off one group only. The hammers and the patrol belong to it, so the season and the
    // gift remain.
    Tap(*Find(*TopWindow(), "Groups"), "Switch");
    Application::Pause(true);
    EXPECT_EQ(waiting(), "The season ends soon. A gift waits. ");
    Application::Pause(false);
    Tap(*Find(*TopWindow(), "All"), "Switch");
    Application::Pause(true);
    EXPECT_EQ(waiting(), "");
    Application::Pause(false);

    // If the player uses buildings repeatedly while all reminders are turned off, the game asks once whether to turn them on.
    auto& groups = *AGame::Service<Entities::Notifications::NotificationGroupsManager>();
    auto& base = *Assets::Load<Entities::Notifications::NotificationGroupDefinition>("data/notifications/groups/base");
    // Kept to show that the earlier window is on top again after the answer, with no second
    // question over it.
    std::string window = TopWindow()->Name();
    // The second interaction brings up the question. The answer has to turn on more than the main
    // switch: the last check expects all four reminders, including those of the group that was
    // switched off by itself.
    for (int purchases = 0; purchases < 2; ++purchases) groups.TrackNotificationGroupInteraction(base);
    Play(1);
    Tap(*TopWindow(), "Yes");
    Play(1);
    EXPECT_EQ(TopWindow()->Name(), window) << "The question is only asked once";
    EXPECT_TRUE(groups.IsNotificationGroupEnabled(base));
    Application::Pause(true);
    EXPECT_EQ(waiting(), "The season ends soon. The hammers rest. A gift waits. The patrol is back. ");
}

}  // namespace
