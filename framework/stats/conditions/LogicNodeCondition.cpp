#include "framework/stats/conditions/LogicNodeCondition.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

bool LogicNodeCondition::GetValue() const { return _node && _node->GetState(Utils::LogicParams::EMPTY); }

void LogicNodeCondition::Describe(Engine::TypeBuilder<LogicNodeCondition>& type) {
    type.Base<ABoolCondition>();
    type.Field<&LogicNodeCondition::_node>().Needed();
}
void ConditionLogicNode::Describe(Engine::TypeBuilder<ConditionLogicNode>& type) { type.Field<&ConditionLogicNode::_condition>().Needed(); }

}  // namespace Orvo::Conditions
