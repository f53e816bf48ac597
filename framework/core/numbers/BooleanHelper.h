#pragma once

#include <optional>
#include <string_view>

namespace Orvo::Utils {

// Parses booleans in configurations: "true", "Y", "on", "0" and similar. An empty string is false.
class BooleanHelper {
public:
    static bool ToBoolean(std::string_view text);  // throws for any other text
    static std::optional<bool> TryParseBoolean(std::string_view text);
};

}  // namespace Orvo::Utils
