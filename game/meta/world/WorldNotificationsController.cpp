/*
 * Turns the state of the star chests into badges in the menu. Once the WorldManager is available,
 * the component listens for progress and for claimed chests, and both lead to the same refresh. A
 * refresh keeps no counts of its own but works out both badges anew from the stages.
 */
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/world/StageInstance.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Orvo::Core::AGame;

// Shows a badge in the menu for each mode with claimable star chests.
class WorldNotificationsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WorldNotificationsController>& type) {
        type.Fields<&WorldNotificationsController::_unclaimedRewardsNormalModeNotificationHolder,
                    &WorldNotificationsController::_unclaimedRewardsHardModeNotificationHolder>();
    }

protected:
    void OnCreate() override { AGame::WhenService<WorldManager>().Then({this, &WorldNotificationsController::RegisterNotifications}); }

private:
    void RegisterNotifications(WorldManager& world) {
        world.WorldProgressChangedSignal.AddListener({this, &WorldNotificationsController::RefreshNotifications});
        AGame::GlobalEventAggregator().Register<EventStarChestClaimed>({this, &WorldNotificationsController::RefreshNotifications});
        // The listeners report only later changes, so the badges need a first refresh for chests
        // that are already claimable.
        RefreshNotifications();
    }
    void RefreshNotifications() {
        auto* world = AGame::Service<WorldManager>();
        // The listeners pass no manager, so it is looked up again. Without one, the badges stay as
        // they are.
        if (!world) return;
        auto refresh = [&](const Holder& holder, StageDiffMode mode) {
            // One claimable chest in one stage is enough, and the search stops there.
            auto hasClaimable = [&](const auto& stage) { return stage->GetModeInstance(mode).ClaimableRewardsCount() > 0; };
            if (holder) holder->SetOwnNotificationEnabled(std::ranges::any_of(world->StageInstances(), hasClaimable));
        };
        refresh(_unclaimedRewardsNormalModeNotificationHolder, StageDiffMode::Normal);
        refresh(_unclaimedRewardsHardModeNotificationHolder, StageDiffMode::Hard);
    }

    using Holder = Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder>;
    Holder _unclaimedRewardsNormalModeNotificationHolder;
    Holder _unclaimedRewardsHardModeNotificationHolder;
};

}  // namespace Entities::WorldProgress
