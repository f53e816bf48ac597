#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

enum class ScrollMovement {
    Unrestricted = 0,
    Elastic = 1,  // the content can be dragged beyond its end and springs back
    Clamped = 2,  // the content stops at its end
};

// A visible area with larger content, which the player can drag. It continues to move after the finger is lifted.
class ScrollRect : public Component,
                   public IDragInitHandler,
                   public IBeginDragHandler,
                   public IDragHandler,
                   public IEndDragHandler,
                   public IScrollHandler,
                   public IDimensionsListener {
public:
    static void Describe(TypeBuilder<ScrollRect>& type);

    Signal<const Vector2&> PositionChanged;  // the argument is the new NormalizedPosition

    RectTransform* Content() const { return _content.Get(); }
    void SetContent(RectTransform* content) { _content = content; }
    // Returns the visible area: this object's own rectangle, unless another one is set.
    RectTransform& Viewport() const;
    void SetViewport(RectTransform* viewport) { _viewport = viewport; }

    bool Scrolls(Axis axis) const { return axis == Axis::Horizontal ? _horizontal : _vertical; }
    ScrollMovement Movement() const { return _movement; }

    // The position of the visible area in the content: (0, 0) is the lower left corner of the content, (1, 1) the upper right one.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(const Vector2& position);
    float NormalizedPosition(Axis axis) const { return NormalizedPosition()[static_cast<int>(axis)]; }
    void SetNormalizedPosition(Axis axis, float position);
    // Scrolls to the upper left corner of the content. Also works before the content has its final size.
    void ScrollToStart();

    const Vector2& Velocity() const { return _velocity; }  // the speed of the content, in units per second
    void SetVelocity(const Vector2& velocity) { _velocity = velocity; }
    void StopMovement() { _velocity = {0, 0}; }
    bool IsDragged() const { return _isDragged; }

    void OnInitializePotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;
    void OnDimensionsChanged() override;

protected:
    void OnCreate() override { RectTransform::Of(GetObject()); }
    void OnDisable() override;
    void OnLateFrame() override;

private:
    Rect ContentInViewport() const;
    // Returns the additional movement that is needed after a step, so that no gap is visible at the ends of the content.
    Vector2 CorrectionAfter(const Vector2& step) const;
    void MoveContent(const Vector2& step);
    void MoveReleasedContent(Axis axis, float seconds);
    std::optional<Vector2> PointIn(const PointerEvent& event) const;

    Ref<RectTransform> _content;
    Ref<RectTransform> _viewport;
    bool _horizontal = false;
    bool _vertical = true;
    ScrollMovement _movement = ScrollMovement::Elastic;
    float _elasticity = 0.1f;  // approximate time in seconds to spring back
    bool _inertia = true;
    float _deceleration = 0.135f;  // the fraction of the speed that is left after one second
    float _wheelStep = 60;

    bool _isDragged = false;
    Vector2 _dragStart{0, 0};  // the position of the finger when dragging began
    Vector2 _contentAtDragStart{0, 0};
    Vector2 _velocity{0, 0};
    Vector2 _lastPlace{0, 0};  // the position of the content in the last frame
    Vector2 _lastReported{0, 0};
};

}  // namespace Engine
