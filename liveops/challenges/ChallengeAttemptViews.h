/*
 * Declares the two components through which a player sees and buys challenge attempts. Each is
 * tied to a ChallengeEntryCostModule, which holds the counts and prices, so the components keep
 * only widget references, settings and the state of a purchase window.
 */
#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Engine {
// Declared only by name, since the classes below hold these types just through Engine::Ref. This
// spares files that include this header the full widget headers.
class Button;
}
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::Timer {
class SimpleTimerView;
}
namespace Orvo::View {
class BaseWindowController;
}

namespace Entities::Seasonality {

// Shows the remaining attempts, the time until new ones, and a button to buy more.
class ChallengeAttemptsDisplayComponent : public Orvo::Seasonality::ASeasonModuleComponent<ChallengeEntryCostModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengeAttemptsDisplayComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnOpenPurchaseClicked();

    Orvo::View::TextRef _attemptsText;
    Engine::Ref<Engine::Button> _openPurchaseButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _nextPurchaseCostDisplay;
    Orvo::View::ToggleRef _canPurchaseMoreToggle;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timer;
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
    // Takes the window by reference handle and is static, so that it doesn't rely on the component
    // during the wait.
    static Engine::Task<> CloseAfter(float seconds, Engine::Ref<Orvo::View::BaseWindowController> window, std::stop_token cancellation);

    Engine::Ref<Engine::Button> _purchaseButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _costDisplay;
    Orvo::View::TextRef _attemptsText;
    Orvo::View::ToggleRef _purchaseAvailableToggle;
    // Turns the delayed closing on; _closeDelay matters only if this is true.
    bool _closeAfterPurchase = true;
    float _closeDelay = 0.5f;  // in seconds, so that the player sees the new attempt arrive
    bool _openCurrencyShopOnInsufficientFunds = true;
    Orvo::View::ToggleRef _isCurrencyModeToggle;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _perAttemptCostDisplay;
    // The place where the offer is put, while _offer is the created object itself.
    Engine::Ref<Engine::StageObject> _offerContainer;

    std::stop_source _close;
    Engine::Ref<Engine::StageObject> _offer;
};

}  // namespace Entities::Seasonality
