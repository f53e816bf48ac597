#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/battlepass/BattlePassViews.h"
#include "liveops/seasons/battlepass/MultiBattlePassSeasonModule.h"

// Views with which the player chooses between several passes.
namespace Orvo::Seasonality {

class SeasonSwapButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SeasonSwapButton>& type);
    // Shows the pass on the button, and whether it is selected and active. If pass is null, hides the button.
    void Show(BattlePassSeasonModule* pass, bool isSelected, bool isActive);
    Engine::Signal<SeasonModuleID*> Clicked;

protected:
    void OnCreate() override;

private:
    void OnClicked() { Clicked.Dispatch(_seasonModuleID.Get()); }

    Engine::Ref<Engine::Button> _button;
    ToggleRef _availableToggle;
    ToggleRef _activeToggle;
    ToggleRef _selectedToggle;
    VisualPresets::VisualSwitcherBundle _visual;  // images and colours of the pass
    Engine::Ref<SeasonModuleID> _seasonModuleID;
};

// Lets the player view each pass and activate the viewed one. First shows the pass that earns points.
class MultiBattlePassComponent : public ASeasonModuleComponent<MultiBattlePassSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<MultiBattlePassComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;

private:
    void Display(SeasonModuleID* id);
    void SetPassActive() { Module()->SetActiveBattlePassModule(_displayedPass.Get()); }

    std::vector<Engine::Ref<ABattlePassView>> _views;
    std::vector<Engine::Ref<SeasonSwapButton>> _seasonSwapButtons;
    Engine::Ref<Engine::Button> _battlePassActivateButton;
    ToggleRef _passActiveToggle;  // off if the viewed pass can be activated; a finished pass can't
    Engine::Ref<SeasonModuleID> _displayedPass;
};

}  // namespace Orvo::Seasonality
