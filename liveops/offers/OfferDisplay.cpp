/*
 * Shows one offer, runs its purchase, and picks which offer a place on the screen presents.
 * OfferController chooses a provider and hands its current offer to OfferDisplay through
 * SetInstance. The display listens to that offer's provider, and redraws go through RefreshVisual,
 * which merges the requests of a frame into one call of Show. Buy works on the offer that was
 * current when it began. As it waits several times, it checks afterwards whether the offer, its
 * prices and the display are still there.
 */
#include "liveops/offers/OfferDisplay.h"

#include "engine/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/LiftedCovers.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/PassingOffers.h"
#include "liveops/offers/PricingData.h"
#include "liveops/offers/ProductPriceDisplay.h"
#include "liveops/offers/StorePurchases.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/display/PurchaseFeedbackController.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Currencies::CurrencyAmount;
using Currencies::IShopping;
using Orvo::View::SetText;
using Orvo::View::SetToggle;
using Purchasing::IPurchasingManager;

// Returns by how many percent one product is cheaper than the other, or nullopt if the decoration doesn't compare products.
static std::optional<int> DiscountOf(const OfferDecoratorConfig& config) {
    if (config.DiscountedProduct.ID().empty()) return std::nullopt;
    return OfferPriceWidgets::Discount(PricingData(config.DiscountedProduct), PricingData(config.PricedProduct));
}

void OfferDecoratorPreset::Apply(const OfferVisualBundle& visual) const {
    // Takes the first matching decoration whose requirement is met. One that compares products
    // also needs a discount above 0: 25 passes, while 0 or less is skipped. Without a comparison,
    // value_or(1) lets it pass.
    auto decorator = std::ranges::find_if(visual.Decorators, [this](const OfferDecoratorConfig& config) {
        return config.Decorator == Decorator && Conditions::ConditionExtensions::TryEvaluate(config.Requirement) &&
               DiscountOf(config).value_or(1) > 0;
    });
    // Set before the early return, so a decoration of the previous offer disappears if this one
    // has none.
    SetToggle(Toggle, decorator != visual.Decorators.end());
    if (decorator == visual.Decorators.end()) return;
    std::optional<int> discount = DiscountOf(*decorator);
    // A computed discount takes precedence over the text from the configuration.
    SetText(Text, discount ? Orvo::Utils::FormatHelper::FormatPercent(*discount) : visual.TextOf(decorator->Text));
    if (Price) Price->SetProduct(decorator->PricedProduct);
    if (Look) Look->ApplyPresets(decorator->Look.Get());
}

void OfferDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    // Added on creation and not in OnShow, so showing the display repeatedly doesn't add the
    // listener again.
    if (_purchaseButton) _purchaseButton->Clicked.AddListener({this, &OfferDisplay::OnClicked});
}

void OfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* manager = AGame::Service<OfferManager>()) ListenWhileShown(manager->OfferPurchased, {this, &OfferDisplay::OnOfferPurchased});
    if (auto* store = AGame::Service<IPurchasingManager>()) ListenWhileShown(store->OnStateChange(), {this, &OfferDisplay::OnStateChanged});
    if (auto* ads = AGame::Service<Adverts::IAds>())
        ListenWhileShown(ads->Signals(Adverts::AdType::RewardedVideo).AvailabilityChange, {this, &OfferDisplay::OnStateChanged});
    // This listener is kept apart in _offerState, because SetInstance can change the offer while
    // the display stays visible.
    ListenToOffer();
    RefreshVisual();
}

void OfferDisplay::OnHide() {
    _offerState.End();
    AViewBehaviour::OnHide();
}

void OfferDisplay::ListenToOffer() {
    // Ends the old listener even if no new one follows, so a null offer or one without a provider
    // leaves none behind.
    _offerState.End();
    auto* provider = _offer && AGame::Service<OfferManager>() ? OfferDefinitionsTranslator::TryGetOfferProvider(_offer->OfferID()) : nullptr;
    if (provider) _offerState.Listen(provider->OnStateChangedSignal, {this, &OfferDisplay::OnStateChanged});
}

// Ignores a touch that was meant for the previous offer, such as the second one of a double tap that bought it.
void OfferDisplay::SetInstance(IBaseOffer* offer) {
    if (_offer.WasSet() && _offer != offer && _purchaseButton) Engine::LiftedCovers::AddArrival(_purchaseButton->GetObject());
    // Compared before the assignment, which would make both sides equal.
    bool isOther = _offer != offer;
    _offer = offer;
    // A hidden display needs no listener yet, because OnShow adds it.
    if (isOther && IsVisible()) ListenToOffer();
    RefreshVisual();
}

Engine::Task<> OfferDisplay::RefreshVisual() {
    // If a refresh is already pending, this call has nothing to do. Three calls in the same frame
    // before LateUpdate lead to one Show.
    if (std::exchange(_willRefresh, true)) co_return;
    co_await Engine::Next(Engine::FramePhase::LateUpdate);
    // Reset before Show, so that a change reported while Show runs schedules another refresh
    // instead of getting lost.
    _willRefresh = false;
    Show();
}

// Returns whether the location grants rewards for video ads. If the player has already watched all ads that the offer costs, returns true.
static bool CanWatchVideos(const IBaseOffer& offer, const std::string& locationID) {
    auto* manager = AGame::Service<OfferManager>();
    auto* ads = AGame::Service<Adverts::IAds>();
    int watched = manager ? manager->WatchedVideos(offer.OfferID()) : 0;
    // If the offer costs 3 videos and 3 were watched, the location no longer matters. With a
    // VideoCount of 0 and nothing watched, 0 >= 0 passes as well.
    return watched >= offer.Pricing().VideoCount() || !ads || ads->GrantsRewardAt(locationID);
}

// Returns true if the purchase button can be clicked. Doesn't check currencies, because the shop opens if the player lacks one. If the purchase waits
// for an approval, a click explains that.
static bool CanStart(const IBaseOffer& offer, const std::string& locationID) {
    std::string product = offer.Pricing().ProductID();
    // An offer without a store product depends on its variable and its videos, so the store isn't
    // asked.
    if (product.empty()) return offer.Pricing().HasEnoughOfVariable() && CanWatchVideos(offer, locationID);
    auto* store = AGame::Service<IPurchasingManager>();
    if (!store || !store->GetProduct(product)) return false;
    std::string productID = ProductInProgress(offer);
    // A purchase in progress blocks the button unless the store has deferred it. Buy then shows
    // the information about the delay and stops.
    return productID.empty() || store->IsProductDeferred(productID);
}

// Returns true if this version of the game doesn't know the reward. The offer then waits for an update.
static bool HasUnknownReward(const IBaseOffer& offer) {
    return Rewards::HasUnknownParts(Engine::Random::Separately([&] { return offer.GenerateReward(); }));
}

void OfferDisplay::Show() {
    bool isAvailable = _offer && _offer->IsAvailable();
    // Hides the display, because the toggle would show an offer as bought that has never been for sale.
    if (_availableToggle && _offer && !isAvailable && HasUnknownReward(*_offer)) return GetObject().SetActive(false);
    SetToggle(_availableToggle, isAvailable);
    // CanStart gets a valid offer, because isAvailable is false if there is none.
    if (_purchaseButton) _purchaseButton->SetInteractable(isAvailable && CanStart(*_offer, _locationID));
    // The price and the reward are passed on even if the offer is null. Everything after the check
    // below needs an offer.
    ShowPrice(_offer.Get());
    ShowReward(_offer.Get());
    if (!_offer) return;
    OfferVisualBundle visual = _offer->VisualBundle();
    SetText(_nameText, visual.TextOf(visual.Name));
    SetText(_descriptionText, visual.TextOf(visual.Description));
    // Set even if the offer has no icon, so the picture of the previous offer doesn't stay.
    // Without an icon image, ShowRewardAs gets the icon, if there is one.
    if (_iconImage) _iconImage->SetSprite(visual.Icon.Get());
    else if (visual.Icon) ShowRewardAs(*visual.Icon);
    for (const OfferDecoratorPreset& preset : _decoratorPresets) preset.Apply(visual);
    ShowParameters(visual);
    ShowTimeAndUses(*_offer);
}

// Sets the offer's parameters in all texts of this display, also in texts that don't come from the offer.
void OfferDisplay::ShowParameters(const OfferVisualBundle& visual) {
    // Avoids searching all children when there is nothing to set.
    if (visual.Parameters.empty()) return;
    auto texts = GetObject().GetComponentsInChildren<Localization::LocalizeStringEvent>(true);
    for (const auto& [name, value] : visual.ParameterValues()) {
        for (auto* text : texts) text->SetParameterValue(name, value);
    }
}

// Returns the offer's name, or its reward if it has no name.
static Currencies::Goods GoodsOf(const IBaseOffer& offer) {
    OfferVisualBundle visual = offer.VisualBundle();
    std::string name = visual.TextOf(visual.Name);
    if (!name.empty()) return {.Name = name};
    // Uses the full reward, so the confirmation names what the purchase gives, including doubled
    // currencies.
    return {.Reward = Engine::Random::Separately([&] { return offer.GenerateFullReward(); })};
}

Engine::Task<> OfferDisplay::Buy() {
    // Remembers the offer from the start of the purchase, because SetInstance may replace _offer
    // during the waits below. The reference can also become null in the meantime, so it is checked
    // again after them.
    Engine::Ref<IBaseOffer> offer = _offer;
    if (!offer) co_return;
    auto* feedback = AGame::Service<Purchasing::PurchaseFeedbackController>();
    // Comes before the prices and the confirmation, so a purchase that waits for approval isn't
    // started a second time.
    if (feedback && feedback->TryShowDeferredInfo(ProductInProgress(*offer))) co_return;
    // Lives until the coroutine ends, so it covers the waits and the early returns below.
    Engine::SelectableSleep sleep(_purchaseButton.Get());
    // A copy, to be compared with the prices after the confirmation. If the player agreed to 100
    // and the price is now 200, nothing is bought.
    std::vector<CurrencyAmount> prices = offer->Prices();
    if (IShopping::TryOpenShopForMissing(prices)) co_return;
    // The confirmation opens only if this display requires it and there are prices to confirm.
    // Otherwise isDenied is false without a wait.
    bool isDenied = _requirePurchaseConfirm && !prices.empty() &&
                    co_await IShopping::TryShowAndWaitConfirmAsync(prices, GoodsOf(*offer)) == Currencies::PurchaseConfirmResult::Denied;
    // Stays Undefined if no purchase is started, so no success is reported below.
    PurchaseState state = PurchaseState::Undefined;
    // During the confirmation, a sale may have ended, or new deals may have replaced the offer.
    bool hasChanged = !offer || offer->Prices() != prices;
    // Only a player who agreed gets this message. A denied purchase ends without one.
    if (!isDenied && hasChanged) IShopping::TryShowNotSold();
    if (!isDenied && !hasChanged) {
        PurchaseContext purchase = co_await PurchaseOffer(*offer, _locationID, _purchaseButton ? &_purchaseButton->GetTransform() : nullptr);
        state = purchase.State;
        bool lacksVideo = purchase.FailureReason == OfferPurchaseFailureReason::VideoNotLoaded;
        if (lacksVideo)
            Adverts::CallWhenRewardArrives(_locationID, *this, {this, [this, offer] {
                                                                    // Tries again once the video is there, but only if
                                                                    // the display still shows the same offer. Otherwise
                                                                    // the player would buy something they didn't choose.
                                                                    if (_offer == offer) Buy();
                                                                }});
    }
    // A listener of PurchasedSignal may destroy this display, so self is tested before any member
    // is used again.
    Engine::Ref<OfferDisplay> self(this);
    if (state == PurchaseState::Success && offer) PurchasedSignal.Dispatch(*offer);
    if (!self) co_return;
    RefreshVisual();
    co_await Engine::NextFrame();  // prevents a second purchase by a second click in the same frame
}

void OfferController::SetDefinition(ABaseOfferDefinitionProvider* provider) {
    _offerDefinition = provider;
    // While visible, the listeners from OnShow still belong to the previous provider, so choosing
    // again isn't enough. A hidden controller has none to replace.
    IsVisible() ? ShowAgain() : RefreshOffer();
}

// Listens to everything on which Choose depends.
void OfferController::OnShow() {
    AViewBehaviour::OnShow();
    // A copy, so the two providers added below don't become alternatives themselves.
    std::vector providers = _altOffers;
    providers.insert(providers.end(), {_offerDefinition, _passingOffers});
    for (const auto& provider : providers) {
        if (provider) ListenWhileShown(provider->OnStateChangedSignal, {this, &OfferController::RefreshOffer});
    }
    // Currencies matter only if there are alternatives. Without them, Choose returns
    // _offerDefinition whether or not the player can pay.
    if (!_altOffers.empty() && _offerDefinition) ListenToPocketsFor(*_offerDefinition);
    RefreshOffer();
}

void OfferController::ListenToPocketsFor(ABaseOfferDefinitionProvider& provider) {
    // Covers all offers, not just the current one, so the right currencies are already watched
    // when a sale starts or ends.
    for (IBaseOffer* offer : provider.GetAllOffers()) {
        for (const CurrencyAmount& price : offer ? offer->Prices() : std::vector<CurrencyAmount>()) {
            auto* pocket = Currencies::ICurrencyManager::PocketOf(price.Definition());
            if (pocket) ListenWhileShown(pocket->SignalOnCurrencyChange, {this, &OfferController::OnCurrencyChanged});
        }
    }
}

static bool CanPay(const IBaseOffer& offer) {
    auto* currencies = AGame::Service<Currencies::ICurrencyManager>();
    // Without a currency manager, the price doesn't count against the offer.
    return !currencies || currencies->HasEnoughCurrencyTotal(offer.Prices());
}

// Prefers a passing offer that discounts the definition, then the definition if it is available
// and affordable, then the first available alternative. If the offer costs 100 and the player has
// 60, an alternative replaces it, even one that the player can't afford either. If no alternative
// is available, the definition is returned after all, and may be null.
ABaseOfferDefinitionProvider* OfferController::Choose() const {
    if (_passingOffers && _passingOffers->IsDiscounted(_offerDefinition.Get())) return _passingOffers.Get();
    IBaseOffer* offer = _offerDefinition ? _offerDefinition->GetCurrentBaseOffer() : nullptr;
    if (offer && offer->IsAvailable() && CanPay(*offer)) return _offerDefinition.Get();
    for (const auto& provider : _altOffers) {
        IBaseOffer* other = provider ? provider->GetCurrentBaseOffer() : nullptr;
        if (other && other->IsAvailable()) return provider.Get();
    }
    return _offerDefinition.Get();
}

void OfferController::RefreshOffer() {
    ABaseOfferDefinitionProvider* provider = Choose();
    IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
    SetToggle(_offerAvailableToggle, offer && offer->IsAvailable());
    // Looks for the display on the same object if none is set, and keeps it for later calls.
    if (!_display) _display = GetComponent<OfferDisplay>();
    // Also passes null, so the display doesn't keep an offer that is gone.
    if (_display) _display->SetInstance(offer);
    else Engine::Log::Error(fmt::format("[OfferDisplay] Missing offer display at controller '{}'!", GetObject().Path()), this);
}

void OfferDecoratorPreset::Describe(Engine::TypeBuilder<OfferDecoratorPreset>& type) {
    type.Fields<&OfferDecoratorPreset::Decorator, &OfferDecoratorPreset::Toggle, &OfferDecoratorPreset::Text, &OfferDecoratorPreset::Look,
                &OfferDecoratorPreset::Price>();
}
void OfferDisplay::Describe(Engine::TypeBuilder<OfferDisplay>& type) {
    using Self = OfferDisplay;
    type.Base<AViewBehaviour>();
    OfferPriceWidgets::Describe(type);
    OfferRewardWidgets::Describe(type);
    OfferTimeWidgets::Describe(type);
    type.Fields<&Self::_locationID, &Self::_requirePurchaseConfirm, &Self::_purchaseButton, &Self::_availableToggle, &Self::_nameText,
                &Self::_descriptionText, &Self::_iconImage, &Self::_decoratorPresets>();
    // The name is given as text, so data still match if the member is renamed.
    type.Field("onPurchaseSucceeded", &Self::PurchasedSignal);
}
void OfferController::Describe(Engine::TypeBuilder<OfferController>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&OfferController::_offerDefinition, &OfferController::_passingOffers, &OfferController::_altOffers, &OfferController::_display,
                &OfferController::_offerAvailableToggle>();
    // An empty text means that nothing is wrong. Accepts the same two sources of a display as
    // RefreshOffer, so the mistake is found before the controller runs.
    type.Check([](const OfferController& controller) {
        bool hasDisplay = controller._display || controller.GetComponent<OfferDisplay>();
        return hasDisplay ? "" : fmt::format("[OfferDisplay] Missing offer display at controller '{}'!", controller.GetObject().Path());
    });
}

}  // namespace Orvo::UniversalOffers
