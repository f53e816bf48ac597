#pragma once

#include "framework/ui/window/WindowController.h"
#include "game/level/fight/pace/TimeScaleManager.h"

namespace Engine {
class Button;
}

namespace Entities::Level {

class ALevelState;

// Pauses the battle while it is open. The player can surrender here.
class PauseWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<PauseWindowController>& type);

protected:
    void OnWindowOpening() override;
    void OnWindowClosed(bool onPreload) override;

private:
    void OnSurrenderClicked();
    void OnBeforeStateChanged(ALevelState* next);

    Engine::Ref<Engine::Button> _surrenderButton;
    TimeScaleManager::Pause _pause;
    Engine::Subscriptions _heardWhileOpen;
};

// Stops the time while the window of this object is open.
class TimeScalePauseOnWindow : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnWindowStateChanged(Orvo::View::WindowDetail::WindowState state);
    std::optional<TimeScaleManager::Pause> _pause;
};

// Surrenders and leaves the level.
class BackToMenuButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BackToMenuButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;
};

}  // namespace Entities::Level
