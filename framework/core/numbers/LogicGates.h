#pragma once

#include <span>
#include <vector>

#include "engine/objects/DataSheet.h"

namespace Orvo::Utils {

// What a tree of logic nodes is asked about. A node reads what it knows of from a derived class.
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

// Joins several answers to one, asking no more of them than it needs. XOR wants exactly one to be true. Without inputs
// AND, OR and XOR are false.
class LogicGates {
public:
    using Inputs = std::span<const ILogicState* const>;

    static bool GetState(LogicGate gate, Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
    static bool AND(Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
    static bool OR(Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
    static bool XOR(Inputs inputs, const LogicParams& parameters = LogicParams::EMPTY);
};

// A truth that designers build from others.
class BaseLogicNode : public Engine::DataSheet, public ILogicState {};

class GateLogicNode : public BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<GateLogicNode>& type);

    LogicGate Gate = LogicGate::AND;
    std::vector<Engine::Ref<BaseLogicNode>> Inputs;

    // False, and an error, where its inputs lead back to it.
    bool GetState(const LogicParams& parameters) const override;

private:
    mutable bool _isAsked = false;
};

// A leaf of the tree, which asks whatever has a GetState.
template <class TLogicNode>
class SingleLogicNode : public BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<SingleLogicNode>& type) { type.template Field<&SingleLogicNode::Logic>(); }

    TLogicNode Logic;

    bool GetState(const LogicParams& parameters) const override { return Logic.GetState(parameters); }
};

}  // namespace Orvo::Utils
