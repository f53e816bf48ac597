#include "liveops/offers/PricingData.h"

#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

int PricingData::VideoCount() const {
    return _type == PricingType::Advert || _type == PricingType::AdvertVirtualCurrency ? std::max(_advertCount, 1) : 0;
}

bool PricingData::HasEnoughOfVariable() const {
    return _type != PricingType::Variable || (_variable && _variable->GetValue() >= _variablePrice);
}

void PricingData::PayVariable(int times) const {
    if (auto* variable = Variable()) variable->SetValue(variable->GetValue() - times * _variablePrice);
}

PricingData PricingData::WithPrices(std::vector<Currencies::CurrencyAmount> prices) const {
    PricingData copy = *this;
    copy._prices = std::move(prices);
    return copy;
}

void PricingData::Describe(Engine::TypeBuilder<PricingData>& type) {
    using Self = PricingData;
    type.Fields<&Self::_type, &Self::_product>();
    type.Saved("Type", &Self::_type);  // saves know only what is paid in the store
    type.Saved("Product", &Self::_product);
    type.Fields<&Self::_prices, &Self::_advertCount, &Self::_adSkip, &Self::_variable>();
    type.Field<&Self::_variablePrice>().AtLeast(0);
}

}  // namespace Orvo::UniversalOffers
