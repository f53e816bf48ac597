#include "liveops/offers/PricingData.h"

#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

int PricingData::VideoCount() const {
    return _type == PricingType::Advert || _type == PricingType::AdvertVirtualCurrency ? std::max(_advertCount, 1) : 0;
}

PricingData PricingData::WithPrices(std::vector<Currencies::CurrencyAmount> prices) const {
    PricingData copy = *this;
    copy._prices = std::move(prices);
    return copy;
}

void PricingData::Describe(Engine::TypeBuilder<PricingData>& type) {
    type.Field("type", &PricingData::_type);
    type.Field("prices", &PricingData::_prices);
    type.Field("advertCount", &PricingData::_advertCount);
}

}  // namespace Orvo::UniversalOffers
