#include "liveops/offers/OfferDisplay.h"

#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/ProductPriceDisplay.h"
#include "services/ads/WatchVideo.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Currencies::CurrencyAmount;
using Currencies::IShopping;
using Orvo::View::SetText;
using Orvo::View::SetToggle;
using Purchasing::IPurchasingManager;

void OfferDecoratorPreset::Apply(const std::vector<OfferDecoratorConfig>& decorators) const {
    auto worn = std::ranges::find_if(decorators, [this](const OfferDecoratorConfig& config) {
        return config.Decorator == Decorator && Conditions::ConditionExtensions::TryEvaluate(config.Requirement);
    });
    SetToggle(Toggle, worn != decorators.end());
    if (worn == decorators.end()) return;
    SetText(Text, worn->Text);
    if (Look) Look->ApplyPresets(worn->Look.Get());
}

void OfferDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_purchaseButton) _purchaseButton->Clicked.AddListener({this, &OfferDisplay::OnClicked});
}

void OfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* manager = AGame::Service<OfferManager>())
        manager->OfferPurchased.AddListener({this, &OfferDisplay::OnOfferPurchased});
    if (auto* store = AGame::Service<IPurchasingManager>()) store->OnStateChange().AddListener({this, &OfferDisplay::OnStoreChanged});
    RefreshVisual();
}

void OfferDisplay::OnHide() {
    if (auto* manager = AGame::Service<OfferManager>())
        manager->OfferPurchased.RemoveListener({this, &OfferDisplay::OnOfferPurchased});
    if (auto* store = AGame::Service<IPurchasingManager>()) store->OnStateChange().RemoveListener({this, &OfferDisplay::OnStoreChanged});
    AViewBehaviour::OnHide();
}

void OfferDisplay::SetInstance(IBaseOffer* offer) {
    _offer = offer;
    RefreshVisual();
}

Engine::Task<> OfferDisplay::RefreshVisual() {
    if (std::exchange(_willRefresh, true)) co_return;
    co_await Engine::Next(Engine::FramePhase::LateUpdate);
    _willRefresh = false;
    Show();
}

// What is missing in the wallet leads to the shop instead.
static bool CanStart(const PricingData& pricing) {
    std::string product = pricing.ProductID();
    if (product.empty()) return pricing.HasEnoughOfVariable();
    auto* store = AGame::Service<IPurchasingManager>();
    return store && store->GetProduct(product) && !store->IsPurchaseInProgress(product);
}

void OfferDisplay::Show() {
    bool isAvailable = _offer && _offer->IsAvailable();
    SetToggle(_availableToggle, isAvailable);
    if (_purchaseButton) _purchaseButton->SetInteractable(isAvailable && CanStart(_offer->Pricing()));
    ShowPrice();
    ShowReward();
    if (!_offer) return;
    OfferVisualBundle visual = _offer->VisualBundle();
    SetText(_nameText, visual.TextOf(visual.Name));
    SetText(_descriptionText, visual.TextOf(visual.Description));
    if (_iconImage) _iconImage->SetSprite(visual.Icon.Get());
    for (const OfferDecoratorPreset& preset : _decoratorPresets) preset.Apply(visual.Decorators);
    ShowTimeAndUses();
}

// With the name of its currency.
static std::pair<double, std::string> PriceOf(const PricingData& pricing) {
    if (!pricing.Prices().empty()) {
        const CurrencyAmount& price = pricing.Prices().front();
        return {price.ExactValue(), price.Definition() ? price.Definition()->UniqueID() : ""};
    }
    auto* store = AGame::Service<IPurchasingManager>();
    auto product = store && !pricing.ProductID().empty() ? store->GetProduct(pricing.ProductID()) : nullptr;
    if (!product) return {};
    return {static_cast<double>(product->Metadata.LocalizedPrice), product->Metadata.IsoCurrencyCode};
}

int OfferDisplay::Discount(const PricingData& pricing, const PricingData& fullPricing) {
    auto [price, currency] = PriceOf(pricing);
    auto [fullPrice, fullCurrency] = PriceOf(fullPricing);
    return fullPrice > 0 && currency == fullCurrency ? static_cast<int>(std::nearbyint(100 * (1 - price / fullPrice))) : 0;
}

void OfferDisplay::ShowPrice() {
    static const PricingData none;
    const PricingData& pricing = _offer ? _offer->Pricing() : none;
    if (_priceTypeState && _offer) _priceTypeState->ApplyState(pricing.Type());
    for (std::size_t i = 0; i < _currencyPriceDisplays.size(); ++i) {
        if (!_currencyPriceDisplays[i]) continue;
        bool hasPrice = i < pricing.Prices().size();
        _currencyPriceDisplays[i]->GetObject().SetActive(hasPrice);
        if (hasPrice) _currencyPriceDisplays[i]->SetAmount(pricing.Prices()[i]);
    }
    if (_productPriceDisplay) _productPriceDisplay->SetProduct(pricing.ProductID());
    if (auto* variable = pricing.Variable())
        SetText(_variablePriceText, fmt::format("{}/{}", std::min(variable->GetValue(), pricing.VariablePrice()), pricing.VariablePrice()));
    const PricingData* fullPricing = _offer ? _offer->FullPricing() : nullptr;
    int discount = fullPricing ? Discount(pricing, *fullPricing) : 0;
    SetToggle(_saleToggle, discount > 0);
    if (discount > 0 && _fullPriceDisplay && !fullPricing->Prices().empty()) _fullPriceDisplay->SetAmount(fullPricing->Prices().front());
    if (_fullProductPriceDisplay) {
        std::string product = discount > 0 ? fullPricing->ProductID() : "";
        _fullProductPriceDisplay->GetObject().SetActive(!product.empty());
        _fullProductPriceDisplay->SetProduct(product);
    }
    std::array number{Localization::LocalizedString::Value(discount)};
    SetText(_discountText, _discount.IsEmpty() ? "-" + Orvo::Utils::FormatHelper::FormatPercent(discount) : _discount.GetLocalizedString(number));
    auto* manager = AGame::Service<OfferManager>();
    bool countsVideos = _offer && manager && pricing.VideoCount() > 1;
    SetToggle(_multiAdToggle, countsVideos);
    SetToggle(_adSkipToggle, pricing.AdSkip() != AdSkipOverride::Video);
    SetText(_adCountText,
            countsVideos ? fmt::format("{}/{}", manager->WatchedVideos(_offer->OfferID()), pricing.VideoCount()) : "");
}

void OfferDisplay::ShowReward() {
    SetToggle(_doubledToggle, _offer && _offer->IsDoubled());
    Rewards::Reward reward = _offer ? Engine::Random::Aside([this] { return _offer->GenerateFullReward(); }) : nullptr;
    auto* counted = Engine::As<Rewards::IHasAmount>(reward.get());
    bool needsUnits = _offer && _offer->Units() > 1 && !(counted && counted->Amount() == _offer->Units());  // else the reward says it
    SetText(_unitsText, needsUnits ? fmt::format("x{}", _offer->Units()) : "");
    if (_rewardDisplay) _rewardDisplay->CleanDisplay();
    if (_rewardDisplay && reward) _rewardDisplay->SetRewardInstance(reward);
    auto* chest = Engine::As<Rewards::ChestRewardInstance>(reward.get());
    if (!_chestInfoButton) return;
    _chestInfoButton->GetObject().SetActive(chest);
    if (chest) _chestInfoButton->Data = Rewards::RewardsInfo{chest->Definition()->RewardGenerator()};
}

void OfferDisplay::ShowTimeAndUses() {
    std::string timer = _offer->DurationTimerID();
    OfferUses uses = _offer->Uses();
    bool isSale = _offer->FullPricing();
    bool isSoldOut = uses.Limit > 0 && uses.Remaining == 0;
    SetToggle(_timerToggle, !timer.empty() && (isSale || isSoldOut));
    if (_timerDisplay) _timerDisplay->SetTimerID(timer);
    SetText(_usesText, uses.Limit > 1 ? fmt::format("{}/{}", uses.Remaining, uses.Limit) : "");
}

Engine::Task<> OfferDisplay::Buy() {
    Engine::Ref<IBaseOffer> offer = _offer;
    if (!offer) co_return;
    Engine::SelectableSleep sleep(_purchaseButton.Get());
    std::vector<CurrencyAmount> prices = offer->Prices();
    if (IShopping::TryOpenShopForMissing(prices)) co_return;
    bool isDenied = _requirePurchaseConfirm && !prices.empty() &&
                    co_await IShopping::TryShowAndWaitConfirmAsync(prices) == Currencies::PurchaseConfirmResult::Denied;
    PurchaseState state = PurchaseState::Undefined;
    if (!isDenied && offer) {
        PurchaseContext purchase =
            co_await PurchaseOffer(*offer, _locationID, _purchaseButton ? &_purchaseButton->GetTransform() : nullptr);
        state = purchase.State;
        bool lacksVideo = purchase.FailureReason == OfferPurchaseFailureReason::VideoNotLoaded;
        if (lacksVideo) Adverts::AskAgainWhenPaid(_locationID, *this, {this, [this, offer] { if (_offer == offer) Buy(); }});
    }
    Engine::Ref<OfferDisplay> self(this);
    if (state == PurchaseState::Success && offer) PurchasedSignal.Dispatch(*offer);
    if (self) RefreshVisual();
}

// What a provider sells

void OfferController::OnShow() {
    AViewBehaviour::OnShow();
    if (!_display) _display = GetComponent<OfferDisplay>();
    Follow(true);
    RefreshOffer();
}

void OfferController::OnHide() {
    Follow(false);
    AViewBehaviour::OnHide();
}

void OfferController::SetDefinition(ABaseOfferDefinitionProvider* provider) {
    Follow(false);
    _offerDefinition = provider;
    if (IsVisible()) Follow(true);
    RefreshOffer();
}

void OfferController::Follow(bool follow) {
    std::vector providers = _altOffers;
    providers.push_back(_offerDefinition);
    for (const auto& provider : providers) {
        if (provider)
            View::Listen(provider->OnStateChangedSignal, follow, this, &OfferController::RefreshOffer);
    }
    for (const auto& pocket : std::exchange(_pockets, {})) {
        if (pocket) pocket->SignalOnCurrencyChange.RemoveListener({this, &OfferController::OnCurrencyChanged});
    }
    auto* currencies = AGame::Service<Currencies::ICurrencyManager>();
    if (!follow || _altOffers.empty() || !_offerDefinition || !currencies) return;
    for (IBaseOffer* offer : _offerDefinition->GetAllOffers()) {
        for (const CurrencyAmount& price : offer ? offer->Prices() : std::vector<CurrencyAmount>()) {
            auto* pocket = currencies->GetCurrencyPocket(price.Definition());
            if (!pocket || Engine::Holds(_pockets, pocket)) continue;
            pocket->SignalOnCurrencyChange.AddListener({this, &OfferController::OnCurrencyChanged});
            _pockets.push_back(pocket);
        }
    }
}

static bool CanPay(const IBaseOffer& offer) {
    auto* currencies = AGame::Service<Currencies::ICurrencyManager>();
    return !currencies || currencies->HasEnoughCurrencyTotal(offer.Prices());
}

IBaseOffer* OfferController::Choose() const {
    IBaseOffer* offer = _offerDefinition ? _offerDefinition->GetCurrentBaseOffer() : nullptr;
    if (offer && offer->IsAvailable() && CanPay(*offer)) return offer;
    for (const auto& provider : _altOffers) {
        IBaseOffer* other = provider ? provider->GetCurrentBaseOffer() : nullptr;
        if (other && other->IsAvailable()) return other;
    }
    return offer;
}

void OfferController::RefreshOffer() {
    IBaseOffer* offer = Choose();
    SetToggle(_offerAvailableToggle, offer && offer->IsAvailable());
    if (_display) _display->SetInstance(offer);
}

void OfferDecoratorPreset::Describe(Engine::TypeBuilder<OfferDecoratorPreset>& type) {
    type.Field("decorator", &OfferDecoratorPreset::Decorator);
    type.Field("toggle", &OfferDecoratorPreset::Toggle);
    type.Field("text", &OfferDecoratorPreset::Text);
    type.Field("look", &OfferDecoratorPreset::Look);
}
void OfferDisplay::Describe(Engine::TypeBuilder<OfferDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("locationID", &OfferDisplay::_locationID);
    type.Field("requirePurchaseConfirm", &OfferDisplay::_requirePurchaseConfirm);
    type.Field("purchaseButton", &OfferDisplay::_purchaseButton);
    type.Field("availableToggle", &OfferDisplay::_availableToggle);
    type.Field("priceTypeState", &OfferDisplay::_priceTypeState);
    type.Field("currencyPriceDisplays", &OfferDisplay::_currencyPriceDisplays);
    type.Field("productPriceDisplay", &OfferDisplay::_productPriceDisplay);
    type.Field("saleToggle", &OfferDisplay::_saleToggle);
    type.Field("fullPriceDisplay", &OfferDisplay::_fullPriceDisplay);
    type.Field("fullProductPriceDisplay", &OfferDisplay::_fullProductPriceDisplay);
    type.Field("discountText", &OfferDisplay::_discountText);
    type.Field("discount", &OfferDisplay::_discount);
    type.Field("multiAdToggle", &OfferDisplay::_multiAdToggle);
    type.Field("adSkipToggle", &OfferDisplay::_adSkipToggle);
    type.Field("adCountText", &OfferDisplay::_adCountText);
    type.Field("variablePriceText", &OfferDisplay::_variablePriceText);
    type.Field("unitsText", &OfferDisplay::_unitsText);
    type.Field("nameText", &OfferDisplay::_nameText);
    type.Field("descriptionText", &OfferDisplay::_descriptionText);
    type.Field("iconImage", &OfferDisplay::_iconImage);
    type.Field("rewardDisplay", &OfferDisplay::_rewardDisplay);
    type.Field("chestInfoButton", &OfferDisplay::_chestInfoButton);
    type.Field("doubledToggle", &OfferDisplay::_doubledToggle);
    type.Field("decoratorPresets", &OfferDisplay::_decoratorPresets);
    type.Field("timerToggle", &OfferDisplay::_timerToggle);
    type.Field("timerDisplay", &OfferDisplay::_timerDisplay);
    type.Field("usesText", &OfferDisplay::_usesText);
}
void OfferController::Describe(Engine::TypeBuilder<OfferController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("offerDefinition", &OfferController::_offerDefinition);
    type.Field("altOffers", &OfferController::_altOffers);
    type.Field("display", &OfferController::_display);
    type.Field("offerAvailableToggle", &OfferController::_offerAvailableToggle);
}
static const Engine::Described<OfferDisplay> display;
static const Engine::Described<OfferController> controller;

}  // namespace Orvo::UniversalOffers
