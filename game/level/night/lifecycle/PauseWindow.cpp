#include "engine/Application.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/night/lifecycle/LevelManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Pauses the battle while it is open. The player can surrender here.
class PauseWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<PauseWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&PauseWindowController::_surrenderButton>();
    }

protected:
    void OnWindowOpening() override {
        if (auto* time = AGame::Service<TimeScaleManager>()) _pause = TimeScaleManager::Pause(*time);
        if (_surrenderButton) _subscriptionsWhileOpen.Listen(_surrenderButton->Clicked, {this, &PauseWindowController::OnSurrenderClicked});
        _subscriptionsWhileOpen.Listen(CurrentLevel::Unloaded(), {this, [this] { CloseWindowImmediately(); }});
        if (auto* states = CurrentLevel::States())
            _subscriptionsWhileOpen.Listen(states->OnBeforeCurrentStateChangedSignal(), {this, &PauseWindowController::OnBeforeStateChanged});
    }
    void OnWindowClosed(bool onPreload) override {
        _pause = {};
        _subscriptionsWhileOpen.End();
    }

private:
    void OnSurrenderClicked() {
        RunInstance* run = CurrentLevel::Run();
        bool hasBegun = CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() != LevelStateType::Initial;
        if (hasBegun && run) run->Surrender();
        else if (auto* levels = AGame::Service<LevelManager>()) levels->CloseLevelAsync();
        hasBegun ? CloseWindow() : CloseWindowImmediately();  // Home would appear before the end of the animation
    }
    void OnBeforeStateChanged(ALevelState* next) {
        if (next && next->StateType() == LevelStateType::AfterLevel) CloseWindowImmediately();
    }

    Engine::Ref<Engine::Button> _surrenderButton;
    TimeScaleManager::Pause _pause;
    Engine::Subscriptions _subscriptionsWhileOpen;
};

// Stops the time while the window of this object is open.
class TimeScalePauseOnWindow : public Engine::Component {
protected:
    void OnCreate() override {
        if (auto* window = GetComponent<Orvo::View::BaseWindowController>()) {
            window->WindowStateChanged.AddListener({this, &TimeScalePauseOnWindow::OnWindowStateChanged});
        }
    }

private:
    void OnWindowStateChanged(Orvo::View::WindowDetail::WindowState state) {
        using State = Orvo::View::WindowDetail::WindowState;
        auto* time = AGame::Service<TimeScaleManager>();
        if (state == State::Opening && !_pause && time) _pause.emplace(*time);
        else if (state == State::Closed || state == State::Pooled) _pause.reset();
    }
    std::optional<TimeScaleManager::Pause> _pause;
};

// Pauses the battle while the player is away, unless it is played automatically. If the player returns to the app during a battle, opens the pause
// window, so that the battle only continues when the player is ready.
class PauseAfterReturn : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PauseAfterReturn>& type) { type.Field<&PauseAfterReturn::_pauseWindow>().Needed(); }

protected:
    void OnPause(bool isPaused) override {
        auto* windows = AGame::Service<Orvo::View::WindowManager>();
        if (!isPaused && IsFighting() && _pauseWindow && windows && !windows->GetTopWindow()) _pauseWindow->OpenWindow();
    }
    // Checks this in each frame, because the battle can also begin or end while the player is away.
    void OnFrame() override {
        if (!Engine::Application::IsPaused() || !IsFighting() || IsPlayedAutomatically()) return _pause.reset();
        auto* time = AGame::Service<TimeScaleManager>();
        if (time && !_pause) _pause.emplace(*time);
    }

private:
    static bool IsFighting() { return CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() == LevelStateType::Battle; }
    static bool IsPlayedAutomatically() {
        auto* autoPlay = AGame::Service<AutoPlayManager>();
        return autoPlay && autoPlay->IsAutoPlayActiveForCurrentRun();
    }

    Engine::Ref<Orvo::View::WindowDefinition> _pauseWindow;
    std::optional<TimeScaleManager::Pause> _pause;
};

// Surrenders and leaves the level.
class BackToMenuButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BackToMenuButton>& type) { type.Field<&BackToMenuButton::_button>(); }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &BackToMenuButton::OnClicked});
    }

private:
    void OnClicked() {
        auto* levels = AGame::Service<LevelManager>();
        if (!levels || !CurrentLevel::Run()) return;
        CurrentLevel::Run()->SetWaveResult(WaveResultType::Surrender);
        levels->CloseLevelAsync();
    }
    Engine::Ref<Engine::Button> _button;
};

static const Engine::Described<TimeScalePauseOnWindow> described;

}  // namespace Entities::Level
