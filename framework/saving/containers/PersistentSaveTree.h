#pragma once

#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

class APersistentSaveNode;

// The base of objects with child nodes. If the dirty flag of a child node is set, the flag of the parent is also set.
template <class Self>
class SaveNodeParent {
protected:
    // Adds a child node, so that its changes are saved. Does nothing if node is null. If the node is already registered, only calls its OnRegistered
    // function again.
    void RegisterNode(APersistentSaveNode* node);
    void UnregisterNode(APersistentSaveNode* node);

    // Add or remove several child nodes. `nodes` is a list of pointers, or a map with pointers as values.
    template <class Nodes>
    void RegisterNodes(const Nodes& nodes) {
        for (const auto& node : nodes) RegisterNode(In(node));
    }
    template <class Nodes>
    void UnregisterNodes(const Nodes& nodes) {
        for (const auto& node : nodes) UnregisterNode(In(node));
    }

private:
    template <class Node>
    static auto* In(const Node& node) {
        if constexpr (requires { node.second; }) return In(node.second);
        else return node ? &*node : nullptr;
    }
};

// A part of a large saved value. Call SetDirty after a change: the node's parents pass the flag on to the variable.
class APersistentSaveNode : public Engine::Tracked, public SaveNodeParent<APersistentSaveNode> {
public:
    APersistentSaveNode() = default;
    APersistentSaveNode(const APersistentSaveNode&) = delete;  // because child nodes refer to this object
    ~APersistentSaveNode() override = default;

    // Passes the flag on to the parent node. Has no effect before this node is registered.
    void SetDirty(DirtyFlag flag) { _listeners.Call(flag); }

    using DirtyFlagListener = Engine::Action<DirtyFlag>;
    void AddDirtyFlagChangeListener(DirtyFlagListener listener) { _listeners.Add(std::move(listener)); }
    void RemoveDirtyFlagChangeListener(const DirtyFlagListener& listener) { _listeners.Remove(listener); }

    // Called when the node was added to its parent or removed from it. A node with child nodes must override both functions, and register or
    // unregister its child nodes there.
    virtual void OnRegistered() {}
    virtual void OnUnregistered() {}

private:
    Engine::Listeners<DirtyFlagListener> _listeners;
};

// The root of a tree of nodes, which is the value of a variable.
class APersistentSaveRoot : public APersistentVariableSaveObjectDirty, public SaveNodeParent<APersistentSaveRoot> {
public:
    // Registers the child nodes. Called after the values were read, set or reset to their defaults.
    virtual void Initialize() {}
};

// A variable for a tree of nodes:
//
//     class BuildingsVariable : public APersistentTreeVariable<BuildingsSave> {};
template <class TRoot>
class APersistentTreeVariable : public APersistentVariableDirty<TRoot> {
protected:
    void OnValueReplaced() override {
        APersistentVariableDirty<TRoot>::OnValueReplaced();
        if (this->_value) this->_value->Initialize();
    }
};

template <class Self>
void SaveNodeParent<Self>::RegisterNode(APersistentSaveNode* node) {
    if (!node) return;
    APersistentSaveNode::DirtyFlagListener report(static_cast<Self*>(this), &Self::SetDirty);
    node->RemoveDirtyFlagChangeListener(report);
    node->AddDirtyFlagChangeListener(report);
    node->OnRegistered();
}

template <class Self>
void SaveNodeParent<Self>::UnregisterNode(APersistentSaveNode* node) {
    if (!node) return;
    node->RemoveDirtyFlagChangeListener({static_cast<Self*>(this), &Self::SetDirty});
    node->OnUnregistered();
}

}  // namespace Orvo::Saving
