#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "liveops/board/BoardEffects.h"
#include "liveops/board/BoardRoute.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Orvo::Currencies {
class CurrencyDisplay;
}

namespace Orvo::Localization {
class LocalizeStringEvent;
}

namespace Orvo::Tutorials {
class TutorialFlag;
}

namespace Entities::Seasonality {

// The view in which the player rolls the dice. The module grants the reward of a roll at once. This view plays the roll, and shows the reward when
// the token has landed or when the player skips the animation.
class BoardEventController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BoardEventController>& type);

    void SetModule(BoardEventModule* module);
    void Refresh();
    bool IsRolling() const { return _isRolling; }

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    struct Turn;
    const BoardRollMultiplier* Multiplier() const;
    void OnRollClicked();
    void OnMultiplierClicked();
    void OnPremiumModeClicked();
    void OnStepsChosen(int steps);
    void OnSkipClicked() { _skip.Set(); }
    void OnModuleStateChanged(SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { Refresh(); }
    void RefreshControls();
    void RefreshHints();
    bool IsPremiumTutorialShown() const;
    void SetPremiumTutorialShown();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { RefreshControls(); }

    Engine::Task<> Play(BoardRollResult result);
    Engine::Task<> PlayMove(BoardRollResult result, std::stop_token cancellation);
    Engine::Task<> Celebrate(BoardRollResult result, std::stop_token cancellation);

    Engine::Ref<BoardRouteController> _routeController;
    Engine::Ref<BoardDiceDisplay> _diceDisplay;
    Engine::Ref<Engine::Button> _rollButton, _multiplierButton, _premiumModeButton, _skipButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _rollCostDisplay;
    Orvo::View::TextRef _multiplierLabel, _lapsLabel;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _lapsPay;  // shows from which lap on all tiles pay more
    Engine::Ref<BoardEventMessage> _message, _jackpotMessage;
    Orvo::View::ToggleRef _isRollInProgressToggle, _isPremiumToggle, _eventOverToggle;
    std::vector<Engine::Ref<Engine::Button>> _numberButtons;  // the first button is for one step; their toggles mark the chosen one
    // Shown to players who have golden dice and never threw one. The flag remembers that for all rounds. Without a flag, each round shows them again.
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _premiumTutorialFlag;
    Engine::Ref<Engine::StageObject> _switchDiceTutorial, _chooseNumberTutorial;
    Engine::Ref<BoardJackpotFx> _jackpotFx, _progressFx;
    Engine::Ref<Orvo::View::WindowDefinition> _diceShopWindow;
    float _moveStartDelay = 0.8f;
    float _claimDelayAfterAnimation = 0.4f;
    float _multiplierMessageHold = 1.5f;
    float _jackpotMessageHideDelay = 1.5f;
    float _jackpotFxDuration = 2;
    float _progressFxDuration = 1.2f;

    Engine::Ref<BoardEventModule> _module;
    int _multiplierIndex = 0;
    int _chosenSteps = 0;
    bool _isPremiumMode = false;
    bool _isRolling = false;
    Engine::Completion<> _skip;
};

class BoardEventModuleComponent : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<BoardEventModuleComponent>& type);

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    Engine::Ref<BoardEventController> _view;
};

}  // namespace Entities::Seasonality
