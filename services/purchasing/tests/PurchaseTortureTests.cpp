#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>

#include "engine/math/Random.h"
#include "framework/saving/tests/KilledGame.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::Purchasing {
namespace {

// Simulates a full disk: files of this process can't grow.
void FillDisk(bool isFull) {
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = isFull ? 16 : limit.rlim_max;
    setrlimit(RLIMIT_FSIZE, &limit);
}

// Buys products repeatedly, while the store, the disk and listeners fail at random.
class PurchaseTorture : public PurchasingTest {
protected:
    // Saves in memory, because the test would take minutes on a busy disk.
    PurchaseTorture() : PurchasingTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/purchase-torture-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        signal(SIGXFSZ, SIG_IGN);
        _clock = wallClock;
    }
    ~PurchaseTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }
    static int Random(int end) { return Engine::Random::Range(0, end); }

    static int Paid() {
        LocalStoreBook book = LocalStoreBook::Read();
        int paid = 0;
        for (const auto& [product, times] : book.Charged()) paid += times;
        return paid;
    }
    static int Open() {
        auto orders = LocalStoreBook::Read().Orders();
        return static_cast<int>(
            std::count_if(orders.begin(), orders.end(), [](const LocalOrder& order) { return order.State == OrderState::Pending; }));
    }

    // Checks the files at the start of a game: the player has no more than was paid for, and all confirmed products.
    bool IsSaveSound() {
        int granted = GemsBought(), paid = Paid(), open = Open();
        return granted <= paid && granted >= paid - open;
    }

    // Another person approves or refuses orders. An approved order can get a new ID.
    static void DecideWaitingOrders() {
        LocalStoreBook book = LocalStoreBook::Read();
        for (const LocalOrder& order : book.Orders()) {
            if (order.State != OrderState::Deferred || Random(2) == 0) continue;
            book.Remove(order.TransactionID);
            if (Random(2) == 0) book.Add({.ProductId = order.ProductId});
        }
    }

    void BuyInTrouble() {
        DecideWaitingOrders();
        auto trouble = Random(9) == 0 ? StoreTrouble::ListLate : static_cast<StoreTrouble>(Random(8));
        bool needsRestart = trouble == StoreTrouble::Defer || trouble == StoreTrouble::DeliverAfterRestart;
        store->SetTrouble(needsRestart && Random(4) > 0 ? StoreTrouble::None : trouble);
        std::string product = fmt::format("gems{}", 1 + Random(4));
        listener->canGrant = Random(8) > 0;
        listener->refused.clear();
        if (Random(8) == 0) listener->refused.insert(product);
        int accident = Random(6);
        listener->beforeGrant = [accident] {
            if (accident == 0) throw Engine::Cancelled();  // this exception isn't logged
            if (accident == 1) FillDisk(true);
        };
        if (Random(10) == 0) FillDisk(true);
        manager->InitiatePurchase(product);
        Frames(3);
        if (Random(3) == 0) Frame(45);
        FillDisk(false);
    }
    // Ends all simulated errors, so that open orders can arrive.
    void Recover() {
        store->SetTrouble(StoreTrouble::None);
        listener->canGrant = true;
        listener->refused.clear();
        listener->beforeGrant = nullptr;
        for (int i = 0; i < 6; ++i) {
            _clock = wallClock += std::chrono::seconds(31);
            Frame(31);
        }
        manager->RetryPendingPurchases();
        Frames();
    }

    // Returns true if the player has received all products, except those of orders that wait for a restart.
    bool IsAllReceived() {
        std::vector<std::string> products = manager->GetProductIDs();
        bool isDone = std::ranges::none_of(
            products, [this](const std::string& id) { return manager->IsPurchaseInProgress(id) && !manager->IsProductDeferred(id); });
        return isDone && GemsBought() == Paid() - Open();
    }

    [[noreturn]] void PlayUntilKilled(const Saving::KilledGame::Report& report) {
        wallClock = _clock;
        report(IsSaveSound() ? GemsBought() : -1);
        Core::AGame::SetIsLoaded(true);
        manager->InitializePurchasing();
        for (;;) {
            for (int i = Random(30); i >= 0; --i) BuyInTrouble();
            Recover();
            report(IsAllReceived() ? GemsBought() : -1);
        }
    }

private:
    // The time of the last game, in memory that all games share. If the clock started again with each game, the store would no longer list some orders
    // that were already granted.
    Engine::Time::WallTime& _clock = *static_cast<Engine::Time::WallTime*>(
        mmap(nullptr, sizeof(Engine::Time::WallTime), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

TEST_F(PurchaseTorture, GrantsAndSavesEachOrderOnceBeforeConfirmingIt) {
    Saving::KilledGame::PlayAndKill(200, [this](const auto& report) {
        Restart();
        PlayUntilKilled(report);
    });
    EXPECT_GE(Paid(), 1000);
}

}  // namespace
}  // namespace Orvo::Purchasing
