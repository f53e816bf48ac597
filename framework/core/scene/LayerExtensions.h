#pragma once

#include "engine/objects/StageObject.h"

namespace Orvo::Utils {

// Questions about sets of layers, bare or shared as a GlobalLayerMask.
class LayerExtensions {
public:
    static bool ContainsLayer(std::uint32_t mask, int layer) { return mask >> (layer & 31) & 1; }
    static bool IsInLayerMask(const Engine::StageObject& object, std::uint32_t mask) { return ContainsLayer(mask, object.Layer()); }
    static bool IsInLayerMask(const Engine::Component& component, std::uint32_t mask) {
        return IsInLayerMask(component.GetObject(), mask);
    }

    // What any of a list has in it, whose elements are masks or point to them.
    template <class Masks>
    static std::uint32_t AggregateLayerMask(const Masks& masks) {
        std::uint32_t all = 0;
        for (const auto& mask : masks) {
            if constexpr (requires { *mask; }) all |= *mask;
            else all |= mask;
        }
        return all;
    }

    // "Default,Water": as the list "layers" in the settings of the content names them, from layer 0 on.
    static std::string GetCommaSeparatedLayers(std::uint32_t mask);
};

}  // namespace Orvo::Utils
