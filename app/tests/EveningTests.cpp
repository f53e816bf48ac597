#include <sys/mman.h>

#include "app/tests/Phones.h"
#include "game/account/TwoSavesWindow.h"
#include "services/cloud/SyncCloudSaveManager.h"

namespace App {
namespace {

using Orvo::CloudSave::ICloudSaveData;
using Orvo::CloudSave::SyncCloudSaveManager;

// A player with two or three phones, who plays an evening on one of them and then on another. Meanwhile the other phones stay open, sleep for days,
// or their games end or are killed. Some have no connection, and their clocks are a day off. Each evening adds one bit to the stardust, so the
// balance shows which evenings a save contains.
class Evenings : public testing::Test, protected SeveralPhones {
protected:
    using Bits = std::int64_t;
    enum class Order { None, Start, Play, Leave, Quit };

    // Shared memory of all processes.
    struct Table {
        std::atomic<int> hours = 0;  // hours that were added to the clock of this machine
        std::atomic<Bits> saved = 0, givenUp = 0;
        std::atomic<int> questions = 0, needless = 0;
        struct Phone {
            std::atomic<Order> order = Order::None;
            std::atomic<int> evening = 0;
            std::atomic<Bits> has = 0;
        };
        std::array<Phone, 3> phones;
    };

    void SetUp() override {
        if (!std::getenv("TEST_BACKEND")) GTEST_SKIP() << "TEST_BACKEND names no server";
        table = new (mmap(nullptr, sizeof(Table), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Table;
    }
    void TearDown() override {
        for (int phone = 0; phone < 3; ++phone) Kill(phone);
    }
    template <class... Values>
    static void Print(fmt::format_string<Values...> text, Values&&... values) {
        fmt::print("{}\n", fmt::format(text, std::forward<Values>(values)...));
        std::fflush(stdout);
    }

    // Functions that run in the process of a phone

    static Bits Here() { return static_cast<Bits>(Pocket("stardust").Value()); }
    std::optional<Bits> InCloud() {
        auto answer = AGame::Service<ICloudSaveData>()->LoadDataFromCloud({Orvo::CloudSave::CloudCopy::Key});
        for (; !answer.IsDone(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) application->Frame(0.01);
        if (!answer.Result().Sucessfull) return std::nullopt;
        Json save = Json::parse(answer.Result().Value[Orvo::CloudSave::CloudCopy::Key].value);
        return static_cast<Bits>(save["values"]["wallets"]["w"]["Global"]["a"].value("stardust", 0.0));
    }
    static Entities::CloudSave::TwoSavesWindow* Question() {
        auto* windows = AGame::IsLoaded() ? AGame::Service<Orvo::View::WindowManager>() : nullptr;
        auto* top = windows ? windows->GetTopWindow() : nullptr;
        return top ? As<Entities::CloudSave::TwoSavesWindow>(top->GetWindowController()) : nullptr;
    }
    // If the player must choose between two saves, each must contain an evening that the other lacks. It may also be an evening that is uploaded as
    // soon as its phone has a connection.
    void Read(Orvo::View::WindowManager& windows) override {
        if (table->phones[number].order == Order::None) return;  // the phone isn't used
        if (!Question()) return windows.CloseAllWindowsImmediately();
        Bits here = Here();
        std::optional<Bits> there = InCloud();
        if (!there || !Question()) return;
        ++table->questions;
        Bits elsewhere = *there | (table->saved & ~table->givenUp);
        if (!(here & ~*there) || !(elsewhere & ~here)) {
            ++table->needless;
            Print("  NOTHING WAS TO BE CHOSEN");
        }
        bool goesOnHere = Luck(2) == 0;
        table->givenUp |= goesOnHere ? *there & ~here : here & ~*there;
        Print("  asked on {} between {:b} here and {:b} there, he takes that {}", number, here, *there, goesOnHere ? "here" : "there");
        Question()->CloseWindowImmediately(goesOnHere);
    }

    [[noreturn]] void Live(int phone, int seed, const std::string& server) {
        number = phone;
        Random::Seed(seed);
        auto wrong = std::chrono::hours(Luck(3) * 24 - 24);
        Time::SetWallClock([this, wrong] { return std::chrono::system_clock::now() + wrong + std::chrono::hours(table->hours); });
        Log::AddListener([](const LogEntry& line) {
            if (line.text.find("New on this device") != std::string::npos) Print("  {}", line.text);
        });
        StartGame(phone, server);
        auto& state = table->phones[phone];
        for (bool isAway = false;;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(15));
            if (state.order == Order::None && isAway) continue;
            Frames(1);
            state.has = Here();
            if (state.order == Order::None) continue;
            if (std::exchange(isAway, false)) Application::Pause(false);
            switch (state.order) {
                case Order::Start: break;
                case Order::Play: Play(state.evening); break;
                case Order::Leave:
                    for (int i = 0; i < 50; ++i) Slowly();
                    Application::Pause(isAway = true);
                    for (int i = 0; i < 50; ++i) Slowly();
                    break;
                default:
                    Application::Quit();
                    for (;;) Slowly();
            }
            state.order = Order::None;
        }
    }
    void Slowly() {
        Frames(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
    }
    void Play(int evening) {
        bool isPlayed = false;
        while (!isPlayed) {
            for (int i = 0; i < 10 && Question(); ++i) Slowly();
            TouchUntilDone([&] {
                if (Question()) return;
                Pocket("stardust").Set(Here() | Bits(1) << evening, Orvo::Saving::DirtyFlag::OnEndOfFrame);
                isPlayed = true;
            });
        }
        UntilSaved();
        table->saved |= Bits(1) << evening;
        for (int i = Luck(100); i > 0; --i) Slowly();
    }

    // Functions that run in the process of the test, which controls the phones

    void Start(int phone) {
        if (games[phone]) return;
        table->phones[phone].order = Order::None;
        int seed = Luck(1'000'000);
        std::string server = lines[phone] ? fmt::format("http://127.0.0.1:{}/parse", lines[phone]->port) : Server();
        games[phone] = Begin([&] { Live(phone, seed, server); });
    }
    void Kill(int phone) {
        if (!games[phone]) return;
        kill(games[phone], SIGKILL);
        waitpid(std::exchange(games[phone], 0), nullptr, 0);
    }
    // Sends an order to the process of a phone, and waits until the order is executed. Returns false if that takes longer than mostSeconds.
    bool Do(int phone, Order order, int evening = 0, int mostSeconds = 300) {
        Start(phone);
        table->phones[phone].evening = evening;
        kill(games[phone], SIGCONT);
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(mostSeconds);
        for (table->phones[phone].order = order; table->phones[phone].order != Order::None;
             std::this_thread::sleep_for(std::chrono::milliseconds(10))) {
            if (waitpid(games[phone], nullptr, WNOHANG) != 0) {
                games[phone] = 0;
                return order == Order::Quit;
            }
            if (std::chrono::steady_clock::now() > end) return false;
        }
        return true;
    }
    void LayDown(int phone) {
        switch (Luck(5)) {
            case 0: Print("  {} stays open", phone); break;
            case 1:
                Print("  the player leaves the game on {}", phone);
                EXPECT_TRUE(Do(phone, Order::Leave));
                break;
            case 2:
                Print("  {} sleeps", phone);
                kill(games[phone], SIGSTOP);
                break;
            case 3:
                Print("  he ends the game on {}", phone);
                EXPECT_TRUE(Do(phone, Order::Quit));
                break;
            default: Print("  {} is killed", phone); Kill(phone);
        }
    }
    fs::path Tunnel(int phone) const { return folder / fmt::format("tunnel {}", phone); }

    Table* table = nullptr;
    int number = 0;
    std::array<pid_t, 3> games{};
    std::array<std::optional<BadLine>, 3> lines;
};

TEST_F(Evenings, AreNeverLostWithoutThePlayersChoice) {
    constexpr int evenings = 16;
    int count = Luck(2) + 2, server = std::stoi(Server().substr(Server().rfind(':') + 1));
    ASSERT_TRUE(Do(0, Order::Quit));  // starts and ends the game once, because each new player gets a gift first
    for (int phone = 0; phone < count; ++phone) lines[phone].emplace(server, Tunnel(phone));
    SignInOn(count == 2 ? std::vector{1} : std::vector{1, 2});

    for (int evening = 0; evening < evenings; ++evening) {
        int phone = Luck(count);
        bool isInTunnel = Luck(3) == 0;
        if (!games[phone] || !isInTunnel) fs::remove(Tunnel(phone));
        if (!games[phone]) ASSERT_TRUE(Do(phone, Order::Start)) << "The game must start if the server can be reached";
        if (isInTunnel) WriteFile(Tunnel(phone), "1");
        table->hours += std::array{0, 0, 0, 1, 8, 24, 24 * 5}[Luck(7)];
        Print("evening {} on {}{}, after {} hours", evening, phone, isInTunnel ? " in a tunnel" : "", table->hours.load());
        bool isKilled = Luck(6) == 0;
        if (isKilled) {
            Do(phone, Order::Play, evening, Luck(4));
            Print("  killed in the midst of it");
            Kill(phone);
        } else {
            bool isPlayed = Do(phone, Order::Play, evening, 15);
            if (!isPlayed) fs::remove(Tunnel(phone));  // restores the connection, because the game needs it to restart or to ask which save to keep
            ASSERT_TRUE(isPlayed || Do(phone, Order::Play, evening));
            LayDown(phone);
        }
    }

    for (int round = 0; round < 2; ++round) {
        for (int phone = 0; phone < count; ++phone) {
            lines[phone].reset();  // restores the connection
            Do(phone, Order::Quit, 0, 15);
            Kill(phone);
            ASSERT_TRUE(Do(phone, Order::Leave));
        }
    }
    Print("saved {:b}, given up {:b}, {} questions", table->saved.load(), table->givenUp.load(), table->questions.load());
    for (int phone = 0; phone < count; ++phone) {
        Bits has = table->phones[phone].has;
        Print("{} has {:b}", phone, has);
        EXPECT_EQ(table->saved & ~(has | table->givenUp), 0) << "Lost on " << phone;
    }
    EXPECT_EQ(table->needless, 0);
}

}  // namespace
}  // namespace App
