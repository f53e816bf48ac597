#pragma once

#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

// Hides everything below its object that is outside its rectangle.
class RectMask : public Component, public IRaycastFilter {
public:
    static void Describe(TypeBuilder<RectMask>& type);

    // The distances from the left, bottom, right and top edge. Positive values make the visible area smaller.
    const Vector4& Padding() const { return _padding; }
    void SetPadding(const Vector4& padding) { _padding = padding; }
    // The height of the areas above and below the rectangle in which the content fades out, in units of the element.
    float Fade() const { return _fade; }
    // If false, the content only fades out above the rectangle, and is cut off at the lower end of the other area.
    bool FadesBelow() const { return _fadesBelow; }
    Rect Area() const;

    bool IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const override;

protected:
    void OnCreate() override { RectTransform::Of(GetObject()); }

private:
    Vector4 _padding{0, 0, 0, 0};
    float _fade = 0;
    bool _fadesBelow = true;
};

// Hides everything below its object that is outside the shape of the object's graphic.
class Mask : public Component, public IRaycastFilter {
public:
    static void Describe(TypeBuilder<Mask>& type);

    bool ShowsGraphic() const { return _showGraphic; }
    void SetShowGraphic(bool show);

    bool IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const override;

protected:
    void OnCreate() override { RectTransform::Of(GetObject()); }

private:
    bool _showGraphic = true;
};

}  // namespace Engine
