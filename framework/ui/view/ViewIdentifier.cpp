/*
 * Passes the show and hide calls of a view on to its identifier, which stores the new state and
 * then signals it. The state changes before the signals are sent, so a listener that asks the
 * identifier already gets the new answer.
 */
#include "framework/ui/view/ViewIdentifier.h"

#include "engine/types/Type.h"

namespace Orvo::View {

void ViewIdentifier::OnShow(const Engine::StageObject* view) {
    _view = view;
    _isVisible = true;
    ShowSignal.Dispatch();
    VisibilityChangedSignal.Dispatch(true);
}

void ViewIdentifier::OnHide() {
    _view = nullptr;
    // Hiding before the first show leaves _isFirstTime true; after one show and hide it is false
    // for good.
    if (std::exchange(_isVisible, false)) _isFirstTime = false;  // a preloaded view is also hidden before the player has ever seen it
    HideSignal.Dispatch();
    VisibilityChangedSignal.Dispatch(false);
}

void ViewStateNotifier::OnShow() {
    AViewBehaviour::OnShow();
    _identifier->OnShow(&GetObject());
}

void ViewStateNotifier::OnHide() {
    AViewBehaviour::OnHide();
    _identifier->OnHide();
}

void ViewStateNotifier::Describe(Engine::TypeBuilder<ViewStateNotifier>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ViewStateNotifier::_identifier>().Needed();
}
static const Engine::Described<ViewIdentifier> described;

}  // namespace Orvo::View
