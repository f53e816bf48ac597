#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

void AViewBehaviour::OnCreate() {
    ABaseViewBehaviour::OnCreate();
    if (_link.type == ViewBehaviourLinkType::Dynamic) FindAndLinkToParentBehaviour();
    _link.initialized = true;
}

void AViewBehaviour::OnParentChanged() {
    ABaseViewBehaviour::OnParentChanged();
    _link.ParentChanged(*this);
}

}  // namespace Orvo::View
