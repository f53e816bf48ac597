#pragma once

#include <optional>
#include <string_view>

namespace Orvo::Utils {

// Yes and no as people write them in configurations: "true", "Y", "on", "0", … An empty text is a no.
class BooleanHelper {
public:
    static bool ToBoolean(std::string_view text);  // throws for any other text
    static std::optional<bool> TryParseBoolean(std::string_view text);
};

}  // namespace Orvo::Utils
