/*
 * Connects the button each time the view is shown and passes a click first to the subclass hook,
 * then to the listeners of ClickEvent.
 */
#include "framework/ui/view/SingleButtonViewBehaviour.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Orvo::View {

void SingleButtonViewBehaviour::OnShow() {
    AViewBehaviour::OnShow();
    // A view without a button is valid; DispatchClickEvent can still be called directly.
    if (Button) ListenWhileShown(Button->Clicked, {this, &SingleButtonViewBehaviour::DispatchClickEvent});
}

void SingleButtonViewBehaviour::DispatchClickEvent() {
    OnButtonClicked();
    ClickEvent.Dispatch();
}

void SingleButtonViewBehaviour::Describe(Engine::TypeBuilder<SingleButtonViewBehaviour>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&SingleButtonViewBehaviour::Button>();
}

}  // namespace Orvo::View
