/*
 * Compares two JSON trees recursively and stops at the first difference.
 */
#include "framework/core/json/JsonComparer.h"

#include <nlohmann/json.hpp>

namespace Orvo::Utils {

using Engine::Json;

bool JsonComparer::DeepEquals(const Json& first, const Json& second) {
    // The equal sizes matter below: std::equal gets no end for the second array, and objects are
    // only searched for the members of the first.
    if (Engine::TokenName(first) != Engine::TokenName(second) || first.size() != second.size()) return false;
    // 0.5 and 0.50005 are equal, 0.5 and 0.5002 aren't.
    if (first.is_number_float()) return std::abs(first.get<double>() - second.get<double>()) < 0.0001;
    if (first.is_array()) return std::equal(first.begin(), first.end(), second.begin(), DeepEquals);
    if (!first.is_object()) return first == second;
    const auto& members = first.get_ref<const Json::object_t&>();
    return std::all_of(members.begin(), members.end(), [&](const auto& member) {
        auto other = second.find(member.first);
        return other != second.end() && DeepEquals(member.second, *other);
    });
}

}  // namespace Orvo::Utils
