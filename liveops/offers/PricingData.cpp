#include "liveops/offers/PricingData.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/saving/containers/ABasePersistentVariable.h"

namespace Orvo::UniversalOffers {

const std::vector<Currencies::CurrencyAmount>& PricingData::Prices() const {
    static const std::vector<Currencies::CurrencyAmount> empty;
    // Remote data can change the type of an offer that usually costs a currency.
    constexpr PricingType OtherTypes[] = {PricingType::RealCurrency, PricingType::Advert, PricingType::Free, PricingType::Variable};
    if (std::ranges::find(OtherTypes, _type) != std::end(OtherTypes)) return empty;
    if (_nights <= 0) return _prices;
    auto price = Rewards::PayScale::PriceFor(_nights);
    _prices.resize(price.IsDefined());
    if (price.IsDefined()) _prices.front() = price;  // in place, because callers may hold a reference
    return _prices;
}

int PricingData::VideoCount() const {
    return _type == PricingType::Advert || _type == PricingType::AdvertVirtualCurrency ? std::max(_advertCount, 1) : 0;
}

bool PricingData::IsComplete() const {
    bool isPaid = _type == PricingType::VirtualCurrency || _type == PricingType::AdvertVirtualCurrency;
    return _type != PricingType::Undefined && (!isPaid || !Prices().empty());
}

// Rejects prices without an amount or a currency, because they are probably misspelt. Free offers must have the type Free.
void PricingData::RejectInvalidPrice() {
    auto isPrice = [](const Currencies::CurrencyAmount& price) { return price.IsDefined() && !price.IsFree(); };
    const bool isGift = _type == PricingType::Variable && _variablePrice < 1;  // players could take the reward again and again
    if (isGift || !std::ranges::all_of(_prices, isPrice)) _type = PricingType::Undefined;
}

void PricingData::BeginReading() {
    _hasNewPrices = _hasInvalidPrice = false;
    _usualPricing = std::make_shared<PricingData>(*this);
}

// If any price is invalid or missing, the offer keeps its usual pricing as a whole. Otherwise, it could be cheaper than intended, or not for sale.
void PricingData::FinishReading() {
    auto usualPricing = std::exchange(_usualPricing, nullptr);
    const bool isVariableMissing = _type == PricingType::Variable && !_variable;
    const bool isPriceMissing = _type != PricingType::Undefined && !IsComplete() && usualPricing->IsComplete();
    if (_hasInvalidPrice || isVariableMissing || isPriceMissing) *this = *usualPricing;
    RejectInvalidPrice();
}

// Remote data can contain a single price, a list, or both. Together they replace the usual price. Throws if a price is invalid.
void PricingData::AddPrices(const std::vector<Currencies::CurrencyAmount>& prices) {
    auto isPrice = [](const Currencies::CurrencyAmount& price) { return price.IsDefined() && price.ExactValue() > 0; };
    bool isMissing = prices.empty() && !_hasNewPrices;
    if (isMissing || !std::ranges::all_of(prices, isPrice)) {
        _hasInvalidPrice = true;
        throw std::invalid_argument("A price needs a currency and an amount above 0.");
    }
    if (!std::exchange(_hasNewPrices, true)) *this = WithPrices({});
    _prices.insert(_prices.end(), prices.begin(), prices.end());
}

// Remote data with a price below 1 keep the usual price.
void PricingData::SetVariablePrice(int price) {
    if (price < 1) throw std::invalid_argument("The price must be 1 or more.");
    _variablePrice = price;
}

bool PricingData::HasEnoughOfVariable() const { return _type != PricingType::Variable || (_variable && _variable->GetValue() >= _variablePrice); }

void PricingData::PayVariable(int times) const {
    auto* variable = Variable();
    if (!variable) return;
    int balance = variable->GetValue() - times * _variablePrice;
    Saving::SavedVariablesExtensions::SetValueAndDirty(*variable, balance, Saving::DirtyFlag::OnEndOfFrame);
}

PricingData PricingData::WithPrices(std::vector<Currencies::CurrencyAmount> prices) const {
    PricingData copy = *this;
    copy._prices = std::move(prices);
    copy._nights = 0;
    return copy;
}

PricingData PricingData::Times(int units) const {
    std::vector<Currencies::CurrencyAmount> prices = Prices();
    for (auto& price : prices) price = price.Multiply(units);
    PricingData multiplied = WithPrices(std::move(prices));
    multiplied._variablePrice *= units;
    return multiplied;
}

void PricingData::FindMistakes(const std::string& path, const Engine::AssetReview& review, bool hasExtraPrices) const {
    bool isWrong = false;
    int number = 0;
    for (const Currencies::CurrencyAmount& price : _prices) {
        const std::string location = fmt::format("{}.prices[{}]", path, number++);
        if (!price.IsDefined() && review.IsIntact())
            review.Report("The currency is missing. Set one, such as data/currencies/gems.", location + ".currency");
        if (price.IsFree()) review.Report("A price can't be 0. Set \"type\": \"Free\" instead.", location + ".amount");
        isWrong |= !price.IsDefined() || price.IsFree();
    }
    if (_variablePrice < 1) {
        review.Report("Players could take the reward again and again. Set a price of 1 or more.", path + ".variablePrice");
        isWrong = true;
    }
    if (isWrong) return;  // RejectInvalidPrice has reset the type, so don't report the type as missing
    bool isVirtual = _type == PricingType::VirtualCurrency || _type == PricingType::AdvertVirtualCurrency;
    if (_type == PricingType::Undefined) review.Report("The kind of price is missing. Set one, such as VirtualCurrency or Free.", path + ".type");
    if (_type == PricingType::RealCurrency && _product.ID().empty())
        review.Report("The product of the store is missing. Set one, such as gems_handful.", path + ".product");
    if (_type == PricingType::Variable && !_variable && review.IsIntact())
        review.Report("The variable is missing, so players can't pay. Set it, such as data/variables/stamps.", path + ".variable");
    if (isVirtual && _prices.empty() && _nights <= 0 && !hasExtraPrices)
        review.Report("The price is missing. Set one, such as [{ \"currency\": \"data/currencies/gems\", \"amount\": 40 }].", path + ".prices");
}

const Currencies::CurrencyAmount* PricingData::FindUnreduced(const PricingData& fullPricing) const {
    for (const Currencies::CurrencyAmount& price : _prices) {
        auto isUnreduced = [&](const auto& usualPrice) {
            return usualPrice.Definition() == price.Definition() && usualPrice.ExactValue() <= price.ExactValue();
        };
        auto found = std::ranges::find_if(fullPricing._prices, isUnreduced);
        if (found != fullPricing._prices.end()) return &*found;
    }
    return nullptr;
}

void PricingData::Describe(Engine::TypeBuilder<PricingData>& type) {
    using Self = PricingData;
    type.BothCapitalized<&Self::_type, &Self::_product>();
    // For remote data. Saves only contain purchases for real money, which need none of these members.
    type.Read("Price", &Self::AddPrice);
    type.Read("Prices", &Self::AddPrices);
    type.Read("Variable", &Self::SetVariable);
    type.Saved("AdCount", &Self::_advertCount).AtLeast(1);
    type.Saved("VariablePrice", &Self::VariablePrice, &Self::SetVariablePrice);
    type.Fields<&Self::_prices, &Self::_advertCount, &Self::_adSkip, &Self::_variable>();
    type.Field<&Self::_variablePrice>().AtLeast(0);  // 0 is refused, not corrected
    type.Field<&Self::_nights>().AtLeast(0);
    type.AfterLoad(&Self::RejectInvalidPrice).BeforeRead(&Self::BeginReading).AfterRead(&Self::FinishReading);
}

}  // namespace Orvo::UniversalOffers
