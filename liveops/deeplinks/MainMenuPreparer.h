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

// Opens the main menu and stops the windows that open there automatically. Doesn't interrupt a battle or a tutorial: the link waits until it is over.
// If several links wait, only the last one is followed.
class MainMenuPreparer : public Orvo::DeepLinking::AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<MainMenuPreparer>& type);
    Engine::Task<bool> TryPrepareState() override;

private:
    Engine::Task<bool> ComeHome();
    Engine::Task<bool> StopGreeting();

    int _links = 0;
    Engine::Ref<Orvo::View::ScreenDefinition> _mainMenuScreen;
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _mainTaskQueue;  // the queue of windows that open automatically in the main menu
};

// Runs before all other tasks of the queue, and stops the queue.
class DeepLinkInterruptTask : public Orvo::TaskQueue::AQueueableTask {
public:
    DeepLinkInterruptTask() : AQueueableTask(std::numeric_limits<int>::min()) {}
    Engine::Task<> Execute(std::stop_token cancellation) override;
    bool HasRun() const { return _hasRun; }

private:
    bool _hasRun = false;
};

}  // namespace Entities::DeepLinking
