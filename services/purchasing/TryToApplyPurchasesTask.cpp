#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Entities::TaskQueue {

// Grants paid orders that are still pending. Runs in the queue of windows at Home.
class TryToApplyPurchasesTask : public Orvo::TaskQueue::AQueueableTask {
public:
    Engine::Task<> Execute(std::stop_token) override {
        if (auto* purchasing = Orvo::Core::AGame::Service<Orvo::Purchasing::IPurchasingManager>()) purchasing->ProcessPendingPurchases();
        co_return;
    }
};
static const Engine::Described<TryToApplyPurchasesTask> described;

}  // namespace Entities::TaskQueue
