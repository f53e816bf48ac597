#pragma once

#include "framework/core/numbers/AIncrementalValue.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Utils {

// An amount of a currency that grows with a level. See AIncrementalValue.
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

// Defines the price of each level of something.
class ALevelPricingDefinition : public Saving::SavedDefinition {
public:
    // Returns an amount of 0 if the level has no price. That amount can lack a currency.
    virtual CurrencyAmount GetPrice(int level) const = 0;
};

class IncrementalLevelPricingDefinition : public ALevelPricingDefinition {
public:
    static void Describe(Engine::TypeBuilder<IncrementalLevelPricingDefinition>& type);
    CurrencyAmount GetPrice(int level) const override { return _price.GetAmount(level); }

private:
    Entities::Utils::IncrementalCurrencyAmount _price;  // the price of each level; all increments up to the level are added up
};

class LevelPricingDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ALevelPricingDefinition, LevelPricingDefinitionsTranslator, IncrementalLevelPricingDefinition> {};

}  // namespace Orvo::Currencies
