#pragma once

#include <optional>
#include <string_view>

namespace Orvo::Utils {

// Parses booleans in configurations: "true", "Y", "on", "0" and similar. An empty string is false.
namespace BooleanHelper {

bool ToBoolean(std::string_view text);  // throws for any other text
std::optional<bool> TryParseBoolean(std::string_view text);

}  // namespace BooleanHelper

}  // namespace Orvo::Utils
