#pragma once

#include "framework/ui/widgets/toasts/InGameNotificationManager.h"

namespace Entities::Global {

// The toasts of this game: what features publish, and a greeting for players who return.
class Toasts : public Orvo::CustomUI::InGameNotifications::InGameNotificationManager {
protected:
    void OnStart() override;

private:
    Engine::Task<> Begin();
};

}  // namespace Entities::Global
