#include "framework/ui/view/ViewVisibilityQueueTrigger.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::TaskQueue {

void ViewVisibilityQueueTrigger::RegisterListeners() { _view->ShowSignal.AddListener({this, &ViewVisibilityQueueTrigger::OnViewShown}); }
void ViewVisibilityQueueTrigger::UnregisterListeners() { _view->ShowSignal.RemoveListener({this, &ViewVisibilityQueueTrigger::OnViewShown}); }

bool ViewVisibilityQueueTrigger::IsPlayerBusy() const {
    auto* windows = Core::AGame::Service<View::WindowManager>();
    auto* screens = Core::AGame::Service<View::ScreenManager>();
    return (windows && !windows->OpenedWindows().empty()) || (screens && screens->NextScreenDefinition());
}

void ViewVisibilityQueueTrigger::Describe(Engine::TypeBuilder<ViewVisibilityQueueTrigger>& type) {
    type.Base<AQueueTrigger>();
    type.Field<&ViewVisibilityQueueTrigger::_view>();
}
static const Engine::Described<ViewVisibilityQueueTrigger> described;

}  // namespace Orvo::TaskQueue
