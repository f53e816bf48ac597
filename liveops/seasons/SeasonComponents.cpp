/*
 * Connects a component to the run it shows and, for module components, to one module of that run.
 * Initialize stores the season, lets the subclass set itself up, subscribes and refreshes;
 * Terminate undoes this, so a component can serve one run after another. The listeners share
 * _subscriptions, which ends with the season.
 */
#include "liveops/seasons/SeasonComponents.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Seasonality {

void ASeasonComponent::Initialize(SeasonInstance* season) {
    if (_season.WasSet()) Terminate();
    _season = season;
    InitializeSeason();
    if (season) ListenTo(season->StateChanged);
    Refresh();
}

void ASeasonComponent::Terminate() {
    _subscriptions.End();
    TerminateSeason();
    _season = nullptr;
}

void ASeasonComponent::ListenToClicks(const Engine::Ref<Engine::Button>& button, Engine::Action<> listener) {
    if (button) _subscriptions.Listen(button->Clicked, std::move(listener));
}

void ABaseSeasonModuleComponent::InitializeSeason() {
    _module = Season() ? FindModule(*Season()) : nullptr;
    if (!_module) return SetModuleToggle(false);
    InitializeModule();
    // InitializeModule runs subclass code, so the reference is checked again before the module's
    // signal is used.
    if (_module) ListenTo(_module->StateChanged);
}

void ABaseSeasonModuleComponent::TerminateSeason() {
    // WasSet, not a plain check, so that TerminateModule also runs if the module was destroyed
    // before its release.
    if (_module.WasSet()) TerminateModule();
    _module = nullptr;
    SetModuleToggle(false);
}

bool ABaseSeasonModuleComponent::HasWantedID(const ASeasonModule& module) const {
    auto* unique = Engine::As<const UniqueSeasonModule>(&module);
    // Without an ID any module fits, even one that isn't a UniqueSeasonModule.
    return !_ID || (unique && unique->ID() == _ID.Get());
}

void ABaseSeasonModuleComponent::Refresh() { SetModuleToggle(_module && _module->IsActive()); }

void ABaseSeasonModuleComponent::SetModuleToggle(bool isActive) {
    if (_moduleToggle && SwitchesModuleToggle()) _moduleToggle->SetState(isActive);
}

void ABaseSeasonModuleComponent::Describe(Engine::TypeBuilder<ABaseSeasonModuleComponent>& type) {
    type.Field("id", &ABaseSeasonModuleComponent::_ID);
    type.Field<&ABaseSeasonModuleComponent::_moduleToggle>();
}

}  // namespace Orvo::Seasonality
