#pragma once

#include <array>

#include "engine/math/Rect.h"
#include "engine/objects/Transform.h"

namespace Engine {

class Camera;

// Told when the rectangle of its own object got another size.
class IDimensionsListener {
public:
    virtual ~IDimensionsListener() = default;
    virtual void OnDimensionsChanged() = 0;
};

// Properties that a component, mostly a layout, keeps setting by itself.
enum class Driven : std::uint32_t { None = 0, PositionX = 2, PositionY = 4, SizeX = 4096, SizeY = 8192 };
constexpr Driven operator|(Driven a, Driven b) { return static_cast<Driven>(static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b)); }
constexpr Driven operator&(Driven a, Driven b) { return static_cast<Driven>(static_cast<std::uint32_t>(a) & static_cast<std::uint32_t>(b)); }

// The rectangle of a UI element. Its corners hang on two anchors, given as parts of the parent's rectangle: with both
// anchors in one point the element has a size of its own, and with anchors apart it stretches with its parent.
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
    // Anchors and size delta at once.
    void SetPlace(const Vector2& min, const Vector2& max, const Vector2& sizeDelta);

    // Where the pivot is, seen from the anchors.
    Vector2 AnchoredPosition() const { return Vector2(Transform::LocalPosition()); }
    Vector3 AnchoredPosition3D() const { return Transform::LocalPosition(); }
    void SetAnchoredPosition(const Vector2& position);
    void SetAnchoredPosition3D(const Vector3& position) { Transform::SetLocalPosition(position); }

    // How much larger this is than the area between its anchors.
    const Vector2& SizeDelta() const { return _sizeDelta; }
    void SetSizeDelta(const Vector2& delta);

    // From the lower left anchor to that corner, and from the upper right anchor to that one.
    Vector2 OffsetMin() const { return AnchoredPosition() - _sizeDelta * _pivot; }
    Vector2 OffsetMax() const { return AnchoredPosition() + _sizeDelta * (Vector2(1) - _pivot); }
    void SetOffsetMin(const Vector2& offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(const Vector2& offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(const Vector2& min, const Vector2& max);
    // Covers the whole parent.
    void Stretch();

    Vector2 Size() const;
    Rect GetRect() const { return {-_pivot * Size(), Size()}; }  // seen from the pivot
    // Keeps the anchors where they are.
    void SetSizeAlong(Axis axis, float size);
    void SetSize(const Vector2& size);

    // Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> LocalCorners() const;
    std::array<Vector3, 4> WorldCorners() const;

    // Where a point of the screen lies on it, seen from the pivot. The camera is that of its canvas, if any; nothing when
    // that looks past it.
    std::optional<Vector2> ScreenToLocal(const Vector2& screenPoint, const Camera* camera = nullptr) const;
    bool ContainsScreenPoint(const Vector2& screenPoint, const Camera* camera = nullptr) const;

    // Seen from the parent's pivot.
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
    void TellDimensions();

    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _sizeDelta{100, 100};
    Ref<StageObject> _parentBefore;
    Ref<const Object> _driver;
    Driven _driven = Driven::None;
};

}  // namespace Engine
