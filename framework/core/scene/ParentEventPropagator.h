#pragma once

#include "engine/input/Pointer.h"

namespace Entities::Utils {

// Hands drags and clicks on to everyone above who wants them, so that an item reacts to a tap while its list still
// scrolls. Who that is gets settled when the component is created.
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
