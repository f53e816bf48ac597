/*
 * Lays out a text in its rectangle, picks a font size if auto size is on, and paints marks,
 * outlines and letters. The result is cached in _layout, which PlaceChanged drops and Layout
 * rebuilds on the next use, also when the rectangle has a new size. Painting and link lookup share
 * this layout and LayoutCorner, so touches match what is drawn. Size queries build temporary
 * layouts and leave the cache alone.
 */
#include "engine/ui/Text.h"

#include "engine/draw/Font.h"
#include "engine/draw/FontFace.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/TextLayout.h"
#include "engine/types/Type.h"

namespace Engine {

static void DrawSprite(Painter& painter, const TextLayout::Glyph& glyph, const Vector2& position, const MarkupStyle& style, float alpha) {
    if (!glyph.sprite) return;
    // White leaves the sprite's own colours unchanged when the markup sets none.
    Color color = style.color.value_or(Color::White);
    color.a *= alpha;
    glyph.sprite->Paint(painter, {position - Vector2(0, glyph.size * 0.15f), Vector2(glyph.size)}, {.colors = {color, color, color, color}});
}

// Defined here because the header only declares TextLayout, and destroying the unique_ptr needs
// the complete type.
Text::Text() = default;
Text::~Text() = default;

void Text::PlaceChanged() {
    _layout = nullptr;
    Repaint();
}

void Text::TextChanged() {
    PlaceChanged();
    MarkLayoutDirty();
}

void Text::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    TextChanged();
}

void Text::SetFont(Font* font) { Change(_font, Ref(font)); }

void Text::SetFontSizeRange(float min, float max) {
    _minFontSize = min;
    _maxFontSize = max;
    TextChanged();
}

void Text::SetAlignment(HorizontalAlignment alignment) {
    _alignment = alignment;
    PlaceChanged();
}

TextStyle Text::StyleFor(float size, const Vector2& area) const {
    return {
        .font = _font.Get(),
        .size = size,
        .bold = _bold,
        .richText = _richText,
        .lineSpacing = _lineSpacing,
        .alignment = static_cast<float>(_alignment) * 0.5f,
        .area = area,
        .wraps = _wraps,
        .cuts = _overflow != TextOverflow::Overflow,
        .ellipsis = _overflow == TextOverflow::Ellipsis,
    };
}

// Returns the largest allowed size. If MaxFontSize is 0, that is the font size, so the text can only become smaller.
static float LargestSize(const Text& text) { return text.IsAutoSize() && text.MaxFontSize() > 0 ? text.MaxFontSize() : text.FontSize(); }

// Returns true if a line ends in the middle of a word, and not at a space, a hyphen or a line break. A soft hyphen is allowed if hyphenates is true.
static bool BreaksAWord(const TextLayout& layout, bool hyphenates) {
    const auto& glyphs = layout.Glyphs();
    return std::ranges::any_of(layout.Lines(), [&](const TextLayout::Line& line) {
        // A line at the very start, or one with no glyphs after its beginning, has no pair of
        // letters to compare.
        if (line.first == 0 || line.first >= glyphs.size()) return false;
        const TextLayout::Glyph& before = glyphs[line.first - 1];
        if (before.isSoftHyphen) return !hyphenates;
        // Consecutive character numbers mean that nothing was left out between the two glyphs. A
        // gap means that something there has no glyph, such as a line break.
        return !before.canBreakAfter && glyphs[line.first].character == before.character + 1;
    });
}

// Returns the largest size at which the text fits. A single line may exceed the area by the empty space above and below its letters. Several lines
// may not, because they would touch the edge of their button. A text that could fit on one line becomes smaller instead of being hyphenated.
float Text::FittingSize(const Vector2& area) const {
    if (!_autoSize) return _fontSize;
    auto layoutAt = [&](float size) {
        TextStyle style = StyleFor(size, area);
        // A layout that may cut its text could seem to fit at a size where part of the text is
        // missing.
        style.cuts = false;
        return TextLayout(_text, style);
    };
    bool hyphenates = false;
    auto fits = [&](float size) {
        TextLayout layout = layoutAt(size);
        Vector2 layoutSize = layout.Size();
        if (layout.Lines().size() == 1 && _overflow == TextOverflow::Overflow) layoutSize.y -= std::max(0.f, layout.Lines().front().height - size);
        // The small tolerance keeps rounding errors from rejecting a text that fits exactly.
        return layoutSize.x <= area.x + 0.01f && layoutSize.y <= area.y + 0.01f && !BreaksAWord(layout, hyphenates);
    };
    float size = _minFontSize, tooLarge = LargestSize(*this);
    // The maximum also wins if it isn't above the minimum: with a font size of 12, a maximum of 0
    // and a minimum of 18, the result is 12.
    if (tooLarge <= size || fits(tooLarge)) return tooLarge;
    // Soft hyphens count as good breaks only if the text needs several lines even at the smallest
    // size. The lambda captures hyphenates by reference, so the calls of fits below use the new
    // value.
    hyphenates = _text.find("\u00ad") != std::string::npos && layoutAt(size).Lines().size() > 1;
    if (hyphenates && fits(tooLarge)) return tooLarge;
    // A binary search in which tooLarge is known not to fit. From 18 and 72 it tries 45; if that
    // fits, it tries 59, otherwise 32. The minimum itself isn't tested, so it is returned even if
    // the text is too big for the area.
    while (tooLarge - size > 1) {
        float between = std::round((size + tooLarge) / 2);  // always between the two sizes, even if they have fractions
        (fits(between) ? size : tooLarge) = between;
    }
    return size;
}

const TextLayout& Text::Layout() const {
    Vector2 area = GetRectTransform().Size();
    // Compares the size here, so a resized rectangle needs no notification. The returned reference
    // is valid only until the layout is next dropped or rebuilt.
    if (!_layout || area != _layoutArea) {
        _layoutArea = area;
        _layout = std::make_unique<TextLayout>(_text, StyleFor(FittingSize(area), area));
    }
    return *_layout;
}

Vector2 Text::LayoutCorner(const TextLayout& layout) const {
    Rect area = GetRectTransform().GetRect();
    // The free height is shared by alignment: with an area 100 high and a layout 40 high, Middle
    // puts the top 30 below the area's top. A layout 140 high gives -20, so it sticks out equally
    // above and below.
    float below = (area.size.y - layout.Size().y) * static_cast<float>(_verticalAlignment) * 0.5f;
    return {area.min.x, area.Max().y - below};
}

float Text::ShownSize() const { return FittingSize(GetRectTransform().Size()); }

Vector2 Text::PreferredSize(float width) const {
    // With auto size, this asks for the space of the largest size, since FittingSize can then
    // shrink the text to what it is given.
    TextStyle style = StyleFor(LargestSize(*this), {width, std::numeric_limits<float>::infinity()});
    style.cuts = false;
    return TextLayout(_text, style).Size();
}

LayoutSizes Text::GetLayoutSizes(Axis axis) const {
    if (_text.empty()) return {0, 0, -1};
    if (axis == Axis::Horizontal) return {0, PreferredSize().x, -1};
    // The height depends on how the text wraps at the current width, so the width must be settled
    // first.
    return {0, PreferredSize(GetRectTransform().Size().x).y, -1};
}

std::string Text::LinkAt(const Vector2& screenPoint, const Camera* camera) const {
    std::optional<Vector2> point = GetRectTransform().ScreenToLocal(screenPoint, camera);
    return point ? Layout().LinkAt(*point - LayoutCorner(Layout())) : "";
}

void Text::Paint(Painter& painter) const {
    const TextLayout& layout = Layout();
    Vector2 corner = LayoutCorner(layout);
    for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
        const std::optional<Color>& mark = layout.StyleOf(glyph).marked;
        // The layout covers the whole text and hidden characters are only skipped, so letters
        // don't move while a text is revealed.
        if (!mark || glyph.character >= _maxVisibleCharacters) continue;
        Color color = mark->WithAlpha(mark->a * Alpha()) * Tint();
        painter.Fill({corner + glyph.place - Vector2(0, glyph.size * 0.28f), {glyph.advance, glyph.size * 1.2f}}, color);
    }
    // All outlines are drawn before the first letter, so that no outline covers a neighbouring
    // letter.
    if (_outlineWidth > 0) DrawLetters(painter, layout, corner, _outlineWidth);
    DrawLetters(painter, layout, corner, 0);
}

void Text::DrawLetters(Painter& painter, const TextLayout& layout, const Vector2& corner, float outline) const {
    for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
        if (glyph.character >= _maxVisibleCharacters) break;
        const MarkupStyle& style = layout.StyleOf(glyph);
        Color color = _outlineColor.WithAlpha(_outlineColor.a * Alpha()) * Tint();
        if (outline == 0) color = style.color ? style.color->WithAlpha(style.color->a * Alpha()) * Tint() : ShownColor();
        CornerColors colors{color, color, color, color};
        // The gradient is applied to each glyph separately and multiplies its colour; outlines
        // keep their plain colour.
        if (_gradient && outline == 0) {
            colors = {color * _gradient->topLeft, color * _gradient->topRight, color * _gradient->bottomLeft, color * _gradient->bottomRight};
        }
        Vector2 position = corner + glyph.place;
        if (outline == 0 && (style.underlined || style.struck)) {
            float height = glyph.size * (style.underlined ? -0.12f : 0.28f);
            painter.Fill({position + Vector2(0, height), {glyph.advance, glyph.size * 0.06f}}, colors);
        }
        // A glyph without a face is a sprite. It has no outline and takes only the alpha of the
        // tint.
        if (!glyph.face) {
            if (outline == 0) DrawSprite(painter, glyph, position, style, Alpha() * Tint().a);
            continue;
        }
        // Spaces are skipped only here, after the lines above, so underlines run on between words.
        if (!glyph.isSpace) painter.DrawLetter(*glyph.face, glyph.index, position, {glyph.size, style.italic, outline, colors});
    }
}

void Text::Describe(TypeBuilder<Text>& type) {
    type.Base<Graphic>();
    type.Fields<&Text::_text, &Text::_font, &Text::_fontSize, &Text::_bold, &Text::_richText, &Text::_autoSize, &Text::_minFontSize,
                &Text::_maxFontSize, &Text::_alignment, &Text::_verticalAlignment, &Text::_wraps, &Text::_overflow, &Text::_lineSpacing,
                &Text::_outlineColor, &Text::_outlineWidth, &Text::_gradient>();
    type.Action<&Text::SetText>();
}

}  // namespace Engine
