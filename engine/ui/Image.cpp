/*
 * Paints a sprite, or a plain rectangle if there is none, and reports the sprite's size to the
 * layout. Paint collects the settings in a SpriteLook, lets Adjust change it, and passes it on
 * with the area from DrawnArea. FilledPart describes each partial filling as a Wedge: a point in
 * fractions of the area and two directions, between which the visible part runs clockwise.
 */
#include "engine/ui/Image.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Engine {

void Image::SetSprite(Sprite* sprite) {
    _sprite = sprite;
    Repaint();
    // The preferred size follows the shown sprite, so painting again isn't enough.
    MarkLayoutDirty();
}

void Image::SetOverrideSprite(Sprite* sprite) {
    _overrideSprite = sprite;
    Repaint();
    MarkLayoutDirty();
}

LayoutSizes Image::GetLayoutSizes(Axis axis) const {
    const Sprite* sprite = ShownSprite();
    return {0, sprite ? sprite->Size()[static_cast<int>(axis)] : 0, -1};
}

Rect Image::DrawnArea() const {
    Rect rect = GetRectTransform().GetRect();
    const Sprite* sprite = _preserveAspect ? ShownSprite() : nullptr;
    Vector2 size = sprite ? sprite->Size() : Vector2(0);
    // Covers a missing sprite and an ignored aspect as well, and keeps the next line from dividing
    // by zero.
    if (size.x <= 0 || size.y <= 0) return rect;
    // The smaller ratio keeps the sprite inside: 100 x 50 in a square of 200 gives min(2, 4) = 2,
    // so 200 x 100 in the middle.
    size *= std::min(rect.size.x / size.x, rect.size.y / size.y);
    return {rect.Center() - size * 0.5f, size};
}

std::optional<Wedge> Image::FilledPart() const {
    // No wedge means that nothing is cut off.
    if (_type != ImageType::Filled || _fillAmount >= 1) return std::nullopt;
    constexpr Vector2 Down(0, -1), Left(-1, 0), Up(0, 1), Right(1, 0);
    if (_fillMethod == FillMethod::Horizontal) {
        // Two opposite directions make the wedge a half plane. For 0.3 from the left, its edge is
        // at x = 0.3, and clockwise from down to up lies the left side.
        return _fillOrigin ? Wedge{{1 - _fillAmount, 0.5f}, Up, Down} : Wedge{{_fillAmount, 0.5f}, Down, Up};
    }
    if (_fillMethod == FillMethod::Vertical) {
        return _fillOrigin ? Wedge{{0.5f, 1 - _fillAmount}, Left, Right} : Wedge{{0.5f, _fillAmount}, Right, Left};
    }
    // Keeps the index within the four entries below; 5 becomes 1, for example.
    int origin = _fillOrigin & 3;
    constexpr Vector2 Edges[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}}, Corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    int quarters = _fillMethod == FillMethod::Radial360 ? 4 : _fillMethod == FillMethod::Radial180 ? 2 : 1;
    Vector2 center = quarters == 4 ? Vector2(0.5f) : quarters == 2 ? Edges[origin] : Corners[origin];

    // Angles are clockwise, starting at the top.
    constexpr float Quarter = glm::half_pi<float>();
    auto direction = [](float angle) { return Vector2(std::sin(angle), std::cos(angle)); };
    // The start is where a clockwise filling begins. A full circle with origin 0 starts at 2
    // quarters, pointing down; a half circle on the bottom edge starts at 3, pointing left, and
    // passes over the top to the right.
    float start = static_cast<float>(origin + (quarters == 4 ? 2 : quarters == 2 ? 3 : 4)) * Quarter;
    float fullAngle = static_cast<float>(quarters) * Quarter;
    if (_fillClockwise) return Wedge{center, direction(start), direction(start + fullAngle * _fillAmount)};
    // The wedge runs clockwise in both cases, so here its end stays fixed and its start moves back
    // as the amount grows.
    return Wedge{center, direction(start + fullAngle * (1 - _fillAmount)), direction(start + fullAngle)};
}

void Image::Paint(Painter& painter) const {
    if (_type == ImageType::Filled && _fillAmount <= 0) return;
    Color color = ShownColor();
    SpriteLook look{
        .colors = {color, color, color, color},
        .sliced = _type == ImageType::Sliced || _type == ImageType::Filled,
        .tiled = _type == ImageType::Tiled,
        .hollow = !_fillCenter,
        .stretchesBorder = !_preserveBorder && _type != ImageType::Tiled,
        .wedge = FilledPart(),
    };
    // Runs after all settings are filled in, so that a subclass has the last word, also on the
    // colours and the wedge of a plain rectangle.
    Adjust(look);
    if (const Sprite* sprite = ShownSprite()) {
        sprite->Paint(painter, DrawnArea(), look);
    } else {
        painter.Fill(DrawnArea(), look.colors, {.wedge = look.wedge});
    }
}

void Image::Describe(TypeBuilder<Image>& type) {
    type.Base<Graphic>();
    type.Fields<&Image::_sprite, &Image::_type, &Image::_preserveAspect, &Image::_fillMethod, &Image::_fillAmount, &Image::_fillOrigin,
                &Image::_fillClockwise, &Image::_fillCenter, &Image::_preserveBorder>();
}

}  // namespace Engine
