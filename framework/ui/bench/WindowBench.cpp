/*
 * Measures opening and closing a window that has been opened before, and fails if that allocates
 * memory. It replaces the global operator new to count allocations, and ScrollBench.cpp reads the
 * same counter. The benchmark writes its own templates, opens the window once until it is fully
 * loaded, warms up for some frames and then compares the counter before and after each cycle.
 */
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowManager.h"

// Must stay outside the anonymous namespace, because ScrollBench.cpp refers to it. It isn't
// atomic, so it is meant for allocations from one thread at a time.
std::size_t allocations = 0;  // the number of memory allocations in the whole program

// The standard new[] calls this operator too, so arrays are counted. Direct calls of malloc are
// not.
void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
// Memory from the operator above comes from malloc, so both forms of delete must return it with
// free.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace Orvo::View {
namespace {

// Both classes are empty, so that the benchmark measures the work of the framework and not that of
// a particular window.
class PlainView : public AViewBehaviour {};
class PlainWindow : public WindowController<> {};
const Engine::Described<PlainView> describedView;
const Engine::Described<PlainWindow> describedWindow;

// Opening a window from the pool must not allocate memory.
void WindowOpenPooled(benchmark::State& state) {
    Engine::ContentFolder content;
    std::string views = R"({"name": "View", "components": ["PlainView"]})";
    // The first view is written without a leading comma, and the loop adds 49 more, which makes 50
    // views in the window.
    for (int i = 1; i < 50; ++i) views += R"(, {"name": "View", "components": ["PlainView"]})";
    content.Write("templates/window.json", R"({"name": "Window", "components": ["RectTransform", "PlainWindow"], "children": [)" + views + "]}");
    content.Write("data/window.json", R"({"$type": "WindowDefinition", "ID": "window", "preloadSetting": "LoadAndStore",
        "templateObjectReference": "templates/window"})");
    content.Write("templates/windows.json", R"({"name": "Windows", "components": [{"$type": "WindowManager", "preloadWindowsOnLoad": false,
        "topUI": "#Windows/Top", "mainUI": "#Windows/Main", "bottomUI": "#Windows/Bottom"}],
        "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}, {"name": "Main", "components": ["RectTransform", "Canvas"]},
                     {"name": "Bottom", "components": ["RectTransform", "Canvas"]}]})");
    Engine::Application application;
    Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
    auto& windows = *Engine::Instantiate(Engine::Assets::GetTemplate("templates/windows")).GetComponent<WindowManager>();
    windows.Load({});
    auto* definition = Engine::Assets::Load<WindowDefinition>("data/window");

    auto openAndClose = [&] {
        WindowDetail* window = windows.OpenWindowOnRoot(definition);
        if (!windows.CloseWindow(*window)) state.SkipWithError("The window did not open");
    };
    // The first opening may take several frames. Waiting for Opened keeps this loading out of the
    // measurement.
    WindowDetail* first = windows.OpenWindowOnRoot(definition);
    while (first->State() != WindowDetail::WindowState::Opened) application.Frame(0.02);
    windows.CloseWindow(*first);
    // The lists of the engine reach their final size in the first frames.
    for (int i = 0; i < 20; ++i) {
        openAndClose();
        application.Frame(0.02);
    }
    std::size_t allocated = 0;
    for (auto _ : state) {
        std::size_t before = allocations;
        openAndClose();
        allocated += allocations - before;
        state.PauseTiming();
        // The frame runs outside both the timed part and the counted part, so work that is put off
        // until the next frame is not covered by the result.
        application.Frame(0.02);
        state.ResumeTiming();
    }
    // The sum covers all iterations, so a single allocation in one of them is enough to fail.
    if (allocated > 0) state.SkipWithError("Memory was allocated");
}
BENCHMARK(WindowOpenPooled);

}  // namespace
}  // namespace Orvo::View
