#include "framework/economy/currencies/CurrencyPrices.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void IncrementalCurrencyAmount::Describe(Engine::TypeBuilder<IncrementalCurrencyAmount>& type) {
    using Self = IncrementalCurrencyAmount;
    type.Field("currency", &Self::_currencyDefinition).FormerName("currencyDefinition");
    type.Saved("currencyDef", &Self::_currencyDefinition);
    type.Both<&Self::_levelData>();
    type.AfterLoad(&Self::Sort).AfterRead(&Self::Sort);
}

}  // namespace Entities::Utils

namespace Orvo::Currencies {

void IncrementalLevelPricingDefinition::Describe(Engine::TypeBuilder<IncrementalLevelPricingDefinition>& type) {
    type.Base<ALevelPricingDefinition>();
    type.Field<&IncrementalLevelPricingDefinition::_price>();
}
static const Engine::Described<IncrementalLevelPricingDefinition, LevelPricingDefinitionsTranslator> described;

}  // namespace Orvo::Currencies
