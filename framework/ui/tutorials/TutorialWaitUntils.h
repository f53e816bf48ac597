#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/view/ViewIdentifier.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {
class IScreenDetail;
class ScreenDefinition;
}  // namespace Orvo::View

// What the steps of a tutorial can wait for.
namespace Orvo::Tutorials {

// Keeps the callback: a kind listens between Begin and End, and says Complete. Begin may do so at once.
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
    bool IsArmed() const { return _callback.IsBound(); }

    Engine::Task<> _routine;  // ends with the wait

private:
    Engine::Task<> CompleteLater();

    Engine::Action<> _callback;
};

enum class ConjunctionOperator { All = 0, Any = 1 };
// All of several, or the first of them.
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

// Some seconds, whatever the player does. Beside another wait it lets a hint go that nobody heeds.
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

protected:
    void Begin() override;
    void End() override;

private:
    Engine::Ref<View::ViewIdentifier> _viewIdentifier;
};

class TutorialWaitUntilHide : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilHide>& type);

protected:
    void Begin() override;
    void End() override;

private:
    Engine::Ref<View::ViewIdentifier> _viewIdentifier;
};

// A whole tap anywhere that began after the step did.
class TutorialWaitUntilTapRegistered : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilTapRegistered>& type);

protected:
    void Begin() override { _routine = WaitForTap(); }

private:
    Engine::Task<> WaitForTap();
    bool _requireWindowOpenedAfterFrame = false;  // else the player has gone another way, and the tutorial is skipped
};

// A tap while no window is open.
class WaitUntilInputSkip : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilInputSkip>& type);

protected:
    void Begin() override { _routine = WaitForTap(); }

private:
    Engine::Task<> WaitForTap();
    bool _skipEntireTutorial = true;
};

class WaitUntilWindow : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilWindow>& type);

protected:
    void Begin() override;
    void End() override;

private:
    bool IsReached(const View::WindowManager& windows) const;
    void OnWindowEvent(View::WindowEventType type, View::WindowDetail* window);

    Engine::Ref<View::WindowDefinition> _windowDefinition;
    bool _checkCurrentState = false;  // what has happened before the step counts too
    View::WindowEventType _awaitingEvent{};
};

class WaitForAllWindowsClosed : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitForAllWindowsClosed>& type);

protected:
    void Begin() override;
    void End() override;

private:
    void OnWindowEvent(View::WindowEventType type, View::WindowDetail* window);
    Engine::Task<> LookNextFrame();
    bool _skipIfNoWindowsOpened = false;
};

class WaitUntilScreenActive : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilScreenActive>& type);

protected:
    void Begin() override;
    void End() override;

private:
    void OnScreenShown(View::IScreenDetail& screen);
    Engine::Ref<View::ScreenDefinition> _screen;
    bool _checkCurrentState = true;
};

}  // namespace Orvo::Tutorials
