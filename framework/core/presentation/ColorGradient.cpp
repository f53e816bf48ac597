#include "framework/core/presentation/ColorGradient.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

void ColorGradient::Describe(Engine::TypeBuilder<ColorGradient>& type) {
    type.Field("kind", &ColorGradient::kind);
    type.Field("topLeft", &ColorGradient::topLeft);
    type.Field("topRight", &ColorGradient::topRight);
    type.Field("bottomLeft", &ColorGradient::bottomLeft);
    type.Field("bottomRight", &ColorGradient::bottomRight);
    type.Saved("Kind", &ColorGradient::kind);
    type.Saved("TopLeft", &ColorGradient::topLeft);
    type.Saved("TopRight", &ColorGradient::topRight);
    type.Saved("BottomLeft", &ColorGradient::bottomLeft);
    type.Saved("BottomRight", &ColorGradient::bottomRight);
}

}  // namespace Orvo::DataStructures
