#pragma once

#include <optional>

#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Orvo::Utils {

// A named set of layers, so that towers, enemies and rules share one definition of, for example, "ground enemies". Bit n stands for layer n.
class GlobalLayerMask : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<GlobalLayerMask>& type);

    std::uint32_t Mask() const { return _layerMask; }
    void SetMask(std::uint32_t mask) { _layerMask = mask; }
    operator std::uint32_t() const { return _layerMask; }

    // Returns the only layer in the mask. If there are several, logs a warning and returns nullopt.
    std::optional<int> TryGetLayerIndex() const;
    int GetLowestLayerIndex() const;  // returns the lowest layer in the mask, or -1 if the mask is empty

    const VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }

private:
    std::uint32_t _layerMask = 0;
    VisualPresets::VisualPresetBundle _visuals;
};

}  // namespace Orvo::Utils
