#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

class TextLayout;
struct TextStyle;

enum class HorizontalAlignment { Left = 0, Center = 1, Right = 2 };
enum class VerticalAlignment { Top = 0, Middle = 1, Bottom = 2 };
enum class TextOverflow {
    Overflow = 0,  // the text continues outside the rectangle
    Ellipsis = 1,  // the text ends with three dots
    Truncate = 2,  // the text is cut off
};

// Shows a text. Tags change the style of a part: <b>, <i>, <u>, <color=#ff0000>, <size=150%>, and <link=ID>. LinkAt returns the ID of the touched
// link.
class Text : public Graphic, public ILayoutElement {
public:
    static void Describe(TypeBuilder<Text>& type);

    Text();
    ~Text() override;

    const std::string& GetText() const { return _text; }
    void SetText(std::string text);
    bool IsRichText() const { return _richText; }
    void SetRichText(bool richText) { Change(_richText, richText); }
    // The number of visible letters, counted from the start of the text. By default, all letters are visible.
    int MaxVisibleCharacters() const { return _maxVisibleCharacters; }
    void SetMaxVisibleCharacters(int count) { Set(_maxVisibleCharacters, count); }

    Font* GetFont() const { return _font.Get(); }
    void SetFont(Font* font);
    float FontSize() const { return _fontSize; }
    void SetFontSize(float size) { Change(_fontSize, size); }
    void SetBold(bool bold) { Change(_bold, bold); }
    // If true, the font size is the largest one at which the text fits, between the minimum and the maximum.
    bool IsAutoSize() const { return _autoSize; }
    void SetAutoSize(bool autoSize) { Change(_autoSize, autoSize); }
    float MinFontSize() const { return _minFontSize; }
    float MaxFontSize() const { return _maxFontSize; }
    void SetFontSizeRange(float min, float max);
    float ShownSize() const;

    HorizontalAlignment Alignment() const { return _alignment; }
    void SetAlignment(HorizontalAlignment alignment);
    VerticalAlignment GetVerticalAlignment() const { return _verticalAlignment; }
    bool Wraps() const { return _wraps; }
    TextOverflow Overflow() const { return _overflow; }

    void SetOutlineColor(const Color& color) { Set(_outlineColor, color); }
    float OutlineWidth() const { return _outlineWidth; }
    // Multiplies the colour of each letter by a gradient between four corners.
    const std::optional<CornerColors>& Gradient() const { return _gradient; }
    void SetGradient(std::optional<CornerColors> gradient) { Set(_gradient, gradient); }

    // Returns the size needed to show the whole text, with lines no longer than width.
    Vector2 PreferredSize(float width = std::numeric_limits<float>::infinity()) const;
    LayoutSizes GetLayoutSizes(Axis axis) const override;
    // Returns the ID of the link at a point of the screen, or an empty string.
    std::string LinkAt(const Vector2& screenPoint, const Camera* camera = nullptr) const;

    void Paint(Painter& painter) const override;

private:
    // Sets a property that affects how much space the text needs.
    template <class T>
    void Change(T& property, const T& value) {
        property = value;
        TextChanged();
    }
    void TextChanged();
    void PlaceChanged();  // must be called if the letters may have moved, but the text still needs the same space
    TextStyle StyleFor(float size, const Vector2& area) const;
    float FittingSize(const Vector2& area) const;
    const TextLayout& Layout() const;                      // returns the positions of the letters in the current rectangle
    Vector2 LayoutCorner(const TextLayout& layout) const;  // returns the position of the layout's top left corner
    void DrawLetters(Painter& painter, const TextLayout& layout, const Vector2& corner, float outline) const;

    std::string _text;
    Ref<Font> _font;
    float _fontSize = 36;
    float _minFontSize = 18;
    float _maxFontSize = 72;
    float _lineSpacing = 1;
    int _maxVisibleCharacters = std::numeric_limits<int>::max();
    HorizontalAlignment _alignment = HorizontalAlignment::Left;
    VerticalAlignment _verticalAlignment = VerticalAlignment::Top;
    TextOverflow _overflow = TextOverflow::Overflow;
    bool _richText = true;
    bool _bold = false;
    bool _autoSize = false;
    bool _wraps = true;
    Color _outlineColor = Color::Black;
    float _outlineWidth = 0;
    std::optional<CornerColors> _gradient;

    mutable std::unique_ptr<TextLayout> _layout;
    mutable Vector2 _layoutArea{0, 0};
};

}  // namespace Engine
