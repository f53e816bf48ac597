#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/ScriptableID.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// A state of a multi-view. This is a part of the UI with several states, such as the panels of a level in each of its phases. A
// MultiViewMasterController stores the current state, and the AMultiViewComponents below it show, hide or move their objects accordingly.
class MultiViewStateID : public DataStructures::ScriptableID {};
class MultiViewDefinition : public DataStructures::ScriptableIDCollection<MultiViewStateID> {};

class MultiViewMasterController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<MultiViewMasterController>& type);

    MultiViewStateID* CurrentState() const { return _currentState.Get(); }
    // Changes the current state and notifies all components, even if the state is the same as before.
    void SetState(MultiViewStateID* state, bool immediately = false);
    void SetPreviousState(bool immediately = false) { SetState(_prevState.Get(), immediately); }
    MultiViewDefinition* Definition() const { return _definition.Get(); }

    Engine::Signal<MultiViewStateID*, bool> SetViewStateSignal;  // sent to the components; the bool is true if they must change without an animation
    Engine::Signal<MultiViewStateID*> ViewStateChangedSignal;

protected:
    void OnStart() override;

private:
    bool _iterateAllStatesOnInit = false;  // if true, applies all states once, for components that only react to changes
    Engine::Ref<MultiViewStateID> _defaultState;
    Engine::Ref<MultiViewDefinition> _definition;
    Engine::Ref<MultiViewStateID> _currentState;
    Engine::Ref<MultiViewStateID> _prevState;
};

// Changes the state when the button on its object is clicked.
class ChangeMultiViewStateButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChangeMultiViewStateButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClick();

    Engine::Ref<MultiViewMasterController> _masterController;
    Engine::Ref<MultiViewStateID> _targetState;
    bool _changeImmediately = false;
};

// The base of components that react to the state. They are notified while they are linked to their parent view, even if they are hidden.
class AMultiViewComponent : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AMultiViewComponent>& type);
    void OnLinked(View::IParentViewBehaviour* parentView) override;
    void OnUnlinked() override;

protected:
    virtual void OnSetViewState(MultiViewStateID* state, bool immediately) = 0;

private:
    Engine::Ref<MultiViewMasterController> _masterController;
};

}  // namespace Orvo::CustomUI
