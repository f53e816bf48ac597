#pragma once

#include <cstdint>
#include <string>

namespace Orvo::Core {

class FileUtils {
public:
    // Returns, for example, "1.5 KB", with the separators of the player's language.
    static std::string GetReadableBytesSize(std::int64_t bytes);
};

}  // namespace Orvo::Core
