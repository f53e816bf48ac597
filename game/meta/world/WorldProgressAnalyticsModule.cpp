#include "game/meta/world/StageInstance.h"
#include "game/meta/world/WorldManager.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::WorldProgress {

using namespace Orvo::Analytics;

// Logs claimed star chests and the player's progress. Must be on the same object as the WorldManager.
class WorldProgressAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<EventStarChestClaimed>([this](const EventStarChestClaimed& event) {
            LogEconomyEarn(Analytics(), "star_chest", ClaimMethod::Free)
                .SourceId(std::to_string(event.StageNumber))
                .Param("star_number", event.StarNumber);
        });
        Engine::Ref<WorldManager> world = GetComponent<WorldManager>();
        On(world->WorldProgressChangedSignal,
           [this, world] { Analytics().SetUserProperty("max_stage", std::to_string(world->HighestStageIndexCompleted() + 1)); });
    }
};
static const Engine::Described<WorldProgressAnalyticsModule> described;

}  // namespace Entities::WorldProgress
