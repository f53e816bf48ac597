#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

// How a design for one screen size meets another.
enum class ScreenFit {
    Match = 0,   // between the width's scale and the height's
    Expand = 1,  // the design always fits in, with more room at two sides
    Shrink = 2,  // the design always fills the screen, cropped at two sides
};

// Scales the canvas on its object so that a layout drawn for one screen size suits them all.
class CanvasScaler : public Component {
public:
    static void Describe(TypeBuilder<CanvasScaler>& type);

    const Vector2& ReferenceResolution() const { return _referenceResolution; }
    void SetReferenceResolution(const Vector2& resolution);
    ScreenFit Fit() const { return _fit; }
    void SetFit(ScreenFit fit);
    float Match() const { return _match; }  // 0: the width decides, 1: the height

    float ScaleFor(const Vector2& screen) const;

protected:
    void OnEnable() override { Refit(); }
    void OnDisable() override { Refit(); }

private:
    void Refit() const;

    Vector2 _referenceResolution{1080, 1920};
    ScreenFit _fit = ScreenFit::Expand;
    float _match = 0;
};

}  // namespace Engine
