#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::CustomUI {
class AProgressController;
}
namespace Orvo::Rewards {
class RewardsInfoBubbleButton;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

// The parts of an OfferDisplay. Designers leave out what there is no room for.
namespace Orvo::UniversalOffers {

class OfferDisplay;
class ProductPriceDisplay;

// What an offer costs, and what it costs otherwise.
class OfferPriceWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    void ShowPrice(const IBaseOffer* offer) const;
    // In percent, of the first of several prices or of what the store takes; 0 when it costs as much as ever, or something else.
    static int Discount(const PricingData& pricing, const PricingData& fullPricing);

private:
    void ShowSale(const PricingData& pricing, const PricingData* fullPricing) const;
    void ShowVideos(const IBaseOffer* offer, const PricingData& pricing) const;

    Engine::Ref<StateControls::AMultiStateBehaviour> _priceTypeState;  // named after the types
    std::vector<Engine::Ref<Currencies::CurrencyDisplay>> _currencyPriceDisplays;
    Engine::Ref<ProductPriceDisplay> _productPriceDisplay;
    View::ToggleRef _saleToggle;
    Engine::Ref<Currencies::CurrencyDisplay> _fullPriceDisplay;
    Engine::Ref<ProductPriceDisplay> _fullProductPriceDisplay;
    View::TextRef _discountText;
    Localization::EngineLocalizedString _discount;  // how the language writes it, with {0} for the number
    View::ToggleRef _multiAdToggle;                 // for what takes several videos
    View::TextRef _adCountText;                     // those watched of them
    Engine::Ref<CustomUI::AProgressController> _adProgressSlider;  // the same as a bar
    View::ToggleRef _adSkipToggle;                  // where a token may spare them
    View::TextRef _variablePriceText;               // what there is of it, of how much it takes
};

// What it gives.
class OfferRewardWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    void ShowReward(const IBaseOffer* offer) const;

private:
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardsInfoBubbleButton> _chestInfoButton;  // tells what may be in a chest
    View::ToggleRef _doubledToggle;
    View::TextRef _unitsText;  // of what is sold several at once
};

// How long it is there, or when it comes again, and how often it can be bought.
class OfferTimeWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    void ShowTimeAndUses(const IBaseOffer& offer) const;

private:
    View::ToggleRef _timerToggle;  // while it can't be bought before the time is up
    Engine::Ref<Timer::SimpleTimerView> _timerDisplay;
    View::TextRef _usesText;
};

}  // namespace Orvo::UniversalOffers
