/*
 * Builds the list of an enumeration's names from a text spelled by the compiler, and translates
 * between names and numbers. The constructor cuts the text into parts and pairs the n-th part with
 * the n-th candidate value. Add keeps the list in the order on which TextOf depends.
 */
#include "engine/types/EnumNames.h"

#include <algorithm>
#include <charconv>

namespace Engine {

namespace {

std::string_view Trim(std::string_view text) {
    std::size_t start = text.find_first_not_of(' ');
    return start == std::string_view::npos ? std::string_view() : text.substr(start, text.find_last_not_of(' ') - start + 1);
}

// Removes and returns the text up to the first comma. Commas between the arguments of a template don't count.
std::string_view TakePart(std::string_view& text) {
    std::size_t comma = 0;
    // In "A<1, 2>::X, B" the first comma is at depth 1, so the part is "A<1, 2>::X".
    for (int depth = 0; comma < text.size() && (text[comma] != ',' || depth > 0); ++comma) {
        depth += (text[comma] == '<') - (text[comma] == '>');
    }
    std::string_view part = Trim(text.substr(0, comma));
    // The last part has no comma after it, so the count is limited to what is left.
    text.remove_prefix(std::min(comma + 1, text.size()));
    return part;
}

// The whole text must be a number: "12x" and an empty text fail.
bool TryParseNumber(std::string_view text, std::int64_t& value) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size();
}

}  // namespace

EnumNames::EnumNames(std::string_view spelled, std::int64_t (*candidate)(std::size_t)) {
    constexpr std::string_view marker = "[Values = <";
    spelled.remove_prefix(spelled.find(marker) + marker.size());
    spelled.remove_suffix(std::string_view(">]").size());
    // Counts unnamed parts too, or the names after them would get wrong values.
    for (std::size_t i = 0; !spelled.empty(); ++i) {
        std::string_view value = TakePart(spelled);
        std::string_view name = value.substr(value.rfind(':') + 1);
        // A value without a name is spelled as a cast, such as "(Color)7", and its parenthesis
        // remains after the cut at the last colon.
        bool isNumber = name.find(')') != std::string_view::npos;
        if (!isNumber) Add(name, candidate(i));
    }
}

void EnumNames::Add(std::string_view name, std::int64_t value) {
    // Candidates can repeat: in an 8-bit enumeration, higher powers of two wrap to 0. The first
    // value of a name stays.
    if (std::any_of(_entries.begin(), _entries.end(), [&](const Entry& entry) { return entry.name == name; })) return;
    // upper_bound puts a further name of a value behind the earlier ones, so TextOf finds the
    // first. Compared as unsigned, -1 comes last.
    auto found = std::upper_bound(_entries.begin(), _entries.end(), value, [](std::int64_t value, const Entry& entry) {
        return static_cast<std::uint64_t>(value) < static_cast<std::uint64_t>(entry.value);
    });
    _entries.insert(found, {name, value});
}

std::string EnumNames::TextOf(std::int64_t value) const {
    auto found = std::find_if(_entries.begin(), _entries.end(), [&](const Entry& entry) { return entry.value == value; });
    return found == _entries.end() ? std::to_string(value) : std::string(found->name);
}

// Combines the parts with OR: names for 1 and 2 give 3. The result is stored only if every part is
// valid. An empty text fails, but a comma at the end is accepted.
bool EnumNames::TryParse(std::string_view text, std::int64_t& value) const {
    std::int64_t flags = 0;
    do {
        std::string_view name = TakePart(text);
        auto found = std::find_if(_entries.begin(), _entries.end(), [&](const Entry& entry) { return entry.name == name; });
        std::int64_t number = 0;
        if (found != _entries.end()) {
            number = found->value;
        } else if (!TryParseNumber(name, number)) {
            return false;
        }
        flags |= number;
    } while (!text.empty());
    value = flags;
    return true;
}

}  // namespace Engine
