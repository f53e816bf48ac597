#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/AssetReview.h"

namespace Engine {

// Registers the names that exist of one kind, such as "ad placement", when the program starts. ./play --check compares them with the texts of all
// fields whose description says Names("ad placement").
class KnownNames {
public:
    // Returns the names. The argument contains all assets.
    using Find = std::function<std::vector<std::string>(const AssetReview::Names& assets)>;

    KnownNames(std::string_view kind, Find find);

    // Returns the names of all sources that are registered for the kind. Throws if there is none.
    static std::vector<std::string> Of(std::string_view kind, const AssetReview::Names& assets);
};

// Registers the name, or the list of names, that a function returns for each asset of the class T:
// static const Engine::NamesOf<AdPlacementDefinition> placements("ad placement", &AdPlacementDefinition::UniqueID);
template <class T>
struct NamesOf : KnownNames {
    template <class Name>
    NamesOf(std::string_view kind, Name name)
        : KnownNames(kind, [name](const AssetReview::Names& assets) {
              std::vector<std::string> names;
              for (const auto& [asset, id] : assets) {
                  if (const auto* named = As<const T>(asset)) Append(names, std::invoke(name, *named));
              }
              return names;
          }) {}

private:
    static void Append(std::vector<std::string>& names, std::string name) { names.push_back(std::move(name)); }
    static void Append(std::vector<std::string>& names, const std::vector<std::string>& more) { names.insert(names.end(), more.begin(), more.end()); }
};

}  // namespace Engine
