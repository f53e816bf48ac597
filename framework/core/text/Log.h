#pragma once

#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/text/RichText.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Core {

// Returns the prefix of log lines: Log::I(this) in a WindowManager returns "[WindowManager] ". With constantLength, all prefixes have the
// same length.
class Log {
public:
    static std::string I(std::string_view caller) { return fmt::format("[{}] ", caller); }
    static std::string I(std::string_view caller, int constantLength) { return I(EnsureConstantLength(caller, constantLength)); }
    // The method stands outside the brackets: "[WindowManager] Open ".
    static std::string I(std::string_view caller, std::string_view method) { return fmt::format("[{}] {} ", caller, method); }

    // The constraint keeps string literals out. Without it, a const char* would match this
    // template better than std::string_view and be taken for an object.
    template <class T, class... Rest>
        requires std::is_class_v<T>
    static std::string I(const T* caller, const Rest&... rest) {
        return I(TypeExtensions::GetTypeName(caller), rest...);
    }

    // Pads or shortens a class name, so that it has constantLength characters together with the two brackets of a prefix.
    static std::string EnsureConstantLength(std::string_view text, int constantLength) {
        // A constantLength of 12 leaves 10 characters for the name. The space after the closing
        // bracket isn't counted, so the whole prefix has 13.
        return StringExtensions::EnsureConstantLength(text, constantLength - 2, ' ', "+");
    }
};

// A colour for log lines, with versions for light and dark consoles.
struct EditorSkinColorHtmlTagPreset {
    TextTag LightColor, DarkColor;

    // Returns the dark version in every case; code that needs the light one has to read LightColor
    // itself.
    constexpr TextTag Color() const { return DarkColor; }
};

// The tags are given in the order of the preset's members, light before dark. Orange and Purple
// use the same tag for both.
struct LogCP {
    using Preset = EditorSkinColorHtmlTagPreset;
    static constexpr Preset Yellow{{"<color=#948200>", "</color>"}, {"<color=#FFFA5C>", "</color>"}};
    static constexpr Preset Red{{"<color=#820003>", "</color>"}, {"<color=#FF5947>", "</color>"}};
    static constexpr Preset Blue{{"<color=#001C82>", "</color>"}, {"<color=#757AF0>", "</color>"}};
    static constexpr Preset Green{{"<color=#057800>", "</color>"}, {"<color=#00CC05>", "</color>"}};
    static constexpr Preset Cyan{{"<color=#008C91>", "</color>"}, {"<color=#00DBDB>", "</color>"}};
    static constexpr Preset Magenta{{"<color=#8C0096>", "</color>"}, {"<color=#E04FE0>", "</color>"}};
    static constexpr Preset Orange{{"<color=#FAA320>", "</color>"}, {"<color=#FAA320>", "</color>"}};
    static constexpr Preset Purple{{"<color=#7A22F5>", "</color>"}, {"<color=#7A22F5>", "</color>"}};
};

namespace Emoji {

// The symbols are written as escapes, which keeps this header plain ASCII, so they don't depend on
// the encoding in which it is read.
inline constexpr std::string_view Love = "\u2764";
inline constexpr std::string_view CrossMarkOk = "\u2714";
inline constexpr std::string_view CrossMarkNo = "\u2718";
inline constexpr std::string_view Biohazard = "\u2623";
inline constexpr std::string_view Radioactive = "\u2622";
inline constexpr std::string_view Skull = "\u2620";
inline constexpr std::string_view WhiteStar = "\u2606";
inline constexpr std::string_view BlackStar = "\u2605";
inline constexpr std::string_view ArrowLeft = "\u2190";
inline constexpr std::string_view ArrowRight = "\u2192";
inline constexpr std::string_view ArrowUp = "\u2191";
inline constexpr std::string_view ArrowDown = "\u2193";
inline constexpr std::string_view TradeMark = "\u2122";
inline constexpr std::string_view Sniper = "(\u3000-_\uFF65) \uFE3B\u30C7\u2550\u4E00 \u25B8";
inline constexpr std::string_view Bug = "\u00AF\\_(\u30C4)_/\u00AF";

}  // namespace Emoji

}  // namespace Orvo::Core
