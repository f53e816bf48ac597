#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/battlepass/BattlePassViews.h"
#include "liveops/seasons/battlepass/MultiBattlePassSeasonModule.h"

// For the player's choice among several passes.
namespace Orvo::Seasonality {

class SeasonSwapButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SeasonSwapButton>& type);
    // None hides it.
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
    VisualPresets::VisualSwitcherBundle _visual;  // how the pass looks
    Engine::Ref<SeasonModuleID> _seasonModuleID;
};

// Lets him look at any pass, and choose the one that he sees. It begins with the one that earns points.
class MultiBattlePassComponent : public AUniqueSeasonModuleComponent<MultiBattlePassSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<MultiBattlePassComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void Display(SeasonModuleID* id);
    void SetPassActive() { Module()->SetActiveBattlePassModule(_displayedPass.Get()); }

    std::vector<Engine::Ref<ABattlePassView>> _views;
    std::vector<Engine::Ref<SeasonSwapButton>> _seasonSwapButtons;
    Engine::Ref<Engine::Button> _battlePassActivateButton;
    ToggleRef _passActiveToggle;
    Engine::Ref<SeasonModuleID> _displayedPass;
};

}  // namespace Orvo::Seasonality
