#include <fmt/format.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <csignal>
#include <thread>

#include "app/DeviceSpeed.h"
#include "app/IWorkshop.h"
#include "app/MemoryPressure.h"
#include "app/Options.h"
#include "app/SaveInUse.h"
#include "app/Window.h"
#include "devtools/ContentMistakes.h"
#include "devtools/TeamCityServiceMessages.h"
#include "devtools/cheats/CheatList.h"
#include "devtools/cheats/EngineCheats.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/audio/Audio.h"
#include "engine/content/AssetCatalogue.h"
#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/draw/Png.h"
#include "engine/draw/Viewers.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/platform/PlatformUtils.h"
#include "framework/saving/SavingManager.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/deeplinks/LinkSocket.h"
#include "services/network/NetworkConnectivityManager.h"
#include "services/purchasing/ProductCatalog.h"
#include "services/purchasing/stores/StoreDevice.h"
#include "services/web/Http.h"

using namespace Engine;

namespace {

namespace FrameRateSetter = Orvo::Utils::FrameRateSetter;
using Clock = std::chrono::steady_clock;

volatile std::sig_atomic_t wasInterrupted = 0;

// Quits normally on SIGINT and SIGTERM, so that everything is saved. Without SA_RESTART the signal also ends a wait for input.
void QuitWhenInterrupted() {
    struct sigaction interrupt{};
    interrupt.sa_handler = [](int) { wasInterrupted = 1; };
    sigaction(SIGINT, &interrupt, nullptr);
    sigaction(SIGTERM, &interrupt, nullptr);
    Application::Drawing().AddListener(Action<>([] {
        if (wasInterrupted) Application::Quit();
    }));
}

// Shows a picture that covers the screen until the first scene is ready.
void ShowCover() {
    constexpr std::string_view Cover = "templates/boot/cover";
    if (Content::Find(Cover).empty()) return;
    Scene::SetActive(Scene::Create("Cover"));
    Instantiate(Assets::GetTemplate(Cover));
}

Task<> OpenFirstScene(std::string name, bool hasWindow) {
    try {
        if (hasWindow) Guarded("Showing the cover", ShowCover);
        while (hasWindow && ContentFiles::IsReadingAhead()) co_await NextFrame();
        ContentFiles::FinishReading();
        co_await Scene::Load(name.empty() ? Content::FirstScene() : std::move(name), true);
    } catch (const std::exception& error) {
        App::Window::Report(fmt::format("The game can't start. {}", error.what()), hasWindow);
        Application::Quit(1);
    }
}

// While its window is in the background, the game only runs ten frames per second.
constexpr double SecondsPerFrameAway = 0.1;

double FrameSeconds(bool isInBackground = false) {
    return isInBackground ? SecondsPerFrameAway : 1.0 / std::max(FrameRateSetter::GetCurrentFps(), 1);
}

// Plays options.frames frames without a window. Pauses between the frames, unless the options allow it to play faster than in real time.
void PlayHeadless(Application& application, const App::Options& options) {
    if (App::IWorkshop::Current && App::IWorkshop::Current->PlayByHand(application, options)) return;
    for (long frame = 0; frame < options.frames && !application.HasQuit(); ++frame) {
        application.Frame(FrameSeconds());
        // Takes another screenshot 30 frames before the last frame, because some images are only created when they are needed for the first time. The
        // last screenshot then contains them.
        if (!options.screenshot.empty() && options.frames - frame == 30) TakeScreenshot();
        if (!options.RunsFasterThanRealTime()) std::this_thread::sleep_for(std::chrono::duration<double>(FrameSeconds()));
    }
}

void PlayInWindow(Application& application, App::Window& window, long frames) {
    constexpr double LongestFrame = 1.0 / 3;
    auto last = Clock::now(), next = last;
    App::MemoryPressure memory;
    App::DeviceSpeed speed;
    bool isInBackground = false;
    for (; frames > 0 && !application.HasQuit(); --frames) {
        window.ReadEvents();
        // Notifies the game when its window goes to the background, so that it saves. The game continues to run.
        if (isInBackground != window.IsInBackground()) application.Pause(isInBackground = window.IsInBackground());
        memory.Check(Time::RealSinceStart());
        auto now = Clock::now();
        double frame = std::min(std::chrono::duration<double>(now - last).count(), LongestFrame);
        if (!isInBackground && window.HasDrawn()) speed.Measure(frame);  // even a slow device is quick if it leaves out a frame
        application.Frame(frame);
        last = now;

        // Sleeps a little less than a frame, because Show may also wait for the display.
        std::chrono::duration<double> pause(0.98 * FrameSeconds(isInBackground));
        next = std::max(next + std::chrono::duration_cast<Clock::duration>(pause), now);
        std::this_thread::sleep_until(next);
    }
}

// Each backend has its own players, so each also has its own saves on this device.
void ChooseBackend(const App::Options& options) {
    Orvo::EngineGameServices::EngineGameServicesManager::Server = options.backend;
    if (Orvo::Utils::IsWebAddress(options.backend)) Orvo::Networking::NetworkConnectivityManager::RequiredAddress = options.backend + "/health";
    if (options.save.empty()) Paths::SetPersistentData(Paths::PersistentData() / Paths::AsFolder(options.backend));
}

// Sends log messages to the build server if it has started the game.
void LogToBuildServer() {
    namespace Messages = Orvo::BuildHelper::TeamCityServiceMessages;
    if (!std::getenv("TEAMCITY_VERSION")) return;
    Log::AddListener([](const LogEntry& entry) {
        if (entry.level > LogLevel::Warning) Messages::MessageLog(entry.text, Messages::ServiceMessageLogType::Warning);
    });
}

// Keeps released memory in the process, because the next window needs it again, and requesting it from the system costs a frame. If the system runs
// out of memory, MemoryPressure releases it.
void KeepReleasedMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_TOP_PAD, 4 << 20);
#endif
}

// Shows the game in a window while this object exists.
class Display {
public:
    explicit Display(const App::Options& options) : window(Paths::ProductName, options.width, options.height) {
        if (options.sound.empty()) Audio::Open();
        _subscriptions.Listen(Application::Drawing(), [this] { window.Show(); });
        _subscriptions.Listen(Orvo::Utils::IPlatform::ReopenRequested(), [this] { window.ComeToFront(); });
    }

    App::Window window;

private:
    Engine::Subscriptions _subscriptions;
};

// Defines a safe area with a notch at the top, for any size of the window. Phones with a notch also have a bar for gestures at the bottom.
void CoverEdges(int notch) {
    int bar = notch / 2;
    auto setSafeArea = [notch, bar] { Screen::SetSafeArea({{0, bar}, {Screen::Width(), Screen::Height() - notch - bar}}); };
    Screen::Changed().AddListener(Action<>(setSafeArea));
    setSafeArea();
}

// Makes the clocks depend on the number of frames only, so that each frame is the same on every machine.
void CountInFrames() {
    Time::SetRealClock([] { return Time::UnscaledNow(); });
    Time::SetWallClock([begin = std::chrono::system_clock::now()] {
        return begin + std::chrono::duration_cast<std::chrono::system_clock::duration>(std::chrono::duration<double>(Time::UnscaledNow()));
    });
    Orvo::Utils::BlocksUntilAnswered = true;
}

// Returns the folder or the package with the game's data. A released game finds it beside its executable, wherever it is started. A game that was built
// here is started from the repository.
std::filesystem::path FindContent(const App::Options& options) {
    if (!options.content.empty()) return options.content;
    std::error_code ignored;
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", ignored);
    for (const char* name : {"content", "content.tar"}) {
        if (std::filesystem::path beside = program.replace_filename(name); std::filesystem::exists(beside)) return beside;
    }
    return "content";
}

// Hides cheats and debug messages from players. Automatic tests that touch the screen (--tour, --evening) keep the messages, because they report
// their results with them.
void HideDevelopment(const App::Options& options) {
    if (!options.hidesCheats) return;
    Orvo::Debugging::Cheats::EngineCheats::AreHidden = true;
    Orvo::Utils::PlatformUtils::ActsAsRelease = true;
    if (options.tour.empty() && options.evening == 0) Log::PrintFrom(LogLevel::Warning);
}

void PrepareMachine(const App::Options& options) {
    KeepReleasedMemory();
    LogToBuildServer();
    HideDevelopment(options);
    Screen::SetSize(options.width, options.height);
    if (options.notch > 0) CoverEdges(options.notch);
    Screen::SetDpi(96);  // dots per inch of a usual desktop display
    Content::Open(FindContent(options));
}

// Chooses the store, the folder of the player's save, and the backend.
void ChooseServices(const App::Options& options) {
    if (!options.store.empty() && !Orvo::Purchasing::PurchasingUtils::IsKnownStore(options.store)) {
        throw std::invalid_argument(fmt::format("There is no store {}; --help names them", options.store));
    }
    Orvo::Purchasing::StoreDevice::Current().WantedStore = options.store;
    if (!options.save.empty()) Paths::SetPersistentData(options.save);
    if (!options.backend.empty()) ChooseBackend(options);
}

int Play(const App::Options& options) {
    using Orvo::DeepLinking::LinkSocket;
    PrepareMachine(options);
    App::IWorkshop* workshop = App::IWorkshop::Current;
    if (std::optional<int> status = workshop ? workshop->RunTool(options) : std::nullopt) return *status;
    if (!std::filesystem::exists(Content::Root())) {
        throw std::runtime_error(fmt::format("Its data isn't in {}/; --content names another folder.", Content::Root().string()));
    }
    ChooseServices(options);
    if (!options.link.empty() && LinkSocket::SendToRunningGame(options.link)) return 0;
#ifdef CHEATS_ENABLED
    if (!options.RunsFasterThanRealTime() && !options.hidesCheats) Orvo::Debugging::ContentMistakes::StartSearch(Content::Root());
#endif
    HasViewers = options.HasViewers();
    ContentFiles::ReadAhead();
    AssetCatalogue::Prepare();
    LinkSocket::FirstLink = Orvo::Utils::DesktopPlatform::LinkAtStart = options.link;
    if (options.RunsFasterThanRealTime()) CountInFrames();
    std::unique_ptr<App::AutomaticPlayer> automaticPlayer = workshop ? workshop->CreateAutomaticPlayer(options) : nullptr;
    App::SaveInUse save;
    if (save.IsTaken()) return App::SaveInUse::Report(!options.headless), 1;
    QuitWhenInterrupted();
    // Starts to receive links before the game has loaded, so that no link is lost that arrives meanwhile.
    std::shared_ptr<LinkSocket> linkSocket = automaticPlayer ? nullptr : LinkSocket::Open();

    // If a stage is given, or if the game doesn't run in real time, saves are written immediately and not in the background. Otherwise, two games
    // with the same seed could differ by some frames.
    Orvo::Saving::SavingManager::WritesInBackground = Preferences::WritesInBackground = options.stage == 0 && !options.RunsFasterThanRealTime();
    Application application;
    Application::HasPlayer = !options.headless || options.evening > 0 || options.byHand;
    Orvo::Debugging::Cheats::EngineCheats::HasButton = !options.headless || !options.tour.empty() || options.byHand;
    std::optional<Display> display;
    if (!options.headless) display.emplace(options);
    if (!options.sound.empty()) Audio::Record(options.sound);
    OpenFirstScene(options.scene, options.HasWindow());
    if (automaticPlayer) automaticPlayer->Start();
    display ? PlayInWindow(application, display->window, options.frames) : PlayHeadless(application, options);
    if (!options.screenshot.empty() && !(automaticPlayer && automaticPlayer->TakesPictures()))
        WriteFile(options.screenshot, WritePng(TakeScreenshot()));
    return Application::ExitStatus;
}

}  // namespace

int main(int count, char** arguments) {
    App::Options options;
    try {
        options = App::Options::Parse({arguments + 1, arguments + count});
        if (options.help) return fmt::print("{}", App::Options::Usage()), 0;
        int status = Play(options);
        return status != 0 ? status : Application::ExitStatus;  // ExitStatus isn't 0 if the game has reported an error while it closed
    } catch (const std::exception& error) {
        App::Window::Report(fmt::format("The game can't start. {}", error.what()), options.HasWindow());
        return 1;
    }
}
