#pragma once

#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

class APersistentSaveNode;

// Lets its nodes' changes become its own.
template <class Self>
class SaveNodeParent {
protected:
    // Twice is the same as once; none is passed over.
    void RegisterNode(APersistentSaveNode* node);
    void UnregisterNode(APersistentSaveNode* node);

    // Any list of pointers, or a map to them.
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

// A part of a large saved value. It reports a change by SetDirty, and its parents pass that on up to the root.
class APersistentSaveNode : public Engine::Tracked, public SaveNodeParent<APersistentSaveNode> {
public:
    APersistentSaveNode() = default;
    APersistentSaveNode(const APersistentSaveNode&) = delete;  // its nodes report to this one
    ~APersistentSaveNode() override = default;

    // Nobody hears it before the node is registered.
    void SetDirty(DirtyFlag flag) { _listeners.Call(flag); }

    using DirtyFlagListener = Engine::Action<DirtyFlag>;
    void AddDirtyFlagChangeListener(DirtyFlagListener listener) { _listeners.Add(std::move(listener)); }
    void RemoveDirtyFlagChangeListener(const DirtyFlagListener& listener) { _listeners.Remove(listener); }

    // Where a node registers nodes of its own, and lets go of them.
    virtual void OnRegistered() {}
    virtual void OnUnregistered() {}

private:
    Engine::Listeners<DirtyFlagListener> _listeners;
};

// The value of a tree variable.
class APersistentSaveRoot : public APersistentVariableSaveObjectDirty, public SaveNodeParent<APersistentSaveRoot> {
public:
    // Where it registers its nodes. Comes whenever the variable has taken this root, with its values or its defaults.
    virtual void Initialize() {}
};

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
