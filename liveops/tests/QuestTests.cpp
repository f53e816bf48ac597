/*
 * Runs the quest system on small JSON assets: counting progress, resetting categories by clock or
 * season, paying rewards directly or by letter, saving, loading and showing rows. A test writes
 * its assets and then calls Restart, which starts the game with them and with the progress saved
 * before. Later passes time in the running game, whereas changing wallClock and calling Restart
 * passes it while the game is closed. Earn gives the gems that the standard quests count, and Text
 * turns a category into one line, so that an expectation covers order, progress and claim state
 * together.
 */
#include <unistd.h>

#include <random>

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestGenerateStrategies.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/quests/QuestPointTrack.h"
#include "liveops/quests/QuestViews.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/tests/Videos.h"
#include "services/analytics/tests/ReceivedAnalytics.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Orvo::QuestSystem {
namespace {

using namespace std::literals;
using Rewards::ClaimState;
using std::chrono::days;
using testing::ElementsAre;

// The unlock requirement of a category.
struct Lock : Entities::Utils::ManualToggleRequirement {
    static void Describe(Engine::TypeBuilder<Lock>& type) { type.Base<ManualToggleRequirement>(); }
    // The game creates the lock from JSON, so this is how a test gets hold of it. Use current
    // after Restart, which registers a new lock; with several locks, the last one registered would
    // win.
    void RegisterListeners() override { current = this; }
    static inline Lock* current = nullptr;
};
// Makes the type known under its name, so that the JSON of a category can contain "$type": "Lock".
const Engine::Described<Lock> lock;

// Quests that count gems and give ten times their goal in coins. The time is Thursday, 1 January 2026.
class QuestsTest : public Seasonality::SeasonsTest {
protected:
    explicit QuestsTest(std::filesystem::path saves = {}) : SeasonsTest(std::move(saves)) {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "SeasonDefinitionTranslator", "asset": "data/seasons"},
            {"type": "SeasonGeneratorProvider", "asset": "data/generators"}, {"type": "SeasonModuleIDTranslator", "asset": "data/moduleIDs"},
            {"type": "QuestDefinitionsTranslator", "asset": "data/quests"}]})");
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
        Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter"})");
        Write("data/questsSave", R"({"$type": "QuestsDataVariable", "saveID": "quests", "dataContainerDefinition": "data/progress"})");
        // The number in the name is the goal, and the reward is ten times that: q3 needs 3 gems
        // and pays 30 coins.
        for (int goal : {1, 2, 3, 4, 5, 6}) WriteQuest("q" + std::to_string(goal), goal);
        // The daily category of the tests that don't overwrite it: 3 earned gems complete q3
        // alone, 5 complete both quests, for 30 + 50 coins.
        WriteCategory("day", R"("$type": "PeriodicQuestCategoryDefinition", "clear": "ClearAll", "quests": ["data/q3", "data/q5"])");
    }
    // counts is the raw JSON of what the quest counts, and doubled braces are literal ones for
    // fmt. Because the id is listed anew with each call, a test that changes an existing quest
    // writes its asset directly instead.
    void WriteQuest(const std::string& id, int goal, const std::string& counts = R"({"$type": "CurrencyEarned", "currency": "data/gems"})") {
        Write("data/" + id, fmt::format(R"({{"$type": "QuestDefinition", "uniqueID": "{}", "goal": {}, "counts": {},
            "reward": {{"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": {}}}}})",
                                        id, goal, counts, goal * 10));
        AddQuest(id);
    }
    // Rewrites the complete sheet of definitions from the ids collected so far. It doesn't look
    // for duplicates, so call it once per id.
    void AddQuest(const std::string& id) {
        _quests += (_quests.empty() ? "\"data/" : ", \"data/") + id + "\"";
        Write("data/quests", R"({"$type": "QuestDefinitionsTranslator", "definitions": [)" + _quests + "]}");
    }
    // data holds the members without the outer braces. A category may be written again to change
    // it: the search includes both quotation marks, so "data/day" is listed once and isn't
    // confused with "data/days". The services are rewritten with the collected list, so a test
    // that needs another order or selection calls WriteServices afterwards.
    void WriteCategory(const std::string& id, const std::string& data) {
        Write("data/" + id, "{" + data + R"(, "uniqueID": ")" + id + "\"}");
        if (_categories.find("\"data/" + id + "\"") == std::string::npos) _categories += (_categories.empty() ? "\"data/" : ", \"data/") + id + "\"";
        WriteServices(_categories);
    }
    // The list passed here isn't remembered: the next WriteCategory replaces it by the collected
    // one.
    void WriteServices(const std::string& categories) {
        Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ControlExpressionsManager",
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"},
            {"$type": "QuestManager", "data": "data/questsSave", "categories": [)" +
                                       categories + R"(]}, "QuestsAnalyticsModule",
            {"$type": "SeasonalityManager", "data": "data/seasonsSave"}]})");
    }

    static QuestCategoryInstance& Category(const std::string& id = "day") {
        return Engine::Assets::Load<AQuestCategoryDefinition>("data/" + id)->RunningCategory();
    }
    // Gives each quest as id, progress and mark, followed by a space: "!" is claimable, "." is
    // claimed, and no mark means neither. In "q3 3/3! q5 4/5 ", the reward of q3 is waiting. A
    // category without quests gives an empty string.
    static std::string Text(const QuestCategoryInstance& category) {
        std::string text;
        for (const Quest& quest : category.CurrentQuests()) {
            text += fmt::format("{} {}{} ", quest->Definition()->UniqueID(), quest->ProgressText(),
                                quest->IsClaimable() ? "!"
                                : quest->IsClaimed() ? "."
                                                     : "");
        }
        return text;
    }
    static std::string Day() { return Text(Category()); }
    void Earn(int amount) { Money().AddCurrency({gems, double(amount)}); }
    // Returns the coins in all letters.
    static int CoinsInLetters() {
        int sum = 0;
        for (const auto& letter : Core::AGame::Service<News::NewsManager>()->NewsInstances()) {
            // Expects each letter to carry a reward made of currencies alone, as both lookups are
            // used directly. The currency isn't compared, so the rewards must be coins.
            Rewards::MultiRewardInstance gifts(letter->TryGetComponent<News::RewardInstanceNewsComponent>()->Reward());
            for (const auto& gift : gifts.Rewards()) sum += Engine::As<Rewards::ACurrencyRewardInstance>(gift.get())->CurrencyAmount().Value();
        }
        return sum;
    }

private:
    std::string _quests, _categories;
};

TEST_F(QuestsTest, CountUpToTheirGoalAndPayOnce) {
    Restart();
    EXPECT_EQ(Day(), "q3 0/3 q5 0/5 ");
    Earn(2);
    Money().SpendCurrency({gems, 2});
    EXPECT_EQ(Day(), "q3 2/3 q5 2/5 ");
    Earn(2);
    EXPECT_EQ(Day(), "q3 3/3! q5 4/5 ");
    Restart();
    Earn(9);
    EXPECT_EQ(Day(), "q3 3/3! q5 5/5! ");

    // A listener tries to claim the reward again.
    Quest quest = Category().CurrentQuests().front();
    int tries = 0;
    // The signal arrives while the first claim is still running. The quest has to count as claimed
    // before it is sent, or the inner TryClaim would pay another 30 coins.
    Claimer().RewardClaimedSignal.AddListener([&](const auto&, bool, const auto&) { tries += quest->TryClaim(); });
    EXPECT_TRUE(quest->TryClaim());
    EXPECT_FALSE(quest->TryClaim());
    EXPECT_EQ(tries, 0);
    EXPECT_EQ(Balance(coins), 30);
    Restart();
    EXPECT_EQ(Day(), "q3 3/3. q5 5/5! ");
    EXPECT_EQ(Balance(coins), 30);
}

TEST_F(QuestsTest, ReportTheirRewardsToAnalytics) {
    Restart();
    auto& analytics = Analytics::ListenToAnalytics();
    Earn(3);
    Category().CurrentQuests().front()->TryClaim();
    Frame();
    ASSERT_EQ(analytics.received.size(), 1);
    EXPECT_THAT(analytics.received.front(), testing::AllOf(testing::StartsWith("economy_earn"),
                                                           testing::HasSubstr(R"("source_id":"q3","source_detail":"day","rewards":"coins:30")")));
}

TEST_F(QuestsTest, StayClaimableIfTheRewardCannotBeGranted) {
    // This economy has wallets and a claimer but nothing that grants a currency reward, so the
    // claim below fails.
    Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"}, "GlobalRewardClaimer"]})");
    Restart();
    Earn(5);
    // A failed claim must leave the quest as it was, so that the player can try again later.
    EXPECT_FALSE(Category().CurrentQuests().front()->TryClaim());
    EXPECT_EQ(Day(), "q3 3/3! q5 5/5! ");
}

TEST_F(QuestsTest, ResetDailyAndSendUnclaimedRewardsByLetter) {
    // It is 22:00 now, so the two steps below end one second before and one second after midnight.
    wallClock += 22h;
    Restart();
    Earn(3);
    Later(2h - 1s);
    EXPECT_EQ(Day(), "q3 3/3! q5 3/5 ");
    Later(2s);
    EXPECT_EQ(Day(), "q3 0/3 q5 0/5 ");
    EXPECT_EQ(CoinsInLetters(), 30);
    // The first start of a category counts as a reset, so one change of day makes 2.
    EXPECT_EQ(Category().ResetsCount(), 2);

    // The reset happens while the game is closed.
    Earn(4);
    // Five days that pass at once are a single reset, the third, with 30 coins for q3. The fourth
    // happens at the Restart below: q3 and q5 were both complete, which gives 80.
    Later(days(5));
    Earn(5);
    wallClock += days(3);
    Restart();
    EXPECT_EQ(Day(), "q3 0/3 q5 0/5 ");
    EXPECT_EQ(CoinsInLetters(), 30 + 30 + 80);
    EXPECT_EQ(Category().ResetsCount(), 4);
}

TEST_F(QuestsTest, DoNotSendWorthlessCurrencyByLetter) {
    Restart();
    Earn(5);
    std::vector<Currencies::ABaseCurrencyDefinition*> worthless{coins};
    // 80 coins are due, but the list names the currencies that are dropped instead of being sent.
    Core::AGame::Service<QuestManager>()->EndQuestCategory(Category().Definition(), worthless);
    EXPECT_TRUE(Core::AGame::Service<News::NewsManager>()->NewsInstances().empty());
}

TEST_F(QuestsTest, DoNotResetUntilAClockThatWasSetBackCatchesUp) {
    wallClock += days(20) + 1h;
    Restart();
    Earn(3);
    Category().CurrentQuests().front()->TryClaim();
    // The clock goes back 3 hours, across midnight, then 9 days further, and finally forward to
    // the initial time: -3 - 216 + 219 = 0. None of these starts is on a later day than the last
    // reset. If a different date were enough for a reset, q3 could be claimed repeatedly.
    for (auto turned : {-3h, -24h * 9, 24h * 9 + 3h}) {
        wallClock += turned;
        Restart();
        EXPECT_EQ(Day(), "q3 3/3. q5 3/5 ");
    }
    Later(days(1));
    EXPECT_EQ(Day(), "q3 0/3 q5 0/5 ");
    EXPECT_EQ(CoinsInLetters(), 0);
}

TEST_F(QuestsTest, ResetAtTheIntervalOfTheirCategory) {
    struct Case {
        std::string kind;
        std::vector<int> hours;  // hours after which there are new quests
    };
    // 1 January is a Thursday: the next Monday is 4 days later, the one after it 11. The relative
    // category resets after its first 2 hours and then every 10, and the permanent one not at all.
    const Case cases[] = {
        {R"("$type": "PeriodicQuestCategoryDefinition", "duration": "7.00:00:00", "cyclesStart": "1970-01-05T00:00:00")",
         {4 * 24, 11 * 24}},  // begins on Mondays
        {R"("$type": "RelativeQuestCategoryDefinition", "duration": "10:00:00", "firstDuration": "02:00:00")", {2, 12, 22}},
        {R"("$type": "PermanentQuestCategoryDefinition")", {}},
    };
    auto start = wallClock;
    for (const Case& example : cases) {
        WriteCategory("other", example.kind + R"(, "quests": ["data/q1"])");
        wallClock = start;
        // Each case needs the same start time and no save, or it would continue the category
        // "other" of the previous case.
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Restart();
        std::vector<int> resets;
        // known starts at 1 because the first start already counts as a reset. The loop stops
        // before 12 days are over, so the third Monday, after 18 days, isn't expected.
        for (int hour = 1, known = 1; hour < 12 * 24 && resets.size() < 3; ++hour) {
            Later(1h);
            Frame();
            if (Category("other").ResetsCount() != known) resets.push_back(hour), known = Category("other").ResetsCount();
        }
        EXPECT_EQ(resets, example.hours) << example.kind;
        application.reset();
    }
}

TEST_F(QuestsTest, PointTrackGrantsItsStepsForClaimedQuests) {
    Write("data/ladder", R"({"$type": "QuestPointTrackDefinition", "uniqueID": "ladder", "countsQuestsOf": ["data/day"], "steps": [
        {"goal": 10, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 1}},
        {"goal": 20, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 2}},
        {"goal": 60, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 4}}]})");
    AddQuest("ladder");
    WriteCategory("ladders", R"("$type": "PeriodicQuestCategoryDefinition", "clear": "ClearAll", "quests": ["data/ladder"])");
    WriteServices(R"("data/ladders", "data/day")");  // the category of the ladder begins before the category whose quests the ladder counts
    Restart();
    Earn(5);
    auto track = std::dynamic_pointer_cast<QuestPointTrack>(Category("ladders").CurrentQuests().front());
    EXPECT_FALSE(track->IsClaimable());
    // Iterates over a copy, here and in other tests, because a claim may change the list of the
    // category while the loop runs.
    for (const Quest& quest : Quests(Category().CurrentQuests())) quest->TryClaim();
    EXPECT_EQ(track->Count(), 20);
    // Each claimed quest gave 10 points. Progress is the share of steps reached, 2 of 3, not the
    // share of points, which would be 20 / 60.
    EXPECT_FLOAT_EQ(track->Progress(), 2 / 3.f);
    // A step can be claimed before the ones below it. Step 1 pays 2 coins on top of 30 + 50 from
    // the quests; step 2 is out of reach until 60 points.
    EXPECT_TRUE(track->TryClaimStep(1));
    EXPECT_FALSE(track->TryClaimStep(1));
    EXPECT_FALSE(track->TryClaimStep(2));
    EXPECT_EQ(Balance(coins), 82);
    Restart();
    track = std::dynamic_pointer_cast<QuestPointTrack>(Category("ladders").CurrentQuests().front());
    EXPECT_THAT((std::vector{track->StateOfStep(0), track->StateOfStep(1), track->StateOfStep(2)}),
                ElementsAre(ClaimState::Claimable, ClaimState::Claimed, ClaimState::NotClaimable));
    Later(days(1));
    EXPECT_EQ(Text(Category("ladders")), "ladder 0 ");
    // Step 0 was reached but not claimed, so its single coin is sent.
    EXPECT_EQ(CoinsInLetters(), 1);
}

TEST_F(QuestsTest, PointTrackDoesNotCountItsOwnStepsAndPaysTheShownReward) {
    // The amount is random. With such a wide range, a reward that was rolled again for the payment
    // would almost certainly differ from the one shown.
    const std::string reward = R"("reward": {"$type": "RangeCurrencyRewardPreset", "currency": "data/coins", "minAmount": 1, "maxAmount": 1000000})";
    Write("data/ladder", R"({"$type": "QuestPointTrackDefinition", "uniqueID": "ladder", "countsQuestsOf": ["data/day"], "steps": [
        {"goal": 10, )" + reward +
                             R"(}, {"goal": 10, )" + reward + R"(}, {"goal": 20, )" + reward + "}]}");
    AddQuest("ladder");
    // The track is in the category it counts, so its own claims would give it points if they
    // weren't left out.
    WriteCategory("day", R"("$type": "PeriodicQuestCategoryDefinition", "quests": ["data/q3", "data/ladder"])");
    Restart();
    Earn(3);
    Category().CurrentQuests().front()->TryClaim();
    auto track = std::dynamic_pointer_cast<QuestPointTrack>(Category().CurrentQuests().back());
    auto shown = [&](int step) { return Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(track->RewardOfStep(step)).at(0).Value(); };
    // Read before the claim, since the amounts shown to the player are the ones that have to be
    // paid. It includes step 1, whose goal of 10 is the same as that of step 0.
    int expected = Balance(coins) + shown(0) + shown(1);
    EXPECT_TRUE(track->TryClaimStep(0));
    EXPECT_EQ(Balance(coins), expected) << "Steps with the same goal are claimed together";
    EXPECT_EQ(track->Count(), 10);
}

TEST_F(QuestsTest, GoalIsTheNumberOfNamedStagesAndWeekdays) {
    // No goal is given here, so it follows from what is counted. The repeated stage 3 counts once,
    // which makes 2, as Saturday and Sunday do.
    Write("data/nights", R"({"$type": "QuestDefinition", "uniqueID": "nights", "counts": {"$type": "StagesCompleted", "stages": [3, 3, 5]}})");
    Write("data/weekend",
          R"({"$type": "QuestDefinition", "uniqueID": "weekend", "counts": {"$type": "WeekdaysPlayed", "days": "Saturday, Sunday"}})");
    Restart();
    for (const char* id : {"data/nights", "data/weekend"}) EXPECT_EQ(Engine::Assets::Load<QuestDefinition>(id)->Goal(), 2) << id;
}

TEST_F(QuestsTest, ChainsCarryExcessProgressOverToTheNextQuest) {
    WriteQuest("other", 2, R"({"$type": "CurrencySpent", "currency": "data/gems"})");
    WriteCategory("chains", R"("$type": "PermanentQuestCategoryDefinition", "generate": {"$type": "MultiTrackQuestGenerateStrategy", "tracks": [
        ["data/q1", "data/q4", "data/q6"], ["data/q2", "data/other"]]})");
    Restart();
    auto chains = [] { return Category("chains").CurrentQuests(); };
    EXPECT_EQ(Text(Category("chains")), "q1 0/1 q2 0/2 ");
    // In the first chain, q1 takes 1 of the 7 gems, q4 takes 4, and 2 remain for q6. In the
    // second, q2 takes 2, but the other 5 can't pass to a quest that counts spent gems.
    Earn(7);
    EXPECT_EQ(Text(Category("chains")), "q1 1/1! q2 2/2! q4 4/4! q6 2/6 other 0/2 ");
    // Each chain shows its first unclaimed quest, even if later ones are complete.
    EXPECT_THAT(Category("chains").ShownQuests(), ElementsAre(chains()[0], chains()[1]));
    chains()[0]->TryClaim();
    Restart();
    EXPECT_EQ(Text(Category("chains")), "q1 1/1. q2 2/2! q4 4/4! q6 2/6 other 0/2 ");
    EXPECT_EQ(Category("chains").ShownQuests().front()->Definition()->UniqueID(), "q4");

    // Fills q6 exactly, 2 + 4 = 6, so nothing is left over for q3, which the update appends.
    Earn(4);
    WriteCategory("chains", R"("$type": "PermanentQuestCategoryDefinition", "generate": {"$type": "MultiTrackQuestGenerateStrategy", "tracks": [
        ["data/q1", "data/q4", "data/q6", "data/q3"]]})");
    Restart();
    EXPECT_EQ(Text(Category("chains")), "q1 1/1. q2 2/2! q4 4/4! q6 6/6! other 0/2 q3 0/3 ") << "An update made the chain longer";
    EXPECT_THAT(Category("chains").ShownQuests(), ElementsAre(chains()[2], chains()[1])) << "The second quest is in no chain any more";
    chains()[1]->TryClaim();
    EXPECT_THAT(Category("chains").ShownQuests(), ElementsAre(chains()[2]));
}

TEST_F(QuestsTest, AchievementsGrantTheirStepsInOrder) {
    Write("data/deed",
          R"({"$type": "AchievementDefinition", "uniqueID": "deed", "counts": {"$type": "CurrencyEarned", "currency": "data/gems"}, "steps": [
        {"goal": 10, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 1}},
        {"goal": 50, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 2}},
        {"goal": 100, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 3}}]})");
    AddQuest("deed");
    WriteCategory("deeds", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/deed"])");
    Restart();
    // 60 gems reach the steps at 10 and 50. The text shows the next unclaimed step, so it moves on
    // with each successful claim, and the third claim does nothing at 60/100. That pays 1 + 2
    // coins.
    Earn(60);
    std::string news;
    for (int claims = 0; claims < 3; ++claims) {
        news += Text(Category("deeds"));
        Category("deeds").CurrentQuests().front()->TryClaim();
    }
    EXPECT_EQ(news, "deed 10/10! deed 50/50! deed 60/100 ");
    EXPECT_EQ(Balance(coins), 3);
    auto* save = Engine::Assets::Load<QuestsDataVariable>("data/questsSave");
    // The save lists the goals of the claimed steps. The loop below puts a number in place of this
    // list, a form that loading has to accept too: 1 and 2 are the number of claimed steps, and
    // the negative number counts as none.
    std::string text = *save->TrySerializeData(), marks = R"("clmRw":[10,50])";
    ASSERT_NE(text.find(marks), text.npos) << text;
    for (auto [older, shown] : {std::pair{R"("clmd":-7)", "deed 10/10! "}, {R"("clmd":1)", "deed 50/50! "}, {R"("clmd":2)", "deed 60/100 "}}) {
        save->TryLoadDataFromExternalString(std::string(text).replace(text.find(marks), marks.size(), older), DirtyFlag::OnEndOfFrame);
        EXPECT_EQ(Text(Category("deeds")), shown);
    }
    // The achievement stays in front although the new list names q1 first: existing quests keep
    // their place, and new ones are appended. Progress ends at the last goal, 100.
    WriteCategory("deeds", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/q1", "data/deed"])");
    Restart();
    Earn(500);
    EXPECT_EQ(Text(Category("deeds")), "deed 100/100! q1 1/1! ");
}

TEST_F(QuestsTest, RandomQuestsAreUniqueAndDifferFromYesterdays) {
    // Six quests, three a day: the archive holds the three of yesterday, so today's have to be the
    // other three.
    WriteCategory("day", R"("$type": "PeriodicQuestCategoryDefinition", "clear": "ClearAll", "archiveSize": 3,
        "generate": {"$type": "RandomQuestGenerateStrategy", "amount": 3}, "swap": {"$type": "RandomQuestGenerateStrategy"},
        "quests": ["data/q1", "data/q2", "data/q3", "data/q4", "data/q5", "data/q6"])");
    Restart();
    auto today = [] {
        std::set<AQuestDefinition*> quests;
        for (const Quest& quest : Category().CurrentQuests()) quests.insert(quest->Definition());
        return quests;
    };
    for (int day = 0; day < 20; ++day) {
        auto yesterday = today();
        ASSERT_EQ(yesterday.size(), 3);
        Later(days(1));
        for (auto* quest : today()) EXPECT_FALSE(yesterday.contains(quest));
    }

    // Keeps the quest beyond the swap, as an open window might. A replaced quest must not pay,
    // even though 6 gems would complete any of the six.
    Quest unwanted = Category().CurrentQuests()[1];
    auto before = today();
    Category().SwapQuest(unwanted);
    EXPECT_FALSE(before.contains(Category().CurrentQuests()[1]->Definition()));
    EXPECT_EQ(today().size(), 3);
    EXPECT_FALSE(Category().CanSwapQuest()) << "Once a day";
    Earn(6);
    EXPECT_FALSE(unwanted->TryClaim());
    Later(days(1));
    EXPECT_TRUE(Category().CanSwapQuest());
    Earn(6);
    Quest done = Category().CurrentQuests()[1];
    Category().SwapQuest(done);
    EXPECT_EQ(Category().CurrentQuests()[1], done) << "A completed quest must not be swapped";
}

TEST_F(QuestsTest, RemoteDataCanChangeTheRulesOfACategory) {
    Restart();
    auto& definition = *Engine::Assets::Load<AQuestCategoryDefinition>("data/day");
    Engine::JsonSerializer remote(Saving::SaveSerializer::CreateSettings());
    // Lists in the remote data replace those of the definition; otherwise "quests": ["q2"] would
    // be added to q3 and q5.
    remote.settings.replaceLists = true;
    const std::pair<const char*, const char*> changes[] = {
        {R"({"gen_strategy": {"$type": "qgen_none"}})", ""},
        {R"({"gen_strategy": {"$type": "qgen_all"}})", "q3 q5 "},
        {R"({"gen_strategy": {"$type": "qgen_multitrack", "tracks": [{"quests": ["q1", "q2"]}, {"quests": ["q4"]}]}})", "q1 q4 "},
        {R"({"gen_strategy": {"$type": "qgen_conditional", "strategies": [{"cnd": null, "strategy": {"$type": "qgen_specific", "quests": ["q6"]}}]}})",
         "q6 "},
        {R"({"quests": ["q2"], "gen_strategy": {"$type": "qgen_random_unique"}})", "q2 "},
        {R"({"gen_ctx": {"$type": "qCtx_amt", "amt": 0}})", ""},
    };
    for (const auto& [change, expected] : changes) {
        // The changes add up in the same definition, so their order matters: the amount 0 of the
        // last one applies to the random strategy set before it. ResetQuests then generates quests
        // by the new rules.
        remote.Populate(change, definition);
        Category().ResetQuests();
        std::string quests;
        for (const Quest& quest : Category().CurrentQuests()) quests += quest->Definition()->UniqueID() + " ";
        EXPECT_EQ(quests, expected) << change;
    }
    EXPECT_FALSE(Category().CanSwapQuest());
    remote.Populate(R"({"allow_swap": true, "duration": "12:00:00", "start_date": "2026-01-01T05:00:00"})", definition);
    EXPECT_TRUE(Category().CanSwapQuest());
    // Periods of 12 hours from 05:00 end at 17:00 and 05:00, so the first reset after 06:00 is at
    // 17:00.
    auto& timed = dynamic_cast<ATimedQuestCategoryDefinition&>(definition);
    EXPECT_EQ(timed.NextResetAfter({2026y / 1 / 1, 6h, DateTimeKind::Local})->ToLocal().ticks, DateTime(2026y / 1 / 1, 17h).ticks);
}

TEST_F(QuestsTest, CompletedGroupRestartsUpToTheMaximumCount) {
    WriteCategory("other", R"("$type": "PeriodicQuestCategoryDefinition", "clear": "ClearAll", "quests": ["data/q1"])");
    // The group is complete when the quests of both categories are claimed. Its controller may
    // then reset it twice, and stores the count in a persistent variable, so the limit holds
    // across the restarts in the loop.
    Write("data/group", R"({"$type": "QuestCategoryGroup", "categories": ["data/day", "data/other"]})");
    Write("data/count", R"({"$type": "PersistentIntVariable", "saveID": "count", "dataContainerDefinition": "data/progress"})");
    Write(
        "templates/group",
        R"({"components": [{"$type": "QuestCategoryGroupResetController", "categoryGroup": "data/group", "maxResetsCount": 2, "resetsCount": "data/count"}]})");
    std::string news;
    for (int round = 0; round < 3; ++round) {
        Restart();
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/group"));
        Earn(5);
        for (const Quest& quest : Quests(Category().CurrentQuests())) quest->TryClaim();
        Frame();
        EXPECT_EQ(Day(), "q3 3/3. q5 5/5. ") << "Another category of the group isn't completed";
        Category("other").CurrentQuests().front()->TryClaim();
        Frame();
        Frame();
        news += Day() + Text(Category("other"));
    }
    // The first two rounds end with fresh quests; in the third the limit is reached, and the
    // claimed quests stay.
    EXPECT_EQ(news, "q3 0/3 q5 0/5 q1 0/1 q3 0/3 q5 0/5 q1 0/1 q3 3/3. q5 5/5. q1 1/1. ");
}

TEST_F(QuestsTest, CloudSaveReplacesTheCurrentQuests) {
    Restart();
    auto* save = Engine::Assets::Load<QuestsDataVariable>("data/questsSave");
    std::string cloud = *save->TrySerializeData();
    Earn(3);
    Quest old = Category().CurrentQuests().front();
    save->TryLoadDataFromExternalString(cloud, DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(Day(), "q3 0/3 q5 0/5 ");
    EXPECT_FALSE(old->TryClaim()) << "An open window may still hold the old quest";
    Earn(4);
    EXPECT_EQ(Day(), "q3 3/3! q5 4/5 ");
    // Inserts an unknown member after the opening brace. It has to come back unchanged when
    // saving, or playing on this device would delete what a newer version has stored.
    save->TryLoadDataFromExternalString(R"({"streak":{"days":3},)" + cloud.substr(1), DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(*save->TrySerializeData(), R"({"streak":{"days":3},)" + cloud.substr(1)) << "A newer version has saved the member streak";

    // Renames the first reward kind in the save to one that can't be resolved. The save keeps the
    // unknown reward, while a claim pays the one of the definition, 30 coins for q3.
    cloud.replace(cloud.find("crcIRew"), 7, "unknown");
    save->TryLoadDataFromExternalString(cloud, DirtyFlag::OnEndOfFrame);
    Earn(4);
    EXPECT_NE(save->TrySerializeData()->find("unknown"), std::string::npos) << "After an update, the quest has this reward again";
    int before = Balance(coins);
    EXPECT_TRUE(Category().CurrentQuests().front()->TryClaim()) << "A kind of reward that this version doesn't know";
    EXPECT_EQ(Balance(coins), before + 30);
    std::string taken = *save->TrySerializeData();
    taken.replace(taken.find("crcIRew"), 7, "unknown");
    save->TryLoadDataFromExternalString(taken, DirtyFlag::OnEndOfFrame);
    EXPECT_FALSE(Category().CurrentQuests().front()->TryClaim()) << "The reward was already claimed";
    EXPECT_EQ(Balance(coins), before + 30);
    save->TryLoadDataFromExternalString(cloud, DirtyFlag::OnEndOfFrame);
    Earn(4);

    auto* wallets = Engine::Assets::Load<Currencies::CurrencySaveVariable>("data/wallets");
    // A wallet save with 4 gems more than the balance after spending. Loading it raises the
    // balance although nothing is earned, so q5 must stay at 4/5.
    std::string rich = *wallets->TrySerializeData();
    Money().SpendCurrency({gems, 4});
    wallets->TryLoadDataFromExternalString(rich, DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(Day(), "q3 3/3! q5 4/5 ") << "Currency from a cloud save doesn't count as earned";
    EXPECT_GE(Balance(gems), 4);
}

TEST_F(QuestsTest, CountDaysWeekdaysChestsAndClaimedQuests) {
    WriteQuest("days", 9, R"({"$type": "DaysPlayed"})");
    WriteQuest("weekend", 2, R"({"$type": "WeekdaysPlayed", "days": "Saturday, Sunday"})");
    WriteQuest("chests", 9, R"({"$type": "ChestsOpened"})");
    WriteQuest("others", 9, R"({"$type": "QuestsClaimed", "categories": ["data/day"]})");
    WriteCategory("many", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/days", "data/weekend", "data/chests", "data/others"])");
    Restart();
    EXPECT_EQ(Text(Category("many")), "days 1/9 weekend 0/2 chests 0/9 others 0/9 ");
    // The first start was on Thursday, 1 January. Here, +48h leads to Saturday and the first +24h
    // to Sunday, each a new day; the other steps end on a day already counted. That makes 3 days
    // and both weekend days.
    for (auto time : {2h, 48h, 1h, 24h, -24h, 24h}) {
        wallClock += time;
        Restart();
    }
    EXPECT_EQ(Text(Category("many")), "days 3/9 weekend 2/2! chests 0/9 others 0/9 ");
    for (auto time : {96h, -48h, 72h}) {  // the clock jumps 4 days ahead, is set back by 2 (no new day counts), then passes the last counted day
        wallClock += time;
        Restart();
    }
    // Two more days: the 8th, after the jump ahead, and the 9th. The 6th lies before the last
    // counted day.
    EXPECT_EQ(Text(Category("many")), "days 5/9 weekend 2/2! chests 0/9 others 0/9 ");
    Rewards::EventChestClaimed chests;
    chests.OpenCount = 4;
    Core::AGame::GlobalEventAggregator().Trigger(chests);
    Earn(3);
    Category().CurrentQuests().front()->TryClaim();
    EXPECT_EQ(Text(Category("many")), "days 5/9 weekend 2/2! chests 4/9 others 1/9 ");
}

TEST_F(QuestsTest, CountPlayedDaysWhileProgressIsLocked) {
    WriteQuest("days", 9, R"({"$type": "DaysPlayed"})");
    // Progress is locked on all three days, as q2 shows, which stays at 0/2 while a gem is earned
    // each day. Days played are counted nevertheless.
    WriteCategory("waiting", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/days", "data/q2"],
        "progressionRequirement": {"$type": "ConditionAsRequirement", "condition":
            {"$type": "CategoryResetsCountCondition", "category": "data/day", "activationRule": "EqualsTo"}})");
    for (int day = 0; day < 3; ++day) {
        Restart();
        Earn(1);
        Frame();
        wallClock += days(1);
    }
    EXPECT_EQ(Text(Category("waiting")), "days 3/9 q2 0/2 ");
}

TEST_F(QuestsTest, AreVisibleOnlyOnTheAllowedWeekdays) {
    const std::string weekend = R"({"$type": "DayOfWeekRequirement", "AllowedWeekdays": "Saturday, Sunday"})";
    Write("data/rest", R"({"$type": "QuestDefinition", "uniqueID": "rest", "visibility": )" + weekend + "}");
    AddQuest("rest");
    WriteCategory("one", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/rest"])");
    WriteCategory("other",
                  R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/q2", "data/rest"], "progressionRequirement": )" + weekend);
    Restart();
    struct Viewer : Engine::Tracked {
        // Notes at each update how many quests of both categories are shown and whether the first
        // quest of "other" can progress.
        void Look() {
            auto& other = Category("other");
            shown =
                fmt::format("{} {} {}", Category("one").ShownQuests().size(), other.ShownQuests().size(), other.CurrentQuests()[0]->CanProgress());
        }
        std::string shown;
    } viewer;
    for (const char* id : {"one", "other"}) Category(id).StateUpdated.AddListener({&viewer, &Viewer::Look});
    for (const char* expected : {"0 1 false", "1 2 true", "0 2 true", "0 1 false"}) {  // the expected state on each day from Friday to Monday
        // Cleared, so that the text can only come from an update sent during this day; without
        // that signal the comparison fails.
        viewer.shown.clear();
        Later(days(1));
        EXPECT_EQ(viewer.shown, expected);
        // Ended on Saturday, "one" shows nothing on Sunday although its quest would be visible,
        // while "other" still has both.
        if (viewer.shown == "1 2 true") Core::AGame::Service<QuestManager>()->EndQuestCategory(Category("one").Definition());
    }
}

TEST_F(QuestsTest, CanUseTheirOwnRowTemplate) {
    for (const char* name : {"Usual", "Special"})
        Write(std::string("templates/") + name, fmt::format(R"({{"name": "{}", "components": ["QuestDisplay"]}})", name));
    Write("templates/List", R"({"name": "List", "components": [
        {"$type": "QuestCategoryDisplay", "category": "data/day", "quests": {"template": "templates/Usual", "parent": "#List"}}]})");
    Write("data/q3", R"({"$type": "QuestDefinition", "uniqueID": "q3", "goal": 3, "counts": {"$type": "CurrencyEarned", "currency": "data/gems"},
        "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 30}, "display": "templates/Special"})");
    Restart();
    auto& list = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/List"));
    auto isNew = [] { return Category().CurrentQuests().front()->IsNew(); };
    EXPECT_TRUE(isNew()) << "The player hasn't seen the list yet";
    list.GetComponent<QuestCategoryDisplay>()->OnShowView(nullptr);
    Frame();
    EXPECT_FALSE(isNew());
    // Names the active children in order, so it tests both the template used and the sorting.
    auto rows = [&] {
        std::string names;
        for (const auto& row : list.Children()) names += row->IsActive() ? row->Name() + " " : "";
        return names;
    };
    EXPECT_EQ(rows(), "Special(Clone) Usual(Clone) ");
    Earn(3);
    Category().CurrentQuests().front()->TryClaim();
    Frame();
    EXPECT_EQ(rows(), "Usual(Clone) Special(Clone) ") << "Claimed quests are shown last";
    Later(days(1));
    EXPECT_EQ(rows(), "Special(Clone) Usual(Clone) ");
}

TEST_F(QuestsTest, CanBeRemovedWithoutNewOnes) {
    WriteCategory("week", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/q2", "data/q4"])");
    Restart();
    Earn(3);
    std::string resets;
    // The first listener runs before new quests replace the old ones, the second afterwards.
    // Clearing must call neither. The later reset starts from nothing, so no quest stands before
    // the arrow.
    Category().QuestsWillReset.AddListener([&] { resets += Day() + "-> "; });
    Category().QuestsReset.AddListener([&] { resets += Day(); });
    auto& manager = *Core::AGame::Service<QuestManager>();
    manager.ClearQuests();
    EXPECT_EQ(Day() + Text(Category("week")), "");
    // 3 gems completed q3 in "day" and q2 in "week"; both rewards are sent when the quests are
    // cleared.
    EXPECT_EQ(CoinsInLetters(), 30 + 20);
    EXPECT_EQ(resets, "");
    EXPECT_EQ(Category().ArchivedCount(), 2);
    manager.ClearArchive();
    EXPECT_EQ(Category().ArchivedCount() + Category("week").ArchivedCount(), 0);
    manager.ResetQuests();
    EXPECT_EQ(resets, "-> q3 0/3 q5 0/5 ");
    EXPECT_EQ(Text(Category("week")), "q2 0/2 q4 0/4 ");
    manager.ClearQuests();
    manager.ClearArchive();
    // Even without quests and archive, the permanent category has to remember that it was cleared
    // and must not generate its quests again.
    Restart();
    EXPECT_EQ(Text(Category("week")), "") << "The same quests would pay again";
}

TEST_F(QuestsTest, StrategyCanRequestFurtherQuests) {
    // Without an amount, the random strategy draws one of the two quests. The signal then asks for
    // another one.
    WriteCategory("day", R"("$type": "PeriodicQuestCategoryDefinition", "quests": ["data/q3", "data/q5"],
        "generate": {"$type": "RandomQuestGenerateStrategy"})");
    Restart();
    EXPECT_EQ(Category().CurrentQuests().size(), 1);
    Category().Definition().GenerateStrategy().MoreQuestsRequested.Dispatch();
    EXPECT_EQ(Category().CurrentQuests().size(), 2);
}

TEST_F(QuestsTest, RowsCanStayWhenTheirQuestIsGone) {
    // The bool goes into the names of the templates and into their JSON, where fmt writes it as
    // true or false.
    for (bool stays : {false, true}) {
        std::string id = fmt::format("templates/row{}", stays);
        Write(id, fmt::format(R"({{"name": "Row", "components": [{{"$type": "QuestDisplay", "state": "#Row", "staysWhenExpired": {}}},
            {{"$type": "MultiStateStageObjectBehaviour", "states": [{{"state": "InProgress"}}, {{"state": "Expired", "targets": ["#Row/Gone"]}}]}}], "children": [{{"name": "Gone"}}]}})",
                              stays));
        Write(id + "s", fmt::format(R"({{"name": "List", "components": [
            {{"$type": "QuestCategoryDisplay", "category": "data/day", "quests": {{"template": "{}", "parent": "#List"}}}}]}})",
                                    id));
        Restart();
        auto& list = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>(id + "s"));
        list.GetComponent<QuestCategoryDisplay>()->OnShowView(nullptr);
        Frame();
        // No quest is left, but both rows remain children of the list: inactive if they don't
        // stay, otherwise in the state Expired, which shows the child Gone.
        Category().ClearQuests();
        Frame();
        ASSERT_EQ(list.Children().size(), 2);
        EXPECT_EQ(list.Children().front()->IsActive(), stays);
        if (stays) EXPECT_TRUE(list.Children().front()->FindChild("Gone")->IsActive());
        Category().ResetQuests();
        Frame();
        EXPECT_TRUE(list.Children().front()->IsActive());
    }
}

TEST_F(QuestsTest, PerformTheClaimActionPassedByTheirRow) {
    // Records the quests at the moment the action runs: q3 must already be claimed by then. A copy
    // refers to the same string, so the result arrives whichever copy is performed, and the string
    // has to outlive them.
    struct Look : Rewards::APerformActionClaimMetadata {
        explicit Look(std::string& seen) : seen(seen) {}
        void PerformAction() override { seen = Day(); }
        Rewards::ClaimMetaData GetCopy() const override { return std::make_shared<Look>(seen); }
        std::string& seen;
    };
    Restart();
    Earn(3);
    std::string seen;
    EXPECT_TRUE(Category().CurrentQuests().front()->TryClaim({}, std::make_shared<Look>(seen)));
    EXPECT_EQ(seen, "q3 3/3. q5 3/5 ");
}

TEST_F(QuestsTest, CountDaysPlayedBeforeTheQuestStarted) {
    Restart();
    // Logins on 1 to 8 January, before the quest exists. The clock then stands on the 9th, so the
    // start that creates the quest adds the ninth day.
    for (int day = 0; day < 8; ++day, wallClock += days(1)) Timer::UniqueLoginDaysHandler::CheckForLogin();
    WriteQuest("days", 10, R"({"$type": "DaysPlayed", "includeEarlier": true})");
    WriteCategory("deeds", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/days"])");
    Restart();
    EXPECT_EQ(Text(Category("deeds")), "days 9/10 ");
    wallClock += days(1);
    Restart();
    EXPECT_EQ(Text(Category("deeds")), "days 10/10! ");
}

// A listener of a quest may end its category, for example because an event ends with its last reward.
TEST_F(QuestsTest, CategoryCanEndWhileItNotifiesListeners) {
    // Is complete on the day it is given, so that notifications can also arise while quests are
    // being generated.
    WriteQuest("atOnce", 1, R"({"$type": "DaysPlayed"})");
    WriteCategory(
        "event", R"("$type": "PeriodicQuestCategoryDefinition", "clear": "ClearAll", "removeClaimedQuests": true, "regenerateOnQuestCompletion": true,
        "swap": {"$type": "RandomQuestGenerateStrategy"}, "generate": {"$type": "RandomQuestGenerateStrategy", "amount": 3},
        "quests": ["data/q1", "data/q2", "data/q3", "data/q4", "data/atOnce"])");
    // Leaves "event" out of the services, since each pass below starts it itself.
    WriteServices("\"data/day\"");
    Restart();
    // Counts notifications of four kinds and ends the category at exactly one of them, the one
    // numbered when.
    struct Ender : Engine::Tracked {
        void Receive() {
            if (++received == when) Core::AGame::Service<QuestManager>()->EndQuestCategory(Category("event").Definition());
        }
        void OnCompleted(const EventQuestCompleted&) { Receive(); }
        void OnClaimed(const EventQuestRewardClaimed&) { Receive(); }
        void OnReplaced(const EventQuestReplaced&) { Receive(); }
        int received = 0, when = 0;
    };
    auto& events = Core::AGame::GlobalEventAggregator();
    int ended = 0;
    // Each pass ends the category one notification later than the pass before, so that adding,
    // swapping, earning, claiming and resetting are interrupted at one point after another.
    for (int when = 1; when < 40; ++when) {
        SCOPED_TRACE(when);
        Ender ender;
        ender.when = when;
        QuestCategoryInstance& event = Category("event");
        event.StateUpdated.AddListener({&ender, &Ender::Receive});
        events.Register<EventQuestCompleted>({&ender, &Ender::OnCompleted});
        events.Register<EventQuestRewardClaimed>({&ender, &Ender::OnClaimed});
        events.Register<EventQuestReplaced>({&ender, &Ender::OnReplaced});
        Core::AGame::Service<QuestManager>()->AddQuestCategory(event.Definition());
        if (!event.CurrentQuests().empty()) event.SwapQuest(event.CurrentQuests().back());
        Earn(2);
        for (const Quest& quest : Quests(event.CurrentQuests())) quest->TryClaim();
        event.ResetQuests();
        Earn(4);
        for (const Quest& quest : Quests(event.CurrentQuests())) quest->TryClaim();
        bool hasEnded = ender.received >= when;
        ended += hasEnded;
        // If the listener ended the category, nothing that happens afterwards may bring it back,
        // not even the reset. Otherwise it has to be running still.
        EXPECT_EQ(event.CurrentQuests().empty() && !event.IsInitialized(), hasEnded);
        // Covers the passes in which the listener didn't end it, so that the next one starts
        // afresh.
        Core::AGame::Service<QuestManager>()->EndQuestCategory(event.Definition());
        Frame();
        // ender lives for one pass, so its listeners are removed before it is destroyed.
        events.Unregister<EventQuestCompleted>({&ender, &Ender::OnCompleted});
        events.Unregister<EventQuestRewardClaimed>({&ender, &Ender::OnClaimed});
        events.Unregister<EventQuestReplaced>({&ender, &Ender::OnReplaced});
        event.StateUpdated.RemoveListener({&ender, &Ender::Receive});
    }
    // With a high number, the notifications run out before it is reached. This makes sure that
    // enough passes did end the category.
    EXPECT_GT(ended, 10);
}

TEST_F(QuestsTest, RemovedClaimedQuestsDoNotReturnAfterARestart) {
    const std::string once = R"("$type": "PermanentQuestCategoryDefinition", "removeClaimedQuests": true, "archiveSize": 1, )";
    WriteCategory("once", once + R"("quests": ["data/q1", "data/q2", "data/q3"])");
    WriteCategory("chain", once + R"("generate": {"$type": "MultiTrackQuestGenerateStrategy", "tracks": [["data/q4", "data/q5"]]})");
    // Each start would offer the removed quests again if they weren't remembered. In the first
    // round, q4 takes 4 of the 6 gems and passes 2 on to q5, which the next round completes.
    for (int start = 0; start < 4; ++start) {
        Restart();
        Earn(6);
        for (const char* id : {"once", "chain"}) {
            for (const Quest& quest : Quests(Category(id).CurrentQuests())) quest->TryClaim();
        }
    }
    EXPECT_EQ(Balance(coins), 60 + 90);
    // More than the archiveSize of 1: claimed quests that were removed have to stay known, or they
    // would return and pay again.
    EXPECT_EQ(Category("once").ArchivedCount(), 3);
    WriteCategory("once", once + R"("quests": ["data/q1", "data/q2", "data/q3", "data/q6"])");
    Restart();
    EXPECT_EQ(Text(Category("once")), "q6 0/6 ");
    Category("once").ResetQuests();
    EXPECT_EQ(Text(Category("once")), "q1 0/1 q2 0/2 q3 0/3 q6 0/6 ") << "An explicit reset restores removed quests";
}

TEST_F(QuestsTest, SendTheRewardIfAnUpdateRemovesACompletedQuest) {
    WriteCategory("old", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/q1", "data/q4", "data/q2"])");
    Restart();
    Earn(2);
    Category("old").CurrentQuests().back()->TryClaim();
    // Bypasses AddQuest, so that q1 and q4 are gone from the definitions. Of these, q1 was
    // complete and is owed 10 coins, while q4 had 2/4. Writing another quest afterwards would
    // bring them back.
    Write("data/quests", R"({"$type": "QuestDefinitionsTranslator", "definitions": ["data/q2", "data/q3", "data/q5"]})");
    WriteCategory("old", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/q2"])");
    // The second start has to find the same 10 coins: the letter is sent once.
    for (int start = 0; start < 2; ++start) {
        Restart();
        EXPECT_EQ(CoinsInLetters(), 10);
        EXPECT_TRUE(Category("old").IsCompletedAndClaimed());
        EXPECT_EQ(Category("old").ShownQuests().size(), 1);
    }
}

TEST_F(QuestsTest, PointTrackCountsQuestsClaimedWhileItWasLocked) {
    Write("data/ladder", R"({"$type": "QuestPointTrackDefinition", "uniqueID": "ladder", "countsQuestsOf": ["data/day"], "steps": [{"goal": 90}]})");
    AddQuest("ladder");
    WriteCategory(
        "ladders",
        R"("$type": "PeriodicQuestCategoryDefinition", "unlockRequirement": {"$type": "Lock", "enabledValue": true}, "quests": ["data/ladder"])");
    Restart();
    Earn(5);
    Quest first = Category().CurrentQuests()[0], second = Category().CurrentQuests()[1];
    first->TryClaim();
    // The first claim was counted while the track was open. The second happens behind the lock and
    // isn't added until the category opens again: 10, then 20.
    Lock::current->SetEnabledValue(false);
    second->TryClaim();
    EXPECT_EQ(Text(Category("ladders")), "ladder 10 ");
    Lock::current->SetEnabledValue(true);
    EXPECT_EQ(Text(Category("ladders")), "ladder 20 ");
    // Ending and adding the category gives a new track, which must not catch up like the reopened
    // one.
    Core::AGame::Service<QuestManager>()->EndQuestCategory(Category("ladders").Definition());
    Core::AGame::Service<QuestManager>()->AddQuestCategory(Category("ladders").Definition());
    EXPECT_EQ(Text(Category("ladders")), "ladder 0 ") << "Quests claimed before the new track started don't count";
}

TEST_F(QuestsTest, RewardsSentByLetterCountAsClaimed) {
    Write("data/ladder", R"({"$type": "QuestPointTrackDefinition", "uniqueID": "ladder", "countsQuestsOf": ["data/day"],
        "steps": [{"goal": 20, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 7}}]})");
    AddQuest("ladder");
    WriteQuest("others", 9, R"({"$type": "QuestsClaimed", "categories": ["data/day"]})");
    WriteQuest("today", 2, R"({"$type": "DaysPlayed"})");
    // Resets at the same midnight as "day". The rewards of q3 and q5 are then sent and count as
    // claimed, which gives the ladder 20 points and its 7 coins, provided that this happens before
    // the ladder itself is replaced.
    WriteCategory("ladders", R"("$type": "PeriodicQuestCategoryDefinition", "clear": "ClearAll", "quests": ["data/ladder", "data/today"])");
    WriteCategory("long", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/others"])");
    // Both orders are tested, because the result must not depend on which category is reset first.
    for (const char* order : {R"("data/ladders", "data/long", "data/day")", R"("data/day", "data/ladders", "data/long")"}) {
        WriteServices(order);
        for (bool isAway : {false, true}) {
            SCOPED_TRACE(fmt::format("{} {}", order, isAway));
            Restart();
            // The saves continue from pass to pass, so results are compared with the state before.
            // substr(7) skips "others ", and stoi stops at the slash. Four passes add 2 each, and
            // 8 stays below the goal of 9.
            int coinsBefore = CoinsInLetters(), claimed = std::stoi(Text(Category("long")).substr(7));
            Earn(5);
            Frame();
            isAway ? (wallClock += days(1), Restart()) : Later(days(1));
            EXPECT_EQ(CoinsInLetters() - coinsBefore, 30 + 50 + 7);
            EXPECT_EQ(Text(Category("ladders")), "ladder 0 today 1/2 ");
            EXPECT_EQ(Text(Category("long")), fmt::format("others {}/9 ", claimed + 2));
        }
    }
}

TEST_F(QuestsTest, CountOnceIfAListenerTogglesTheirLock) {
    WriteQuest("others", 9, R"({"$type": "QuestsClaimed", "categories": ["data/day"]})");
    WriteCategory("locked", R"("$type": "PermanentQuestCategoryDefinition", "unlockRequirement": {"$type": "Lock", "enabledValue": true},
        "quests": ["data/q6", "data/others"])");
    Restart();
    // Toggling the lock updates the category, which calls this listener again; the limit ends that
    // recursion. A quest that started counting anew with each opening could count the same gems or
    // claims twice.
    auto toggle = [toggles = std::make_shared<int>()] {  // the counter is shared, because this listener exists until the game ends
        if (++*toggles > 9) return;
        Lock::current->SetEnabledValue(false);
        Lock::current->SetEnabledValue(true);
    };
    Category("locked").StateUpdated.AddListener(toggle);
    Earn(5);
    for (const Quest& quest : Quests(Category().CurrentQuests())) quest->TryClaim();
    EXPECT_EQ(Text(Category("locked")), "q6 5/6 others 2/9 ");
}

// An operator locks the category: first while the game runs, then while it is closed.
TEST_F(QuestsTest, CanBeClaimedWhileTheirCategoryIsLocked) {
    auto writeLocked = [this](bool isOpen) {
        WriteCategory("locked", fmt::format(R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/q1", "data/q3", "data/q5"],
            "unlockRequirement": {{"$type": "Lock", "enabledValue": {}}})",
                                            isOpen));
    };
    auto claimAll = [] {
        int claimed = 0;
        for (const Quest& quest : Quests(Category("locked").CurrentQuests())) claimed += quest->TryClaim();
        return claimed;
    };
    WriteQuest("others", 9, R"({"$type": "QuestsClaimed", "categories": ["data/locked"]})");
    WriteCategory("day", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/others"])");
    writeLocked(true);
    Restart();
    Earn(1);
    Lock::current->SetEnabledValue(false);
    // Isn't counted, because the category is locked. Claiming q1, completed before, works
    // nevertheless.
    Earn(1);
    EXPECT_EQ(claimAll(), 1);
    EXPECT_EQ(Text(Category("locked")), "q1 1/1. q3 1/3 q5 1/5 ");
    Lock::current->SetEnabledValue(true);
    Earn(2);
    EXPECT_EQ(Text(Category("locked")), "q1 1/1. q3 3/3! q5 3/5 ");

    writeLocked(false);
    Restart();
    Earn(1);
    // Kept across the load below, which creates new quests from the same data. Only the new
    // instance of q3 may pay, or the reward could be claimed twice.
    Quest old = Category("locked").CurrentQuests()[1];
    auto* save = Engine::Assets::Load<QuestsDataVariable>("data/questsSave");
    save->TryLoadDataFromExternalString(*save->TrySerializeData(), DirtyFlag::OnEndOfFrame);
    EXPECT_FALSE(old->TryClaim()) << "A save from the cloud has replaced this quest";
    EXPECT_EQ(claimAll(), 1);
    Lock::current->SetEnabledValue(true);
    Earn(1);
    EXPECT_EQ(Text(Category("locked")), "q1 1/1. q3 3/3. q5 4/5 ");
    EXPECT_EQ(Balance(coins), 10 + 30);
    EXPECT_EQ(Day(), "others 2/9 ");
}

TEST_F(QuestsTest, CountOnlyTheSpecifiedEnemies) {
    Write("data/ogre", R"({"$type": "EnemyDefinition"})");
    Write("data/imp", R"({"$type": "EnemyDefinition"})");
    WriteQuest("hunt", 9, R"({"$type": "EnemiesDefeated", "enemies": ["data/ogre"]})");
    // An empty list of classes matches no enemy rather than every enemy.
    WriteQuest("nobody", 9, R"({"$type": "EnemiesDefeated", "classes": []})");
    WriteCategory("day", R"("$type": "PeriodicQuestCategoryDefinition", "quests": ["data/hunt", "data/nobody"])");
    Restart();
    Entities::Level::RunEndedEvent event;
    event.Run = std::make_shared<Entities::Level::RunInstance>(nullptr);
    // The kills are collected in the run and counted when the event of its end arrives: two ogres,
    // while the imp counts for neither quest.
    for (const char* enemy : {"data/ogre", "data/imp", "data/ogre"})
        event.Run->RegisterKill(*Engine::Assets::Load<Entities::Level::EnemyDefinition>(enemy));
    Core::AGame::GlobalEventAggregator().Trigger(event);
    EXPECT_EQ(Day(), "hunt 2/9 nobody 0/9 ");
}

// A hard night only counts when it is over, because its price is returned if the game ends before the battle.
TEST_F(QuestsTest, CountAHardStageWhenItEnds) {
    using namespace Entities::Level;
    WriteQuest("hard", 3, R"({"$type": "HardStagesPlayed"})");
    WriteQuest("stars", 3, R"({"$type": "StagesCompleted", "minStars": 3})");
    WriteCategory("day", R"("$type": "PeriodicQuestCategoryDefinition", "quests": ["data/hard", "data/stars"])");
    Restart();
    // The normal run comes first and must not count, neither at its start nor at its end. The hard
    // one still shows 0/3 after its start and counts once it has ended.
    for (StageDiffMode mode : {StageDiffMode::Normal, StageDiffMode::Hard}) {
        auto run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>(nullptr, 0, mode));
        RunStartedEvent begun;
        begun.Run = run;
        Core::AGame::GlobalEventAggregator().Trigger(begun);
        EXPECT_EQ(Day(), "hard 0/3 stars 0/3 ");
        run->DispatchRunEndedEvent(nullptr);
    }
    EXPECT_EQ(Day(), "hard 1/3 stars 0/3 ");
    // 2 stars are below the minimum of 3, so one of these two wins counts.
    for (int stars : {2, 3}) {
        RunEndedEvent won;
        won.Run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>(nullptr, stars));
        won.Run->Result = RunResultType::Win;
        won.AchievedStars = stars;
        Core::AGame::GlobalEventAggregator().Trigger(won);
    }
    EXPECT_EQ(Day(), "hard 1/3 stars 1/3 ");
}

TEST_F(QuestsTest, CountCompletedVideoAds) {
    WriteQuest("videos", 2, R"({"$type": "VideosWatched"})");
    // Starts at 3 of 9 days. The day on which it is given is included, or the text would show 4.
    WriteQuest("given", 9, R"({"$type": "DaysPlayed", "daysGiven": 3})");
    WriteCategory("many", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/videos", "data/given"])");
    Restart();
    auto& videos = Engine::StageObject::Create("Videos").AddComponent<Adverts::Videos>();
    Core::AGame::RegisterService<Adverts::IAds>(&videos);
    for (bool watches : {false, true}) {
        videos.watches = watches;
        Orvo::Adverts::WatchVideo("anywhere");
        for (int i = 0; i < 9; ++i) Frame(0.3);
        EXPECT_EQ(Text(Category("many")), watches ? "videos 1/2 given 3/9 " : "videos 0/2 given 3/9 ");
    }
}

TEST_F(QuestsTest, ChainsContinueAfterAnInstantlyCompletedQuest) {
    WriteQuest("today", 1, R"({"$type": "DaysPlayed"})");
    WriteQuest("nothing", 0);
    // "today" is complete at its start and "nothing" has a goal of 0, so the chain has to go on
    // until it reaches a quest that is still open, without waiting for further progress.
    WriteCategory("chain", R"("$type": "PermanentQuestCategoryDefinition",
        "generate": {"$type": "MultiTrackQuestGenerateStrategy", "tracks": [["data/today", "data/nothing", "data/q1"]]})");
    Restart();
    EXPECT_EQ(Text(Category("chain")), "today 1/1! nothing 0/0! q1 0/1 ");
}

// The player changes the clock many times. Each new day and each new week must start new quests exactly once.
TEST_F(QuestsTest, ResetOncePerDayIfTheClockIsChangedOften) {
    WriteCategory(
        "week",
        R"("$type": "PeriodicQuestCategoryDefinition", "duration": "7.00:00:00", "cyclesStart": "1970-01-05T00:00:00", "quests": ["data/q1"])");
    Restart();
    // A fixed seed, so a failure occurs again at the same turn.
    std::mt19937 random(3);
    auto daysNow = [&] { return std::chrono::floor<days>(wallClock.time_since_epoch()).count(); };
    // Day 0 of the epoch was a Thursday. Adding 3 moves the change of week to Monday, as in
    // cyclesStart: day 3 gives 6 / 7 = 0, and day 4, a Monday, gives 7 / 7 = 1.
    auto weeksNow = [&] { return (daysNow() + 3) / 7; };
    long day = daysNow(), week = weeksNow(), newDays = 0, newWeeks = 0;
    for (int turn = 0; turn < 60; ++turn) {
        // About two thirds of the turns add 12 hours, the others between -120 and 119. The cast
        // comes before the subtraction, which would wrap around with unsigned numbers.
        auto time = random() % 3 ? 12h : std::chrono::hours(static_cast<int>(random() % 240) - 120);
        if (random() % 2) Later(time);
        else wallClock += time, Restart();
        Frame();
        Frame();
        // day keeps the latest day reached so far, and a turn counts if it gets beyond it. Going
        // from day 10 back to 8 adds nothing and keeps 10, and 12 then adds one, although 11 was
        // skipped.
        newDays += daysNow() > std::exchange(day, std::max<long>(day, daysNow()));
        newWeeks += weeksNow() > std::exchange(week, std::max<long>(week, weeksNow()));
        ASSERT_EQ(Category().ResetsCount(), 1 + newDays) << turn;
        ASSERT_EQ(Category("week").ResetsCount(), 1 + newWeeks) << turn;
    }
    EXPECT_GT(newDays, 10);
}

TEST_F(QuestsTest, SerializeOnlyChangedQuestsIfTheArchiveIsLarge) {
    WriteCategory("old", R"("$type": "PeriodicQuestCategoryDefinition", "archiveSize": 10000, "clear": "ClearAll", "quests": ["data/q6"])");
    Restart();
    for (int i = 0; i < 10000; ++i) Category("old").ResetQuests();
    // Counts how many quest definitions are written, which shows how many quests are serialized
    // anew. Read isn't needed, as nothing is loaded with it.
    struct Counter : Engine::ReferenceConverter<AQuestDefinition> {
        void Write(Engine::JsonWriter& writer, AQuestDefinition* quest) override { writer.Text(quest->SaveID()), ++written; }
        AQuestDefinition* Read(const Engine::JsonReader&, const Engine::ClassInfo&) override { return nullptr; }
        int written = 0;
    };
    auto counter = std::make_shared<Counter>();
    Engine::JsonSerializer serializer = Saving::SaveSerializer::Global();
    serializer.settings.AddConverter(counter, true);
    auto write = [&] {
        std::string save;
        for (const char* id : {"day", "old"}) Core::AGame::Service<QuestManager>()->DataOf(Category(id).Definition())->AppendTo(save, serializer);
        EXPECT_GT(save.size(), 10000 * 2);
        return std::exchange(counter->written, 0);
    };
    // Marks the history as changed, so the first write has to go through the whole archive.
    Core::AGame::Service<QuestManager>()->DataOf(Category("old").Definition())->ChangeHistory();
    EXPECT_GT(write(), 10000);
    // One gem changes q3, q5 and q6. The text of the 10000 archived quests must be reused, yet the
    // size check above still requires it in the save.
    Earn(1);
    EXPECT_EQ(write(), 3) << "the quests of both categories that counted it";
    Category("old").CurrentQuests().front()->SetDirty(DirtyFlag::WithinOneSecond);
    EXPECT_EQ(write(), 1);
    Restart();
    EXPECT_EQ(Category("old").Archive().size(), 10000);
}

// A year with a season every four weeks. Each run starts its quests from the beginning, regardless of the previous one.
TEST_F(QuestsTest, RestartWithEachSeason) {
    // Written without WriteCategory, so it isn't in the list of the quest manager: the season
    // module starts and ends it.
    Write("data/seasonal", R"({"$type": "PermanentQuestCategoryDefinition", "uniqueID": "seasonal", "quests": ["data/q4"]})");
    Write("data/questModule", R"({"$type": "SeasonModuleID", "uniqueID": "questModule"})");
    Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/questModule"]})");
    WriteSeason(
        "fair",
        R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "25.00:00:00", "cooldown": "3.00:00:00"})",
        R"({"$type": "SeasonalQuestModule", "id": "data/questModule", "questCategories": ["data/seasonal"]})");
    wallClock += 1h;
    for (int season = 0; season < 13; ++season) {
        SCOPED_TRACE(season);
        if (season % 3 != 1) Restart();
        else Later(0s);
        ASSERT_EQ(Text(Category("seasonal")), "q4 0/4 ");
        Earn(2);
        for (bool isOpen : {false, true}) {
            SetOpen("fair", isOpen);
            Restart();
            ASSERT_EQ(Text(Category("seasonal")), isOpen ? "q4 2/4 " : "") << "An operator closes the season, and opens it again";
        }
        // At this date the season hasn't begun. Its quests must not be lost, and come back with
        // 2/4 when the clock is right again.
        auto today = std::exchange(wallClock, std::chrono::sys_days(std::chrono::January / 1 / 2020));
        Restart();
        wallClock = today;
        Restart();
        ASSERT_EQ(Text(Category("seasonal")), "q4 2/4 ") << "The battery was empty, so the clock started in 2020";
        Earn(2);
        // Claimed in the seven even seasons from 0 to 12, hence 7 * 40 coins at the end. In the
        // odd ones the completed quest stays unclaimed and is sent by letter.
        if (season % 2 == 0) Category("seasonal").CurrentQuests().front()->TryClaim();
        if (season % 4 == 3) {  // the player is away for three seasons
            wallClock += days(28 * 3);
            continue;
        }
        // Leads into the cooldown, which lasts from day 25 to 28; the 2 days further down lead to
        // the next run.
        Later(days(26));
        EXPECT_EQ(Text(Category("seasonal")), "") << "between two seasons";
        // At least, because the letters also contain rewards of the category "day".
        EXPECT_GE(CoinsInLetters(), season % 2 == 0 ? 0 : 40);
        wallClock += days(2);
    }
    EXPECT_EQ(Balance(coins), 7 * 40);
}

// The player has used a tablet with an older version meanwhile.
TEST_F(QuestsTest, PayForASeasonThatAnOlderVersionDidNotKnow) {
    Write("data/seasonal", R"({"$type": "PermanentQuestCategoryDefinition", "uniqueID": "seasonal", "quests": ["data/q4"]})");
    Write("data/questModule", R"({"$type": "SeasonModuleID", "uniqueID": "questModule"})");
    Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/questModule"]})");
    WriteSeason(
        "fair",
        R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "7.00:00:00", "cooldown": "21.00:00:00"})",
        R"({"$type": "SeasonalQuestModule", "id": "data/questModule", "questCategories": ["data/seasonal"]})");
    wallClock += 1h;
    Restart();
    Earn(4);
    Frame();
    // The letters add up. After 1 day the daily quests have reset, with 30 coins for q3, and the
    // season still runs. After 9 more it is over, and the 40 of q4 must arrive although the season
    // was unknown when it ended.
    for (auto [away, letters] : {std::pair(days(1), 30), {days(9), 30 + 40}}) {
        Write("data/seasons", R"({"$type": "SeasonDefinitionTranslator"})");
        Restart();
        Later(away);
        Write("data/seasons", R"({"$type": "SeasonDefinitionTranslator", "definitions": ["data/fair"]})");
        Restart();
        Frame();
        EXPECT_EQ(CoinsInLetters(), letters) << "for the quests of the first day, and later for those of the season";
    }
}

// Each run lasts a week, and its quests continue for three days after its end, when the next run has already started.
TEST_F(QuestsTest, ContinueDuringTheOvertimeOfASeason) {
    Write("data/seasonal", R"({"$type": "PermanentQuestCategoryDefinition", "uniqueID": "seasonal", "quests": ["data/q4"]})");
    Write("data/questModule", R"({"$type": "SeasonModuleID", "uniqueID": "questModule"})");
    Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/diary", "data/questModule"]})");
    // The first run lasts from 24 to 31 December, and the next starts on 2 January. The module
    // keeps the quests of a run until 3 days after its end, so on 1 January those of the first run
    // still exist.
    WriteSeason(
        "fair",
        R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2025-12-24T00:00:00Z", "duration": "7.00:00:00", "cooldown": "2.00:00:00", "overtimeBuffer": "2.00:00:00"})",
        R"({"$type": "SeasonalQuestModule", "id": "data/questModule", "questCategories": ["data/seasonal"]},
                   {"$type": "TimedSeasonModule", "id": "data/diary", "end": {"anchor": "End", "distance": "3.00:00:00"}})");
    wallClock += 1h;
    Restart();
    EXPECT_EQ(Text(Category("seasonal")), "q4 0/4 ") << "A new player gets the quests of a season in overtime, too";
    Earn(4);
    Later(days(1));
    EXPECT_EQ(Text(Category("seasonal")), "q4 0/4 ") << "The next run has started";
    EXPECT_EQ(CoinsInLetters(), 40 + 30) << "for the quests of the season and of the day";
    Earn(2);
    Frame();
    // Leads to 4 January, when the three extra days of the old run are over too. The quests with
    // 2/4 belong to the run that began on the 2nd.
    wallClock += days(2);
    Restart();
    EXPECT_EQ(Text(Category("seasonal")), "q4 2/4 ") << "The end of the old run must not end the quests of the new one";
}

// The quests of this category exist at any time, unlike those of a SeasonalQuestModule. They start again when a season begins and when it ends.
TEST_F(QuestsTest, ResetWhenASeasonStartsOrEnds) {
    WriteSeason(
        "fair",
        R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2026-01-03T00:00:00Z", "duration": "7.00:00:00", "cooldown": "14.00:00:00"})");
    WriteCategory("fairs",
                  R"("$type": "SeasonalityTimedQuestCategoryDefinition", "season": "data/fair", "clear": "ClearAll", "quests": ["data/q2"])");
    Restart();
    std::string days;
    // Each day starts with a gem, so the text is 0/2 after the change of day only if a reset
    // happened in between. Two changes of three happen in the running game, the third while it is
    // closed.
    for (int day = 1; day <= 60; ++day) {
        Earn(1);
        if (day % 3) Later(std::chrono::days(1));
        else wallClock += std::chrono::days(1), Restart();
        Frame();
        // The loop has moved on to the next day, hence day + 1. Fairs last 7 days and repeat every
        // 21: 3 to 10, 24 to 31, then 45 to 52, which is 14 to 21 February.
        if (Text(Category("fairs")) == "q2 0/2 ") days += std::to_string(day + 1) + " ";
    }
    EXPECT_EQ(days, "3 10 24 31 45 52 ") << "of January and February: when a fair begins, and when it ends";
}

// Sets up a game that claims q1 again and again, while an achievement counts the claims. Coins and
// claims are two records of the same events, so a difference between them reveals a lost or
// doubled reward.
class QuestTorture : public QuestsTest {
protected:
    // Saves go to memory where /dev/shm exists, and the process id keeps simultaneous runs apart.
    QuestTorture() : QuestsTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/quest-torture-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        Write(
            "data/deed",
            R"({"$type": "AchievementDefinition", "uniqueID": "deed", "counts": {"$type": "QuestsClaimed", "categories": ["data/day"]}, "steps": [{"goal": 1000000}]})");
        AddQuest("deed");
        WriteCategory(
            "day",
            R"("$type": "PeriodicQuestCategoryDefinition", "removeClaimedQuests": true, "regenerateOnQuestCompletion": true, "quests": ["data/q1"])");
        WriteCategory("deeds", R"("$type": "PermanentQuestCategoryDefinition", "quests": ["data/deed"])");
    }
    // Removes the saves, which would otherwise stay in /dev/shm, and sets the log level back for
    // the tests that follow.
    ~QuestTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }
    // Returns the number of claimed quests, or -1 if the currency doesn't match.
    int Check() {
        // q1 pays 10 coins, so 7 claims need a balance of exactly 70. Both a missing and a surplus
        // payment give -1.
        int claimed = std::dynamic_pointer_cast<ACountingQuest>(Category("deeds").CurrentQuests().front())->Count();
        return Balance(coins) == claimed * 10 ? claimed : -1;
    }
};

TEST_F(QuestTorture, NeitherLosesNorDuplicatesRewardsIfTheGameIsKilled) {
    // The function doesn't return by itself; it runs until it is killed. A new run starts with
    // what the killed one has saved.
    Saving::KilledGame::PlayAndKill(40, [this](const auto& report) {
        Restart();
        for (;;) {
            // Reported before the next claim, so the first report of a run checks the state just
            // loaded.
            report(Check());
            // The game may have been killed after q1 was removed and before its successor was
            // there.
            if (Category().CurrentQuests().empty()) Category().ResetQuests();
            Earn(1);
            for (const Quest& quest : Quests(Category().CurrentQuests())) quest->TryClaim();
            Frame(0.02);
        }
    });
}

}  // namespace
}  // namespace Orvo::QuestSystem
