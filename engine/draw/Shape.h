#pragma once

#include "engine/draw/Sprite.h"

namespace Engine {

// A sprite that is drawn sharply in every size: a rounded rectangle or circle with a gradient from top to bottom, a border, a thick edge below it and
// a soft shadow. The colour of the image is multiplied with all of them, except the shadow: only the opacity affects it.
class Shape : public Sprite {
public:
    static void Describe(TypeBuilder<Shape>& type);

    static Shape& Create(float radius, const Color& top, const Color& bottom);
    static Shape& Create(float radius) { return Create(radius, Color::White, Color::White); }

    Shape& SetEdge(float height, const Color& color);
    Shape& SetShadow(float softness, const Color& color, const Vector2& offset);

    Vector2 Size() const override { return {0, 0}; }  // no preferred size, because it is drawn sharply in every size
    void Paint(Painter& painter, const Rect& area, const SpriteLook& look) const override;

private:
    float _radius = 0;  // radius of the corners
    Color _top, _bottom;
    float _border = 0;  // width of the border
    Color _borderColor;
    float _edge = 0;  // the height of the visible side below the body, which makes it look thick
    Color _edgeColor{0, 0, 0, 0.3f};
    float _shadow = 0;
    Color _shadowColor{0, 0, 0, 0.35f};
    Vector2 _shadowOffset{0, -6};
};

}  // namespace Engine
