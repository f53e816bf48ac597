/*
 * Switches a canvas group's input and opacity together. SetVisible changes the input at once,
 * while DOVisible leaves it to the start of the tween.
 */
#include "framework/core/scene/CanvasGroupExtensions.h"

#include "engine/tween/Animate.h"
#include "engine/ui/CanvasGroup.h"

namespace Orvo::Core {

using Engine::CanvasGroup;

static void SetTouchable(CanvasGroup& group, bool touchable) {
    group.SetInteractable(touchable);
    group.SetBlocksRaycasts(touchable);
}

// The bool serves as the target opacity: true is 1 and false is 0.
static Engine::Tween& Fade(CanvasGroup& group, bool visible, float duration, Engine::Ease ease) {
    return Engine::Animate(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, visible, duration).SetEase(ease);
}

void CanvasGroupExtensions::SetVisible(CanvasGroup& group, bool visible) {
    // An earlier fade that is still running would otherwise overwrite the opacity set here.
    Engine::Tweens::KillTarget(&group);
    SetTouchable(group, visible);
    group.SetAlpha(visible);
}

void CanvasGroupExtensions::SetVisible(CanvasGroup& group, bool visible, float fadeDuration, Engine::Ease ease) {
    Engine::Tweens::KillTarget(&group);
    SetTouchable(group, visible);
    Fade(group, visible, fadeDuration, ease);
}

Engine::Tween& CanvasGroupExtensions::DOVisible(CanvasGroup& group, bool visible, float fadeDuration, Engine::Ease ease) {
    // Until the tween starts, the group keeps its previous input state.
    return Fade(group, visible, fadeDuration, ease).OnStart({&group, [&group, visible] { SetTouchable(group, visible); }});
}

}  // namespace Orvo::Core
