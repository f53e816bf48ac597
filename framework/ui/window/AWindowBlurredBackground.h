#pragma once

#include "engine/objects/Component.h"

namespace Orvo::View {

// Shows what was on the screen when its window opened, blurred, behind that window.
class AWindowBlurredBackground : public Engine::Component {
public:
    virtual void CreateBackground(std::uint32_t visibleLayers) = 0;
    virtual void ReleaseBackground() = 0;
};

}  // namespace Orvo::View
