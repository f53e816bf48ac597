#pragma once

#include "engine/objects/Component.h"

namespace Orvo::View {

// Moves a window into view and out of it. Its window asks it and nobody else does.
class AWindowAnimationController : public Engine::Component {
public:
    virtual bool IsAnimating() const = 0;
    // The look of an open or closed window, at once.
    virtual void SetToOpenedState() = 0;
    virtual void SetToClosedState() = 0;
    // Done when the window has arrived.
    virtual Engine::Task<bool> AnimateOpen() = 0;
    virtual Engine::Task<bool> AnimateClose() = 0;
    // Brings a running animation to its end at once.
    virtual void FinishAnimation() = 0;
};

}  // namespace Orvo::View
