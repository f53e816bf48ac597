#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"
#include "services/purchasing/offers/BaseOfferManager.h"

namespace Orvo::Offers {

// Dispatched when the player has bought an offer for virtual currency.
struct OfferConsumedEvent : Core::IEvent {
    std::string OfferID;
    Currencies::CurrencyAmount Price;
    Rewards::Reward Reward;
};

// Shows an offer for virtual currency, and sells it. While the player can pay for the larger offer, sells that one instead. The reward is generated
// once, so that the player gets exactly what is shown. If the player can't pay, opens offers for the missing amount.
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
    const VirtualCurrencyOfferDefinition* ChooseOffer() const;
    void UpdateOffer();
    void OnClicked() { BuyOffer(); }
    Engine::Task<> BuyOffer();

    std::string _exchangeOfferID;
    std::string _largerOfferID;  // empty if there is only one offer
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Currencies::CurrencyDisplay> _priceDisplay;
    View::ToggleRef _freeToggle;
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardGeneratorDisplayController> _rewardDefinitionDisplay;  // shows all possible results if the reward is random
    Engine::Ref<View::WindowDefinition> _claimWindowDefinition;                       // replaces the usual window for rewards
    bool _openClaimWindow = true;                                                     // if false, the reward is shown by an animation

    const VirtualCurrencyOfferDefinition* _offer = nullptr;  // belongs to a data sheet, so the pointer stays valid
    Rewards::Reward _reward;
    Currencies::CurrencyAmount _price, _payOfNight;  // the price and the player's earnings per night when the reward was generated
};

}  // namespace Orvo::Offers
