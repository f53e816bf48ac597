/*
 * Shows how many challenge attempts the player has and sells more of them. Both components take
 * their numbers from a ChallengeEntryCostModule and write them to the widgets in Refresh, while
 * clicks go the other way: one component passes them to the module to open the purchase window,
 * the other buys an attempt. After a successful purchase, a coroutine can close the window with a
 * short delay. Most widgets are optional, so a layout may leave them out.
 */
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/BaseWindowController.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Entities::Seasonality {

// Shows the remaining attempts, the time until new ones, and a button to buy more.
class ChallengeAttemptsDisplayComponent : public Orvo::Seasonality::ASeasonModuleComponent<ChallengeEntryCostModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengeAttemptsDisplayComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;

private:
    Orvo::View::TextRef _attemptsText;
    Engine::Ref<Engine::Button> _openPurchaseButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _nextPurchaseCostDisplay;
    Orvo::View::ToggleRef _canPurchaseMoreToggle;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timer;  // hidden if no attempt is missing, or if the season ends before the next attempts
};

// Sells one more attempt and then closes its window.
class ChallengePurchaseAttemptsComponent : public Orvo::Seasonality::ASeasonModuleComponent<ChallengeEntryCostModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengePurchaseAttemptsComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnPurchaseClicked();
    // Static, with all it needs passed as parameters, so that the coroutine doesn't touch the
    // component's members after its wait.
    static Engine::Task<> CloseAfter(float seconds, Engine::Ref<Engine::Button> button, Engine::Ref<Orvo::View::BaseWindowController> window,
                                     std::stop_token cancellation);

    Engine::Ref<Engine::Button> _purchaseButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _costDisplay;
    Orvo::View::TextRef _attemptsText;
    Orvo::View::ToggleRef _purchaseAvailableToggle;
    Orvo::View::ToggleRef _hasNextResetToggle;
    // If false, the window stays open after a purchase, and _closeDelay has no effect.
    bool _closeAfterPurchase = true;
    float _closeDelay = 0.5f;  // in seconds, so that the player sees the new attempt arrive
    bool _openCurrencyShopOnInsufficientFunds = true;
    Orvo::View::ToggleRef _isCurrencyModeToggle;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _perAttemptCostDisplay;
    // The parent for the module's offer prefab. If it is null, no offer is created.
    Engine::Ref<Engine::StageObject> _offerContainer;

    std::stop_source _closeCancellation;
    // The instance that InitializeModule creates and TerminateModule destroys; null if the
    // container or the prefab is not set.
    Engine::Ref<Engine::StageObject> _offer;
};

using Orvo::View::SetText;
using Orvo::View::SetToggle;

static std::string AttemptsOf(const ChallengeEntryCostModule& attempts) {
    if (attempts.TotalAttempts() == ChallengeEntryCostModule::Unlimited) return "∞";
    // The total is raised to the remaining attempts if these exceed it, so that the text never
    // shows more attempts than its total: 2 of 5 gives "2/5", but 7 remaining of 5 gives "7/7".
    return fmt::format("{}/{}", attempts.RemainingAttempts(), std::max(attempts.TotalAttempts(), attempts.RemainingAttempts()));
}

void ChallengeAttemptsDisplayComponent::InitializeModule() {
    // Clicks go straight to the module, so it must already be set when this runs.
    ListenToClicks(_openPurchaseButton, {Module(), &ChallengeEntryCostModule::OpenPurchaseWindow});
}

void ChallengeAttemptsDisplayComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    // Refresh can run without a module; the widgets then keep what they last showed.
    if (!Module()) return;
    SetText(_attemptsText, AttemptsOf(*Module()));
    if (_nextPurchaseCostDisplay) _nextPurchaseCostDisplay->SetAmount(Module()->NextPurchaseCost());
    SetToggle(_canPurchaseMoreToggle, Module()->CanPurchaseMoreAttempts());
    if (!_timer) return;
    // Both conditions are needed: there must be a next reset, and at least one attempt must be
    // missing. With 5 of 5 attempts left, the timer stays hidden even if a reset is coming.
    _timer->GetObject().SetActive(Module()->HasNextReset() && Module()->RemainingAttempts() < Module()->TotalAttempts());
    _timer->SetTimerID(Module()->ResetTimerID());
}

void ChallengePurchaseAttemptsComponent::InitializeModule() {
    ListenToClicks(_purchaseButton, {this, &ChallengePurchaseAttemptsComponent::OnPurchaseClicked});
    // Created once here rather than in Refresh, which only switches it on and off.
    if (_offerContainer && Module()->OfferPrefab()) _offer = &Engine::Instantiate(*Module()->OfferPrefab(), _offerContainer.Get());
}

void ChallengePurchaseAttemptsComponent::TerminateModule() {
    if (_offer) Engine::Destroy(_offer.Get());
    _closeCancellation.request_stop();
}

void ChallengePurchaseAttemptsComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    CurrencyAmount price = Module()->NextPurchaseCost();
    if (_costDisplay) _costDisplay->SetAmount(price);
    SetText(_attemptsText, AttemptsOf(*Module()));
    // An undefined price means that nothing can be bought now. OnPurchaseClicked checks the same
    // condition, so the button and the handler agree.
    if (_purchaseButton) _purchaseButton->SetInteractable(price.IsDefined());
    // The offer depends on the progress of the module, not on the price, so it can be visible
    // while the button is disabled.
    if (_offer) _offer->SetActive(Module()->IsInProgress());
    SetToggle(_purchaseAvailableToggle, price.IsDefined());
    SetToggle(_hasNextResetToggle, Module()->HasNextReset());
    SetToggle(_isCurrencyModeToggle, Module()->IsCurrencyMode());
    if (_perAttemptCostDisplay) _perAttemptCostDisplay->SetAmount(Module()->PerAttemptCurrencyCost());
}

void ChallengePurchaseAttemptsComponent::OnPurchaseClicked() {
    // Read before the purchase, because the module may quote another price afterwards. The shop
    // below needs the price that the player tried to pay.
    CurrencyAmount price = Module() ? Module()->NextPurchaseCost() : CurrencyAmount();
    if (!price.IsDefined()) return;
    // Looked up before the purchase, while the component and its button are known to exist. If the
    // button isn't inside a window, nothing is closed later.
    Engine::Ref<Orvo::View::BaseWindowController> window = _purchaseButton->GetObject().GetComponentInParent<Orvo::View::BaseWindowController>();
    // The reward's fly-in starts at the cost display, or at a default position if there is none.
    auto source = _costDisplay ? Orvo::Rewards::VisualSourcePosition(&_costDisplay->GetTransform()) : Orvo::Rewards::VisualSourcePosition();
    // The purchase may run code that destroys this component. The reference tells whether it still
    // exists, and must be checked before any member is read after the call.
    Engine::Ref<ChallengePurchaseAttemptsComponent> self(this);
    if (!Module()->TryPurchaseAttempt(std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source))) {
        // Passes the price as a list of one amount.
        if (self && _openCurrencyShopOnInsufficientFunds) Orvo::Currencies::IShopping::TryOpenShopForMissing({&price, 1});
        return;
    }
    if (!self || !_closeAfterPurchase || !window) return;
    std::exchange(_closeCancellation, {}).request_stop();
    CloseAfter(_closeDelay, _purchaseButton, window, _closeCancellation.get_token());
}

// Closes the window after the delay. Disables the button in the meantime, so that a second touch doesn't buy another attempt.
Engine::Task<> ChallengePurchaseAttemptsComponent::CloseAfter(float seconds, Engine::Ref<Engine::Button> button,
                                                              Engine::Ref<Orvo::View::BaseWindowController> window, std::stop_token) {
    // Lives in the coroutine's frame, so it covers the whole wait and ends only after the window
    // was told to close.
    Engine::SelectableSleep sleep(button.Get());
    co_await Engine::UnscaledSeconds(seconds);
    // The window may have been closed and destroyed by other means during the wait.
    if (window) window->CloseWindow();
}

void ChallengeAttemptsDisplayComponent::Describe(Engine::TypeBuilder<ChallengeAttemptsDisplayComponent>& type) {
    using Self = ChallengeAttemptsDisplayComponent;
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&Self::_attemptsText, &Self::_openPurchaseButton, &Self::_nextPurchaseCostDisplay, &Self::_canPurchaseMoreToggle, &Self::_timer>();
}
void ChallengePurchaseAttemptsComponent::Describe(Engine::TypeBuilder<ChallengePurchaseAttemptsComponent>& type) {
    using Self = ChallengePurchaseAttemptsComponent;
    type.Base<ABaseSeasonModuleComponent>();
    // Lists only the fields that are set up from outside. The offer instance and the stop source
    // are runtime state and stay out.
    type.Fields<&Self::_purchaseButton, &Self::_costDisplay, &Self::_attemptsText, &Self::_purchaseAvailableToggle, &Self::_hasNextResetToggle,
                &Self::_closeAfterPurchase>();
    // Listed on its own because it has a lower limit: a delay can't be negative, but 0 is allowed.
    type.Field<&Self::_closeDelay>().AtLeast(0);
    type.Fields<&Self::_openCurrencyShopOnInsufficientFunds, &Self::_isCurrencyModeToggle, &Self::_perAttemptCostDisplay, &Self::_offerContainer>();
}

}  // namespace Entities::Seasonality
