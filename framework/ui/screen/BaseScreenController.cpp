/*
 * Translates changes of the active, occluded and focus states into hooks and into showing or
 * hiding the views. The three setters ignore a call that changes nothing. Hooks can change the
 * state again while they run, so Show, Hide and SetOccluded check afterwards whether their own
 * change is still the latest.
 */
#include "framework/ui/screen/BaseScreenController.h"

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"

namespace Orvo::View {

void BaseScreenController::RunHook(std::string_view name, Engine::FunctionRef<void()> hook) const {
    Engine::Guarded(fmt::format("{}.{}", Engine::ShortName(typeid(*this)), name), hook);
}

// If ShowScreen hides the screen again, the counter goes from 1 to 2 and the inner Hide informs
// the views. Back here, 1 no longer matches, so OnShowView is skipped and the views stay hidden.
void BaseScreenController::Show() {
    unsigned change = ++_visibilityChanges;
    RunHook("ShowScreen", [&] { ShowScreen(); });
    if (change == _visibilityChanges) OnShowView(this);
}

void BaseScreenController::Hide() {
    unsigned change = ++_visibilityChanges;
    RunHook("HideScreen", [&] { HideScreen(); });
    if (change == _visibilityChanges) OnHideView(this);
}

void BaseScreenController::SetOccluded(bool occluded) {
    if (std::exchange(_isOccluded, occluded) == occluded) return;
    // An inactive screen only records the flag, which SetActive reads later.
    if (_isActive && _occlusionMode == ScreenOcclusionMode::Hide) occluded ? Hide() : Show();
    if (_isOccluded != occluded) return;  // a listener has closed or opened the window that covers the screen
    RunHook("OnScreenOccludedChange", [&] { OnScreenOccludedChange(occluded); });
}

void BaseScreenController::SetActive(bool active) {
    if (active == _isActive) return;
    bool isHidden = _isOccluded && _occlusionMode == ScreenOcclusionMode::Hide;
    // A covered screen in Hide mode becomes active without being shown; SetOccluded(false) shows
    // it later.
    if (active && !isHidden) Show();
    if (!active && IsVisible()) Hide();
    // Set after Show and Hide, so IsActive still returns the old value in ShowScreen and
    // HideScreen, but the new one in OnScreenActiveChange.
    _isActive = active;
    RunHook("OnScreenActiveChange", [&] { OnScreenActiveChange(active); });
}

void BaseScreenController::SetFocus(bool focus) {
    if (focus == _hasFocus) return;
    _hasFocus = focus;
    RunHook("OnScreenFocusChange", [&] { OnScreenFocusChange(focus); });
    // The flag turns true with the first focus, so regaining the focus later doesn't repeat
    // OnScreenReady.
    if (focus && !std::exchange(_firstFocus, true)) RunHook("OnScreenReady", [&] { OnScreenReady(); });
}

// SetActive(false) would return at once for a screen that was never active, so this hides the
// views and calls the hook unconditionally.
void BaseScreenController::HideScreenAfterLoad() {
    Hide();
    _isActive = false;
    RunHook("OnScreenActiveChange", [&] { OnScreenActiveChange(false); });
}

void BaseScreenController::HandleBackKeyPress() {
    if (_backButton) return _backButton->Click();
    Debug::LogWarning(fmt::format("[{}] Unhandled Back Key Press!", Engine::ShortName(typeid(*this))), this);
}

void BaseScreenController::Describe(Engine::TypeBuilder<BaseScreenController>& type) {
    type.Base<ABaseParentViewBehaviour>();
    type.Fields<&BaseScreenController::_backButton, &BaseScreenController::_hideScreenOnLoad, &BaseScreenController::_occlusionMode>();
}

}  // namespace Orvo::View
