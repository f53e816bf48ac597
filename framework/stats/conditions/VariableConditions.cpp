#include "framework/stats/conditions/VariableConditions.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

static const Engine::Described<BoolVariableCondition> truth;
static const Engine::Described<IntVariableCondition> number;

}  // namespace Orvo::Conditions
