#pragma once

#include <cstdint>
#include <string>

namespace Orvo::Core {

class FileUtils {
public:
    // "1.5 KB", in the player's way of writing numbers.
    static std::string GetReadableBytesSize(std::int64_t bytes);
};

}  // namespace Orvo::Core
