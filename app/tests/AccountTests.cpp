/*
 * Runs the complete game against a simulated backend whose world is a JSON file, and checks that
 * players, saves, links and messages survive lost answers, failed requests, restarts and other
 * devices. A device is a folder and a process is an Application object, so a test changes device
 * by switching the folder and restarts by calling Start(). Tests act like a player, tapping
 * objects by name or label while Play() advances frames, then compare what the game shows with
 * what the world file contains. The world can also be edited between two starts to imitate events
 * elsewhere. Where the game has ended itself, several tests reset the static WritesNothing before
 * the next start, since no new process does it for them.
 */
#include <fmt/format.h>
#include <sys/mount.h>

#include <cerrno>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/objects/Scene.h"
#include "engine/tests/Patience.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/saving/ADataStorage.h"
#include "framework/saving/variables/Variables.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/meta/profile/IProfileManager.h"
#include "services/account/AuthenticationManager.h"
#include "services/account/adapters/PlayGamesManager.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/purchasing/IPurchasingManager.h"
#include "workshop/Touchables.h"

namespace {

using namespace Engine;
using namespace Orvo::EngineGameServices;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// The complete game on several devices with one backend. The test can make the backend fail.
class Accounts : public testing::Test {
protected:
    // Starts no new process when the game restarts, because the test itself starts the game again.
    class Platform : public Orvo::Utils::DesktopPlatform {
        void StartAgainAfterExit() override {}
    };

    // The folder is emptied first, because every test uses the same one. Platform and server path
    // are set before any game starts, and TakeNewDevice() comes last because it already stores
    // preferences for the new device.
    Accounts() {
        std::filesystem::remove_all(folder);
        Content::Open("content");
        Orvo::Utils::IPlatform::SetCurrent(&platform);
        EngineGameServicesManager::Server = folder / "world.json";
        TakeNewDevice();
    }
    // The game ends first, while its platform, paths and clock are still the ones it ran with.
    // Everything after that is static state, which would otherwise leak into the next test in this
    // process.
    ~Accounts() override {
        application.reset();
        Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;  // resets this static value, because a real restart begins a new process
        EngineGameServicesManager::Server.clear();
        Time::UseSystemClocks();
        Orvo::Utils::IPlatform::SetCurrent(nullptr);
        Paths::SetPersistentData({});
    }

    // Ends the game before the path changes, so that nothing of the old run lands in the new
    // folder. The world file stays, so the players of earlier devices still exist there. The three
    // preferences are set in advance so that a test doesn't have to answer these questions.
    void TakeNewDevice() {
        application.reset();
        // The counter is raised first, so the folders are "device 1", "device 2" and so on, and
        // none is used twice within a test.
        Paths::SetPersistentData(folder / fmt::format("device {}", ++devices));
        for (const char* question : {"PP&ToSConsent", "LocalConsentAnswer", "PAConsent"}) Preferences::SetInt(question, 1);
    }
    // Removes only the server's side. The device keeps its save and session, so the next start
    // meets a server that knows none of its players.
    void ForgetWorld() {
        application.reset();
        std::filesystem::remove(EngineGameServicesManager::Server);
    }
    // Also serves as a restart: a running game ends first and loaded assets are forgotten, so
    // changes to assets don't outlast a run. Without arguments the backend works normally, even if
    // the run before had trouble.
    void Start(const BackendTrouble& trouble = {}, IPlayGames* phone = nullptr) {
        application.reset();
        Assets::Forget();
        application.emplace();
        Assets::Load<Orvo::DataStructures::BoolVariable>("data/variables/startsAtHome")->SetValue(true);
        // The trouble is set on the template before the first scene loads, because the very first
        // request may be the one that has to fail. Backend() can't be used for this, as it needs a
        // running game.
        Assets::Load<StageObject>("templates/services/backend")->GetComponent<DeviceBackend>()->Trouble = trouble;
        Scene::Load(Content::FirstScene(), true);
        while (phone && !AGame::HasInstance()) Play(0.01);
        // Services can be registered only once the game instance exists. The loop before plays
        // 0.01 seconds at a time, which is a single frame of 1/60 second, so the phone is
        // registered before a further frame passes.
        if (phone) AGame::RegisterService<IPlayGames>(phone);
    }
    // Runs whole frames and rounds up: 0.01 seconds are one frame, 0 seconds none. It stops as
    // soon as the game has quit, so a test may ask for more time than the game needs to end.
    void Play(double seconds) {
        for (double played = 0; played < seconds && !application->HasQuit(); played += 1.0 / 60) application->Frame(1.0 / 60);
    }
    // Null while the game has no instance, no window manager or no open window, so it can be
    // polled from the first frame on.
    Orvo::View::WindowDetail* TopWindow() {
        auto* windows = AGame::HasInstance() ? AGame::Service<WindowManager>() : nullptr;
        return windows ? windows->GetTopWindow() : nullptr;
    }
    // Loads the game. Closes all error messages, and returns their number.
    int PlayUntilLoaded() {
        int windows = 0;
        // The instance is checked first, because nothing else can be asked of the game before it
        // exists.
        for (double played = 0; !AGame::HasInstance() || !AGame::IsLoaded(); played += 0.1) {
            // Gives up after 120 played seconds, so that a game that hangs fails the test instead
            // of blocking it. The comma operator records the failure and then returns the number
            // of windows closed so far.
            if (played > 120) return ADD_FAILURE() << "The game never finishes loading", windows;
            Play(0.1);
            auto* window = TopWindow();
            // Counts a window only if closing it succeeded. One that can't be closed yet is tried
            // again after the next 0.1 seconds.
            if (window && AGame::Service<WindowManager>()->CloseWindow(*window)) ++windows;
        }
        return windows;
    }
    // Taps the first touchable object with exactly this name. If there is none, FAIL() records the
    // failure and leaves only this method, so the test itself goes on.
    void Tap(const std::string& name, int times = 1) {
        for (const auto& [object, place] : App::FindTouchables()) {
            if (object->Name() != name) continue;
            // The first tap comes at once, because Play(0) runs no frame, and the second 0.2
            // seconds later. The place is looked up only once, so a second tap hits whatever is
            // there by then, as a real double tap does.
            for (int i = 0; i < times; ++i) {
                Play(i * 0.2);
                Input::Tap(place);
            }
            return Play(0.9);  // some buttons ignore a second tap in the same place for 0.8 seconds
        }
        FAIL() << name << " can't be touched";
    }

    // Finds a button by its label where several share an object name. Only the first text inside
    // the object counts, and it must match completely: "Sign in" doesn't find a longer label that
    // contains it.
    void TapWords(const std::string& words) {
        for (const auto& [object, place] : App::FindTouchables()) {
            auto* label = object->GetComponentInChildren<Text>();
            if (!label || label->GetText() != words) continue;
            Input::Tap(place);
            return Play(0.9);  // some buttons ignore a second tap in the same place for 0.8 seconds
        }
        FAIL() << words << " can't be touched";
    }
    // Returns whether the top window shows a text that contains these words.
    bool Shows(const std::string& words) {
        // Without a window there is nothing to search, so expecting words then fails with an
        // ordinary message instead of a crash.
        if (!TopWindow()) return false;
        auto texts = TopWindow()->GetWindowController()->GetObject().GetComponentsInChildren<Text>();
        // Texts that are inactive, or inside an inactive parent, are skipped, because a window can
        // contain texts that it doesn't show at the moment.
        return std::ranges::any_of(
            texts, [&](const Text* text) { return text->GetObject().IsActiveInHierarchy() && text->GetText().find(words) != std::string::npos; });
    }
    // Lets time pass in which the player only looks at the screen.
    void Rest(std::chrono::seconds time) {
        // Moves only the wall clock and plays no frame. The function returns a fixed moment, so
        // the wall clock then stands still until the destructor restores the system clocks.
        Time::SetWallClock([now = Time::UtcNow() + time] { return now; });
    }
    void PressBack() {
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
        Play(0.3);
    }

    // Plays until a new player has received the first gift.
    void BeginToPlay() {
        PlayUntilLoaded();
        Play(2);
        // Ten rounds of half a second collect the gift. Unlike Tap(), a round in which neither
        // button exists isn't a failure, because the windows appear one after the other.
        for (int i = 0; i < 10; ++i) {
            for (const auto& [object, place] : App::FindTouchables()) {
                if (object->Name() == "Take" || object->Name() == "Continue") Input::Tap(place);
            }
            Play(0.5);
        }
    }

    // Starts with a new player who has some coins, and opens the last window that asks for a confirmation before the account is deleted. Returns the
    // player's ID.
    std::string WantToDeleteAll() {
        TakeNewDevice();
        Start();
        BeginToPlay();
        Earn(777777);
        // Saves the coins before the deletion begins, so that tests can tell from them whether the
        // progress is really gone or still there.
        LookAway();
        std::string player = PlayerId();
        OpenAccount();
        Tap("Delete");
        return player;
    }
    // Closes the other windows first, so that the taps that follow can't hit a button of the same
    // name elsewhere.
    void OpenAccount() {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        AGame::Service<WindowManager>()->OpenWindowOnRoot(Assets::Load<Orvo::View::WindowDefinition>("data/windows/account"));
        Play(1);
    }
    // Fills in the form for both linking and signing in. Tests that leave out the name share
    // "Warden", so a second account that is linked this way collides with the first.
    void Enter(const char* password, const char* name = "Warden") {
        Tap("Name");
        Input::Type(name);
        Tap("Password");
        Input::Type(password);
        Tap("Go");
    }

    // Enters the current password, and `next` as the new one if it isn't null.
    void Confirm(const char* current, const char* next = nullptr) {
        Tap("Current");
        Input::Type(current);
        // Each field must be tapped before typing, because Input::Type has no target of its own.
        // Without a new password, that field is left alone.
        if (next) Tap("Password");
        if (next) Input::Type(next);
        Tap("Go");
        Play(1);
    }

    // Needs a running game, because the backend is one of its services. Trouble that is set here
    // lasts until it is replaced or the game starts again.
    DeviceBackend& Backend() { return *As<DeviceBackend>(AGame::Service<ABackend>()); }
    std::string PlayerId() { return Backend().PlayerId(); }
    // Reads the file anew at each call, so the result is a snapshot. Changes to it reach the game
    // only after Write(), and a snapshot taken earlier doesn't show later uploads.
    DeviceWorld World() { return DeviceWorld::Read(EngineGameServicesManager::Server); }
    // Returns an empty text if the player has no save, because [] then adds an empty item. It does
    // so in the temporary snapshot, so the file doesn't change.
    std::string SaveOf(const std::string& player) { return World().Player(player).PrivateItems["save"].Text; }
    Orvo::Timer::ITimerManager& Timers() { return *AGame::Service<Orvo::Timer::ITimerManager>(); }
    double Coins() {
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()
            ->GetCurrencyPocket(Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get())
            ->Value();
    }
    void Earn(int coins) {
        AGame::Service<Orvo::Currencies::ICurrencyManager>()->AddCurrency(
            {Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get(), double(coins)});
    }
    // Enters another password after the simulated refusal of a common one. The other fields must still contain what the player has entered.
    void ReplaceCommonPassword(const char* password) {
        EXPECT_TRUE(Shows("Many use that password"));
        // The refusal is simulated by letting requests fail, whatever the password is. It must end
        // before the next attempt, or the better password would be refused as well.
        Backend().Trouble = {};
        Tap("Password");
        Input::Type(password);
        Tap("Go");
        Play(1);
    }
    // Links the account, so that all progress is saved in the cloud.
    void LinkAccount() {
        // Tap() takes the first platform in the window. Without a Phone that is the form for name
        // and password; in tests with a Phone it is the phone's game service, so those link by
        // name before they start with the phone.
        OpenAccount();
        Tap("Platform(Clone)");
        Enter("a long night");
    }
    // Pausing makes the game save and send its progress, and the half second after it leaves time
    // for the answers. Tests call it before they look at the server's copy or end the game.
    void LookAway() {
        Application::Pause(true);
        Application::Pause(false);
        Play(0.5);
    }

    // Contains the world file and one folder for each device.
    std::filesystem::path folder = testing::TempDir() + "accounts-test";
    Platform platform;
    int devices = 0;
    // Creating the object is the start of a process, and resetting it is the end. It is declared
    // after the platform, so it would also be destroyed before it.
    std::optional<Application> application;
};

TEST_F(Accounts, CreatesOnePlayerEvenIfAnAnswerIsLost) {
    int requests = 3;  // number of requests at the first start, such as the one that creates the player; each round corrects it
    // Round n loses the answer to request n, although the server has carried it out. The limit
    // follows the real number: if the first round counts 5 requests, the loop goes on to 5.
    for (int broken = 1; broken <= requests; ++broken) {
        SCOPED_TRACE(broken);
        // World and device both begin empty in each round, so a second player can only come from a
        // repeated request.
        ForgetWorld();
        TakeNewDevice();
        Start({.OnlyRequest = broken, .LosesAnswers = true});
        PlayUntilLoaded();
        requests = Backend().Requests();
        EXPECT_EQ(World().Players.size(), 1);
        EXPECT_TRUE(Backend().IsAuthorized());
    }
}

// Runs the test once for each error. With the first the request gets no connection, with the
// second the server no longer accepts the session, so the game must recover in different ways.
class BrokenRequests : public Accounts, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Errors, BrokenRequests, testing::Values(BackendError::NoConnection, BackendError::InvalidAccessToken));

TEST_P(BrokenRequests, KeepThePlayerAndTheProgress) {
    Start();
    PlayUntilLoaded();
    Earn(777);
    LookAway();
    std::string player = PlayerId();
    // Measured after the save was sent, so each later start has to end with exactly this player
    // and this balance.
    double coins = Coins();
    int requests = 3;
    for (int broken = 1; broken <= requests; ++broken) {
        SCOPED_TRACE(fmt::format("request {}", broken));
        // The device isn't changed here: it already has a session and a save, and neither may be
        // replaced because one request fails.
        Start({.OnlyRequest = broken, .FailWith = GetParam()});
        PlayUntilLoaded();
        requests = Backend().Requests();
        EXPECT_EQ(PlayerId(), player);
        EXPECT_EQ(Coins(), coins);
        EXPECT_EQ(World().Players.size(), 1);
    }
}

TEST_F(Accounts, ShowsTheErrorAndRetriesIfThePlayerCannotBeCreated) {
    struct Case {
        BackendTrouble trouble;
        const char* words;
    };
    // Each error happens while the game creates the player, and must show its own message.
    for (const auto& [trouble, words] : {Case{{.FailWith = BackendError::Forbidden, .OnlyWrites = true}, "doesn’t let you in"},
                                         Case{{.FailWith = BackendError::NoConnection}, "There is no connection"},
                                         Case{{.FailWith = BackendError::Unavailable}, "Our server doesn’t answer"}}) {
        SCOPED_TRACE(words);
        Start(trouble);
        Play(5);
        ASSERT_FALSE(AGame::IsLoaded());
        ASSERT_TRUE(TopWindow());
        EXPECT_TRUE(Shows(words));
        // The trouble ends while the message is still open. PlayUntilLoaded() must then close at
        // least one window, which proves that the game waited for the player and went on from
        // there.
        Backend().Trouble = {};
        EXPECT_GT(PlayUntilLoaded(), 0);
        EXPECT_EQ(World().Players.size(), 1);
    }
}

// A phone on which the player is signed in to the platform's game service.
class Phone : public Tracked, public IPlayGames {
public:
    Task<Status> Authenticate(bool) override { co_return Status::Success; }
    bool IsAuthenticated() const override { return true; }
    std::string UserId() const override { return "ada"; }
    std::string UserDisplayName() const override { return "Ada"; }
    // The proof is the same text on every Phone object, so phones in different runs and on
    // different devices belong to one platform account.
    Task<std::string> RequestServerSideAccess(bool) override { co_return "ada"; }
};

TEST_F(Accounts, UnlinksThePlatformOnlyAfterConfirmation) {
    Phone phone;
    Start({}, &phone);
    BeginToPlay();
    OpenAccount();
    auto isLinked = [] { return AGame::Service<AuthenticationManager>()->IsLinkedToAnyPlatform(); };
    // "Right" cancels and "Left" confirms. The check at the start of the second round shows that
    // the link has survived the cancelled question; the first one shows that the game links a
    // signed-in phone by itself.
    for (const char* answer : {"Right", "Left"}) {
        EXPECT_TRUE(isLinked());
        Tap("Platform(Clone)");
        Tap(answer);
    }
    EXPECT_FALSE(isLinked());
}

TEST_F(Accounts, AreOnlyLinkedIfThePlatformGivesAProof) {
    struct : Phone {
        // The phone still counts as signed in, but gives no proof to the server. This override is
        // no coroutine, so the exception already leaves the call itself and not the awaited task.
        Task<std::string> RequestServerSideAccess(bool) override { throw std::runtime_error("No proof"); }
    } phone;
    Start({}, &phone);
    BeginToPlay();
    auto isLinked = [] { return AGame::Service<AuthenticationManager>()->IsLinkedToAnyPlatform(); };
    EXPECT_FALSE(isLinked());
    OpenAccount();
    Tap("Platform(Clone)");
    EXPECT_FALSE(isLinked());
}

TEST_F(Accounts, AsksForThePasswordOnceToTakeOverAPlatformAccount) {
    Phone phone;
    Start({}, &phone);  // creates the other player, to whom the platform account belongs
    BeginToPlay();

    TakeNewDevice();
    Start();
    BeginToPlay();
    std::string player = PlayerId();
    LinkAccount();
    // The platform account already belongs to the other player, so this start can't link it to the
    // current one. The link by name makes the game ask for a password before it takes the platform
    // account over.
    Start({}, &phone);
    PlayUntilLoaded();
    OpenAccount();
    Tap("Platform(Clone)");
    Confirm("a long night");
    Tap("GoOnHere");
    Play(2);
    // The player stays the same and only the platform account moves, in contrast to loading the
    // other player's progress.
    EXPECT_EQ(PlayerId(), player);
    EXPECT_TRUE(AGame::Service<AuthenticationManager>()->IsLinkedToPlatform(Assets::Load<AAuthAdapter>("data/account/playGames")));
}

TEST_F(Accounts, AsksForAnotherPasswordIfTheFirstOneIsTooCommon) {
    Start();
    BeginToPlay();
    OpenAccount();
    Tap("Platform(Clone)");
    Backend().Trouble = {.FailWith = BackendError::PasswordTooCommon};
    Enter("12345678");
    ReplaceCommonPassword("a long night");
    EXPECT_EQ(World().Player(PlayerId()).Identities.at(PlatformProof::NameAndPassword), "Warden");

    OpenAccount();
    Tap("Platform(Clone)");
    // The account is linked now, so the same button leads to the choices for an existing link
    // instead of the empty form.
    TapWords("Change");
    // The message about the first refusal must not be left over when the form is opened for
    // another purpose.
    EXPECT_FALSE(Shows("Many use that password"));
    Backend().Trouble = {.FailWith = BackendError::PasswordTooCommon};
    Confirm("a long night", "12345678");
    ReplaceCommonPassword("a longer night");
    // The replaced password stays known to the server together with its time. The signed-out
    // device of the player relies on that to undo a change.
    EXPECT_TRUE(World().Player(PlayerId()).HadPassword("a long night", Backend().ServerTime()));
}

TEST_F(Accounts, KeepsTheProgressIfTheBackendHasLostThePlayer) {
    Phone phone;
    // Reads the ID while the game still runs, because it comes from the running backend. The world
    // is changed only after the game has ended, so the device keeps a session and a save for a
    // player who no longer exists.
    auto forget = [this] {
        std::string player = PlayerId();
        application.reset();
        DeviceWorld world = World();
        world.Players.erase(player);
        world.Write(EngineGameServicesManager::Server);
    };
    Start();
    PlayUntilLoaded();
    Earn(777);
    double coins = Coins();
    forget();
    // No player is linked to the platform yet, so the game links the new account to it. The answer to the first link request is lost.
    Start({.OnlyRequest = 3, .LosesAnswers = true}, &phone);
    PlayUntilLoaded();
    EXPECT_EQ(Coins(), coins);
    // Exactly one identity: the link was made although its answer got lost, and the repeated
    // request did no harm.
    EXPECT_EQ(World().Player(PlayerId()).Identities.size(), 1);
    LookAway();
    std::string ada = PlayerId();

    TakeNewDevice();
    Start();
    PlayUntilLoaded();
    Earn(5);
    forget();
    // This time the platform account belongs to the player from the first part. The game therefore
    // signs in to that player instead of creating another, and the expected balance is the one
    // from the first device.
    Start({}, &phone);
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), ada);
    EXPECT_EQ(Coins(), coins) << "The local progress must be kept";
}

TEST_F(Accounts, SendsTheNameInTheSaveToTheBackend) {
    Start();
    PlayUntilLoaded();
    // Compares only the part before the suffix, because the server's name has one that the player
    // didn't enter.
    auto name = [this] { return AuthenticationManager::SplitNameAndSuffix(World().Player(PlayerId()).Name).first; };
    EXPECT_THAT(name(), HasSubstr("Player_"));
    AGame::Service<Entities::Profile::IProfileManager>()->TryChangeName("Berta");
    Play(1);
    EXPECT_EQ(name(), "Berta");
    LookAway();
    // Now only the save on the device knows the name. The next start creates a new player, and the
    // name must be sent again without the player changing it.
    ForgetWorld();
    Start();
    PlayUntilLoaded();
    EXPECT_EQ(name(), "Berta");
}

TEST_F(Accounts, KeepsTheProgressIfAnAccountFileIsBroken) {
    Start();
    BeginToPlay();
    Earn(777);
    double coins = Coins();
    // The text that is written is JSON that ends too early, so reading it fails. First the server
    // loses its world, then the device loses its session; in both cases the local save must be
    // enough.
    for (const std::filesystem::path& file : {std::filesystem::path(EngineGameServicesManager::Server), ABackend::SessionFile()}) {
        SCOPED_TRACE(file);
        application.reset();
        WriteFile(file, R"({"players": )");
        Start();
        PlayUntilLoaded();
        EXPECT_EQ(Coins(), coins);
        LookAway();
        // The player may be a new one by now, so the test asks for the current ID and checks only
        // that this player's save has reached the server again.
        EXPECT_NE(SaveOf(PlayerId()), "");
    }
}

TEST_F(Accounts, SignsInALinkedPlayerAgainIfTheSessionFileIsDamaged) {
    Start();
    BeginToPlay();
    LinkAccount();
    Earn(777);
    LookAway();
    std::string player = PlayerId();
    double coins = Coins();
    application.reset();
    // Null bytes aren't valid JSON, so the file exists but can't be used. Only this one file is
    // damaged at first, to show that the one before it takes over.
    WriteFile(ABackend::SessionFile(), std::string(200, '\0'));
    Start();
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), player) << "The previous file is used";

    application.reset();
    // Now the earlier file is broken as well, so nothing on the device tells who is signed in. A
    // new player would seem to have lost the linked account, so the game must ask.
    for (const auto& file : std::filesystem::directory_iterator(ABackend::SessionFile().parent_path())) WriteFile(file.path(), R"({"id": )");
    Start();
    for (int i = 0; i < 100 && !TopWindow(); ++i) Play(0.1);
    Play(1);
    ASSERT_FALSE(AGame::IsLoaded()) << "No new player is created without a question";
    TapWords("Sign in");
    Enter("a long night");
    BeginToPlay();
    EXPECT_EQ(PlayerId(), player);
    EXPECT_EQ(Coins(), coins);
}

TEST_F(Accounts, KeepsUnsentProgressIfTheSessionFileIsMissing) {
    Phone phone;
    Start({}, &phone);
    PlayUntilLoaded();
    LookAway();
    std::string player = PlayerId();
    // From here on nothing reaches the server, so the 777 coins exist only on this device.
    Backend().Trouble = {.FailWith = BackendError::NoConnection};
    Earn(777);
    LookAway();
    double coins = Coins();
    application.reset();
    // Removes the session together with any earlier copy of it, but not the save. The phone's
    // platform account then leads back to the same player, and the local save must win over the
    // older one on the server.
    std::filesystem::remove_all(ABackend::SessionFile().parent_path());
    Start({}, &phone);
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), player);
    EXPECT_EQ(Coins(), coins) << "The coins weren't uploaded yet, but are in the local save";
}

// Simulates a fault in the backend: the session suddenly belongs to another player. The game must end, and both players must keep their progress.
TEST_F(Accounts, KeepsSavesApartIfTheSessionSwitchesToAnotherPlayer) {
    Start();
    PlayUntilLoaded();
    std::string first = PlayerId();
    double atFirst = Coins();
    Earn(123123);
    // The timer's name serves as a mark in the save, which shows whose progress a save contains.
    Timers().CreateTimer("OfTheFirst", std::chrono::hours(9));
    LookAway();
    EXPECT_THAT(SaveOf(first), HasSubstr("OfTheFirst"));

    DeviceWorld world = World();
    std::string second = world.AddPlayer();
    world.Write(EngineGameServicesManager::Server);
    Backend().AnswerAs(second);
    // The open session would hide the change. Once it has expired, the game must get a new one,
    // and the answer to that names the second player.
    Backend().ExpireSessions();
    Earn(1);
    LookAway();
    // Closes messages for up to 50 seconds, because the game may explain the problem before it
    // ends.
    for (int i = 0; i < 100 && !application->HasQuit(); ++i) {
        if (auto* window = TopWindow()) AGame::Service<WindowManager>()->CloseWindow(*window);
        Play(0.5);
    }
    EXPECT_TRUE(application->HasQuit()) << "The game ends if the session belongs to another player";
    EXPECT_EQ(SaveOf(second), "");

    Start();
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), second);
    // The second player begins with the balance of a new player, and nothing of the first player's
    // 123123 coins.
    EXPECT_EQ(Coins(), atFirst);
    Earn(456456);
    Timers().CreateTimer("OfTheSecond", std::chrono::hours(9));
    LookAway();
    // Only "456" is looked for, because the starting balance is added to the coins: with 250 at
    // the start, for example, the save would contain 456706.
    EXPECT_THAT(SaveOf(second), AllOf(HasSubstr("OfTheSecond"), HasSubstr("456"), Not(HasSubstr("OfTheFirst")), Not(HasSubstr("123123"))));

    Backend().AnswerAs(first);
    Start();
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), first);
    // The single coin earned after the switch isn't expected. It belonged to no save that could
    // still be written for the first player.
    EXPECT_EQ(Coins(), atFirst + 123123);
    EXPECT_TRUE(Timers().IsTimerRunning("OfTheFirst"));
    EXPECT_FALSE(Timers().IsTimerRunning("OfTheSecond"));
    LookAway();
    EXPECT_THAT(SaveOf(first), Not(HasSubstr("OfTheSecond")));
}

TEST_F(Accounts, RestoresASessionThatExpiresTwice) {
    Start();
    PlayUntilLoaded();
    // The answers need time, so that there is a period without a valid session that the test can
    // observe.
    Backend().SetAnswerSeconds(0.5f);
    Backend().ExpireSessions();
    // The first round waits until the game has noticed that the session expired, and the second
    // until it is restored. Without the first, the test could go on before anything had happened.
    for (bool isRestored : {false, true}) {
        for (int i = 0; i < 100 && Backend().IsAuthorized() != isRestored; ++i) LookAway();
    }
    Backend().ExpireSessions();
    Play(10);
    EXPECT_TRUE(Backend().IsAuthorized());
}

TEST_F(Accounts, DeletesTheAccountEvenIfTheAnswerIsLost) {
    for (bool isLost : {false, true}) {
        SCOPED_TRACE(isLost);
        std::string player = WantToDeleteAll();
        // Counts from the requests so far: after 12 requests, the 13th loses its answer, which is
        // the deletion itself. The server has then deleted the player, but the game doesn't know
        // it and has to ask again.
        if (isLost) Backend().Trouble = {.OnlyRequest = Backend().Requests() + 1, .LosesAnswers = true};
        Tap("Left");
        Play(12);
        EXPECT_FALSE(World().Players.contains(player));
        Tap("Left");
        EXPECT_TRUE(application->HasQuit());
        application.reset();
        // The file is read after the game has ended, when nothing can change it any more. If it
        // doesn't exist, that counts as having no notifications.
        EXPECT_THAT(ReadFile(Paths::PersistentData() / "notifications.json").value_or(""), Not(HasSubstr("title")))
            << "All scheduled notifications must be cancelled";
        Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
        Start();
        PlayUntilLoaded();
        EXPECT_NE(PlayerId(), player);
        EXPECT_LT(Coins(), 777777);
    }
}

TEST_F(Accounts, DeletesTheAccountEvenIfTheBackKeyIsPressedMeanwhile) {
    std::string player = WantToDeleteAll();
    // The answer takes 2 seconds. The tap plays 0.9 and the three key presses 0.3 each, about 1.8
    // seconds in all, so each press happens while the deletion is still under way.
    Backend().SetAnswerSeconds(2);
    Tap("Left");
    for (int i = 0; i < 3; ++i) PressBack();
    Play(5);
    EXPECT_FALSE(World().Players.contains(player));
    Tap("Left");
    EXPECT_TRUE(application->HasQuit());
}

TEST_F(Accounts, DoesNotDeleteTheAccountIfTheDeviceIsFull) {
    std::string player = WantToDeleteAll();
    // A folder with this name makes writing the file fail.
    std::filesystem::create_directories(Paths::PersistentData() / "device.dat.new" / "photos");
    Tap("Left");
    Play(3);
    // The device can't note the deletion, so the server must not carry it out either. Otherwise
    // the account would be gone without the device knowing it.
    EXPECT_TRUE(World().Players.contains(player));
    Tap("Close");  // closes the message that nothing is saved on this device
    Tap("Left");   // closes the message that the account wasn't deleted
    EXPECT_FALSE(application->HasQuit());
}

TEST_F(Accounts, DeletesAllOrNothingIfTheGameEndsBeforeTheAnswer) {
    // Covers both sides of the moment at which the server deletes the player, each with the game
    // ending at once or after a while without a connection.
    for (auto [hasArrived, isOffline] : {std::pair(true, false), {true, true}, {false, false}, {false, true}}) {
        SCOPED_TRACE(fmt::format("arrived: {}, offline: {}", hasArrived, isOffline));
        std::string player = WantToDeleteAll();
        // Either the server deletes the player and only the answer is lost, or the request takes 5
        // seconds, which is longer than the 0.9 seconds that the tap plays. In the second case the
        // player still exists at the next check.
        if (hasArrived) Backend().Trouble = {.OnlyRequest = Backend().Requests() + 1, .LosesAnswers = true};
        else Backend().SetAnswerSeconds(5);
        Tap("Left");
        EXPECT_EQ(World().Players.contains(player), !hasArrived);
        if (isOffline) {
            // 15 seconds are enough for the delayed request to fail, and for the game to try again
            // in vain.
            Backend().Trouble = {.FailWith = BackendError::NoConnection};
            Play(15);
        }
        Start();
        PlayUntilLoaded();
        // Player and coins must agree with each other: both are kept if the request never arrived,
        // and both are new if it did. A mixture would be half a deletion.
        EXPECT_EQ(PlayerId() == player, !hasArrived);
        EXPECT_EQ(Coins() >= 777777, !hasArrived);
    }
}

// The player can delete the progress on this device, and get the last save back from the cloud.
TEST_F(Accounts, RestoresTheCloudSaveAfterLocalProgressIsDeleted) {
    Start();
    BeginToPlay();
    Earn(777);
    double coins = Coins();
    OpenAccount();
    Tap("Save");
    // Makes sure that the cloud has the current balance before the local progress is deleted. The
    // cast removes the decimals, which the save doesn't contain.
    EXPECT_THAT(SaveOf(PlayerId()), HasSubstr(std::to_string(static_cast<int>(coins))));
    Tap("Refresh");
    Tap("Left");
    LookAway();
    Tap("Left");
    EXPECT_TRUE(application->HasQuit());
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
    Start();
    BeginToPlay();
    EXPECT_EQ(Coins(), coins);
}

// "Load anew" must not delete progress that only this device has.
TEST_F(Accounts, SendsTheProgressBeforeItIsLoadedAnew) {
    Start();
    BeginToPlay();
    OpenAccount();
    Backend().Trouble = {.FailWith = BackendError::NoConnection};
    Earn(777);
    double coins = Coins();
    Tap("Refresh");
    Tap("Left", 2);  // the second touch of a double tap must not answer the next question, whose buttons are in the same place
    ASSERT_TRUE(Shows("couldn’t be sent"));
    TapWords("Keep it");
    EXPECT_FALSE(application->HasQuit());
    EXPECT_EQ(Coins(), coins);

    // Records a purchase that the server doesn't know yet. Such a loss needs a warning of its own,
    // so the question must have other words than for mere progress.
    AGame::Service<Orvo::Rewards::IGrantLedger>()->Write("order:1", {});
    Tap("Refresh");
    Tap("Left");
    ASSERT_TRUE(Shows("what you have bought isn’t in your account yet"));
    Tap("Left");

    // With the connection back, the progress can be sent before anything is deleted. So the second
    // "Left" no longer answers a warning, and the game ends.
    Backend().Trouble = {};
    Tap("Refresh");
    Tap("Left");
    Tap("Left");
    EXPECT_TRUE(application->HasQuit());
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
    Start();
    BeginToPlay();
    EXPECT_EQ(Coins(), coins);
}

TEST_F(Accounts, OffersToLinkAnAccountThatWouldBeLost) {
    Start();
    BeginToPlay();
    OpenAccount();
    Tap("PlayedBefore");
    EXPECT_TRUE(Shows("you would lose it for good"));
    // The account can be linked straight from the warning. After that nothing would be lost, so
    // the text at the end must be a different one.
    Tap("Link");
    Tap("Platform(Clone)");
    Enter("a long night");
    Tap("Done");
    EXPECT_TRUE(Shows("stays with its own account"));
}

// The deletion of an account doesn't end a subscription, so the player can do that first.
TEST_F(Accounts, LetsSubscribersEndTheSubscriptionBeforeTheyDeleteTheAccount) {
    Start();
    BeginToPlay();
    AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase("circle_month");
    Play(2);
    Tap("Yes");
    Play(5);
    Tap("Take");
    Entities::Features::FeatureDefinitionsProvider::ReevaluateAllFeatures();
    EXPECT_TRUE(Assets::Load<Entities::Features::FeatureDefinition>("data/features/circle")->IsUnlocked())
        << "Subscribers must reach its window in a new game, too, to end the subscription";
    OpenAccount();
    Tap("Delete");
    EXPECT_TRUE(Shows("You go on paying"));
    Tap("Manage");
    Tap("Yes");
    Play(2);
    // The same window is still open, but the warning must vanish once the subscription has ended.
    // "Right" then cancels the deletion, so the game goes on.
    EXPECT_FALSE(Shows("You go on paying"));
    Tap("Right");
    EXPECT_FALSE(application->HasQuit());
}

TEST_F(Accounts, LoadsAnEarlierAccountOnANewDevice) {
    Start();
    BeginToPlay();
    Earn(1000);
    double coins = Coins();
    std::string first = PlayerId();
    LinkAccount();
    AGame::Service<Entities::Profile::IProfileManager>()->TryChangeName("Berta");
    Play(1);
    // Keeps the full name with its suffix, to find out later whether the new device has changed
    // any part of it.
    std::string name = World().Player(first).Name;
    LookAway();

    TakeNewDevice();
    Start();
    BeginToPlay();
    std::string second = PlayerId();
    OpenAccount();
    Tap("PlayedBefore");
    Tap("Load");
    Enter("a wrong night");
    Play(2);
    // A wrong password changes nothing: the new device stays with its own player, and the form can
    // be opened again.
    EXPECT_EQ(PlayerId(), second);
    Tap("Again");
    Tap("Load");
    Enter("a long night");
    Play(2);
    EXPECT_EQ(World().Player(first).Name, name) << "The account keeps its own name";
    // The player may read the last message for a while before tapping, and the change of the
    // account must still be completed then.
    Rest(std::chrono::seconds(30));
    Tap("Done");
    EXPECT_TRUE(application->HasQuit());
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
    Start();
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), first);
    EXPECT_EQ(Coins(), coins);
}

TEST_F(Accounts, LoadsAnEarlierAccountEvenIfThePlatformKnowsTheCurrentOne) {
    Start();
    BeginToPlay();
    std::string first = PlayerId();
    LinkAccount();
    LookAway();

    TakeNewDevice();
    Phone phone;
    // The phone is linked to the second player at this start, so a sign-in through the platform
    // would only lead back to the current account.
    Start({}, &phone);
    BeginToPlay();
    std::string second = PlayerId();
    OpenAccount();
    Tap("PlayedBefore");
    Tap("Load");
    // Closing the form must leave the second player signed in with a working session, because
    // nothing has been switched yet.
    Tap("Close");
    Play(1);
    EXPECT_EQ(PlayerId(), second);
    EXPECT_TRUE(Backend().IsAuthorized());
    Tap("Load");
    Enter("a long night");
    Play(2);
    Tap("Done");
    EXPECT_TRUE(application->HasQuit());
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
    Start();
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), first);
}

TEST_F(Accounts, StaysLinkedIfThePlayerSignsInToTheSameAccountAgain) {
    Start();
    BeginToPlay();
    DeviceWorld world = World();
    // Gives the name to another player who has no save, so linking the same name leads to a
    // question first. "This device" then moves the name to the current player.
    DeviceWorld::AddProof(world.Player(world.AddPlayer()), {PlatformProof::NameAndPassword, "Warden", "a long night"});
    world.Write(EngineGameServicesManager::Server);
    LinkAccount();
    TapWords("This device");  // the name belonged to an account without a save
    OpenAccount();
    Tap("PlayedBefore");
    Tap("Load");
    Enter("a long night");
    ASSERT_NE(TopWindow(), nullptr);
    // The account is already the current one, so there is nothing to load. The game must say so
    // and keep the link, instead of signing out first.
    EXPECT_EQ(TopWindow()->GetWindowDefinition()->Name(), "backendError");
    EXPECT_TRUE(AGame::Service<AuthenticationManager>()->IsLinkedToPlatform(Assets::Load<AAuthAdapter>("data/account/name")));
}

// From then on, the player expects to find all progress on other devices.
TEST_F(Accounts, UploadsTheSaveWhenTheAccountIsLinked) {
    Start();
    BeginToPlay();
    Earn(777777);
    LinkAccount();
    Play(1);
    // A new player has 250 coins after BeginToPlay(), and 777777 + 250 = 778027. No LookAway()
    // comes before this check, so the upload must be caused by the linking itself.
    EXPECT_THAT(SaveOf(PlayerId()), HasSubstr("778027"));
}

// The game must finish the upload before it ends, because the player may never open it on this device again.
TEST_F(Accounts, UploadsTheSaveBeforeTheGameCloses) {
    Start();
    BeginToPlay();
    Backend().SetAnswerSeconds(0.1f);
    Earn(777777);
    Application::Quit();
    // One frame lasts about 0.017 seconds and an answer takes 0.1, so the upload can't be finished
    // yet when the next line checks.
    application->Frame(1.0 / 60);
    EXPECT_FALSE(application->HasQuit()) << "The game waits until the save is uploaded";
    // The ID must be read before the game has quit, because it comes from the running backend.
    std::string player = PlayerId();
    Play(5);
    EXPECT_TRUE(application->HasQuit());
    EXPECT_THAT(SaveOf(player), HasSubstr("778027"));
}

TEST_F(Accounts, LoadsNewerProgressFromAnotherDevice) {
    Start();
    BeginToPlay();
    Earn(777);
    LookAway();
    DeviceWorld world = World();
    // A reference into the snapshot, so the changes below reach the file with the single Write()
    // further down.
    auto& items = world.Player(PlayerId()).PrivateItems;
    DeviceItem& item = items["save"];
    Json save = Json::parse(item.Text);
    // The revision stands in the save's text, in the item that carries it and in an item of its
    // own. All three must agree, or the save wouldn't look like one that another device had
    // uploaded.
    save["revision"] = item.Revision = items["saveRevision"].Text = "elsewhere";
    save["changed"] = Orvo::DateTime::UtcNow().ToText();
    save["values"]["wallets"]["w"]["Global"]["a"]["coins"] = 5000;
    save.erase("deeds");
    item.Text = save.dump();
    item.Modified = Orvo::DateTime::UtcNow();
    auto& shown = world.Player(PlayerId()).PublicItems;
    ASSERT_FALSE(shown.empty());
    for (auto& [key, section] : shown) section.Text = "{}";  // removes all content from the player's public profile
    world.Write(EngineGameServicesManager::Server);

    // The game looks for a newer save when the player comes back to it. It may then load again, so
    // the test waits for that to finish.
    LookAway();
    Play(1);
    PlayUntilLoaded();
    EXPECT_EQ(Coins(), 5000) << "No question is needed, because nothing has changed on this device";
    LookAway();
    world = World();
    for (const auto& [key, section] : world.Player(PlayerId()).PublicItems) {
        EXPECT_NE(section.Text, "{}") << "The public profile wasn't updated: " << key;
    }
}

TEST_F(Accounts, ShowsAMessageFromTheDevelopersOnce) {
    Start();
    PlayUntilLoaded();
    std::string player = PlayerId();
    // The round in the middle adds no message. It waits the full 10 seconds and expects no window,
    // which proves that the message from the first round isn't shown again after a restart.
    for (const char* date : {"1000", "", "2000"}) {
        SCOPED_TRACE(date);
        bool isNew = *date != 0;
        application.reset();
        DeviceWorld world = World();
        if (isNew) world.Player(player).Notifications.push_back({.Message = "Thank you!", .CreatedAt = date});
        world.Write(EngineGameServicesManager::Server);
        Start();
        auto isOpen = [] {
            auto* windows = AGame::HasInstance() ? AGame::Service<WindowManager>() : nullptr;
            return windows && windows->IsWindowOpened(*Assets::Load<Orvo::View::WindowDefinition>("data/windows/makersWord"));
        };
        for (int i = 0; i < 100 && !isOpen(); ++i) Play(0.1);
        EXPECT_EQ(isOpen(), isNew);
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindows();
        Play(1);
        EXPECT_FALSE(isOpen()) << "The message before must not be shown again";
    }
}

TEST_F(Accounts, ShowsUnreadMessagesAfterAnotherPlayerReadNewerOnes) {
    Start();
    BeginToPlay();
    std::string first = PlayerId();
    LinkAccount();
    LookAway();

    TakeNewDevice();
    Start();
    BeginToPlay();
    DeviceWorld world = World();
    // The message for the first player is older than the one for the second, who reads theirs
    // first. If the device only remembered the date of the newest message it has shown, the older
    // one would never appear.
    world.Player(first).Notifications.push_back({.Id = "1", .Message = "Thank you, Ada!", .CreatedAt = "1000"});
    world.Player(PlayerId()).Notifications.push_back({.Id = "2", .Message = "Thank you, Bo!", .CreatedAt = "2000"});
    application.reset();
    world.Write(EngineGameServicesManager::Server);
    // Waits up to 10 seconds for the message and then closes everything. The result is taken
    // before the closing, so it tells whether the window was open at all.
    auto isWordRead = [this] {
        auto* word = Assets::Load<Orvo::View::WindowDefinition>("data/windows/makersWord");
        auto isOpen = [&] {
            return AGame::HasInstance() && AGame::Service<WindowManager>() && AGame::Service<WindowManager>()->IsWindowOpened(*word);
        };
        for (int i = 0; i < 100 && !isOpen(); ++i) Play(0.1);
        bool wasOpen = isOpen();
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindows();
        Play(1);
        return wasOpen;
    };
    Start();
    EXPECT_TRUE(isWordRead());

    OpenAccount();
    Tap("PlayedBefore");
    Tap("Load");
    Enter("a long night");
    Play(2);
    Tap("Done");
    EXPECT_TRUE(application->HasQuit());
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
    Start();
    EXPECT_TRUE(isWordRead());
    EXPECT_EQ(PlayerId(), first);
}

TEST_F(Accounts, ShowsABannedPlayerTheReason) {
    Start();
    PlayUntilLoaded();
    std::string player = PlayerId();
    DeviceWorld world = World();
    world.Player(player).Notifications.push_back(
        {.Message = "You sold a lantern that wasn't yours.", .Type = BackendNotification::Ban, .CreatedAt = "1"});
    application.reset();
    world.Write(EngineGameServicesManager::Server);
    Start();
    for (int i = 0; i < 100 && !TopWindow(); ++i) Play(0.1);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(TopWindow()->GetWindowDefinition()->Name(), "makersWord");
    EXPECT_FALSE(AGame::IsLoaded());
    // The ban ends while the game is still running. Closing the message must then be enough to get
    // in, without a restart.
    world.Player(player).Notifications.clear();
    world.Write(EngineGameServicesManager::Server);
    PlayUntilLoaded();
    EXPECT_EQ(PlayerId(), player);
}

TEST_F(Accounts, StartsOnAFullDeviceUnlessThePlayerIsNew) {
    std::filesystem::path disk = folder / "disk";
    std::filesystem::create_directories(disk);
    // A disk of 2 megabytes is quickly filled. Mounting needs special rights, so the test is
    // skipped where they aren't granted.
    if (mount("tmpfs", disk.c_str(), "tmpfs", 0, "size=2m") != 0) GTEST_SKIP() << "No small disk can be mounted here: " << std::strerror(errno);
    struct Unmount {
        std::filesystem::path disk;
        // The game may still use files on the disk when the test ends, because the fixture is
        // destroyed later. MNT_DETACH therefore removes the mount at once and lets the open files
        // finish.
        ~Unmount() { umount2(disk.c_str(), MNT_DETACH); }
    } unmount{disk};
    EngineGameServicesManager::Server = disk / "world.json";
    // Writes blocks of 4096 bytes until the stream fails. Without the flush, data could wait in
    // the buffer and the failure would show later than the disk is full.
    auto fill = [&] {
        std::ofstream photos(disk / "photos");
        while (photos) photos << std::string(4096, 'x') << std::flush;
    };
    for (bool isNew : {false, true}) {
        SCOPED_TRACE(isNew);
        application.reset();
        Paths::SetPersistentData(disk / (isNew ? "new" : "known"));
        // The known player first starts with free space, so that a session and a save exist before
        // the disk is filled. The new player meets the full disk at the very first start.
        if (!isNew) {
            Start();
            PlayUntilLoaded();
            application.reset();
        }
        fill();
        Start();
        for (int i = 0; i < 100 && !TopWindow() && !AGame::IsLoaded(); ++i) Play(0.1);
        // A known player can go on with what is already stored. A new one must not start, because
        // a player that can't be remembered on the device would be lost.
        EXPECT_EQ(AGame::IsLoaded(), !isNew);
        std::filesystem::remove(disk / "photos");
        PlayUntilLoaded();
    }
}

// Bug reports contain the whole log, including errors. So the game must never log a secret.
TEST_F(Accounts, OmitsSecretsFromBugReports) {
    Start();
    BeginToPlay();
    LinkAccount();
    // Makes requests fail so that the log contains errors too, which are the most likely place for
    // the details of a request.
    Backend().Trouble = {.FailWith = BackendError::Unavailable};
    Earn(10);
    LookAway();
    Backend().Trouble = {};
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    AGame::Service<WindowManager>()->OpenWindowOnRoot(Assets::Load<Orvo::View::WindowDefinition>("data/windows/bugReport"));
    Play(1);
    Tap("Story");
    Input::Type("The bridge fell");
    Tap("Send");
    Play(1);
    std::string report;
    for (const auto& part : std::filesystem::recursive_directory_iterator(Paths::PersistentData() / "reports")) {
        if (part.is_regular_file()) report += ReadFile(part.path()).value_or("");
    }
    // The report must really contain the story, the log and the player's ID. Otherwise the absence
    // of secrets below would prove nothing.
    EXPECT_THAT(report, AllOf(HasSubstr("The bridge fell"), HasSubstr("The backend refuses"), HasSubstr(PlayerId())));
    std::string sessionToken = Json::parse(*ReadFile(ABackend::SessionFile())).at("sessionToken");
    for (const std::string& secret : {std::string("a long night"), Backend().AccessToken(), sessionToken}) {
        // Ensures that a real value is searched for. "a long night" has 12 characters and just
        // meets this; a much shorter text could be found by chance.
        EXPECT_GT(secret.size(), 10u);
        EXPECT_THAT(report, Not(HasSubstr(secret)));
    }
}

// A phone and a tablet of the same player. Changes of the account on the phone sign the tablet out.
class SignedOutDevice : public Accounts {
protected:
    // The first player is linked on the phone and uploads 1000 coins. The tablet begins with a
    // player of its own, tries to link the same name and chooses the existing account. In the end
    // both devices have a session for the same player, and the tablet is the running one.
    void BeginOnTwoDevices() {
        Start();
        BeginToPlay();
        phone = Paths::PersistentData();
        player = PlayerId();
        LinkAccount();
        Earn(1000);
        LookAway();
        TakeNewDevice();
        tablet = Paths::PersistentData();
        Start();
        BeginToPlay();
        LinkAccount();
        EXPECT_TRUE(Shows("This account"));
        TapWords("This account");
        Play(2);
        Tap("Done");
        ASSERT_TRUE(application->HasQuit());
        SwitchTo(tablet);
        BeginToPlay();
        ASSERT_EQ(PlayerId(), player);
    }
    // Continues on a device with all that its folder contains. The start is without trouble, so a
    // device that was offline before has a connection again.
    void SwitchTo(const std::filesystem::path& device) {
        application.reset();
        Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;
        Paths::SetPersistentData(device);
        Start();
    }
    // Waits for a question that holds up the loading. If the game has loaded nevertheless, the
    // failure is recorded, but only this method ends.
    void PlayUntilAsked() {
        for (int i = 0; i < 100 && !TopWindow(); ++i) Play(0.1);
        Play(1);
        ASSERT_FALSE(AGame::IsLoaded());
    }

    std::filesystem::path phone, tablet;
    std::string player;
};

TEST_F(SignedOutDevice, KeepsUnsentProgressOnlyIfThePlayerSignsInAgain) {
    BeginOnTwoDevices();
    // The tablet is offline while it earns the 500 coins, so they exist only there when the phone
    // changes the account.
    Backend().Trouble = {.FailWith = BackendError::NoConnection};
    Earn(500);
    LookAway();
    double coins = Coins();

    SwitchTo(phone);
    BeginToPlay();
    OpenAccount();
    Tap("Platform(Clone)");
    TapWords("Change");
    Confirm("a long night", "another night");

    SwitchTo(tablet);
    PlayUntilAsked();
    TapWords("Sign in");
    // The old password was replaced on the phone, so it must fail and lead back to a question,
    // with the local progress still untouched.
    Enter("a long night");
    PlayUntilAsked();
    AGame::Service<WindowManager>()->CloseWindow(*TopWindow());  // closes the question about the previous save
    Play(1);
    TapWords("Sign in");
    Tap("Close");
    TapWords("Sign in");
    Enter("another night");
    BeginToPlay();
    EXPECT_EQ(PlayerId(), player);
    EXPECT_EQ(Coins(), coins);
    Backend().Trouble = {.FailWith = BackendError::NoConnection};
    Earn(100);
    LookAway();

    SwitchTo(phone);
    BeginToPlay();
    OpenAccount();
    Tap("Platform(Clone)");
    auto isLinked = [] { return AGame::Service<AuthenticationManager>()->IsLinkedToAnyPlatform(); };
    TapWords("Unlink");
    // A wrong password must not remove the link. The same steps with the right one do so further
    // down.
    Confirm("a guess");
    EXPECT_TRUE(isLinked());
    AGame::Service<WindowManager>()->CloseWindow(*TopWindow());  // closes the message that the password is wrong
    Play(1);
    Tap("Platform(Clone)");
    TapWords("Unlink");
    Confirm("another night");
    EXPECT_FALSE(isLinked());

    // A report that still waits to be sent. It lies in the tablet's folder and must outlast a new
    // beginning there.
    std::filesystem::path bugReport = tablet / "reports/bugReports/waiting/payload_json";
    WriteFile(bugReport, "The bridge fell");
    SwitchTo(tablet);
    PlayUntilAsked();
    TapWords("Begin anew");
    TapWords("Go back");  // the player cancels, because the progress on this device would be lost
    TapWords("Begin anew");
    TapWords("Begin anew");
    BeginToPlay();
    EXPECT_NE(PlayerId(), player);
    EXPECT_LT(Coins(), 1000);
    EXPECT_TRUE(std::filesystem::exists(bugReport)) << "Only players who delete their account lose their reports";
}

TEST_F(SignedOutDevice, AsksBeforeAnotherAccountReplacesUnsentProgress) {
    BeginOnTwoDevices();
    TakeNewDevice();
    Start();
    BeginToPlay();
    OpenAccount();
    Tap("Platform(Clone)");
    // A third device creates another linked account, to which the tablet can sign in below.
    Enter("a short night", "Second");
    std::string second = PlayerId();

    const char* password = "a long night";
    // In the first round the player goes back and keeps the progress, in the second the player
    // gives it up for the other account. Each round changes the password again, because that is
    // what signs the tablet out.
    for (auto [next, isGivenUp] : {std::pair("another night", false), {"the last night", true}}) {
        SCOPED_TRACE(next);
        SwitchTo(tablet);
        BeginToPlay();
        Backend().Trouble = {.FailWith = BackendError::NoConnection};
        Earn(500);
        LookAway();
        double coins = Coins();
        SwitchTo(phone);
        BeginToPlay();
        OpenAccount();
        Tap("Platform(Clone)");
        TapWords("Change");
        Confirm(password, next);
        // The next round has to enter this one as the current password, and the sign-in below
        // already needs it.
        password = next;

        SwitchTo(tablet);
        PlayUntilAsked();
        TapWords("Sign in");
        Enter("a short night", "Second");
        ASSERT_TRUE(Shows("isn’t saved yet"));
        SwitchTo(tablet);  // the game ends before the player has answered
        PlayUntilAsked();
        TapWords("Sign in");
        Enter("a short night", "Second");
        TapWords(isGivenUp ? "Go on" : "Go back");
        if (!isGivenUp) {
            PlayUntilAsked();
            TapWords("Sign in");
            Enter(password);
        }
        BeginToPlay();
        EXPECT_EQ(PlayerId(), isGivenUp ? second : player);
        // The exact balance with the unsent 500 coins is expected only if the player went back.
        // The other account has a different one.
        EXPECT_EQ(Coins() == coins, !isGivenUp);
    }
}

// The server is restored from a backup. The tablet signed in after the backup was made, so the backup doesn't contain the tablet's session.
TEST_F(SignedOutDevice, KeepsProgressAfterSignInIfTheServerWasRestored) {
    BeginOnTwoDevices();
    DeviceWorld backup = World();
    // Tells the game that the server's past is no longer the one it knew, so revisions from before
    // can't simply be compared.
    backup.History = "after the restore";
    // The last session is the tablet's, as it signed in after the phone. Without it, the tablet is
    // signed out after the restore.
    backup.Player(player).SessionTokens.pop_back();
    Earn(500);
    LookAway();
    double coins = Coins();
    application.reset();
    // The 500 coins were already uploaded, but the backup is older and replaces that save. Now
    // only the tablet has them, and it must not take the server's save for the newer one.
    backup.Write(EngineGameServicesManager::Server);

    SwitchTo(tablet);
    PlayUntilAsked();
    TapWords("Sign in");
    Enter("a long night");
    BeginToPlay();
    EXPECT_EQ(PlayerId(), player);
    EXPECT_EQ(Coins(), coins);
    LookAway();
    Json save = Json::parse(SaveOf(player));
    EXPECT_EQ(save["values"]["wallets"]["w"]["Global"]["a"]["coins"], coins);
}

// The tablet belongs to a thief who knows the password.
TEST_F(SignedOutDevice, CanUndoAPasswordChangeOnTheFirstDevice) {
    BeginOnTwoDevices();
    OpenAccount();
    Tap("Platform(Clone)");
    TapWords("Change");
    Confirm("a long night", "mine, all mine");

    SwitchTo(phone);
    PlayUntilAsked();
    TapWords("Undo it");
    Tap("Name");
    Input::Type("Warden");
    Backend().Trouble = {.FailWith = BackendError::PasswordTooCommon};
    // The old password proves here that the phone's owner had the account before the change. It
    // has to be entered although it is no longer the current one.
    Confirm("a long night", "12345678");
    ReplaceCommonPassword("a longer night");
    BeginToPlay();
    EXPECT_EQ(PlayerId(), player);
    EXPECT_GE(Coins(), 1000);

    SwitchTo(tablet);
    PlayUntilAsked();
    TapWords("Sign in");
    Enter("mine, all mine");
    PlayUntilAsked();
    // After the undo the thief's password must be worthless, although it was valid until then.
    EXPECT_FALSE(Backend().IsSignedIn());
}

TEST_F(SignedOutDevice, AsksForAnotherNameIfAThiefHasGivenTheOldOneAway) {
    BeginOnTwoDevices();
    application.reset();
    DeviceWorld world = World();
    DevicePlayer& stolen = world.Player(player);
    // Does by hand what a password change does on the server. The old salt and hash must be stored
    // before AddProof() sets the new password, because the undo is checked against them.
    stolen.FormerPasswords.push_back({stolen.PasswordSalt, stolen.PasswordHash, Orvo::DateTime::UtcNow()});
    world.SignOutOtherDevices(stolen, "", BackendError::SignedOut, Orvo::DateTime::UtcNow());
    DeviceWorld::AddProof(stolen, {PlatformProof::NameAndPassword, "Thief", "mine, all mine"});
    // Another player takes the name that has become free, so the owner can get the account back
    // but not the old name.
    DeviceWorld::AddProof(world.Player(world.AddPlayer()), {PlatformProof::NameAndPassword, "Warden", "mine, too"});
    world.Write(EngineGameServicesManager::Server);

    SwitchTo(phone);
    PlayUntilAsked();
    TapWords("Undo it");
    for (const char* name : {"Warden", "Owner"}) {
        Tap("Name");
        Input::Type(name);
        Confirm("a long night", "a longer night");
        // Only the first name is taken. With "Owner" the undo succeeds, so the loop ends before it
        // would expect the message. Comparing with a std::string compares the characters, not the
        // pointers.
        if (name != std::string("Warden")) break;
        ASSERT_TRUE(Shows("Another player has that name now"));
        Tap("Again");
    }
    BeginToPlay();
    EXPECT_EQ(PlayerId(), player);
    EXPECT_EQ(World().Player(player).Identities.at(PlatformProof::NameAndPassword), "Owner");
}

TEST_F(SignedOutDevice, ReportsThatTheAccountWasDeletedOnAnotherDevice) {
    BeginOnTwoDevices();
    Backend().Trouble = {.FailWith = BackendError::NoConnection};
    Earn(500);  // unsent progress must not cause a question, because the player can't sign in to keep it
    LookAway();
    std::filesystem::path bugReport = tablet / "reports/bugReports/waiting/payload_json";
    WriteFile(bugReport, "It contains the player's address");
    SwitchTo(phone);
    BeginToPlay();
    OpenAccount();
    Tap("Delete");
    Tap("Left");
    // The account is linked, so the deletion asks for the password as well, unlike for a player
    // without a link.
    Confirm("a long night");
    Play(1);
    Tap("Left");
    EXPECT_TRUE(application->HasQuit());
    SwitchTo(tablet);
    PlayUntilAsked();
    TapWords("All right");
    EXPECT_FALSE(Shows("isn’t in your account yet"));
    BeginToPlay();
    EXPECT_EQ(World().Players.size(), 2) << "The tablet's first player, and a new one";
    EXPECT_LT(Coins(), 1000);
    // The whole account was deleted, so what the player wrote must disappear from the other device
    // too. Beginning anew on a device that was only signed out keeps it.
    EXPECT_FALSE(std::filesystem::exists(bugReport));
}

TEST_F(Accounts, SwitchesOnANewDeviceEvenIfItsEmptySaveIsRefused) {
    Start();
    BeginToPlay();
    std::string first = PlayerId();
    LinkAccount();
    LookAway();
    TakeNewDevice();
    Start();
    BeginToPlay();
    // The second request from now fails: linking first finds out that the name is taken, and then
    // the other account's save can't be loaded. The game must still offer the choice.
    Backend().Trouble = {.OnlyRequest = Backend().Requests() + 2, .FailWith = BackendError::NoConnection};
    LinkAccount();
    EXPECT_EQ(TopWindow()->GetWindowDefinition()->Name(), "question") << "The save of the other account couldn't be loaded";
    // The very next request is refused, which is the upload of the new device's own save. As that
    // save is worth little, the switch must go on without it.
    Backend().Trouble = {.OnlyRequest = Backend().Requests() + 1, .FailWith = BackendError::TooManyRequests};
    TapWords("This account");
    Play(2);
    Tap("Done");
    EXPECT_TRUE(application->HasQuit());
    Start();
    BeginToPlay();
    EXPECT_EQ(PlayerId(), first);
}

TEST_F(Accounts, KeepsTheOldAccountUntilTheSwitchToAnotherSucceeds) {
    Start();
    BeginToPlay();
    std::string first = PlayerId();
    Earn(1000);
    double coins = Coins();
    LinkAccount();
    LookAway();
    EXPECT_EQ(World().Player(first).Identities.size(), 1);

    TakeNewDevice();
    Start();
    BeginToPlay();
    std::string second = PlayerId();
    EXPECT_NE(second, first);
    // If a request fails, the player stays signed in to the old account until the change to the new one is complete. First all requests fail, then
    // each single one.
    std::string coinsOfSecond;
    // Round 0 sets the number 0, so all requests fail. After that, with 20 requests so far, round
    // 2 breaks request 22. Once the broken number is higher than the switch needs, nothing fails,
    // the game quits and the loop ends.
    for (int broken = 0; !application->HasQuit(); ++broken) {
        ASSERT_LT(broken, 10);
        SCOPED_TRACE(broken);
        LinkAccount();
        Earn(777777);
        // Taken anew in each round, because each one adds coins. At the end it is the balance
        // right before the switch that succeeded.
        coinsOfSecond = std::to_string(static_cast<int>(Coins()));
        Backend().Trouble = {.OnlyRequest = broken > 0 ? Backend().Requests() + broken : 0, .FailWith = BackendError::NoConnection};
        TapWords("This account");
        Play(3);
        Backend().Trouble = {};
        // Closes the error messages for up to 30 seconds after the connection is back, so that the
        // game can return to its usual state before the checks.
        for (int i = 0; i < 60 && !application->HasQuit(); ++i) {
            if (auto* window = TopWindow()) AGame::Service<WindowManager>()->CloseWindow(*window);
            Play(0.5);
        }
        if (application->HasQuit()) break;
        EXPECT_EQ(PlayerId(), second);
        EXPECT_TRUE(Backend().IsAuthorized());
    }
    Start();
    BeginToPlay();
    EXPECT_EQ(PlayerId(), first);
    EXPECT_EQ(Coins(), coins);
    // The old account's latest progress must be on the server before the device leaves it, because
    // the device afterwards holds the other account's save.
    EXPECT_THAT(SaveOf(second), HasSubstr(coinsOfSecond));
}

}  // namespace
