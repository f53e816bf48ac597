/*
 * Checks which events and properties the game's analytics send, using a listening back end that
 * collects them as text. Each Boot writes the assets, restarts and loads a new manager, while the
 * remembered A/B test carries over from one Boot to the next. The tests then trigger changes or
 * the end of loading and compare what arrived since the last look.
 */
#include "framework/economy/tests/EconomyTest.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/common/LoaderController.h"
#include "services/analytics/tests/ReceivedAnalytics.h"

namespace Entities::Analytics {
namespace {

using Orvo::Core::AGame;

class GameAnalytics : public Orvo::Currencies::EconomyTest {
protected:
    GameAnalytics() {
        Write("data/assigned", R"({"$type": "AbTestContextVariable", "saveID": "abTest", "dataContainerDefinition": "data/progress"})");
        Boot("");
    }
    // The argument is pasted into the JSON object right after "$type", so it must be empty or
    // start with a comma. Empty means that no A/B test is running.
    void Boot(const std::string& test) {
        Write("data/test", fmt::format(R"({{"$type": "AbTestContextConfig"{}}})", test));
        Write("templates/analytics", R"({"name": "Analytics", "components": ["ListeningAnalytics", "SessionsCounterHandler",
            {"$type": "AnalyticsManager", "implementation": "#Analytics", "abTest": "data/test", "assignedAbTest": "data/assigned"}]})");
        Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/analytics"));
        object.AddComponent<Orvo::Analytics::GivenConsent>();
        backEnd = object.GetComponent<Orvo::Analytics::ListeningAnalytics>();
        object.GetComponent<AnalyticsManager>()->Load({});
        // Moves the messages of loading aside, so that Received returns only what came later.
        atStart = std::exchange(backEnd->received, {});
    }
    // Lets a frame pass before collecting. Each call empties the list, so no message is returned
    // twice.
    std::vector<std::string> Received() {
        Frame();
        return std::exchange(backEnd->received, {});
    }
    std::vector<std::string> EndBoot() {
        AGame::GlobalEventAggregator().Trigger(Global::EventLoadCompleted{.LoadingTime = 1200});
        return Received();
    }

    // Belongs to the object of the latest Boot, so a copy of this pointer must not be used after
    // another Boot.
    Orvo::Analytics::ListeningAnalytics* backEnd = nullptr;
    std::vector<std::string> atStart;  // arrived before the end of loading
};

const std::string Loaded = R"(system_event {"type":"load_completed","value":1200.0})";

// The expected values are balances: 30 coins minus 10 leaves 20. Water has no property in the
// manager and must not show up.
TEST_F(GameAnalytics, ReportsChangedCurrencyBalances) {
    Money().AddCurrency({coins, 30});
    Money().AddCurrency({gems, 5});
    Money().AddCurrency({water, 5});
    Money().TrySpendCurrency({coins, 10});
    EXPECT_THAT(Received(), testing::ElementsAre("inv_coins=30", "inv_gems=5", "inv_coins=20"));
}

TEST_F(GameAnalytics, ReportsAnAssignedAbTestOnce) {
    const std::string base = R"(, "name": "slow", "var": "Base", "target_users": "new_users", "activation_event": "start", "other_segmentation": "")";
    const std::string assigned = R"(new_test_assigned {"target_users":"new_users","activation_event":"start","other_segmentation":""})";
    EXPECT_THAT(EndBoot(), testing::ElementsAre(Loaded));
    Boot(base);
    // Without consent nothing is logged, so the test mustn't be remembered either. The next Boot
    // proves this by still reporting the assignment.
    backEnd->GetObject().GetComponent<Orvo::Analytics::GivenConsent>()->Change(false);
    EXPECT_THAT(EndBoot(), testing::IsEmpty());
    Boot(base);
    EXPECT_THAT(EndBoot(), testing::ElementsAre(Loaded, assigned));
    Boot(base);
    EXPECT_THAT(atStart, testing::Contains("ab_test=slow: Base")) << "Each start needs it, because the events of two starts can't be linked";
    EXPECT_THAT(EndBoot(), testing::ElementsAre(Loaded));
    // The same test name with another variant counts as a new assignment, hence two events.
    Boot(R"(, "name": "slow", "var": "V1")");
    EXPECT_EQ(EndBoot().size(), 2u);
    // Without a test, the remembered one is cleared silently. Both variants, Base and V1, then
    // count as past tests.
    Boot("");
    EXPECT_THAT(atStart, testing::Not(testing::Contains(testing::StartsWith("ab_test"))));
    EXPECT_THAT(EndBoot(), testing::ElementsAre(Loaded));
    auto save = Engine::Assets::Load<Orvo::Analytics::ABTesting::AbTestContextVariable>("data/assigned")->GetValue();
    EXPECT_FALSE(save->CurrentlyAssignedTest());
    EXPECT_EQ(save->PastAssignedTests().size(), 2u);
}

}  // namespace
}  // namespace Entities::Analytics
