#pragma once

#include <cstdint>
#include <string>

namespace Orvo::Core {

class FileUtils {
public:
    // Returns the size as a text for players, such as "1.5 KB", with the separators of their language.
    static std::string GetReadableBytesSize(std::int64_t bytes);
};

}  // namespace Orvo::Core
