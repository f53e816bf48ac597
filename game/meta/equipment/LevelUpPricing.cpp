/*
 * Calculates what upgrades cost, with one formula for each currency. A definition passes the level
 * to its presets, and each preset asks its formula for the amount. The formulas calculate in
 * double and convert to int only at the end, so large levels don't overflow on the way.
 */
#include "game/meta/equipment/LevelUpPricing.h"

#include "engine/content/AssetReview.h"
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Entities::Equipment {

using Orvo::Currencies::CurrencyAmount;

int LinearLevelingFormula::Evaluate(int level) const { return Engine::Truncate<int>(_baseValue + double(level) * _levelFactor); }

// With the default values, level 5 costs 102 + 5 + 3 * 15 + 2 = 154. The division level / 2 must
// stay an integer division: levels 4 and 5 both give 2, which makes the last part rise only at
// every second level.
int EquipmentSoftCurrencyPriceScalingPreset::Evaluate(int level) const {
    double allLevels = double(level) * (double(level) + 1) / 2;
    return Engine::Truncate<int>(_baseValue + double(level) * _levelFactor + _levelSumFactor * allLevels + double(level / 2) * _halfLevelFactor);
}

int LevelUpPricePreset::Evaluate(int level) const {
    // With a base level of 1 and an increment of 5, levels 1 to 5 give 0 steps and level 6 gives
    // the first. The 64-bit type keeps the subtraction from overflowing, and max prevents a
    // division by zero by treating increments below 1 as 1.
    std::int64_t steps = (std::int64_t(level) - _baseLevel) / std::max(_levelIncrement, 1);
    return Engine::Truncate<int>(_baseValue + double(steps) * _valueIncrement);
}

std::optional<CurrencyAmount> LevelUpCurrencyPreset::TryGetPrice(int level) const {
    if (!Currency || !LevelingFormula) return {};
    return CurrencyAmount(Currency.Get(), LevelingFormula->Evaluate(level));
}

// A preset without a price is logged and left out, so the upgrade then costs only the remaining
// currencies. Presets with the same currency keep separate entries.
LevelUpPricingDefinition::Prices LevelUpPricingDefinition::GetPricing(int level) const {
    Prices prices;
    for (const LevelUpCurrencyPreset& preset : _pricingPerCurrency) {
        if (auto price = preset.TryGetPrice(level)) prices.push_back(*price);
        else Debug::LogError("Could not get valid price from preset!", this);
    }
    return prices;
}

// Evaluates every level singly, because formulas can have steps. For the default
// LinearLevelingFormula and upToLevel 3, the sum is 1 + 2 + 3 = 6. If upToLevel is below 1 or the
// formula is missing, the entry stays in the list with the amount 0.
LevelUpPricingDefinition::Prices LevelUpPricingDefinition::GetTotalPricing(int upToLevel) const {
    Prices total;
    for (const LevelUpCurrencyPreset& preset : _pricingPerCurrency) {
        double sum = 0;
        for (int level = 1; preset.LevelingFormula && level <= upToLevel; ++level) sum += preset.LevelingFormula->Evaluate(level);
        total.emplace_back(preset.Currency.Get(), sum);
    }
    return total;
}

void LinearLevelingFormula::Describe(Engine::TypeBuilder<LinearLevelingFormula>& type) {
    type.Fields<&LinearLevelingFormula::_baseValue, &LinearLevelingFormula::_levelFactor>();
}
void EquipmentSoftCurrencyPriceScalingPreset::Describe(Engine::TypeBuilder<EquipmentSoftCurrencyPriceScalingPreset>& type) {
    type.Fields<&EquipmentSoftCurrencyPriceScalingPreset::_baseValue, &EquipmentSoftCurrencyPriceScalingPreset::_levelFactor,
                &EquipmentSoftCurrencyPriceScalingPreset::_levelSumFactor, &EquipmentSoftCurrencyPriceScalingPreset::_halfLevelFactor>();
}
void LevelUpPricePreset::Describe(Engine::TypeBuilder<LevelUpPricePreset>& type) {
    using Self = LevelUpPricePreset;
    type.Fields<&Self::_baseLevel, &Self::_levelIncrement, &Self::_baseValue, &Self::_valueIncrement>();
    type.Saved("BL", &Self::_baseLevel);
    type.Saved("LI", &Self::_levelIncrement);
    type.Saved("BV", &Self::_baseValue);
    type.Saved("VI", &Self::_valueIncrement);
}
void LevelUpCurrencyPreset::Describe(Engine::TypeBuilder<LevelUpCurrencyPreset>& type) {
    type.Field<&LevelUpCurrencyPreset::Currency>().Needed();
    type.Saved("Curr", &LevelUpCurrencyPreset::Currency);
    type.Field<&LevelUpCurrencyPreset::LevelingFormula>().Needed();
}
void LevelUpPricingDefinition::Describe(Engine::TypeBuilder<LevelUpPricingDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&LevelUpPricingDefinition::_pricingPerCurrency>().Needed("The upgrades are free. Set at least one price.");
}
static const Engine::Reviewed<LevelUpPricingDefinition> reviewed([](const LevelUpPricingDefinition& pricing, Engine::AssetReview& review) {
    // Counts presets and not different currencies, so three presets are reported even if two share
    // a currency.
    if (pricing.PricingPerCurrency().size() > 2)
        review.Report("An upgrade costs all of these currencies, but players only see the first two. Remove the others.", "pricingPerCurrency");
});

}  // namespace Entities::Equipment
