#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/game/AServiceManager.h"

namespace Engine {
class Scene;
}

namespace Orvo::View {

// A full-screen scene, as designers and saves name it.
class ScreenDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ScreenDefinition>& type);
    const std::string& SceneName() const { return _sceneName; }

private:
    std::string _sceneName;
};

// Changes between full-screen scenes, one change at a time. The old one closes when the new one stands.
class ScreenManager : public Core::AServiceManager<ScreenManager> {
public:
    static void Describe(Engine::TypeBuilder<ScreenManager>& type);

    // False, with a word in the log, while another change is under way or when the definition names no scene.
    Engine::Task<bool> ChangeScreenAsync(ScreenDefinition& screen);
    bool ChangeScreen(ScreenDefinition& screen);
    ScreenDefinition* CurrentScreen() const { return _currentScreen.Get(); }

    Engine::Task<> DestroyManager();

private:
    bool CanChangeTo(const ScreenDefinition& screen) const;

    bool _isChanging = false;
    Engine::Ref<ScreenDefinition> _currentScreen;
    Engine::Ref<Engine::Scene> _currentScene;
};

}  // namespace Orvo::View
