/*
 * Fills the optional widgets of an offer display from an offer: its price, sale, ads, reward, time
 * and uses. ShowPrice reads the pricing and hands it on to ShowSale and ShowVideos; the sale rests
 * on Discount, which compares the amounts and currencies of two pricings. The methods are const
 * and remember nothing about the offer, so they have to be called again when it changes.
 */
#include "liveops/offers/OfferWidgets.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/ui/widgets/progress/AProgressController.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/PricingData.h"
#include "liveops/offers/ProductPriceDisplay.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Currencies::CurrencyAmount;
using Orvo::View::SetText;
using Orvo::View::SetToggle;
using Purchasing::IPurchasingManager;

// Returns the price and the name of its currency.
static std::pair<double, std::string> PriceOf(const PricingData& pricing) {
    // Only the first of several prices is compared, and it takes precedence over a store product.
    if (!pricing.Prices().empty()) {
        const CurrencyAmount& price = pricing.Prices().front();
        return {price.ExactValue(), price.Definition() ? price.Definition()->UniqueID() : ""};
    }
    auto* store = AGame::Service<IPurchasingManager>();
    auto product = store && !pricing.ProductID().empty() ? store->GetProduct(pricing.ProductID()) : nullptr;
    // This gives a price of 0 with no currency name. As the full price, it makes Discount return
    // 0; as the current price, its empty name differs from that of a named currency, which also
    // gives 0.
    if (!product) return {};
    return {static_cast<double>(product->Metadata.LocalizedPrice), product->Metadata.IsoCurrencyCode};
}

int OfferPriceWidgets::Discount(const PricingData& pricing, const PricingData& fullPricing) {
    auto [price, currency] = PriceOf(pricing);
    auto [fullPrice, fullCurrency] = PriceOf(fullPricing);
    // A price of 3 instead of 4 gives 100 * (1 - 0.75) = 25, and 5 instead of 4 gives -25. The
    // check for a positive full price also prevents a division by zero. Amounts in different
    // currencies can't be compared, so they count as no discount.
    return fullPrice > 0 && currency == fullCurrency ? static_cast<int>(std::nearbyint(100 * (1 - price / fullPrice))) : 0;
}

void OfferPriceWidgets::ShowPrice(const IBaseOffer* offer) const {
    // Stands in for the pricing if there is no offer, so that the steps below also reset the
    // widgets in that case. It is static because the reference to it is used throughout the
    // method.
    static const PricingData empty;
    const PricingData& pricing = offer ? offer->Pricing() : empty;
    if (_priceTypeState && offer) _priceTypeState->ApplyState(pricing.Type());
    // Displays without a matching price are switched off: with three displays and one price, the
    // last two disappear. Prices beyond the number of displays aren't shown.
    for (std::size_t i = 0; i < _currencyPriceDisplays.size(); ++i) {
        if (!_currencyPriceDisplays[i]) continue;
        bool hasPrice = i < pricing.Prices().size();
        _currencyPriceDisplays[i]->GetObject().SetActive(hasPrice);
        if (hasPrice) _currencyPriceDisplays[i]->SetAmount(pricing.Prices()[i]);
    }
    if (_productPriceDisplay) _productPriceDisplay->SetProduct(pricing.ProductID());
    if (auto* variable = pricing.Variable()) SetText(_variablePriceText, fmt::format("{}/{}", variable->GetValue(), pricing.VariablePrice()));
    ShowSale(pricing, offer ? offer->FullPricing() : nullptr);
    ShowVideos(offer, pricing);
}

void OfferPriceWidgets::ShowSale(const PricingData& pricing, const PricingData* fullPricing) const {
    // A discount above 0 implies that fullPricing isn't null, which is why the lines below use it
    // after checking only the discount. A higher price than usual gives a negative number and
    // isn't shown as a sale.
    int discount = fullPricing ? Discount(pricing, *fullPricing) : 0;
    SetToggle(_saleToggle, discount > 0);
    if (discount > 0 && _fullPriceDisplay && !fullPricing->Prices().empty()) _fullPriceDisplay->SetAmount(fullPricing->Prices().front());
    if (_fullProductPriceDisplay) {
        // Empty without a sale, and also if the usual price isn't that of a store product; both
        // hide the display.
        std::string product = discount > 0 ? fullPricing->ProductID() : "";
        _fullProductPriceDisplay->GetObject().SetActive(!product.empty());
        _fullProductPriceDisplay->SetProduct(product);
    }
    std::array number{Localization::LocalizedString::Value(discount)};
    SetText(_discountText, _discount.IsEmpty() ? "-" + Orvo::Utils::FormatHelper::FormatPercent(discount) : _discount.GetLocalizedString(number));
}

void OfferPriceWidgets::ShowVideos(const IBaseOffer* offer, const PricingData& pricing) const {
    auto* manager = AGame::Service<OfferManager>();
    // An offer with a single ad gets no counter. The minimum of two also keeps the division for
    // the slider from dividing by zero.
    bool countsVideos = offer && manager && pricing.VideoCount() > 1;
    SetToggle(_multiAdToggle, countsVideos);
    SetToggle(_adSkipToggle, pricing.AdSkip() != AdSkipOverride::Video);
    int watched = countsVideos ? manager->WatchedVideos(offer->OfferID()) : 0;
    SetText(_adCountText, countsVideos ? fmt::format("{}/{}", watched, pricing.VideoCount()) : "");
    // Both numbers are converted first, as an integer division would give 0 until the last ad.
    // With 2 of 5 ads watched, the text is "2/5" and the progress 0.4.
    if (_adProgressSlider && countsVideos) _adProgressSlider->SetProgress(static_cast<float>(watched) / static_cast<float>(pricing.VideoCount()));
}

void OfferRewardWidgets::ShowReward(const IBaseOffer* offer) const {
    SetToggle(_doubledToggle, offer && offer->IsDoubled());
    Rewards::Reward reward = offer ? Engine::Random::Separately([&] { return offer->GenerateFullReward(); }) : nullptr;
    // Null if the reward has no amount; the units are then shown whenever there are several. An
    // amount of 5 for 5 units needs no "x5", but an amount of 100 for 5 units does.
    auto* rewardWithAmount = Engine::As<Rewards::IHasAmount>(reward.get());
    // False if the display of the reward already shows the number.
    bool needsUnits = offer && offer->Units() > 1 && !(rewardWithAmount && rewardWithAmount->Amount() == offer->Units());
    SetText(_unitsText, needsUnits ? fmt::format("x{}", offer->Units()) : "");
    Rewards::ShowReward(_rewardDisplay, reward);
    auto* chest = Engine::As<Rewards::ChestRewardInstance>(reward.get());
    if (!_chestInfoButton) return;
    bool hasContent = chest && chest->Definition();
    _chestInfoButton->GetObject().SetActive(hasContent);
    // The bubble gets the generator of the chest and not the reward generated above, so it doesn't
    // reveal a particular result.
    if (hasContent) _chestInfoButton->Data = Rewards::RewardsInfo{chest->Definition()->RewardGenerator()};
}

void OfferRewardWidgets::ShowRewardAs(Engine::Sprite& icon) const {
    // Looks below the reward display for a currency display. A reward that is shown without one
    // keeps its look.
    auto* currency = _rewardDisplay ? _rewardDisplay->GetObject().GetComponentInChildren<Currencies::CurrencyDisplay>() : nullptr;
    if (currency && currency->Icon()) currency->Icon()->SetSprite(&icon);
}

void OfferTimeWidgets::ShowTimeAndUses(const IBaseOffer& offer) const {
    std::string timer = offer.DurationTimerID();
    OfferUses uses = offer.Uses();
    // A full pricing is enough here, whatever the discount is. _saleToggle is stricter, as it
    // needs a discount above 0.
    bool isSale = offer.FullPricing();
    // A limit of 0 never counts as sold out, even though nothing remains.
    bool isSoldOut = uses.Limit > 0 && uses.Remaining == 0;
    SetToggle(_timerToggle, !timer.empty() && (isSale || isSoldOut));
    if (_timerDisplay) _timerDisplay->SetTimerID(timer);
    // With a limit of 3 and one use gone, this shows "2/3". An offer that can be bought just once
    // gets no counter.
    SetText(_usesText, uses.Limit > 1 ? fmt::format("{}/{}", uses.Remaining, uses.Limit) : "");
}

void OfferPriceWidgets::Describe(Engine::TypeBuilder<OfferDisplay>& type) {
    // The fields are added to the description of OfferDisplay, as the type of the builder shows,
    // and not to one of their own class. A new widget has to be listed here to be part of it.
    type.Fields<&OfferPriceWidgets::_currencyPriceDisplays, &OfferPriceWidgets::_productPriceDisplay, &OfferPriceWidgets::_saleToggle,
                &OfferPriceWidgets::_fullPriceDisplay, &OfferPriceWidgets::_fullProductPriceDisplay, &OfferPriceWidgets::_discountText,
                &OfferPriceWidgets::_multiAdToggle, &OfferPriceWidgets::_adSkipToggle, &OfferPriceWidgets::_adCountText,
                &OfferPriceWidgets::_adProgressSlider, &OfferPriceWidgets::_variablePriceText>();
    type.Field<&OfferPriceWidgets::_priceTypeState>().Shows<PricingType>();
    // Matches the one argument that ShowSale passes to the text, the whole percentage.
    type.Field<&OfferPriceWidgets::_discount>().Placeholders({"0"});
}
void OfferRewardWidgets::Describe(Engine::TypeBuilder<OfferDisplay>& type) {
    type.Fields<&OfferRewardWidgets::_rewardDisplay, &OfferRewardWidgets::_chestInfoButton, &OfferRewardWidgets::_doubledToggle,
                &OfferRewardWidgets::_unitsText>();
}
void OfferTimeWidgets::Describe(Engine::TypeBuilder<OfferDisplay>& type) {
    type.Fields<&OfferTimeWidgets::_timerToggle, &OfferTimeWidgets::_timerDisplay, &OfferTimeWidgets::_usesText>();
}

}  // namespace Orvo::UniversalOffers
