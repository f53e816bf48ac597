#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Currencies {
class ABaseCurrencyDefinition;
}

namespace Orvo::Seasonality {

using SeasonMoney = std::vector<Currencies::ABaseCurrencyDefinition*>;

// A module with currencies that nobody can use once its season is over.
class IModuleWithMoney {
public:
    virtual ~IModuleWithMoney() = default;
    virtual SeasonMoney MoneyOfTheSeason() const = 0;
};

// No letter brings such money: it goes into the purse, for which the season pays at its end. What else there is in the reward.
Rewards::Reward PutMoneyIntoPurse(const Rewards::Reward& reward, const SeasonMoney& money);

}  // namespace Orvo::Seasonality
