#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"

namespace Orvo::Debugging::Cheats {

// An element that can be selected. Its toggle is only visible while the developer selects entries.
class CheatsBaseToggle : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatsBaseToggle>& type);

    Engine::Toggle* SelectionModeToggle() const { return _selectionModeToggle.Get(); }
    bool SelectionModeEnabled() const { return _selectionModeEnabled; }
    void SetSelectionModeEnabled(bool enabled);
    bool IsSelected() const { return _selectionModeToggle->IsOn(); }
    void SetSelected(bool selected);  // selects or deselects the element; notifies listeners even if that changes nothing
    Engine::Signal<CheatsBaseToggle&> OnToggleChangeEvent;

protected:
    void OnCreate() override;
    virtual void HandleSelectionChange(bool) {}
    virtual void HandleSelectionModeChange(bool) {}
    void RefreshGraphic() const;

private:
    void OnToggled(bool value);

    Engine::Ref<Engine::Toggle> _selectionModeToggle;
    bool _selectionModeEnabled = false;
};

// Moves an object when it is dragged.
class SimpleDragHandler : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IDragHandler, public Engine::IEndDragHandler {
public:
    static void Describe(Engine::TypeBuilder<SimpleDragHandler>& type);

    Engine::RectTransform* MoveTransform() const { return _moveTransform.Get(); }
    // Returns true if the object can be dragged. Otherwise the elements below it receive the touches.
    bool DragEnabled() const { return _dragGraphic->IsRaycastTarget(); }
    void SetDragEnabled(bool enabled) { _dragGraphic->SetRaycastTarget(enabled); }
    Engine::Signal<> OnDragEnded;

    void OnBeginDrag(Engine::PointerEvent&) override {}
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent&) override { OnDragEnded.Dispatch(); }

private:
    Engine::Ref<Engine::RectTransform> _moveTransform;
    Engine::Ref<Engine::Graphic> _dragGraphic;
};

// Changes a value in steps when the player drags to the left or right.
class Spinner : public Engine::Selectable, public Engine::IBeginDragHandler, public Engine::IDragHandler {
public:
    static void Describe(Engine::TypeBuilder<Spinner>& type);
    Engine::EngineEvent<> OnSpinIncrement;
    Engine::EngineEvent<> OnSpinDecrement;

    void OnBeginDrag(Engine::PointerEvent&) override { _dragged = 0; }
    void OnDrag(Engine::PointerEvent& event) override;

private:
    float _dragThreshold = 20;  // the distance in pixels that the pointer must be dragged for one step
    float _dragged = 0;         // the distance in pixels that the pointer was dragged since the last step
};

// A number that can be typed, or changed by dragging.
class NumberSpinnerInputField : public Engine::InputField, public Engine::IDragHandler {
public:
    static void Describe(Engine::TypeBuilder<NumberSpinnerInputField>& type);
    Engine::Signal<double> Spun;  // dispatched while the player drags; the argument is the number of steps

    void OnDrag(Engine::PointerEvent& event) override;

private:
    float _dragSensitivity = 0.01f;  // the number of steps for each dragged pixel
    float _steps = 0;                // the fraction of a step that the pointer was dragged since the last one
};

}  // namespace Orvo::Debugging::Cheats
