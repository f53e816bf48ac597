/*
 * Decides when a view counts as shown and keeps the links between views and their parents. A view
 * is shown while its parent view shows it, it isn't force-hidden and its object is active. Each
 * change of one of these ends in UpdateVisibility, which calls the show or hide hook once per real
 * transition. ParentLink registers dynamic views with the nearest parent.
 */
#include "framework/ui/view/ABaseViewBehaviour.h"

#include "engine/objects/Scene.h"

namespace Orvo::View {

void ABaseViewBehaviour::UpdateVisibility(ShowState desired) {
    bool isShown = _isViewVisible && !_isForceHidden && GetObject().IsActiveInHierarchy();
    ShowState effective = isShown ? ShowState::Shown : ShowState::Hidden;
    // The request takes effect only if it matches the actual state. OnEnable asks for Shown, but
    // if the parent view is still hidden, the result is Hidden and nothing happens until
    // OnShowView.
    if (desired != effective || _showState == desired) return;
    _showState = desired;
    if (isShown) return OnShowInternal();
    // Ended before the hook, so no listener of the shown phase runs during or after hiding.
    _subscriptionsWhileShown.End();
    OnHideInternal();
}

void ABaseViewBehaviour::ShowAgain() {
    if (!IsVisible()) return;
    // OnShow may subscribe again, and without this each listener would be doubled.
    _subscriptionsWhileShown.End();
    OnShow();
}

void ABaseViewBehaviour::SetForceHidden(bool hidden) {
    _isForceHidden = hidden;
    // Lifting the force shows the view only if the other conditions hold too.
    UpdateVisibility(hidden ? ShowState::Hidden : ShowState::Shown);
}

void ABaseViewBehaviour::OnShowView(IParentViewBehaviour*) {
    _isViewVisible = true;
    UpdateVisibility(ShowState::Shown);
}

void ABaseViewBehaviour::OnHideView(IParentViewBehaviour*) {
    _isViewVisible = false;
    UpdateVisibility(ShowState::Hidden);
}

void ABaseViewBehaviour::OnLinked(IParentViewBehaviour*) { _isLinked = true; }
void ABaseViewBehaviour::OnUnlinked() { _isLinked = false; }

void ABaseViewBehaviour::OnEnable() {
    EventBehaviour::OnEnable();
    UpdateVisibility(ShowState::Shown);
}

void ABaseViewBehaviour::OnDisable() {
    UpdateVisibility(ShowState::Hidden);
    EventBehaviour::OnDisable();
}

void ABaseViewBehaviour::OnDestroy() {
    OnDestroyed.Dispatch(*this);
    if (_isViewVisible) OnHideView(nullptr);
    EventBehaviour::OnDestroy();
}

void ABaseViewBehaviour::UnlinkFromParentBehaviour() { SendToParents(UNLINK_VIEW_REQUEST_EVENT, this); }

IParentViewBehaviour* ABaseViewBehaviour::GetParentViewBehaviour() const {
    bool isParentItself = Engine::Is<IParentViewBehaviour>(this);
    // A view that is a parent itself starts the search one level higher, or it would find itself.
    const Engine::StageObject* from = isParentItself ? GetObject().Parent() : &GetObject();
    return from ? from->GetComponentInParent<IParentViewBehaviour>(true) : nullptr;
}

IMasterViewBehaviour* ABaseViewBehaviour::GetMasterView() const {
    Engine::Scene* scene = GetObject().GetScene();
    if (!scene) return nullptr;
    for (const auto& root : scene->Roots()) {
        if (auto* master = root->GetComponent<IMasterViewBehaviour>()) return master;
    }
    return nullptr;
}

void ParentLink::Initialize(ABaseViewBehaviour& view) {
    IParentViewBehaviour* parent = type == ViewBehaviourLinkType::Dynamic ? view.GetParentViewBehaviour() : nullptr;
    if (parent) parent->LinkViewBehavior(view);
    // Set for every type, so a link that is changed to Dynamic later still reacts to a new parent.
    _initialized = true;
}

void ParentLink::ChangeType(ViewBehaviourLinkType newType, ABaseViewBehaviour& view) {
    type = newType;
    IParentViewBehaviour* parent = view.GetParentViewBehaviour();
    if (!parent) return;
    auto& manual = parent->ManualChildViewBehaviours();
    // Removed first, so choosing Manual twice leaves one entry.
    std::erase(manual, &view);
    if (type == ViewBehaviourLinkType::Manual) manual.emplace_back(&view);
}

void ParentLink::ParentChanged(ABaseViewBehaviour& view) const {
    if (!_initialized || !relinkOnParentChange || type != ViewBehaviourLinkType::Dynamic) return;
    IParentViewBehaviour* parent = view.GetParentViewBehaviour();
    // Keeps the link if the nearest parent already has it. Otherwise the old link is dropped
    // before the new one is made.
    if (parent && parent->IsViewBehaviorLinked(view)) return;
    view.UnlinkFromParentBehaviour();
    if (parent) parent->LinkViewBehavior(view);
}

}  // namespace Orvo::View
