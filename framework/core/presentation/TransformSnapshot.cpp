/*
 * Copies the layout of a transform into a plain value and writes it back later, either at once or
 * as an animation. Of reads the properties, ApplyTo sets them, and DOMorph moves a UI element from
 * where it is now to the stored layout. A snapshot keeps no link to the transform it was taken
 * from, so it can also be applied to another one.
 */
#include "framework/core/presentation/TransformSnapshot.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::DataStructures {

using Engine::Quaternion;
using Engine::RectTransform;
using Engine::Transform;
using Engine::Vector2;

void TransformSnapshot::Describe(Engine::TypeBuilder<TransformSnapshot>& type) {
    type.Fields<&TransformSnapshot::position, &TransformSnapshot::rotation, &TransformSnapshot::scale>();
}

TransformSnapshot TransformSnapshot::Of(const Transform& transform) {
    // The values fill the fields in the order of their declaration. Position and scale are both
    // Vector3, so swapping them would still compile.
    return {transform.LocalPosition(), transform.LocalRotation(), transform.LocalScale()};
}

void TransformSnapshot::ApplyTo(Transform& transform) const {
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(rotation);
    transform.SetLocalScale(scale);
}

void RectTransformSnapshot::Describe(Engine::TypeBuilder<RectTransformSnapshot>& type) {
    using Self = RectTransformSnapshot;
    type.Field<&Self::anchoredPosition>().FormerName("position");
    type.Fields<&Self::sizeDelta, &Self::anchorMin, &Self::anchorMax, &Self::pivot, &Self::rotation>();
    type.Field<&Self::scale>().FormerName("localScale");
}

RectTransformSnapshot RectTransformSnapshot::Of(const RectTransform& transform) {
    // Must follow the field order of the struct too: the first five values are all Vector2, so the
    // compiler can't notice a mix-up.
    return {transform.AnchoredPosition(), transform.SizeDelta(), transform.AnchorMin(), transform.AnchorMax(), transform.Pivot(),
            transform.Rotation(),         transform.LocalScale()};
}

void RectTransformSnapshot::ApplyTo(RectTransform& transform) const {
    transform.SetPivot(pivot);
    transform.SetPlace(anchorMin, anchorMax, sizeDelta);
    // Comes after the pivot and the anchors, so that the stored position wins whatever those
    // setters do to it.
    transform.SetAnchoredPosition(anchoredPosition);
    transform.SetRotation(rotation);
    transform.SetLocalScale(scale);
}

Engine::Sequence& RectTransformSnapshot::DOMorph(RectTransform& transform, float duration) const {
    // Append puts the first tween at the start and each Join runs alongside it, so all seven share
    // one span: a duration of 0.3 takes 0.3 seconds, not 2.1.
    return Engine::NewSequence()
        .Append(Engine::Animate(transform, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, anchoredPosition, duration))
        .Join(Engine::Animate(transform, &RectTransform::Pivot, &RectTransform::SetPivot, pivot, duration))
        .Join(Engine::Animate(transform, &RectTransform::AnchorMax, &RectTransform::SetAnchorMax, anchorMax, duration))
        .Join(Engine::Animate(transform, &RectTransform::AnchorMin, &RectTransform::SetAnchorMin, anchorMin, duration))
        .Join(Engine::Animate(transform, &RectTransform::SizeDelta, &RectTransform::SetSizeDelta, sizeDelta, duration))
        .Join(Engine::Animate(transform, &RectTransform::Rotation, &RectTransform::SetRotation, rotation, duration))
        .Join(Engine::Scale(transform, scale, duration));
}

}  // namespace Orvo::DataStructures
