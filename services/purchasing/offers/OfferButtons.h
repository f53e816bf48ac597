#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"
#include "services/purchasing/offers/BaseOfferManager.h"

namespace Orvo::Rewards {
class ARewardInstanceDisplayController;
}

namespace Orvo::Offers {

// The player has taken one of these offers for a currency.
struct OfferConsumedEvent : Core::IEvent {
    std::string OfferID;
    Currencies::CurrencyAmount Price;
    Rewards::Reward Reward;
};

// Shows what a product gives, and sells it for real money.
class IAPOfferPurchaseButton : public Purchasing::IAPPurchaseButton {
public:
    static void Describe(Engine::TypeBuilder<IAPOfferPurchaseButton>& type);

protected:
    void Show(const Purchasing::ProductTexts& texts) override;

private:
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    std::string _shownProduct;
    int _shownSeed = 0;  // of the reward
    Currencies::CurrencyAmount _shownPayOfNight;  // which the reward may depend on
};

// Shows an offer for a currency, and sells it. What is shown is rolled once, and that is what the player gets. Who lacks some of the price is
// offered that.
class VCOfferExchangeButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VCOfferExchangeButton>& type);
    void SetOffer(const VirtualCurrencyOfferDefinition* offer);
    Engine::Signal<> OnOfferConsumed;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void UpdateOffer();
    void OnClicked() { Exchange(); }
    Engine::Task<> Exchange();

    std::string _exchangeOfferID;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Currencies::CurrencyDisplay> _priceDisplay;
    View::ToggleRef _freeToggle;
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    bool _openClaimWindow = true;  // else it flies in

    const VirtualCurrencyOfferDefinition* _offer = nullptr;  // of a sheet
    Rewards::Reward _reward;
    Currencies::CurrencyAmount _price, _payOfNight;  // when the reward was made
};

// One of the offers in the window below: what is missing, and one button or the other.
class SingleOfferCard : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferCard>& type);
    void Show(const Currencies::CurrencyAmount& missing, const AOfferDefinition& offer);
    Engine::Signal<> Sold;

protected:
    void OnCreate() override;

private:
    void OnResult(const Purchasing::StoreProduct&, bool isPurchased, Purchasing::PurchaseFailureReason) {
        if (isPurchased) Sold.Dispatch();
    }

    Engine::Ref<Currencies::CurrencyDisplay> _missing;
    Engine::Ref<VCOfferExchangeButton> _exchange;
    Engine::Ref<IAPOfferPurchaseButton> _purchase;
};

// Helps out with what the player lacks. It closes when he has it.
class SingleOfferWindowController : public View::WindowController<NeededOffers> {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const NeededOffers& needed) override;

private:
    void OnSold() { CloseWindow(); }
    void GoToShop();

    CustomUI::DynamicStageObjectList<SingleOfferCard> _cards;
    Engine::Ref<Engine::Button> _shopButton;  // where he may earn it, too
    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;
};

}  // namespace Orvo::Offers
