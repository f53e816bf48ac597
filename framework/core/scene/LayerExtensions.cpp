/*
 * Translates a layer mask into text by testing the bit of each layer named in the settings.
 */
#include "framework/core/scene/LayerExtensions.h"

#include <fmt/ranges.h>

#include <nlohmann/json.hpp>

#include "engine/content/Content.h"

namespace Orvo::Utils {

std::string LayerExtensions::GetCommaSeparatedLayers(std::uint32_t mask) {
    // Without the list, no names are found and the result is an empty string.
    auto names = Engine::Content::Settings().value("layers", std::vector<std::string>());
    std::vector<std::string> contained;
    for (int layer = 0; layer < std::ssize(names); ++layer) {
        if (ContainsLayer(mask, layer)) contained.push_back(names[static_cast<std::size_t>(layer)]);
    }
    return fmt::format("{}", fmt::join(contained, ","));
}

}  // namespace Orvo::Utils
