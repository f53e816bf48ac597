#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"

namespace Entities::Authentication {

// Invites the player to link the account. The task ends when the player closes the invitation. If the invitation is shown, the task queue executes no
// task with a cooldown until the cooldown has ended.
class AccountLinkPopupTask : public Orvo::TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<AccountLinkPopupTask>& type) {
        type.SaveName("AccountLinkPopupTask").Base<Orvo::TaskQueue::AQueueableTaskWithCooldown>();
    }
    Engine::Task<> Execute(std::stop_token cancellation) override {
        auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(Orvo::Core::AGame::Service<Orvo::EngineGameServices::AuthenticationManager>());
        auto isClosed = std::make_shared<bool>(false);  // shared with the callback, because the window may stay open after this task was cancelled
        if (!manager || !manager->TryToShowAccountLinkPopup([isClosed] { *isClosed = true; })) co_return;
        MarkCooldownSuccess();
        while (!*isClosed && !cancellation.stop_requested()) co_await Engine::NextFrame();
    }
};

}  // namespace Entities::Authentication
