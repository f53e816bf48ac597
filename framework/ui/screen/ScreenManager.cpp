#include "framework/ui/screen/ScreenManager.h"

#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"

namespace Orvo::View {

static Engine::Task<> OnReboot() {
    if (auto* screens = Core::AGame::Service<ScreenManager>()) co_await screens->DestroyManager();
}
static const Core::ExecuteOnReboot unloadScreens(Core::RebootPhase::ScreensUnload, OnReboot);

bool ScreenManager::CanChangeTo(const ScreenDefinition& screen) const {
    if (_isChanging) Debug::LogWarning(fmt::format("[ScreenManager] The change to '{}' is refused: another is under way", screen.Name()));
    else if (screen.SceneName().empty()) Debug::LogError(fmt::format("[ScreenManager] Screen '{}' names no scene", screen.Name()));
    return !_isChanging && !screen.SceneName().empty();
}

bool ScreenManager::ChangeScreen(ScreenDefinition& screen) {
    if (!CanChangeTo(screen)) return false;
    ChangeScreenAsync(screen);
    return true;
}

Engine::Task<bool> ScreenManager::ChangeScreenAsync(ScreenDefinition& screen) {
    if (!CanChangeTo(screen)) co_return false;
    _isChanging = true;
    Engine::Ref<ScreenDefinition> definition = &screen;
    try {
        Engine::Ref<Engine::Scene> next = co_await Engine::Scene::Load(screen.SceneName());
        Engine::Ref<Engine::Scene> last = std::exchange(_currentScene, next);
        _currentScreen = definition;
        if (last) co_await Engine::Scene::Unload(last);
    } catch (...) {
        _isChanging = false;
        throw;
    }
    _isChanging = false;
    co_return true;
}

Engine::Task<> ScreenManager::DestroyManager() {
    if (_currentScene) co_await Engine::Scene::Unload(_currentScene);
    Engine::Destroy(&GetObject());
}

void ScreenDefinition::Describe(Engine::TypeBuilder<ScreenDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("sceneName", &ScreenDefinition::_sceneName);
}
void ScreenManager::Describe(Engine::TypeBuilder<ScreenManager>& type) { type.Base<ABaseServiceManager>(); }
static const Engine::Described<ScreenDefinition> describedDefinition;
static const Engine::Described<ScreenManager> describedManager;

}  // namespace Orvo::View
