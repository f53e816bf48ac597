#pragma once

#include "engine/objects/Tracked.h"

namespace Orvo::Conditions {

// A condition that designers configure, such as "a feature is unlocked" or "the player has enough coins". It is evaluated on demand and
// doesn't report changes; use an IRequirement to follow changes.
class ICondition : public Engine::Tracked {
public:
    virtual bool Evaluate() const = 0;
};

namespace ConditionExtensions {

// Returns whether the condition is met. A null condition counts as met.
template <class Condition>
bool TryEvaluate(const Condition& condition) {
    return !condition || condition->Evaluate();
}

}  // namespace ConditionExtensions

}  // namespace Orvo::Conditions
