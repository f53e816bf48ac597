#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"

namespace Orvo::Debugging::Cheats {

// An element that can be chosen. Its toggle is there only while somebody chooses.
class CheatsBaseToggle : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatsBaseToggle>& type);

    Engine::Toggle* SelectionModeToggle() const { return _selectionModeToggle.Get(); }
    bool SelectionModeEnabled() const { return _selectionModeEnabled; }
    void SetSelectionModeEnabled(bool enabled);
    bool IsSelected() const { return _selectionModeToggle->IsOn(); }
    void SetSelected(bool selected);  // tells of it in any case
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

// Moves something that a finger drags.
class SimpleDragHandler : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IDragHandler, public Engine::IEndDragHandler {
public:
    static void Describe(Engine::TypeBuilder<SimpleDragHandler>& type);

    Engine::RectTransform* MoveTransform() const { return _moveTransform.Get(); }
    // What lies below gets the finger while it is off.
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

// Steps up and down as a finger is drawn to the right and to the left.
class Spinner : public Engine::Selectable, public Engine::IBeginDragHandler, public Engine::IDragHandler {
public:
    static void Describe(Engine::TypeBuilder<Spinner>& type);
    Engine::EngineEvent<> OnSpinIncrement;
    Engine::EngineEvent<> OnSpinDecrement;

    void OnBeginDrag(Engine::PointerEvent&) override { _way = 0; }
    void OnDrag(Engine::PointerEvent& event) override;

private:
    float _dragThreshold = 20;  // pixels for a step
    float _way = 0;             // that hasn't become a step yet
};

// A number that is typed, or changed by drawing a finger over it.
class NumberSpinnerInputField : public Engine::InputField, public Engine::IDragHandler {
public:
    static void Describe(Engine::TypeBuilder<NumberSpinnerInputField>& type);
    Engine::Signal<double> Spun;  // by so many steps

    void OnDrag(Engine::PointerEvent& event) override;

private:
    float _dragSensitivity = 0.01f;  // steps for a pixel
};

}  // namespace Orvo::Debugging::Cheats
