#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "framework/core/presentation/tweens/TweenSequence.h"

namespace Orvo::CustomUI {

// What a button does beyond its usual change of colour or sprite when it is pressed, let go, disabled.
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

// An animation for each state, shared by all buttons that look alike.
class TweenSelectableTransitionPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TweenSelectableTransitionPreset>& type);
    const Tweening::TweenSequence& GetTweenSequenceByState(Engine::SelectionState state) const;

private:
    Tweening::TweenSequence _normal, _highlighted, _pressed, _selected, _disabled;
};

// Plays them, also while the game stands still.
class TweenSelectableTransition : public ASelectableTransition, public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<TweenSelectableTransition>& type);
    void DoStateTransition(Engine::SelectionState state, bool instant) override;

private:
    Engine::Ref<TweenSelectableTransitionPreset> _preset;
    Tweening::TweenObjectReferenceValueSet _references;  // what the preset moves on this button
    Engine::Ref<Engine::Tween> _playing;
};

}  // namespace Orvo::CustomUI
