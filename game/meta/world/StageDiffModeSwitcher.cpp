/*
 * Shows which difficulty mode is selected, and passes clicks on the mode buttons to the screen
 * around them. A click travels from the engine button through ButtonClickedSignal to the callback
 * in Context. The switcher doesn't store the mode: it asks Context for it, so Refresh has to run
 * after the mode changes.
 */
#include "game/meta/world/StageDiffModeSwitcher.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Entities::WorldProgress {

void StageDiffModeButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({&ButtonClickedSignal, &Engine::Signal<>::Dispatch});
}

void StageDiffModeButton::Describe(Engine::TypeBuilder<StageDiffModeButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&StageDiffModeButton::_button>().Needed();
    type.Fields<&StageDiffModeButton::_lockedToggle, &StageDiffModeButton::_selectedToggle, &StageDiffModeButton::_notificationToggle>();
}

void StageDiffModeSwitcher::OnCreate() {
    Refresh();
    for (const StageModeTab& tab : _stageModeTabs) {
        if (!tab.Button) continue;
        // The mode is captured by value because the tab is only a loop variable. Context is read
        // at the time of the click, so it may be set after OnCreate.
        tab.Button->ButtonClickedSignal.AddListener({this, [this, mode = tab.Mode] {
                                                         if (Context) Context->SetStageModeCallback(mode);
                                                     }});
        // Buttons start unlocked and without a notification. States that were set before OnCreate
        // are overwritten here, so set them afterwards.
        tab.Button->SetLockedState(false);
        tab.Button->SetNotificationState(false);
    }
}

void StageDiffModeSwitcher::Refresh() {
    for (const StageModeTab& tab : _stageModeTabs) {
        if (tab.Button) tab.Button->SetSelectedState(tab.Mode == CurrentStageDiffMode());
    }
}

void StageDiffModeSwitcher::SetLockStates(const ModeStates& isLocked) { Set(isLocked, &StageDiffModeButton::SetLockedState); }
void StageDiffModeSwitcher::SetNotificationStates(const ModeStates& hasNotification) {
    Set(hasNotification, &StageDiffModeButton::SetNotificationState);
}

void StageDiffModeSwitcher::Set(const ModeStates& states, void (StageDiffModeButton::*set)(bool)) const {
    for (const StageModeTab& tab : _stageModeTabs) {
        // Uses find because the map is const and may lack a mode. A map with only Hard leaves the
        // Normal button as it is.
        auto state = states.find(tab.Mode);
        if (tab.Button && state != states.end()) ((*tab.Button).*set)(state->second);
    }
}

Engine::RectTransform* StageDiffModeSwitcher::GetModeButtonTransform(StageDiffMode mode) const {
    auto tab = std::ranges::find(_stageModeTabs, mode, &StageModeTab::Mode);
    // A tab without a button counts as missing. If two tabs have the same mode, the first one
    // decides.
    return tab == _stageModeTabs.end() || !tab->Button ? nullptr : &Engine::RectTransform::Of(tab->Button->GetObject());
}

void StageDiffModeSwitcher::StageModeTab::Describe(Engine::TypeBuilder<StageModeTab>& type) {
    type.Field<&StageModeTab::Mode>().FormerName("stageDiffMode").FormerName("stageMode");
    type.Field<&StageModeTab::Button>();
}
void StageDiffModeSwitcher::Describe(Engine::TypeBuilder<StageDiffModeSwitcher>& type) {
    type.Field("tabs", &StageDiffModeSwitcher::_stageModeTabs).FormerName("stageModeTabs");
}

}  // namespace Entities::WorldProgress
