#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/view/ViewIdentifier.h"

namespace Orvo::Tutorials {

// The base of conditions that a tutorial step waits for. Subclasses start to observe their condition in Begin and call Complete when it is met. Begin
// may call Complete directly. When the wait ends, the listeners of _subscriptions are removed and _routine is cancelled. Override End to stop anything else.
class ABaseWaitUntil : public ATutorialWaitUntil {
public:
    ~ABaseWaitUntil() override { _routine.Cancel(); }
    void RegisterCallback(Engine::Action<> callback) final;
    void Cancel() final;

protected:
    virtual void Begin() = 0;
    virtual void End() {}
    void Complete();
    void CompleteNextFrame();
    bool IsWaiting() const { return _callback.IsBound(); }

    Engine::Task<> _routine;
    Core::Subscriptions _subscriptions;

private:
    Engine::Task<> CompleteLater();

    Engine::Action<> _callback;
};

enum class ConjunctionOperator { All = 0, Any = 1 };
// Waits until all of its conditions are met, or until the first one is.
class TutorialCompoundWaitUntil : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialCompoundWaitUntil>& type);

protected:
    void Begin() override;
    void End() override;

private:
    void OnChildDone(ATutorialWaitUntil& child);

    ConjunctionOperator _operator = ConjunctionOperator::All;
    std::vector<std::shared_ptr<ATutorialWaitUntil>> _collection;
    int _remaining = 0;
};

// Waits for a number of seconds in which the player can see the hint. Pauses while a window or another screen covers it. In a TutorialCompoundWaitUntil with Any, it ends a hint that the player ignores.
class WaitUntilSecondsPassed : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilSecondsPassed>& type);

protected:
    void Begin() override { _routine = Wait(); }

private:
    Engine::Task<> Wait();

    float _seconds = 8;
};

class TutorialWaitUntilShow : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilShow>& type);
    std::string ToString() const override;

protected:
    void Begin() override;

private:
    Engine::Ref<View::ViewIdentifier> _viewIdentifier;
};

class TutorialWaitUntilHide : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilHide>& type);
    std::string ToString() const override;

protected:
    void Begin() override;

private:
    Engine::Ref<View::ViewIdentifier> _viewIdentifier;
};

// Waits for a complete tap anywhere on the screen. Ignores touches that started before the step, or while a window or another screen covered the hint.
class TutorialWaitUntilTapRegistered : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilTapRegistered>& type);

protected:
    void Begin() override { _routine = WaitForTap(); }

private:
    Engine::Task<> WaitForTap();
    bool _requireWindowOpenedAfterFrame = false;  // if true, the tutorial is skipped unless the tap has opened a window
};

}  // namespace Orvo::Tutorials
