#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/level/fight/run/ALevelContext.h"

namespace Entities::Level {

// The price of levels, and the levels that can follow another one. Only stages of the campaign have a price.
class LevelPlayHelper {
public:
    using CurrencyAmount = Orvo::Currencies::CurrencyAmount;

    static CurrencyAmount GetCostOfStage(int stageIndex);
    static CurrencyAmount GetPlayCost(const ALevelContext& context) { return CostOf(context, context.CampaignStageIndex()); }
    static CurrencyAmount GetPlayCostForNextStage(const ALevelContext& context) { return CostOf(context, context.CampaignStageIndex() + 1); }
    static bool CanPay(const ALevelContext& context);
    static bool HasNextStage(const ALevelContext& context);
    // Returns whether there is a next stage and the player can pay for it.
    static bool CanPlayNextStage(const ALevelContext& context);
    static bool CanPlayAgain(const ALevelContext& context);

    // Return the level that can be played next, or null. The player must still pay for it.
    static std::shared_ptr<ALevelContext> NextStage(const ALevelContext& finished);
    static std::shared_ptr<ALevelContext> SameStage(const ALevelContext& finished);

private:
    static CurrencyAmount CostOf(const ALevelContext& context, int stageIndex);
};

}  // namespace Entities::Level
