/*
 * Combines the canvas groups on an object and its ancestors into one effect, and refreshes the
 * selectables below when a change can alter how they look or act. When a group stops blocking
 * touches, its object is passed to LiftedCovers.
 */
#include "engine/ui/CanvasGroup.h"

#include "engine/types/Type.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/Selectable.h"

namespace Engine {

CanvasGroup::Effect CanvasGroup::On(const StageObject& object) {
    Effect effect;
    for (const StageObject* above = &object; above; above = above->Parent()) {
        const CanvasGroup* group = above->GetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        effect.alpha *= group->_alpha;
        effect.interactable = effect.interactable && group->_interactable;
        effect.looksInteractable = effect.looksInteractable && (group->_interactable || !group->_showsLock);
        effect.blocksRaycasts = effect.blocksRaycasts && group->_blocksRaycasts;
        // This comes last, so the group's own values still count: alphas of 0.5 here and 0.5 on a
        // child group give 0.25, whatever lies above.
        if (group->_ignoreParentGroups) break;
    }
    return effect;
}

void CanvasGroup::SetAlpha(float alpha) { _alpha = glm::clamp(alpha, 0.f, 1.f); }

void CanvasGroup::SetInteractable(bool interactable) {
    if (_interactable == interactable) return;
    _interactable = interactable;
    NotifySelectables();
}

void CanvasGroup::SetBlocksRaycasts(bool blocks) {
    // Must run before the flag is changed, because Uncover does nothing once _blocksRaycasts is
    // false.
    if (!blocks && IsActiveAndEnabled()) Uncover();
    _blocksRaycasts = blocks;
}

void CanvasGroup::OnDisable() {
    if (HasEffect()) NotifySelectables();
    Uncover();
}

void CanvasGroup::Uncover() const {
    if (_wasVisible && _blocksRaycasts && On(GetObject()).blocksRaycasts) LiftedCovers::Add(GetObject());
}

void CanvasGroup::SetShowsLock(bool shows) {
    if (_showsLock == shows) return;
    _showsLock = shows;
    // While the group is interactable, _showsLock has no influence on the result of On.
    if (!_interactable) NotifySelectables();
}

void CanvasGroup::NotifySelectables() const {
    GetObject().ForEachInChildren<Selectable>(false, [](Selectable& selectable) { selectable.Refresh(); });
}

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    using Self = CanvasGroup;
    type.Fields<&Self::_alpha, &Self::_interactable, &Self::_showsLock, &Self::_blocksRaycasts, &Self::_ignoreParentGroups>();
}

}  // namespace Engine
