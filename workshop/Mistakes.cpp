/*
 * Helpers that let the checks read JSON of any shape: a missing member gives null and a value of
 * another type an empty text, so lookups can be nested without tests in between.
 */
#include "workshop/Mistakes.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace App {

using namespace Engine;

const Json& CheckedContent::File(const std::string& id) const {
    // Static, because a reference to it is returned and must outlive the call.
    static const Json null;
    auto file = files.find(id);
    return file == files.end() ? null : file->second;
}

Json Member(const Json& data, const char* name) { return data.is_object() && data.contains(name) ? data[name] : Json(); }
std::string TextOf(const Json& data) { return data.is_string() ? data.get<std::string>() : ""; }
// At the root the path is empty, and the name stands without a dot.
std::string Below(const std::string& path, std::string_view name) { return path.empty() ? std::string(name) : fmt::format("{}.{}", path, name); }

void CollectTexts(const Json& data, std::set<std::string>& into) {
    if (data.is_string()) into.insert(data.get<std::string>());
    if (!data.is_structured()) return;
    for (const Json& part : data) CollectTexts(part, into);
}

std::set<std::string> TextsIn(const Json& data) {
    std::set<std::string> texts;
    CollectTexts(data, texts);
    return texts;
}

void ForEachPart(const Json& data, const std::string& path, FunctionRef<void(const Json& part, const std::string& path)> act) {
    if (!data.is_structured()) return;
    act(data, path);
    // For lists, items() gives the index as the name, so "texts" leads to "texts[2]" and then
    // "texts[2].title".
    for (const auto& [name, value] : data.items()) ForEachPart(value, data.is_array() ? fmt::format("{}[{}]", path, name) : Below(path, name), act);
}

}  // namespace App
