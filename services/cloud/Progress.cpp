#include "services/cloud/Progress.h"

#include <fmt/ranges.h>

#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::CloudSave {

using Engine::Json;
using Names = std::set<std::string, std::less<>>;

// Empty where there is nothing. So a version of the game that writes more members than the last one changes nothing by that.
static std::string Essence(const Json& value, const Names& only, const Names& without) {
    if (value.is_array()) {
        std::string elements;
        for (const Json& element : value) elements += Essence(element, only, without) + ",";
        return elements.find_first_not_of(',') == std::string::npos ? "" : "[" + elements + "]";
    }
    if (value.is_object()) {
        std::map<std::string, std::string> members;
        for (const auto& [name, member] : value.items()) {
            std::string text = without.contains(name) ? "" : Essence(member, only.contains(name) ? Names() : only, without);
            if (!text.empty()) members[name] = std::move(text);
        }
        std::string all;
        for (const auto& [name, text] : members) all += name + ":" + text + ",";
        return all.empty() ? "" : "{" + all + "}";
    }
    if (!only.empty() || value.is_null() || value == false || value == 0 || value == "") return "";
    return value.is_number() ? fmt::format("{}", value.get<double>()) : value.dump(-1, ' ', false, Json::error_handler_t::replace);
}

static std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (auto part : text | std::views::split(separator)) parts.emplace_back(part.begin(), part.end());
    return parts;
}

static Names NamesIn(const std::string& list) {
    std::vector<std::string> names = Split(list, ',');
    return {names.begin(), names.end()};
}

static std::string MarkOf(const std::string& part, const std::string& text) {
    std::vector<std::string> words = Split(part, ' ');  // as AddPart has written them
    if (words.size() != 3) return "";
    Engine::JsonDocument document(text);
    std::string essence = document.Error().empty() ? Essence(document.Root(), NamesIn(words[1]), NamesIn(words[2])) : text;
    return essence.empty() ? "" : fmt::format("{:x}.{}", Core::StringExtensions::StableHash(essence), essence.size());
}

static std::string_view SaveIDOf(std::string_view part) { return part.substr(0, part.find(' ')); }

Progress::Progress(const Progress& parts, const TextsById& texts) : _marks(parts._marks) {
    for (auto& [part, mark] : _marks) {
        auto text = texts.find(std::string(SaveIDOf(part)));
        mark = text == texts.end() ? "" : MarkOf(part, text->second);
    }
}

void Progress::AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without) {
    _marks[fmt::format("{} {} {}", saveID, fmt::join(only, ","), fmt::join(without, ","))];
}

void Progress::Mark(const std::string& saveID, const std::string& text) {
    for (auto& [part, mark] : _marks) {
        if (SaveIDOf(part) == saveID) mark = MarkOf(part, text);
    }
}

// What is gone altogether, such as a night that is over, tells nothing.
bool Progress::HasGoneOn(const Progress& since, const Progress& other) const {
    auto markIn = [](const Progress& progress, const std::string& part) {
        auto found = progress._marks.find(part);
        return found == progress._marks.end() ? "" : found->second;
    };
    return std::ranges::any_of(_marks, [&](const auto& each) {
        const auto& [part, mark] = each;
        return !mark.empty() && mark != markIn(since, part) && mark != markIn(other, part);
    });
}

void Progress::KeepFrom(const Progress& known) {
    for (auto& [part, mark] : _marks) {
        if (auto found = known._marks.find(part); found != known._marks.end()) mark = found->second;
    }
}

void Progress::Follow(const Progress& before, const Progress& after) {
    for (auto& [part, mark] : _marks) {
        auto was = before._marks.find(part), is = after._marks.find(part);
        if (was != before._marks.end() && is != after._marks.end() && was->second == mark) mark = is->second;
    }
}

void Progress::Describe(Engine::TypeBuilder<Progress>& type) { type.Saved("marks", &Progress::_marks).Replace(); }
void ProgressPart::Describe(Engine::TypeBuilder<ProgressPart>& type) {
    type.Fields<&ProgressPart::Variable, &ProgressPart::Only, &ProgressPart::Without>();
}

}  // namespace Orvo::CloudSave
