#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

// How a layout is adapted to screens with other proportions.
enum class ScreenFit {
    Match = 0,   // interpolates between the scale of the width and that of the height
    Expand = 1,  // the whole layout fits on the screen; two sides have free space
    Shrink = 2,  // the layout fills the screen; two sides are cut off
};

// Scales the canvas on its object, so that a layout for one screen size fits all screens.
class CanvasScaler : public Component {
public:
    static void Describe(TypeBuilder<CanvasScaler>& type);

    void SetReferenceResolution(const Vector2& resolution);
    ScreenFit Fit() const { return _fit; }
    float Match() const { return _match; }  // 0 uses the scale of the width, 1 that of the height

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
