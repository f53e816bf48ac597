/*
 * Lets a text be coloured, resized, styled or surrounded by other text through one common call.
 * Apply is const and returns a new string, so one modifier can serve many texts. A
 * RichTextModifiers list owns its modifiers.
 */
#pragma once

#include <memory>

#include "engine/Fwd.h"
#include "engine/math/Color.h"

namespace Orvo::Localization {

// Formats a value inside a text with rich-text tags. If there are several modifiers, each wraps the result of the previous one.
class ARichTextModifier {
public:
    // Needed because the list deletes its modifiers through this base class.
    virtual ~ARichTextModifier() = default;
    virtual std::string Apply(const std::string& text) const = 0;
};
using RichTextModifiers = std::vector<std::unique_ptr<ARichTextModifier>>;

class ColorRichTextModifier : public ARichTextModifier {
public:
    static void Describe(Engine::TypeBuilder<ColorRichTextModifier>& type);
    std::string Apply(const std::string& text) const override;

    Engine::Color Color = Engine::Color::White;
};

class SizeRichTextModifier : public ARichTextModifier {
public:
    static void Describe(Engine::TypeBuilder<SizeRichTextModifier>& type);
    std::string Apply(const std::string& text) const override;

    // A factor, not a percentage: 1.5 is written as 150% in the tag.
    float SizeMultiplier = 1;
};

// The values are powers of two, but each list entry must be a single style: 3 is not treated as
// bold and italic.
enum class FontStyle {
    // clang-format off
    Bold = 1, Italic = 2, Underline = 4, LowerCase = 8, UpperCase = 16, Strikethrough = 64, Superscript = 128, Subscript = 256, Highlight = 512
    // clang-format on
};

class StyleRichTextModifier : public ARichTextModifier {
public:
    static void Describe(Engine::TypeBuilder<StyleRichTextModifier>& type);
    std::string Apply(const std::string& text) const override;

    // Applied from first to last; a repeated style is applied again.
    std::vector<FontStyle> Styles;
};

class PrefixSuffixRichTextModifier : public ARichTextModifier {
public:
    static void Describe(Engine::TypeBuilder<PrefixSuffixRichTextModifier>& type);
    std::string Apply(const std::string& text) const override { return Prefix + text + Suffix; }

    std::string Prefix, Suffix;
};

}  // namespace Orvo::Localization
