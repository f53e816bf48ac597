/*
 * Collects the rules that RulesOf variables register while the program starts, and finds them by
 * the short name of a class. Add stores only the function that returns the type; the first call of
 * Of calls these functions and builds the map, so rules added later aren't found.
 */
#include "engine/content/FieldRules.h"

#include <map>

namespace Engine {

using Registered = std::vector<std::pair<const Type& (*)(), FieldRules>>;

static Registered& AllRules() {
    // Created at first use, because the order in which variables of different files are
    // initialized isn't fixed.
    static auto& rules = *new Registered;
    return rules;
}

void FieldRules::Add(const Type& (*type)(), FieldRules rules) { AllRules().emplace_back(type, std::move(rules)); }

const FieldRules& FieldRules::Of(std::string_view type) {
    static const FieldRules none;
    static const auto byName = [] {
        std::map<std::string, FieldRules, std::less<>> named;
        // If a class is registered twice, emplace keeps the first rules.
        for (const auto& [described, rules] : AllRules()) named.emplace(described().ShortName(), rules);
        return named;
    }();
    auto found = byName.find(type);
    return found == byName.end() ? none : found->second;
}

}  // namespace Engine
