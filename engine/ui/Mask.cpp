/*
 * Decides which screen points a mask lets through: RectMask tests its rectangle reduced by the
 * padding, while Mask asks the transform of its object.
 */
#include "engine/ui/Mask.h"

#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

Rect RectMask::Area() const {
    Rect rect = As<RectTransform>(&GetTransform())->GetRect();
    // A rectangle from (0, 0) to (100, 50) with padding (10, 0, 20, 0) becomes (10, 0) to (80,
    // 50).
    return Rect::FromCorners(rect.min + Vector2(_padding.x, _padding.y), rect.Max() - Vector2(_padding.z, _padding.w));
}

bool RectMask::IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const {
    std::optional<Vector2> local = As<RectTransform>(&GetTransform())->ScreenToLocal(screenPoint, camera);
    // A point that has no local position is rejected.
    return local && Area().Contains(*local);
}

void Mask::SetShowGraphic(bool show) {
    _showGraphic = show;
    GetObject().TreeChanged();
}

bool Mask::IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const {
    return As<RectTransform>(&GetTransform())->ContainsScreenPoint(screenPoint, camera);
}

void RectMask::Describe(TypeBuilder<RectMask>& type) {
    type.Field<&RectMask::_padding>();
    type.Field<&RectMask::_fade>().AtLeast(0);
    type.Field<&RectMask::_fadesBelow>();
}

void Mask::Describe(TypeBuilder<Mask>& type) { type.Field<&Mask::_showGraphic>(); }

}  // namespace Engine
