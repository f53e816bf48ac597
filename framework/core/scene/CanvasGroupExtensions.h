#pragma once

#include "engine/Fwd.h"
#include "engine/tween/Ease.h"

namespace Orvo::Core {

// Shows and hides everything below a CanvasGroup. While it is hidden, it can't be touched.
namespace CanvasGroupExtensions {

// Show or hide the group, immediately or with a fade. Both functions stop other tweens of the group.
void SetVisible(Engine::CanvasGroup& group, bool visible);
void SetVisible(Engine::CanvasGroup& group, bool visible, float fadeDuration, Engine::Ease ease = Engine::Ease::InOutCubic);
// Fades the group in or out without stopping its other tweens. The group becomes touchable or untouchable when the fade starts.
Engine::Tween& DOVisible(Engine::CanvasGroup& group, bool visible, float fadeDuration, Engine::Ease ease = Engine::Ease::InOutCubic);

}  // namespace CanvasGroupExtensions

}  // namespace Orvo::Core
