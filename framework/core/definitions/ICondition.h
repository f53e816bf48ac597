#pragma once

#include "engine/objects/Tracked.h"

namespace Orvo::Conditions {

// A truth test that designers set up: is the feature open, has the player enough coins? It keeps nothing between two
// calls and tells nobody of a change; what has to be watched is an IRequirement.
class ICondition : public Engine::Tracked {
public:
    virtual bool Evaluate() const = 0;
};

class ConditionExtensions {
public:
    // Where there is no condition, nothing stands in the way.
    template <class Condition>
    static bool TryEvaluate(const Condition& condition) {
        return !condition || condition->Evaluate();
    }
};

}  // namespace Orvo::Conditions
