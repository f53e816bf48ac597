#pragma once

#include "framework/scheduling/taskqueue/AQueueTrigger.h"
#include "framework/ui/view/ViewIdentifier.h"

namespace Orvo::TaskQueue {

// Starts a task queue when a view is shown. The queue continues only while the view stays visible.
class ViewVisibilityQueueTrigger : public AQueueTrigger {
public:
    static void Describe(Engine::TypeBuilder<ViewVisibilityQueueTrigger>& type);
    void RegisterListeners() override;
    void UnregisterListeners() override;
    bool CheckContinuation() const override { return AQueueTrigger::CheckContinuation() && _view && _view->IsVisible(); }
    bool IsPlayerBusy() const override;

private:
    void OnViewShown() { TryTrigger(); }

    Engine::Ref<View::ViewIdentifier> _view;
};

}  // namespace Orvo::TaskQueue
