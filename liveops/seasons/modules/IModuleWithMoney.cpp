/*
 * Splits a reward in two: amounts in the given currencies go straight to the wallet, and the rest
 * is returned for the caller to deliver.
 */
#include "liveops/seasons/modules/IModuleWithMoney.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"

namespace Orvo::Seasonality {

Rewards::Reward PocketSeasonMoney(const Rewards::Reward& reward, const SeasonMoney& money) {
    Rewards::CurrencyRewardsExtensionMethods::CurrencyRewardList removed;
    Rewards::Reward otherRewards = Rewards::CurrencyRewardsExtensionMethods::RemoveCurrencyDefinitions(reward, money, false, &removed);
    auto* wallet = Core::AGame::Service<Currencies::ICurrencyManager>();
    for (const auto& part : removed) {
        if (wallet) wallet->AddCurrency(part->CurrencyAmount());
    }
    // If nothing is left, returns an empty reward instead of null, so that the caller always gets
    // an object.
    return otherRewards ? otherRewards : std::make_shared<Rewards::EmptyRewardInstance>();
}

}  // namespace Orvo::Seasonality
