#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Orvo::Tutorials {

// Covers the object that the player must touch, and forwards the touch to it.
class TutorialPointerEventListener : public Engine::Component,
                                     public Engine::IPointerDownHandler,
                                     public Engine::IPointerUpHandler,
                                     public Engine::IPointerClickHandler {
public:
    // Forwards touches until the player has made the gesture. Then calls onDone once.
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

// Covers the object that the player must drag, forwards the drag to it, and reports whether it ended over the target.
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
