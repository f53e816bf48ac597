/*
 * Plays tweens at fixed starts on a common timeline. Insert takes a tween out of the list of
 * running tweens, and from then on Show places it at its own local time. Going forward, Show
 * completes the steps that it passes and runs their callbacks. Going backward, it restores earlier
 * states without callbacks.
 */
#include "engine/tween/Sequence.h"

namespace Engine {

namespace {

// Calls its callbacks at a point of a sequence.
class CallbackTween : public Tween {
public:
    CallbackTween() : Tween(0) {}

private:
    void Show(float) override {}
};

}  // namespace

Sequence& NewSequence() { return Tweens::Add(std::make_unique<Sequence>()); }

Sequence& Sequence::Insert(float time, Tween& tween) {
    // A step goes behind those with the same start, so they play in the order in which they were
    // inserted.
    auto after = std::upper_bound(_steps.begin(), _steps.end(), time, [](float t, const Step& step) { return t < step.start; });
    auto step = _steps.insert(after, {time, Tweens::Take(tween)});
    _lastStart = time;
    if (tween._callbacks) OnKill({&tween, &Tween::End});  // if the sequence is killed, its tweens end, too, so that their callbacks run
    // A tween with infinite loops has no finite end and leaves the duration as it is.
    if (float end = step->End(); std::isfinite(end)) SetDuration(std::max(Duration(), end));
    return *this;
}

Sequence& Sequence::PrependInterval(float seconds) {
    for (Step& step : _steps) step.start += seconds;
    _lastStart += seconds;
    return AppendInterval(seconds);
}

Sequence& Sequence::Prepend(Tween& tween) {
    PrependInterval(tween.FullDuration());
    return Insert(0, tween);
}

Sequence& Sequence::AppendInterval(float seconds) {
    SetDuration(Duration() + seconds);
    return *this;
}

Sequence& Sequence::InsertCallback(float time, Action<> callback) {
    // Insert changes _lastStart. It is restored so that a following Join still starts with the
    // tween before the callback.
    float joinAt = _lastStart;
    CallbackTween& moment = Tweens::Add(std::make_unique<CallbackTween>());
    Insert(time, moment);
    moment.OnComplete(std::move(callback));
    _lastStart = joinAt;
    return *this;
}

void Sequence::Show(float time) {
    time = std::clamp(Eased(time) * Duration(), 0.0f, Duration());
    float from = std::exchange(_shown, time);
    if (time >= from) {
        for (std::size_t i = 0; i < _steps.size() && _steps[i].start <= time; ++i) {
            Tween& tween = *_steps[i].tween;  // a reference to the step would become invalid if a callback inserts others
            if (tween._killed || tween._completed) continue;
            // The end is read before Place, because a callback may insert a step and shift the
            // indices.
            float end = _steps[i].End();
            tween.Place(std::min(time - _steps[i].start, tween.FullDuration()));
            if (time >= end) tween.Finish(true);
        }
    } else {
        // Later steps are undone first, so if two steps change the same value, the state of the
        // earlier one remains.
        for (std::size_t i = _steps.size(); i-- > 0;) {
            Step& step = _steps[i];
            if (step.tween->_killed || !step.tween->_begun || step.End() < time) continue;
            step.tween->Place(std::max(time - step.start, 0.0f), false);
            // A step without length that starts exactly at this time counts as not completed, so
            // its callback can run again.
            step.tween->_completed = time >= step.End() && step.start < time;
        }
    }
}

void Sequence::BeginAgain() {
    for (std::size_t i = _steps.size(); i-- > 0;) {
        if (_steps[i].tween->_begun && !_steps[i].tween->_killed) _steps[i].tween->Place(0, false);
        _steps[i].tween->_completed = false;
    }
    _shown = 0;
}

}  // namespace Engine
