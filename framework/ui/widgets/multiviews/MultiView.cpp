/*
 * Distributes the state of a multi-view from its controller to the components. A click or other
 * caller enters through SetState, which stores the state and then sends two signals, first to the
 * linked components and then to those who watch for changes. Components subscribe only between
 * OnLinked and OnUnlinked.
 */
#include "framework/ui/widgets/multiviews/MultiView.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Orvo::CustomUI {

void MultiViewMasterController::OnStart() {
    if (_iterateAllStatesOnInit && _definition) {
        // With states A, B and C and the default A, the components receive A, B, C, A, and C is
        // left as the previous state.
        for (const auto& state : _definition->Collection()) SetState(state.Get(), true);
    }
    SetState(_defaultState.Get(), true);
}

void MultiViewMasterController::SetState(MultiViewStateID* state, bool immediately) {
    // Repeating a state keeps the previous one: after A, B, B it is still A. Both fields are
    // updated before the signals, so listeners already see the new CurrentState.
    if (_currentState != state) _prevState = std::exchange(_currentState, state);
    SetViewStateSignal.Dispatch(state, immediately);
    ViewStateChangedSignal.Dispatch(state);
}

void ChangeMultiViewStateButton::OnCreate() {
    GetObject().GetOrAddComponent<Engine::Button>().Clicked.AddListener({this, &ChangeMultiViewStateButton::OnClick});
}

void ChangeMultiViewStateButton::OnClick() { _masterController->SetState(_targetState.Get(), _changeImmediately); }

void AMultiViewComponent::OnLinked(View::IParentViewBehaviour* parentView) {
    AViewBehaviour::OnLinked(parentView);
    // The current state isn't applied here, so the component first reacts to the next SetState.
    if (_masterController) _masterController->SetViewStateSignal.AddListener({this, &AMultiViewComponent::OnSetViewState});
}

void AMultiViewComponent::OnUnlinked() {
    AViewBehaviour::OnUnlinked();
    if (_masterController) _masterController->SetViewStateSignal.RemoveListener({this, &AMultiViewComponent::OnSetViewState});
}

void MultiViewMasterController::Describe(Engine::TypeBuilder<MultiViewMasterController>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&MultiViewMasterController::_iterateAllStatesOnInit, &MultiViewMasterController::_defaultState,
                &MultiViewMasterController::_definition>();
}

void ChangeMultiViewStateButton::Describe(Engine::TypeBuilder<ChangeMultiViewStateButton>& type) {
    type.Field("controller", &ChangeMultiViewStateButton::_masterController).FormerName("masterController").Needed();
    type.Field("state", &ChangeMultiViewStateButton::_targetState).FormerName("targetState").Needed();
    type.Field("immediately", &ChangeMultiViewStateButton::_changeImmediately).FormerName("changeImmediately");
}
static const Engine::Described<MultiViewStateID, MultiViewDefinition> described;

void AMultiViewComponent::Describe(Engine::TypeBuilder<AMultiViewComponent>& type) {
    type.Base<AViewBehaviour>();
    type.Field("controller", &AMultiViewComponent::_masterController).FormerName("masterController").Needed();
}

}  // namespace Orvo::CustomUI
