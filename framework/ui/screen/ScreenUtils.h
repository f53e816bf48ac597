#pragma once

#include "engine/ui/Button.h"
#include "framework/core/collections/Params.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Engine {
class Canvas;
}

namespace Orvo::View {

enum class WindowEventType;
class ScreenManager;
class WindowDetail;
class WindowManager;

// Goes to a screen when its button is clicked.
class ChangeScreenButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChangeScreenButton>& type);
    void SetParams(Core::Params params) { _params = std::move(params); }

protected:
    void OnCreate() override;

private:
    void OnClick();

    Engine::Ref<ScreenDefinition> _definition;
    std::vector<Engine::Ref<Engine::Object>> _paramObjects;  // the designers' choice, which comes first
    Core::Params _params;
};

// The player is on a certain screen, with no window above it where that is asked for.
class ActiveScreenRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ActiveScreenRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<ScreenDefinition> _screenDefinition;
    bool _requireFocus = false;
};

// Stops the game's time and shows the canvas on its object meanwhile; the back key does both.
class PauseManager : public Engine::Component {
public:
    void Pause();
    void Quit();

protected:
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;  // nobody else would let the time go on

private:
    Engine::Ref<Engine::Canvas> _canvas;
};

}  // namespace Orvo::View
