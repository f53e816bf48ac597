#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/night/lifecycle/LevelManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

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
    Engine::Subscriptions _subscriptionsWhileOpen;
};

// Stops the time while the window of this object is open.
class TimeScalePauseOnWindow : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnWindowStateChanged(Orvo::View::WindowDetail::WindowState state);
    std::optional<TimeScaleManager::Pause> _pause;
};

// Opens the pause window if the player returns to the app during a battle, so that the battle only continues when the player is ready.
class PauseAfterReturn : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PauseAfterReturn>& type);

protected:
    void OnPause(bool isPaused) override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _pauseWindow;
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

void PauseWindowController::OnWindowOpening() {
    if (auto* time = AGame::Service<TimeScaleManager>()) _pause = TimeScaleManager::Pause(*time);
    if (_surrenderButton) _subscriptionsWhileOpen.Listen(_surrenderButton->Clicked, {this, &PauseWindowController::OnSurrenderClicked});
    _subscriptionsWhileOpen.Listen(CurrentLevel::Unloaded(), {this, [this] { CloseWindowImmediately(); }});
    if (auto* states = CurrentLevel::States())
        _subscriptionsWhileOpen.Listen(states->OnBeforeCurrentStateChangedSignal(), {this, &PauseWindowController::OnBeforeStateChanged});
}

void PauseWindowController::OnWindowClosed(bool onPreload) {
    _pause = {};
    _subscriptionsWhileOpen.End();
}

void PauseWindowController::OnBeforeStateChanged(ALevelState* next) {
    if (next && next->StateType() == LevelStateType::AfterLevel) CloseWindowImmediately();
}

void PauseWindowController::OnSurrenderClicked() {
    RunInstance* run = CurrentLevel::Run();
    bool hasBegun = CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() != LevelStateType::Initial;
    if (hasBegun && run) run->Surrender();
    else if (auto* levels = AGame::Service<LevelManager>()) levels->CloseLevelAsync();
    CloseWindow();
}

void TimeScalePauseOnWindow::OnCreate() {
    if (auto* window = GetComponent<Orvo::View::BaseWindowController>()) {
        window->WindowStateChanged.AddListener({this, &TimeScalePauseOnWindow::OnWindowStateChanged});
    }
}

void TimeScalePauseOnWindow::OnWindowStateChanged(Orvo::View::WindowDetail::WindowState state) {
    using State = Orvo::View::WindowDetail::WindowState;
    auto* time = AGame::Service<TimeScaleManager>();
    if (state == State::Opening && !_pause && time) _pause.emplace(*time);
    else if (state == State::Closed || state == State::Pooled) _pause.reset();
}

void PauseAfterReturn::OnPause(bool isPaused) {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    bool isFighting = CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() == LevelStateType::Battle;
    if (!isPaused && isFighting && _pauseWindow && windows && !windows->GetTopWindow()) _pauseWindow->OpenWindow();
}

void BackToMenuButton::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &BackToMenuButton::OnClicked});
}

void BackToMenuButton::OnClicked() {
    auto* levels = AGame::Service<LevelManager>();
    if (!levels || !CurrentLevel::Run()) return;
    CurrentLevel::Run()->SetWaveResult(WaveResultType::Surrender);
    levels->CloseLevelAsync();
}

void PauseWindowController::Describe(Engine::TypeBuilder<PauseWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&PauseWindowController::_surrenderButton>();
}
void PauseAfterReturn::Describe(Engine::TypeBuilder<PauseAfterReturn>& type) { type.Field<&PauseAfterReturn::_pauseWindow>().Needed(); }
void BackToMenuButton::Describe(Engine::TypeBuilder<BackToMenuButton>& type) { type.Field<&BackToMenuButton::_button>(); }
static const Engine::Described<TimeScalePauseOnWindow> described;

}  // namespace Entities::Level
