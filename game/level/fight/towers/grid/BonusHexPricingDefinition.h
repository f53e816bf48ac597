#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/types/TypeFwd.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

// What it costs, in a run's own coins, to clear places of the grid that lie under rubble. Each costs more than the one before.
class BonusHexPricingDefinition : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<BonusHexPricingDefinition>& type);
    // The first one is number 1.
    Orvo::Currencies::CurrencyAmount GetPriceForBonusHex(int bonusHexNumber) const;

private:
    int _basePrice = 0;
    int _increment = 0;
};

}  // namespace Entities::Level
