/*
 * Describes the stored mask and turns it into layer indices by examining its bits.
 */
#include "framework/core/scene/GlobalLayerMask.h"

#include <fmt/format.h>

#include <bit>

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

namespace {
const Engine::Described<GlobalLayerMask> described;
}

void GlobalLayerMask::Describe(Engine::TypeBuilder<GlobalLayerMask>& type) {
    type.Field("layers", &GlobalLayerMask::_layerMask).FormerName("_LayerMask");
    type.Field<&GlobalLayerMask::_visuals>();
}

// The empty mask is handled apart because countr_zero(0) would return 32. A mask of 12 (bits 2 and
// 3) gives 2.
int GlobalLayerMask::GetLowestLayerIndex() const { return _layerMask ? std::countr_zero(_layerMask) : -1; }

std::optional<int> GlobalLayerMask::TryGetLayerIndex() const {
    // With one bit the lowest layer is the only one. An empty mask returns nullopt without a
    // warning.
    if (std::has_single_bit(_layerMask)) return GetLowestLayerIndex();
    if (_layerMask) Debug::LogWarning(fmt::format("GlobalLayerMask '{}' contains multiple layers", Name()), this);
    return std::nullopt;
}

}  // namespace Orvo::Utils
