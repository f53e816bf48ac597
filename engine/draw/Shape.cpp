#include "engine/draw/Shape.h"

#include "engine/types/Type.h"

namespace Engine {

static CornerColors Tinted(const CornerColors& colors, const Color& top, const Color& bottom) {
    return {colors.topLeft * top, colors.topRight * top, colors.bottomLeft * bottom, colors.bottomRight * bottom};
}

Shape& Shape::Create(float radius, const Color& top, const Color& bottom) {
    Shape& shape = DataSheet::Create<Shape>("shape");
    shape._radius = radius;
    shape._top = top;
    shape._bottom = bottom;
    return shape;
}

Shape& Shape::SetEdge(float height, const Color& color) {
    _edge = height;
    _edgeColor = color;
    Changed();
    return *this;
}

Shape& Shape::SetShadow(float softness, const Color& color, const Vector2& offset) {
    _shadow = softness;
    _shadowColor = color;
    _shadowOffset = offset;
    Changed();
    return *this;
}

void Shape::Paint(Painter& painter, const Rect& area, const SpriteLook& look) const {
    auto fill = [&](const Rect& part, const CornerColors& colors, Contour contour) {
        contour.wedge = look.wedge;
        painter.Fill(part, colors, contour);
    };
    if (_shadow > 0) {
        // Only the opacity of the image affects the shadow.
        Color color = _shadowColor.WithAlpha(_shadowColor.a * look.colors.topLeft.a);
        fill({area.min + _shadowOffset, area.size}, {color, color, color, color}, {.radius = _radius + _shadow * 0.5f, .softness = _shadow});
    }
    Rect body = area;
    if (_edge > 0) {
        // The edge is the thick side that is visible below the body. It is drawn behind the body, but only as high as necessary, because its colour
        // would otherwise show through the body's smooth rim. If the shape is transparent, the edge is as high as the whole shape, because its upper
        // end would otherwise be visible through the body.
        bool isSolid = look.colors.topLeft.a * painter.alpha >= 1;
        Vector2 side(area.size.x, isSolid ? std::min(area.size.y, 2 * _radius + _edge) : area.size.y);
        fill({area.min, side}, Tinted(look.colors, _edgeColor, _edgeColor), {.radius = _radius});
        body = Rect::FromCorners(area.min + Vector2(0, _edge), area.Max());
    }
    // The body is a little smaller than its border, because it would otherwise be visible at the smooth outer edge.
    float inset = _borderColor.a == 1 ? std::min(_border * 0.5f, std::min(body.size.x, body.size.y) * 0.5f) : 0;
    fill({body.min + inset, body.size - 2 * inset}, Tinted(look.colors, _top, _bottom), {.radius = std::max(_radius - inset, 0.f)});
    if (_border > 0) fill(body, Tinted(look.colors, _borderColor, _borderColor), {.radius = _radius, .ring = _border});
}

void Shape::Describe(TypeBuilder<Shape>& type) {
    type.Fields<&Shape::_radius, &Shape::_top, &Shape::_bottom, &Shape::_border, &Shape::_borderColor, &Shape::_edge, &Shape::_edgeColor,
                &Shape::_shadow, &Shape::_shadowColor, &Shape::_shadowOffset>();
}

}  // namespace Engine
