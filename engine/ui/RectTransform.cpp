/*
 * Computes the place and size of UI elements from anchors, pivot and size delta. Transform stores
 * the anchored position; the local position is derived from it by adding the anchor point, which
 * follows the parent's rectangle. Sizes of stretched elements aren't stored but calculated through
 * the chain of parents on each call. New anchors and size deltas go through SetPlace, which
 * notifies listeners, while changes of parent, order or activity mark the parent's layout dirty.
 */
#include "engine/ui/RectTransform.h"

#include "engine/Log.h"
#include "engine/draw/Camera.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Layout.h"

namespace Engine {

RectTransform& RectTransform::Of(StageObject& object) { return object.GetOrAddComponent<RectTransform>(); }

const RectTransform* RectTransform::ParentRect() const { return As<const RectTransform>(Parent()); }

Vector2 RectTransform::Size() const {
    // Equal anchors need no parent. Otherwise, in a parent of 800 x 600, anchors (0, 0) and (1, 1)
    // with a size delta of (-20, -20) give 780 x 580.
    if (_anchorMin == _anchorMax) return _sizeDelta;
    const RectTransform* parent = ParentRect();
    return parent ? (_anchorMax - _anchorMin) * parent->Size() + _sizeDelta : _sizeDelta;
}

Vector2 RectTransform::AnchorPoint() const {
    const RectTransform* parent = ParentRect();
    // The pivot picks a point between the anchors. The result is relative to the parent's pivot,
    // like the parent's rectangle.
    return parent ? parent->GetRect().At(glm::mix(_anchorMin, _anchorMax, _pivot)) : Vector2(0);
}

Vector3 RectTransform::LocalPosition() const { return AnchoredPosition3D() + Vector3(AnchorPoint(), 0); }

void RectTransform::SetLocalPosition(const Vector3& position) { SetAnchoredPosition3D(position - Vector3(AnchorPoint(), 0)); }

void RectTransform::SetAnchoredPosition(const Vector2& position) { SetAnchoredPosition3D(Vector3(position, AnchoredPosition3D().z)); }

void RectTransform::SetAnchors(const Vector2& min, const Vector2& max) { SetPlace(min, max, _sizeDelta); }

void RectTransform::SetSizeDelta(const Vector2& delta) { SetPlace(_anchorMin, _anchorMax, delta); }

void RectTransform::SetPlace(const Vector2& min, const Vector2& max, const Vector2& sizeDelta) {
    if (min == _anchorMin && max == _anchorMax && sizeDelta == _sizeDelta) return;
    // The old size has to be taken before the fields change. Anchors and delta can change together
    // and leave the size as it was; then no listener is called.
    Vector2 previousSize = Size();
    _anchorMin = min;
    _anchorMax = max;
    _sizeDelta = sizeDelta;
    Changed();
    if (Size() != previousSize) NotifyDimensionsChanged();
}

void RectTransform::SetPivot(const Vector2& pivot) {
    _pivot = pivot;
    Changed();
}

void RectTransform::SetOffsets(const Vector2& min, const Vector2& max) {
    SetSizeDelta(max - min);
    SetAnchoredPosition(glm::mix(min, max, _pivot));
}

void RectTransform::Stretch() {
    SetAnchors({0, 0}, {1, 1});
    SetOffsets({0, 0}, {0, 0});
}

void RectTransform::SetSizeAlong(Axis axis, float size) {
    int i = static_cast<int>(axis);
    Vector2 delta = _sizeDelta;
    // Size and delta differ by the area between the anchors, so only the difference is added: an
    // element 780 wide with a delta of -20 gets -300 to become 500 wide.
    delta[i] += size - Size()[i];
    SetSizeDelta(delta);
}

void RectTransform::SetSize(const Vector2& size) { SetSizeDelta(_sizeDelta + size - Size()); }

std::array<Vector3, 4> RectTransform::LocalCorners() const {
    Rect rect = GetRect();
    Vector2 max = rect.Max();
    return {Vector3(rect.min, 0), Vector3(rect.min.x, max.y, 0), Vector3(max, 0), Vector3(max.x, rect.min.y, 0)};
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    std::array<Vector3, 4> corners = LocalCorners();
    Matrix4 toWorld = LocalToWorld();
    for (Vector3& corner : corners) corner = Vector3(toWorld * Vector4(corner, 1));
    return corners;
}

std::optional<Vector2> RectTransform::ScreenToLocal(const Vector2& screenPoint, const Camera* camera) const {
    Matrix4 toLocal = glm::inverse(LocalToWorld());
    if (!camera) return Vector2(toLocal * Vector4(screenPoint, 0, 1));
    Ray ray = camera->ScreenToRay(screenPoint);
    Vector3 origin = Vector3(toLocal * Vector4(ray.origin, 1));
    Vector3 direction = Vector3(toLocal * Vector4(ray.direction, 0));
    // With an origin z of -10 and a direction z of 2, the ray meets the plane z = 0 after 5
    // directions. A positive quotient means that the plane lies behind the origin, and a direction
    // z of 0 that the ray is parallel to it.
    if (direction.z == 0 || origin.z / direction.z > 0) return std::nullopt;
    return Vector2(origin - direction * (origin.z / direction.z));
}

bool RectTransform::ContainsScreenPoint(const Vector2& screenPoint, const Camera* camera) const {
    std::optional<Vector2> local = ScreenToLocal(screenPoint, camera);
    return local && GetRect().Contains(*local);
}

void RectTransform::SetDriven(const Object& driver, Driven properties) {
    _driver = &driver;
    _driven = properties;
}

void RectTransform::ClearDriven(const Object& driver) {
    // A component that was replaced as the driver must not end the mark of its successor.
    if (_driver == &driver) _driver = nullptr;
}

void RectTransform::OnEnable() {
    _parentBefore = GetObject().Parent();
    if (_parentBefore) Layout::MarkDirty(*_parentBefore);
}

void RectTransform::OnDisable() {
    if (GetObject().Parent()) Layout::MarkDirty(*GetObject().Parent());
}

void RectTransform::OnOrderChanged() {
    if (GetObject().Parent()) Layout::MarkDirty(*GetObject().Parent());
}

void RectTransform::OnParentChanged() {
    // OnEnable overwrites _parentBefore, so the former parent has to be marked first.
    if (_parentBefore) Layout::MarkDirty(*_parentBefore);
    OnEnable();
    if (_anchorMin != _anchorMax) NotifyDimensionsChanged();
}

void RectTransform::NotifyDimensionsChanged() {
    StageObject& object = GetObject();
    // The count is read again in each pass, because a listener may add or remove components.
    for (std::size_t i = 0; i < object.Components().size(); ++i) {
        Component* component = object.Components()[i].get();
        auto* listener = As<IDimensionsListener>(component);
        if (!listener || !component->IsActiveAndEnabled()) continue;
        Guarded(component->Name(), [&] { listener->OnDimensionsChanged(); });
    }
    for (std::size_t i = 0; i < object.Children().size(); ++i) {
        auto* child = As<RectTransform>(&object.Children()[i]->GetTransform());
        // Children with equal anchors keep their size, so the recursion ends at them.
        if (child && child->_anchorMin != child->_anchorMax) child->NotifyDimensionsChanged();
    }
}

void RectTransform::Describe(TypeBuilder<RectTransform>& type) {
    type.Fields<&RectTransform::_anchorMin, &RectTransform::_anchorMax, &RectTransform::_pivot>();
    type.Field("size", &RectTransform::_sizeDelta);
}

}  // namespace Engine
