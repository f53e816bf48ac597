#pragma once

#include <any>

#include "engine/objects/StageObject.h"

namespace Orvo::View {

// A node in the event tree of the UI. Events, such as a click or a request to close, are passed from child to parent until a node handles them.
class EventBehaviour : public Engine::Component {
public:
    static constexpr std::string_view UNLINK_REQUEST_EVENT = "__UNLINK__";

    // Sends an event to this node, or directly to its parents if skipSelfHandle is set.
    void SendGameEvent(std::string_view eventID, const std::any& param = {}, bool skipSelfHandle = false);
    // Override this to handle events. Set stopPropagation to true if the parents shouldn't get the event.
    virtual void HandleGameEvent(std::string_view eventID, bool& stopPropagation, const std::any& param) { stopPropagation = false; }

    bool AddChildBehaviour(EventBehaviour& child);
    void RemoveChildBehaviour(EventBehaviour* child);
    void RemoveFromParent();

    template <class T>
    T* GetLastChildBehaviourOfType() const {
        for (auto child = _childEventBehaviors.rbegin(); child != _childEventBehaviors.rend(); ++child) {
            if (T* found = Engine::As<T>(*child)) return found;
        }
        return nullptr;
    }

protected:
    virtual void SendGameEventInternal(std::string_view eventID, const std::any& param);
    void SendToParents(std::string_view eventID, const std::any& param);
    void OnDestroy() override;

private:
    using Nodes = std::vector<Engine::Ref<EventBehaviour>>;
    Nodes _childEventBehaviors;
    Nodes _eventParents;
};

}  // namespace Orvo::View
