#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"

namespace Orvo::UniversalOffers {

// What an offer is paid with. Nobody sells one that doesn't say.
enum class PricingType { Undefined = 0, VirtualCurrency = 1, Advert = 3, Free = 4, AdvertVirtualCurrency = 6 };

// The price of an offer: all its amounts, and before them a number of videos to watch.
class PricingData {
public:
    static void Describe(Engine::TypeBuilder<PricingData>& type);
    // The same way to pay, at other prices.
    PricingData WithPrices(std::vector<Currencies::CurrencyAmount> prices) const;

    PricingType Type() const { return _type; }
    const std::vector<Currencies::CurrencyAmount>& Prices() const { return _prices; }
    int VideoCount() const;

private:
    PricingType _type = PricingType::Undefined;
    std::vector<Currencies::CurrencyAmount> _prices;
    int _advertCount = 1;
};

}  // namespace Orvo::UniversalOffers
