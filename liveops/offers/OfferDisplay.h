#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/OfferPurchase.h"

namespace Orvo::Rewards {
class RewardsInfoBubbleButton;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}
namespace Orvo::VisualPresets {
class VisualPresetDisplay;
}

namespace Orvo::UniversalOffers {

class ProductPriceDisplay;

// How a display shows a decorator.
struct OfferDecoratorPreset {
    static void Describe(Engine::TypeBuilder<OfferDecoratorPreset>& type);
    void Apply(const std::vector<OfferDecoratorConfig>& decorators) const;

    Engine::Ref<OfferDecoratorDefinition> Decorator;
    View::ToggleRef Toggle;
    View::TextRef Text;
    Engine::Ref<VisualPresets::VisualPresetDisplay> Look;
};

// An offer: what it gives, what it costs, and the button that buys it. Designers leave out what there is no room for.
class OfferDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    IBaseOffer* Offer() const { return _offer.Get(); }
    // It may be none.
    void SetInstance(IBaseOffer* offer);
    // Where its purchases take place, for analytics.
    const std::string& LocationID() const { return _locationID; }
    void SetLocationID(std::string id) { _locationID = std::move(id); }
    Engine::Signal<IBaseOffer&> PurchasedSignal;
    // In percent, of the first of several prices or of what the store takes; 0 when it costs as much as ever, or something else.
    static int Discount(const PricingData& pricing, const PricingData& fullPricing);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    // Later in the frame, and once for all that has happened in it: what shows a reward can't come up while its window
    // does.
    Engine::Task<> RefreshVisual();
    void Show();
    void ShowPrice();
    void ShowReward();
    void ShowTimeAndUses();
    void OnOfferPurchased(const PurchaseContext&) { RefreshVisual(); }
    void OnStoreChanged() { RefreshVisual(); }
    void OnClicked() { Buy(); }
    Engine::Task<> Buy();

    std::string _locationID = "Undefined";
    bool _requirePurchaseConfirm = true;
    Engine::Ref<Engine::Button> _purchaseButton;
    View::ToggleRef _availableToggle;

    Engine::Ref<StateControls::AMultiStateBehaviour> _priceTypeState;  // named after the types
    std::vector<Engine::Ref<Currencies::CurrencyDisplay>> _currencyPriceDisplays;
    Engine::Ref<ProductPriceDisplay> _productPriceDisplay;
    View::ToggleRef _saleToggle;
    Engine::Ref<Currencies::CurrencyDisplay> _fullPriceDisplay;
    Engine::Ref<ProductPriceDisplay> _fullProductPriceDisplay;
    View::TextRef _discountText;
    Localization::EngineLocalizedString _discount;  // how the language writes it, with {0} for the number
    View::ToggleRef _multiAdToggle;  // for what takes several videos
    View::TextRef _adCountText;      // those watched of them
    View::ToggleRef _adSkipToggle;   // where a token may spare them
    View::TextRef _variablePriceText;  // what there is of it, of how much it takes
    View::TextRef _unitsText;  // of what is sold several at once

    View::TextRef _nameText;
    View::TextRef _descriptionText;
    Engine::Ref<Engine::Image> _iconImage;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardsInfoBubbleButton> _chestInfoButton;  // tells what may be in a chest
    View::ToggleRef _doubledToggle;
    std::vector<OfferDecoratorPreset> _decoratorPresets;
    View::ToggleRef _timerToggle;  // while it can't be bought before the time is up
    Engine::Ref<Timer::SimpleTimerView> _timerDisplay;
    View::TextRef _usesText;

    Engine::Ref<IBaseOffer> _offer;
    bool _willRefresh = false;
};

// Has a display, mostly the one beside it, show what a provider sells at the moment. When that can't be bought, or the player hasn't got enough, the first of
// the alternatives that can be bought takes its place.
class OfferController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OfferController>& type);
    ABaseOfferDefinitionProvider* OfferDefinition() const { return _offerDefinition.Get(); }
    void SetDefinition(ABaseOfferDefinitionProvider* provider);

protected:
    void OnShow() override;
    void OnHide() override;

    virtual void RefreshOffer();

private:
    void Follow(bool follow);
    IBaseOffer* Choose() const;
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { RefreshOffer(); }

    Engine::Ref<ABaseOfferDefinitionProvider> _offerDefinition;
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _altOffers;
    Engine::Ref<OfferDisplay> _display;
    View::ToggleRef _offerAvailableToggle;
    std::vector<Engine::Ref<Currencies::CurrencyPocket>> _pockets;  // on which its choice depends
};

}  // namespace Orvo::UniversalOffers
