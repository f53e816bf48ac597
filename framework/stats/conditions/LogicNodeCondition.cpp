#include <memory>

#include "engine/types/Type.h"
#include "framework/core/numbers/LogicGates.h"
#include "framework/stats/conditions/ABoolCondition.h"

namespace Orvo::Conditions {

// Holds while a logic node is true. A node can be a gate, which combines other nodes, for example to "exactly one of these".
class LogicNodeCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<LogicNodeCondition>& type) {
        type.Base<ABoolCondition>();
        type.Field<&LogicNodeCondition::_node>().Needed();
    }

protected:
    bool GetValue() const override { return _node && _node->GetState(Utils::LogicParams::EMPTY); }

private:
    Engine::Ref<Utils::BaseLogicNode> _node;
};

// Provides the value of a condition as the input of a gate.
class ConditionLogicNode : public Utils::BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<ConditionLogicNode>& type) { type.Field<&ConditionLogicNode::_condition>().Needed(); }
    bool GetState(const Utils::LogicParams&) const override { return _condition && _condition->Evaluate(); }

private:
    std::unique_ptr<ICondition> _condition;
};

}  // namespace Orvo::Conditions
