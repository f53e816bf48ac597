#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "framework/core/presentation/tweens/TweenSequence.h"

namespace Orvo::CustomUI {

// An additional effect when the state of a button changes, for example when it is pressed or disabled.
class ASelectableTransition {
public:
    virtual ~ASelectableTransition() = default;
    virtual void DoStateTransition(Engine::SelectionState state, bool instant) = 0;
};

template <class TSelectable>
class AnEnhanced : public TSelectable {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<TSelectable>();
        type.template Field<&Kind::CustomTransition>();
    }

    std::unique_ptr<ASelectableTransition> CustomTransition;

protected:
    void DoStateTransition(Engine::SelectionState state, bool instant) override {
        TSelectable::DoStateTransition(state, instant);
        if (CustomTransition) CustomTransition->DoStateTransition(state, instant);
    }
};
class EnhancedButton : public AnEnhanced<Engine::Button> {};
class EnhancedToggle : public AnEnhanced<Engine::Toggle> {};

// Defines an animation for each state. Several buttons can share it.
class TweenSelectableTransitionPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TweenSelectableTransitionPreset>& type);
    const Tweening::TweenSequence& GetTweenSequenceByState(Engine::SelectionState state) const;

private:
    Tweening::TweenSequence _normal, _highlighted, _pressed, _selected, _disabled;
};

// Plays the animations of a TweenSelectableTransitionPreset, even while the game is paused.
class TweenSelectableTransition : public ASelectableTransition, public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<TweenSelectableTransition>& type);
    void DoStateTransition(Engine::SelectionState state, bool instant) override;

private:
    Engine::Ref<TweenSelectableTransitionPreset> _preset;
    Tweening::TweenObjectReferenceValueSet _references;  // the objects of this button that the preset animates
    Engine::Ref<Engine::Tween> _playing;
};

}  // namespace Orvo::CustomUI
