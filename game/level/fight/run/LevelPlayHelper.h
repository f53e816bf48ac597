#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/level/fight/run/ALevelContext.h"

namespace Entities::Level {

// What it costs to play a level, and whether the player may go straight on to the next. Only the campaign's stages cost anything.
class LevelPlayHelper {
public:
    using CurrencyAmount = Orvo::Currencies::CurrencyAmount;

    static CurrencyAmount GetCostOfStage(int stageIndex);
    static CurrencyAmount GetPlayCost(const ALevelContext& context) { return CostOf(context, context.CampaignStageIndex()); }
    static CurrencyAmount GetPlayCostForNextStage(const ALevelContext& context) { return CostOf(context, context.CampaignStageIndex() + 1); }
    static bool CanPay(const ALevelContext& context);
    static bool HasNextStage(const ALevelContext& context);
    // There is one, and he can pay for it.
    static bool CanPlayNextStage(const ALevelContext& context);
    static bool CanPlayAgain(const ALevelContext& context);

    // What may follow a level, if he pays for it. None where nothing follows.
    static std::shared_ptr<ALevelContext> NextStage(const ALevelContext& finished);
    static std::shared_ptr<ALevelContext> SameStage(const ALevelContext& finished);

private:
    static CurrencyAmount CostOf(const ALevelContext& context, int stageIndex);
};

}  // namespace Entities::Level
