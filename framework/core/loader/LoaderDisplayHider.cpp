/*
 * Switches the loading display between two poses, at once or with a tween that fades the canvas
 * group and moves the root if there is one.
 */
#include "framework/core/loader/LoaderDisplayHider.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"

namespace Orvo::Loader {

using Engine::CanvasGroup;
using Engine::RectTransform;

void LoaderDisplayHider::SetVisible(bool visible, bool immediate) {
    // An immediate call is applied even if the state is the same. OnStart relies on this, because
    // _visible is already true when it sets the first pose.
    if (visible == _visible && !immediate) return;
    _visible = visible;
    // Stops the running change first, or two tweens would write the same alpha and position.
    if (_panelVisibilityTween) _panelVisibilityTween->Kill();
    if (!_rootCanvasGroup) return;

    const Pose& pose = visible ? _shown : _hidden;
    float alpha = visible ? 1 : 0;
    if (immediate) {
        if (_root) _root->SetAnchoredPosition(pose.position);
        _rootCanvasGroup->SetAlpha(alpha);
        return;
    }
    Engine::Sequence& change = Engine::NewSequence();
    // The fade takes half the time of the move: with a duration of 1 it ends after 0.5.
    change.Append(Engine::Animate(*_rootCanvasGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, pose.duration / 2));
    if (_root)
        change.Join(Engine::Animate(*_root, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, pose.position, pose.duration));
    _panelVisibilityTween = &change.SetEase(pose.ease).SetTarget(this);
}

void LoaderDisplayHider::Pose::Describe(Engine::TypeBuilder<Pose>& type) { type.Fields<&Pose::position, &Pose::duration, &Pose::ease>(); }
void LoaderDisplayHider::Describe(Engine::TypeBuilder<LoaderDisplayHider>& type) {
    type.Fields<&LoaderDisplayHider::_root, &LoaderDisplayHider::_rootCanvasGroup, &LoaderDisplayHider::_shown, &LoaderDisplayHider::_hidden>();
}

}  // namespace Orvo::Loader
