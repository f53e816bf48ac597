/*
 * Moves the content of a scroll view until a point in world space lies at the center of the view.
 * The public scroll methods all end in ScrollTo with a point, which turns the distance into a
 * normalized position and then sets it at once or animates it. The running tween is kept in
 * _tween, so that a new scroll can replace it. Finished, replaced and cancelled scrolls all report
 * through End.
 */
#include "framework/ui/widgets/scrolling/AutoScroller.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/ScrollRect.h"

namespace UI {

using Engine::Axis;
using Engine::RectTransform;
using Engine::ScrollRect;
using Engine::Vector2;
using Engine::Vector3;

Engine::ScrollRect& AutoScroller::AttachedScroller() const { return GetObject().GetOrAddComponent<ScrollRect>(); }

void AutoScroller::ScrollTo(const RectTransform* target, const Options& options) {
    if (target) ScrollTo(target->Position(), options);
}

void AutoScroller::ScrollToTop(const Options& options) {
    // The corner would go to the center, but PositionAfter limits this to the edge unless movement
    // is unrestricted. If 1000 units of content are halfway through a view of 400, the distance is
    // -500, and 0.5 + 500 / 600 is clamped to 1.
    if (const RectTransform* content = AttachedScroller().Content()) ScrollTo(content->WorldCorners()[2], options);
}

void AutoScroller::ScrollToBottom(const Options& options) {
    if (const RectTransform* content = AttachedScroller().Content()) ScrollTo(content->WorldCorners()[0], options);
}

void AutoScroller::ScrollTo(const Vector3& point, const Options& options) {
    // Without content, no end is reported either.
    if (!AttachedScroller().Content()) return;
    Vector2 distance = DistanceTo(point), position = PositionAfter(distance);
    float duration = options.duration.value_or(_tweenTime);
    // Takes precedence over the duration in the options. With the default values, a distance of
    // 500 takes 500 * 0.4 / 1000 = 0.2 seconds.
    if (_scaleTimeByDistance) duration = glm::length(distance) * _tweenTime / _distancePerGivenTime;

    Engine::Ref<Engine::Tween> previousTween = std::exchange(_tween, nullptr);
    if (options.immediate) AttachedScroller().SetNormalizedPosition(position);
    else Animate(position, duration, options.completed);
    if (previousTween) previousTween->Kill();  // last, because its listeners may start a new scroll, which must replace this one
    if (options.immediate) End(options.completed);
}

Vector2 AutoScroller::DistanceTo(const Vector3& point) const {
    const ScrollRect& scroller = AttachedScroller();
    const RectTransform& content = *scroller.Content();
    const Engine::Transform& transform = _centerViewPort ? *_centerViewPort : GetTransform();
    Vector2 distance(content.InverseTransformPoint(transform.Position()) - content.InverseTransformPoint(point));
    // An axis that doesn't scroll gets the factor 0, so it doesn't lengthen a duration that
    // depends on the distance.
    return distance * Vector2(scroller.Scrolls(Axis::Horizontal), scroller.Scrolls(Axis::Vertical));
}

Vector2 AutoScroller::PositionAfter(const Vector2& distance) const {
    const ScrollRect& scroller = AttachedScroller();
    Vector2 hidden = scroller.Content()->Size() - scroller.Viewport().Size();
    Vector2 position = scroller.NormalizedPosition();
    for (int axis : {0, 1}) {
        // An axis without hidden content keeps its position, which also avoids a division by zero.
        if (hidden[axis] != 0) position[axis] -= distance[axis] / hidden[axis];
    }
    return scroller.Movement() == Engine::ScrollMovement::Unrestricted ? position : glm::clamp(position, Vector2(0), Vector2(1));
}

void AutoScroller::Animate(const Vector2& position, float duration, const Engine::Action<>& completed) {
    ScrollRect& scroller = AttachedScroller();
    Engine::Sequence& sequence = Engine::NewSequence();
    for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        if (!scroller.Scrolls(axis)) continue;
        auto get = [axis](ScrollRect& view) { return view.NormalizedPosition(axis); };
        auto set = [axis](ScrollRect& view, float fraction) { view.SetNormalizedPosition(axis, fraction); };
        // Both axes start at time 0 and so move together.
        sequence.Insert(0, Engine::Animate(scroller, get, set, position[static_cast<int>(axis)], duration).SetEase(_ease));
    }
    // The callback is copied, because the options may no longer exist when the tween ends.
    sequence.SetUnscaled(_useUnscaledTime).SetTarget(this).OnKill({this, [this, completed] { End(completed); }});
    _tween = &sequence;
}

void AutoScroller::End(const Engine::Action<>& completed) {
    OnScrollEnded.Dispatch();
    completed();
}

void AutoScroller::CancelScroll() {
    if (_tween) _tween->Kill();
}

void AutoScroller::OnInitializePotentialDrag(Engine::PointerEvent&) {
    if (_allowUserInterruption) CancelScroll();
}

void AutoScroller::Describe(Engine::TypeBuilder<AutoScroller>& type) {
    using Self = AutoScroller;
    type.Fields<&Self::_ease, &Self::_tweenTime, &Self::_scaleTimeByDistance, &Self::_distancePerGivenTime, &Self::_centerViewPort,
                &Self::_allowUserInterruption, &Self::_useUnscaledTime>();
}

}  // namespace UI
