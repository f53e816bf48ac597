/*
 * Keeps two kinds of views in step with unlock conditions while they are shown. Both listen for
 * changes when they appear and also apply the current state once. The first hides or fills a
 * locked display, depending on its requirement; the second passes the state of its unlocker to a
 * toggle.
 */
#include "framework/ui/features/UnlockableViews.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/LockedDisplayView.h"

namespace Entities::Unlockables {

void LockedDisplayViewController::OnShow() {
    AViewBehaviour::OnShow();
    if (_requirement) ListenWhileShown(*_requirement, {this, &LockedDisplayViewController::Refresh});
    // The listener reports only later changes, so the present state has to be applied here.
    Refresh();
}

void LockedDisplayViewController::Refresh() {
    if (!_lockedDisplayView) return;
    bool isMet = Orvo::Conditions::ConditionExtensions::TryEvaluate(_requirement);
    if (isMet) _lockedDisplayView->SetHidden();
    else _lockedDisplayView->SetLockedWithCondition(_requirement.get());
}

void UnlockableToggle::OnShowView(Orvo::View::IParentViewBehaviour* parentView) {
    AViewBehaviour::OnShowView(parentView);
    // The unlocker runs only between OnShowView and OnHideView. It is initialized before
    // UpdateState asks it for the first state.
    _unlocker.Initialize();
    _unlocker.UnlockedStateChangedSignal().AddListener({this, &UnlockableToggle::UpdateState});
    UpdateState();
}

void UnlockableToggle::OnHideView(Orvo::View::IParentViewBehaviour* parentView) {
    _unlocker.Terminate();
    AViewBehaviour::OnHideView(parentView);
}

void UnlockableToggle::UpdateState() {
    if (_unlockedToggle) _unlockedToggle->SetState(_unlocker.IsUnlocked());
}

void LockedDisplayViewController::Describe(Engine::TypeBuilder<LockedDisplayViewController>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.LockedDisplayViewController").Base<AViewBehaviour>();
    type.Fields<&LockedDisplayViewController::_requirement, &LockedDisplayViewController::_lockedDisplayView>();
}

void UnlockableToggle::Describe(Engine::TypeBuilder<UnlockableToggle>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&UnlockableToggle::_unlocker, &UnlockableToggle::_unlockedToggle>();
}

}  // namespace Entities::Unlockables
