#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

struct SpriteLook;
struct Wedge;

enum class ImageType { Simple = 0, Sliced = 1, Tiled = 2, Filled = 3 };
enum class FillMethod { Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4 };

// Shows a sprite, or a rectangle in its colour if it has none.
class Image : public Graphic, public ILayoutElement {
public:
    static void Describe(TypeBuilder<Image>& type);

    Sprite* GetSprite() const { return _sprite.Get(); }
    void SetSprite(Sprite* sprite);
    // A sprite that is shown instead of GetSprite, unless it is null.
    Sprite* OverrideSprite() const { return _overrideSprite.Get(); }
    void SetOverrideSprite(Sprite* sprite);
    Sprite* ShownSprite() const { return _overrideSprite ? OverrideSprite() : GetSprite(); }

    // Sliced and Filled keep the size of the sprite's borders. Tiled repeats the sprite. Filled only shows a part of it.
    ImageType Type() const { return _type; }
    void SetType(ImageType type) { Set(_type, type); }

    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount) { Set(_fillAmount, glm::clamp(amount, 0.f, 1.f)); }
    void SetFillMethod(FillMethod method) { Set(_fillMethod, method); }
    // The side at which the filling begins. Horizontal: 0 left, 1 right. Vertical: 0 bottom, 1 top. Radial: 0 is the bottom, or the lower left corner
    // for a quarter circle; higher numbers follow clockwise.
    void SetFillOrigin(int origin) { Set(_fillOrigin, origin); }
    void SetFillClockwise(bool clockwise) { Set(_fillClockwise, clockwise); }

    void SetFillCenter(bool fillCenter) { Set(_fillCenter, fillCenter); }
    void SetPreserveBorder(bool preserveBorder) { Set(_preserveBorder, preserveBorder); }

    LayoutSizes GetLayoutSizes(Axis axis) const override;
    void Paint(Painter& painter) const override;

protected:
    // Subclasses can change how the sprite is drawn.
    virtual void Adjust(SpriteLook& look) const {}
    // Returns the area that the sprite fills: the whole rectangle, or the largest part of it with the proportions of the sprite.
    Rect DrawnArea() const;

private:
    std::optional<Wedge> FilledPart() const;

    Ref<Sprite> _sprite;
    Ref<Sprite> _overrideSprite;
    ImageType _type = ImageType::Simple;
    bool _preserveAspect = false;
    FillMethod _fillMethod = FillMethod::Radial360;
    float _fillAmount = 1;
    int _fillOrigin = 0;
    bool _fillClockwise = true;
    bool _fillCenter = true;      // if false, only the borders of the sprite are drawn, if it has any
    bool _preserveBorder = true;  // if false, Sliced and Filled don't keep the size of the borders, but stretch the whole sprite
};

}  // namespace Engine
