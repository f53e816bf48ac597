#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

// The price for clearing cells under rubble, in the coins of the run. It rises with each cell.
class BonusHexPricingDefinition : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<BonusHexPricingDefinition>& type);
    // bonusHexNumber starts at 1.
    Orvo::Currencies::CurrencyAmount GetPriceForBonusHex(int bonusHexNumber) const;

private:
    int _basePrice = 0;  // price of the first cell
    int _increment = 0;  // added for each further cell
};

}  // namespace Entities::Level
