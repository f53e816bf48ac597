#include "framework/ui/screen/ScreenViewBehaviours.h"

#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/text/Debug.h"

namespace Orvo::View {

void ScreenRootParentViewBehaviour::OnCreate() {
    LinkedView::OnCreate();
    if (LinkType() == ViewBehaviourLinkType::Dynamic) FindAndLinkToScreenController();
}

void ScreenRootParentViewBehaviour::FindAndLinkToScreenController() {
    IMasterViewBehaviour* master = GetMasterView();
    if (!master) {
        Debug::LogError(fmt::format("[ScreenRootParentViewBehaviour] Could not find MasterView. ({})", GetObject().Path()), this);
    } else if (!master->IsViewBehaviorLinked(*this)) {
        master->LinkViewBehavior(*this);
    }
}

void ViewCanvasBehaviour::OnCreate() {
    _canvasGroup = &GetObject().GetOrAddComponent<Engine::CanvasGroup>();
    _graphicRaycaster = &GetObject().GetOrAddComponent<Engine::GraphicRaycaster>();
    AViewBehaviour::OnCreate();
}

void ViewCanvasBehaviour::SetVisible(bool visible) const {
    if (_canvasGroup) {
        _canvasGroup->SetAlpha(visible ? 1.f : 0.f);
        _canvasGroup->SetInteractable(visible);
        _canvasGroup->SetBlocksRaycasts(visible);
    }
    if (_graphicRaycaster) _graphicRaycaster->SetEnabled(visible);
}

void ViewComponentDisableBehaviour::SetTargetsEnabled(bool enabled) const {
    for (const auto& target : _disableTargets) {
        if (target) target->SetEnabled(enabled);
    }
}

void ViewStageObjectDeactivateBehaviour::OnShowView(IParentViewBehaviour* parentView) {
    ParentViewBehaviour::OnShowView(parentView);
    GetObject().SetActive(true);
}

void ViewStageObjectDeactivateBehaviour::OnHideView(IParentViewBehaviour* parentView) {
    ParentViewBehaviour::OnHideView(parentView);
    GetObject().SetActive(false);
}

void ScreenRootParentViewBehaviour::Describe(Engine::TypeBuilder<ScreenRootParentViewBehaviour>& type) {
    type.Base<ABaseParentViewBehaviour>();
    type.Field<&ScreenRootParentViewBehaviour::_link>();
}
void ViewComponentDisableBehaviour::Describe(Engine::TypeBuilder<ViewComponentDisableBehaviour>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ViewComponentDisableBehaviour::_disableTargets>();
}
static const Engine::Described<ViewCanvasBehaviour, ViewStageObjectDeactivateBehaviour> described;

}  // namespace Orvo::View
