#pragma once

#include <span>
#include <vector>

#include "engine/objects/DataSheet.h"

namespace Orvo::Utils {

// Base of the parameters that logic nodes evaluate. Nodes cast it to the derived class that they expect.
struct LogicParams {
    virtual ~LogicParams() = default;
    static const LogicParams EMPTY;
};

class ILogicState {
public:
    virtual ~ILogicState() = default;
    virtual bool GetState(const LogicParams& parameters) const = 0;
};

enum class LogicGate { AND = 0, OR = 1, XOR = 2, NAND = 3, NOR = 4, XNOR = 5, TRUE = 6, FALSE = 7 };

// Combines several states with a logic gate and stops as soon as the result is known. XOR is true if exactly one input is true. Without
// inputs, AND, OR and XOR are false.
namespace LogicGates {

using Inputs = std::span<const ILogicState* const>;

bool GetState(LogicGate gate, Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
bool AND(Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
bool OR(Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
bool XOR(Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);

}  // namespace LogicGates

// A logical state that designers build from other nodes.
class BaseLogicNode : public Engine::DataSheet, public ILogicState {};

class GateLogicNode : public BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<GateLogicNode>& type);

    LogicGate Gate = LogicGate::AND;
    std::vector<Engine::Ref<BaseLogicNode>> Inputs;

    // Combines the states of all inputs. If the inputs contain this node itself, logs an error and counts that input as false.
    bool GetState(const LogicParams& parameters) const override;

private:
    mutable bool _isEvaluating = false;
};

// A node without inputs that returns the state of Logic.
template <class TLogicNode>
class SingleLogicNode : public BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<SingleLogicNode>& type) { type.template Field<&SingleLogicNode::Logic>(); }

    TLogicNode Logic;

    bool GetState(const LogicParams& parameters) const override { return Logic.GetState(parameters); }
};

}  // namespace Orvo::Utils
