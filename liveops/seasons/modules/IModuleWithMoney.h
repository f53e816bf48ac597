#pragma once

#include <vector>

namespace Orvo::Currencies {
class ABaseCurrencyDefinition;
}

namespace Orvo::Seasonality {

// A module with currencies that nobody can use once its season is over, so that no letter brings them.
class IModuleWithMoney {
public:
    virtual ~IModuleWithMoney() = default;
    virtual std::vector<Currencies::ABaseCurrencyDefinition*> MoneyOfTheSeason() const = 0;
};

}  // namespace Orvo::Seasonality
