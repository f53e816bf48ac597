#include "workshop/Tour.h"

#include <fmt/ranges.h>

#include <ctime>
#include <set>

#include "devtools/WindowSamples.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/Locale.h"
#include "framework/ui/screen/ScreenDefinition.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tutorials/TutorialUtils.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/window/WindowManager.h"
#include "game/meta/world/WorldManager.h"
#include "workshop/CrowdedTexts.h"
#include "workshop/LongFrames.h"
#include "workshop/MissedButtons.h"
#include "workshop/Pictures.h"
#include "workshop/Shortcuts.h"
#include "workshop/Touchables.h"
#include "workshop/UnreadableTexts.h"

namespace App {

using Orvo::Core::AGame;
using Orvo::View::WindowManager;

Tour::Tour(const Options& options)
    : _places(options.tour), _stagesWon(options.scene.empty() ? std::optional(options.won) : std::nullopt), _picture(options.screenshot),
      _language(options.language), _ownSave(options.save.empty()) {}

namespace {

// Returns true if a touch at this place reaches the object, and not another one above it.
bool IsReached(const Engine::StageObject& object, const Engine::Vector2& position) {
    auto hits = Engine::EventSystem::RaycastAll(position);
    return !hits.empty() && (hits.front()->IsUnder(object) || object.IsUnder(*hits.front()));
}

// Finds an object by a path such as "Handful/Buy", which is the first "Buy" below the first "Handful".
std::optional<Engine::Vector2> Find(const Engine::StageObject& root, std::string_view name) {
    if (!root.IsActive()) return std::nullopt;
    std::size_t slash = name.find('/');
    if (slash != std::string_view::npos && root.Name() == name.substr(0, slash)) return Find(root, name.substr(slash + 1));
    auto* area = root.GetComponent<Engine::RectTransform>();
    if (root.Name() == name && area) {
        // Scrolls to the object, because it may be further down on a long page.
        if (auto* page = root.GetComponentInParent<UI::AutoScroller>(true)) page->ScrollTo(area, {.immediate = true});
        Engine::Vector2 middle = Orvo::Tutorials::TutorialUtils::GetScreenRect(root)->Center();
        if (Engine::Rect({0, 0}, Engine::Screen::Size()).Contains(middle) && IsReached(root, middle)) return middle;
    }
    for (const auto& child : root.Children()) {
        if (auto found = Find(*child, name)) return found;
    }
    return std::nullopt;
}

std::optional<Engine::Vector2> FindOnScreen(std::string_view name) {
    if (const Engine::StageObject* window = TopWindow()) {
        if (auto found = Find(*window, name)) return found;
    }
    const auto& scenes = Engine::Scene::All();
    for (auto scene = scenes.rbegin(); scene != scenes.rend(); ++scene) {
        for (const auto& root : (*scene)->Roots()) {
            if (auto found = Find(*root, name)) return found;
        }
    }
    return std::nullopt;
}

void PrintProblems(const std::string& location) {
    std::vector<const Engine::StageObject*> roots;
    if (const Engine::StageObject* window = TopWindow()) {
        roots.push_back(window);
    } else {
        for (const auto& scene : Engine::Scene::All()) {
            for (const auto& root : scene->Roots()) roots.push_back(root.get());
        }
    }
    auto print = [&](const std::vector<std::string>& problems) {
        for (const std::string& problem : problems) Engine::Log::Warning(fmt::format("{}: {}", location, problem));
    };
    for (const Engine::StageObject* root : roots) {
        print(FindUnreadableTexts(*root));
        for (const CrowdedText& text : FindCrowdedTexts(*root))
            Engine::Log::Warning(fmt::format("{}: '{}' {}", location, text.text->GetText(), text.problem));
        print(FindMissedButtons(*root));
    }
    print(FindFaintTexts(roots));
}

// Returns the data sheet that an entry of the tour names. Returns null if it names something else.
template <class Sheet>
Sheet* FindSheet(const std::string& location) {
    bool isSheet = location.starts_with("data/") && Engine::Assets::Exists(location);
    return isSheet ? Engine::AssetAs<Sheet>(&Engine::Assets::Get(location)) : nullptr;
}

// Reads "wait 8". Returns nullopt for other texts.
std::optional<double> SecondsToWait(const std::string& location) {
    double seconds = 0;
    return std::sscanf(location.c_str(), "wait %lf", &seconds) == 1 ? std::optional(seconds) : std::nullopt;
}

std::string NamesOfTouchables() {
    std::set<std::string> names;
    for (const auto& [object, place] : FindTouchables()) names.insert(object->Name());
    return fmt::format("{}", fmt::join(names, ", "));
}

}  // namespace

// Takes two pictures and saves the second one, because some images are only rendered after they were drawn for the first time.
Engine::Task<> Tour::TakePicture(std::filesystem::path file, int number) {
    Engine::TakeScreenshot();
    co_await Engine::UnscaledSeconds(0.5);
    SavePicture(file, number);
}

// Returns the CPU time of this thread, which hardly depends on other programs.
static double CpuMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// Prints the longest frame after a touch.
Engine::Task<> Tour::Watch(std::string location) {
    double longest = 0, previousTime = CpuMilliseconds();
    for (double end = Engine::Time::UnscaledNow() + 1.5; Engine::Time::UnscaledNow() < end;) {
        co_await Engine::NextFrame();
        longest = std::max(longest, CpuMilliseconds() - std::exchange(previousTime, CpuMilliseconds()));
    }
    Engine::Log::Info(fmt::format("{}: the longest frame took {:.0f} ms", location, longest));
}

// Waits until a window is open. The window after a night only opens after some seconds.
static Engine::Task<> WindowArrived() {
    constexpr double LongestWait = 8;
    auto* windows = AGame::Service<WindowManager>();
    double end = Engine::Time::UnscaledNow() + LongestWait;
    while (!windows->GetTopWindow() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
}

Engine::Task<> Tour::GoHome(int stagesWon) {
    StartAtHome();
    co_await Engine::Until(AGame::IsLoaded);
    auto& world = co_await AGame::WaitForService<Entities::WorldProgress::WorldManager>();
    LongFrames::RunUncounted([&world, stagesWon] {
        if (stagesWon - 1 > world.HighestStageIndexCompleted()) world.SetHighestStageIndexCompleted(stagesWon - 1);
    });
    co_await SkipTutorials();
}

void Tour::ReportProblem(const std::string& problem) {
    Engine::Log::Error(problem);
    _status = 1;
}

Engine::Task<> Tour::OpenWindow(Tour& self, std::string location) {
    co_await CloseAutomaticWindows();  // closes windows that opened automatically, because they would cover the requested one
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    try {
        Orvo::Debugging::WindowSamples::Open(location);
    } catch (const std::exception& error) {
        self.ReportProblem(fmt::format("{} can't be shown: {}", location, error.what()));
        co_return;
    }
    co_await WindowArrived();
    if (!AGame::Service<WindowManager>()->GetTopWindow()) self.ReportProblem(fmt::format("{} opens no window", location));
}

Engine::Task<> Tour::OpenScreen(Tour& self, std::string location, Orvo::View::ScreenDefinition& screen) {
    co_await CloseAutomaticWindows();
    auto& screens = *AGame::Service<Orvo::View::ScreenManager>();
    if (screens.CurrentScreenID() != screen.ID() && !co_await screens.ChangeScreenAsync(screen))
        self.ReportProblem(fmt::format("{} can't be shown", location));
}

// Starts a tutorial without its start conditions, as for a player who hasn't seen any tutorial. Its steps show and grant the same. When it ends, all
// tutorials are completed again, so that no other one starts automatically.
Engine::Task<> Tour::BeginLesson(Tour& self, std::string location, Orvo::Tutorials::ATutorialStepList& lesson) {
    co_await CloseAutomaticWindows();
    auto& tutorials = *AGame::Service<Orvo::Tutorials::TutorialsManager>();
    tutorials.CancelCurrentTutorial();
    tutorials.SetAllTutorialFlagsCompleted(false);
    tutorials.TryStartTutorial(&lesson, Engine::Action<>([&tutorials] { tutorials.SetAllTutorialFlagsCompleted(true); }), true);
    co_await Engine::UnscaledSeconds(1);
    if (!tutorials.IsTutorialActive())
        self.ReportProblem(fmt::format("{} shows nothing here. Go first to where it helps, as in --tour Play,{}", location, location));
}

Engine::Task<> Tour::Touch(Tour& self, std::string location) {
    constexpr std::string_view holdPrefix = "hold ";
    bool isHeld = location.starts_with(holdPrefix);
    if (isHeld) location.erase(0, holdPrefix.size());
    auto target = FindOnScreen(location);
    if (!target) {  // closes windows that opened by themselves
        std::string others = NamesOfTouchables();
        co_await CloseAutomaticWindows();
        target = FindOnScreen(location);
        if (!target) co_return self.ReportProblem(fmt::format("There is no {} to be touched here, but {}", location, others));
    }
    if (!isHeld) co_return Engine::Input::Tap(*target);
    Engine::Input::TouchDown(1, *target);
    co_await Engine::UnscaledSeconds(2);
    Engine::Input::TouchUp(1);
}

Engine::Task<> Tour::Walk(Tour& self) {
    if (self._stagesWon) co_await GoHome(*self._stagesWon);
    if (!self._language.empty()) Orvo::Localization::Locale::Select(self._language);
    co_await Engine::UnscaledSeconds(1);
    int count = 0;
    for (const std::string& location : self._places) {
        if (std::optional<double> seconds = SecondsToWait(location)) co_await Engine::UnscaledSeconds(*seconds);
        else if (auto* lesson = FindSheet<Orvo::Tutorials::ATutorialStepList>(location)) co_await BeginLesson(self, location, *lesson);
        else if (auto* screen = FindSheet<Orvo::View::ScreenDefinition>(location)) co_await OpenScreen(self, location, *screen);
        else if (location.starts_with("data/")) co_await OpenWindow(self, location);
        else co_await Touch(self, location);
        co_await Watch(location);
        LongFrames::RunUncounted([&location] { PrintProblems(location); });
        bool isLast = ++count == std::ssize(self._places);
        if (!self._picture.empty()) co_await TakePicture(self._picture, isLast ? 0 : count);
    }
    // Completes all tutorials in the save, too.
    if (auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>()) tutorials->CancelCurrentTutorial();
    Engine::Application::Quit(self._status);
}

}  // namespace App
