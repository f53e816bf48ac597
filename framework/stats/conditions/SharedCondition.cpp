/*
 * Evaluates a condition that lives in a shared asset, under the guard of that asset.
 */
#include "framework/stats/conditions/SharedCondition.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

bool SharedCondition::Evaluate() const {
    if (!_shared || !_shared->Condition) return false;
    // The guard belongs to the asset, so all references to it count together. If the condition
    // contains itself, the ninth nested call exceeds the limit of 8, and the whole chain returns
    // false.
    return _shared->_guard.Run(_shared->Name(), [this] { return _shared->Condition->Evaluate(); });
}

void SharedConditionSO::Describe(Engine::TypeBuilder<SharedConditionSO>& type) {
    type.Field<&SharedConditionSO::Condition>().Needed("Condition missing!");
}

void SharedCondition::Describe(Engine::TypeBuilder<SharedCondition>& type) {
    type.Field<&SharedCondition::_shared>().FormerName("conditionSO").Needed("Condition missing!");
}

}  // namespace Orvo::Conditions
