#pragma once

#include <any>

#include "engine/objects/StageObject.h"

namespace Orvo::View {

// A node of the tree in which events of the UI climb, such as a click or the wish to be closed, until somebody consumes
// them.
class EventBehaviour : public Engine::Component {
public:
    static constexpr std::string_view UNLINK_REQUEST_EVENT = "__UNLINK__";

    // Starts an event here, or at the parents.
    void SendGameEvent(std::string_view eventID, const std::any& param = {}, bool skipSelfHandle = false);
    // Overridden by whoever consumes events of its own.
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
