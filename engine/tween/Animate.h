#pragma once

#include "engine/math/Angles.h"
#include "engine/tween/Sequence.h"

namespace Engine {

// Changes a value from its current state to an end value, through a getter and a setter.
template <class T>
class ValueTween : public Tween {
public:
    using Getter = std::function<T()>;
    using Setter = std::function<void(const T&)>;

    ValueTween(Getter get, Setter set, T end, float duration) : Tween(duration), _get(std::move(get)), _set(std::move(set)), _end(std::move(end)) {}

    ValueTween& From(T start) { return _from = std::move(start), *this; }
    ValueTween& Relative() { return _relative = true, *this; }  // the end value is added to the start
    void ChangeEnd(T end) { _end = std::move(end); }

private:
    void Begin() override {
        _start = _from ? *_from : _get();
        if (std::exchange(_relative, false)) _end = _start + _end;
    }
    void Show(float time) override;

    Getter _get;
    Setter _set;
    T _start{};
    T _end;
    std::optional<T> _from;
    bool _relative = false;
};

template <class T>
T Between(const T& start, const T& end, float part) {
    return start + (end - start) * part;
}
template <>
int Between(const int& start, const int& end, float part);
template <>
double Between(const double& start, const double& end, float part);
template <>
Quaternion Between(const Quaternion& start, const Quaternion& end, float part);

template <class T>
void ValueTween<T>::Show(float time) {
    _set(Between(_start, _end, Eased(time)));
}

template <class T>
ValueTween<T>& Animate(std::function<T()> get, std::function<void(const T&)> set, std::type_identity_t<T> end, float duration) {
    return Tweens::Add(std::make_unique<ValueTween<T>>(std::move(get), std::move(set), std::move(end), duration));
}
// Changes a property of an object to an end value, through its getter and setter. The tween ends when the object is destroyed.
//
//     Animate(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, 0.2f);
template <class Target, class Get, class Set, class T = std::remove_cvref_t<std::invoke_result_t<Get, Target&>>>
ValueTween<T>& Animate(Target& target, Get get, Set set, std::type_identity_t<T> end, float duration) {
    ValueTween<T>& tween = Animate<T>([&target, get]() -> T { return std::invoke(get, target); },
                                      [&target, set](const T& value) { std::invoke(set, target, value); }, std::move(end), duration);
    tween.SetSubject(target);
    return tween;
}
ValueTween<float>& Animate(float from, float to, float duration, std::function<void(float)> set);
// Calls callback after the given time.
Tween& DelayedCall(float seconds, Action<> callback);

ValueTween<Vector3>& Move(Transform& transform, const Vector3& position, float duration);
ValueTween<Vector3>& LocalMove(Transform& transform, const Vector3& position, float duration);
ValueTween<Vector3>& Scale(Transform& transform, const Vector3& scale, float duration);
// Changes the angles of the rotation to `degrees`. The object can make more than a full turn, and doesn't always turn the shorter way.
ValueTween<Vector3>& Rotate(Transform& transform, const Vector3& degrees, float duration);
// Rotates an object to the given rotation. The object always turns the shorter way.
ValueTween<Quaternion>& RotateTo(Transform& transform, const Quaternion& rotation, float duration);
Sequence& Jump(Transform& transform, const Vector3& position, float power, int jumps, float duration);

// Moves a value back and forth around its current state, first with full strength, then weaker, until it is at rest. elasticity is how far it swings
// to the opposite side, from 0 to 1. vibrato is the number of swings per second.
Tween& Punch(std::function<Vector3()> get, std::function<void(const Vector3&)> set, const Vector3& strength, float duration, int vibrato = 10,
             float elasticity = 1);
// Shakes a value around its current state. The direction of each swing deviates by up to `randomness` degrees.
Tween& Shake(std::function<Vector3()> get, std::function<void(const Vector3&)> set, const Vector3& strength, float duration, int vibrato = 10,
             float randomness = 90, bool fadeOut = true);
Tween& PunchPosition(Transform& transform, const Vector3& strength, float duration, int vibrato = 10, float elasticity = 1);
Tween& PunchScale(Transform& transform, const Vector3& strength, float duration, int vibrato = 10, float elasticity = 1);
Tween& PunchRotation(Transform& transform, const Vector3& degrees, float duration, int vibrato = 10, float elasticity = 1);
// Rotates an object back and forth like PunchRotation. Other code and other tweens can rotate the object at the same time, because this tween only
// adds its own rotation.
Tween& BlendableRotationPunch(Transform& transform, const Vector3& degrees, float duration, int vibrato = 10, float elasticity = 1);

enum class Scramble { None = 0, All = 1, Uppercase = 2, Lowercase = 3, Numerals = 4, Custom = 5 };
// Replaces a text letter by letter. With richText, tags are added as a whole.
Tween& TypeText(std::function<std::string()> get, std::function<void(const std::string&)> set, std::string end, float duration, bool richText = true,
                Scramble scramble = Scramble::None, std::string scrambleWith = "");

}  // namespace Engine
