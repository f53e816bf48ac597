#pragma once

#include "engine/ui/Button.h"
#include "framework/core/collections/Params.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Orvo::View {

// Opens a screen when its button is clicked.
class ChangeScreenButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChangeScreenButton>& type);
    void SetParams(Core::Params params) { _params = std::move(params); }

protected:
    void OnCreate() override;

private:
    void OnClick();

    Engine::Ref<ScreenDefinition> _definition;
    // Objects that designers have chosen as parameters for the screen; they come before _params.
    std::vector<Engine::Ref<Engine::Object>> _paramObjects;
    Core::Params _params;
};

// Met while the player is on a certain screen. With _requireFocus, not met while a window is open.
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

// Pauses the game and shows the canvas on its object meanwhile. The back key pauses and resumes.
class PauseManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PauseManager>& type);
    void Pause();
    void Quit();

protected:
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;  // resumes the game, because no other component would

private:
    Engine::Ref<Engine::Canvas> _canvas;
};

}  // namespace Orvo::View
