#pragma once

#include <optional>
#include <string>

#include "engine/Fwd.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::Conditions {

// Holds if a string equals the one that designers set.
class AStringCondition : public virtual ICondition {
public:
    static void Describe(Engine::TypeBuilder<AStringCondition>& type);
    bool Evaluate() const override { return GetValue() == ActivationVal; }

    std::optional<std::string> ActivationVal;

protected:
    virtual std::optional<std::string> GetValue() const = 0;
};

}  // namespace Orvo::Conditions
