#pragma once

#include "framework/core/numbers/AIncrementalValue.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Utils {

// An amount of a currency that grows with a level. Designers define how much each level adds. The amount for a level is the sum of these additions up
// to that level.
class IncrementalCurrencyAmount {
public:
    using LevelData = AIncrementalValue<double>::LevelData;
    static void Describe(Engine::TypeBuilder<IncrementalCurrencyAmount>& type);

    Orvo::Currencies::CurrencyAmount GetAmount(int level) const {
        return {_currencyDefinition.Get(), AIncrementalValue<double>::SumUpTo(_levelData, level)};
    }

private:
    void Sort() { std::ranges::stable_sort(_levelData, {}, &LevelData::Level); }

    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _currencyDefinition;
    std::vector<LevelData> _levelData;
};

}  // namespace Entities::Utils

namespace Orvo::Currencies {

// Defines a price for each level, for example for the levels of a skill.
class ALevelPricingDefinition : public Saving::SavedDefinition {
public:
    // Returns the price for the level. If the level has no price, returns an amount of 0, whose currency can be null.
    virtual CurrencyAmount GetPrice(int level) const = 0;
};

class IncrementalLevelPricingDefinition : public ALevelPricingDefinition {
public:
    static void Describe(Engine::TypeBuilder<IncrementalLevelPricingDefinition>& type);
    CurrencyAmount GetPrice(int level) const override { return _price.GetAmount(level); }

private:
    // How much each level adds to the price; the price of a level is the sum of these additions up to that level.
    Entities::Utils::IncrementalCurrencyAmount _price;
};

class LevelPricingDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ALevelPricingDefinition, LevelPricingDefinitionsTranslator, IncrementalLevelPricingDefinition> {};

}  // namespace Orvo::Currencies
