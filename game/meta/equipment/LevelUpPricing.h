#pragma once

#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/CurrencyAmount.h"

// What the levels of the hero's equipment cost: an amount of each of several currencies, all paid together.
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

// Grows faster from level to level.
class EquipmentSoftCurrencyPriceScalingPreset : public AIntLevelingFormula {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSoftCurrencyPriceScalingPreset>& type);
    int Evaluate(int level) const override;

private:
    int _baseValue = 102;
    int _levelFactor = 1;
    int _levelSumFactor = 3;   // for each level up to this one, as often as its number
    int _halfLevelFactor = 1;  // for every second level
};

// Grows by one step after so many levels.
class LevelUpPricePreset : public AIntLevelingFormula {
public:
    static void Describe(Engine::TypeBuilder<LevelUpPricePreset>& type);
    int Evaluate(int level) const override;

private:
    int _baseLevel = 1;
    int _levelIncrement = 1;
    int _baseValue = 0;
    int _valueIncrement = 0;
};

struct LevelUpCurrencyPreset {
    static void Describe(Engine::TypeBuilder<LevelUpCurrencyPreset>& type);
    // None without a currency or a formula.
    std::optional<Orvo::Currencies::CurrencyAmount> TryGetPrice(int level) const;

    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> Currency;
    std::shared_ptr<AIntLevelingFormula> LevelingFormula;
};

class LevelUpPricingDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Prices = std::vector<Orvo::Currencies::CurrencyAmount>;
    static void Describe(Engine::TypeBuilder<LevelUpPricingDefinition>& type);
    // Of the step from that level to the next, in the designers' order.
    Prices GetPricing(int level) const;
    // Of all steps from the first level to the one after this.
    Prices GetTotalPricing(int upToLevel) const;
    const std::vector<LevelUpCurrencyPreset>& PricingPerCurrency() const { return _pricingPerCurrency; }

private:
    std::vector<LevelUpCurrencyPreset> _pricingPerCurrency;
};

}  // namespace Entities::Equipment
