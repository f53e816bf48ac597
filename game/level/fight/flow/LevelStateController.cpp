/*
 * Runs the phases of a level as a state machine with at most one current state. A state asks for
 * its successor through a callback that the controller sets before entering it and clears before
 * leaving it. Changes go through SwitchState, which leaves the old state, may play a transition,
 * and then enters the new one. A running number lets an older change notice that a newer one has
 * started.
 */
#include "game/level/fight/flow/LevelStateController.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/multiviews/MultiView.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

void ALevelState::Initialize(RunInstance& run, LevelScene& scene) {
    _run = run.shared_from_this();
    _scene = &scene;
    OnInitialize();
}

void ALevelState::Terminate() {
    _run = nullptr;
    _scene = nullptr;
}

void ALevelState::Exit() {
    _whileCurrent.End();
    OnExit();
}

void ALevelState::RequestExit(LevelStateType next, bool immediate) {
    // Works on a copy, because the call leads to ExitCurrentState, which clears the member while
    // the call is still running.
    StateExitRequest request = StateExitRequestEvent;
    if (request) request(next, immediate);
    else Debug::LogError("StateExitRequestEvent is null");
}

void LevelStateController::Initialize(RunInstance& run) {
    SwitchState(nullptr, true);
    for (const State& state : _states) {
        if (state) state->Initialize(run, *_levelSceneHandler);
    }
}

void LevelStateController::Terminate() {
    // Leaves the current state first, since its OnExit may still need the run and the scene, which
    // Terminate clears.
    SwitchState(nullptr, true);
    for (const State& state : _states) {
        if (state) state->Terminate();
    }
}

void LevelStateController::SetState(LevelStateType type, bool immediate) {
    auto state = std::ranges::find_if(_states, [&](const State& candidate) { return candidate && candidate->StateType() == type; });
    SwitchState(state == _states.end() ? nullptr : *state, immediate);
}

void LevelStateController::Show(Orvo::CustomUI::MultiViewStateID* view, bool immediate) const {
    auto* views = _levelSceneHandler ? _levelSceneHandler->Get<Orvo::CustomUI::MultiViewMasterController>() : nullptr;
    if (views && view) views->SetState(view, immediate);
}

// Ends the current state. Logs exceptions, so that an error at the end of a state doesn't stop the level.
void LevelStateController::ExitCurrentState(ALevelState* next) {
    State previousState = _currentState;
    // The flag keeps a state from being left twice when another change arrives during the
    // transition.
    if (!previousState || std::exchange(_hasLeft, true)) return;
    previousState->StateExitRequestEvent = {};
    _beforeCurrentStateChanged.Dispatch(next);
    Engine::Guarded("Leaving a level state", [&] { previousState->Exit(); });
}

Engine::Task<> LevelStateController::SwitchState(State next, bool immediate) {
    std::uint32_t switchNumber = ++_switch;
    bool hadState = _currentState != nullptr;
    ExitCurrentState(next.get());
    // A listener or OnExit may have called SetState. Only that newer change goes on then.
    if (switchNumber != _switch) co_return;
    if (!immediate) {
        if (hadState) Show(_transitionStateID.Get(), false);
        _transitionAnimation.Play();
        co_await Engine::Seconds(_transitionDuration);
        if (switchNumber != _switch) co_return;
    }
    // The flag, the current state and the callback are set before OnEnter, which may request the
    // next state at once. That nested change must find this state as the current one and be able
    // to leave it.
    _hasLeft = false;
    _currentState = next;
    if (next) {
        Show(next->StateID(), immediate);
        next->StateExitRequestEvent = {this, &LevelStateController::SetState};
        next->OnEnter();
    }
    // If OnEnter has started a newer change, the listeners hear from that one instead.
    if (switchNumber == _switch) _currentStateChanged.Dispatch(next.get());
}

void ALevelState::Describe(Engine::TypeBuilder<ALevelState>& type) { type.Field<&ALevelState::_stateID>(); }

void LevelStateController::Describe(Engine::TypeBuilder<LevelStateController>& type) {
    using Self = LevelStateController;
    type.Fields<&Self::_levelSceneHandler, &Self::_states, &Self::_transitionStateID, &Self::_transitionDuration, &Self::_transitionAnimation>();
}

}  // namespace Entities::Level
