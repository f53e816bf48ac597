/*
 * Describes the fields and save keys of level-based prices, and checks that a price doesn't fall
 * as the level rises. One check looks at the increments themselves, while the other compares
 * finished prices through GetPrice, so it also works for pricing types that have no increments.
 */
#include "framework/economy/currencies/CurrencyPrices.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"

namespace Entities::Utils {

void IncrementalCurrencyAmount::Describe(Engine::TypeBuilder<IncrementalCurrencyAmount>& type) {
    using Self = IncrementalCurrencyAmount;
    type.Field("currency", &Self::_currencyDefinition).FormerName("currencyDefinition");
    type.Saved("currencyDef", &Self::_currencyDefinition);
    type.Both<&Self::_levelData>();
    // Sorting is registered for both events, so that GetAmount can pass the list on without
    // sorting it for each call.
    type.AfterLoad(&Self::Sort).AfterRead(&Self::Sort);
    type.Check([](const Self& price) {
        bool falls = std::ranges::any_of(price._levelData, [](const LevelData& from) { return from.Increment < 0; });
        return falls ? "The price falls with the level. Set increments of 0 or more." : "";
    });
}

}  // namespace Entities::Utils

namespace Orvo::Currencies {

// Compares the price of a few levels with that of the level before.
static const Engine::Reviewed<ALevelPricingDefinition> reviewedPricing([](const ALevelPricingDefinition& pricing, Engine::AssetReview& review) {
    double previousPrice = 0;
    // Only these levels are sampled, so a dip between two of them goes unnoticed. Prices of 10, 20
    // and 15 for levels 1, 2 and 5 are reported at level 5, and the review stops there.
    for (int level : {1, 2, 5, 10, 20, 50, 100}) {
        const CurrencyAmount price = pricing.GetPrice(level);
        if (!price.IsDefined()) return;
        if (price.ExactValue() < previousPrice)
            return review.Report(
                fmt::format("Level {} costs {}, less than the {} before it. Set increments of 0 or more.", level, price.ExactValue(), previousPrice),
                "levelData");
        previousPrice = price.ExactValue();
    }
});

void IncrementalLevelPricingDefinition::Describe(Engine::TypeBuilder<IncrementalLevelPricingDefinition>& type) {
    type.Base<ALevelPricingDefinition>();
    type.Field<&IncrementalLevelPricingDefinition::_price>();
}
static const Engine::Described<LevelPricingDefinitionsTranslator> described;

}  // namespace Orvo::Currencies
