/*
 * Works out what an upgrade of a tower costs at a level, in currencies and in materials, by
 * summing level increments. The increments are sorted when an asset is loaded or read, and the
 * price getters afterwards just read them. An asset check reports pricings with more than one
 * currency row.
 */
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"

#include "engine/content/AssetReview.h"
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"

namespace Entities::Level {

using Orvo::Currencies::CurrencyAmount;

CurrencyAmount TowerUpgradePricingDefinition::CurrencyLevelPrice::GetPrice(int level) const {
    // Without a currency, the result is a default amount, whatever LevelData contains.
    return Currency ? CurrencyAmount(Currency.Get(), Orvo::Utils::SumIncrements(LevelData, level)) : CurrencyAmount();
}

CurrencyAmount TowerUpgradePricingDefinition::GetPrice(int level) const {
    return _currencies.empty() ? CurrencyAmount() : _currencies.front().GetPrice(level);
}

std::vector<CurrencyAmount> TowerUpgradePricingDefinition::GetPrices(int level) const {
    std::vector<CurrencyAmount> prices;
    for (const CurrencyLevelPrice& currency : _currencies) {
        // Rows without a currency are left out, so an index in the result needn't match the index
        // in Currencies().
        if (currency.Currency) prices.push_back(currency.GetPrice(level));
    }
    return prices;
}

int TowerUpgradePricingDefinition::GetMaterialPrice(int level) const {
    // The conversion to a whole number comes after the summing, so fractions of single increments
    // aren't lost one by one.
    return Engine::Truncate<int>(Orvo::Utils::SumIncrements(_materialLevelData, level, 0));
}

void TowerUpgradePricingDefinition::Sort() {
    for (CurrencyLevelPrice& currency : _currencies) Orvo::Utils::SortByLevel(currency.LevelData);
    Orvo::Utils::SortByLevel(_materialLevelData);
}

void TowerUpgradePricingDefinition::CurrencyLevelPrice::Describe(Engine::TypeBuilder<CurrencyLevelPrice>& type) {
    type.Fields<&CurrencyLevelPrice::Currency, &CurrencyLevelPrice::LevelData>();
    type.Saved("currencyDef", &CurrencyLevelPrice::Currency);
    type.Saved<&CurrencyLevelPrice::LevelData>().Replace();
}
void TowerUpgradePricingDefinition::Describe(Engine::TypeBuilder<TowerUpgradePricingDefinition>& type) {
    using Self = TowerUpgradePricingDefinition;
    type.Base<ALevelPricingDefinition>().SaveName("TowerUpgradePricingDefinition");
    type.Fields<&Self::_currencies, &Self::_materialLevelData>();
    type.Saved<&Self::_currencies>().Replace();
    type.Saved<&Self::_materialLevelData>().Replace();
    // The getters are const and don't sort, so both ways of filling the asset must end in Sort.
    type.AfterLoad(&Self::Sort).AfterRead(&Self::Sort);
}

static const Engine::Reviewed<TowerUpgradePricingDefinition> reviewed([](const TowerUpgradePricingDefinition& pricing, Engine::AssetReview& review) {
    if (pricing.Currencies().size() > 1)
        review.Report("An upgrade costs all of these currencies, but players only see the first price. Remove the others.", "currencies");
});

}  // namespace Entities::Level
