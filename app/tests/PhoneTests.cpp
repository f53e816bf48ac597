#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <nlohmann/json.hpp>
#include <numeric>
#include <thread>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/math/Random.h"
#include "engine/input/Input.h"
#include "engine/objects/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/variables/Variables.h"
#include "framework/ui/window/WindowManager.h"
#include "game/account/TwoSavesWindow.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/promocodes/PromoCodeManager.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/cloud/backend/ParseBackend.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/LocalStore.h"

namespace {

using namespace Engine;
using Orvo::Core::AGame;
using namespace Orvo::EngineGameServices;
using Orvo::Purchasing::StoreTrouble;
namespace fs = std::filesystem;

constexpr int GemsInAPack = 80;

// Stands between the phones and the server. Some answers come late, some requests twice, and some are never heard of.
class BadLine {
public:
    explicit BadLine(int server) : _server(server) {
        int door = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place = Local(0);
        socklen_t size = sizeof place;
        if (bind(door, reinterpret_cast<sockaddr*>(&place), size) != 0 || listen(door, 64) != 0) throw std::runtime_error("No line");
        getsockname(door, reinterpret_cast<sockaddr*>(&place), &size);
        port = ntohs(place.sin_port);
        _process = fork();
        if (_process != 0) {
            close(door);
            return;
        }
        signal(SIGPIPE, SIG_IGN);
        for (;;) std::thread(&BadLine::Carry, this, accept(door, nullptr, nullptr)).detach();
    }
    ~BadLine() {
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
    }
    BadLine(const BadLine&) = delete;

    int port = 0;

private:
    static sockaddr_in Local(int port) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(static_cast<std::uint16_t>(port));
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return place;
    }
    static std::string ReadRequest(int line) {
        std::string text;
        char part[16384];
        for (std::size_t end = 0, body = 0; end == 0 || text.size() < end + body;) {
            ssize_t size = read(line, part, sizeof part);
            if (size <= 0) return "";
            text.append(part, static_cast<std::size_t>(size));
            std::size_t gap = text.find("\r\n\r\n");
            if (gap == text.npos) continue;
            end = gap + 4;
            std::size_t length = text.find("Content-Length: ");
            body = length < end ? std::stoul(text.substr(length + 16)) : 0;
        }
        return text;
    }
    std::string Ask(std::string request) const {
        request.insert(request.find("\r\n") + 2, "Connection: close\r\n");
        int line = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place = Local(_server);
        std::string answer;
        char part[16384];
        if (connect(line, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0 && write(line, request.data(), request.size()) > 0) {
            while (ssize_t size = read(line, part, sizeof part)) {
                if (size < 0) break;
                answer.append(part, static_cast<std::size_t>(size));
            }
        }
        close(line);
        return answer;
    }
    void Carry(int phone) const {
        std::string request = ReadRequest(phone);
        int luck = static_cast<int>(std::hash<std::string>()(request + std::to_string(phone)) % 100);
        if (!request.empty() && luck >= 4) {
            std::string answer = Ask(request);
            if (luck < 14) answer = Ask(request);
            if (luck >= 14 && luck < 24) std::this_thread::sleep_for(std::chrono::milliseconds(luck * 30));
            if (luck >= 30) std::ignore = write(phone, answer.data(), answer.size());
        }
        close(phone);
    }

    int _server;
    pid_t _process = 0;
};

// Two phones of one player and one of another, against one backend. Each runs as a program of its own, which may be killed at any moment.
class Phones : public testing::TestWithParam<const char*> {
protected:
    static constexpr int Count = 3;

    Phones() {
        fs::remove_all(folder);
        MakeContent();
    }
    ~Phones() override {
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
    void SetUp() override {
        if (IsServer() && !std::getenv("TEST_BACKEND")) GTEST_SKIP() << "TEST_BACKEND names no server";
    }
    static bool IsServer() { return std::string(GetParam()) == "server"; }
    static int Wanted() { return std::getenv("GRANTS") ? std::atoi(std::getenv("GRANTS")) : 25; }

    // The game's own, with a film that always pays. Codes are those of the server.
    void MakeContent() {
        fs::path own = folder / "content", game = fs::absolute("content");
        for (const auto& file : fs::recursive_directory_iterator(game)) {
            fs::path place = own / fs::relative(file.path(), game);
            fs::create_directories(place.parent_path());
            if (!file.is_directory()) fs::create_symlink(file.path(), place);
        }
        auto change = [&](const char* file, const std::string& before, const std::string& after) {
            std::string text = *ReadFile(game / file);
            text.replace(text.find(before), before.size(), after);
            fs::remove(own / file);
            WriteFile(own / file, text);
        };
        change("data/offers/all.json", "\"definitions\": [", "\"definitions\": [\"data/shop/film\",");
        change("templates/services/purchasing.json", R"("dialog": "data/windows/store",)", "");
        change("data/variables/startsAtHome.json", "\"BoolVariable\"", "\"BoolVariable\", \"initialValue\": true");  // also where it starts anew
        WriteFile(own / "data/shop/film.json",
                  R"({"$type": "OfferDefinitionProvider", "uniqueID": "film", "pricing": {"type": "Advert", "adSkip": "Video"},
            "reward": {"$type": "CurrencyRewardPreset", "currency": "data/currencies/stardust", "amount": 1}})");
        Json codes = Json::array();
        for (int i = 0; i < Wanted(); ++i)
            codes.push_back(Json::parse(fmt::format(R"({{"code": "CODE{}", "startDate": "2020-01-01T00:00:00Z",
            "expirationDate": "2100-01-01T00:00:00Z", "actions": [{{"$type": "RewardPresetPromoCodeAction", "rewardPresets": [
            {{"Preset": {{"$type": "CrcRewPres", "Crc": "blueprints", "Amt": 1}}}}]}}]}})",
                                                    i)));
        fs::remove(own / "data/cloud/codes.json");
        WriteFile(own / "data/cloud/codes.json", Json{{"$type", "PromoCodeConfig"}, {"promoCodes", codes}}.dump());
    }

    fs::path Device(int phone) const { return folder / fmt::format("phone {}", phone); }

    // A phone at work, in a process of its own

    void StartGame(int phone, const std::string& server) {
        Log::PrintFrom(LogLevel::Exception);
        Content::SetRoot(folder / "content");
        Paths::SetPersistentData(Device(phone));
        EngineGameServicesManager::Server = server;
        Orvo::Saving::SavingManager::WritesInBackground = true;
        for (const char* question : {"PP&ToSConsent", "LocalConsentAnswer", "PAConsent"}) Preferences::SetInt(question, 1);
        application.emplace();
        Time::SetRealClock([] { return Time::UnscaledNow(); });  // a film is over after so many frames, however busy this machine is
        Assets::Load<Orvo::DataStructures::BoolVariable>("data/variables/startsAtHome")->SetValue(true);
        Scene::Load(Content::FirstScene(), true);
        Frames(5);
    }
    // Whatever the game says meanwhile is read and closed, and it may start anew.
    void Frames(int count) {
        for (int i = 0; i < count || !AGame::HasInstance() || !AGame::IsLoaded(); ++i) {
            if (application->HasQuit()) _exit(0);
            application->Frame(0.1);
            if (IsServer()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            bool reads = ++_frames % 10 == 0 && AGame::HasInstance() && !Orvo::Adverts::IsVideoRunning();
            auto* windows = reads ? AGame::Service<Orvo::View::WindowManager>() : nullptr;
            if (windows) Read(*windows);
        }
    }
    // Where both phones were played apart, it doesn't matter which save goes on.
    void Read(Orvo::View::WindowManager& windows) const {
        auto* top = windows.GetTopWindow();
        if (top && Is<Entities::CloudSave::TwoSavesWindow>(top->GetWindowController())) {
            WriteFile(folder / "question", "1");
            top->GetWindowController()->CloseWindowImmediately(Luck(2) == 0);
        }
        windows.CloseAllWindowsImmediately();
    }
    static int Luck(int end) { return Random::Range(0, end); }
    static Orvo::Currencies::CurrencyPocket& Pocket(const std::string& currency) {
        return *AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
            Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency));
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
        if (answer.IsDone() && answer.Result().Code == Entities::PromoCodes::ResponseCode::SUCCESS) Note(phone, "redeemed");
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
    // Each film that has paid leaves a line, once that is saved.
    void Watch(int phone) {
        using namespace Orvo::UniversalOffers;
        for (int i = 0; i < 100 && !AGame::Service<Orvo::Adverts::IAds>()->IsRewardedVideoReady(); ++i) Frames(1);
        int before = Films();
        auto purchase = PurchaseOffer(*OfferDefinitionsTranslator::Instance()->TryGetOfferProvider("film")->GetCurrentBaseOffer(), "film");
        Note(phone, "begun");
        for (int i = 0; i < 200 && !purchase.IsDone(); ++i) Frames(1);
        UntilSaved();
        if (Films() > before) Note(phone, "seen");
    }
    // By itself, as soon as it is due.
    void UntilSaved() {
        auto isDue = [](auto* storage) { return storage->IsBusy() || storage->CurrentSavingTime() > Orvo::Saving::SavingTime::ApplicationPaused; };
        do Frames(5);
        while (std::ranges::any_of(Orvo::Saving::SavingManager::Instance().DataStorages(), isDue));
    }
    static int Films() { return AGame::Service<Orvo::UniversalOffers::OfferManager>()->PurchasedOffers().Count("film"); }
    void Note(int phone, const char* what) { std::ofstream(folder / fmt::format("{} {}", what, phone), std::ios::app) << "1\n"; }

    [[noreturn]] void Misuse(int phone, const std::string& server, int seed) {
        Random::Seed(seed);
        // Clocks of phones are as their owners like them.
        auto wrong = std::chrono::hours(IsServer() ? Luck(3) * 24 - 24 : 0);
        Time::SetWallClock([wrong] { return std::chrono::system_clock::now() + wrong; });
        StartGame(phone, server);
        for (;;) {
            switch (Luck(6)) {
                case 0: Buy(); break;
                case 1: Redeem(phone); break;
                case 2: Watch(phone); break;
                case 3: Pocket("coins").Add(1, Orvo::Saving::DirtyFlag::OnEndOfFrame); break;  // so that this save is the newest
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

    // Whenever it is this phone's turn, he touches a button until that has done something. The other phone may have to be heard first.
    [[noreturn]] void TakeTurns(int phone, const std::string& server) {
        Time::SetWallClock([] { return std::chrono::system_clock::now(); });
        StartGame(phone, server);
        if (phone == 0) Pocket("stardust").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        Frames(200);
        WriteFile(folder / fmt::format("ready {}", phone), "1");
        for (fs::path told = folder / fmt::format("turn {}", phone);; Frames(1)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            if (!fs::exists(told) || fs::file_size(told) == 0) continue;
            int turn = std::stoi(*ReadFile(told));
            fs::remove(told);
            if (turn == 0) LookAway();  // since when it knows of the other one
            for (bool isDone = false; !isDone;) {
                auto& canvas = StageObject::Create("Turns").AddComponent<Canvas>();
                canvas.SetSortingOrder(30000);
                auto& button = StageObject::Create("Turn", &canvas.GetObject());
                button.AddComponent<Image>();
                button.AddComponent<Button>().Clicked.AddListener([&] {
                    if (!std::exchange(isDone, true)) Pocket("stardust").Add(1 << turn, Orvo::Saving::DirtyFlag::OnEndOfFrame);
                });
                Input::Tap(Vector2(RectTransform::Of(button).WorldCorners()[0] + RectTransform::Of(button).WorldCorners()[2]) / 2.f);
                for (int i = 0; i < 50 && !isDone; ++i) Frames(1);
            }
            Frames(1);
            WriteFile(folder / fmt::format("done {}", turn), std::to_string(static_cast<std::int64_t>(Pocket("stardust").Value())));
        }
    }
    static void WaitFor(const fs::path& file) {
        for (int i = 0; i < 300 && (!fs::exists(file) || fs::file_size(file) == 0); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
        ASSERT_TRUE(fs::exists(file)) << file;
    }

    // All troubles are over: what is still open arrives, and everything is sent. Tells what the player has.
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

    // The one who watches over them

    template <class Work>
    static pid_t Begin(Work work) {
        pid_t game = fork();
        if (game == 0) {
            work();
            _exit(1);
        }
        return game;
    }
    Json Rest(int phone) {
        int status = 0;
        waitpid(Begin([&] { ComeToRest(phone, Server()); }), &status, 0);
        EXPECT_EQ(status, 0) << "Phone " << phone << " never comes to rest";
        return Json::parse(ReadFile(folder / fmt::format("purse {}", phone)).value_or("{}"));
    }
    // He has a name and a password by then, and types them on the others.
    void SignInOn(std::vector<int> phones) {
        auto work = [&] {
            Content::SetRoot(folder / "content");
            application.emplace();
            StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
            PlatformProof proof{PlatformProof::NameAndPassword, Orvo::Utils::StringHelper::GetGloballyUniqueID(16), "open sesame"};
            ABackend& first = Account(0);
            Await(first.SignInAnonymously({.CreateAccount = false}));
            Await(first.LinkWithPlatform(proof, {}));
            for (int phone : phones) Await(Account(phone).SignInWithPlatform(proof, {.CreateAccount = false}));
            _exit(0);
        };
        int status = 0;
        waitpid(Begin(work), &status, 0);
        ASSERT_EQ(status, 0) << "He can't sign in on another phone";
    }
    ABackend& Account(int phone) {
        Paths::SetPersistentData(Device(phone));
        StageObject& place = StageObject::Create("Account");
        ABackend* account;
        if (IsServer()) {
            auto& server = place.AddComponent<ParseBackend>();
            server.SetUrl(Server());
            account = &server;
        } else {
            auto& device = place.AddComponent<DeviceBackend>();
            device.SetFile(Server());
            account = &device;
        }
        Await(account->Initialize("production"));
        return *account;
    }
    void Await(Task<> task) {
        for (; !task.IsDone(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) application->Frame(0.1);
        task.Result();
    }
    std::string Server() const { return IsServer() ? std::getenv("TEST_BACKEND") : (folder / "world.json").string(); }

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

    fs::path folder = fs::absolute(testing::TempDir()) / "phones";
    std::optional<Application> application;  // of a phone's own process
    int _frames = 0;
};
INSTANTIATE_TEST_SUITE_P(Of, Phones, testing::Values("device", "server"), [](const auto& backend) { return backend.param; });

TEST_P(Phones, LoseAndDoubleNothingThatWasPaidFor) {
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
        // However slow the machine is, each round brings something, and many are worth the start of three games only if each brings more.
        int enough = granted + 1 + Wanted() / 100;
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
            EXPECT_LE(gained("stardust"), sum([&](int each) { return Noted(each, "begun"); })) << "Some films had paid when their game was killed";
        }
    }
}

// Both games stay open, and he takes up the one and then the other. Each thing that he does is a bit of what he has.
TEST_P(Phones, GoOnInTurnsHoweverShortTheyAre) {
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
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
    EXPECT_EQ(std::stoll(ReadFile(folder / fmt::format("done {}", turns - 1)).value_or("0")), (1 << turns) - 1);
    EXPECT_FALSE(fs::exists(folder / "question"));
    for (pid_t game : games) kill(game, SIGKILL);
    for (pid_t game : games) waitpid(game, nullptr, 0);
}

}  // namespace
