/*
 * Calculates the price of a bonus hex, which rises by a fixed step with each number.
 */
#include "game/level/fight/towers/grid/BonusHexPricingDefinition.h"

#include "engine/types/Type.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"

namespace Entities::Level {

Orvo::Currencies::CurrencyAmount BonusHexPricingDefinition::GetPriceForBonusHex(int bonusHexNumber) const {
    auto* currencies = Orvo::Currencies::CurrencyGlobalData::Instance();
    // Numbers start at 1, which costs just the base price: with base 100 and increment 50, number
    // 3 costs 200.
    double price = _basePrice + static_cast<double>(_increment) * (bonusHexNumber - 1);
    return {currencies ? currencies->RunCoins.Get() : nullptr, price};
}

void BonusHexPricingDefinition::Describe(Engine::TypeBuilder<BonusHexPricingDefinition>& type) {
    type.Field<&BonusHexPricingDefinition::_basePrice>().AtLeast(0);
    type.Field<&BonusHexPricingDefinition::_increment>().AtLeast(0);
}

}  // namespace Entities::Level
