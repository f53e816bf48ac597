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
    const View::WindowDetail* parentWindow = windows && _view->View() ? windows->GetParentWindowDetail(*_view->View()) : nullptr;
    bool hasOthers = windows && std::ranges::any_of(windows->OpenedWindows(), [parentWindow](const auto* window) { return window != parentWindow; });
    return hasOthers || (screens && screens->NextScreenDefinition());
}

void ViewVisibilityQueueTrigger::Describe(Engine::TypeBuilder<ViewVisibilityQueueTrigger>& type) {
    type.Base<AQueueTrigger>();
    type.Field<&ViewVisibilityQueueTrigger::_view>().Needed();
}

}  // namespace Orvo::TaskQueue
