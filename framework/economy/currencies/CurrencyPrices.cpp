#include "framework/economy/currencies/CurrencyPrices.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void IncrementalCurrencyAmount::Describe(Engine::TypeBuilder<IncrementalCurrencyAmount>& type) {
    using Self = IncrementalCurrencyAmount;
    type.Field("currency", &Self::_currencyDefinition).FormerName("currencyDefinition");
    type.Saved("currencyDef", &Self::_currencyDefinition);
    type.Both<&Self::_levelData>();
    type.AfterLoad(&Self::Sort).AfterRead(&Self::Sort);
    type.Check([](const Self& price) {
        bool falls = std::ranges::any_of(price._levelData, [](const LevelData& from) { return from.Increment < 0; });
        return falls ? "The price falls with the level. Set increments of 0 or more." : "";
    });
}

}  // namespace Entities::Utils

namespace Orvo::Currencies {

void IncrementalLevelPricingDefinition::Describe(Engine::TypeBuilder<IncrementalLevelPricingDefinition>& type) {
    type.Base<ALevelPricingDefinition>();
    type.Field<&IncrementalLevelPricingDefinition::_price>();
}
static const Engine::Described<LevelPricingDefinitionsTranslator> described;

}  // namespace Orvo::Currencies
