#pragma once

#include "engine/types/EngineEvent.h"
#include "framework/core/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "liveops/Fwd.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/OfferWidgets.h"

namespace Orvo::UniversalOffers {

// Defines how a display shows a decorator.
struct OfferDecoratorPreset {
    static void Describe(Engine::TypeBuilder<OfferDecoratorPreset>& type);
    void Apply(const OfferVisualBundle& visual) const;

    Engine::Ref<OfferDecoratorDefinition> Decorator;
    View::ToggleRef Toggle;
    View::TextRef Text;
    Engine::Ref<VisualPresets::VisualPresetDisplay> Look;
    Engine::Ref<ProductPriceDisplay> Price;
};

// Shows an offer: its reward, its price, and the button that buys it.
class OfferDisplay : public View::AViewBehaviour, public OfferPriceWidgets, public OfferRewardWidgets, public OfferTimeWidgets {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    IBaseOffer* Offer() const { return _offer.Get(); }
    // Shows the offer. If offer is null, the display is empty.
    void SetInstance(IBaseOffer* offer);
    // The place in the game where this display sells offers, for analytics.
    const std::string& LocationID() const { return _locationID; }
    void SetLocationID(std::string id) { _locationID = std::move(id); }
    Engine::EngineEvent<IBaseOffer&> PurchasedSignal;

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void ListenToOffer();
    // Updates the display later in the frame, and only once for all changes, because reward views can't be added while their window is being shown.
    Engine::Task<> RefreshVisual();
    void Show();
    void ShowParameters(const OfferVisualBundle& visual);
    void OnOfferPurchased(const PurchaseContext&) { RefreshVisual(); }
    void OnStateChanged() { RefreshVisual(); }
    void OnClicked() { Buy(); }
    Engine::Task<> Buy();

    std::string _locationID = "Undefined";
    bool _requirePurchaseConfirm = true;
    Engine::Ref<Engine::Button> _purchaseButton;
    View::ToggleRef _availableToggle;

    View::TextRef _nameText;
    View::TextRef _descriptionText;
    Engine::Ref<Engine::Image> _iconImage;
    std::vector<OfferDecoratorPreset> _decoratorPresets;

    Engine::Ref<IBaseOffer> _offer;
    Core::Subscriptions _offerState;  // the listener to the offer's provider; only active while this view is visible
    bool _willRefresh = false;
};

// Shows the current offer of a provider in a display. While the passing offers sell it at a lower price, shows that one. If the offer isn't available or
// the player can't pay it, shows the first available alternative.
class OfferController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OfferController>& type);
    ABaseOfferDefinitionProvider* OfferDefinition() const { return _offerDefinition.Get(); }
    void SetDefinition(ABaseOfferDefinitionProvider* provider);

protected:
    void OnShow() override;

    virtual void RefreshOffer();
    // Returns the provider to show: its own, the passing offers or an alternative.
    ABaseOfferDefinitionProvider* Choose() const;

private:
    void ListenToPocketsFor(ABaseOfferDefinitionProvider& provider);  // listens to the currencies in the provider's prices
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { RefreshOffer(); }

    Engine::Ref<ABaseOfferDefinitionProvider> _offerDefinition;
    Engine::Ref<PassingOfferDefinitionProvider> _passingOffers;
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _altOffers;
    Engine::Ref<OfferDisplay> _display;
    View::ToggleRef _offerAvailableToggle;
};

}  // namespace Orvo::UniversalOffers
