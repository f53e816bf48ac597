/*
 * Moves a content rectangle inside a viewport by drag, wheel, momentum or a given position.
 * Pointer events move the content at once; OnLateFrame then either measures the speed of the drag
 * or lets released content slide and spring back. CorrectionAfter tells these movements how far
 * the content would be past its ends, and MoveContent drops the axes that don't scroll. _lastPlace
 * and _velocity link the frames: a drag's speed comes from the place in the last frame, and
 * sliding continues with it. Listeners hear of a new position at the end of OnLateFrame, not when
 * it is set.
 */
#include "engine/ui/ScrollRect.h"

#include "engine/Time.h"
#include "engine/math/SmoothDamp.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Engine {

// Returns how far content moves if it is dragged beyond its end. The farther it is dragged, the less it moves.
static float DampedDistance(float distance, float size) {
    // A distance of 100 in a view of 200 gives (1 - 1 / 1.275) * 200, about 43. The result
    // approaches the size of the view but doesn't reach it. The lower limit of 1 prevents a
    // division by zero.
    return (1 - 1 / (std::abs(distance) * 0.55f / std::max(size, 1.f) + 1)) * size * (distance < 0 ? -1.f : 1.f);
}

// The cast relies on OnCreate, which gives the object a RectTransform.
RectTransform& ScrollRect::Viewport() const { return _viewport ? *_viewport : *As<RectTransform>(&GetTransform()); }

Rect ScrollRect::ContentInViewport() const {
    Matrix4 toViewport = glm::inverse(Viewport().LocalToWorld());
    std::array<Vector3, 4> corners = _content->WorldCorners();
    // Two opposite corners are enough while the content isn't rotated against the viewport.
    // FromCorners gets them sorted, in case the content is mirrored.
    auto lower = Vector2(toViewport * Vector4(corners[0], 1)), upper = Vector2(toViewport * Vector4(corners[2], 1));
    return Rect::FromCorners(glm::min(lower, upper), glm::max(lower, upper));
}

Vector2 ScrollRect::CorrectionAfter(const Vector2& step) const {
    Vector2 move(0);
    if (_movement == ScrollMovement::Unrestricted) return move;
    Rect view = Viewport().GetRect(), content = ContentInViewport();
    content.min += step;
    for (int i = 0; i < 2; ++i) {
        // A negative `before` is a gap at the left or bottom, a positive `after` one at the right
        // or top. If a view from 0 to 100 shows content from 0 to 300, a horizontal step of 20
        // opens a gap of 20 at the left, and the correction is -20.
        float before = view.min[i] - content.min[i], after = view.Max()[i] - content.Max()[i];
        // Content that is smaller than the visible area is aligned to the left or top.
        bool isSmaller = content.size[i] < view.size[i];
        if (i == 0) move[i] = before < 0 || isSmaller ? before : std::max(after, 0.f);
        else move[i] = after > 0 || isSmaller ? after : std::min(before, 0.f);
    }
    return move;
}

void ScrollRect::MoveContent(const Vector2& step) {
    Vector2 allowed(_horizontal ? step.x : 0, _vertical ? step.y : 0);
    if (allowed != Vector2(0)) _content->SetAnchoredPosition(_content->AnchoredPosition() + allowed);
}

Vector2 ScrollRect::NormalizedPosition() const {
    if (!_content) return {0, 0};
    Rect view = Viewport().GetRect(), content = ContentInViewport();
    Vector2 position;
    for (int i = 0; i < 2; ++i) {
        float hiddenSize = content.size[i] - view.size[i], before = view.min[i] - content.min[i];
        position[i] = hiddenSize > 0 ? before / hiddenSize : before > 0 ? 1.f : 0.f;
    }
    return position;
}

void ScrollRect::SetNormalizedPosition(const Vector2& position) {
    SetNormalizedPosition(Axis::Horizontal, position.x);
    SetNormalizedPosition(Axis::Vertical, position.y);
}

void ScrollRect::SetNormalizedPosition(Axis axis, float position) {
    if (!_content) return;
    int i = static_cast<int>(axis);
    Rect view = Viewport().GetRect(), content = ContentInViewport();
    float hiddenSize = content.size[i] - view.size[i];
    if (hiddenSize < 0) position = static_cast<float>(i);  // smaller content is aligned to the left or top
    Vector2 place = _content->AnchoredPosition();
    // For content of 300 in a view from 0 to 100, 200 are hidden, so position 0.25 puts the lower
    // end of the content at -50.
    place[i] += view.min[i] - hiddenSize * position - content.min[i];
    _content->SetAnchoredPosition(place);
    _velocity[i] = 0;
    // Without this, the jump would be measured as the speed of a drag.
    _lastPlace[i] = place[i];
}

void ScrollRect::ScrollToStart() {
    if (!_content) return;
    StopMovement();
    Rect view = Viewport().GetRect(), content = ContentInViewport();
    MoveContent({view.min.x - content.min.x, view.Max().y - content.Max().y});
}

std::optional<Vector2> ScrollRect::PointIn(const PointerEvent& event) const {
    return Viewport().ScreenToLocal(event.position, Canvas::CameraOf(GetObject()));
}

void ScrollRect::OnInitializePotentialDrag(PointerEvent& event) {
    if (event.button == PointerButton::Left) StopMovement();
}

void ScrollRect::OnBeginDrag(PointerEvent& event) {
    std::optional<Vector2> point = PointIn(event);
    if (event.button != PointerButton::Left || !point || !_content) return;
    _isDragged = true;
    _dragStart = *point;
    _contentAtDragStart = _lastPlace = _content->AnchoredPosition();
}

void ScrollRect::OnDrag(PointerEvent& event) {
    std::optional<Vector2> point = PointIn(event);
    if (!_isDragged || !point || !_content) return;
    // Calculated from the start of the drag, not from the last event, so that the damping doesn't
    // add up.
    Vector2 step = _contentAtDragStart + *point - _dragStart - _content->AnchoredPosition();
    Vector2 correction = CorrectionAfter(step);
    step += correction;
    if (_movement == ScrollMovement::Elastic) {
        Vector2 view = Viewport().Size();
        // The correction has put the content exactly at its end; this lets it go beyond by the
        // damped part. Dragged 100 too far in a view of 200, it ends up about 43 beyond.
        for (int i = 0; i < 2; ++i) step[i] -= correction[i] == 0 ? 0 : DampedDistance(correction[i], view[i]);
    }
    MoveContent(step);
}

// The speed is measured in each frame, so it lacks the movement since the last one. Within a long frame, this can be a whole flick. Assumes that it took
// 0.1 seconds.
void ScrollRect::OnEndDrag(PointerEvent&) {
    if (!std::exchange(_isDragged, false) || !_inertia || !_content) return;
    Vector2 speed = (_content->AnchoredPosition() - _lastPlace) / 0.1f;
    for (int i = 0; i < 2; ++i) {
        // The faster speed wins on each axis, so a flick within one frame counts, but a speed
        // measured earlier isn't lowered.
        if (std::abs(speed[i]) > std::abs(_velocity[i])) _velocity[i] = speed[i];
    }
}

void ScrollRect::OnScroll(PointerEvent& event) {
    if (!_content) return;
    Vector2 step = event.scroll * Vector2(_wheelStep, -_wheelStep);
    if (!_vertical) step.x -= step.y;  // a mouse wheel also scrolls horizontal lists
    // The correction isn't damped here, so the wheel stops at the ends even if the movement is
    // elastic.
    MoveContent(step + CorrectionAfter(step));
}

void ScrollRect::OnDisable() {
    _isDragged = false;
    StopMovement();
}

// Moves the content back at once, so that it doesn't slide after the panel around it has changed its size.
void ScrollRect::OnDimensionsChanged() {
    if (!_content || _isDragged) return;
    Vector2 correction = CorrectionAfter({0, 0});
    if (glm::length(correction) > 0.01f) {
        StopMovement();
        MoveContent(correction);
    }
}

void ScrollRect::MoveReleasedContent(Axis axis, float seconds) {
    int i = static_cast<int>(axis);
    float correction = CorrectionAfter({0, 0})[i], place = _content->AnchoredPosition()[i];
    Vector2 step(0);
    if (_movement == ScrollMovement::Elastic && std::abs(correction) > 0.01f) {
        step[i] = SmoothDamp(place, place + correction, _velocity[i], _elasticity, std::numeric_limits<float>::infinity(), seconds) - place;
    } else if (_inertia) {
        // The power makes the slowdown independent of the frame rate: a speed of 200 falls to 27
        // after one second, in however many frames. Elastic content may slide past its end here,
        // and the branch above pulls it back from the next frame on.
        _velocity[i] *= std::pow(_deceleration, seconds);
        if (std::abs(_velocity[i]) < 1) _velocity[i] = 0;
        step[i] = _velocity[i] * seconds;
        if (_movement == ScrollMovement::Clamped) step += CorrectionAfter(step);
    } else {
        _velocity[i] = 0;
    }
    MoveContent(step);
}

void ScrollRect::OnLateFrame() {
    auto seconds = static_cast<float>(Time::UnscaledDelta());
    if (!_content || seconds <= 0) return;
    if (_isDragged) {
        // Averages the speed over the last frames, so that a short stop before the finger lifts counts too.
        Vector2 speed = (_content->AnchoredPosition() - _lastPlace) / seconds;
        // A frame of 1/60 second gives the new speed a weight of about 0.17; from 0.1 seconds on,
        // it replaces the old one completely.
        if (_inertia) _velocity = glm::mix(_velocity, speed, std::min(seconds * 10, 1.f));
    } else {
        if (_horizontal) MoveReleasedContent(Axis::Horizontal, seconds);
        if (_vertical) MoveReleasedContent(Axis::Vertical, seconds);
    }
    _lastPlace = _content->AnchoredPosition();
    Vector2 position = NormalizedPosition();
    if (position == _lastReported) return;
    _lastReported = position;
    PositionChanged.Dispatch(position);
}

void ScrollRect::Describe(TypeBuilder<ScrollRect>& type) {
    using Self = ScrollRect;
    type.Fields<&Self::_content, &Self::_viewport, &Self::_horizontal, &Self::_vertical, &Self::_movement, &Self::_elasticity, &Self::_inertia,
                &Self::_deceleration, &Self::_wheelStep>();
}

}  // namespace Engine
