/*
 * Splits a text with tags into runs of one style each. ParseMarkup searches for the next tag and
 * passes it to OpenTags, which keeps a list of the open ones. The style is calculated from the
 * whole list after each change, so a tag can be closed before the ones inside it, and those keep
 * their effect. A tag that can't be applied stays in the text as it was written.
 */
#include "engine/draw/Markup.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

namespace Engine {

namespace {

std::optional<float> ParseNumber(std::string_view text) {
    // std::from_chars accepts a minus sign but no plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    float number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

bool ApplySize(MarkupStyle& style, std::string_view value, float fontSize) {
    bool isPercentage = value.ends_with('%');
    std::optional<float> number = ParseNumber(isPercentage ? value.substr(0, value.size() - 1) : value);
    if (!number || fontSize <= 0) return false;
    bool isDifference = !isPercentage && (value.starts_with('+') || value.starts_with('-'));
    // The size is a factor of the font size and replaces the one from outer tags. With a font size
    // of 20, "150%", "+10" and "30" all give 1.5, and "-30" gives 0 instead of -0.5.
    style.size = std::max(isPercentage ? *number / 100 : isDifference ? 1 + *number / fontSize : *number / fontSize, 0.f);
    return true;
}

bool ApplyColor(MarkupStyle& style, std::string_view value) {
    std::optional<Color> color = Color::Parse(value);
    if (color) style.color = color;
    return color.has_value();
}

bool ApplyMark(MarkupStyle& style, std::string_view value) {
    constexpr std::string_view defaultColor = "#ffff0040";
    std::optional<Color> color = Color::Parse(value.empty() ? defaultColor : value);
    if (color) style.marked = color;
    return color.has_value();
}

bool ApplyScript(MarkupStyle& style, float raise) {
    // Raised by a part of the size before it shrinks, so nested scripts move less each time: from
    // size 1 and raise 0, two "sup" give 0.35 + 0.35 * 0.6 = 0.56.
    style.raise += raise * style.size;
    style.size *= 0.6f;
    return true;
}

// Changes the style as a tag demands. Returns false if the tag is unknown.
bool Apply(MarkupStyle& style, std::string_view name, std::string_view value, float fontSize) {
    if (name.starts_with('#')) return ApplyColor(style, name);
    if (name == "b") return style.bold = true;
    if (name == "i") return style.italic = true;
    if (name == "u") return style.underlined = true;
    if (name == "s") return style.struck = true;
    if (name == "sub") return ApplyScript(style, -0.15f);
    if (name == "sup") return ApplyScript(style, 0.35f);
    if (name == "color") return ApplyColor(style, value);
    if (name == "mark") return ApplyMark(style, value);
    if (name == "size") return ApplySize(style, value, fontSize);
    if (name != "link") return false;
    style.link = value;
    return true;
}

// The views point into the text given to ParseMarkup, which must exist while the tags are open.
struct Tag {
    std::string_view name;
    std::string_view value;

    explicit Tag(std::string_view text) : name(text.substr(0, text.find('='))) {
        // Without a "=", the name is the whole text and the value stays empty.
        if (name.size() < text.size()) value = text.substr(name.size() + 1);
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    }
    // A color can be opened by its number alone, and is then closed by "color" too.
    bool IsEndedBy(std::string_view end) const { return name == end || (name.starts_with('#') && end == "color"); }
};

// The tags that are open at a position of the text.
class OpenTags {
public:
    explicit OpenTags(float fontSize) : _fontSize(fontSize) {}

    bool TryApply(std::string_view text) {
        if (text.starts_with('/')) return Close(text.substr(1));
        Tag tag(text);
        MarkupStyle ignored;
        // Tries the tag on a style that is thrown away. Only tags that work get into the list, so
        // Style() can ignore the results.
        if (!Apply(ignored, tag.name, tag.value, _fontSize)) return false;
        _tags.push_back(tag);
        return true;
    }
    MarkupStyle Style() const {
        MarkupStyle style;
        for (const Tag& tag : _tags) Apply(style, tag.name, tag.value, _fontSize);
        return style;
    }

private:
    bool Close(std::string_view name) {
        auto last = std::find_if(_tags.rbegin(), _tags.rend(), [&](const Tag& tag) { return tag.IsEndedBy(name); });
        if (last == _tags.rend()) return false;
        // The base of a reverse iterator is one element further on, so the tag itself is the one
        // before it.
        _tags.erase(std::prev(last.base()));
        return true;
    }

    float _fontSize;
    std::vector<Tag> _tags;
};

// Returns the value of an attribute, written as name="value" or name=value.
std::string_view FindAttribute(std::string_view tag, std::string_view name) {
    // The space before the name prevents a match at the end of a longer name. It and the "=" are
    // the 2 characters added below.
    std::size_t start = tag.find(fmt::format(" {}=", name));
    if (start == std::string_view::npos) return {};
    tag.remove_prefix(start + name.size() + 2);
    if (!tag.starts_with('"')) return tag.substr(0, tag.find(' '));
    // Without a closing quote, the value is the rest of the tag.
    return tag.substr(1, tag.find('"', 1) - 1);
}

MarkupRun SpriteRun(std::string_view tag, MarkupStyle style) {
    style.sprite = FindAttribute(tag, "name");
    // Replaces the color of the surrounding text, so only the sprite's own attribute counts.
    style.color = Color::Parse(FindAttribute(tag, "color"));
    return {"\uFFFC", std::move(style)};
}

}  // namespace

std::vector<MarkupRun> ParseMarkup(std::string_view text, float fontSize) {
    OpenTags open(fontSize);
    // There is always a last run to append to, so even an empty text returns one run.
    std::vector<MarkupRun> runs(1);
    while (!text.empty()) {
        // Without a "<", start is npos and the second search fails too, so checking end is enough.
        std::size_t start = text.find('<'), end = text.find('>', start);
        if (end == std::string_view::npos) break;
        runs.back().text += text.substr(0, start);
        std::string_view tag = text.substr(start + 1, end - start - 1);
        if (tag.starts_with("sprite ")) {
            runs.push_back(SpriteRun(tag, open.Style()));
            runs.push_back({"", open.Style()});
        } else if (open.TryApply(tag)) {
            // A run that is still empty is used again, so adjacent tags don't leave empty runs
            // between them.
            if (!runs.back().text.empty()) runs.emplace_back();
            runs.back().style = open.Style();
        } else {
            runs.back().text += '<';  // the "<" doesn't begin a tag
            // Skips only the "<", so that a real tag before the same ">" is still found.
            end = start;
        }
        text.remove_prefix(end + 1);
    }
    runs.back().text += text;
    return runs;
}

}  // namespace Engine
