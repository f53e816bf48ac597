/*
 * Builds the ready-made tweens: changes of a transform, punches and shakes, jumps and typed text.
 * Each function wraps a getter and a setter in a tween, hands it over to be run, and returns a
 * reference on which the caller can set more options. Plain changes move a value from its start to
 * an end. Punches and shakes add an offset instead and remember how much they have added, so they
 * can take it back and leave other changes alone. Getters and setters keep pointers to the
 * transform, so it must exist as long as they are called.
 */
#include "engine/tween/Animate.h"

#include "engine/math/Random.h"

namespace Engine {

template <>
int Between(const int& start, const int& end, float part) {
    // Calculates in double, because the difference of two ints can overflow and a float can't hold
    // every int. Rounds to the nearest: from 0 to 10, a part of 0.25 gives 2.5 and so 3.
    return static_cast<int>(std::lround(start + (static_cast<double>(end) - start) * part));
}

template <>
double Between(const double& start, const double& end, float part) {
    return start + (end - start) * part;
}

template <>
Quaternion Between(const Quaternion& start, const Quaternion& end, float part) {
    // Turns at an even speed along the shorter way.
    return glm::slerp(start, end, part);
}

ValueTween<float>& Animate(float from, float to, float duration, std::function<void(float)> set) {
    // The getter returns a fixed number, so the tween starts there and not at a current value.
    return Animate<float>([from] { return from; }, std::move(set), to, duration);
}

// An otherwise empty sequence serves as the timer.
Tween& DelayedCall(float seconds, Action<> callback) { return NewSequence().AppendInterval(seconds).OnComplete(std::move(callback)); }

ValueTween<Vector3>& Move(Transform& transform, const Vector3& position, float duration) {
    return Animate(transform, &Transform::Position, &Transform::SetPosition, position, duration);
}

ValueTween<Vector3>& LocalMove(Transform& transform, const Vector3& position, float duration) {
    return Animate(transform, &Transform::LocalPosition, &Transform::SetLocalPosition, position, duration);
}

ValueTween<Vector3>& Scale(Transform& transform, const Vector3& scale, float duration) {
    return Animate(transform, &Transform::LocalScale, &Transform::SetLocalScale, scale, duration);
}

ValueTween<Quaternion>& RotateTo(Transform& transform, const Quaternion& rotation, float duration) {
    // The rotation is relative to the parent, unlike the position in Move.
    return Animate(transform, &Transform::LocalRotation, &Transform::SetLocalRotation, rotation, duration);
}

// Changes the three angles one by one and not the rotation as a whole, so going from 0 to 360
// degrees is a full turn, where RotateTo would see no difference.
ValueTween<Vector3>& Rotate(Transform& transform, const Vector3& degrees, float duration) {
    return Animate(transform, &Transform::LocalAngles, &Transform::SetLocalAngles, degrees, duration);
}

namespace {

// Adds an offset to a value. Several offsets can change the same value at the same time.
class Offset {
public:
    Offset(std::function<Vector3()> get, std::function<void(const Vector3&)> set) : _get(std::move(get)), _set(std::move(set)) {}
    void Set(const Vector3& offset) {
        // Replaces only its own share of the value. If the value is 10 and 2 of that came from
        // here, an offset of 5 gives 10 + 5 - 2 = 13.
        _set(_get() + offset - _current);
        _current = offset;
    }
    // Exact comparison works, because the offset is stored as it was given and not calculated back
    // from the value.
    bool IsAtRest() const { return _current == Vector3(0, 0, 0); }

private:
    std::function<Vector3()> _get;
    std::function<void(const Vector3&)> _set;
    Vector3 _current{0, 0, 0};
};

// Moves a value through a list of offsets, and back to where it was.
class Swing : public Tween {
public:
    // An offset and the time in seconds at which it is reached. The times must ascend, since Show
    // takes the first point that lies ahead.
    struct Point {
        float time;
        Vector3 offset;
    };
    Swing(Offset offset, std::vector<Point> points, float duration) : Tween(duration), _offset(std::move(offset)), _points(std::move(points)) {
        // Each swing has its own easing in Show, so the tween as a whole runs evenly.
        SetEase(Ease::Linear);
    }
    // Removes the offset if the tween is interrupted. Otherwise the next tween would start from the wrong value.
    void RemoveOffset() {
        // At time 0 the offset is zero, so going there takes back what was added. A swing that has
        // finished is at rest already and is left alone.
        if (!_offset.IsAtRest()) GoTo(0);
    }

private:
    void Show(float time) override {
        // Turns the eased fraction back into seconds, to compare it with the times of the points.
        time = Eased(time) * Duration();
        auto next = std::find_if(_points.begin(), _points.end(), [&](const Point& point) { return point.time > time; });
        if (next == _points.end()) return _offset.Set(_points.back().offset);
        // The first swing starts from no offset at time 0.
        Point last = next == _points.begin() ? Point{0, {0, 0, 0}} : *std::prev(next);
        // Between points at 0.1 and 0.3 seconds, time 0.2 is half of the swing, which OutQuad
        // turns into three quarters of the way.
        _offset.Set(Between(last.offset, next->offset, Evaluate(Ease::OutQuad, time - last.time, next->time - last.time)));
    }

    Offset _offset;
    std::vector<Point> _points;
};

// Returns the times at which the swings end. Later swings take longer.
std::vector<Swing::Point> SwingTimes(float duration, int vibrato) {
    int count = std::max(2, static_cast<int>(static_cast<float>(vibrato) * duration));
    float totalParts = static_cast<float>(count * (count + 1)) / 2;
    std::vector<Swing::Point> points;
    float parts = 0;
    for (int i = 1; i <= count; ++i) {
        parts += static_cast<float>(i);
        points.push_back({duration * parts / totalParts, {0, 0, 0}});
    }
    // The sum of floats can miss the duration by a little, so the end is set exactly.
    points.back().time = duration;
    return points;
}

Swing& NewSwing(Offset offset, std::vector<Swing::Point> points, float duration) {
    Swing& swing = Tweens::Add(std::make_unique<Swing>(std::move(offset), std::move(points), duration));
    // The callback belongs to the swing that it refers to, so the reference is valid whenever it
    // is called.
    swing.OnKill([&swing] { swing.RemoveOffset(); });
    return swing;
}

}  // namespace

Tween& Punch(std::function<Vector3()> get, std::function<void(const Vector3&)> set, const Vector3& strength, float duration, int vibrato,
             float elasticity) {
    std::vector<Swing::Point> points = SwingTimes(duration, vibrato);
    // Leaves out the last point, whose offset stays zero, so that the value ends where it was.
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        float fading = 1 - static_cast<float>(i) / static_cast<float>(points.size());
        // The swings get weaker and change sides, and elasticity limits those to the other side.
        // With 4 points and an elasticity of 0.5 the factors are 1, -0.375, 0.5 and 0.
        points[i].offset = strength * fading * (i % 2 == 0 ? 1.0f : -std::clamp(elasticity, 0.0f, 1.0f));
    }
    return NewSwing({std::move(get), std::move(set)}, std::move(points), duration);
}

Tween& Shake(std::function<Vector3()> get, std::function<void(const Vector3&)> set, const Vector3& strength, float duration, int vibrato,
             float randomness, bool fadeOut) {
    std::vector<Swing::Point> points = SwingTimes(duration, vibrato);
    float angle = Random::Range(0.0f, 360.0f);
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        float fading = fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(points.size()) : 1;
        // Goes to about the opposite side each time. With a randomness of 0 it swings to and fro
        // along one line in x and y.
        angle += 180 + Random::Range(-randomness, randomness);
        // The depth uses a slower angle, so it doesn't simply follow the height.
        Vector3 direction(std::cos(glm::radians(angle)), std::sin(glm::radians(angle)), std::sin(glm::radians(angle * 0.7f)));
        // Multiplies axis by axis, so an axis with a strength of 0 stays still.
        points[i].offset = strength * direction * fading;
    }
    return NewSwing({std::move(get), std::move(set)}, std::move(points), duration);
}

template <auto get, auto set>
static Tween& Punch(Transform& transform, const Vector3& strength, float duration, int vibrato, float elasticity) {
    return Punch(std::bind_front(get, &transform), std::bind_front(set, &transform), strength, duration, vibrato, elasticity).SetSubject(transform);
}

Tween& PunchPosition(Transform& transform, const Vector3& strength, float duration, int vibrato, float elasticity) {
    return Punch<&Transform::LocalPosition, &Transform::SetLocalPosition>(transform, strength, duration, vibrato, elasticity);
}

Tween& PunchScale(Transform& transform, const Vector3& strength, float duration, int vibrato, float elasticity) {
    return Punch<&Transform::LocalScale, &Transform::SetLocalScale>(transform, strength, duration, vibrato, elasticity);
}

Tween& PunchRotation(Transform& transform, const Vector3& degrees, float duration, int vibrato, float elasticity) {
    return Punch<&Transform::LocalAngles, &Transform::SetLocalAngles>(transform, degrees, duration, vibrato, elasticity);
}

Tween& BlendableRotationPunch(Transform& transform, const Vector3& degrees, float duration, int vibrato, float elasticity) {
    Transform* target = &transform;
    // Shared, because the getter and the setter are separate functions that must see the same
    // angles.
    auto appliedAngles = std::make_shared<Vector3>(0, 0, 0);
    auto setAngles = [=](const Vector3& angles) {
        // Takes off the turn that was applied last time before adding the new one. Rotations can't
        // be swapped, so the inverse must stand on the same side as the turn that it removes.
        Quaternion restRotation = target->LocalRotation() * glm::inverse(FromEuler(*appliedAngles));
        target->SetLocalRotation(restRotation * FromEuler(angles));
        *appliedAngles = angles;
    };
    // The getter returns the applied angles and not those of the transform, so the setter receives
    // just the angles of the punch and no angles have to be read back from a rotation.
    return Punch([=] { return *appliedAngles; }, setAngles, degrees, duration, vibrato, elasticity).SetSubject(transform);
}

Sequence& Jump(Transform& transform, const Vector3& position, float power, int jumps, float duration) {
    Transform* target = &transform;
    // Both tweens of the jump use this height. One changes it and adds the difference to the
    // position, the other sets the position to the ground plus the height, so the result is the
    // same whichever runs last in a frame.
    auto height = std::make_shared<float>(0.0f);
    auto rise = [=](float now) {
        target->SetPosition(target->Position() + Vector3(0, now - *height, 0));
        *height = now;
    };
    auto path = std::make_shared<std::optional<Vector3>>();
    auto travel = [=](float fraction) {
        // Takes the starting point on the first step and not when the jump is created, as the
        // transform may move before the sequence starts.
        if (!*path) *path = target->Position();
        Vector3 ground = Between(**path, position, fraction);
        target->SetPosition(ground + Vector3(0, *height, 0));
    };
    Sequence& sequence = NewSequence();
    sequence.Append(Animate(0, 1, duration, travel).SetEase(Ease::Linear));
    // Each jump is one way up and one way down, and fewer than one jump counts as one. For 3 jumps
    // in 3 seconds, half is 0.5 and there are 6 loops.
    float half = duration / static_cast<float>(std::max(jumps, 1) * 2);
    // The number of loops is even, so the height ends at 0.
    sequence.Join(Animate(0, power, half, rise).SetEase(Ease::OutQuad).SetLoops(std::max(jumps, 1) * 2, Loop::Yoyo));
    sequence.SetSubject(transform);
    return sequence;
}

namespace {

// Splits a string into visible letters, each with the tags before it.
std::vector<std::string> Letters(const std::string& text, bool richText) {
    std::vector<std::string> letters;
    std::string tags;
    for (std::size_t i = 0; i < text.size();) {
        // Grows over the continuation bytes of UTF-8, so that a character of several bytes isn't
        // cut apart.
        std::size_t length = 1;
        if (richText && text[i] == '<') {
            std::size_t close = text.find('>', i);
            if (close != std::string::npos) {
                tags += text.substr(i, close - i + 1);
                i = close + 1;
                continue;
            }
        }
        while (i + length < text.size() && (text[i + length] & 0xC0) == 0x80) ++length;
        letters.push_back(std::exchange(tags, "") + text.substr(i, length));
        i += length;
    }
    // Tags at the end have no letter after them, but must be kept or the text would lose its
    // closing tags.
    if (!tags.empty()) letters.push_back(tags);
    return letters;
}

std::string_view ScrambleLetters(Scramble scramble, const std::string& custom) {
    static constexpr std::string_view upper = "ABCDEFGHIJKLMNOPQRSTUVWXYZ", lower = "abcdefghijklmnopqrstuvwxyz", digits = "1234567890";
    static constexpr std::string_view lettersAndDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz1234567890";
    switch (scramble) {
        case Scramble::Uppercase: return upper;
        case Scramble::Lowercase: return lower;
        case Scramble::Numerals: return digits;
        // An empty set has no letter to pick from, so it falls back to the default. The result
        // points into the custom string, which must outlive it.
        case Scramble::Custom: return custom.empty() ? lettersAndDigits : std::string_view(custom);
        default: return lettersAndDigits;
    }
}

class TextTween : public Tween {
public:
    TextTween(std::function<std::string()> get, std::function<void(const std::string&)> set, std::string end, float duration, bool richText,
              Scramble scramble, std::string scrambleWith)
        : Tween(duration), _get(std::move(get)), _set(std::move(set)), _text(std::move(end)), _richText(richText), _scramble(scramble),
          _scrambleWith(std::move(scrambleWith)) {
        SetEase(Ease::Linear);
    }

private:
    void Begin() override {
        // Reads the old text when the tween begins, so changes made since its creation are
        // included.
        _old = Letters(_get(), _richText);
        _new = Letters(_text, _richText);
    }
    void Show(float time) override {
        // Some easings go beyond 0 and 1, and a negative count of letters would wrap around to a
        // huge one.
        float fraction = std::clamp(Eased(time), 0.0f, 1.0f);
        // Without scrambling, the old text is overwritten letter by letter, so its length counts
        // too. From "Hello" to "Hi" there are 5 steps: after 2 it shows "Hillo", after 4 "Hio".
        std::size_t longest = std::max(_new.size(), _scramble == Scramble::None ? _old.size() : 0);
        auto typed = static_cast<std::size_t>(std::lround(fraction * static_cast<float>(longest)));
        // Ends with the exact text, and also covers the case in which both texts are empty.
        if (typed >= longest) return _set(_text);
        std::string shown;
        for (std::size_t i = 0; i < typed && i < _new.size(); ++i) shown += _new[i];
        // Random letters are drawn anew on each call, so the part that isn't typed yet keeps
        // flickering.
        for (std::size_t i = typed; i < longest; ++i) shown += _scramble == Scramble::None ? OldLetter(i) : std::string(1, RandomLetter());
        _set(shown);
    }
    std::string OldLetter(std::size_t i) const { return i < _old.size() ? _old[i] : ""; }
    char RandomLetter() const {
        std::string_view letters = ScrambleLetters(_scramble, _scrambleWith);
        // Range excludes its end, so the index stays within the letters.
        return letters[static_cast<std::size_t>(Random::Range(0, static_cast<int>(letters.size())))];
    }

    std::function<std::string()> _get;
    std::function<void(const std::string&)> _set;
    std::string _text;
    bool _richText;
    Scramble _scramble;
    std::string _scrambleWith;
    std::vector<std::string> _old, _new;
};

}  // namespace

Tween& TypeText(std::function<std::string()> get, std::function<void(const std::string&)> set, std::string end, float duration, bool richText,
                Scramble scramble, std::string scrambleWith) {
    return Tweens::Add(
        std::make_unique<TextTween>(std::move(get), std::move(set), std::move(end), duration, richText, scramble, std::move(scrambleWith)));
}

}  // namespace Engine
