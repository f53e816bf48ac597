/*
 * Wraps a text in rich-text tags or changes the case of its letters. The modifiers read only their
 * configured fields and return a new string. StyleRichTextModifier passes the result of each style
 * to the next one, so a change of case can meet tags from an earlier style and has to step around
 * them.
 */
#include "framework/core/localization/RichTextModifiers.h"

#include <unicode/unistr.h>

#include "engine/types/Type.h"
#include "framework/core/text/RichText.h"

namespace Orvo::Localization {

namespace HT = Core::HT;
using Core::RichText;

namespace {

// Changes only the text between tags, since tags are case-sensitive.
template <class Change>
std::string ChangeLetters(const std::string& text, Change change) {
    std::string result;
    for (std::size_t start = 0; start < text.size();) {
        // Splits "a<b>c" into "a", "<b>" and "c". A "<" without a ">" makes the rest of the text
        // one part, which stays unchanged.
        std::size_t end = text[start] == '<' ? text.find('>', start) : text.find('<', start);
        if (end == std::string::npos) end = text.size();
        else if (text[start] == '<') ++end;
        std::string part = text.substr(start, end - start);
        if (part.front() != '<') {
            // ICU converts the part as a whole because the length can change, as from "ß" to "SS".
            // It uses the rules of its default locale.
            icu::UnicodeString letters = icu::UnicodeString::fromUTF8(part);
            // toUTF8String appends, so the old letters must be removed first.
            part.clear();
            change(letters).toUTF8String(part);
        }
        result += part;
        start = end;
    }
    return result;
}

std::string ApplyStyle(const std::string& text, FontStyle style) {
    switch (style) {
        case FontStyle::Bold: return HT::Bold(text);
        case FontStyle::Italic: return HT::Italic(text);
        case FontStyle::Underline: return HT::Underline(text);
        case FontStyle::LowerCase: return ChangeLetters(text, [](icu::UnicodeString& letters) -> auto& { return letters.toLower(); });
        case FontStyle::UpperCase: return ChangeLetters(text, [](icu::UnicodeString& letters) -> auto& { return letters.toUpper(); });
        case FontStyle::Strikethrough: return HT::Strikethrough(text);
        case FontStyle::Superscript: return HT::Superscript(text);
        case FontStyle::Subscript: return HT::Subscript(text);
        case FontStyle::Highlight: return HT::Mark(text);
    }
    // Reached if the value is none of the named styles, for example a sum of two.
    return text;
}

}  // namespace

std::string ColorRichTextModifier::Apply(const std::string& text) const { return HT::Color(text, glm::vec4(Color.r, Color.g, Color.b, Color.a)); }

// The tag needs a decimal point in every language.
std::string SizeRichTextModifier::Apply(const std::string& text) const { return HT::Size(text, fmt::format("{:g}%", SizeMultiplier * 100)); }

std::string StyleRichTextModifier::Apply(const std::string& text) const {
    std::string styled = text;
    // The order matters: each style wraps the result of the styles before it.
    for (FontStyle style : Styles) styled = ApplyStyle(styled, style);
    return styled;
}

void ColorRichTextModifier::Describe(Engine::TypeBuilder<ColorRichTextModifier>& type) { type.Field<&ColorRichTextModifier::Color>(); }
void SizeRichTextModifier::Describe(Engine::TypeBuilder<SizeRichTextModifier>& type) {
    type.Field("size", &SizeRichTextModifier::SizeMultiplier).FormerName("sizeMultiplier");
}
void StyleRichTextModifier::Describe(Engine::TypeBuilder<StyleRichTextModifier>& type) { type.Field<&StyleRichTextModifier::Styles>(); }
void PrefixSuffixRichTextModifier::Describe(Engine::TypeBuilder<PrefixSuffixRichTextModifier>& type) {
    type.Fields<&PrefixSuffixRichTextModifier::Prefix, &PrefixSuffixRichTextModifier::Suffix>();
}

}  // namespace Orvo::Localization
