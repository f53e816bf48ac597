/*
 * Turns a text into placed glyphs. The constructor splits the text into runs, finds the direction
 * of each letter, shapes pieces with the same font and direction, breaks paragraphs into lines,
 * cuts what doesn't fit and finally places the glyphs. Lines are ranges of one common glyph list
 * and follow each other without gaps. Letters are numbered across all runs, and these numbers
 * connect the glyphs with the directions, so each step must count line breaks and sprites in the
 * same way.
 */
#include "engine/draw/TextLayout.h"

#include <unicode/ubidi.h>

#include <numeric>

#include "engine/content/Assets.h"
#include "engine/draw/Font.h"
#include "engine/draw/FontFace.h"
#include "engine/draw/Sprite.h"

namespace Engine {

namespace {

// Reads one UTF-8 letter and moves the position behind it. The position must be inside the text.
// An incomplete letter ends at the first byte that doesn't continue it, so the position moves on
// by at least one byte.
char32_t LetterAt(std::string_view text, std::size_t& at) {
    auto first = static_cast<std::uint8_t>(text[at++]);
    int followingBytes = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : first >= 0xc0 ? 1 : 0;
    // Keeps the bits of the first byte that belong to the letter. For the bytes c3 a9 this gives
    // 3, and the loop adds six bits: 3 << 6 | 0x29 = 0xe9, which is é.
    char32_t letter = followingBytes ? first & (0x3f >> followingBytes) : first;
    for (; followingBytes > 0 && at < text.size() && (text[at] & 0xc0) == 0x80; --followingBytes) letter = letter << 6 | (text[at++] & 0x3f);
    return letter;
}

bool IsSpace(char32_t letter) { return letter == ' ' || letter == '\t' || letter == 0x3000; }

// Marks where a long word may continue on the next line.
constexpr char32_t SoftHyphen = 0xad;

// Chinese and Japanese texts can be broken between any two letters.
bool CanBreakAfter(char32_t letter) { return IsSpace(letter) || letter == '-' || letter == SoftHyphen || (letter >= 0x2e80 && letter < 0xd800); }

// Returns true for characters that are combined with the letter before them, even if another font contains them.
bool JoinsLetterBefore(char32_t letter) {
    return letter == 0x200d || letter == SoftHyphen || (letter >= 0xfe00 && letter <= 0xfe0f) || (letter >= 0x300 && letter < 0x370);
}

// Returns true for Hebrew, Arabic and related letters, and for characters that change the direction.
bool MayBeRightToLeft(char32_t letter) {
    // The ranges are generous. A letter that matches needlessly only costs the time for
    // determining the directions.
    return (letter >= 0x590 && letter < 0x900) || letter == 0x200f || (letter >= 0x202a && letter <= 0x202e) ||
           (letter >= 0x2066 && letter <= 0x2069) || (letter >= 0xfb1d && letter < 0xff00) || (letter >= 0x10800 && letter < 0x11000) ||
           (letter >= 0x1e800 && letter < 0x1f000);
}

}  // namespace

TextLayout::TextLayout(std::string_view text, const TextStyle& style) {
    if (style.richText) _runs = ParseMarkup(text, style.size);
    else _runs = {{std::string(text), {}}};
    // Must come before AddRun, which splits the text where the direction changes.
    FindDirections();
    _lines.emplace_back();
    for (int run = 0; run < static_cast<int>(_runs.size()); ++run) AddRun(run, style);
    EndLine(style);
    // Cutting may add dots, so it must come before the glyphs are placed.
    if (style.cuts) Cut(style);
    PlaceLines(style);
}

// Determines the direction of each letter. The text as a whole runs from left to right.
void TextLayout::FindDirections() {
    std::u32string letters;
    bool hasRightToLeft = false;
    for (const MarkupRun& run : _runs) {
        // A sprite counts as one letter, just as in AddRun, so that the directions after it belong
        // to the right letters.
        if (!run.style.sprite.empty()) letters += U'\ufffc';
        for (std::size_t at = 0; run.style.sprite.empty() && at < run.text.size();) letters += LetterAt(run.text, at);
    }
    for (char32_t letter : letters) hasRightToLeft |= MayBeRightToLeft(letter);
    if (!hasRightToLeft) return;

    std::u16string units;
    std::vector<std::size_t> starts;
    for (char32_t letter : letters) {
        starts.push_back(units.size());
        // Letters above 0xffff take two units in UTF-16: 0x1f600 becomes 0xd83d and 0xde00. The
        // list of starts leads from each letter to its first unit.
        if (letter > 0xffff) units += {char16_t(0xd7c0 + (letter >> 10)), char16_t(0xdc00 + (letter & 0x3ff))};
        else units += char16_t(letter);
    }
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_open(), &ubidi_close);
    ubidi_setPara(order.get(), units.data(), static_cast<int>(units.size()), 0, nullptr, &error);
    const UBiDiLevel* levels = ubidi_getLevels(order.get(), &error);
    // The levels stay empty then, as in a text without such letters, and VisualOrder keeps the
    // order of the glyphs.
    if (U_FAILURE(error)) return;
    for (std::size_t start : starts) _levels.push_back(levels[start]);
}

std::vector<std::size_t> TextLayout::VisualOrder(const Line& line) const {
    std::vector<std::size_t> order(line.last - line.first);
    std::iota(order.begin(), order.end(), line.first);
    if (_levels.empty() || order.empty()) return order;
    std::vector<UBiDiLevel> levels;
    for (std::size_t i : order) levels.push_back(LevelOf(_glyphs[i].character));
    std::vector<std::int32_t> places(order.size());
    // Writes for each place from left to right which glyph stands there. The levels 0, 1, 1, 0
    // give 0, 2, 1, 3, so the two glyphs in the middle are swapped.
    ubidi_reorderVisual(levels.data(), static_cast<int>(levels.size()), places.data());
    std::ranges::transform(places, order.begin(), [&](std::int32_t index) { return line.first + index; });
    return order;
}

void TextLayout::AddRun(int run, const TextStyle& style) {
    std::string_view text = _runs[run].text;
    bool bold = style.bold || _runs[run].style.bold;
    if (!_runs[run].style.sprite.empty()) {
        float size = style.size * _runs[run].style.size;
        auto* sprite = Assets::Load<Sprite>("sprites/" + _runs[run].style.sprite);
        _glyphs.push_back({.sprite = sprite, .size = size, .advance = size, .run = run, .character = _characters++, .canBreakAfter = true});
        return;
    }
    Font& font = style.font ? *style.font : Font::Default();
    FontFace* face = nullptr;
    std::size_t start = 0;
    // Runs ahead of the member, which AddLetters only moves on when a piece is finished.
    int character = _characters;
    std::uint8_t level = LevelOf(0);
    auto flush = [&](std::size_t end) {
        if (face && end > start) AddLetters(text.substr(start, end - start), *face, run, style);
        start = end;
    };
    for (std::size_t at = 0; at < text.size(); ++character) {
        std::size_t letterStart = at;
        char32_t letter = LetterAt(text, at);
        if (letter == '\n') {
            // The letters before the line break must become glyphs before the line is ended,
            // because EndLine includes all glyphs that exist so far.
            flush(letterStart);
            start = at;
            // The line break gets no glyph, but has a number in the list of directions.
            ++_characters;
            EndLine(style);
            _lines.emplace_back().first = _glyphs.size();
            continue;
        }
        // A combining character stays with the font of the letter before it, because a change of
        // the font would shape the two separately.
        FontFace* fitting = face && JoinsLetterBefore(letter) ? face : font.FaceFor(letter, bold);
        // At the first letter there is no font yet and the piece is empty, so nothing is added.
        if (fitting != face || LevelOf(character) != level) flush(letterStart);
        face = fitting;
        level = LevelOf(character);
    }
    flush(text.size());
}

void TextLayout::AddLetters(std::string_view text, FontFace& face, int run, const TextStyle& style) {
    float size = style.size * _runs[run].style.size;
    // Odd levels run from right to left. This must be read before the loop moves the counter on to
    // the end of the piece.
    bool toTheLeft = LevelOf(_characters) % 2;
    // Shaped glyphs only name a byte of the text, so each byte gets the number of its letter. Both
    // bytes of é lead to the same number.
    std::vector<int> characterAt(text.size());
    for (std::size_t at = 0; at < text.size(); ++_characters) {
        std::size_t letterStart = at;
        LetterAt(text, at);
        std::fill(characterAt.begin() + static_cast<std::ptrdiff_t>(letterStart), characterAt.begin() + static_cast<std::ptrdiff_t>(at), _characters);
    }
    for (const FontFace::Glyph& glyph : face.Shape(text, toTheLeft)) {
        std::size_t byte = glyph.byte;
        char32_t letter = LetterAt(text, byte);
        // A hyphen after a space is taken for a minus, so that "-5" isn't divided, while
        // "well-known" may be.
        bool isMinus = letter == '-' && (_glyphs.empty() || _glyphs.back().isSpace);
        _glyphs.push_back({
            .face = &face,
            .index = glyph.index,
            .place = glyph.offset * size,
            .size = size,
            .advance = glyph.advance * size,
            .run = run,
            .character = characterAt[glyph.byte],
            .isSpace = IsSpace(letter),
            .canBreakAfter = CanBreakAfter(letter) && !isMinus,
            .isSoftHyphen = letter == SoftHyphen,
        });
    }
}

// Spaces at the end don't count, because they would otherwise shift centred or right-aligned
// lines.
float TextLayout::WidthOf(std::size_t first, std::size_t last) const {
    while (last > first && _glyphs[last - 1].isSpace) --last;
    float width = 0;
    for (; first < last; ++first) width += _glyphs[first].advance;
    return width;
}

void TextLayout::EndLine(const TextStyle& style) {
    if (style.wraps && std::isfinite(style.area.x)) BreakParagraph(style);
    // Ends the line that is the last one now, which may be a new one that BreakParagraph has
    // added.
    _lines.back().last = _glyphs.size();
}

// Returns the glyph as it is shown at the end of a line: a soft hyphen becomes visible there, and all others stay the same.
static TextLayout::Glyph AtLineEnd(TextLayout::Glyph glyph) {
    if (!glyph.isSoftHyphen) return glyph;
    for (const FontFace::Glyph& hyphen : glyph.face->Shape("-")) {
        glyph.index = hyphen.index;
        glyph.advance = hyphen.advance * glyph.size;
    }
    return glyph;
}

// Fills each line of the last paragraph as far as possible and returns where new lines start.
// Nothing is changed, so BreakParagraph can try several widths.
TextLayout::Breaks TextLayout::BreaksAt(float width) const {
    Breaks breaks;
    std::size_t lineStart = _lines.back().first, lastBreak = lineStart;
    float lineWidth = 0;
    for (std::size_t i = lineStart; i < _glyphs.size(); ++i) {
        lineWidth += _glyphs[i].advance;
        // Spaces may stick out at the end of a line. The last condition gives each line at least
        // one glyph, even if that is wider than the line.
        if (lineWidth > width && !_glyphs[i].isSpace && i > lineStart) {
            // Without a possible break in this line, the word is divided before the glyph that
            // doesn't fit.
            lineStart = lastBreak > lineStart ? lastBreak : i;
            breaks.lineStarts.push_back(lineStart);
            breaks.divideWords |= lineStart != lastBreak || _glyphs[lineStart - 1].isSoftHyphen;
            lineWidth = 0;
            // The glyphs since the break move to the new line and are measured again. In "aaa
            // bbbb" with glyphs of width 1 and lines of width 6, the third b is too much, so the
            // line starts at the first b and is 3 wide so far.
            for (std::size_t k = lineStart; k <= i; ++k) lineWidth += _glyphs[k].advance;
        }
        // A soft hyphen is only useful as a break if the visible hyphen still fits into the line.
        bool fits = !_glyphs[i].isSoftHyphen || lineWidth + AtLineEnd(_glyphs[i]).advance <= width;
        if (_glyphs[i].canBreakAfter && fits) lastBreak = i + 1;
    }
    return breaks;
}

// Breaks the last paragraph at the width of the area. Short paragraphs are broken at the smallest width that needs no further line, so that the last
// line doesn't consist of a single word. This never divides words that would otherwise stay together.
void TextLayout::BreakParagraph(const TextStyle& style) {
    constexpr std::size_t MaxBalancedLines = 5;
    // Adds a tolerance, because rounding errors must not break a text whose width was measured before.
    float width = style.area.x + 0.01f;
    Breaks breaks = BreaksAt(width);
    if (breaks.lineStarts.empty()) return;
    if (breaks.lineStarts.size() < MaxBalancedLines && !breaks.divideWords && !style.cuts) {
        float tooNarrow = 0;
        // Halves the range between a width that is too narrow and one that is sufficient. The
        // breaks always belong to the sufficient one. From 300, it tries 150, and if that needs
        // another line, 225. After eight steps, the range is 1/256 of the first width.
        for (int i = 0; i < 8; ++i) {
            float between = (tooNarrow + width) / 2;
            Breaks narrower = BreaksAt(between);
            bool needsNoExtraLine = narrower.lineStarts.size() == breaks.lineStarts.size() && !narrower.divideWords;
            (needsNoExtraLine ? width : tooNarrow) = between;
            if (needsNoExtraLine) breaks = std::move(narrower);
        }
    }
    for (std::size_t start : breaks.lineStarts) {
        // The glyph is replaced in the list itself, so this may only happen once the breaks are
        // final.
        _glyphs[start - 1] = AtLineEnd(_glyphs[start - 1]);
        _lines.back().last = start;
        _lines.emplace_back().first = start;
    }
}

void TextLayout::Cut(const TextStyle& style) {
    const FontFace* mainFace = (style.font ? *style.font : Font::Default()).FaceFor(U'x', style.bold);
    float lineHeight = mainFace ? (mainFace->Ascent() + mainFace->Descent()) * style.size * style.lineSpacing : 0;
    std::size_t fitting = _lines.size();
    if (lineHeight > 0 && std::isfinite(style.area.y)) {
        // At least one line stays, even if the area is too low for it. An area of 50 with lines of
        // 20 gives 2.51 and thus two lines. The small addition keeps a line that fits exactly
        // despite rounding errors.
        fitting = static_cast<std::size_t>(std::max(style.area.y / lineHeight + 0.01f, 1.f));
    }
    bool tooMany = fitting < _lines.size();
    if (tooMany) _lines.resize(fitting);
    Line& line = _lines.back();
    if (!tooMany && WidthOf(line.first, line.last) <= style.area.x + 0.01f) return;

    std::vector<Glyph> dots;
    if (style.ellipsis && line.last > line.first) {
        FontFace* face = (style.font ? *style.font : Font::Default()).FaceFor(U'…', style.bold);
        for (const FontFace::Glyph& shaped : face->Shape("…")) {
            // Copying the last glyph gives the dots its size, style and letter number, so they
            // also follow its direction.
            Glyph dot = _glyphs[line.last - 1];
            dot.face = face;
            dot.sprite = nullptr;
            dot.index = shaped.index;
            dot.place = shaped.offset * dot.size;
            dot.advance = shaped.advance * dot.size;
            dot.isSpace = false;
            dots.push_back(dot);
        }
    }
    float availableWidth = style.area.x + 0.01f;
    for (const Glyph& dot : dots) availableWidth -= dot.advance;
    // Makes room for the dots and removes spaces before them. If nothing else fits, the dots
    // remain alone, even if they are wider than the area.
    while (line.last > line.first && (WidthOf(line.first, line.last) > availableWidth || (!dots.empty() && _glyphs[line.last - 1].isSpace)))
        --line.last;
    // This is the last line, so all glyphs behind it were cut off, and the dots can be added at
    // the end of the list.
    _glyphs.resize(line.last);
    _glyphs.insert(_glyphs.end(), dots.begin(), dots.end());
    line.last = _glyphs.size();
}

void TextLayout::PlaceLines(const TextStyle& style) {
    FontFace* mainFace = (style.font ? *style.font : Font::Default()).FaceFor(U'x', style.bold);
    // Without a limited width, the lines are aligned within the widest one. The first line starts
    // at y = 0, and the following ones have negative positions.
    float width = std::isfinite(style.area.x) ? style.area.x : 0, top = 0;
    for (Line& line : _lines) {
        line.width = WidthOf(line.first, line.last);
        if (!std::isfinite(style.area.x)) width = std::max(width, line.width);
    }
    for (Line& line : _lines) {
        float ascent = 0, descent = 0;
        auto includeHeightOf = [&](const FontFace& face, float size) {
            ascent = std::max(ascent, face.Ascent() * size);
            descent = std::max(descent, face.Descent() * size);
        };
        // An empty line has no glyphs to measure, but still needs a height.
        if (line.first == line.last && mainFace) includeHeightOf(*mainFace, style.size);
        // Uses the height of the main font, so that letters from fallback fonts don't change the distance of the lines.
        for (std::size_t i = line.first; mainFace && i < line.last; ++i) includeHeightOf(*mainFace, _glyphs[i].size);
        line.top = top;
        line.height = (ascent + descent) * style.lineSpacing;
        // An alignment of 0 is left, 0.5 centred and 1 right. The extra height from the line
        // spacing is divided equally above and below: with an ascent of 8, a descent of 2 and a
        // spacing of 1.5, the line is 15 high, and its base is at -8 - 2.5 = -10.5.
        float x = (width - line.width) * style.alignment, base = top - ascent - (line.height - ascent - descent) / 2;
        for (std::size_t i : VisualOrder(line)) {
            // Until now the place only held the glyph's own offset. The position is added to it,
            // so the lines must be placed only once.
            _glyphs[i].place += Vector2(x, base + _runs[_glyphs[i].run].style.raise * style.size);
            x += _glyphs[i].advance;
        }
        top -= line.height;
    }
}

Vector2 TextLayout::Size() const {
    Vector2 size(0);
    for (const Line& line : _lines) size = {std::max(size.x, line.width), size.y + line.height};
    return size;
}

std::string TextLayout::LinkAt(const Vector2& point) const {
    for (const Line& line : _lines) {
        // The upper limit belongs to a line and the lower one doesn't, so a point between two
        // lines hits only the lower line.
        if (point.y > line.top || point.y <= line.top - line.height) continue;
        for (std::size_t i = line.first; i < line.last; ++i) {
            const Glyph& glyph = _glyphs[i];
            if (point.x >= glyph.place.x && point.x < glyph.place.x + glyph.advance) return StyleOf(glyph).link;
        }
    }
    return "";
}

}  // namespace Engine
