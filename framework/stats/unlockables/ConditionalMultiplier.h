#pragma once

#include <algorithm>
#include <memory>

#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Utils {

// Counts while its requirement is met, and always where it has none.
class ConditionalMultiplier {
public:
    using ARequirement = Orvo::Unlockables::ARequirement;
    static void Describe(Engine::TypeBuilder<ConditionalMultiplier>& type);

    ARequirement* Requirement() const { return _requirement.get(); }
    float Multiplier() const { return _multiplier; }

    bool IsConditionMet() const { return !_requirement || _requirement->Evaluate(); }
    float GetMultiplier() const { return std::max(0.f, _multiplier); }
    float GetEffectiveMultiplier() const { return IsConditionMet() ? GetMultiplier() : 1; }

    // To be told when it may have changed; none where it never does.
    Engine::Signal<>* StateChangedSignal() const { return _requirement ? &_requirement->StateChangedSignal() : nullptr; }
    void RegisterListeners() const;
    void UnregisterListeners() const;

private:
    std::unique_ptr<ARequirement> _requirement;
    float _multiplier = 0;
};

}  // namespace Entities::Utils
