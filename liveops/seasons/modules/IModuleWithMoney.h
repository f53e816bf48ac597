#pragma once

#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Seasonality {

using SeasonMoney = std::vector<Currencies::ABaseCurrencyDefinition*>;

// A module with currencies that can't be used after the season has ended.
class IModuleWithMoney {
public:
    virtual ~IModuleWithMoney() = default;
    virtual SeasonMoney MoneyOfTheSeason() const = 0;
};

// Adds the season's currencies in the reward to the player's pockets at once instead of sending them by letter, because the season compensates what
// is in the pockets at its end. Returns the rest of the reward.
Rewards::Reward PocketSeasonMoney(const Rewards::Reward& reward, const SeasonMoney& money);

}  // namespace Orvo::Seasonality
