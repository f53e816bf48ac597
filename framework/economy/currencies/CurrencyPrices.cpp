#include "framework/economy/currencies/CurrencyPrices.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void IncrementalCurrencyAmount::Describe(Engine::TypeBuilder<IncrementalCurrencyAmount>& type) {
    type.Field("currency", &IncrementalCurrencyAmount::_currencyDefinition).FormerName("currencyDefinition");
    type.Saved("currencyDef", &IncrementalCurrencyAmount::_currencyDefinition);
    type.Both("levelData", &IncrementalCurrencyAmount::_levelData);
    type.AfterLoad(&IncrementalCurrencyAmount::Sort).AfterRead(&IncrementalCurrencyAmount::Sort);
}

}  // namespace Entities::Utils

namespace Orvo::Currencies {

void ALevelPricingDefinition::Describe(Engine::TypeBuilder<ALevelPricingDefinition>& type) { type.Base<SavedDefinition>(); }

void IncrementalLevelPricingDefinition::Describe(Engine::TypeBuilder<IncrementalLevelPricingDefinition>& type) {
    type.Base<ALevelPricingDefinition>();
    type.Field("price", &IncrementalLevelPricingDefinition::_price);
}
static const Engine::Described<IncrementalLevelPricingDefinition> described;

}  // namespace Orvo::Currencies
