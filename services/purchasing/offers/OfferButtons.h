#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"
#include "services/purchasing/offers/BaseOfferManager.h"

namespace Orvo::Offers {

// Dispatched when the player has bought an offer for virtual currency.
struct OfferConsumedEvent : Core::IEvent {
    std::string OfferID;
    Currencies::CurrencyAmount Price;
    Rewards::Reward Reward;
};

// Shows the reward of a product, and sells it for real money.
class IAPOfferPurchaseButton : public Purchasing::IAPPurchaseButton {
public:
    static void Describe(Engine::TypeBuilder<IAPOfferPurchaseButton>& type);

protected:
    void Show(const Purchasing::ProductTexts& texts) override;

private:
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardGeneratorDisplayController> _rewardDefinitionDisplay;  // shows all possible results if the reward is random
    std::string _shownProduct;
    int _shownSeed = 0;                           // seed of the shown reward
    Currencies::CurrencyAmount _shownPayOfNight;  // the player's earnings per night when the reward was shown; the reward may depend on them
};

// Shows an offer for virtual currency, and sells it. The reward is generated once, so that the player gets exactly what is shown. If the
// player can't pay, opens offers for the missing amount.
class VCOfferExchangeButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VCOfferExchangeButton>& type);
    void SetOffer(const VirtualCurrencyOfferDefinition* offer);
    // Returns the button that was set, or else the one on the same object.
    Engine::Button* GetButton() const { return _button ? _button.Get() : GetComponent<Engine::Button>(); }
    Engine::Signal<> OnOfferConsumed;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void UpdateOffer();
    void OnClicked() { Synchronize(); }
    Engine::Task<> Synchronize();

    std::string _exchangeOfferID;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Currencies::CurrencyDisplay> _priceDisplay;
    View::ToggleRef _freeToggle;
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardGeneratorDisplayController> _rewardDefinitionDisplay;  // shows all possible results if the reward is random
    bool _openClaimWindow = true;                                                     // if false, the reward is shown by an animation

    const VirtualCurrencyOfferDefinition* _offer = nullptr;  // belongs to a data sheet, so the pointer stays valid
    Rewards::Reward _reward;
    Currencies::CurrencyAmount _price, _payOfNight;  // the price and the player's earnings per night when the reward was generated
};

// Shows one offer in a SingleOfferWindowController, with a button that sells it for real money or virtual currency.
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
    Engine::Ref<Engine::StageObject> _tooLittle;  // visible if the offer contains less than the missing amount
};

// Shows offers for missing currencies. Closes after a purchase.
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
    Engine::Ref<Engine::Button> _shopButton;  // opens the shop, where the currency may also be earned
    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;
};

}  // namespace Orvo::Offers
