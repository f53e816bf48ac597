#include "liveops/seasons/SeasonComponents.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Seasonality {

void ASeasonComponent::Initialize(SeasonInstance* season) {
    if (_season.WasSet()) Terminate();
    _season = season;
    InitializeSeason();
    if (season) season->StateChanged.AddListener({this, &ASeasonComponent::OnSeasonStateChanged});
    Refresh();
}

void ASeasonComponent::Terminate() {
    if (_season) _season->StateChanged.RemoveListener({this, &ASeasonComponent::OnSeasonStateChanged});
    TerminateSeason();
    _season = nullptr;
}

void ABaseSeasonModuleComponent::InitializeSeason() {
    _module = Season() ? FindModule(*Season()) : nullptr;
    if (!_module) return SetModuleToggle(false);
    InitializeModule();
    if (_module) _module->StateChanged.AddListener({this, &ABaseSeasonModuleComponent::OnModuleStateChanged});
}

void ABaseSeasonModuleComponent::TerminateSeason() {
    if (_module) _module->StateChanged.RemoveListener({this, &ABaseSeasonModuleComponent::OnModuleStateChanged});
    if (_module.WasSet()) TerminateModule();
    _module = nullptr;
    SetModuleToggle(false);
}

void ABaseSeasonModuleComponent::Refresh() { SetModuleToggle(_module && _module->IsActive()); }

void ABaseSeasonModuleComponent::SetModuleToggle(bool isActive) {
    if (_moduleToggle && SwitchesModuleToggle()) _moduleToggle->SetState(isActive);
}

void ABaseSeasonModuleComponent::Describe(Engine::TypeBuilder<ABaseSeasonModuleComponent>& type) {
    type.Field<&ABaseSeasonModuleComponent::_moduleToggle>();
}

}  // namespace Orvo::Seasonality
