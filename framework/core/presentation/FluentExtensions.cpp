/*
 * Builds tweens on the engine's Animate, Punch, Shake and TypeText, mostly by passing functions
 * that read and write one property. Tweens that follow a target ask a GoalPoint for the
 * destination on every step, so the path adapts while it runs. The lambdas hold references to the
 * animated object, which must therefore outlive the steps of its tween.
 */
#include "framework/core/presentation/FluentExtensions.h"

#include "engine/math/Angles.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/numbers/VectorExtensionMethods.h"

namespace Orvo::Core {

using Engine::Animate;
using Engine::RectTransform;
using Engine::Transform;
using Engine::Tween;
using Engine::Vector2;
using Engine::Vector3;

// Ends the running tweens on a reboot, because their functions refer to objects of the old
// session.
static const ExecuteOnReboot stopTweens(-1200, [] { Engine::Tweens::KillAll(); });

Tween& FluentExtensions::DOBlendablePunchPosition(Transform& transform, const Vector3& punch, float duration, int vibrato, float elasticity) {
    // Punches the position in the world, while the local variant below leaves the property to
    // PunchPosition.
    return Engine::Punch([&] { return transform.Position(); }, [&](const Vector3& position) { transform.SetPosition(position); }, punch, duration,
                         vibrato, elasticity)
        .SetSubject(transform);
}

Tween& FluentExtensions::DOBlendablePunchLocalPosition(Transform& transform, const Vector3& punch, float duration, int vibrato, float elasticity) {
    return Engine::PunchPosition(transform, punch, duration, vibrato, elasticity);
}

Tween& FluentExtensions::DOBlendablePunchScale(Transform& transform, const Vector3& punch, float duration, int vibrato, float elasticity) {
    return Engine::PunchScale(transform, punch, duration, vibrato, elasticity);
}

Tween& FluentExtensions::DOBlendablePunchAnchorPos(RectTransform& transform, const Vector2& punch, float duration, int vibrato, float elasticity) {
    // Uses the 3D anchored position with a punch of 0 in z, so the punch itself adds no depth.
    return Engine::Punch([&] { return transform.AnchoredPosition3D(); }, [&](const Vector3& position) { transform.SetAnchoredPosition3D(position); },
                         Vector3(punch, 0), duration, vibrato, elasticity)
        .SetSubject(transform);
}

Tween& FluentExtensions::DOBlendableShakeLocalPosition(Transform& transform, float duration, const Vector3& strength, int vibrato, float randomness,
                                                       bool fadeOut) {
    // The tween's reader and writer are separate lambdas, so they share this value through a
    // pointer. It holds the last shake value that was applied.
    auto shaken = std::make_shared<Vector3>(0, 0, 0);
    auto shake = [=, &transform](const Vector3& now) {
        // Adds only the change since the last step, which keeps movements made by others in
        // between. If the shake goes from 0.2 to 0.5 with strength (0, 10, 0), the object moves up
        // by 3.
        transform.SetLocalPosition(transform.LocalPosition() + strength * (now.x - shaken->x));
        *shaken = now;
    };
    // Shakes a plain number along x with strength 1. The real direction and strength come in when
    // the change is applied.
    return Engine::Shake([=] { return *shaken; }, shake, {1, 0, 0}, duration, vibrato, randomness, fadeOut).SetSubject(transform);
}

namespace {

// Gives the current destination of a tween and remembers it, so that the tween can finish after
// the target is destroyed.
class GoalPoint {
public:
    // Calling Get here fills _last before the first step, in case the target is gone by then.
    GoalPoint(Transform& target, FluentExtensions::Goal goal) : _target(&target), _goal(std::move(goal)) { Get(); }
    const Vector3& Get() {
        if (_target) _last = _goal ? _goal(*_target) : _target->Position();
        return _last;
    }

private:
    Engine::Ref<Transform> _target;
    FluentExtensions::Goal _goal;
    Vector3 _last{0, 0, 0};
};

// Shared by both parabola tweens, which differ only in normalFor. It gets the current offset from
// start to end and returns the direction of the arc.
template <class Normal>
Tween& MoveAlongParabola(Transform& transform, GoalPoint goal, Normal normalFor, float amplitude, float duration, bool rotate) {
    // The start position is captured when the tween is created. The lambda is mutable because
    // GoalPoint updates its last position.
    auto move = [=, &transform, start = transform.Position()](float progress) mutable {
        Vector3 end = goal.Get(), previous = transform.Position();
        // A parabola that is 0 at both ends and reaches amplitude halfway. At progress 0.25 it is
        // 1 - 0.25 = 0.75 of the amplitude.
        float height = (1 - (2 * progress - 1) * (2 * progress - 1)) * amplitude;
        transform.SetPosition(glm::mix(start, end, std::clamp(progress, 0.0f, 1.0f)) + normalFor(end - start) * height);
        Vector3 step = transform.Position() - previous;
        // Steps shorter than 0.00001 have no reliable direction, so the object keeps its rotation.
        if (rotate && glm::dot(step, step) >= 1e-10f) transform.SetRotation(Engine::LookRotation(step));
    };
    return Animate(0, 1, duration, move).SetSubject(transform);
}

}  // namespace

Tween& FluentExtensions::DOMove(Transform& transform, Transform& target, float duration, Goal goal) {
    // Going from progress 0.2 to 0.6 covers 0.4 of the remaining 0.8, so the object moves half of
    // the distance left. At progress 1 the fraction is fixed, which also avoids dividing by zero.
    auto move = [&transform, goal = GoalPoint(target, std::move(goal)), current = 0.0f](float progress) mutable {
        // Moves the object by a fraction of the remaining distance, and not from the start position, because the target may have moved.
        float fraction = progress >= 1 ? 1 : std::clamp((progress - current) / (1 - current), 0.0f, 1.0f);
        transform.SetPosition(glm::mix(transform.Position(), goal.Get(), fraction));
        current = progress;
    };
    return Animate(0, 1, duration, move).SetSubject(transform);
}

Tween& FluentExtensions::DOMoveParabola(Transform& transform, Transform& target, const Vector3& forward, float amplitude, float duration, bool rotate,
                                        Goal goal) {
    // Computed from the current offset on each step, because a moving target turns the line and
    // with it the perpendicular direction.
    auto normal = [forward](const Vector3& offset) { return VectorExtensionMethods::Normalize(glm::cross(offset, forward)); };
    return MoveAlongParabola(transform, {target, std::move(goal)}, normal, amplitude, duration, rotate);
}

Tween& FluentExtensions::DOMoveParabolaWithNormal(Transform& transform, Transform& target, const Vector3& normal, float amplitude, float duration,
                                                  bool rotate, Goal goal) {
    // The normal is used as given, so its length scales the height: a normal of length 2 doubles
    // the amplitude.
    return MoveAlongParabola(transform, {target, std::move(goal)}, [normal](const Vector3&) { return normal; }, amplitude, duration, rotate);
}

Engine::EaseFunction FluentExtensions::ParabolaEase() {
    return Engine::EaseFunction::Custom([](float time, float duration, float, float) {
        float fraction = time / duration;
        // Gives 0.75 at a quarter of the time, 1 at half and 0 at the end.
        return 4 * fraction * (1 - fraction);
    });
}

Tween& FluentExtensions::DOText(Engine::InputField& field, std::string text, float duration, bool richText, Engine::Scramble scramble,
                                std::string scrambleWith) {
    return Engine::TypeText([&] { return field.GetText(); }, [&](const std::string& typed) { field.SetText(typed); }, std::move(text), duration,
                            richText, scramble, std::move(scrambleWith))
        .SetSubject(field);
}

// The member pointer selects x or y, so one function serves both width and height.
static Tween& ChangeSize(RectTransform& transform, float Vector2::* side, float endValue, float duration, bool snapping) {
    auto set = [=](RectTransform& target, float length) {
        // Reads the whole size again on each step, so a tween of the other side can run at the
        // same time.
        Vector2 size = target.SizeDelta();
        size.*side = snapping ? std::round(length) : length;
        target.SetSizeDelta(size);
    };
    return Animate(transform, [=](RectTransform& target) { return target.SizeDelta().*side; }, set, endValue, duration);
}

Tween& FluentExtensions::DOSizeDeltaX(RectTransform& transform, float endValue, float duration, bool snapping) {
    return ChangeSize(transform, &Vector2::x, endValue, duration, snapping);
}
Tween& FluentExtensions::DOSizeDeltaY(RectTransform& transform, float endValue, float duration, bool snapping) {
    return ChangeSize(transform, &Vector2::y, endValue, duration, snapping);
}

}  // namespace Orvo::Core
