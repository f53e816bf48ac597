/*
 * Fills two categories of the cheat list, one for the game as a whole and one for the cheat panels
 * themselves. ListGame links to the pages that ListWindows, ListScreens and ListBoot fill. The
 * entries hold lambdas that read and write live state, so little is stored here; the exception is
 * preloadSuspension, which has to outlive the page. Actions report failure by throwing, either
 * from Need when a service is absent or with a text of their own.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include <fmt/ranges.h>

#include "devtools/WindowSamples.h"
#include "devtools/cheats/EngineCheats.h"
#include "devtools/cheats/pages/Need.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/core/loader/ALoadItemDefinition.h"
#include "framework/core/loader/LoadSetupDefinition.h"
#include "framework/core/presentation/PropviewColors.h"
#include "framework/core/scene/Singleton.h"
#include "framework/ui/screen/ScreenDefinitionsTranslator.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/ads/IAds.h"
#include "services/diagnostics/ConsoleLoggingManager.h"
#include "services/diagnostics/SystemInformationService.h"

namespace Orvo::Debugging::Cheats {

using Adverts::IAds;

static std::string DeviceReport() {
    std::string text;
    for (const auto& [category, lines] : Diagnostics::SystemInformationService::CreateReport(true)) {
        text += category + "\n";
        for (const auto& [title, value] : lines) text += fmt::format("  {}: {}\n", title, value);
    }
    return text;
}

static std::string Log() {
    std::vector<std::string> lines;
    auto entries = Need<Diagnostics::IConsoleLoggingManager>().AllEntries();
    // Starts at the last 200 entries. With 250 entries i begins at 50, with 30 it begins at 0; the
    // min keeps the unsigned subtraction from wrapping round when there are fewer than 200.
    for (std::size_t i = entries.size() - std::min<std::size_t>(entries.size(), 200); i < entries.size(); ++i) {
        lines.push_back(fmt::format("{} {}", IsError(entries[i].LogType) ? "!" : "-", entries[i].Message));
    }
    return fmt::format("{}", fmt::join(lines, "\n"));
}

static void ListBoot(CheatList& list) {
    // The key of a million sets this switch apart from the load items, whose keys are their load
    // times in milliseconds.
    list.Bool("One by one from the next start", &Loader::LoaderUtils::DisableParallelLoad, &Loader::LoaderUtils::SetDisableParallelLoad)
        .Sort(1'000'000);
    auto* setup = Engine::Assets::Load<Loader::LoadSetupDefinition>("data/boot/setup");
    for (Loader::ALoadItemDefinition* item : setup->GetValidLoadItems()) {
        // The text is worked out whenever it is asked for, but the sort key is fixed when the page
        // is filled. A time of 12.7 shows as 13 ms and sorts as 12, because the cast cuts off the
        // fraction.
        list.Fact(item->UniqueID(), [item = Engine::Ref(item)] { return fmt::format("{:.0f} ms", item->LoadTime()); })
            .Sort(static_cast<int>(item->LoadTime()));
    }
}

static void ListWindows(CheatList& list) {
    for (const auto& window : View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        list.Method(window->ID(), [window] {
            // The panel closes first here, so a window that refuses to open throws with the panel
            // already gone. ListScreens closes it only after the change was accepted.
            Need<EngineCheats>().Close();
            if (!window->OpenWindow(WindowSamples::For(window->ID()))) throw std::runtime_error("It doesn't open");
        });
    }
}

static void ListScreens(CheatList& list) {
    for (const auto& screen : View::ScreenDefinitionsTranslator::Instance()->GetDefinitions()) {
        list.Method(screen->UniqueID(), [screen] {
            if (!Need<View::ScreenManager>().ChangeScreen(*screen)) throw std::runtime_error("There is another change under way");
            Need<EngineCheats>().Close();
        });
    }
}

// Holds the suspension for as long as preloading shall stay off. It is also the only record behind
// the switch "Preload nothing", which reads on while this holds something.
static View::PreloadSuspension preloadSuspension;

static Engine::Task<> SuspendPreload() {
    // The suspension is granted only after a wait, so the switch still reads off until the move
    // below, which keeps the suspension beyond the life of this coroutine.
    View::PreloadSuspension suspension = co_await Need<View::ScreenManager>().SuspendPreload();
    preloadSuspension = std::move(suspension);
}

static void UnloadScreens() {
    if (Need<View::ScreenManager>().ReleasePreloadedInactiveScreens() == 0) throw std::runtime_error("No other screen is preloaded");
}

// Shows the frame rate. Stays visible when the screen changes.
class FrameRatePanel final : public Utils::Singleton<FrameRatePanel> {
public:
    // GetInstance is called for its effect of bringing the panel into being, and its result is
    // dropped. Instance can be null, so hiding a panel that isn't there does nothing.
    static void Show(bool isShown) {
        if (isShown) GetInstance();
        else if (Instance()) Instance()->DestroyTemporarily();
    }

protected:
    void Initialize() override { Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/dev/frameRate"), &GetObject()); }
    void OnDestroy() override { Engine::Destroy(&GetObject()); }
};

static void ListGame(CheatList& list) {
    list.Bool("Show the frame rate", [] { return FrameRatePanel::Instance() != nullptr; }, &FrameRatePanel::Show);
    list.Bool("No adverts", [] { return Need<IAds>().ForceRemoveAds(); }, [](bool force) { Need<IAds>().SetForceRemoveAds(force); });
    list.Report("Log", &Log);
    list.Report("Device", &DeviceReport);
    list.Page("Open a window", &ListWindows);
    list.Page("Go to a screen", &ListScreens);
    list.Bool(
        "Preload nothing", [] { return static_cast<bool>(preloadSuspension); },
        [](bool isSuspended) { isSuspended ? SuspendPreload() : preloadSuspension.Release(); });
    list.Method("Unload preloaded screens", &UnloadScreens);
    list.Page("What the boot took", &ListBoot);
    list.Method("Start the game anew", [] { Core::GameRebootUtility::Reboot(); });
}
static const CheatCategory game("Game", &ListGame, "pv_gear");

// Lists settings of this panel and of custom panels.
static void ListPanels(CheatList& list) {
    // Looks the service up on each call. The explicit reference type matters: without it the
    // lambda would return a copy, and changes would be lost on it.
    auto cheats = []() -> EngineCheats& { return Need<EngineCheats>(); };
    list.Number(
            "Size", [cheats] { return cheats().UIScale(); }, [cheats](double scale) { cheats().SetUIScale(static_cast<float>(scale)); })
        .Between(0.5, 2)
        .By(0.1);
    list.Box("Panels of your own");
    list.Bool("Choose their entries", [cheats] { return cheats().IsEditingPanel; }, [cheats](bool chooses) { cheats().IsEditingPanel = chooses; });
    // Naming a panel here decides which one the entries for visibility and clearing act on, since
    // they ask for ChosenPanel at the time of use.
    list.String(
        "For the panel", [cheats] { return cheats().ChosenPanel().PanelName(); }, [cheats](const std::string& name) { cheats().ChoosePanel(name); });
    list.Bool(
        "It is always visible", [cheats] { return cheats().ChosenPanel().AlwaysVisible(); },
        [cheats](bool visible) {
            cheats().ChosenPanel().SetAlwaysVisible(visible);
            cheats().UpdatePanels();
        });
    list.Method("Clear it", [cheats] {
        // Loops over a copy of the entries, so that removing them from the panel can't disturb the
        // loop.
        for (const std::string& entry : std::set(cheats().ChosenPanel().Entries())) cheats().ChosenPanel().RemoveLog(entry);
    });
    list.Bool(
        "They can be moved", [cheats] { return cheats().CanPanelsBeMoved; },
        [cheats](bool canMove) {
            cheats().CanPanelsBeMoved = canMove;
            cheats().UpdatePanels();
        });
    list.Method("Put them in the middle", [cheats] { cheats().ResetPanelPositions(); });
}
static const CheatCategory panels("Panels", &ListPanels, "pv_other");

}  // namespace Orvo::Debugging::Cheats
#endif
