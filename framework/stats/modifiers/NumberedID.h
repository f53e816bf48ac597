#pragma once

#include <fmt/format.h>

#include <string>

namespace Orvo::Modifiers {

// Returns the ID of the modifier at this index in the list of an owner. Each needs its own ID, because a stat keeps only one modifier for each ID.
inline std::string NumberedID(const std::string& owner, std::size_t index) { return index == 0 ? owner : fmt::format("{}_{}", owner, index); }

}  // namespace Orvo::Modifiers
