#include "engine/ui/Text.h"

#include "engine/draw/Font.h"
#include "engine/draw/TextLayout.h"

namespace Engine {

Text::Text() = default;
Text::~Text() = default;

void Text::TextChanged() {
    _layout = nullptr;
    MarkLayoutDirty();
}

void Text::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    TextChanged();
}

void Text::SetRichText(bool richText) {
    _richText = richText;
    TextChanged();
}

void Text::SetFont(Font* font) {
    _font = font;
    TextChanged();
}

void Text::SetFontSize(float size) {
    _fontSize = size;
    TextChanged();
}

void Text::SetBold(bool bold) {
    _bold = bold;
    TextChanged();
}

void Text::SetAutoSize(bool autoSize) {
    _autoSize = autoSize;
    TextChanged();
}

void Text::SetFontSizeRange(float min, float max) {
    _minFontSize = min;
    _maxFontSize = max;
    TextChanged();
}

void Text::SetAlignment(HorizontalAlignment alignment) {
    _alignment = alignment;
    _layout = nullptr;
}

void Text::SetVerticalAlignment(VerticalAlignment alignment) {
    _verticalAlignment = alignment;
    _layout = nullptr;
}

void Text::SetWraps(bool wraps) {
    _wraps = wraps;
    TextChanged();
}

void Text::SetOverflow(TextOverflow overflow) {
    _overflow = overflow;
    _layout = nullptr;
}

void Text::SetLineSpacing(float spacing) {
    _lineSpacing = spacing;
    TextChanged();
}

Vector2 Text::PreferredSize(float width) const { return {0, 0}; }
LayoutSizes Text::GetLayoutSizes(Axis axis) const {
    if (axis == Axis::Horizontal) return {0, PreferredSize().x, -1};
    return {0, PreferredSize(_wraps ? GetRectTransform().Size().x : std::numeric_limits<float>::infinity()).y, -1};
}

std::string Text::LinkAt(const Vector2& screenPoint, const Camera* camera) const { return ""; }
void Text::Paint(Painter& painter) const {}

}  // namespace Engine
