#include "game/level/night/lifecycle/PauseWindow.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void PauseWindowController::OnWindowOpening() {
    WindowController::OnWindowOpening();
    if (auto* time = AGame::Service<TimeScaleManager>()) _pause = TimeScaleManager::Pause(*time);
    if (_surrenderButton) _heardWhileOpen.Hear(_surrenderButton->Clicked, {this, &PauseWindowController::OnSurrenderClicked});
    _heardWhileOpen.Hear(CurrentLevel::Unloaded(), {this, [this] { CloseWindowImmediately(); }});
    if (auto* states = CurrentLevel::States())
        _heardWhileOpen.Hear(states->OnBeforeCurrentStateChangedSignal(), {this, &PauseWindowController::OnBeforeStateChanged});
}

void PauseWindowController::OnWindowClosed(bool onPreload) {
    _pause = {};
    _heardWhileOpen.End();
    WindowController::OnWindowClosed(onPreload);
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
void BackToMenuButton::Describe(Engine::TypeBuilder<BackToMenuButton>& type) { type.Field<&BackToMenuButton::_button>(); }
static const Engine::Described<PauseWindowController> pauseWindow;
static const Engine::Described<TimeScalePauseOnWindow> pauseOnWindow;
static const Engine::Described<BackToMenuButton> backButton;

}  // namespace Entities::Level
