#pragma once

#include <optional>

#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Orvo::Utils {

// A set of layers under one name, so that towers, enemies and rules mean the same by "ground enemies". Bit n is layer n.
class GlobalLayerMask : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<GlobalLayerMask>& type);

    std::uint32_t Mask() const { return _layerMask; }
    void SetMask(std::uint32_t mask) { _layerMask = mask; }
    operator std::uint32_t() const { return _layerMask; }

    // The only layer of the set; nothing, and a warning, when there are several.
    std::optional<int> TryGetLayerIndex() const;
    int GetLowestLayerIndex() const;  // -1 for none

    const VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }

private:
    std::uint32_t _layerMask = 0;
    VisualPresets::VisualPresetBundle _visuals;
};

}  // namespace Orvo::Utils
