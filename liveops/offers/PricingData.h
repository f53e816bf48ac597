#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/variables/AVariable.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::UniversalOffers {

// What an offer is paid with. Nobody sells one that doesn't say.
enum class PricingType {
    Undefined = 0,
    VirtualCurrency = 1,
    RealCurrency = 2,
    Advert = 3,
    Free = 4,
    Variable = 5,
    AdvertVirtualCurrency = 6
};

// Whether a player with a token may spare himself the videos: as he is asked everywhere, never, or without being asked.
enum class AdSkipOverride { NoOverride = 0, Video = 1, Skip = 2 };

// The price of an offer: all its amounts, and before them a number of videos to watch. Or real money, as much as the store takes for a
// product.
class PricingData {
public:
    static void Describe(Engine::TypeBuilder<PricingData>& type);
    PricingData() = default;
    explicit PricingData(Purchasing::ProductID product) : _type(PricingType::RealCurrency), _product(std::move(product)) {}
    // Returns a copy with fixed prices, also if this one is in nights.
    PricingData WithPrices(std::vector<Currencies::CurrencyAmount> prices) const;

    PricingType Type() const { return _type; }
    // A price in nights is calculated by each call, from the player's frontier at that moment.
    const std::vector<Currencies::CurrencyAmount>& Prices() const;
    int VideoCount() const;
    // False where it says neither what it costs nor that it is free.
    bool IsComplete() const;
    AdSkipOverride AdSkip() const { return _adSkip; }
    // None for what isn't sold by the store.
    std::string ProductID() const { return _type == PricingType::RealCurrency ? _product.ID() : ""; }
    // So much is taken from a number that the game keeps, such as stamps on a card.
    DataStructures::AVariable<int>* Variable() const { return _type == PricingType::Variable ? _variable.Get() : nullptr; }
    int VariablePrice() const { return _variablePrice; }
    bool HasEnoughOfVariable() const;
    void PayVariable(int times) const;  // with -1 it comes back

private:
    void RefuseMiswritten();
    PricingType _type = PricingType::Undefined;
    Purchasing::ProductID _product;
    mutable std::vector<Currencies::CurrencyAmount> _prices;
    double _nights = 0;  // in place of the prices: the pay of so many won nights
    int _advertCount = 1;
    AdSkipOverride _adSkip = AdSkipOverride::NoOverride;
    Engine::Ref<DataStructures::AVariable<int>> _variable;
    int _variablePrice = 1;
};

}  // namespace Orvo::UniversalOffers
