#pragma once

#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/stats/ScalingValueDefinition.h"

namespace Entities::Level {

// What the levels of a tower cost: currencies, all of which are paid together, and materials of the tower itself.
class TowerUpgradePricingDefinition : public Orvo::Currencies::ALevelPricingDefinition {
public:
    struct CurrencyLevelPrice {
        static void Describe(Engine::TypeBuilder<CurrencyLevelPrice>& type);
        Orvo::Currencies::CurrencyAmount GetPrice(int level) const;
        Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> Currency;
        Orvo::Utils::LevelIncrements LevelData;
    };
    static void Describe(Engine::TypeBuilder<TowerUpgradePricingDefinition>& type);

    // Of the step from that level to the next.
    std::vector<Orvo::Currencies::CurrencyAmount> GetPrices(int level) const;
    int GetMaterialPrice(int level) const;
    // The first currency alone.
    Orvo::Currencies::CurrencyAmount GetPrice(int level) const override;
    const std::vector<CurrencyLevelPrice>& Currencies() const { return _currencies; }

private:
    void Sort();

    std::vector<CurrencyLevelPrice> _currencies;
    Orvo::Utils::LevelIncrements _materialLevelData;
};

}  // namespace Entities::Level
