#pragma once

#include "engine/draw/ColorShift.h"
#include "engine/math/Color.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

class Painter;
struct PaintedGraphic;

// The base of visible UI elements. A graphic fills its rectangle, has a colour, and can receive touches.
class Graphic : public Component {
public:
    static void Describe(TypeBuilder<Graphic>& type);

    Graphic();
    ~Graphic() override;

    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { Set(_color, color); }
    float Alpha() const { return _color.a; }
    void SetAlpha(float alpha) { Set(_color.a, alpha); }
    // A colour that is multiplied with the colour of the graphic. Buttons use it to show their state.
    const Color& Tint() const { return _tint; }
    void SetTint(const Color& tint) { Set(_tint, tint); }
    // A change of the hue, saturation and brightness of everything that the graphic shows.
    const ColorShift& GetColorShift() const { return _colorShift; }
    void SetColorShift(const ColorShift& shift) { Set(_colorShift, shift); }

    bool IsRaycastTarget() const { return _raycastTarget; }
    void SetRaycastTarget(bool target) { _raycastTarget = target; }
    // The distances by which the touchable area is smaller than the rectangle: left, bottom, right, top, in units of the element. Negative values
    // make the area larger.
    const Vector4& RaycastPadding() const { return _raycastPadding; }

    Material* GetMaterial() const { return _material.Get(); }
    void SetMaterial(Material* material);

    RectTransform& GetRectTransform() const { return *As<RectTransform>(&GetTransform()); }

    // Paints the element in its own space, whose origin is the pivot. The result is kept until the position, size or opacity changes, or until
    // Repaint is called.
    virtual void Paint(Painter& painter) const {}
    void Repaint() const { _isPainted = false; }

protected:
    void OnCreate() override;
    Color ShownColor() const { return _color * _tint; }
    void MarkLayoutDirty() const;
    // Sets a property and paints the element again if the value has changed.
    template <class T>
    void Set(T& property, const std::type_identity_t<T>& value) {
        if (property == value) return;
        property = value;
        Repaint();
    }

private:
    friend class CanvasPainter;

    Color _color;
    Color _tint;
    ColorShift _colorShift;
    Vector4 _raycastPadding{0, 0, 0, 0};
    Ref<Material> _material;
    bool _raycastTarget = true;
    mutable bool _isPainted = false;
    mutable std::unique_ptr<PaintedGraphic> _painted;
};

}  // namespace Engine
