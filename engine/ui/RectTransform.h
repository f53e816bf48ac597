#pragma once

#include <array>

#include "engine/math/Rect.h"
#include "engine/objects/Transform.h"

namespace Engine {

// Implemented by components that are notified when the size of their object has changed.
class IDimensionsListener {
public:
    virtual ~IDimensionsListener() = default;
    virtual void OnDimensionsChanged() = 0;
};

// Properties that are controlled by a component, such as a layout group, and can't be edited.
enum class Driven : std::uint32_t { None = 0, PositionX = 2, PositionY = 4, SizeX = 4096, SizeY = 8192 };
constexpr Driven operator|(Driven a, Driven b) { return static_cast<Driven>(static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b)); }
constexpr Driven operator&(Driven a, Driven b) { return static_cast<Driven>(static_cast<std::uint32_t>(a) & static_cast<std::uint32_t>(b)); }

// The rectangle of a UI element. Its corners are attached to two anchors, which are positions in the parent's rectangle, from (0, 0) to (1, 1). If
// both anchors are equal, the element has a fixed size; otherwise it is stretched with its parent.
class RectTransform : public Transform {
public:
    static void Describe(TypeBuilder<RectTransform>& type);

    // Returns the object's RectTransform. If it has a plain Transform, replaces that.
    static RectTransform& Of(StageObject& object);

    const Vector2& AnchorMin() const { return _anchorMin; }
    const Vector2& AnchorMax() const { return _anchorMax; }
    const Vector2& Pivot() const { return _pivot; }
    void SetAnchorMin(const Vector2& anchor) { SetAnchors(anchor, _anchorMax); }
    void SetAnchorMax(const Vector2& anchor) { SetAnchors(_anchorMin, anchor); }
    void SetAnchors(const Vector2& min, const Vector2& max);
    void SetPivot(const Vector2& pivot);
    // Sets both anchors and the size delta.
    void SetPlace(const Vector2& min, const Vector2& max, const Vector2& sizeDelta);

    // The position of the pivot relative to the anchors.
    Vector2 AnchoredPosition() const { return Vector2(Transform::LocalPosition()); }
    Vector3 AnchoredPosition3D() const { return Transform::LocalPosition(); }
    void SetAnchoredPosition(const Vector2& position);
    void SetAnchoredPosition3D(const Vector3& position) { Transform::SetLocalPosition(position); }

    // The size of the element minus the size of the area between its anchors.
    const Vector2& SizeDelta() const { return _sizeDelta; }
    void SetSizeDelta(const Vector2& delta);

    // The distances from the lower left anchor to the lower left corner, and from the upper right anchor to the upper right corner.
    Vector2 OffsetMin() const { return AnchoredPosition() - _sizeDelta * _pivot; }
    Vector2 OffsetMax() const { return AnchoredPosition() + _sizeDelta * (Vector2(1) - _pivot); }
    void SetOffsets(const Vector2& min, const Vector2& max);
    // Makes the element cover its whole parent.
    void Stretch();

    Vector2 Size() const;
    Rect GetRect() const { return {-_pivot * Size(), Size()}; }  // returns the rectangle relative to the pivot
    // Changes the width or the height without moving the anchors.
    void SetSizeAlong(Axis axis, float size);
    void SetSize(const Vector2& size);

    // Returns the corners relative to the pivot: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> LocalCorners() const;
    std::array<Vector3, 4> WorldCorners() const;

    // Converts a point of the screen to a position relative to the pivot. camera is the camera that draws the canvas, or null if there is none.
    // Returns nullopt if the ray from the camera doesn't meet the plane of the element.
    std::optional<Vector2> ScreenToLocal(const Vector2& screenPoint, const Camera* camera = nullptr) const;
    bool ContainsScreenPoint(const Vector2& screenPoint, const Camera* camera = nullptr) const;

    // The position relative to the parent's pivot.
    Vector3 LocalPosition() const override;
    void SetLocalPosition(const Vector3& position) override;

    // Marks properties as controlled by a component. Only one component can control them. The mark ends with that component.
    void SetDriven(const Object& driver, Driven properties);
    void ClearDriven(const Object& driver);
    Driven DrivenProperties() const { return _driver ? _driven : Driven::None; }
    Driven DrivenBy(const Object& driver) const { return _driver == &driver ? _driven : Driven::None; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnOrderChanged() override;

private:
    Vector2 AnchorPoint() const;
    const RectTransform* ParentRect() const;
    void NotifyDimensionsChanged();

    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _sizeDelta{100, 100};
    Ref<StageObject> _parentBefore;
    Ref<const Object> _driver;
    Driven _driven = Driven::None;
};

}  // namespace Engine
