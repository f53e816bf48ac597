#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Orvo::Tutorials {

// Lies over what the player is to touch, and passes the touch on.
class TutorialPointerEventListener : public Engine::Component,
                                     public Engine::IPointerDownHandler,
                                     public Engine::IPointerUpHandler,
                                     public Engine::IPointerClickHandler {
public:
    // Until it has been touched in this way, which is told once.
    void Forward(Engine::StageObject& target, TutorialPointerClickEvent gesture, Engine::Action<> onDone);
    void RemoveAllListeners();

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnPointerClick(Engine::PointerEvent& event) override;

private:
    void Done();

    Engine::Ref<Engine::StageObject> _target;
    Engine::Ref<Engine::StageObject> _pressed;
    TutorialPointerClickEvent _gesture = TutorialPointerClickEvent::Click;
    Engine::Action<> _onDone;
};

// Lies over what the player is to drag somewhere, passes the drag on, and tells whether it ended where it should.
class TutorialDragHelper : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IDragHandler, public Engine::IEndDragHandler {
public:
    Utils::SafeSignal<> OnDragStart;
    Utils::SafeSignal<> OnDragSuccess;
    Utils::SafeSignal<> OnDragFailed;

    void AssignDragSubject(Engine::StageObject* subject, Engine::StageObject* target);
    bool IsDragOverTarget(const Engine::PointerEvent& event) const;

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

private:
    Engine::Ref<Engine::StageObject> _dragSubject;
    Engine::Ref<Engine::StageObject> _dragTarget;
};

}  // namespace Orvo::Tutorials
