#pragma once

#include <limits>

#include "engine/draw/Markup.h"
#include "engine/math/Rect.h"
#include "engine/objects/Ref.h"

namespace Engine {

class Font;
class FontFace;
class Sprite;

struct TextStyle {
    Font* font = nullptr;
    float size = 36;
    bool bold = false;
    bool richText = true;
    float lineSpacing = 1;
    float alignment = 0;  // 0 left, 0.5 centre, 1 right
    // The space for the text. If `wraps` is true, lines are broken at the width of the area. If `cuts` is true, text beyond the area is left out.
    Vector2 area{std::numeric_limits<float>::infinity(), std::numeric_limits<float>::infinity()};
    bool wraps = true;
    bool cuts = false;
    bool ellipsis = false;  // if true, a text that is cut ends with three dots
};

// The positions of all glyphs of a text. The top of the text is at 0, so all heights are negative. The glyphs are in reading order; Arabic and Hebrew
// ones run from right to left.
class TextLayout {
public:
    struct Glyph {
        FontFace* face = nullptr;  // null for an image
        Ref<Sprite> sprite;        // the image; null for a letter
        std::uint32_t index = 0;
        Vector2 place{0, 0};  // the position of the glyph's origin, which is on the base line
        float size = 0;
        float advance = 0;
        int run = 0;        // the index of the markup run that contains the glyph and defines its style
        int character = 0;  // the number of letters before this one in the text
        bool isSpace = false;
        bool canBreakAfter = false;
        bool isSoftHyphen = false;  // true for a soft hyphen, which is only visible at the end of a line
    };
    struct Line {
        std::size_t first = 0, last = 0;  // the glyphs in this line: from index first to index last, which isn't included
        float top = 0, height = 0, width = 0;
    };

    TextLayout(std::string_view text, const TextStyle& style);

    const std::vector<Glyph>& Glyphs() const { return _glyphs; }
    const std::vector<Line>& Lines() const { return _lines; }
    const MarkupStyle& StyleOf(const Glyph& glyph) const { return _runs[glyph.run].style; }
    Vector2 Size() const;
    std::string LinkAt(const Vector2& point) const;

private:
    // The places where a paragraph continues on a new line.
    struct Breaks {
        std::vector<std::size_t> lineStarts;
        bool divideWords = false;  // true if any of these places is inside a word
    };

    void FindDirections();
    // Returns the direction of a letter: odd numbers are right to left.
    std::uint8_t LevelOf(int character) const { return _levels.empty() ? 0 : _levels[character]; }
    std::vector<std::size_t> VisualOrder(const Line& line) const;
    void AddRun(int run, const TextStyle& style);
    void AddLetters(std::string_view text, FontFace& face, int run, const TextStyle& style);
    void EndLine(const TextStyle& style);
    Breaks BreaksAt(float width) const;
    void BreakParagraph(const TextStyle& style);
    void Cut(const TextStyle& style);
    void PlaceLines(const TextStyle& style);
    float WidthOf(std::size_t first, std::size_t last) const;

    std::vector<MarkupRun> _runs;
    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    std::vector<std::uint8_t> _levels;  // the direction of each letter, see LevelOf; empty if the whole text runs from left to right
    int _characters = 0;
};

}  // namespace Engine
