#include "services/cloud/Progress.h"

#include <fmt/ranges.h>

#include <bit>
#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::CloudSave {

using Engine::Json;
using Names = std::set<std::string, std::less<>>;

static std::uint64_t Mix(std::uint64_t first, std::uint64_t second) {
    std::uint64_t mixed = (first ^ (second * 0x9e3779b97f4a7c15)) * 0xbf58476d1ce4e5b9;
    return mixed ^ (mixed >> 31);
}
static std::uint64_t Hash(std::string_view text) { return Mix(Core::StringExtensions::StableHash(text), text.size() + 1); }

// Calculates a mark: a hash of the content. Empty values count as 0, so that members which a newer version adds don't change the mark. The order of
// members has no effect either.
static std::uint64_t MarkOf(const Json& value, const Names& only, const Names& without) {
    static const Names all;
    if (value.is_structured()) {
        std::uint64_t sum = 0, place = 0;
        for (auto part = value.begin(); part != value.end(); ++part) {
            bool isMovable = !only.empty();  // if only some members count, the order of a list has no effect on the mark
            std::uint64_t name = value.is_object() ? Hash(part.key()) : isMovable ? 1 : ++place;
            if (value.is_object() && without.contains(part.key())) continue;
            std::uint64_t mark = MarkOf(*part, value.is_object() && only.contains(part.key()) ? all : only, without);
            if (mark != 0) sum += Mix(mark, name);
        }
        return sum;
    }
    if (!only.empty()) return 0;
    if (const auto* text = value.get_ptr<const std::string*>()) return text->empty() ? 0 : Hash(*text);
    if (value.is_boolean()) return value.get<bool>();
    double number = value.is_number() ? value.get<double>() : 0;
    return number == 0 ? 0 : Mix(std::bit_cast<std::uint64_t>(number), 1);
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
    std::vector<std::string> words = Split(part, ' ');  // the name of a part consists of three words, see AddPart
    if (words.size() != 3) return "";
    Engine::JsonDocument document(text);
    std::uint64_t mark = document.Error().empty() ? MarkOf(document.Root(), NamesIn(words[1]), NamesIn(words[2])) : Hash(text);
    return mark == 0 ? "" : fmt::format("{:x}", mark);
}

static std::string_view SaveIDOf(std::string_view part) { return part.substr(0, part.find(' ')); }

Progress::Progress(const Progress& parts, const TextsById& texts, TextsById deeds)
    : _marks(parts._marks), _deeds(std::move(deeds)), _sums(parts._sums) {
    for (auto& [part, mark] : _marks) {
        auto text = texts.find(std::string(SaveIDOf(part)));
        mark = text == texts.end() ? "" : MarkOf(part, text->second);
    }
}

void Progress::AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without, bool isSum) {
    std::string part = fmt::format("{} {} {}", saveID, fmt::join(only, ","), fmt::join(without, ","));
    if (isSum) _sums.insert(part);
    _marks[std::move(part)];
}

void Progress::Resume(const Progress& before) {
    _deeds = before._deeds;
    for (const auto& [part, mark] : _marks) {
        auto was = before._marks.find(part);
        if (was != before._marks.end() && was->second != mark && !mark.empty()) _deeds[part] = mark;
    }
}

bool Progress::Mark(const std::string& saveID, const std::string& text, bool isDeed) {
    bool hasChanged = false;
    for (auto& [part, mark] : _marks) {
        std::string now = SaveIDOf(part) == saveID ? MarkOf(part, text) : mark;
        if (now == mark) continue;
        if (isDeed) _deeds[part] = _sums.contains(part) ? Utils::StringHelper::GetGloballyUniqueID(8) : now;
        else _deeds.try_emplace(part, mark);
        mark = std::move(now);
        hasChanged = true;
    }
    return hasChanged;
}

const std::string& Progress::DeedIn(const std::string& part) const {
    static const std::string none;
    auto deed = _deeds.find(part);
    if (deed != _deeds.end()) return deed->second;
    auto mark = _marks.find(part);
    return mark == _marks.end() ? none : mark->second;
}

// Returns the parts in which the player has made progress that `since` lacks. Parts without content are left out, such as the saved state of a battle
// that is over.
std::vector<std::string> Progress::PartsGoneOn(const Progress& since) const {
    std::vector<std::string> parts;
    for (const auto& [part, mark] : _marks) {
        bool hasDeeds = _deeds.contains(part) && since._deeds.contains(part);
        auto other = since._marks.find(part);
        bool isSame = DeedIn(part) == since.DeedIn(part) || (!hasDeeds && other != since._marks.end() && other->second == mark);
        if (!mark.empty() && !isSame) parts.emplace_back(SaveIDOf(part));
    }
    return parts;
}

void Progress::Describe(Engine::TypeBuilder<Progress>& type) {
    type.Saved("marks", &Progress::_marks).Replace();
    type.Saved("deeds", &Progress::_deeds).Replace();
}
void ProgressPart::Describe(Engine::TypeBuilder<ProgressPart>& type) {
    type.Fields<&ProgressPart::Variable, &ProgressPart::Only, &ProgressPart::Without, &ProgressPart::IsSum>();
}

}  // namespace Orvo::CloudSave
