#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

// The price for clearing cells under rubble, in the coins of the run. It rises with each cell.
class BonusHexPricingDefinition : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<BonusHexPricingDefinition>& type);
    // Returns the price of the next cell. bonusHexNumber is 1 for the first cell that the player clears, 2 for the second, and so on.
    Orvo::Currencies::CurrencyAmount GetPriceForBonusHex(int bonusHexNumber) const;

private:
    int _basePrice = 0;  // price of the first cell
    int _increment = 0;  // amount by which the price rises with each cleared cell
};

}  // namespace Entities::Level
