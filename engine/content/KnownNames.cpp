/*
 * Maps each kind to the functions that list its names. KnownNames variables add them while the
 * program starts; Of runs all functions of one kind on each call and joins their results,
 * including duplicates.
 */
#include "engine/content/KnownNames.h"

#include <fmt/format.h>

#include <map>
#include <stdexcept>

namespace Engine {

static std::multimap<std::string, KnownNames::Find, std::less<>>& Sources() {
    static auto& sources = *new std::multimap<std::string, KnownNames::Find, std::less<>>;
    return sources;
}

KnownNames::KnownNames(std::string_view kind, Find find) { Sources().emplace(kind, std::move(find)); }

std::vector<std::string> KnownNames::Of(std::string_view kind, const AssetReview::Names& assets) {
    auto [source, end] = Sources().equal_range(kind);
    // A misspelt kind throws here instead of looking like a kind without names.
    if (source == end) throw std::logic_error(fmt::format("No KnownNames are registered for '{}'", kind));
    std::vector<std::string> names;
    for (; source != end; ++source) {
        for (std::string& name : source->second(assets)) names.push_back(std::move(name));
    }
    return names;
}

}  // namespace Engine
