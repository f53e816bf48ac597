#include "framework/core/loader/LoaderDisplayHider.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"

namespace Orvo::Loader {

using Engine::Vector2;

void LoaderDisplayHider::SetVisible(bool visible, bool immediate) {
    if (visible == _visible && !immediate) return;
    _visible = visible;
    if (_panelVisibilityTween) _panelVisibilityTween->Kill();
    if (!_rootCanvasGroup) return;

    const Pose& pose = visible ? _shown : _hidden;
    float alpha = visible ? 1 : 0;
    if (immediate) {
        if (_root) _root->SetAnchoredPosition(pose.position);
        _rootCanvasGroup->SetAlpha(alpha);
        return;
    }
    auto& fade = Engine::Animate<float>([group = _rootCanvasGroup] { return group->Alpha(); },
                                        [group = _rootCanvasGroup](float a) { group->SetAlpha(a); }, alpha, pose.duration / 2);
    Engine::Sequence& change = Engine::NewSequence().Append(fade);
    if (_root) {
        change.Join(Engine::Animate<Vector2>([root = _root] { return root->AnchoredPosition(); },
                                             [root = _root](const Vector2& position) { root->SetAnchoredPosition(position); }, pose.position,
                                             pose.duration));
    }
    _panelVisibilityTween = &change.SetEase(pose.ease).SetTarget(this);
}

void LoaderDisplayHider::Pose::Describe(Engine::TypeBuilder<Pose>& type) { type.Fields<&Pose::position, &Pose::duration, &Pose::ease>(); }
void LoaderDisplayHider::Describe(Engine::TypeBuilder<LoaderDisplayHider>& type) {
    type.Fields<&LoaderDisplayHider::_root, &LoaderDisplayHider::_rootCanvasGroup, &LoaderDisplayHider::_shown, &LoaderDisplayHider::_hidden>();
}

}  // namespace Orvo::Loader
