#pragma once

#include "engine/objects/StageObject.h"

namespace Orvo::Utils {

// Functions for layer masks.
namespace LayerExtensions {

inline bool ContainsLayer(std::uint32_t mask, int layer) { return mask >> (layer & 31) & 1; }
inline bool IsInLayerMask(const Engine::StageObject& object, std::uint32_t mask) { return ContainsLayer(mask, object.Layer()); }
inline bool IsInLayerMask(const Engine::Component& component, std::uint32_t mask) { return IsInLayerMask(component.GetObject(), mask); }

// Returns the union of a list of masks or of pointers to masks.
template <class Masks>
std::uint32_t AggregateLayerMask(const Masks& masks) {
    std::uint32_t combined = 0;
    for (const auto& mask : masks) {
        if constexpr (requires { *mask; }) combined |= *mask;
        else combined |= mask;
    }
    return combined;
}

// Returns the layers' names, such as "Default,Water", from the optional list "layers" in content/settings.json. Layers without a name are
// omitted.
std::string GetCommaSeparatedLayers(std::uint32_t mask);

}  // namespace LayerExtensions

}  // namespace Orvo::Utils
