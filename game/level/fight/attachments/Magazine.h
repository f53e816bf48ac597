#pragma once

#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Entities::Level {

// The rounds that a weapon has left, and how long it takes to fill up again. Without a size there is nothing to reload.
class Magazine {
public:
    // Of its weapon, which has these stats.
    Magazine(const Orvo::Modifiers::IntModifiableVariable& size, const Orvo::Modifiers::FloatModifiableVariable& reloadTime)
        : _size(size), _reloadTime(reloadTime) {}

    int MaxRounds() const { return std::max(_size.CurrentValue(), 0); }
    float SecondsToReload() const { return std::max(_reloadTime.CurrentValue(), 0.0f); }
    int Rounds() const { return _rounds; }
    float ReloadLeft() const { return _reloadLeft; }
    bool IsReloading() const { return _reloadLeft > 0; }

    void Refill() {
        _rounds = MaxRounds();
        _reloadLeft = 0;
    }
    // True when that was the last one, and reloading begins.
    bool TakeRound() {
        if (MaxRounds() < 1) return false;
        _rounds = std::max(std::min(_rounds, MaxRounds()) - 1, 0);
        if (_rounds > 0) return false;
        _reloadLeft = SecondsToReload();
        if (!IsReloading()) Refill();
        return IsReloading();
    }
    // True when that was all that was missing.
    bool Reload(float seconds) {
        _reloadLeft -= seconds;
        return _reloadLeft <= 0;
    }

private:
    const Orvo::Modifiers::IntModifiableVariable& _size;
    const Orvo::Modifiers::FloatModifiableVariable& _reloadTime;
    int _rounds = 0;
    float _reloadLeft = 0;
};

}  // namespace Entities::Level
