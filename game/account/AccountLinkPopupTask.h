#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Entities::Authentication {

// Invites the player to link the account, and ends when the player has closed the invitation. The cooldown prevents other automatic windows until it
// has ended.
class AccountLinkPopupTask : public Orvo::TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<AccountLinkPopupTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

}  // namespace Entities::Authentication
