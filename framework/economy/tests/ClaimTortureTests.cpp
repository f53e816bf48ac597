#include <sys/wait.h>
#include <unistd.h>

#include <random>

#include "engine/Log.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Currencies {
namespace {

constexpr int prize = 10, price = 25;

// A player who takes prizes and buys things. What he has and what he was given tell the same story, however the game ends.
class ClaimTorture : public EconomyTest {
protected:
    // A busy disk would make minutes of this.
    ClaimTorture() : EconomyTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/claim-torture-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        for (std::string name : {"taken", "bought"}) {
            Write("data/" + name, fmt::format(R"({{"$type": "PersistentIntVariable", "saveID": "{}", "dataContainerDefinition": "data/progress"}})", name));
        }
    }
    ~ClaimTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }

    static Saving::PersistentIntVariable& Count(const std::string& name) { return *Engine::Assets::Load<Saving::PersistentIntVariable>("data/" + name); }
    // How often he took a prize, or -1 when something was lost or doubled.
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
    [[noreturn]] void PlayUntilKilled(int pipe) {
        for (int state = Check();;) {
            std::ignore = write(pipe, &state, sizeof state);
            if (state < 0) _exit(0);
            TakePrize();
            Buy();
            state = Check();
        }
    }
};

TEST_F(ClaimTorture, AKillAtAnyMomentNeitherLosesNorDoublesARewardOrAPurchase) {
    int known = 0;
    for (int i = 0; i < 150; ++i) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        Saving::SavingManager::WritesInBackground = i % 2 == 1;
        pid_t game = fork();
        if (game == 0) {
            Restart();
            PlayUntilKilled(ends[1]);
        }
        close(ends[1]);
        int first = 0, state = 0;
        ASSERT_EQ(read(ends[0], &first, sizeof first), sizeof first);
        EXPECT_GE(first, known) << "after kill " << i;
        usleep(std::random_device{}() % 4000);
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        while (read(ends[0], &state, sizeof state) == sizeof state) EXPECT_GE(state, first);
        close(ends[0]);
        known = first;
        ASSERT_FALSE(HasFailure());
    }
    Saving::SavingManager::WritesInBackground = false;
    EXPECT_GT(known, 50);
}

}  // namespace
}  // namespace Orvo::Currencies
