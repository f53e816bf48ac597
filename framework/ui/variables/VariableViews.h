#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/Fwd.h"
#include "framework/saving/containers/ABasePersistentVariable.h"
#include "framework/ui/view/AViewBehaviour.h"

// UI components that display or change a variable, so that designers need no code for it.
namespace Orvo::DataStructures {

template <class T>
class ASetVariableValueOnClick : public Engine::Component, public Engine::IPointerClickHandler {
public:
    static void Describe(auto& type) { type.template Fields<&ASetVariableValueOnClick::_variable, &ASetVariableValueOnClick::_valueToSet>(); }
    void OnPointerClick(Engine::PointerEvent&) override {
        if (_variable) Saving::SavedVariablesExtensions::SetValueAndDirty(*_variable, _valueToSet, Saving::DirtyFlag::Manual);
    }

private:
    Engine::Ref<AVariable<T>> _variable;
    T _valueToSet{};
};
class SetBoolVariableValueOnClick : public ASetVariableValueOnClick<bool> {};
class SetIntVariableValueOnClick : public ASetVariableValueOnClick<int> {};

enum class ViewBehaviourEvent { OnShow = 0, OnHide = 1 };

// Sets a variable when the view is shown or hidden, for example to store that a window was opened once.
template <class T>
class AViewBehaviourVariableSetter : public View::AViewBehaviour {
public:
    static void Describe(auto& type) {
        type.template Base<AViewBehaviour>();
        type.template Fields<&AViewBehaviourVariableSetter::_variable, &AViewBehaviourVariableSetter::_eventType,
                             &AViewBehaviourVariableSetter::_setTo>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        _hasBeenVisible = true;
        if (_eventType == ViewBehaviourEvent::OnShow) Set();
    }
    void OnHide() override {
        if (_eventType == ViewBehaviourEvent::OnHide && _hasBeenVisible) Set();
        AViewBehaviour::OnHide();
    }

private:
    void Set() const {
        if (_variable) Saving::SavedVariablesExtensions::SetValueAndDirty(*_variable, _setTo, Saving::DirtyFlag::OnEndOfFrame);
    }

    Engine::Ref<AVariable<T>> _variable;
    ViewBehaviourEvent _eventType = ViewBehaviourEvent::OnShow;
    T _setTo{};
    bool _hasBeenVisible = false;
};
class ViewBehaviourBoolVariableSetter : public AViewBehaviourVariableSetter<bool> {};

// Switches a variable when its button is clicked, and shows the current value even if other code changes it. Without a button, it only shows the
// value.
class BoolVariableToggleButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoolVariableToggleButton>& type);
    StateControls::AToggleableBehaviour* Toggle() const { return _toggle.Get(); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void HandleOnValueChanged(AVariable<bool>& variable);
    void OnButtonClicked();

    Engine::Ref<AVariable<bool>> _boolVariable;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

// Shows the value of a variable as text.
class VariableDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VariableDisplay>& type);
    void SetText(std::string_view text);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void UpdateValue(AVariable<>& variable);

    Engine::Ref<Engine::Text> _textField;
    bool _useTextAdditions = false;
    std::string _prefix;
    std::string _suffix;
    Engine::Ref<AVariable<>> _propertyToDisplay;
    std::string _formatString;
};

}  // namespace Orvo::DataStructures
