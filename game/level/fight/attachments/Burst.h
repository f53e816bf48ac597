#pragma once

#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Entities::Level {

// Counts the remaining shots of a burst, and the time until the next shot.
class Burst {
public:
    // size and speed are stats of the weapon, which must outlive this object.
    Burst(const Orvo::Modifiers::IntModifiableVariable& size, const Orvo::Modifiers::FloatModifiableVariable& speed) : _size(size), _speed(speed) {}
    void Initialize(float secondsPerShot) { _secondsPerShot = secondsPerShot; }

    int ShotsLeft() const { return _shotsLeft; }
    bool HasBegun() const { return _shotsLeft < _size.CurrentValue(); }
    bool IsShotDue() const { return _shotsLeft > 0 && _secondsToNextShot <= 0; }
    float Interval() const {
        float speed = _speed.CurrentValue();
        return speed > 0 ? _secondsPerShot / speed : _secondsPerShot;
    }

    void Begin() {
        _shotsLeft = _size.CurrentValue();
        _secondsToNextShot = 0;
    }
    void Cancel() { _shotsLeft = 0; }
    void Reset() { _shotsLeft = 0, _secondsToNextShot = 0; }
    // Counts one shot. If isEndless is true, one more shot always remains.
    void CountShot(bool isEndless) {
        _shotsLeft = isEndless ? 1 : _shotsLeft - 1;
        _secondsToNextShot += Interval();
    }
    // Reduces the time until the next shot by seconds. If a frame lasts longer than this time, the next interval is shortened by the excess, but by
    // at most one interval. The excess is dropped while the weapon reloads and after the last shot.
    void Wait(float seconds, bool isReloading) {
        if (_secondsToNextShot <= 0) return;
        _secondsToNextShot -= seconds;
        if (_secondsToNextShot < 0) _secondsToNextShot = !isReloading && _shotsLeft > 0 ? std::max(_secondsToNextShot, -Interval()) : 0;
    }

private:
    const Orvo::Modifiers::IntModifiableVariable& _size;
    const Orvo::Modifiers::FloatModifiableVariable& _speed;
    float _secondsPerShot = 0;
    int _shotsLeft = 0;
    float _secondsToNextShot = 0;
};

}  // namespace Entities::Level
