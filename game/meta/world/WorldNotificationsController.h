#pragma once

#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

class WorldManager;

// Shows a badge in the menu for each mode with claimable star chests.
class WorldNotificationsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WorldNotificationsController>& type);

protected:
    void OnCreate() override;

private:
    void RegisterNotifications(WorldManager& world);
    void RefreshNotifications();

    using Holder = Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder>;
    Holder _unclaimedRewardsNormalModeNotificationHolder;
    Holder _unclaimedRewardsHardModeNotificationHolder;
};

}  // namespace Entities::WorldProgress
