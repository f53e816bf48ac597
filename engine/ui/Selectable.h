#pragma once

#include "engine/input/Pointer.h"
#include "engine/ui/Graphic.h"

namespace Engine {

enum class SelectionState { Normal = 0, Highlighted = 1, Pressed = 2, Selected = 3, Disabled = 4 };
enum class SelectableTransition { None = 0, ColorTint = 1, SpriteSwap = 2 };

// The colour of the target graphic in each state.
struct StateColors {
    Color normal{1, 1, 1, 1};
    Color highlighted{0.96f, 0.96f, 0.96f, 1};
    Color pressed{0.78f, 0.78f, 0.78f, 1};
    Color selected{1, 1, 1, 1};
    Color disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float fadeDuration = 0.1f;

    const Color& Of(SelectionState state) const;

    static void Describe(TypeBuilder<StateColors>& type);
};
struct StateSprites {  // the sprite in each state; if null, the graphic shows its own sprite
    Ref<Sprite> highlighted, pressed, selected, disabled;

    Sprite* Of(SelectionState state) const;

    static void Describe(TypeBuilder<StateSprites>& type);
};

// Disables an element while this object exists, independently of its other settings. For code that waits for the result of a tap.
class SelectableSleep {
public:
    explicit SelectableSleep(Selectable* sleeper);
    SelectableSleep(const SelectableSleep&) = delete;
    ~SelectableSleep();

private:
    Ref<Selectable> _sleeper;
};

// The base of buttons, toggles, sliders and other elements that players can use. It shows its state.
class Selectable : public Component,
                   public IPointerDownHandler,
                   public IPointerUpHandler,
                   public IPointerEnterHandler,
                   public IPointerExitHandler,
                   public ISelectHandler,
                   public IDeselectHandler {
public:
    static void Describe(TypeBuilder<Selectable>& type);

    // The element's own setting. IsInteractable also considers canvas groups and SelectableSleep.
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool IsInteractable() const;

    // Returns the graphic that shows the state. If no graphic is set, that is the graphic on the element's object.
    Graphic* TargetGraphic() const;
    SelectableTransition Transition() const { return _transition; }
    const StateColors& Colors() const { return _colors; }
    void SetColors(const StateColors& colors);
    const StateSprites& Sprites() const { return _sprites; }

    SelectionState State() const;
    void Select();
    // Shows the current state. Must be called when something has changed that may affect it.
    void Refresh(bool instant = false);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect(PointerEvent* event) override;
    void OnDeselect(PointerEvent* event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void DoStateTransition(SelectionState state, bool instant);
    bool CanAct() const { return IsActiveAndEnabled() && IsInteractable(); }

private:
    friend class SelectableSleep;

    bool _interactable = true;
    int _sleeps = 0;
    SelectableTransition _transition = SelectableTransition::ColorTint;
    Ref<Graphic> _targetGraphic;
    StateColors _colors;
    StateSprites _sprites;
    Ref<Tween> _fade;
    std::optional<SelectionState> _shown;
    bool _pointerInside = false;
    bool _pointerDown = false;
    bool _selected = false;
};

}  // namespace Engine
