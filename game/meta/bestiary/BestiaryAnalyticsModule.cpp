/*
 * Logs each claimed reward of the bestiary as a free economy gain, with the enemy as its source
 * and the tier taken from the event, where the first tier is 1 and not 0.
 */
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Bestiary {

using namespace Orvo::Analytics;

class BestiaryAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<BestiaryRewardClaimedEvent>([this](const BestiaryRewardClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "bestiary", ClaimMethod::Free).SourceId(event.Enemy).Tier(event.Tier).ParamReward(event.Reward);
        });
    }
};
static const Engine::Described<BestiaryAnalyticsModule> described;

}  // namespace Entities::Bestiary
