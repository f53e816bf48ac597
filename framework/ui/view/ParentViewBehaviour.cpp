/*
 * Keeps an ordered list of child views and passes showing, hiding and destruction on to them.
 * Children come from the designers' list, which Init links once, or from LinkViewBehavior, and
 * Link adds both kinds. RunPass walks the list, then the parent's own OnShow or OnHide follows.
 * Children may link, unlink or start another pass meanwhile, so the position, the pass count and
 * the progress flag are members that these methods share.
 */
#include "framework/ui/view/ParentViewBehaviour.h"

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/ViewPass.h"

namespace Orvo::View {

std::string ABaseParentViewBehaviour::Place(std::string_view operation) const {
    Engine::Scene* scene = GetObject().GetScene();
    return fmt::format("[{}].LinkViewBehavior - {} ({} - {})", Engine::ShortName(typeid(*this)), operation, scene ? scene->Name() : "",
                       GetObject().Path());
}

void ABaseParentViewBehaviour::Init() {
    // The flag is set before the loop, because LinkViewBehavior calls Init again for each view and
    // must find it done.
    if (std::exchange(_initialized, true)) return;
    for (const auto& view : std::exchange(_manualChildViewBehaviours, {})) {
        if (view) LinkViewBehavior(*view);
    }
}

// Links the designers' views first, so that views added by code follow them in the show order. The
// result is true only if the view was linked already.
bool ABaseParentViewBehaviour::LinkViewBehavior(ABaseViewBehaviour& view) {
    Init();
    if (IsViewBehaviorLinked(view)) {
        Engine::Log::Warning(Place("ViewBehavior already linked"), this);
        return true;
    }
    Link(view);
    return false;
}

void ABaseParentViewBehaviour::Link(ABaseViewBehaviour& view) {
    AddChildBehaviour(view);
    _linkedViewBehaviors.emplace_back(&view);
    view.OnDestroyed.AddListener({this, &ABaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    view.OnLinked(this);
    if (_stateChangeInProgress) {
        DEBUG_LOG(Place("state change in progress"), this);  // no problem: the loop that shows or hides the views will also reach the new one
        return;
    }
    if (IsVisible()) {
        view.OnShowView(this);
    } else if (IsHidden()) {
        view.OnHideView(this);
    }
}

bool ABaseParentViewBehaviour::IsViewBehaviorLinked(const ABaseViewBehaviour& view) const {
    return std::find(_linkedViewBehaviors.begin(), _linkedViewBehaviors.end(), &view) != _linkedViewBehaviors.end();
}

bool ABaseParentViewBehaviour::UnlinkViewBehavior(ABaseViewBehaviour& view) {
    auto linked = std::find(_linkedViewBehaviors.begin(), _linkedViewBehaviors.end(), &view);
    if (linked == _linkedViewBehaviors.end()) return false;
    auto index = static_cast<std::size_t>(linked - _linkedViewBehaviors.begin());
    _linkedViewBehaviors.erase(linked);
    // Removing a view that had its turn moves the rest down by one. With views A, B and C,
    // _currentIndex is 2 while B is called. If B unlinks itself, C moves to index 1 and would be
    // skipped without this step.
    if (_stateChangeInProgress && index < _currentIndex) --_currentIndex;

    view.OnDestroyed.RemoveListener({this, &ABaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    RemoveChildBehaviour(&view);
    view.OnUnlinked();
    return true;
}

void ABaseParentViewBehaviour::OnLinked(IParentViewBehaviour* parentView) {
    ABaseViewBehaviour::OnLinked(parentView);
    Init();
}

void ABaseParentViewBehaviour::SendGameEventInternal(std::string_view eventID, const std::any& param) {
    if (eventID != UNLINK_VIEW_REQUEST_EVENT) return ABaseViewBehaviour::SendGameEventInternal(eventID, param);
    // The cast matches only a parameter stored as exactly ABaseViewBehaviour*. With another type,
    // the request has no effect.
    if (auto* view = std::any_cast<ABaseViewBehaviour*>(&param)) UnlinkViewBehavior(**view);
}

// If a child starts a hide pass during show pass 1, pass 2 runs inside that call and clears the
// flag. Pass 1 then finds _passes at 2, stops and returns false. A std::exception from one child
// is logged, and the next child still gets its turn.
bool ABaseParentViewBehaviour::RunPass(Pass pass, std::string_view name) {
    ViewPass running;
    _stateChangeInProgress = true;
    unsigned number = ++_passes;
    // Increments the index before the call, because the view may unlink itself or others during it.
    for (_currentIndex = 0; number == _passes && _currentIndex < _linkedViewBehaviors.size();) {
        ABaseViewBehaviour* view = _linkedViewBehaviors[_currentIndex++].Get();
        if (!view) continue;
        try {
            (view->*pass)(this);
        } catch (const std::exception&) {
            Engine::Log::Exception(std::current_exception());
            Engine::Log::Error(
                fmt::format("[{}].{} Error caught in child ViewBehaviour, read exception above!", Engine::ShortName(typeid(*this)), name));
        }
    }
    if (number != _passes) return false;
    _stateChangeInProgress = false;
    return true;
}

void ABaseParentViewBehaviour::OnShowInternal() {
    // After a newer pass, OnShow is left out, because it would contradict a parent that has been
    // hidden in the meantime.
    if (RunPass(&ABaseViewBehaviour::OnShowView, "OnShowInternal")) OnShow();
}

void ABaseParentViewBehaviour::OnHideInternal() {
    if (RunPass(&ABaseViewBehaviour::OnHideView, "OnHideInternal")) OnHide();
}

void ABaseParentViewBehaviour::OnLinkedBehaviorDestroyed(ABaseViewBehaviour& view) {
    // Hides the view while it is still linked, because UnlinkViewBehavior doesn't hide it.
    if (view.IsViewVisible()) view.OnHideView(this);
    UnlinkViewBehavior(view);
}

void ABaseParentViewBehaviour::OnCreate() {
    ABaseViewBehaviour::OnCreate();
    Init();
}

void ABaseParentViewBehaviour::OnDestroy() {
    ABaseViewBehaviour::OnDestroy();
    // The member is emptied first, so that a view that unlinks itself during these calls isn't
    // found and can't disturb the loop.
    for (const auto& view : std::exchange(_linkedViewBehaviors, {})) {
        if (!view) continue;
        view->OnHideView(this);
        view->OnUnlinked();
    }
}

void ParentViewBehaviourEnable::OnEnable() {
    ABaseParentViewBehaviour::OnEnable();
    OnShowView(nullptr);
}

void ABaseParentViewBehaviour::Describe(Engine::TypeBuilder<ABaseParentViewBehaviour>& type) {
    type.Field("manualChildren", &ABaseParentViewBehaviour::_manualChildViewBehaviours).FormerName("manualChildViewBehaviours");
}

void ParentViewBehaviour::Describe(Engine::TypeBuilder<ParentViewBehaviour>& type) {
    type.Base<ABaseParentViewBehaviour>();
    type.Field<&ParentViewBehaviour::_link>();
}

static const Engine::Described<ParentViewBehaviourEnable> described;

}  // namespace Orvo::View
