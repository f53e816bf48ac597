/*
 * Simulates several phones that share one account system, each as a forked process that a test can
 * start, kill and wait for. The test process prepares a folder with altered game content and forks
 * phones through Begin; a phone then starts the game there and drives it frame by frame. BadLine
 * is a further process between the phones and the server, which the phones reach through its port.
 * Processes share nothing in memory after the fork, so they meet only through the folder and the
 * backend. A derived fixture must say how windows are handled, and it can replace the server with
 * a file.
 */
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <nlohmann/json.hpp>
#include <thread>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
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
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/cloud/backend/ParseBackend.h"

namespace App {

using namespace Engine;
using namespace Orvo::EngineGameServices;
using Orvo::Core::AGame;
namespace fs = std::filesystem;

// A proxy between the phones and the server. It delays some answers, repeats some requests, and loses some of both.
class BadLine {
public:
    // If a file with the path `tunnel` exists, all requests fail.
    explicit BadLine(int server, fs::path tunnel = {}) : _server(server), _tunnel(std::move(tunnel)) {
        // Port 0 lets the system pick a free port. getsockname reads the chosen number back after
        // bind, so several tests can run side by side.
        int door = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place = Local(0);
        socklen_t size = sizeof place;
        if (bind(door, reinterpret_cast<sockaddr*>(&place), size) != 0 || listen(door, 64) != 0) throw std::runtime_error("No line");
        getsockname(door, reinterpret_cast<sockaddr*>(&place), &size);
        port = ntohs(place.sin_port);
        // Both processes continue from here. The parent keeps only the port and the process ID,
        // while the child serves connections in an endless loop and doesn't return to the code of
        // the test.
        _process = fork();
        if (_process != 0) {
            // The child has its own copy of the listening socket, so closing this one doesn't end
            // the service.
            close(door);
            return;
        }
        // A phone can be killed while its answer is being written. The signal of the broken
        // connection would otherwise end the whole proxy, not just this one write.
        signal(SIGPIPE, SIG_IGN);
        // accept blocks in this loop, and each connection then gets a thread of its own, so a slow
        // answer for one phone doesn't hold up the other. The threads end when the destructor
        // kills the process.
        for (;;) std::thread(&BadLine::Carry, this, accept(door, nullptr, nullptr)).detach();
    }
    ~BadLine() {
        // The child has no way to end by itself, so it is killed. waitpid then collects it,
        // because it would otherwise remain as a zombie until the test program ends.
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
    }
    // A copy would kill and collect the same process a second time.
    BadLine(const BadLine&) = delete;

    // The port on the loopback address at which the proxy listens. It is set before the fork, so
    // phones that are forked later know it, too.
    int port = 0;

private:
    // Builds a loopback address. Port and address must be in network byte order, hence htons and
    // htonl.
    static sockaddr_in Local(int port) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(static_cast<std::uint16_t>(port));
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return place;
    }
    // Returns a complete HTTP request, or an empty string if the connection ends or fails before
    // everything has arrived.
    static std::string ReadRequest(int line) {
        std::string text;
        char part[16384];
        // `end` stays 0 until the blank line after the headers was found, and then the loop runs
        // until the body is complete, too. With 200 bytes of headers and a Content-Length of 50,
        // it reads until the text has 250 bytes.
        for (std::size_t end = 0, body = 0; end == 0 || text.size() < end + body;) {
            ssize_t size = read(line, part, sizeof part);
            if (size <= 0) return "";
            text.append(part, static_cast<std::size_t>(size));
            std::size_t gap = text.find("\r\n\r\n");
            if (gap == text.npos) continue;
            end = gap + 4;
            std::size_t length = text.find("Content-Length: ");
            // If the header is missing, `length` is npos and thus not less than `end`, so the body
            // counts as empty. The same comparison ignores a match inside the body. 16 is the
            // length of the searched text, so stoul starts at the first digit.
            body = length < end ? std::stoul(text.substr(length + 16)) : 0;
        }
        return text;
    }
    // Sends the request to the server on a new connection and returns what comes back, or an empty
    // string if the server can't be reached.
    std::string Ask(std::string request) const {
        // The header goes directly after the request line. It makes the server close the
        // connection after the answer, which is how the loop below recognizes the end; a
        // connection that stays open would block it.
        request.insert(request.find("\r\n") + 2, "Connection: close\r\n");
        int line = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place = Local(_server);
        std::string answer;
        char part[16384];
        if (connect(line, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0 && write(line, request.data(), request.size()) > 0) {
            // read returns 0 when the server has closed the connection, which ends the loop. After
            // an error, the part that has already arrived is kept.
            while (ssize_t size = read(line, part, sizeof part)) {
                if (size < 0) break;
                answer.append(part, static_cast<std::size_t>(size));
            }
        }
        close(line);
        return answer;
    }
    void Carry(int phone) {
        std::string request = ReadRequest(phone);
        // The counter is part of the hashed text, so a phone that sends the same request again
        // gets a new number from 0 to 99 instead of failing in the same way each time.
        int luck = static_cast<int>(std::hash<std::string>()(request + std::to_string(++_carried)) % 100);
        // Numbers 0 to 3 lose the request before the server sees it. The same happens while the
        // tunnel file exists, which is checked for each request, so a test can switch the
        // connection off and on by creating and removing the file.
        if (!request.empty() && luck >= 4 && !fs::exists(_tunnel)) {
            std::string answer = Ask(request);
            if (luck < 14) answer = Ask(request);
            if (luck >= 14 && luck < 24) std::this_thread::sleep_for(std::chrono::milliseconds(luck * 30));
            if (luck >= 30) std::ignore = write(phone, answer.data(), answer.size());
        }
        close(phone);
    }

    int _server;
    fs::path _tunnel;
    pid_t _process = 0;
    // Atomic, because the threads of all connections count with it.
    std::atomic<int> _carried = 0;
};

// Several phones with one backend. Each runs in its own process, which can be killed at any moment.
class SeveralPhones {
protected:
    // Removes what an aborted run with the same process ID may have left behind, and builds the
    // content before any phone is forked.
    SeveralPhones() {
        fs::remove_all(folder);
        MakeContent();
    }
    virtual ~SeveralPhones() {
        // With an error code, remove_all reports a failure there instead of throwing, which a
        // destructor must not do.
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
    // Decides in Account and Server whether the phones talk to a real server or share a file. It
    // also decides whether Frames leaves time for answers.
    virtual bool IsServer() const { return true; }
    // The number of promotion codes that MakeContent writes: 25, unless the environment variable
    // GRANTS says otherwise. A text that isn't a number gives 0.
    static int Wanted() { return std::getenv("GRANTS") ? std::atoi(std::getenv("GRANTS")) : 25; }

    // Copies the game's content and adds a video ad that always pays. The promotion codes are those of the server.
    void MakeContent() {
        fs::path copy = folder / "content", game = fs::absolute("content");
        for (const auto& file : fs::recursive_directory_iterator(game)) {
            fs::path place = copy / fs::relative(file.path(), game);
            fs::create_directories(place.parent_path());
            // Links are enough for the many files that stay as they are. Only directories and
            // changed files are real in the copy.
            if (!file.is_directory()) fs::create_symlink(file.path(), place);
        }
        // Replaces the first occurrence of `before`. If the game's file no longer contains it,
        // replace throws, so a change of the content can't go unnoticed. The text is read from the
        // original, so a second change of the same file would discard the first.
        auto change = [&](const char* file, const std::string& before, const std::string& after) {
            std::string text = *ReadFile(game / file);
            text.replace(text.find(before), before.size(), after);
            // The link must be removed first. Writing through it would change the game's own file.
            fs::remove(copy / file);
            WriteFile(copy / file, text);
        };
        // The new entry names the file film.json that is written below, without its ending.
        change("data/offers/all.json", "\"definitions\": [", "\"definitions\": [\"data/shop/film\",");
        change("templates/services/purchasing.json", R"("dialog": "data/windows/store",)", "");
        // Lets the game begin at Home, also if it restarts by itself.
        change("data/variables/startsAtHome.json", "\"BoolVariable\"", "\"BoolVariable\", \"initialValue\": true");
        WriteFile(copy / "data/shop/film.json",
                  R"({"$type": "OfferDefinitionProvider", "uniqueID": "film", "pricing": {"type": "Advert", "adSkip": "Video"},
            "reward": {"$type": "CurrencyRewardPreset", "currency": "data/currencies/stardust", "amount": 1}})");
        Json codes = Json::array();
        // The codes are CODE0, CODE1 and so on, each worth one blueprint. Doubled braces stand for
        // single ones in fmt, so only the number after CODE and nothing else is filled in.
        for (int i = 0; i < Wanted(); ++i)
            codes.push_back(Json::parse(fmt::format(R"({{"code": "CODE{}", "startDate": "2020-01-01T00:00:00Z",
            "expirationDate": "2100-01-01T00:00:00Z", "actions": [{{"$type": "RewardPresetPromoCodeAction", "rewardPresets": [
            {{"Preset": {{"$type": "CrcRewPres", "Crc": "blueprints", "Amt": 1}}}}]}}]}})",
                                                    i)));
        fs::remove(copy / "data/cloud/codes.json");
        WriteFile(copy / "data/cloud/codes.json", Json{{"$type", "PromoCodeConfig"}, {"promoCodes", codes}}.dump());
    }

    // Each phone has its own folder for saved data, so a phone that is started again with the same
    // number finds what it had saved before.
    fs::path Device(int phone) const { return folder / fmt::format("phone {}", phone); }

    // Functions that run in the process of a phone

    void StartGame(int phone, const std::string& server) {
        Log::PrintFrom(LogLevel::Exception);
        // The folders, the server and the answers to the consent questions are set before the
        // application exists and the first scene loads, so the game finds them from its first
        // frame on.
        Content::Open(folder / "content");
        Paths::SetPersistentData(Device(phone));
        EngineGameServicesManager::Server = server;
        Orvo::Saving::SavingManager::WritesInBackground = true;
        for (const char* question : {"PP&ToSConsent", "LocalConsentAnswer", "PAConsent"}) Preferences::SetInt(question, 1);
        application.emplace();
        Time::SetRealClock([] { return Time::UnscaledNow(); });  // video ads take the same number of frames on every machine
        Assets::Load<Orvo::DataStructures::BoolVariable>("data/variables/startsAtHome")->SetValue(true);
        Scene::Load(Content::FirstScene(), true);
        Frames(5);
    }
    // Runs frames, and closes all windows that open. The game may restart meanwhile.
    void Frames(int count) {
        // `count` is only a minimum. The loop also goes on while there is no game or while it is
        // still loading, so callers can use its services afterwards even if it has restarted.
        for (int i = 0; i < count || !AGame::HasInstance() || !AGame::IsLoaded(); ++i) {
            // A game that quits ends the process with status 0, so the test sees this as success
            // and not as a crash.
            if (application->HasQuit()) _exit(0);
            // In real time, a frame of 0.01 seconds goes with a pause of 10 milliseconds.
            // Otherwise a frame advances the game by 0.1 seconds, and with a server it pauses for
            // a single millisecond so that answers can arrive.
            application->Frame(inRealTime ? 0.01 : 0.1);
            if (inRealTime || IsServer()) std::this_thread::sleep_for(std::chrono::milliseconds(inRealTime ? 10 : 1));
            // The counter continues between calls, so many calls with a count of 1 reach the tenth
            // frame as well. Windows are left alone while a video runs.
            bool reads = ++_frames % 10 == 0 && AGame::HasInstance() && !Orvo::Adverts::IsVideoRunning();
            auto* windows = reads ? AGame::Service<Orvo::View::WindowManager>() : nullptr;
            if (windows) Read(*windows);
        }
    }
    // Receives the window manager on each tenth frame that isn't part of a video. The derived
    // class decides how to answer and close the windows.
    virtual void Read(Orvo::View::WindowManager& windows) = 0;
    static int Luck(int end) { return Random::Range(0, end); }
    static Orvo::Currencies::CurrencyPocket& Pocket(const std::string& currency) {
        return *AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
            Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency));
    }
    // Waits until the game has saved all changes, except those that it only saves when it is paused.
    void UntilSaved() {
        // Storage is due while it is busy or while its saving time ranks above ApplicationPaused.
        // Changes that rank at or below it would keep this loop waiting forever.
        auto isDue = [](auto* storage) { return storage->IsBusy() || storage->CurrentSavingTime() > Orvo::Saving::SavingTime::ApplicationPaused; };
        // Frames run before the first check, so that a change made just now can reach its storage.
        do Frames(5);
        while (std::ranges::any_of(Orvo::Saving::SavingManager::Instance().DataStorages(), isDue));
    }

    // Touches a button until the game accepts the touch. The game may first have to wait for the other phone.
    void TouchUntilDone(const std::function<void()>& deed) {
        // Each round puts a button on a canvas above everything else, taps it once, and gives the
        // game 50 frames to react. If the game blocks touches at that time, the button is removed
        // and the next round tries again.
        for (bool isDone = false; !isDone;) {
            auto& canvas = StageObject::Create("Turns").AddComponent<Canvas>();
            canvas.SetSortingOrder(30000);
            // A weak reference, because the game may load another scene and destroy the canvas
            // during the frames below.
            Ref place = &canvas.GetObject();
            auto& button = StageObject::Create("Turn", &canvas.GetObject());
            button.AddComponent<Image>();
            button.AddComponent<Button>().Clicked.AddListener([&] {
                // Even if several touches arrive, the deed runs only once. It runs inside a frame,
                // at the point where the game handles clicks.
                if (!std::exchange(isDone, true)) deed();
            });
            // The corners 0 and 2 lie opposite each other, so their mean is the centre of the
            // button.
            Input::Tap(Vector2(RectTransform::Of(button).WorldCorners()[0] + RectTransform::Of(button).WorldCorners()[2]) / 2.f);
            for (int i = 0; i < 50 && !isDone; ++i) Frames(1);
            if (place) Destroy(place.Get());
        }
    }

    // Functions that run in the process of the test, which controls the phones

    template <class Work>
    static pid_t Begin(Work work) {
        // The child must leave through _exit and not return. Otherwise it would continue the test
        // a second time, and its copy of this object would delete the folder that all phones use.
        pid_t game = fork();
        if (game == 0) {
            Engine::Guarded("A phone", work);  // Guarded, because an exception would otherwise continue the code of the parent process
            // Reached if the work returns or fails. Work that wants to report success must call
            // _exit(0) itself.
            _exit(1);
        }
        return game;
    }
    // Signs in with the player's name and password on other phones.
    void SignInOn(std::vector<int> phones) {
        auto work = [&] {
            Content::Open(folder / "content");
            application.emplace();
            StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
            // The random name lets each call link a new identity, so repeated runs against the
            // same server don't meet the account of an earlier run.
            PlatformProof proof{PlatformProof::NameAndPassword, Orvo::Utils::StringHelper::GetGloballyUniqueID(16), "open sesame"};
            ABackend& first = Account(0);
            // Phone 0 must already have an account, because none is created here. The proof is
            // linked to that account first, and only then can the other phones use it to sign in
            // to the same one.
            Await(first.SignInAnonymously({.CreateAccount = false}));
            Await(first.LinkWithPlatform(proof, {}));
            for (int phone : phones) Await(Account(phone).SignInWithPlatform(proof, {.CreateAccount = false}));
            _exit(0);
        };
        int status = 0;
        waitpid(Begin(work), &status, 0);
        // Only a child that reaches its _exit(0) gives status 0. The assertion leaves just this
        // function, so the calling test continues after a failure.
        ASSERT_EQ(status, 0) << "The sign-in on the other phone failed";
    }
    // Changes the data folder of the whole process to that of the phone. Therefore, work on one
    // phone must be awaited before this is called for the next, as SignInOn does.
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
    // Runs frames until the task has finished, with a short pause after each so that answers can
    // arrive. There is no time limit.
    void Await(Task<> task) {
        for (; !task.IsDone(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) application->Frame(0.1);
        task.Result();
    }
    // TEST_BACKEND must be set if IsServer returns true. Otherwise the backend is the file
    // world.json, which all phones share because they inherit the same folder.
    std::string Server() const { return IsServer() ? std::getenv("TEST_BACKEND") : (folder / "world.json").string(); }

    // Calculated in the test process before it forks, so all phones inherit the same path although
    // their own process IDs differ.
    fs::path folder = fs::absolute(testing::TempDir()) / fmt::format("phones-{}", getpid());
    std::optional<Application> application;  // only used in the processes that Begin starts
    bool inRealTime = false;                 // true if answers arrive in real time; otherwise, frames run faster than the answers
    int _frames = 0;
};

}  // namespace App
