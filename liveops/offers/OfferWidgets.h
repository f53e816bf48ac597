#pragma once

#include "framework/economy/Fwd.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/IBaseOffer.h"

// The parts of an OfferDisplay. All fields are optional.
namespace Orvo::UniversalOffers {

class OfferDisplay;
class ProductPriceDisplay;

// Shows the price of an offer, and its usual price during a sale.
class OfferPriceWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    void ShowPrice(const IBaseOffer* offer) const;
    // Returns the discount in percent, for the first price or the store's price. Negative if the price is higher; 0 if the two prices are of
    // different kinds.
    static int Discount(const PricingData& pricing, const PricingData& fullPricing);

private:
    void ShowSale(const PricingData& pricing, const PricingData* fullPricing) const;
    void ShowVideos(const IBaseOffer* offer, const PricingData& pricing) const;

    Engine::Ref<StateControls::AMultiStateBehaviour> _priceTypeState;  // the states have the names of PricingType
    std::vector<Engine::Ref<Currencies::CurrencyDisplay>> _currencyPriceDisplays;
    Engine::Ref<ProductPriceDisplay> _productPriceDisplay;
    View::ToggleRef _saleToggle;
    Engine::Ref<Currencies::CurrencyDisplay> _fullPriceDisplay;
    Engine::Ref<ProductPriceDisplay> _fullProductPriceDisplay;
    View::TextRef _discountText;
    Localization::EngineLocalizedString _discount;                 // the text with {0} for the percentage
    View::ToggleRef _multiAdToggle;                                // on if the offer needs several ads
    View::TextRef _adCountText;                                    // the numbers of watched and required ads
    Engine::Ref<CustomUI::AProgressController> _adProgressSlider;  // the part of the required ads that was watched
    View::ToggleRef _adSkipToggle;                                 // on if a token can replace the ads
    View::TextRef _variablePriceText;                              // shows the available amount and the price if the price is taken from a variable
};

// Shows the reward of an offer.
class OfferRewardWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    void ShowReward(const IBaseOffer* offer) const;
    // Replaces the image of a currency, so that a casket of coins doesn't look like a handful.
    void ShowRewardAs(Engine::Sprite& icon) const;

private:
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardsInfoBubbleButton> _chestInfoButton;  // shows the possible contents of a chest
    View::ToggleRef _doubledToggle;
    View::TextRef _unitsText;  // the number of units if there are several
};

// Shows how long an offer is available or when it returns, and how often it can be bought.
class OfferTimeWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    void ShowTimeAndUses(const IBaseOffer& offer) const;

private:
    View::ToggleRef _timerToggle;  // on during a sale, and while the offer is sold out
    Engine::Ref<Timer::SimpleTimerView> _timerDisplay;
    View::TextRef _usesText;
};

}  // namespace Orvo::UniversalOffers
