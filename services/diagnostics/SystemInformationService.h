#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Orvo::Debugging::Diagnostics {

// Describes the device and the running game for bug reports.
namespace SystemInformationService {

struct InfoEntry {
    std::string Title;
    std::function<std::string()> ValueGetter;
    bool IsPrivate = false;  // identifies the device or its owner

    // Reads the current value. Returns "Error (TYPE)" if that throws.
    std::string Value() const;
};
using Category = std::pair<std::string, std::vector<InfoEntry>>;
using Lines = std::vector<std::pair<std::string, std::string>>;

std::vector<Category> CreateDefaultSet();
// Returns the title and value of each entry, by category.
std::vector<std::pair<std::string, Lines>> CreateReport(bool includePrivate);
// Returns a readable size, such as "3.625 GB".
std::string GetBytesReadable(std::int64_t bytes);

}  // namespace SystemInformationService

}  // namespace Orvo::Debugging::Diagnostics
