/*
 * Converts colours between text, JSON and four float channels. Reading accepts an object with
 * channels, a name from the game's settings, a built-in name or a hexadecimal code, while writing
 * to JSON uses the object form. That form keeps the channels as floats, whereas ToHex rounds them
 * to bytes.
 */
#include "engine/math/Color.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/content/Content.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/types/Type.h"

namespace Engine {

constexpr std::pair<std::string_view, std::string_view> ColorNames[] = {
    {"black", "#000000"},  {"white", "#ffffff"}, {"red", "#ff0000"},  {"green", "#008000"},    {"lime", "#00ff00"},      {"blue", "#0000ff"},
    {"yellow", "#ffff00"}, {"cyan", "#00ffff"},  {"aqua", "#00ffff"}, {"magenta", "#ff00ff"},  {"fuchsia", "#ff00ff"},   {"orange", "#ffa500"},
    {"purple", "#800080"}, {"brown", "#a52a2a"}, {"grey", "#808080"}, {"gray", "#808080"},     {"silver", "#c0c0c0"},    {"maroon", "#800000"},
    {"navy", "#000080"},   {"olive", "#808000"}, {"teal", "#008080"}, {"darkblue", "#0000a0"}, {"lightblue", "#add8e6"}, {"clear", "#00000000"},
};

std::optional<Color> Color::Parse(std::string_view text) {
    for (const auto& [name, hex] : ColorNames) {
        // The names are compared exactly, including case. The nested call ends at once, because
        // each code in the table starts with '#' and no name does.
        if (text == name) return Parse(hex);
    }
    if (!text.starts_with('#')) return std::nullopt;
    text.remove_prefix(1);
    std::uint32_t bits = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), bits, 16);
    // Refuses an empty code, trailing characters and numbers that don't fit into 32 bits.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;

    // Three or four digits give one digit per channel, six or eight give two. Five digits fail
    // because parts is 2, and seven because the length is odd.
    bool isShort = text.size() <= 4;
    std::size_t parts = isShort ? text.size() : text.size() / 2;
    if (parts < 3 || parts > 4 || (!isShort && text.size() % 2)) return std::nullopt;
    std::array<float, 4> values{0, 0, 0, 1};
    // The last channel is in the lowest bits, so the loop runs backwards. "#f80" gives blue 0,
    // then green 8 / 15, then red 1, and alpha keeps its default of 1.
    for (std::size_t i = parts; i-- > 0; bits >>= isShort ? 4 : 8) {
        values[i] = isShort ? static_cast<float>(bits & 15) / 15 : static_cast<float>(bits & 255) / 255;
    }
    return Color{values[0], values[1], values[2], values[3]};
}

std::string Color::ToHex() const {
    // Values outside 0 to 1 are clamped, and 0.5 becomes 127.5, which rounds to 128 or 80 in
    // hexadecimal.
    auto byte = [](float value) { return static_cast<int>(std::lround(std::clamp(value, 0.f, 1.f) * 255)); };
    std::string hex = fmt::format("#{:02x}{:02x}{:02x}", byte(r), byte(g), byte(b));
    // Alpha is left out if it rounds to 255, and Parse then fills in 1.
    return byte(a) == 255 ? hex : hex + fmt::format("{:02x}", byte(a));
}

void WriteJson(JsonWriter& writer, const Color& color) {
    writer.BeginObject();
    for (auto [name, value] : {std::pair("r", color.r), {"g", color.g}, {"b", color.b}, {"a", color.a}}) {
        writer.Key(name);
        writer.Number(value);
    }
    writer.EndObject();
}

// Returns the colour with this name in the game's settings.
static std::string Named(const std::string& name) {
    const Json& settings = Content::Settings();
    auto colors = settings.find("colors");
    return colors != settings.end() && colors->is_object() ? colors->value(name, "") : "";
}

// Channels that an object lacks keep their present values. For text, the game's settings come
// before the built-in names, so a game can redefine "red". The entry there must itself be a code
// or a built-in name, because Parse doesn't look into the settings again.
void ReadJson(const JsonReader& reader, Color& color) {
    if (reader.Value().is_object()) {
        for (auto [name, value] : {std::pair("r", &color.r), {"g", &color.g}, {"b", &color.b}, {"a", &color.a}}) {
            if (reader.Value().contains(name)) reader.Member(name, reader.Value()[name]).Read(*value);
        }
    } else if (auto named = Color::Parse(Named(reader.Text()))) {
        color = *named;
    } else if (auto parsed = Color::Parse(reader.Text())) {
        color = *parsed;
    } else {
        reader.Fail(fmt::format("'{}' is no colour.", reader.Text()));
    }
}

void CornerColors::Describe(TypeBuilder<CornerColors>& type) {
    type.Fields<&CornerColors::topLeft, &CornerColors::topRight, &CornerColors::bottomLeft, &CornerColors::bottomRight>();
}

}  // namespace Engine
