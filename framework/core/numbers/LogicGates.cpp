/*
 * Evaluates gates over lists of states, which can be nodes with inputs of their own. A
 * GateLogicNode collects its inputs as plain pointers and hands them to LogicGates::GetState,
 * which asks them with the same parameters, so that a call works its way down the nodes. NAND, NOR
 * and XNOR negate the other three gates and are therefore true without inputs.
 */
#include "framework/core/numbers/LogicGates.h"

#include <algorithm>
#include <stdexcept>

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

const LogicParams LogicParams::EMPTY;

namespace {
const Engine::Described<GateLogicNode> described;
}

void GateLogicNode::Describe(Engine::TypeBuilder<GateLogicNode>& type) { type.Fields<&GateLogicNode::Gate, &GateLogicNode::Inputs>(); }

bool LogicGates::GetState(LogicGate gate, Inputs inputs, const LogicParams& parameters) {
    switch (gate) {
        case LogicGate::AND: return AND(inputs, parameters);
        case LogicGate::OR: return OR(inputs, parameters);
        case LogicGate::XOR: return XOR(inputs, parameters);
        case LogicGate::NAND: return !AND(inputs, parameters);
        case LogicGate::NOR: return !OR(inputs, parameters);
        case LogicGate::XNOR: return !XOR(inputs, parameters);
        case LogicGate::TRUE: return true;
        case LogicGate::FALSE: return false;
    }
    throw std::out_of_range("Unknown LogicGate");
}

bool LogicGates::AND(Inputs inputs, const LogicParams& parameters) {
    // all_of is true for an empty list, so that case needs its own check.
    return !inputs.empty() && std::ranges::all_of(inputs, [&](auto* input) { return input->GetState(parameters); });
}

bool LogicGates::OR(Inputs inputs, const LogicParams& parameters) {
    return std::ranges::any_of(inputs, [&](auto* input) { return input->GetState(parameters); });
}

bool LogicGates::XOR(Inputs inputs, const LogicParams& parameters) {
    bool isAnyTrue = false;
    for (const ILogicState* input : inputs) {
        if (!input->GetState(parameters)) continue;
        if (isAnyTrue) return false;
        isAnyTrue = true;
    }
    return isAnyTrue;
}

bool GateLogicNode::GetState(const LogicParams& parameters) const {
    if (_isEvaluating) {
        Debug::LogError(fmt::format("The logic node {} contains itself as an input", Name()));
        return false;
    }
    // Clears the flag on every way out, even if an input or an unknown gate throws. Otherwise,
    // later calls would report a cycle.
    struct Turn {
        bool& isAsked;
        ~Turn() { isAsked = false; }
    } turn{_isEvaluating = true};
    std::vector<const ILogicState*> inputs;
    for (const Engine::Ref<BaseLogicNode>& input : Inputs) {
        // Empty references are left out instead of counting as false, so AND of a true input and
        // an empty one is true.
        if (input) inputs.push_back(&*input);
    }
    return LogicGates::GetState(Gate, inputs, parameters);
}

}  // namespace Orvo::Utils
