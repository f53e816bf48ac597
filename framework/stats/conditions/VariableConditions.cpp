#include "framework/stats/conditions/VariableConditions.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

static const Engine::Described<BoolVariableCondition, IntVariableCondition> described;

}  // namespace Orvo::Conditions
