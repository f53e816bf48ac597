/*
 * Runs the real RateAppManager on assets written as JSON, with a fake store that counts visits.
 * Start builds a manager from a given config and can be called again within a test to imitate a
 * new session, because the saved variables survive it. Wait moves the clock to get past the
 * cooldown. The tests cover when the question may return, that the reward is granted once, and a
 * store button without its Button.
 */
#include "framework/core/platform/AExternalLink.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/rating/RateAppManager.h"

namespace Orvo::RateApp {
namespace {

class Store : public Utils::AExternalLink {
public:
    static void Describe(Engine::TypeBuilder<Store>&) {}
    Engine::Task<> Open() override {
        ++Visits;
        co_return;
    }
    // Static, because the store is created from data and the tests hold no reference to it. The
    // fixture resets it for each test.
    static inline int Visits = 0;
};
const Engine::Described<Store> store;

// A reward that can't be claimed, because there is no claimer for it.
class Riddle : public Rewards::ARewardInstance {
    Rewards::Reward GetCopy() const override { return std::make_shared<Riddle>(); }
};

class RatingTest : public Currencies::EconomyTest {
protected:
    RatingTest() {
        for (auto [id, type] : {std::pair("shown", "Int"), {"rated", "Bool"}, {"sent", "Bool"}, {"rewarded", "Bool"}}) {
            Write(fmt::format("data/{}", id),
                  fmt::format(R"({{"$type": "Persistent{}Variable", "saveID": "{}", "dataContainerDefinition": "data/progress"}})", type, id));
        }
        Write("data/window", R"({"$type": "WindowDefinition", "ID": "rating"})");
        Write("data/store", R"({"$type": "Store"})");
        Write("data/prize",
              R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 20}}]})");
        Write(
            "templates/rating",
            R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, {"$type": "RateAppManager", "config": "data/config", "rateAppWindow": "data/window",
            "storeLink": "data/store", "rewardForFirstRating": "data/prize", "numTimesRateAppShown": "data/shown", "userRatedApp": "data/rated",
            "userSentToRateOnStore": "data/sent", "claimedRateReward": "data/rewarded"}]})");
        Store::Visits = 0;
    }
    // The config text is inserted right after the type entry, so it must be empty or begin with a
    // comma.
    RateAppManager& Start(std::string_view config = "") {
        Write("data/config", fmt::format(R"({{"$type": "RateAppConfig"{}}})", config));
        Restart();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/rating"));
        for (auto* service : services.GetComponents<Loader::ILoadable>()) service->Load({});
        Frame();
        return *Core::AGame::Service<RateAppManager>();
    }
    // Moving the clock isn't enough: the frames afterwards give the timer manager the chance to
    // notice it. Waiting 31 minutes passes the default cooldown of 30.
    void Wait(std::chrono::minutes time) {
        wallClock += time;
        for (int i = 0; i < 100; ++i) Frame();
    }
};

TEST_F(RatingTest, OpensTheStoreOnlyAfterAHighRating) {
    auto& rating = Start();
    EXPECT_TRUE(rating.IsReadyToShow());
    rating.CompleteRateFlow(std::nullopt);
    EXPECT_FALSE(rating.IsReadyToShow()) << "The player was asked just now";
    Wait(std::chrono::minutes(31));
    EXPECT_TRUE(rating.IsReadyToShow()) << "The player didn't answer";
    rating.CompleteRateFlow(4);
    EXPECT_EQ(Store::Visits, 0);
    Wait(std::chrono::minutes(31));
    // The cooldown is over, so it is the stored rating of 4 that blocks the question.
    EXPECT_FALSE(rating.IsReadyToShow());

    // The new manager reads the rating of 4 from the saved variables. It was below the default
    // minimum of 5, so this option allows another question.
    auto& patient = Start(R"(, "showRatingWhenRatingWasFilteredOut": true)");
    EXPECT_TRUE(patient.UserRatedApp());
    EXPECT_TRUE(patient.IsReadyToShow());
    patient.CompleteRateFlow(5);
    EXPECT_EQ(Store::Visits, 1);
    Wait(std::chrono::minutes(31));
    EXPECT_FALSE(patient.IsReadyToShow());
    // Starts the cooldown again, so that ResetState has to end it as well as clear the flags.
    patient.CompleteRateFlow(5);
    patient.ResetState();
    // Runs frames without moving the clock, so the cooldown can't simply have run out.
    Wait(std::chrono::minutes(0));
    EXPECT_TRUE(patient.IsReadyToShow());
}

TEST_F(RatingTest, GrantsTheShownRewardOnce) {
    auto& rating = Start();
    int before = Balance(gems);
    // The failed claim must take back the claimed flag, or the next line would get null.
    rating.TryClaimReward(std::make_shared<Riddle>());
    ASSERT_TRUE(rating.GenerateReward()) << "A reward that can't be claimed isn't used up";
    auto shown = rating.GenerateReward();
    rating.TryClaimReward(shown);
    // Passes the same object again. The claimed flag refuses it, so the balance grows by 20 and
    // not by 40.
    rating.TryClaimReward(shown);
    EXPECT_EQ(Balance(gems), before + 20);
    EXPECT_FALSE(rating.GenerateReward());
    // A new session still finds the claimed flag set.
    EXPECT_FALSE(Start().GenerateReward());
}

// Has no expectations: it passes if the component copes with a missing Button when it is created.
TEST_F(RatingTest, LinkToTheStoreDoesNothingWithoutAButton) {
    Write("templates/link", R"({"components": ["ManualRateAppButton"]})");
    Engine::Instantiate(Engine::Assets::GetTemplate("templates/link"));
}

}  // namespace
}  // namespace Orvo::RateApp
