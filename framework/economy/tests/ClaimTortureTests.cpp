#include <unistd.h>

#include "engine/Log.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/tests/KilledGame.h"

namespace Orvo::Currencies {
namespace {

constexpr int prize = 10, price = 25;

// Simulates a player who takes prizes and buys things. The balance must match the saved counts, regardless of when the game ends.
class ClaimTorture : public EconomyTest {
protected:
    // Uses a folder in memory, because a busy disk would slow the test down by minutes.
    ClaimTorture() : EconomyTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/claim-torture-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        for (std::string name : {"taken", "bought"}) {
            Write("data/" + name,
                  fmt::format(R"({{"$type": "PersistentIntVariable", "saveID": "{}", "dataContainerDefinition": "data/progress"}})", name));
        }
    }
    ~ClaimTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }

    static Saving::PersistentIntVariable& Count(const std::string& name) {
        return *Engine::Assets::Load<Saving::PersistentIntVariable>("data/" + name);
    }
    // Returns how often the player took a prize, or -1 if any currency was lost or doubled.
    int Check() {
        int taken = Count("taken").GetValue(), spent = price * Count("bought").GetValue();
        return Balance(coins) + spent == prize * taken ? taken : -1;
    }

    void TakePrize() {
        auto reward = std::make_shared<Rewards::CurrencyIntRewardInstance>(coins, prize);
        Rewards::IGlobalRewardClaimer::Result result;
        if (!Claimer().TryClaimSilently(reward, result)) return;
        ++Count("taken");
        Count("taken").SetDirty(DirtyFlag::OnEndOfFrame);
        for (int animation = 0; animation < 3; ++animation) Frame(0.02);
        Claimer().PerformVisualClaim(result);
    }
    void Buy() {
        if (!Money().TrySpendCurrency({coins, price})) return;
        ++Count("bought");
        Count("bought").SetDirty(DirtyFlag::Immediate);
    }
    [[noreturn]] void PlayUntilKilled(const Saving::KilledGame::Report& report) {
        for (;;) {
            report(Check());
            TakePrize();
            Buy();
        }
    }
};

TEST_F(ClaimTorture, KeepsRewardsAndPurchasesExactIfTheGameIsKilledAtAnyMoment) {
    Saving::KilledGame::PlayAndKill(150, [this](const auto& report) {
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Orvo::Currencies
