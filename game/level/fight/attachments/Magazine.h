#pragma once

#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Entities::Level {

// Counts the rounds that a weapon has left, and the time until it is reloaded. A weapon with size 0 never reloads.
class Magazine {
public:
    // size and reloadTime are stats of the weapon, which must outlive this object.
    Magazine(const Orvo::Modifiers::IntModifiableVariable& size, const Orvo::Modifiers::FloatModifiableVariable& reloadTime)
        : _size(size), _reloadTime(reloadTime) {}

    int MaxRounds() const { return std::max(_size.CurrentValue(), 0); }
    float SecondsToReload() const { return std::max(_reloadTime.CurrentValue(), 0.0f); }
    int Rounds() const { return _roundCount; }
    float ReloadLeft() const { return _reloadLeft; }
    bool IsReloading() const { return _reloadLeft > 0; }

    void Refill() {
        _roundCount = MaxRounds();
        _reloadLeft = 0;
    }
    // Uses one round. Returns true if it was the last one and the weapon must reload now.
    bool UseRound() {
        if (MaxRounds() < 1) return false;
        _roundCount = std::max(std::min(_roundCount, MaxRounds()) - 1, 0);
        if (_roundCount > 0) return false;
        _reloadLeft = SecondsToReload();
        if (!IsReloading()) Refill();
        return IsReloading();
    }
    // Continues to reload for this number of seconds. Returns true if reloading is finished.
    bool Reload(float seconds) {
        _reloadLeft -= seconds;
        return _reloadLeft <= 0;
    }

private:
    const Orvo::Modifiers::IntModifiableVariable& _size;
    const Orvo::Modifiers::FloatModifiableVariable& _reloadTime;
    int _roundCount = 0;
    float _reloadLeft = 0;
};

}  // namespace Entities::Level
