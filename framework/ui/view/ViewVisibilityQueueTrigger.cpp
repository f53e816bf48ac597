/*
 * Tries to start a queue on each ShowSignal of a view identifier, and lets it continue only while
 * that identifier reports the view as visible. The player counts as busy while another window is
 * open or a next screen is set.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/taskqueue/AQueueTrigger.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/view/ViewIdentifier.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::TaskQueue {

// Starts a task queue when a view is shown. The queue continues only while the view stays visible.
class ViewVisibilityQueueTrigger : public AQueueTrigger {
public:
    static void Describe(Engine::TypeBuilder<ViewVisibilityQueueTrigger>& type) {
        type.Base<AQueueTrigger>();
        type.Field<&ViewVisibilityQueueTrigger::_view>().Needed();
    }
    void RegisterListeners() override { _view->ShowSignal.AddListener({this, &ViewVisibilityQueueTrigger::OnViewShown}); }
    void UnregisterListeners() override { _view->ShowSignal.RemoveListener({this, &ViewVisibilityQueueTrigger::OnViewShown}); }
    bool CheckContinuation() const override { return AQueueTrigger::CheckContinuation() && _view && _view->IsVisible(); }
    bool IsPlayerBusy() const override {
        auto* windows = Core::AGame::Service<View::WindowManager>();
        auto* screens = Core::AGame::Service<View::ScreenManager>();
        // Stays null without a window manager or without a view object. Then each open window
        // counts as another one.
        const View::WindowDetail* parentWindow = windows && _view->View() ? windows->GetParentWindowDetail(*_view->View()) : nullptr;
        // The view's own window doesn't count: if the view is in window A, A alone isn't busy, but
        // A and B together are.
        bool hasOthers =
            windows && std::ranges::any_of(windows->OpenedWindows(), [parentWindow](const auto* window) { return window != parentWindow; });
        return hasOthers || (screens && screens->NextScreenDefinition());
    }

private:
    void OnViewShown() { TryTrigger(); }

    Engine::Ref<View::ViewIdentifier> _view;
};

}  // namespace Orvo::TaskQueue
