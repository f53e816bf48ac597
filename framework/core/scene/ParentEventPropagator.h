#pragma once

#include "engine/input/Pointer.h"

namespace Entities::Utils {

// Passes drags and clicks on to all handlers above this object, so that a list can be scrolled by dragging a clickable item. The handlers
// are determined when the component is created.
class ParentEventPropagator : public Engine::Component,
                              public Engine::IBeginDragHandler,
                              public Engine::IDragHandler,
                              public Engine::IEndDragHandler,
                              public Engine::IPointerClickHandler {
public:
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnPointerClick(Engine::PointerEvent& event) override;

protected:
    void OnCreate() override;

private:
    std::vector<Engine::Ref<Engine::IBeginDragHandler>> _parentBeginDragHandlers;
    std::vector<Engine::Ref<Engine::IDragHandler>> _parentDragHandlers;
    std::vector<Engine::Ref<Engine::IEndDragHandler>> _parentEndDragHandlers;
    std::vector<Engine::Ref<Engine::IPointerClickHandler>> _parentPointerClickHandlers;
};

}  // namespace Entities::Utils
