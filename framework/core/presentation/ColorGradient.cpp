/*
 * Expands a gradient to four corner colours according to its kind, and describes its fields to the
 * type system.
 */
#include "framework/core/presentation/ColorGradient.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

Engine::CornerColors ColorGradient::Corners() const {
    switch (kind) {
        case ColorGradientKind::Single: return {topLeft, topLeft, topLeft, topLeft};
        // The order is top left, top right, bottom left, bottom right.
        case ColorGradientKind::Horizontal: return {topLeft, topRight, topLeft, topRight};
        case ColorGradientKind::Vertical: return {topLeft, topLeft, bottomLeft, bottomLeft};
        case ColorGradientKind::Corner: break;
    }
    // Returns only the CornerColors base, without kind.
    return *this;
}

void ColorGradient::Describe(Engine::TypeBuilder<ColorGradient>& type) {
    using Self = ColorGradient;
    type.BothCapitalized<&Self::kind, &Self::topLeft, &Self::topRight, &Self::bottomLeft, &Self::bottomRight>();
}

}  // namespace Orvo::DataStructures
