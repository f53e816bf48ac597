#include "workshop/LongFrames.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>
#include <valgrind/valgrind.h>

#include <charconv>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/content/Preferences.h"
#include "engine/objects/Scene.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/SavingManager.h"
#include "workshop/Shortcuts.h"

namespace App {

using namespace Engine;

namespace {

constexpr double InstructionsPerFrame = 25e6;  // as many as a phone can execute in a 60th of a second

// valgrind's counter begins again at each call of these two functions; see tools/long-frames.
[[gnu::noinline]] void StartCounting() { asm volatile(""); }
[[gnu::noinline]] void ReportLongFrame(double instructions) {
    const StageObject* window = TopWindow();
    fmt::print("long frame {} at {:.1f} s: {:.1f} million, {}{}\n", Time::FrameCount(), Time::UnscaledNow(), instructions / 1e6,
               Scene::All().empty() ? "" : Scene::All().back()->Name(), window ? ", " + window->Name() : "");
    std::fflush(stdout);
}

// Reads everything that the pipe contains. Returns the beginning.
std::string ReadPipe(int pipe) {
    std::string beginning(1024, '\0');
    beginning.resize(std::max<ssize_t>(read(pipe, beginning.data(), beginning.size()), 0));
    static std::array<char, 65536> discarded;
    while (read(pipe, discarded.data(), discarded.size()) > 0) {
    }
    return beginning;
}

}  // namespace

double LongFrames::CountInstructions() {
    if (_valgrindLog < 0) return 0;
    ReadPipe(_valgrindLog);  // removes other messages
    VALGRIND_MONITOR_COMMAND("status internal");
    std::string status = ReadPipe(_valgrindLog);
    constexpr std::string_view Name = "\nevents-1: ";  // the instructions of the main thread
    std::size_t found = status.find(Name);
    std::int64_t count = 0;
    if (found != std::string::npos) std::from_chars(status.data() + found + Name.size(), status.data() + status.size(), count);
    return static_cast<double>(count);
}

void LongFrames::RunUncounted(const std::function<void()>& work) {
    double previousCount = CountInstructions();
    work();
    _uncounted += CountInstructions() - previousCount;
}

void LongFrames::Start() {
    Orvo::Saving::SavingManager::WritesInBackground = Preferences::WritesInBackground = true;  // as if a player watched
    fcntl(_valgrindLog, F_SETFL, O_NONBLOCK);
    if (CountInstructions() == 0) throw std::runtime_error("Only valgrind can count the instructions of a frame. Start tools/long-frames instead");
    _screen.SetSize(Screen::Width(), Screen::Height());
    _subscriptions.Listen(Application::Drawing(), [this] { OnDrawing(); });
    StartCounting();
    Time::SetRealClock([this] { return _frameAt + SecondsInFrame(); });
}

// Returns the time that a phone would have needed for the current frame until now.
double LongFrames::SecondsInFrame() { return (CountInstructions() - _uncounted) / InstructionsPerFrame / 60; }

void LongFrames::OnDrawing() {
    DrawScreen(_screen, ~0u, PictureUse::Video);
    double instructions = CountInstructions() - _uncounted;
    _frameAt += std::max(instructions / InstructionsPerFrame / 60, Time::UnscaledDelta());
    bool isLoading = !Orvo::Core::AGame::IsLoaded();  // while the loading screen covers the game
    // Also reports shorter frames, because their profiles show what may soon take too long.
    if (instructions > InstructionsPerFrame / 2 && !isLoading) ReportLongFrame(instructions);
    if (_isQuick && !isLoading) Application::TargetFrameRate = 20;
    // Another thread writes saves. Waits for it, because a save that ends in another frame would delay the next one.
    for (auto* storage : Orvo::Saving::SavingManager::Instance().DataStorages()) storage->Finish();
    _uncounted = 0;
    StartCounting();
}

}  // namespace App
