/*
 * Builds marked-up text as a tree and turns it into a string on demand. A RichText holds a prefix,
 * a suffix and child items, and a plain text is just a suffix. The operators / and + append items
 * through Add, and nothing is joined until ToString walks the tree. There an item's prefix goes
 * before all items that precede it in the same parent, and its suffix follows its own content.
 * TextTag supplies constant pairs for this, and HT offers them as functions.
 */
#pragma once

#include <fmt/format.h>

#include <glm/vec4.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace Orvo::Core {

class RichText;

// Text that is placed before and after another text.
struct TextTag {
    // These are views, so the characters must outlive the tag. The constants below refer to string
    // literals, and a RichText copies both parts.
    std::string_view prefix, suffix;

    // Puts the text and this tag into a new parent, in this order, so that the tag encloses the
    // text.
    RichText operator()(RichText text) const;
};

// A colour in a tag: a name, "#" with hexadecimal digits, or four channels from 0 to 1.
struct HtmlColor {
    HtmlColor(std::string_view text) : text(text) {}
    HtmlColor(const char* text) : text(text) {}
    HtmlColor(const glm::vec4& color);

    // Goes into the tag as it stands, without quotes or a check, so a name must be one that the
    // label knows.
    std::string text;
};

// A text with tags for labels and the log console. `"a" / RichText::BOLD / RichText::RED` returns "<color=#ff0000ff><b>a</b></color>". Tags
// that are added later enclose earlier ones.
class RichText {
public:
    // Adding this tag leaves the output as it is.
    static constexpr TextTag EMPTY{};
    static constexpr TextTag BOLD{"<b>", "</b>"};
    static constexpr TextTag ITALIC{"<i>", "</i>"};
    static constexpr TextTag UNDERLINE{"<u>", "</u>"};
    static constexpr TextTag STRIKETHROUGH{"<s>", "</s>"};
    static constexpr TextTag SUBSCRIPT{"<sub>", "</sub>"};
    static constexpr TextTag SUPERSCRIPT{"<sup>", "</sup>"};
    static constexpr TextTag MARK{"<mark>", "</mark>"};
    // Tags without a prefix only append their suffix: SPACE("a") returns "a ".
    static constexpr TextTag SPACE{"", " "};
    static constexpr TextTag SLASH{"", "/"};
    static constexpr TextTag BACKSLASH{"", "\\"};
    static constexpr TextTag NEW_LINE{"", "\n"};
    static constexpr TextTag TAB{"", "\t"};
    static constexpr TextTag ROUND_BRACKET{"(", ")"};
    static constexpr TextTag CURLY_BRACKET{"{", "}"};
    static constexpr TextTag SQUARE_BRACKET{"[", "]"};
    static constexpr TextTag ANGLE_BRACKET{"<", ">"};

    // The digits are red, green, blue and alpha, two for each, and the final "ff" makes the colour
    // opaque. GREEN is the darker 008000, and LIME is the full 00ff00.
    static constexpr TextTag AQUA{"<color=#00ffffff>", "</color>"};
    static constexpr TextTag BLACK{"<color=#000000ff>", "</color>"};
    static constexpr TextTag BLUE{"<color=#0000ffff>", "</color>"};
    static constexpr TextTag BROWN{"<color=#a52a2aff>", "</color>"};
    static constexpr TextTag CYAN{"<color=#00ffffff>", "</color>"};
    static constexpr TextTag DARKBLUE{"<color=#0000a0ff>", "</color>"};
    static constexpr TextTag FUCHSIA{"<color=#ff00ffff>", "</color>"};
    static constexpr TextTag GREEN{"<color=#008000ff>", "</color>"};
    static constexpr TextTag GREY{"<color=#808080ff>", "</color>"};
    static constexpr TextTag LIGHTBLUE{"<color=#add8e6ff>", "</color>"};
    static constexpr TextTag LIME{"<color=#00ff00ff>", "</color>"};
    static constexpr TextTag MAGENTA{"<color=#ff00ffff>", "</color>"};
    static constexpr TextTag MAROON{"<color=#800000ff>", "</color>"};
    static constexpr TextTag NAVY{"<color=#000080ff>", "</color>"};
    static constexpr TextTag OLIVE{"<color=#808000ff>", "</color>"};
    static constexpr TextTag ORANGE{"<color=#ffa500ff>", "</color>"};
    static constexpr TextTag PURPLE{"<color=#800080ff>", "</color>"};
    static constexpr TextTag RED{"<color=#ff0000ff>", "</color>"};
    static constexpr TextTag SILVER{"<color=#c0c0c0ff>", "</color>"};
    static constexpr TextTag TEAL{"<color=#008080ff>", "</color>"};
    static constexpr TextTag WHITE{"<color=#ffffffff>", "</color>"};
    static constexpr TextTag YELLOW{"<color=#ffff00ff>", "</color>"};

    RichText() = default;
    // A text is stored as a suffix without a prefix. Add recognizes it by this and moves it into
    // the items, so that later texts follow it.
    RichText(std::string text) : _suffix(std::move(text)) {}
    RichText(std::string_view text) : _suffix(text) {}
    RichText(const char* text) : _suffix(text) {}
    // Implicit, so that a constant such as BOLD can stand on the right of the / operator.
    RichText(TextTag tag) : _prefix(tag.prefix), _suffix(tag.suffix) {}
    RichText(std::string prefix, std::string suffix) : _prefix(std::move(prefix)), _suffix(std::move(suffix)) {}

    static RichText Color(const HtmlColor& color);
    // This default differs from the one of HT::Size, which passes its own size.
    static RichText Size(int size = 25) { return Size(std::to_string(size)); }
    static RichText Size(std::string_view size);
    // Returns a plain text and not a pair, because a sprite tag has no closing tag. It therefore
    // comes after the existing text and doesn't enclose it.
    static RichText GlyphtextSprite(std::string_view spriteName, const HtmlColor& color);

    // Adds a text after the existing ones, or a tag around them. The tag that this object was created with encloses both.
    RichText& Add(RichText item);

    // For a plain text, Prefix is empty and Suffix is the text itself, but only until the first
    // Add moves it into the items.
    const std::string& Prefix() const { return _prefix; }
    const std::string& Suffix() const { return _suffix; }
    std::string ToString() const;
    // Walks the whole tree at every conversion, so keep the string if it is needed repeatedly.
    operator std::string() const { return ToString(); }

private:
    // Appends everything but this object's own prefix. The caller has to write that first, because
    // it may belong before earlier siblings.
    void WriteBody(std::string& text) const;

    std::string _prefix;
    std::string _suffix;
    // In the order of Add. This order decides which tags enclose which texts, so it mustn't be
    // changed.
    std::vector<RichText> _items;
};

// Matches literals, std::string and std::string_view. A RichText doesn't match, because it
// converts only to std::string, and a second conversion to a view isn't made implicitly.
template <class T>
concept PlainText = std::is_convertible_v<const T&, std::string_view>;

// Adds the tag to the text on the left, like << does with a stream.
inline RichText& operator/(RichText& tags, RichText tag) { return tags.Add(std::move(tag)); }
// Returns a value, so that a chain that begins with a temporary doesn't end in a reference to a
// destroyed object.
inline RichText operator/(RichText&& tags, RichText tag) { return std::move(tags.Add(std::move(tag))); }

RichText operator+(RichText first, RichText second);
// Adds to the left operand itself, unlike the operator for two RichText objects. A text therefore
// goes inside a tag on the left: RichText(RichText::BOLD) + "a" returns "<b>a</b>".
template <PlainText T>
RichText operator+(RichText tags, const T& text) {
    // Add returns an lvalue reference, so without std::move the whole tree would be copied.
    return std::move(tags.Add(std::string_view(text)));
}

// Encloses a text in one pair of tags: HT::Bold("a") returns "<b>a</b>".
namespace HT {

// A constant is callable through TextTag::operator(), and can also be used with the / operator.
inline constexpr TextTag Bold = RichText::BOLD;
inline constexpr TextTag Italic = RichText::ITALIC;
inline constexpr TextTag Underline = RichText::UNDERLINE;
inline constexpr TextTag Strikethrough = RichText::STRIKETHROUGH;
inline constexpr TextTag Subscript = RichText::SUBSCRIPT;
inline constexpr TextTag Superscript = RichText::SUPERSCRIPT;
inline constexpr TextTag Mark = RichText::MARK;

inline constexpr TextTag BctRound = RichText::ROUND_BRACKET;
inline constexpr TextTag BctCurly = RichText::CURLY_BRACKET;
inline constexpr TextTag BctSquare = RichText::SQUARE_BRACKET;
inline constexpr TextTag BctAngle = RichText::ANGLE_BRACKET;

inline constexpr TextTag Space = RichText::SPACE;
inline constexpr TextTag Slash = RichText::SLASH;
inline constexpr TextTag Backslash = RichText::BACKSLASH;
inline constexpr TextTag NewLine = RichText::NEW_LINE;

inline constexpr TextTag Aqua = RichText::AQUA;
inline constexpr TextTag Black = RichText::BLACK;
inline constexpr TextTag Blue = RichText::BLUE;
inline constexpr TextTag Brown = RichText::BROWN;
inline constexpr TextTag Cyan = RichText::CYAN;
inline constexpr TextTag Darkblue = RichText::DARKBLUE;
inline constexpr TextTag Fuchsia = RichText::FUCHSIA;
inline constexpr TextTag Green = RichText::GREEN;
inline constexpr TextTag Grey = RichText::GREY;
inline constexpr TextTag Lightblue = RichText::LIGHTBLUE;
inline constexpr TextTag Lime = RichText::LIME;
inline constexpr TextTag Magenta = RichText::MAGENTA;
inline constexpr TextTag Maroon = RichText::MAROON;
inline constexpr TextTag Navy = RichText::NAVY;
inline constexpr TextTag Olive = RichText::OLIVE;
inline constexpr TextTag Orange = RichText::ORANGE;
inline constexpr TextTag Purple = RichText::PURPLE;
inline constexpr TextTag Red = RichText::RED;
inline constexpr TextTag Silver = RichText::SILVER;
inline constexpr TextTag Teal = RichText::TEAL;
inline constexpr TextTag White = RichText::WHITE;
inline constexpr TextTag Yellow = RichText::YELLOW;

// The text must be the left operand, since a tag encloses only what was added before it.
inline RichText Color(RichText text, const HtmlColor& color) { return std::move(text) + RichText::Color(color); }
inline RichText Size(RichText text, int size = 12) { return std::move(text) + RichText::Size(size); }
inline RichText Size(RichText text, std::string_view size) { return std::move(text) + RichText::Size(size); }
inline RichText GlyphtextSprite(RichText text, std::string_view spriteName, const HtmlColor& color) {
    return std::move(text) + RichText::GlyphtextSprite(spriteName, color);
}

}  // namespace HT

}  // namespace Orvo::Core

// Inherits the parsing of std::string, so width and alignment work, but they count the tags too:
// "{:>10}" puts two spaces before "<b>a</b>", which has eight characters.
template <>
struct fmt::formatter<Orvo::Core::RichText> : fmt::formatter<std::string> {
    template <class Context>
    auto format(const Orvo::Core::RichText& text, Context& context) const {
        return fmt::formatter<std::string>::format(text.ToString(), context);
    }
};
