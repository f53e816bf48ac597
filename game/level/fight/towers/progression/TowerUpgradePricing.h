#pragma once

#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/stats/ScalingValueDefinition.h"

namespace Entities::Level {

// The price of a tower's levels: an amount of each currency, and a number of the tower's own materials.
class TowerUpgradePricingDefinition : public Orvo::Currencies::ALevelPricingDefinition {
public:
    struct CurrencyLevelPrice {
        static void Describe(Engine::TypeBuilder<CurrencyLevelPrice>& type);
        Orvo::Currencies::CurrencyAmount GetPrice(int level) const;
        Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> Currency;
        Orvo::Utils::LevelIncrements LevelData;  // price by level
    };
    static void Describe(Engine::TypeBuilder<TowerUpgradePricingDefinition>& type);

    // Return the price of the upgrade from this level to the next.
    std::vector<Orvo::Currencies::CurrencyAmount> GetPrices(int level) const;
    int GetMaterialPrice(int level) const;
    // Returns the price in the first currency only.
    Orvo::Currencies::CurrencyAmount GetPrice(int level) const override;
    const std::vector<CurrencyLevelPrice>& Currencies() const { return _currencies; }

private:
    void Sort();

    std::vector<CurrencyLevelPrice> _currencies;      // prices in several currencies; an upgrade costs all of them together
    Orvo::Utils::LevelIncrements _materialLevelData;  // materials by level
};

}  // namespace Entities::Level
