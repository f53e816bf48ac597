#pragma once

#include "engine/math/Color.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

class Canvas;
class Material;
class Painter;

// Something that a canvas shows: it fills its rectangle, in a colour, and may stop the finger that touches it.
class Graphic : public Component {
public:
    static void Describe(TypeBuilder<Graphic>& type);

    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }
    float Alpha() const { return _color.a; }
    void SetAlpha(float alpha) { _color.a = alpha; }
    // Comes on top of its colour; what a button's state does to it.
    const Color& Tint() const { return _tint; }
    void SetTint(const Color& tint) { _tint = tint; }

    bool IsRaycastTarget() const { return _raycastTarget; }
    void SetRaycastTarget(bool target) { _raycastTarget = target; }
    // In units of the element: left, bottom, right, top. Positive values make the touchable area smaller.
    const Vector4& RaycastPadding() const { return _raycastPadding; }
    void SetRaycastPadding(const Vector4& padding) { _raycastPadding = padding; }

    Material* GetMaterial() const { return _material.Get(); }
    void SetMaterial(Material* material);

    RectTransform& GetRectTransform() const { return *As<RectTransform>(&GetTransform()); }
    Canvas* GetCanvas() const;

    // Draws itself in its own space, where its pivot is at zero.
    virtual void Paint(Painter& painter) const {}

protected:
    void OnCreate() override;
    Color ShownColor() const { return _color * _tint; }
    void MarkLayoutDirty() const;

private:
    Color _color;
    Color _tint;
    Vector4 _raycastPadding{0, 0, 0, 0};
    Ref<Material> _material;
    bool _raycastTarget = true;
};

}  // namespace Engine
