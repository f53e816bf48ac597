#include "framework/ui/screen/ScreenLoadFinalizer.h"

#include "engine/types/Type.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "framework/ui/screen/ScreenDetail.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Loader {

// Throws the error that prevented the screen from loading, because it tells designers which line of the content is wrong.
[[noreturn]] static void ThrowReason(const View::ScreenManager& screens, const View::IScreenDefinition& first) {
    for (View::IScreenDetail* each : screens.LoadedScreens()) {
        auto* screen = dynamic_cast<View::ScreenDetail*>(each);
        if (screen && screen->IsOf(first) && screen->LoadError()) std::rethrow_exception(screen->LoadError());
    }
    throw std::runtime_error("The first screen can't be opened");
}

Engine::Task<bool> ScreenLoadFinalizer::TryFinalizeLoad() {
    if (!_screen) co_return false;
    Engine::Ref<View::ScreenDefinition> screen = _screen;
    View::ScreenManager& screens = co_await Core::AGame::WaitForService<View::ScreenManager>();
    bool isOpen = co_await screens.ChangeScreenAsync(*screen);
    // If the first screen can't be opened, throws instead of leaving the player on an empty screen. The player can then try again.
    if (!isOpen && !screens.ActiveScreen() && !screens.IsChanging()) ThrowReason(screens, *screen);
    co_await Render::PrerenderManager::WaitForPictures();  // while the loading view still covers the screen
    co_return true;
}

Engine::Task<bool> WindowOnScreenLoadFinalizer::TryFinalizeLoad() {
    Engine::Ref<View::WindowDefinition> window = _window;
    if (!co_await ScreenLoadFinalizer::TryFinalizeLoad() || !window) co_return false;
    View::WindowManager& windows = co_await Core::AGame::WaitForService<View::WindowManager>();
    windows.OpenWindowOnRoot(window.Get());
    co_return true;
}

// Plays the intro and counts how often it was played. Combine it with conditions to play it only when needed.
class IntroLoadFinalizer : public ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<IntroLoadFinalizer>& type) {
        type.Field<&IntroLoadFinalizer::_introScreen>().Needed();
        type.Field<&IntroLoadFinalizer::_introPlayerIntVariable>().Needed();
    }
    Engine::Task<bool> TryFinalizeLoad() override {
        if (!_introScreen) co_return false;
        Engine::Ref<View::ScreenDefinition> screen = _introScreen;
        Engine::Ref<Saving::PersistentIntVariable> plays = _introPlayerIntVariable;
        View::ScreenManager& screens = co_await Core::AGame::WaitForService<View::ScreenManager>();
        ++*plays;
        co_await screens.ChangeScreenAsync(*screen);
        co_return true;
    }

private:
    Engine::Ref<View::ScreenDefinition> _introScreen;
    Engine::Ref<Saving::PersistentIntVariable> _introPlayerIntVariable;
};

void WindowOnScreenLoadFinalizer::Describe(Engine::TypeBuilder<WindowOnScreenLoadFinalizer>& type) {
    type.Base<ScreenLoadFinalizer>();
    type.Field<&WindowOnScreenLoadFinalizer::_window>().Needed();
}

void ScreenLoadFinalizer::Describe(Engine::TypeBuilder<ScreenLoadFinalizer>& type) { type.Field<&ScreenLoadFinalizer::_screen>().Needed(); }

}  // namespace Orvo::Loader
