#include "liveops/seasons/SeasonViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

void OpenSeasonWindowComponent::InitializeSeason() {
    if (_openSeasonWindowButton) _openSeasonWindowButton->Clicked.AddListener({this, &OpenSeasonWindowComponent::OnClick});
}

void OpenSeasonWindowComponent::TerminateSeason() {
    if (_openSeasonWindowButton) _openSeasonWindowButton->Clicked.RemoveListener({this, &OpenSeasonWindowComponent::OnClick});
}

void OpenSeasonWindowComponent::OnClick() {
    if (Season() && _seasonWindow) _seasonWindow->OpenWindow(Season());
}

void CloseWindowSeasonComponent::TerminateSeason() {
    using enum View::WindowDetail::WindowState;
    if (_window && (_window->State() == Opening || _window->State() == Opened)) _window->CloseWindow();
}

void StateSeasonComponent::Refresh() {
    if (_state) _state->ApplyState(Season() ? Season()->CurrentState() : SeasonState::Undefined);
}

void TimerSeasonComponent::Refresh() {
    if (_timer) _timer->SetTimerID(Season() ? Season()->TimerID() : "");
}

void ToggleWhenSeasonActiveSeasonComponent::Refresh() {
    if (_toggle) _toggle->SetState(Season() && Season()->IsActive());
}

void TitleSeasonComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    if (_titleText) _titleText->SetTerm(Module()->Title());
    if (_descriptionText) _descriptionText->SetTerm(Module()->Description());
}

void VisualPresetSeasonComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (Module()) _switcherBundle.ApplyPresets(&Module()->Presets());
}

void NotificationHolderModuleComponent::InitializeModule() {
    _holder = Module()->NotificationHolder();
    if (_holder) _holder->StateUpdatedSignal().AddListener({this, &NotificationHolderModuleComponent::Refresh});
}

void NotificationHolderModuleComponent::TerminateModule() {
    if (_holder) _holder->StateUpdatedSignal().RemoveListener({this, &NotificationHolderModuleComponent::Refresh});
    _holder = nullptr;
}

void NotificationHolderModuleComponent::Refresh() {
    AUniqueSeasonModuleComponent::Refresh();
    int count = _holder ? _holder->TotalNotificationsCount() : 0;
    if (_notificationEnabled) _notificationEnabled->SetState(count > 0 && _holder->HasTurn());
    if (_count) _count->SetText(std::to_string(count));
}

void DisplayIfTimedModuleActive::OnShow() {
    AViewBehaviour::OnShow();
    auto* seasons = Core::AGame::Service<SeasonalityManager>();
    if (seasons) {
        seasons->TryGetSeason([&](const SeasonInstance& season) {
            if (season.CurrentState() == SeasonState::InProgress) _module = season.TryGetModule<TimedSeasonModule>(_moduleID.Get());
            return bool(_module);
        });
    }
    if (_module) HearWhileShown(_module->StateChanged, {this, &DisplayIfTimedModuleActive::Refresh});
    if (_isActiveToggle) _isActiveToggle->SetState(_module && _module->IsActive());
}

void DisplayIfTimedModuleActive::OnHide() {
    _module = nullptr;
    AViewBehaviour::OnHide();
}

void DisplayIfTimedModuleActive::Refresh(SeasonInstance*, ASeasonModule& module) {
    if (_isActiveToggle) _isActiveToggle->SetState(module.IsActive());
}

void OpenSeasonWindowComponent::Describe(Engine::TypeBuilder<OpenSeasonWindowComponent>& type) {
    type.Field("button", &OpenSeasonWindowComponent::_openSeasonWindowButton);
    type.Field("window", &OpenSeasonWindowComponent::_seasonWindow);
}
void CloseWindowSeasonComponent::Describe(Engine::TypeBuilder<CloseWindowSeasonComponent>& type) { type.Field<&CloseWindowSeasonComponent::_window>(); }
void StateSeasonComponent::Describe(Engine::TypeBuilder<StateSeasonComponent>& type) { type.Field<&StateSeasonComponent::_state>(); }
void TimerSeasonComponent::Describe(Engine::TypeBuilder<TimerSeasonComponent>& type) { type.Field<&TimerSeasonComponent::_timer>(); }
void ToggleWhenSeasonActiveSeasonComponent::Describe(Engine::TypeBuilder<ToggleWhenSeasonActiveSeasonComponent>& type) {
    type.Field<&ToggleWhenSeasonActiveSeasonComponent::_toggle>();
}
void TitleSeasonComponent::Describe(Engine::TypeBuilder<TitleSeasonComponent>& type) {
    type.Base<ASeasonModuleComponent>();
    type.Field("title", &TitleSeasonComponent::_titleText);
    type.Field("description", &TitleSeasonComponent::_descriptionText);
}
void VisualPresetSeasonComponent::Describe(Engine::TypeBuilder<VisualPresetSeasonComponent>& type) {
    type.Base<ASeasonModuleComponent>();
    type.Field("switchers", &VisualPresetSeasonComponent::_switcherBundle);
}
void NotificationHolderModuleComponent::Describe(Engine::TypeBuilder<NotificationHolderModuleComponent>& type) {
    type.Base<AUniqueSeasonModuleComponent>();
    type.Field("badge", &NotificationHolderModuleComponent::_notificationEnabled);
    type.Field("number", &NotificationHolderModuleComponent::_count);
}
void DisplayIfTimedModuleActive::Describe(Engine::TypeBuilder<DisplayIfTimedModuleActive>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&DisplayIfTimedModuleActive::_moduleID>();
    type.Field("toggle", &DisplayIfTimedModuleActive::_isActiveToggle);
}
static const Engine::Described<ToggleUniqueModuleComponent> moduleToggle;

}  // namespace Orvo::Seasonality
