/*
 * Tests the rewards for sharing with the real ShareGameManager, which is loaded from assets that
 * the fixture writes as JSON. A fake platform stands in for the device, and the tests set its
 * outcome before they share. They then compare the result and the balance of gems. Time passes
 * only by moving wallClock, and Restart loads the services anew to show what was saved.
 */
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/sharing/ShareGameManager.h"

namespace Entities::ShareGame {
namespace {

using Orvo::Utils::ShareOutcome;

// Counts how often a reward was shown in the way that designers have defined.
struct Greeting : Orvo::Rewards::APerformActionClaimMetadata {
    static void Describe(Engine::TypeBuilder<Greeting>&) {}
    void PerformAction() override { ++Count; }
    // A copy counts in the same static Count, so it doesn't matter which instance performs the
    // action.
    Orvo::Rewards::ClaimMetaData GetCopy() const override { return std::make_shared<Greeting>(); }
    static inline int Count = 0;
};
// Registers the type, so that the template below can name it as "$type".
const Engine::Described<Greeting> greeting;

class SharingTest : public Orvo::Currencies::EconomyTest {
protected:
    class Platform : public Orvo::Utils::DesktopPlatform {
    public:
        Engine::Task<ShareOutcome> ShareText(std::string text, std::string, std::string) override {
            Text = text;
            // The text is stored first, so it's known even for a failing share. The manager is
            // expected to turn this exception into Canceled.
            if (IsBroken) throw std::runtime_error("There is nothing to share with");
            co_return Outcome;
        }
        std::string Text;
        ShareOutcome Outcome = ShareOutcome::Shared;
        bool IsBroken = false;
    };

    SharingTest() {
        Orvo::Utils::IPlatform::SetCurrent(&platform);
        Write("data/offered", R"({"$type": "PersistentBoolVariable", "saveID": "offered", "dataContainerDefinition": "data/progress"})");
        Write("data/rewarded", R"({"$type": "PersistentDateTimeVariable", "saveID": "rewarded", "dataContainerDefinition": "data/progress"})");
        // The amounts differ, so the balance tells which reward was granted: 30 after the first
        // one, 40 after a later one.
        for (auto [id, amount] : {std::pair("first", 30), {"later", 10}}) {
            Write(fmt::format("data/{}", id), fmt::format(R"({{"$type": "BundleDefinition",
                "records": [{{"preset": {{"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": {}}}}}]}})",
                                                          amount));
        }
        Write("data/window", R"({"$type": "WindowDefinition", "ID": "share"})");
        // The two texts differ in one character, which shows whether the platform's own record was
        // chosen over the default. No interval is given, so the default of 7 days applies.
        Write("data/config", R"({"$type": "ShareGameConfig", "shareMessage": {"default": {"fallback": "Come?"}, "records": [
            {"data": {"fallback": "Come!"}, "platforms": ["LinuxPlayer"]}]}, "shareReward": "data/first", "repeatingReward": "data/later"})");
        Write("templates/sharing", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "ShareGameManager", "config": "data/config", "window": "data/window",
            "rewardClaimMetaData": {"$type": "Greeting"}, "hasShownPopup": "data/offered", "lastReward": "data/rewarded"}]})");
        Restart();
    }
    // The platform is a member and is destroyed right after this body, so the global pointer to it
    // has to be cleared here.
    ~SharingTest() override { Orvo::Utils::IPlatform::SetCurrent(nullptr); }
    void Restart() override {
        EconomyTest::Restart();
        auto* services = Engine::Assets::Load<Engine::StageObject>("templates/sharing");
        for (auto* service : Engine::Instantiate(*services).GetComponents<Orvo::Loader::ILoadable>()) service->Load({});
        Frame();
    }
    // Shares the game, and returns the result with the player's currencies.
    std::string Share() {
        auto& manager = *Orvo::Core::AGame::Service<ShareGameManager>();
        auto task = manager.Share(manager.GenerateReward());
        // The fake platform answers without waiting, so the task has ended after one frame and its
        // result can be read.
        Frame();
        return fmt::format("{} {}", Engine::EnumText(task.Result()), Balance(gems));
    }

    Platform platform;
};

TEST_F(SharingTest, GrantsARewardForTheFirstShareAndThenWeekly) {
    // Neither failed attempt may use up the first reward, which is still granted further below.
    platform.IsBroken = true;
    EXPECT_EQ(Share(), "Canceled 0");
    platform.IsBroken = false;
    platform.Outcome = ShareOutcome::NotShared;
    EXPECT_EQ(Share(), "Canceled 0");
    EXPECT_EQ(platform.Text, "Come!");
    platform.Outcome = ShareOutcome::Unknown;
    // Count is shared by all tests of the process, so only the difference is compared.
    int greetings = Greeting::Count;
    EXPECT_EQ(Share(), "Unknown 30") << "An unknown outcome counts as shared";
    EXPECT_EQ(Greeting::Count, greetings + 1);
    platform.Outcome = ShareOutcome::Shared;
    EXPECT_EQ(Share(), "SharedWithoutReward 30");
    // Six days are less than the interval. The restart proves that the time of the last reward was
    // saved. One more day makes exactly 7, which is enough.
    wallClock += std::chrono::days(6);
    Restart();
    EXPECT_EQ(Share(), "SharedWithoutReward 30");
    wallClock += std::chrono::days(1);
    EXPECT_EQ(Share(), "SharedWithReward 40");
    // The last reward now lies 20 days in the future, which must not count as a passed interval.
    wallClock -= std::chrono::days(20);
    EXPECT_EQ(Share(), "SharedWithoutReward 40");
}

// Greedy shares again as soon as the gems change, so its call runs while the first reward is still
// being granted. The claim must already count as taken at that moment.
TEST_F(SharingTest, GrantsARewardOnceIfItWasShownTwice) {
    auto& manager = *Orvo::Core::AGame::Service<ShareGameManager>();
    struct Greedy : Engine::Tracked {
        void OnChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { Manager->Share(Reward); }
        ShareGameManager* Manager;
        Orvo::Rewards::Reward Reward;
    } greedy;
    greedy.Manager = &manager;
    greedy.Reward = manager.GenerateReward();
    // All three rewards are generated before the first share, while the first reward is still
    // available. Granting each of them would give 90 gems instead of 30.
    auto first = manager.GenerateReward(), second = manager.GenerateReward();
    Money().GetCurrencyPocket(gems)->SignalOnCurrencyChange.AddListener({&greedy, &Greedy::OnChange});
    manager.Share(first);
    manager.Share(second);
    EXPECT_EQ(Balance(gems), 30);
}

}  // namespace
}  // namespace Entities::ShareGame
