#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Entities::Authentication {

// Invites the player to link his account, when it is time for that and nothing else has come up by itself today, and lets him look at it in peace.
class AccountLinkPopupTask : public Orvo::TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<AccountLinkPopupTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

}  // namespace Entities::Authentication
