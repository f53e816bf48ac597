#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "services/deeplinks/AppStatePreparers.h"

namespace Orvo::TaskQueue {
class TaskQueueDefinition;
}
namespace Orvo::View {
class ScreenDefinition;
}

namespace Entities::DeepLinking {

// Brings the player home, and keeps anything else from coming up there. A night or a lesson is not given up for a link: it waits until they are
// over. Of several that wait, the last is followed.
class MainMenuPreparer : public Orvo::DeepLinking::AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<MainMenuPreparer>& type);
    Engine::Task<bool> TryPrepareState() override;

private:
    Engine::Task<bool> ComeHome();
    Engine::Task<bool> StopGreeting();

    int _links = 0;
    Engine::Ref<Orvo::View::ScreenDefinition> _mainMenuScreen;
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _mainTaskQueue;  // of what comes up there by itself
};

// The first of a run, and its end.
class DeepLinkInterruptTask : public Orvo::TaskQueue::AQueueableTask {
public:
    DeepLinkInterruptTask() : AQueueableTask(std::numeric_limits<int>::min()) {}
    Engine::Task<> Execute(std::stop_token cancellation) override;
    bool HasRun() const { return _hasRun; }

private:
    bool _hasRun = false;
};

}  // namespace Entities::DeepLinking
