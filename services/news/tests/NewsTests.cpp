/*
 * Tests the life of a letter: when it is shown, how its rewards are claimed, and what remains of
 * it after a restart. Most tests add letters through Feed or write them into the config, run a
 * frame so that changes reach the save, and restart to read them back. Balances then show whether
 * a reward was lost or granted twice. Moving wallClock stands for time that passes or a wrong
 * date, and edited or unknown JSON stands for saves of another version. The last test checks the
 * same promises while the game is killed.
 */
#include "services/news/tests/NewsTest.h"

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "services/news/NewsDetailWindow.h"

namespace Orvo::News {
namespace {

using namespace std::literals;
using std::chrono::days;
namespace TimerUtils = Timer::TimerUtils;

// Puts a space after each ID, the last one too, so expected strings end with a space. The
// comparison also checks the order of the letters.
std::string IDs(const std::vector<Letter>& letters) {
    std::string ids;
    for (const Letter& letter : letters) ids += letter->ID() + " ";
    return ids;
}

TEST_F(NewsTest, PersistentLetterGrantsItsRewardOnce) {
    Restart();
    Write("data/seal", R"({"$type": "Shape", "radius": 40})");
    Feed().AddPersistentNewsEntry({.ID = "prize",
                                   .Text = NewsTextConfig::Plain("For you", "", ""),
                                   .Components = {Coins(30)},
                                   .MainGraphic = Engine::Assets::Load<Engine::Sprite>("data/seal")});
    // The frame lets the new letter reach the save. The restart must then read back its text,
    // picture and reward.
    Frame();
    Restart();
    ASSERT_TRUE(Find("prize"));
    EXPECT_EQ(Find("prize")->Entry().Text.Title.ToString(), "For you");
    EXPECT_EQ(Find("prize")->Entry().MainGraphic, Engine::Assets::Load<Engine::Sprite>("data/seal"));
    int others = 0;  // counts successful second claims by a listener
    // The listener runs while the first claim is still paying out, and tries to claim the same
    // letter again. So the letter must count as claimed before the money changes, or the nested
    // claim would pay too.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { others += Take(Find("prize")); });
    EXPECT_TRUE(Take(Find("prize")));
    EXPECT_EQ(others, 0);
    Frame();
    Restart();
    EXPECT_FALSE(Take(Find("prize")));
    // The amount differs from the first 30, so a wrongly accepted second letter would show in the
    // balance.
    Feed().AddPersistentNewsEntry({.ID = "prize", .Components = {Coins(1000)}});
    EXPECT_FALSE(Take(Find("prize"))) << "A letter with the same ID can't be claimed again";
    EXPECT_EQ(Balance(coins), 30);
}

TEST_F(NewsTest, AFeatureCanTakeBackItsLetter) {
    WriteNews(R"({"id": "makers"})");
    Restart();
    for (const char* id : {"first", "second"}) Feed().AddPersistentNewsEntry({.ID = id, .Components = {Coins(30)}});
    // Holds the letter across its removal, like a window that is still open. Claiming through this
    // pointer must fail although the object still exists.
    Letter open = Find("first");
    EXPECT_TRUE(Feed().TryRemovePersistentNewsEntry("first"));
    EXPECT_FALSE(Take(open)) << "The player still sees the letter";
    EXPECT_FALSE(Feed().TryRemovePersistentNewsEntry("first"));
    // This letter comes from the config and not from the save, so it can't be removed this way.
    EXPECT_FALSE(Feed().TryRemovePersistentNewsEntry("makers"));
    EXPECT_EQ(IDs(Feed().NewsInstances()), "makers second ");
    Frame();
    Restart();
    EXPECT_EQ(IDs(Feed().NewsInstances()), "makers second ");
}

TEST_F(NewsTest, GrantsEachRewardOfALetterOnce) {
    Restart();
    Feed().AddPersistentNewsEntry({.ID = "prizes", .Components = {Coins(30), Coins(4)}});
    Feed().RecordNewsInstanceOpened("prizes");
    // Each pass claims at most one reward and restarts. The balance goes from 0 to 30, then to 34,
    // and stays there in the third pass, where the letter is resolved and TryGetUnclaimed finds
    // nothing.
    for (int expected : {30, 34, 34}) {
        EXPECT_EQ(Find("prizes")->IsResolved(), Balance(coins) == 34);
        if (auto* reward = ARewardNewsComponent::TryGetUnclaimed(*Find("prizes"))) EXPECT_TRUE(reward->InvokeAction(Find("prizes")));
        EXPECT_EQ(Balance(coins), expected);
        Frame();
        Restart();
    }
    // Asks each component directly, without TryGetUnclaimed, so the components themselves must
    // refuse a second claim.
    for (const auto& component : Find("prizes")->Entry().Components) {
        EXPECT_FALSE(Engine::As<ARewardNewsComponent>(component.get())->InvokeAction(Find("prizes")));
    }
}

TEST_F(NewsTest, ButtonClaimsTheRewardsOfAllLetters) {
    Restart();
    Feed().AddPersistentNewsEntry({.ID = "two", .Components = {Coins(30), Coins(4)}});
    Feed().AddPersistentNewsEntry({.ID = "one", .Components = {Coins(2)}});
    Feed().AddPersistentNewsEntry({.ID = "none"});
    std::vector<int> letters;
    Core::AGame::GlobalEventAggregator().Register<AllNewsRewardsClaimedEvent>([&](const auto& event) { letters.push_back(event.Count); });
    Write("templates/all",
          R"({"name": "All", "components": ["Button", {"$type": "ClaimAllNewsRewardsButtonController", "claimAllButton": "#All"}]})");
    auto& button = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/all")).GetComponent<Engine::Button>();
    // The second touch finds nothing to claim and must not send another event.
    for (int touch = 0; touch < 2; ++touch) button.Clicked.Dispatch();
    // The event counts letters and not rewards: three rewards in two letters give 2, and the
    // letter without a reward is left out. The balance is 30 + 4 + 2 = 36.
    EXPECT_EQ(letters, std::vector{2});
    EXPECT_EQ(Balance(coins), 36);
}

// A reward that has no code to grant it, so claiming it fails. Tests use it to see what happens to
// the letter and to the rewards beside it.
struct Castle : Rewards::ARewardInstance {
    static void Describe(Engine::TypeBuilder<Castle>& type) { type.Base<ARewardInstance>(); }
    Rewards::Reward GetCopy() const override { return std::make_shared<Castle>(*this); }
};
// Makes the type known by name, so that JSON with this "$type" can be read.
const Engine::Described<Castle> castle;

struct BrokenCondition : Conditions::ICondition {
    static void Describe(Engine::TypeBuilder<BrokenCondition>&) {}
    bool Evaluate() const override { throw std::runtime_error("Broken"); }
};
const Engine::Described<BrokenCondition> brokenCondition;

// The exception must hide just the letter whose condition threw it, and not stop the manager from
// listing the next one.
TEST_F(NewsTest, ShowsOtherLettersIfAConditionThrows) {
    WriteNews(R"({"id": "broken", "displayCondition": {"$type": "BrokenCondition"}}, {"id": "plain"})");
    Restart();
    EXPECT_EQ(IDs(Feed().NewsInstances()), "plain ");
}

TEST_F(NewsTest, KeepsARewardThatCannotBeGranted) {
    Restart();
    Feed().AddPersistentNewsEntry({.ID = "castle", .Components = {std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Castle>())}});
    EXPECT_FALSE(Take(Find("castle")));
    // No time of action may be stored for a failed claim, or the letter would look claimed and its
    // reward would be lost.
    EXPECT_FALSE(Feed().TimeOfAction("castle"));
}

TEST_F(NewsTest, ShowsLettersOnlyDuringTheirInterval) {
    // Doubled braces are literal ones in a format string. Each result ends with a comma, so
    // another letter has to follow it in the list.
    auto news = [](const std::string& id, const std::string& more) { return fmt::format(R"({{"id": "{}"{}}}, )", id, more); };
    auto time = [](const char* kind, const char* start, const char* end) {
        return fmt::format(R"("{}": {{"start": "2024-05-{}T00:00:00Z", "end": "2024-05-{}T00:00:00Z"}})", kind, start, end);
    };
    WriteNews(news("always", "") + news("past", ", \"time\": {" + time("limitedDuration", "01", "01") + "}") +
              news("future", ", \"time\": {" + time("displayInterval", "03", "05") + "}") +
              news("both", ", \"time\": {" + time("displayInterval", "01", "05") + ", " + time("limitedDuration", "03", "04") + "}") +
              R"({"id": "ours", "onlyForDevs": true})");
    Restart();
    EXPECT_EQ(IDs(Feed().NewsInstances()), "always both ");
    EXPECT_EQ(Find("both")->TimeInfo(), NewsTimeInfoType::StartsIn);
    int changes = 0;
    Find("both")->OnTimerChanged.AddListener([&] { ++changes; });
    wallClock += 36h;
    Frame();
    Frame();
    EXPECT_EQ(Find("both")->TimeInfo(), NewsTimeInfoType::EndsIn);
    // The countdown runs to the start of limitedDuration and then to its end. With 24 hours left
    // until May 4, it is now May 3, 00:00, so the test began on May 1 at 12:00.
    EXPECT_EQ(Find("both")->TimeToShow(), 24h);
    EXPECT_GT(changes, 0);

    DateTime now = TimerUtils::UtcNow();
    Feed().AddPersistentNewsEntry({.ID = "fair", .Time = {.LimitedDuration = NewsInterval{now, now + days(1)}}});
    Frame();
    Restart();
    EXPECT_EQ(IDs(Feed().NewsInstances()), "always future both fair ");
    wallClock += days(2);
    Restart();
    EXPECT_FALSE(Find("fair"));
    EXPECT_FALSE(Core::AGame::Service<Timer::ITimerManager>()->IsTimerDefined("News_fair"));
    // Turning the clock back puts the time inside the interval again. The letter must stay away,
    // because its removal was saved and not just worked out from the clock.
    wallClock -= days(2);
    Restart();
    EXPECT_FALSE(Find("fair")) << "An expired letter was removed";
    Feed().AddPersistentNewsEntry({.ID = "fair", .Time = {.DisplayInterval = NewsInterval{now, now + days(1)}}});
    Frame();
    // The letter now starts about ten years ahead of the clock. A letter of the config would be
    // hidden until then, but a saved one was written when its interval had begun.
    wallClock -= days(3650);
    Restart();
    EXPECT_TRUE(Find("fair")) << "The clock was ahead when it was written";
}

TEST_F(NewsTest, KeepsAnEarnedRewardUntilItIsClaimed) {
    Restart();
    DateTime now = TimerUtils::UtcNow();
    Feed().AddPersistentNewsEntry({.ID = "prize", .Time = {.DisplayInterval = {{now, now + days(30)}}}, .Components = {Coins(30)}});
    Frame();
    // The turns add up: the first start is ten years before the interval, the second 200 days
    // after its beginning and so 170 days past its end. The unclaimed reward keeps the letter both
    // times; once claimed, the letter goes at the next start.
    for (auto turned : {days(-3650), days(3650 + 200)}) {  // the phone's date is wrong for a moment
        wallClock += turned;
        Restart();
        ASSERT_TRUE(Find("prize"));
    }
    EXPECT_TRUE(Take(Find("prize")));
    Frame();
    Restart();
    EXPECT_FALSE(Find("prize"));
}

TEST_F(NewsTest, GrantsRewardsOfExpiredLettersAutomatically) {
    Restart();
    DateTime now = TimerUtils::UtcNow();
    NewsTimeConfig day{.LimitedDuration = NewsInterval{now, now + days(1)}};
    auto castle = std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Castle>());
    // The castle is added before the coins, so a task that stopped at the first failure would
    // leave the balance at 0.
    Feed().AddPersistentNewsEntry({.ID = "castle", .Time = day, .Components = {castle}});
    Feed().AddPersistentNewsEntry({.ID = "prize", .Time = day, .Components = {Coins(30)}});
    wallClock += days(2);
    GiveEndedLettersTask task;
    Engine::Task<> giving = task.Execute({});
    EXPECT_TRUE(giving.IsDone());
    EXPECT_EQ(Balance(coins), 30) << "A reward that can't be granted must not block others";
}

TEST_F(NewsTest, HidesLettersWithAnUnknownCondition) {
    auto serializer = Saving::SaveSerializer::Tolerant(Saving::SaveSerializer::Global(), [](const Engine::JsonProblem&) {});
    std::string shown;
    // An unknown type hides the letter even when it is nested in a compound condition, as in
    // "some". A condition that is absent or explicitly null hides nothing.
    for (const NewsEntry& letter :
         serializer.Read<std::vector<NewsEntry>>(R"([{"ID": "all"}, {"ID": "members", "UnlockCondition": {"$type": "OfALaterVersion"}},
            {"ID": "some", "UnlockCondition": {"$type": "CompoundCondition", "Conds": [{"$type": "OfALaterVersion"}]}},
            {"ID": "none", "UnlockCondition": null}, {"ID": "one", "UnlockCondition": {"$type": "ConstantBooleanCondition"}}])")) {
        if (letter.ShouldBeDisplayed()) shown += letter.ID + " ";
    }
    EXPECT_EQ(shown, "all none one ");
}

TEST_F(NewsTest, ShowsALetterWithAnUnknownRewardAfterTheUpdateAndGrantsItOnce) {
    Restart();
    Feed().AddPersistentNewsEntry({.ID = "prize", .Components = {Coins(30), Coins(4)}});
    auto rename = [&](std::string_view from, std::string_view to) {
        auto* save = Engine::Assets::Load<NewsDataVariable>("data/newsSave");
        std::string text = *save->TrySerializeData();
        // Changes just the first match, so one of the two rewards becomes unknown and the other
        // stays readable. The text must contain the searched name, or replace throws.
        text.replace(text.find(from), from.size(), to);
        save->TryLoadDataFromExternalString(text, DirtyFlag::OnEndOfFrame);
        Frame();
        Restart();
    };
    rename("crcIRew", "OfALaterVersion");
    // The whole letter is hidden while one of its rewards is unknown.
    EXPECT_FALSE(Find("prize"));
    // Another letter makes the game write its save again while the reward is unknown. The unknown
    // JSON must survive this, or the rename back would have nothing to find.
    Feed().AddPersistentNewsEntry({.ID = "other"});
    Frame();
    rename("OfALaterVersion", "crcIRew");
    for (int start = 0; start < 2; ++start) {
        for (const auto& component : Find("prize")->Entry().Components)
            EXPECT_EQ(Engine::As<ARewardNewsComponent>(component.get())->InvokeAction(Find("prize")), start == 0);
        Frame();
        Restart();
    }
    EXPECT_EQ(Balance(coins), 34);
}

// Returns a component that was saved by a newer version of the game, in which shells are a currency.
std::shared_ptr<ANewsComponent> WithShells(const std::string& reward) {
    // The shells come before the given reward, so reading must not stop at the unknown part.
    return std::make_shared<RewardInstanceNewsComponent>(Saving::SaveSerializer::Global().Read<Rewards::Reward>(
        R"({"$type": "multiRew", "rews": [{"$type": "crcIRew", "UID": "shells", "V": 4}, )" + reward + "]}"));
}
const std::string tenCoins = R"({"$type": "crcIRew", "UID": "coins", "V": 10})";

TEST_F(NewsTest, GrantsTheKnownPartsOfASavedLetterAndLaterTheOthersOnce) {
    Restart();
    Feed().AddPersistentNewsEntry({.ID = "prize", .Components = {WithShells(tenCoins)}});
    Feed().AddPersistentNewsEntry({.ID = "castle", .Components = {WithShells(R"({"$type": "Castle"})")}});
    auto takeAll = [&] {
        for (int start = 0; start < 2; ++start) {
            // Goes through a copy, as claiming may change the manager's own list. The first claim
            // isn't checked because the castle's fails; the second must fail for every letter.
            for (const Letter& letter : std::vector(Feed().NewsInstances())) {
                Take(letter);
                EXPECT_FALSE(Take(letter)) << letter->ID();
            }
            Frame();
            Restart();
        }
        // Also holds for the call after the shells become known: the coins were paid once, and the
        // late part must not bring them again.
        EXPECT_EQ(Balance(coins), 10);
    };
    takeAll();
    EXPECT_EQ(IDs(Feed().NewsInstances()), "prize castle ");
    Write("data/shells", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "shells"})");
    Write("data/all", R"({"$type": "CurrencyDefinitionsTranslator", "definitions": ["data/coins", "data/shells"]})");
    Restart();
    // The shells that couldn't be paid with the coins come back as a letter of their own, with
    // "_later" added to the ID.
    EXPECT_EQ(IDs(Feed().NewsInstances()), "prize castle prize_later ") << "The castle can't be claimed, so its shells must stay with it";
    takeAll();
    // 4 and not 8, since the castle's shells were not paid.
    EXPECT_EQ(Balance(Engine::Assets::Load<Currencies::ABaseCurrencyDefinition>("data/shells")), 4);
}

// The game doesn't know a reward of the server's data if a member is misspelt. The saved letter must not read it with fewer members later.
TEST_F(NewsTest, GrantsThePartsOfASavedLetterBesideAMisspeltOne) {
    Restart();
    auto reward = Saving::SaveSerializer::Global().Read<Rewards::Reward>(
        R"({"$type": "multiRew", "rews": [{"$type": "crcIRew", "UID": "coins", "V": 700}, {"$type": "ChestRewPres", "Chest": "star_fine"}]})");
    Feed().AddPersistentNewsEntry({.ID = "prize", .Components = {std::make_shared<RewardInstanceNewsComponent>(reward)}});
    for (int start = 0; start < 2; ++start) {
        // Restarts before the first claim too, so the reward is claimed as it was read from the
        // save and not as it was added.
        Frame();
        Restart();
        EXPECT_EQ(Take(Find("prize")), start == 0);
        EXPECT_FALSE(Find("prize_later"));
    }
    EXPECT_EQ(Balance(coins), 700);
}

TEST_F(NewsTest, BadgeCountsUnreadAndUnclaimedLetters) {
    auto toDo = [] { return Engine::Assets::Load<NotificationIcons::GlobalNotificationHolder>("data/badge")->TotalUnseenCount(); };
    WriteNews(
        R"({"id": "plain"}, {"id": "daily", "components": [{"$type": "NewsReminderComponent", "isPeriodicReminder": true, "reminderCycle": "1.00:00:00"}]},
        {"id": "gift", "components": [{"$type": "RewardPresetNewsComponent", "rewardPresets": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 5}}]}]})");
    Restart();
    EXPECT_EQ(toDo(), 3);
    for (const char* id : {"plain", "daily", "gift"}) Feed().RecordNewsInstanceOpened(id);
    // Opening is enough for the plain letter and the reminder, but the gift counts until its
    // reward is claimed.
    EXPECT_EQ(toDo(), 1);
    Frame();
    Restart();
    EXPECT_EQ(toDo(), 1);
    EXPECT_TRUE(Take(Find("gift")));
    EXPECT_EQ(Balance(coins), 5);
    EXPECT_EQ(toDo(), 0);
    Frame();
    wallClock += days(1);
    Restart();
    // A day later the reminder's cycle is over, so it counts as unread again, while the plain
    // letter stays read.
    EXPECT_EQ(toDo(), 1);
    EXPECT_FALSE(Find("daily")->HasBeenOpened());
    EXPECT_TRUE(Find("plain")->HasBeenOpened());
}

// Keeps the saves in memory where the system offers it, in a folder named after the process so
// that parallel runs don't share one. The log is cut down to exceptions during the test, and the
// destructor restores it and deletes the saves.
class LetterTorture : public NewsTest {
protected:
    LetterTorture() : NewsTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/letter-torture-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
    }
    ~LetterTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }
};

TEST_F(LetterTorture, NeitherLosesNorDuplicatesRewardsIfTheGameIsKilled) {
    Saving::KilledGame::PlayAndKill(100, [this](const auto& report) {
        Restart();
        // The loop has no end of its own; the game plays until it is killed, and the next run
        // starts from whatever was saved.
        for (;;) {
            int taken =
                std::ranges::count_if(Feed().NewsInstances(), [](const Letter& letter) { return !ARewardNewsComponent::TryGetUnclaimed(*letter); });
            const auto& saved = Engine::Assets::Load<NewsDataVariable>("data/newsSave")->GetValue()->PersistentNewsEntries();
            auto hidden = std::ssize(saved) - std::ssize(Feed().NewsInstances());  // with the unknown parts of the taken letters
            // Each taken letter has paid 10 coins and left one saved entry with its shells that
            // isn't shown. With 3 taken and 1 unclaimed there are 7 saved and 4 shown, so 3 are
            // hidden and the balance is 30. Anything else is reported as -1.
            report(Balance(coins) == 10 * taken && hidden == taken ? taken : -1);
            std::string id = "letter" + std::to_string(taken);
            // After a kill the letter may have been saved without being claimed. Then it is
            // claimed as it is, and not added again.
            if (!Find(id)) Feed().AddPersistentNewsEntry({.ID = id, .Components = {WithShells(tenCoins)}});
            Take(Find(id));
            Frame(0.02);
        }
    });
}

}  // namespace
}  // namespace Orvo::News
