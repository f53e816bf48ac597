#pragma once

#include "engine/Fwd.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/stats/conditions/ActivationRules.h"

namespace Orvo::Conditions {

// The base of conditions that compare a bool with the value that designers expect:
//
//     class TutorialActiveCondition : public ABoolCondition {
//         bool GetValue() const override { return ...; }
//     };
class ABoolCondition : public virtual ICondition {
public:
    static void Describe(Engine::TypeBuilder<ABoolCondition>& type);
    bool Evaluate() const override { return GetValue() == (_activationRule == BoolActivationRule::IsTrue); }

protected:
    virtual bool GetValue() const = 0;

    BoolActivationRule _activationRule = BoolActivationRule::IsTrue;  // IsFalse inverts the result
};

}  // namespace Orvo::Conditions
