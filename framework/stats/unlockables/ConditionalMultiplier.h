#pragma once

#include <algorithm>
#include <memory>

#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Utils {

// A multiplier that applies while its requirement is met, or always if it has none.
class ConditionalMultiplier {
public:
    using ARequirement = Orvo::Unlockables::ARequirement;
    static void Describe(Engine::TypeBuilder<ConditionalMultiplier>& type);

    ARequirement* Requirement() const { return _requirement.get(); }
    float Multiplier() const { return _multiplier; }

    bool IsConditionMet() const { return !_requirement || _requirement->Evaluate(); }
    float GetMultiplier() const { return std::max(0.f, _multiplier); }
    float GetEffectiveMultiplier() const { return IsConditionMet() ? GetMultiplier() : 1; }

    // Notifies the follower when the requirement changes. Does nothing if there is no requirement.
    void AddFollower(const Engine::Action<>& follower) const {
        if (_requirement) _requirement->AddFollower(follower);
    }

private:
    std::unique_ptr<ARequirement> _requirement;
    float _multiplier = 0;
};

}  // namespace Entities::Utils
