#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Orvo::Debugging::Diagnostics {

// Describes the device and the running game for bug reports.
class SystemInformationService {
public:
    struct InfoEntry {
        std::string Title;
        std::function<std::string()> ValueGetter;
        bool IsPrivate = false;  // tells whose device it is

        // "Error (TYPE)" where the device doesn't answer.
        std::string Value() const;
    };
    using Category = std::pair<std::string, std::vector<InfoEntry>>;
    using Lines = std::vector<std::pair<std::string, std::string>>;

    static std::vector<Category> CreateDefaultSet();
    // Each category with its titles and values.
    static std::vector<std::pair<std::string, Lines>> CreateReport(bool includePrivate);
    // "3.625 GB"
    static std::string GetBytesReadable(std::int64_t bytes);
};

}  // namespace Orvo::Debugging::Diagnostics
