#include "framework/ui/screen/ScreenLoadFinalizer.h"

#include "engine/Type.h"

namespace Orvo::Loader {

Engine::Task<bool> ScreenLoadFinalizer::TryFinalizeLoad() {
    if (!_screen) co_return false;
    Engine::Ref<View::ScreenDefinition> screen = _screen;
    View::ScreenManager& screens = co_await Core::AGame::WaitForService<View::ScreenManager>();
    co_await screens.ChangeScreenAsync(*screen);
    co_return true;  // also after a refused change
}

void ScreenLoadFinalizer::Describe(Engine::TypeBuilder<ScreenLoadFinalizer>& type) { type.Field("screen", &ScreenLoadFinalizer::_screen); }
static const Engine::Described<ScreenLoadFinalizer> described;

}  // namespace Orvo::Loader
