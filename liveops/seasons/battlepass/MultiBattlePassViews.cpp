/*
 * Lets the player look through the passes of a season and activate one. A click on a swap button
 * sends that button's pass ID to Display, which stores it and updates the buttons, the views and
 * the activate toggle from it. Viewing and activating are separate: Display leaves the module
 * unchanged, and the activate button acts on the pass displayed last. Refresh goes back to the
 * active pass.
 */
#include "liveops/seasons/battlepass/MultiBattlePassViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Orvo::Seasonality {

using Orvo::View::SetToggle;

void SeasonSwapButton::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &SeasonSwapButton::OnClicked});
}

void SeasonSwapButton::Show(BattlePassSeasonModule* pass, bool isSelected, bool isActive) {
    _seasonModuleID = pass ? pass->ID() : nullptr;
    SetToggle(_availableToggle, pass);
    SetToggle(_selectedToggle, isSelected);
    SetToggle(_activeToggle, isActive);
    // A hidden button keeps its last presets, because there is no pass to take them from.
    if (pass) _visual.ApplyPresets(pass->VisualBundle());
}

void MultiBattlePassComponent::InitializeModule() {
    for (const auto& button : _seasonSwapButtons) {
        if (button) _subscriptions.Listen(button->Clicked, {this, &MultiBattlePassComponent::Display});
    }
    ListenToClicks(_battlePassActivateButton, {this, &MultiBattlePassComponent::SetPassActive});
    // Continues to display the finished pass, because its last rewards may still be unclaimed.
    _subscriptions.Listen(Module()->PassFinished, {this, [this] { Display(_displayedPass.Get()); }});
}

void MultiBattlePassComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (Module()) Display(Module()->GetActiveBattlePassModule());
}

void MultiBattlePassComponent::Display(SeasonModuleID* id) {
    _displayedPass = id;
    SeasonModuleID* active = Module()->GetActiveBattlePassModule();
    auto passes = Module()->GetBattlePassModules();
    auto displayed = std::ranges::find(passes, id, &BattlePassSeasonModule::ID);
    // An ID that belongs to none of the passes makes find return end, so this is checked before
    // the pass is read.
    SetToggle(_passActiveToggle, id == active || (displayed != passes.end() && (*displayed)->IsAtHighestTier()));
    for (std::size_t i = 0; i < _seasonSwapButtons.size(); ++i) {
        // With 3 passes and 5 buttons, the last 2 buttons get null and are hidden. Passes beyond
        // the number of buttons get no button.
        auto* pass = i < passes.size() ? passes[i] : nullptr;
        if (_seasonSwapButtons[i]) _seasonSwapButtons[i]->Show(pass, pass && pass->ID() == id, pass && pass->ID() == active);
    }
    for (const auto& view : _views) {
        if (view) view->SetModule(id);
    }
}

void SeasonSwapButton::Describe(Engine::TypeBuilder<SeasonSwapButton>& type) {
    using Self = SeasonSwapButton;
    type.Fields<&Self::_button, &Self::_availableToggle, &Self::_activeToggle, &Self::_selectedToggle, &Self::_visual>();
}
void MultiBattlePassComponent::Describe(Engine::TypeBuilder<MultiBattlePassComponent>& type) {
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&MultiBattlePassComponent::_views, &MultiBattlePassComponent::_seasonSwapButtons,
                &MultiBattlePassComponent::_battlePassActivateButton, &MultiBattlePassComponent::_passActiveToggle>();
}

}  // namespace Orvo::Seasonality
