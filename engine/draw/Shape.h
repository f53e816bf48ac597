#pragma once

#include "engine/draw/Sprite.h"

namespace Engine {

// A sprite that is drawn anew at every size, and so is always sharp: a rounded rectangle, up to a circle, with a gradient
// from top to bottom, a border, an edge to stand on and a soft shadow. The image's colour comes on top of all.
class Shape : public Sprite {
public:
    static void Describe(TypeBuilder<Shape>& type);

    static Shape& Create(float radius, const Color& top, const Color& bottom);
    static Shape& Create(float radius) { return Create(radius, Color::White, Color::White); }

    Shape& SetBorder(float width, const Color& color);
    Shape& SetEdge(float height, const Color& color);
    Shape& SetShadow(float softness, const Color& color, const Vector2& offset);

    Vector2 Size() const override { return {0, 0}; }  // any
    void Paint(Painter& painter, const Rect& area, const SpriteLook& look) const override;

private:
    float _radius = 0;
    Color _top, _bottom;
    float _border = 0;
    Color _borderColor;
    float _edge = 0;  // of the body's side, which shows below it as if it were thick
    Color _edgeColor{0, 0, 0, 0.3f};
    float _shadow = 0;
    Color _shadowColor{0, 0, 0, 0.35f};
    Vector2 _shadowOffset{0, -6};
};

}  // namespace Engine
