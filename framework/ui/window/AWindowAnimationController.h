#pragma once

#include "engine/objects/Component.h"

namespace Orvo::View {

// Animates the opening and closing of a window. Only the window itself calls it.
class AWindowAnimationController : public Engine::Component {
public:
    virtual bool IsAnimating() const = 0;
    // Set the final state without an animation.
    virtual void SetToOpenedState() = 0;
    virtual void SetToClosedState() = 0;
    // Play the animation and complete at its end.
    virtual Engine::Task<bool> AnimateOpen() = 0;
    virtual Engine::Task<bool> AnimateClose() = 0;
    // Skips to the end of the current animation.
    virtual void FinishAnimation() = 0;
};

}  // namespace Orvo::View
