#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"

// The prices for upgrading the hero's equipment. An upgrade can cost several currencies.
namespace Entities::Equipment {

class AIntLevelingFormula {
public:
    virtual ~AIntLevelingFormula() = default;
    virtual int Evaluate(int level) const = 0;
};

class LinearLevelingFormula : public AIntLevelingFormula {
public:
    static void Describe(Engine::TypeBuilder<LinearLevelingFormula>& type);
    int Evaluate(int level) const override;

private:
    int _baseValue = 0;
    int _levelFactor = 1;
};

// A price that grows faster with each level.
class EquipmentSoftCurrencyPriceScalingPreset : public AIntLevelingFormula {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSoftCurrencyPriceScalingPreset>& type);
    int Evaluate(int level) const override;

private:
    int _baseValue = 102;  // the part of the price that is the same at each level
    int _levelFactor = 1;
    int _levelSumFactor = 3;   // multiplies the sum 1 + 2 + ... + level
    int _halfLevelFactor = 1;  // the price rises by this at every second level
};

// A price that grows by _valueIncrement after every _levelIncrement levels.
class LevelUpPricePreset : public AIntLevelingFormula {
public:
    static void Describe(Engine::TypeBuilder<LevelUpPricePreset>& type);
    int Evaluate(int level) const override;

private:
    int _baseLevel = 1;       // level of the first price
    int _levelIncrement = 1;  // number of levels after which the price rises
    int _baseValue = 0;       // first price
    int _valueIncrement = 0;  // amount by which the price rises after every _levelIncrement levels
};

struct LevelUpCurrencyPreset {
    static void Describe(Engine::TypeBuilder<LevelUpCurrencyPreset>& type);
    // Returns the price of the upgrade from level to the next one. Returns nullopt if the currency or the formula is missing.
    std::optional<Orvo::Currencies::CurrencyAmount> TryGetPrice(int level) const;

    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> Currency;
    std::shared_ptr<AIntLevelingFormula> LevelingFormula;
};

class LevelUpPricingDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Prices = std::vector<Orvo::Currencies::CurrencyAmount>;
    static void Describe(Engine::TypeBuilder<LevelUpPricingDefinition>& type);
    // Returns the prices of the upgrade from level to the next one, in the order of the data.
    Prices GetPricing(int level) const;
    // Returns the total prices of all upgrades from level 1 to upToLevel + 1.
    Prices GetTotalPricing(int upToLevel) const;
    const std::vector<LevelUpCurrencyPreset>& PricingPerCurrency() const { return _pricingPerCurrency; }

private:
    std::vector<LevelUpCurrencyPreset> _pricingPerCurrency;  // the price in each currency
};

}  // namespace Entities::Equipment
