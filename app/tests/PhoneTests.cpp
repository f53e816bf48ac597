#include <fstream>
#include <numeric>

#include "app/tests/Phones.h"
#include "engine/tests/Patience.h"
#include "game/account/TwoSavesWindow.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/promocodes/PromoCodeManager.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/LocalStore.h"
#include "services/web/Http.h"

namespace App {
namespace {

using Orvo::Purchasing::StoreTrouble;

constexpr int GemsInAPack = 80;

// Two phones of one player and one of another, with one backend. Each runs in its own process, which can be killed at any moment.
class Phones : public testing::TestWithParam<const char*>, protected SeveralPhones {
protected:
    static constexpr int Count = 3;

    void SetUp() override {
        if (IsServer() && !std::getenv("TEST_BACKEND")) GTEST_SKIP() << "TEST_BACKEND names no server";
        Time::SetWallClock(std::chrono::system_clock::now);  // all phones have the same date
    }
    bool IsServer() const override { return std::string(GetParam()) == "server"; }

    // If both phones were played independently, either save may be chosen.
    void Read(Orvo::View::WindowManager& windows) override {
        auto* top = windows.GetTopWindow();
        if (top && Is<Entities::CloudSave::TwoSavesWindow>(top->GetWindowController())) {
            WriteFile(folder / "question", "1");
            top->GetWindowController()->CloseWindowImmediately(Luck(2) == 0);
        }
        windows.CloseAllWindowsImmediately();
    }
    static Orvo::Purchasing::LocalStore& Store() {
        return *dynamic_cast<Component&>(*AGame::Service<Orvo::Purchasing::IPurchasingManager>())
                    .GetObject()
                    .GetComponent<Orvo::Purchasing::LocalStore>();
    }

    void Buy() {
        Store().SetTrouble(static_cast<StoreTrouble>(Luck(8)));
        AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase("gems_handful");
    }
    static std::string Code(int number) { return fmt::format("CODE{}", number); }
    void Redeem(int phone) {
        auto answer = AGame::Service<Entities::PromoCodes::PromoCodeManager>()->ValidateAndClaimCode(Code(Luck(Wanted())));
        for (int i = 0; i < 200 && !answer.IsDone(); ++i) Frames(1);
        bool isAnswered = answer.Status() == TaskStatus::Succeeded;  // false if the game has restarted meanwhile, because then no answer arrives
        if (isAnswered && answer.Result().Code == Entities::PromoCodes::ResponseCode::SUCCESS) Note(phone, "redeemed");
    }
    int CodesRedeemed() {
        int redeemed = 0;
        for (int i = 0; i < Wanted(); ++i) {
            auto answer = AGame::Service<Entities::PromoCodes::PromoCodeManager>()->ValidatePromoCodeWithServer(Code(i));
            while (!answer.IsDone()) Frames(1);
            redeemed += answer.Result().Code == Entities::PromoCodes::ResponseCode::ALREADY_CLAIMED;
        }
        return redeemed;
    }
    // Watches a video ad. After its reward was saved, adds a line to a file, in which the test counts the ads that have paid.
    void Watch(int phone) {
        using namespace Orvo::UniversalOffers;
        for (int i = 0; i < 100 && !AGame::Service<Orvo::Adverts::IAds>()->IsRewardedVideoReady(); ++i) Frames(1);
        auto purchase = PurchaseOffer(*OfferDefinitionsTranslator::Instance()->TryGetOfferProvider("film")->GetCurrentBaseOffer(), "film");
        Note(phone, "begun");
        for (int i = 0; i < 200 && !purchase.IsDone(); ++i) Frames(1);
        // Asks this purchase whether it was paid. The save doesn't show that, because rewards from the other phone can arrive at the same time.
        bool hasPaid = purchase.Status() == TaskStatus::Succeeded && purchase.Result().State == PurchaseState::Success;
        UntilSaved();
        if (hasPaid) Note(phone, "seen");
    }
    void Note(int phone, const char* what) { std::ofstream(folder / fmt::format("{} {}", what, phone), std::ios::app) << "1\n"; }

    [[noreturn]] void Misuse(int phone, const std::string& server, int seed) {
        Random::Seed(seed);
        // The clocks of phones can be wrong.
        auto wrong = std::chrono::hours(IsServer() ? Luck(3) * 24 - 24 : 0);
        Time::SetWallClock([wrong] { return std::chrono::system_clock::now() + wrong; });
        StartGame(phone, server);
        for (;;) {
            switch (Luck(6)) {
                case 0: Buy(); break;
                case 1: Redeem(phone); break;
                case 2: Watch(phone); break;
                case 3: Pocket("coins").Add(1, Orvo::Saving::DirtyFlag::OnEndOfFrame); break;  // makes this save the newest
                case 4: LookAway(); break;
                default: Frames(Luck(60));
            }
            Frames(Luck(10));
            if (Luck(20) == 0) Application::Quit();
        }
    }

    void LookAway() {
        Application::Pause(true);
        Frames(Luck(3));
        std::this_thread::sleep_for(std::chrono::milliseconds(Luck(300)));
        Application::Pause(false);
        Frames(5);
    }

    // Ends the session of the device. The player must not notice it.
    static void EndSession() {
        ABackend& backend = *AGame::Service<ABackend>();
        if (auto* device = As<DeviceBackend>(&backend)) return device->ExpireSessions();
        Orvo::Utils::SendHttp({.Url = std::string(std::getenv("TEST_BACKEND")) + "/logout",
                               .Verb = "POST",
                               .Headers = {"X-Parse-Application-Id: hexwatch", "X-Parse-Session-Token: " + backend.AccessToken()}});
    }

    // In each turn of this phone, the player touches a button until the game accepts the touch. The game may first have to wait for the other phone.
    [[noreturn]] void TakeTurns(int phone, const std::string& server) {
        static auto passed = std::chrono::seconds(0);
        Time::SetWallClock([] { return std::chrono::system_clock::now() + passed; });
        StartGame(phone, server);
        if (phone == 0) Pocket("stardust").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        Frames(200);
        inRealTime = true;
        WriteFile(folder / fmt::format("ready {}", phone), "1");
        for (fs::path told = folder / fmt::format("turn {}", phone);; Frames(1)) {
            if (!fs::exists(told) || fs::file_size(told) == 0) continue;
            int turn = std::stoi(*ReadFile(told));
            fs::remove(told);
            if (turn == 0) passed = std::chrono::seconds(15);  // the time in which the player signs in on the other phone
            if (turn % 4 > 1) EndSession();
            TouchUntilDone([&] { Pocket("stardust").Add(1 << turn, Orvo::Saving::DirtyFlag::OnEndOfFrame); });
            Frames(100);
            WriteFile(folder / fmt::format("done {}", turn), std::to_string(static_cast<std::int64_t>(Pocket("stardust").Value())));
        }
    }
    static void WaitFor(const fs::path& file) {
        ASSERT_TRUE(PlayUntil([&] { return fs::exists(file) && fs::file_size(file) > 0; }, [] {})) << file;
    }

    // All connections work again: waits until everything is received and sent, and reports what the player has.
    [[noreturn]] void ComeToRest(int phone, const std::string& server) {
        StartGame(phone, server);
        Frames(60);
        Store().SetTrouble(StoreTrouble::None);
        AGame::Service<Orvo::Purchasing::IPurchasingManager>()->RetryPendingPurchases();
        Frames(120);
        while (AGame::Service<Orvo::Adverts::IAds>()->HasReward("film")) Watch(phone);
        auto sent = dynamic_cast<Orvo::CloudSave::SyncCloudSaveManager&>(*AGame::Service<Orvo::CloudSave::ICloudSaveData>()).SyncDataWithServer(true);
        while (!sent.IsDone()) Frames(1);
        Frames(60);
        Json purse = {{"gems", Pocket("gems").Value()},
                      {"blueprints", Pocket("blueprints").Value()},
                      {"stardust", Pocket("stardust").Value()},
                      {"codes", CodesRedeemed()}};
        WriteFile(folder / fmt::format("purse {}", phone), purse.dump());
        Application::Quit();
        for (;;) Frames(1);
    }

    Json Rest(int phone) {
        int status = 0;
        waitpid(Begin([&] { ComeToRest(phone, Server()); }), &status, 0);
        EXPECT_EQ(status, 0) << "Phone " << phone << " never finishes";
        return Json::parse(ReadFile(folder / fmt::format("purse {}", phone)).value_or("{}"));
    }
    int Paid(int phone) {
        Paths::SetPersistentData(Device(phone));
        auto charged = Orvo::Purchasing::LocalStoreBook::Read().Charged();
        Paths::SetPersistentData({});
        return charged["gems_handful"];
    }
    int Noted(int phone, const char* what) const {
        std::string lines = ReadFile(folder / fmt::format("{} {}", what, phone)).value_or("");
        return static_cast<int>(std::ranges::count(lines, '\n'));
    }

    int Granted() {
        int granted = 0;
        for (int phone = 0; phone < Count; ++phone) granted += Paid(phone) + Noted(phone, "seen") + Noted(phone, "redeemed");
        return granted;
    }
};
INSTANTIATE_TEST_SUITE_P(Of, Phones, testing::Values("device", "server"), [](const auto& backend) { return backend.param; });

TEST_P(Phones, GrantPaidRewardsOnceEvenIfTheGamesAreKilled) {
    std::vector<Json> atFirst;
    for (int phone : {0, 2}) atFirst.push_back(Rest(phone));
    SignInOn({1});

    std::optional<BadLine> line;
    std::string server = Server();
    if (IsServer()) {
        int port = std::stoi(server.substr(server.rfind(':') + 1));
        line.emplace(port);
        server.replace(server.rfind(':') + 1, std::to_string(port).size(), std::to_string(line->port));
    }
    for (int granted = 0, round = 0; granted < Wanted(); ++round) {
        ASSERT_LT(round, 20 + Wanted());
        std::vector<pid_t> games;
        for (int phone = 0; phone < Count; ++phone) games.push_back(Begin([&] { Misuse(phone, server, round * Count + phone); }));
        // Ends a round after a few granted rewards, because more would take too long on a slow machine. Starting three games for each round is slow, so
        // long test runs need more rewards per round.
        int enough = granted + 2 + Wanted() / 100;
        for (int i = 0; i < 600 && Granted() < enough; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
        std::this_thread::sleep_for(std::chrono::milliseconds(Random::Range(0, 1000)));
        for (int first = Random::Range(0, Count), i = 0; i < Count; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(Random::Range(0, 500)));
            kill(games[(first + i) % Count], SIGKILL);
        }
        for (pid_t game : games) waitpid(game, nullptr, 0);
        granted = Granted();
    }
    line.reset();

    for (int phone : {0, 1, 0}) Rest(phone);
    for (int player : {0, 1}) {
        std::vector<int> phones = player == 0 ? std::vector{0, 1} : std::vector{2};
        auto sum = [&](auto count) {
            return std::accumulate(phones.begin(), phones.end(), 0, [&](int all, int phone) { return all + count(phone); });
        };
        for (int phone : phones) {
            SCOPED_TRACE(fmt::format("phone {}", phone));
            Json purse = Rest(phone);
            auto gained = [&](const char* what) { return purse.at(what).get<int>() - atFirst[player].at(what).get<int>(); };
            fmt::print("Phone {} has {} gems, {} blueprints and {} stardust more\n", phone, gained("gems"), gained("blueprints"), gained("stardust"));
            EXPECT_EQ(gained("gems"), GemsInAPack * sum([&](int each) { return Paid(each); }));
            EXPECT_EQ(gained("blueprints"), purse.at("codes"));
            EXPECT_GE(gained("stardust"), sum([&](int each) { return Noted(each, "seen"); }));
            EXPECT_LE(gained("stardust"), sum([&](int each) { return Noted(each, "begun"); })) << "Each started video ad is paid at most once";
        }
    }
}

// Both games stay open, and the player alternates between them. Each action adds its own bit to a balance, so that the test detects lost actions.
TEST_P(Phones, KeepAllProgressIfThePlayerAlternatesBetweenThem) {
    constexpr int turns = 12;
    Rest(0);
    SignInOn({1});
    std::array<pid_t, 2> games{};
    for (int phone : {0, 1}) {
        games[phone] = Begin([&] { TakeTurns(phone, Server()); });
        WaitFor(folder / fmt::format("ready {}", phone));
    }
    for (int turn = 0; turn < turns; ++turn) {
        WriteFile(folder / fmt::format("turn {}", turn % 2), std::to_string(turn));
        WaitFor(folder / fmt::format("done {}", turn));
        if (HasFailure()) break;
    }
    EXPECT_EQ(std::stoll(ReadFile(folder / fmt::format("done {}", turns - 1)).value_or("0")), (1 << turns) - 1);
    EXPECT_FALSE(fs::exists(folder / "question"));
    for (pid_t game : games) kill(game, SIGKILL);
    for (pid_t game : games) waitpid(game, nullptr, 0);
}

}  // namespace
}  // namespace App
