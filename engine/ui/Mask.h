#pragma once

#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

class Graphic;

// Shows what is below its object only inside its rectangle.
class RectMask : public Component, public IRaycastFilter {
public:
    static void Describe(TypeBuilder<RectMask>& type);

    // Left, bottom, right, top; positive values make the visible part smaller.
    const Vector4& Padding() const { return _padding; }
    void SetPadding(const Vector4& padding) { _padding = padding; }
    // How far above and below that what leaves it can still be seen, ever less.
    float Fade() const { return _fade; }
    Rect Area() const;

    bool IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const override;

protected:
    void OnCreate() override { RectTransform::Of(GetObject()); }

private:
    Vector4 _padding{0, 0, 0, 0};
    float _fade = 0;
};

// Shows what is below its object only where the graphic of the object covers it.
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
