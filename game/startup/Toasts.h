#pragma once

#include "framework/ui/widgets/toasts/InGameNotificationManager.h"

namespace Entities::Global {

// Shows the toasts that features publish, and a greeting if the player returns to the game.
class Toasts : public Orvo::CustomUI::InGameNotifications::InGameNotificationManager {
protected:
    void OnStart() override;

private:
    Engine::Task<> Begin();
};

}  // namespace Entities::Global
