/*
 * Turns a screen size into one scale factor for a layout made for a reference size, and asks the
 * canvas on the same object to fit again when that reference size changes.
 */
#include "engine/ui/CanvasScaler.h"

#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Engine {

void CanvasScaler::SetReferenceResolution(const Vector2& resolution) {
    _referenceResolution = resolution;
    Refit();
}

float CanvasScaler::ScaleFor(const Vector2& screen) const {
    // Raising both sizes to at least 1 keeps zeros out of the division and the logarithms below. A
    // 540 x 1920 screen with a 1080 x 1920 reference gives (0.5, 1), so Expand returns 0.5 and
    // Shrink 1.
    Vector2 scale = glm::max(screen, Vector2(1)) / glm::max(_referenceResolution, Vector2(1));
    if (_fit == ScreenFit::Expand) return std::min(scale.x, scale.y);
    if (_fit == ScreenFit::Shrink) return std::max(scale.x, scale.y);
    // Interpolates logarithmically, so that the average of half and double size is the original size.
    return std::exp2(glm::mix(std::log2(scale.x), std::log2(scale.y), _match));
}

void CanvasScaler::Refit() const {
    if (Canvas* canvas = GetComponent<Canvas>()) canvas->Fit();
}

void CanvasScaler::Describe(TypeBuilder<CanvasScaler>& type) {
    type.Fields<&CanvasScaler::_referenceResolution, &CanvasScaler::_fit, &CanvasScaler::_match>();
}

}  // namespace Engine
