/*
 * Passes UI events up a tree in which a node can have several parents. An event that reaches a
 * node goes to its handler and then on to its parents, unless the handler stops it. A link is
 * stored on both sides, in the child list of the parent and in the parent list of the child, so
 * both must change together.
 */
#include "framework/ui/view/EventBehaviour.h"

namespace Orvo::View {

void EventBehaviour::SendGameEvent(std::string_view eventID, const std::any& param, bool skipSelfHandle) {
    skipSelfHandle ? SendToParents(eventID, param) : SendGameEventInternal(eventID, param);
}

void EventBehaviour::SendGameEventInternal(std::string_view eventID, const std::any& param) {
    // An unlink request ends at the direct parent and doesn't reach HandleGameEvent.
    if (eventID == UNLINK_REQUEST_EVENT) {
        if (auto* child = std::any_cast<EventBehaviour*>(&param)) RemoveChildBehaviour(*child);
        return;
    }
    bool stopPropagation = false;
    HandleGameEvent(eventID, stopPropagation, param);
    if (!stopPropagation) SendToParents(eventID, param);
}

void EventBehaviour::SendToParents(std::string_view eventID, const std::any& param) {
    if (_eventParents.size() == 1) {
        if (EventBehaviour* parent = _eventParents.front().Get()) parent->SendGameEventInternal(eventID, param);
        return;
    }
    // Loops over a copy, because an unlink request makes the parents erase themselves from
    // _eventParents meanwhile.
    for (const auto& parent : Nodes(_eventParents)) {
        if (parent) parent->SendGameEventInternal(eventID, param);
    }
}

bool EventBehaviour::AddChildBehaviour(EventBehaviour& child) {
    if (std::ranges::count(child._eventParents, this) > 0) return false;
    _childEventBehaviors.emplace_back(&child);
    child._eventParents.emplace_back(this);
    return true;
}

void EventBehaviour::RemoveChildBehaviour(EventBehaviour* child) {
    if (!child || std::erase(_childEventBehaviors, child) == 0) return;
    std::erase(child->_eventParents, this);
}

void EventBehaviour::RemoveFromParent() { SendToParents(UNLINK_REQUEST_EVENT, static_cast<EventBehaviour*>(this)); }

void EventBehaviour::OnDestroy() {
    RemoveFromParent();
    for (const auto& child : std::exchange(_childEventBehaviors, {})) {
        if (child) std::erase(child->_eventParents, this);
    }
    Component::OnDestroy();
}

}  // namespace Orvo::View
