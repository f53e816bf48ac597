#include "framework/ui/view/ViewVisibilityQueueTrigger.h"

#include "engine/types/Type.h"

namespace Orvo::TaskQueue {

void ViewVisibilityQueueTrigger::RegisterListeners() { _view->ShowSignal.AddListener({this, &ViewVisibilityQueueTrigger::OnViewShown}); }
void ViewVisibilityQueueTrigger::UnregisterListeners() { _view->ShowSignal.RemoveListener({this, &ViewVisibilityQueueTrigger::OnViewShown}); }

void ViewVisibilityQueueTrigger::Describe(Engine::TypeBuilder<ViewVisibilityQueueTrigger>& type) {
    type.Base<AQueueTrigger>();
    type.Field<&ViewVisibilityQueueTrigger::_view>();
}
static const Engine::Described<ViewVisibilityQueueTrigger> described;

}  // namespace Orvo::TaskQueue
