#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

namespace Orvo::CustomUI {
class MultiViewStateID;
}

namespace Entities::Level {

class LevelScene;
class RunInstance;

enum class LevelStateType { Undefined = 0, Initial = 1, Build = 2, Battle = 3, AfterLevel = 4 };

// One phase of a level. It asks to leave; the controller switches. Its tasks may outlast it, and the level: they hold the run.
class ALevelState : public Engine::Tracked, public std::enable_shared_from_this<ALevelState> {
public:
    static void Describe(Engine::TypeBuilder<ALevelState>& type);

    virtual LevelStateType StateType() const = 0;
    Orvo::CustomUI::MultiViewStateID* StateID() const { return _stateID.Get(); }

    void Initialize(RunInstance& run, LevelScene& handler);
    virtual void Terminate();
    virtual void OnEnter() {}
    void Exit();
    // Everybody on the field stands still.
    virtual bool IsSuspended() const { return false; }
    // It is worth choosing something for.
    virtual bool HasMoreToFight() const { return true; }
    // Refused with an error in the log while it isn't the current state.
    void RequestExit(LevelStateType next, bool immediate);

    using StateExitRequest = Engine::Action<LevelStateType, bool>;
    StateExitRequest StateExitRequestEvent;

protected:
    virtual void OnInitialize() {}
    virtual void OnExit() {}
    // Listeners that end when the state is left.
    Orvo::Core::Subscriptions& WhileCurrent() { return _whileCurrent; }
    const std::shared_ptr<RunInstance>& Run() const { return _run; }
    LevelScene* SceneHandler() const { return _handler.Get(); }

private:
    Engine::Ref<Orvo::CustomUI::MultiViewStateID> _stateID;
    std::shared_ptr<RunInstance> _run;
    Engine::Ref<LevelScene> _handler;
    Orvo::Core::Subscriptions _whileCurrent;
};

// Runs one state of a level at a time. A newer switch, or the end of the level, ends one that still waits.
class LevelStateController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelStateController>& type);

    void Initialize(RunInstance& run);
    void Terminate();
    void StartFlow() { SetState(LevelStateType::Initial, true); }
    void ResumeFlow(LevelStateType state = LevelStateType::Battle) { SetState(state, true); }
    // A state that the level doesn't have leaves it without one.
    void SetState(LevelStateType type, bool immediate = false);

    ALevelState* CurrentState() const { return _currentState.get(); }
    LevelStateType CurrentStateType() const { return _currentState ? _currentState->StateType() : LevelStateType::Undefined; }
    // Whether towers may act: while building and in battle.
    bool IsInPlay() const { return CurrentStateType() == LevelStateType::Build || CurrentStateType() == LevelStateType::Battle; }

    // With the next state, which may be none.
    Engine::Signal<ALevelState*>& OnBeforeCurrentStateChangedSignal() { return _beforeCurrentStateChanged; }
    Engine::Signal<ALevelState*>& OnCurrentStateChangedSignal() { return _currentStateChanged; }

protected:
    void OnDestroy() override { Terminate(); }

private:
    using State = std::shared_ptr<ALevelState>;
    Engine::Task<> Switch(State next, bool immediate);
    void Leave(ALevelState* next);
    void Show(Orvo::CustomUI::MultiViewStateID* view, bool immediate) const;

    Engine::Ref<LevelScene> _levelSceneHandler;
    std::vector<State> _states;  // one of each type that the level has
    Engine::Ref<Orvo::CustomUI::MultiViewStateID> _transitionStateID;
    float _transitionDuration = 1;
    Orvo::Tweening::TweenAnimationField _transitionAnimation;
    State _currentState;
    bool _hasLeft = false;      // the current state is over, but the next one isn't there yet
    std::uint32_t _switch = 0;  // the newest one
    Orvo::Utils::SafeSignal<ALevelState*> _beforeCurrentStateChanged;
    Orvo::Utils::SafeSignal<ALevelState*> _currentStateChanged;
};

}  // namespace Entities::Level
