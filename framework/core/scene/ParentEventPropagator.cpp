/*
 * Collects the handlers above this object once, in one list per event type, and forwards each
 * incoming event to the matching list. If the object is moved under another parent later, the
 * lists still refer to the handlers found at creation.
 */
#include "framework/core/scene/ParentEventPropagator.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

using Engine::PointerEvent;

namespace {

template <class Handler>
void FindAbove(const Engine::Component& self, std::vector<Engine::Ref<Handler>>& handlers) {
    const Engine::StageObject* parent = self.GetObject().Parent();  // handlers on the same object receive the event anyway
    // An object without a parent keeps empty lists, and its events are passed to nobody.
    if (!parent) return;
    for (Handler* handler : parent->GetComponentsInParent<Handler>()) {
        // Skips other propagators, since they would notify the same handlers again.
        if (!Engine::Is<ParentEventPropagator>(handler)) handlers.emplace_back(handler);
    }
}

// Takes the method as a member pointer so that one loop serves all four event types. The handlers
// receive the same event object one after another, so a change made by one is visible to the next.
template <class Handler>
void PassOn(const std::vector<Engine::Ref<Handler>>& handlers, void (Handler::*handle)(PointerEvent&), PointerEvent& event) {
    for (const Engine::Ref<Handler>& handler : handlers) {
        // References that are empty by now are skipped.
        if (handler) ((*handler).*handle)(event);
    }
}

const Engine::Described<ParentEventPropagator> described;

}  // namespace

void ParentEventPropagator::OnCreate() {
    FindAbove(*this, _parentBeginDragHandlers);
    FindAbove(*this, _parentDragHandlers);
    FindAbove(*this, _parentEndDragHandlers);
    FindAbove(*this, _parentPointerClickHandlers);
}

void ParentEventPropagator::OnBeginDrag(PointerEvent& event) { PassOn(_parentBeginDragHandlers, &IBeginDragHandler::OnBeginDrag, event); }
void ParentEventPropagator::OnDrag(PointerEvent& event) { PassOn(_parentDragHandlers, &IDragHandler::OnDrag, event); }
void ParentEventPropagator::OnEndDrag(PointerEvent& event) { PassOn(_parentEndDragHandlers, &IEndDragHandler::OnEndDrag, event); }
void ParentEventPropagator::OnPointerClick(PointerEvent& event) { PassOn(_parentPointerClickHandlers, &IPointerClickHandler::OnPointerClick, event); }

}  // namespace Entities::Utils
