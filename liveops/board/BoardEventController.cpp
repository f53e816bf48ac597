/*
 * Runs the screen of the dice board, from the click on the roll button to the display of the
 * reward. OnRollClicked checks the price and lets the module roll, then Play runs the dice, the
 * token and the celebration as a coroutine that races against _skip. The module's state is already
 * final when the animation starts, so _isRolling keeps Refresh from moving the token too early.
 * RollInProgress holds this lock during the animation, and shows the reward when it is destroyed.
 * BoardEventModuleComponent connects the view to the module and disconnects it again.
 */
#include "engine/Log.h"
#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tasks/Task.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/board/BoardEffects.h"
#include "liveops/board/BoardRoute.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Entities::Seasonality {

// The view in which the player rolls the dice. The module grants the reward of a roll at once. This view plays the roll, and shows the reward when
// the token has landed or when the player skips the animation.
class BoardEventController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BoardEventController>& type);

    void SetModule(BoardEventModule* module);
    void Refresh();

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    // Keeps the view locked for as long as it exists; lives in the coroutine of Play.
    struct RollInProgress;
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
    // The buttons for the number of steps, from 1 on; toggles on the buttons mark the chosen number.
    std::vector<Engine::Ref<Engine::Button>> _numberButtons;
    // Set when the player has thrown a golden die for the first time, so that the explanations aren't shown in later events. Without a flag, each
    // event shows them again.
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

    // Null before SetModule and after the module has ended, so the handlers check it directly or
    // through Multiplier().
    Engine::Ref<BoardEventModule> _module;
    Orvo::Core::Subscriptions _subscriptions;  // listeners to _module
    // Kept when the module changes, so it can be too high for the new board. Multiplier() limits
    // it.
    int _multiplierIndex = 0;
    // 0 means that no number is chosen. Outside the premium mode, RefreshControls resets it to 0.
    int _chosenSteps = 0;
    bool _isPremiumMode = false;
    // True while the module computes a roll and while the animation plays. Blocks new rolls,
    // changes of the dice mode and moves of the token by Refresh.
    bool _isRolling = false;
    // Ends the animation early. Play replaces it for each roll, since it stays set once it was
    // set.
    Engine::Completion<> _skip;
};

class BoardEventModuleComponent : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<BoardEventModuleComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>().Field("view", &BoardEventModuleComponent::_view).Needed();
    }

protected:
    void InitializeModule() override {
        if (_view) _view->SetModule(Module());
    }
    // Takes the module away from the view, which also ends the view's listener to StateChanged.
    void TerminateModule() override {
        if (_view) _view->SetModule(nullptr);
    }

private:
    Engine::Ref<BoardEventController> _view;
};

void BoardEventController::SetModule(BoardEventModule* module) {
    if (_module == module) return;
    // The listeners belong to the old module, so they must end before _module changes, even if the
    // new module is null.
    _subscriptions.End();
    _module = module;
    if (!_module) return;
    _subscriptions.Listen(_module->StateChanged, {this, &BoardEventController::OnModuleStateChanged});
    // The route must be built before Refresh places the token on it.
    if (_routeController) _routeController->Build(*_module);
    Refresh();
}

void BoardEventController::OnCreate() {
    AViewBehaviour::OnCreate();
    auto click = [&](const Engine::Ref<Engine::Button>& button, auto method) {
        if (button) button->Clicked.AddListener({this, method});
    };
    click(_rollButton, &BoardEventController::OnRollClicked);
    click(_multiplierButton, &BoardEventController::OnMultiplierClicked);
    click(_premiumModeButton, &BoardEventController::OnPremiumModeClicked);
    click(_skipButton, &BoardEventController::OnSkipClicked);
    for (int i = 0; i < std::ssize(_numberButtons); ++i) {
        // Captures i by value, because the loop variable is gone when the click comes. The button
        // at index 0 stands for 1 step.
        if (_numberButtons[i]) _numberButtons[i]->Clicked.AddListener([this, i] { OnStepsChosen(i + 1); });
    }
}

void BoardEventController::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* currencies = Orvo::Core::AGame::Service<Orvo::Currencies::ICurrencyManager>())
        ListenWhileShown(currencies->SignalOnCurrencyChange(), {this, &BoardEventController::OnCurrencyChanged});
    // Refresh does nothing while the view is hidden, so changes from that time are caught up here.
    Refresh();
}

// Skips the rest of the animation if the player leaves during a roll.
void BoardEventController::OnHide() {
    _skip.Set();
    AViewBehaviour::OnHide();
}

// Returns null if there is no module, no board or no multiplier. A result that isn't null
// therefore also proves that _module and its board exist, which the click handlers rely on. The
// pointer leads into the list of the board and isn't a copy.
const BoardRollMultiplier* BoardEventController::Multiplier() const {
    if (!_module || !_module->Board() || _module->Board()->Multipliers().empty()) return nullptr;
    const auto& multipliers = _module->Board()->Multipliers();
    return &multipliers[std::clamp(_multiplierIndex, 0, static_cast<int>(multipliers.size()) - 1)];
}

void BoardEventController::Refresh() {
    if (!_module || !IsVisible()) return;
    // During a roll, the module already has the final position. Setting the token now would give
    // the result away and disturb its move.
    if (_routeController && !_isRolling) _routeController->SetTokenAtIndex(_module->CurrentBoardPosition());
    Orvo::View::SetNumber(_lapsLabel, _module->CompletedLaps());
    const BoardLapRewardTier* nextTier = _module->Board() ? _module->Board()->NextLapRewardTier(_module->CompletedLaps()) : nullptr;
    // Without a next tier, no lap changes the rewards, so the hint is hidden.
    if (_lapsPay) _lapsPay->GetObject().SetActive(nextTier);
    if (_lapsPay && nextTier) {
        _lapsPay->SetParameterValue("LAPS", nextTier->MinLaps);
        _lapsPay->SetParameterValue("FACTOR", nextTier->Multiplier);
    }
    Orvo::View::SetToggle(_eventOverToggle, !_module->IsInProgress());
    RefreshControls();
}

// Brings the mode, the chosen number and the buttons into line with the module. The handlers only
// change their field and then call this, so the rules for valid combinations stay in one place.
void BoardEventController::RefreshControls() {
    if (!_module) return;
    // Leaves the premium mode when the last premium die is spent. The chosen number must be
    // cleared after this, because it depends on the mode.
    _isPremiumMode = _isPremiumMode && _module->HasPremiumDice();
    if (!_isPremiumMode) _chosenSteps = 0;
    const BoardRollMultiplier* multiplier = Multiplier();
    if (multiplier) {
        const auto& currency = _isPremiumMode ? _module->PremiumRollCurrency() : _module->RollCurrency();
        // A premium roll costs as many dice as its reward factor, not RollCost. With Multiplier 3
        // and RollCost 5, a normal roll costs 5 and a premium roll 3. OnRollClicked must use the
        // same rule, or the shown price would be wrong.
        int cost = _isPremiumMode ? multiplier->Multiplier : multiplier->RollCost;
        if (_rollCostDisplay && currency.IsValid()) _rollCostDisplay->SetAmount({currency.Currency.Get(), static_cast<double>(cost)});
        Orvo::View::SetText(_multiplierLabel, fmt::format("×{}", multiplier->Multiplier));
    }
    if (_multiplierButton) _multiplierButton->GetObject().SetActive(_module->Board() && _module->Board()->Multipliers().size() > 1);
    if (_premiumModeButton) _premiumModeButton->GetObject().SetActive(_module->HasPremiumDice());
    // Doesn't look at the balance: with too few dice, the click must still arrive so that
    // OnRollClicked can open the shop.
    if (_rollButton) _rollButton->SetInteractable(!_isRolling && (!_isPremiumMode || _chosenSteps > 0));
    Orvo::View::SetToggle(_isPremiumToggle, _isPremiumMode);
    for (int i = 0; i < std::ssize(_numberButtons); ++i) {
        if (!_numberButtons[i]) continue;
        for (auto* toggle : _numberButtons[i]->GetObject().GetComponents<Orvo::StateControls::AToggleableBehaviour>())
            toggle->SetState(_chosenSteps == i + 1);
    }
    RefreshHints();
    // Passes 0 during a roll, just as when no number is chosen.
    if (_routeController) _routeController->HighlightDestination(*_module, _isRolling ? 0 : _chosenSteps);
}

// Prefers the flag to the save data of the event. Without both, the explanations count as shown,
// because it couldn't be stored that the player has seen them. Needs a module if there is no flag.
bool BoardEventController::IsPremiumTutorialShown() const {
    if (_premiumTutorialFlag) return _premiumTutorialFlag->IsCompleted();
    auto* data = _module->SaveData();
    return !data || data->PremiumDiceTutorialShown();
}

void BoardEventController::SetPremiumTutorialShown() {
    if (_premiumTutorialFlag) return _premiumTutorialFlag->SetIsCompleted(true);
    if (auto* data = _module ? _module->SaveData() : nullptr) data->SetPremiumDiceTutorialShown();
}

// Shows at most one hint: first the one for the switch to premium dice, then, in premium mode, the
// one for the number until a number is chosen. Needs a module, which RefreshControls has checked.
void BoardEventController::RefreshHints() {
    bool isNew = _module->HasPremiumDice() && !IsPremiumTutorialShown();
    if (_switchDiceTutorial) _switchDiceTutorial->SetActive(isNew && !_isPremiumMode);
    if (_chooseNumberTutorial) _chooseNumberTutorial->SetActive(isNew && _isPremiumMode && _chosenSteps == 0);
}

void BoardEventController::OnMultiplierClicked() {
    if (!Multiplier()) return;
    // Goes back to the first multiplier after the last one: with 3 multipliers, index 2 is
    // followed by (2 + 1) % 3 = 0.
    _multiplierIndex = (_multiplierIndex + 1) % static_cast<int>(_module->Board()->Multipliers().size());
    RefreshControls();
    if (!_message) return;
    _message->SetValue(fmt::format("×{}", Multiplier()->Multiplier));
    _message->ShowTimed(_multiplierMessageHold);
}

void BoardEventController::OnPremiumModeClicked() {
    if (_isRolling || !_module) return;
    // RefreshControls turns the mode off again if there are no premium dice, and clears the chosen
    // number when the mode ends.
    _isPremiumMode = !_isPremiumMode;
    RefreshControls();
}

void BoardEventController::OnStepsChosen(int steps) {
    if (!_isPremiumMode || _isRolling) return;
    _chosenSteps = steps;
    RefreshControls();
}

// Locks the controls of the view during a roll. The destructor shows the reward and unlocks the controls, so that this also happens after an error.
struct BoardEventController::RollInProgress {
    // Set(true) calls Refresh only after _isRolling is set, so the token stays where it is.
    explicit RollInProgress(BoardEventController& owner) : view(&owner) { Set(true); }
    ~RollInProgress() {
        // The order matters: first the animations are told to stop, then the reward appears, and
        // last the controls are unlocked. Both later steps are guarded separately, because an
        // exception that leaves a destructor ends the program.
        cancellation.request_stop();
        if (result) Engine::Guarded("Showing the reward of a roll", [&] { result->Show(); });
        // The view can be gone by now; the reward is shown even then. Set(false) also refreshes
        // the view, which puts the token on the module's position.
        if (view) Engine::Guarded("Unlocking the controls after a roll", [&] { Set(false); });
    }
    void Set(bool isRolling) {
        view->_isRolling = isRolling;
        Orvo::View::SetToggle(view->_isRollInProgressToggle, isRolling);
        view->Refresh();
    }
    Engine::Ref<BoardEventController> view;
    std::optional<BoardRollResult> result;
    std::stop_source cancellation;
};

void BoardEventController::OnRollClicked() {
    const BoardRollMultiplier* multiplier = Multiplier();
    if (_isRolling || !multiplier || (_isPremiumMode && _chosenSteps < 1)) return;
    const auto& currency = _isPremiumMode ? _module->PremiumRollCurrency() : _module->RollCurrency();
    int cost = _isPremiumMode ? multiplier->Multiplier : multiplier->RollCost;
    // Checked before the module is asked, so that a lack of dice leads to a shop: the window of
    // the event if one is set, otherwise the shop for this currency.
    if (currency.Balance() < cost) {
        if (_diceShopWindow) _diceShopWindow->OpenWindow();
        else Orvo::Currencies::IShopping::TryOpenShop(currency.Currency.Get());
        return;
    }
    // Remembered before the roll, because paying the last premium die can trigger a refresh that
    // turns _isPremiumMode off.
    bool isPremium = _isPremiumMode;
    std::optional<BoardRollResult> result;
    if (Engine::Busy rolling(_isRolling); true) {  // a refresh during the roll would move the token before the animation
        result = isPremium ? _module->TryRollCustom(_chosenSteps, *multiplier) : _module->TryRoll(*multiplier);
    }
    // Each premium roll needs a new choice. After a failed roll, the number stays chosen.
    if (result) _chosenSteps = 0;
    if (isPremium && result) SetPremiumTutorialShown();
    if (result) Play(std::move(*result));
    else Refresh();
}

Engine::Task<> BoardEventController::Play(BoardRollResult result) {
    // Must be the first local object, so that every way out of the coroutine shows the reward and
    // unlocks the view.
    RollInProgress roll(*this);
    roll.result = std::move(result);
    // A click on the skip button or OnHide may have set the old completion while no roll was
    // running. That would skip this roll at once.
    _skip = {};
    // WhenAny gives the index of the task that ended first: 0 for the animation, 1 for the skip.
    // PlayMove gets a copy of the result, because the original is still needed to show the reward.
    bool isSkipped = co_await Engine::WhenAny({PlayMove(*roll.result, roll.cancellation.get_token()), _skip.GetTask()}) == 1;
    if (!isSkipped) co_return;
    // Stops the move before the dice and the token jump to their final state, so that it doesn't
    // move them away again.
    roll.cancellation.request_stop();
    if (_diceDisplay) _diceDisplay->SetValuesImmediate(roll.result->DiceValues);
    if (_routeController) _routeController->SetTokenAtIndex(roll.result->FinalIndex);
}

// Plays the steps one after the other. A missing dice display or route is passed over, but the
// pauses remain: 0.8 + 0.4 = 1.2 seconds by default. The reward appears only after Celebrate has
// ended.
Engine::Task<> BoardEventController::PlayMove(BoardRollResult result, std::stop_token cancellation) {
    if (_diceDisplay) co_await _diceDisplay->Roll(result.DiceValues, cancellation);
    co_await Engine::Seconds(_moveStartDelay);
    if (_routeController) co_await _routeController->PlayMove(result, cancellation);
    co_await Engine::Seconds(_claimDelayAfterAnimation);
    co_await Celebrate(std::move(result), cancellation);
}

Engine::Task<> BoardEventController::Celebrate(BoardRollResult result, std::stop_token) {
    auto* tile = _routeController ? _routeController->GetMainTile(result.FinalIndex) : nullptr;
    if (!tile || !_module) co_return;
    namespace Rewards = Orvo::Rewards::CurrencyRewardsExtensionMethods;
    int value = 0;
    // Adds up the amounts of all currencies in the reward, whatever they are: 100 of one and 5 of
    // another give 105. Only the jackpot effect uses this number.
    for (const auto& amount : Rewards::CollectCurrencyRewards(result.CombinedReward)) value += amount.Value();
    bool paysProgress = Rewards::ContainsCurrency(result.CombinedReward, _module->ProgressCurrency().Currency.Get());
    if (paysProgress && _progressFx) _progressFx->Play(tile->GetTransform(), 0);
    // The last paid slot decides whether this is a jackpot, so there must be at least one slot. A
    // jackpot waits only for its own duration below, even if the progress effect plays too.
    if (result.PaidSlots.back().Variant != BoardTileVariant::Jackpot) {
        if (paysProgress) co_await Engine::Seconds(_progressFxDuration);
        co_return;
    }
    if (_jackpotFx) _jackpotFx->Play(tile->GetTransform(), value);
    if (_jackpotMessage) _jackpotMessage->Show();
    // With the default values, the message begins to fade 2 + 1.5 = 3.5 seconds after it was
    // shown. After a skip, the delay counts from the moment when this coroutine is destroyed.
    struct HidesMessage {  // also if the player skips the animation
        ~HidesMessage() {
            if (message) message->Hide(delay);
        }
        Engine::Ref<BoardEventMessage> message;
        float delay;
    } hidesMessage{_jackpotMessage, _jackpotMessageHideDelay};
    co_await Engine::Seconds(_jackpotFxDuration);
}

void BoardEventController::Describe(Engine::TypeBuilder<BoardEventController>& type) {
    using Self = BoardEventController;
    type.Base<AViewBehaviour>();
    type.Field("route", &Self::_routeController).Needed();
    type.Field("dice", &Self::_diceDisplay);
    type.Fields<&Self::_rollButton, &Self::_multiplierButton, &Self::_premiumModeButton, &Self::_skipButton>();
    type.Field("rollCost", &Self::_rollCostDisplay);
    type.Fields<&Self::_multiplierLabel, &Self::_lapsLabel, &Self::_message, &Self::_isRollInProgressToggle, &Self::_isPremiumToggle,
                &Self::_eventOverToggle, &Self::_numberButtons, &Self::_premiumTutorialFlag, &Self::_switchDiceTutorial, &Self::_chooseNumberTutorial,
                &Self::_jackpotFx, &Self::_progressFx, &Self::_diceShopWindow>();
    // These names must match those that Refresh passes to SetParameterValue.
    type.Field<&Self::_lapsPay>().Placeholders({"LAPS", "FACTOR"});
    type.Field<&Self::_moveStartDelay>().Between(0, 10);
    type.Field<&Self::_claimDelayAfterAnimation>().Between(0, 10);
    type.Field<&Self::_multiplierMessageHold>().Between(0, 10);
    type.Field<&Self::_jackpotMessage>();
    type.Field<&Self::_jackpotMessageHideDelay>().Between(0, 10);
    type.Field<&Self::_jackpotFxDuration>().Between(0, 10);
    type.Field<&Self::_progressFxDuration>().Between(0, 10);
}

}  // namespace Entities::Seasonality
