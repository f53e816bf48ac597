#pragma once

#include <cstdint>
#include <string>

namespace Orvo::Core {

namespace FileUtils {

// Returns the size as a text for players, such as "1.5 KB", with the separators of their language.
std::string GetReadableBytesSize(std::int64_t bytes);

}  // namespace FileUtils

}  // namespace Orvo::Core
