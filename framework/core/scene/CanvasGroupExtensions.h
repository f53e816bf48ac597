#pragma once

#include "engine/tween/Ease.h"

namespace Engine {
class CanvasGroup;
class Tween;
}  // namespace Engine

namespace Orvo::Core {

// Shows and hides everything below a canvas group. What is hidden can't be touched.
class CanvasGroupExtensions {
public:
    // Both end whatever else fades the group.
    static void SetVisible(Engine::CanvasGroup& group, bool visible);
    static void SetVisible(Engine::CanvasGroup& group, bool visible, float fadeDuration, Engine::Ease ease = Engine::Ease::InOutCubic);
    // Only the fade; whether the group can be touched changes when that begins.
    static Engine::Tween& DOVisible(Engine::CanvasGroup& group, bool visible, float fadeDuration, Engine::Ease ease = Engine::Ease::InOutCubic);
};

}  // namespace Orvo::Core
