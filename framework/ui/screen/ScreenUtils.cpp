/*
 * Provides small components for scenes: a button that starts a change of screens, a requirement
 * that checks which screen is active, and a pause switch on the escape key. The button and the
 * requirement look up the ScreenManager at each use and cope with its absence. The pause state
 * lives in the canvas and the global time scale, which Pause switches together.
 */
#include "framework/ui/screen/ScreenUtils.h"

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/AssetReview.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

using Core::AGame;

void ChangeScreenButton::OnCreate() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &ChangeScreenButton::OnClick});
}

void ChangeScreenButton::OnClick() {
    auto* screens = AGame::Service<ScreenManager>();
    if (!_definition || !screens || !IsActiveAndEnabled()) return;
    Core::Params params(_paramObjects.begin(), _paramObjects.end());
    screens->ChangeScreen(*_definition, Core::ParamsExtensions::Combine(std::move(params), _params));
}

void ActiveScreenRequirement::RegisterListeners() {
    WhenService<ScreenManager>([this](ScreenManager& screens) { ListenTo(screens.OnScreenChangedSignal); });
    if (_requireFocus) WhenService<WindowManager>([this](WindowManager& windows) { ListenTo(windows.WindowEventSignal); });
}

bool ActiveScreenRequirement::GetValue() const {
    auto* screens = AGame::Service<ScreenManager>();
    if (!screens) return false;
    auto* windows = AGame::Service<WindowManager>();
    const IScreenDefinition* active = screens->ActiveScreen() ? screens->ActiveScreen()->ScreenDefinition() : nullptr;
    // Two null values also match, so without a definition the requirement is met while no screen
    // is active. With _requireFocus, a window in focus makes it false.
    return active == _screenDefinition.Get() && !(_requireFocus && windows && windows->WindowDetailInFocus());
}

void PauseManager::OnStart() {
    _canvas = GetComponent<Engine::Canvas>();
    if (_canvas) _canvas->SetEnabled(false);
}

void PauseManager::OnFrame() {
    if (Engine::Input::WasPressed(Engine::Key::Escape)) Pause();
}

void PauseManager::Pause() {
    if (_canvas) _canvas->SetEnabled(!_canvas->IsEnabled());
    // Any scale other than 0 counts as running and becomes 0. The next call sets it to 1.
    Engine::Time::SetScale(Engine::Time::Scale() == 0 ? 1 : 0);
}

void PauseManager::OnDisable() {
    // The time scale is global and would stay 0 after this component is disabled. The check of the
    // canvas leaves a pause alone that was set elsewhere.
    if (_canvas && _canvas->IsEnabled() && Engine::Time::Scale() == 0) Pause();
}

void PauseManager::Quit() { Engine::Application::Quit(); }

void ChangeScreenButton::Describe(Engine::TypeBuilder<ChangeScreenButton>& type) {
    type.Field<&ChangeScreenButton::_definition>().Needed();
    type.Field("params", &ChangeScreenButton::_paramObjects);
}
void ActiveScreenRequirement::Describe(Engine::TypeBuilder<ActiveScreenRequirement>& type) {
    type.SaveName("activeScreenRequirement").Base<ABoolRequirement>();
    type.BothCapitalized<&ActiveScreenRequirement::_screenDefinition, &ActiveScreenRequirement::_requireFocus>();
}
void PauseManager::Describe(Engine::TypeBuilder<PauseManager>& type) {
    type.Action<&PauseManager::Pause>();
    type.Action<&PauseManager::Quit>();
}

static const Engine::NeedsComponent<ChangeScreenButton, Engine::Button> changeNeedsButton;
static const Engine::NeedsComponent<PauseManager, Engine::Canvas> pauseNeedsCanvas;

}  // namespace Orvo::View
