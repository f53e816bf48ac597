#include "engine/types/DidYouMean.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <numeric>

#include "engine/types/Type.h"

namespace Engine {

namespace {

std::string Lower(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return lower;
}

// Returns the number of letters that must be changed, added, removed or swapped with the next one to turn a into b.
std::size_t Distance(std::string_view a, std::string_view b) {
    std::vector<std::size_t> row(b.size() + 1), above, aboveThat;
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < a.size(); ++i) {
        aboveThat = std::exchange(above, row);
        row[0] = i + 1;
        for (std::size_t j = 0; j < b.size(); ++j) {
            row[j + 1] = std::min({above[j] + (a[i] != b[j]), row[j] + 1, above[j + 1] + 1});
            bool isSwapped = i > 0 && j > 0 && a[i] == b[j - 1] && a[i - 1] == b[j];
            if (isSwapped) row[j + 1] = std::min(row[j + 1], aboveThat[j - 1] + 1);
        }
    }
    return row.back();
}

// Returns a number that is lower if a name is more similar to the written one. Typing errors get the lowest numbers. If one name contains the other,
// the number is above 10. All other names get the number Far.
constexpr std::size_t Far = 1000;
std::size_t Farness(std::string_view written, std::string_view name) {
    std::size_t distance = Distance(written, name);
    if (distance <= std::clamp<std::size_t>(written.size() / 4, 1, 3)) return distance;
    bool isPart = std::min(written.size(), name.size()) > 2 && (name.find(written) != name.npos || written.find(name) != name.npos);
    return isPart ? 10 + distance : Far;
}

}  // namespace

std::string DidYouMean(std::string_view written, const std::vector<std::string>& validNames) {
    std::string lowerName = Lower(written);
    const std::string* nearest = nullptr;
    std::size_t lowest = Far;
    for (const std::string& name : validNames) {
        std::size_t farness = Farness(lowerName, Lower(name));
        if (farness < lowest) lowest = farness, nearest = &name;
    }
    return nearest ? fmt::format(" Did you mean '{}'?", *nearest) : "";
}

std::string DidYouMean(std::string_view written, const std::vector<std::string>& validNames, std::string_view beforeList) {
    constexpr std::size_t Few = 12;
    std::string nearest = DidYouMean(written, validNames);
    if (!nearest.empty() || validNames.empty() || validNames.size() > Few) return nearest;
    return fmt::format(" {} {}.", beforeList, fmt::join(validNames, ", "));
}

std::string DidYouMeanType(std::string_view written) {
    // Keeps the answers, because data often repeat an unknown name, and each search takes several milliseconds.
    thread_local std::map<std::string, std::string> answers;
    if (answers.size() > 100) answers.clear();
    auto [answer, isNew] = answers.try_emplace(std::string(written));
    if (!isNew) return answer->second;
    std::vector<std::string> names;
    for (const Type* type : Type::All()) {
        names.push_back(type->ShortName());
        if (!type->SaveName().empty()) names.push_back(type->SaveName());
    }
    return answer->second = DidYouMean(written, names);
}

}  // namespace Engine
