#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

class ConfirmationWindowSetup;

// Opens a window when its button is clicked. It may lock the button while that window, or any, is open.
class OpenWindowButton : public Engine::Component {
public:
    enum class OpenedWindowLocation { Anywhere = 0, OnlyOnTop = 1 };
    static void Describe(Engine::TypeBuilder<OpenWindowButton>& type);

    WindowDefinition* Window() const { return _windowDefinition.Get(); }
    void SetContext(Core::Param context) { _context = std::move(context); }
    Engine::EngineEvent<WindowDetail&> Opened;
    Engine::EngineEvent<WindowReturnData> Closed;

protected:
    void OnCreate() override;
    virtual void OnClick();

private:
    void OnWindowEvent(WindowEventType, WindowDetail*) { UpdateButtonState(); }
    void UpdateButtonState();
    bool MayOpen(const WindowManager& windows) const;

    Engine::Ref<WindowDefinition> _windowDefinition;
    Engine::Ref<Engine::Object> _contextObject;  // the designers' choice
    Core::Param _context;
    Engine::Ref<WindowDetail> _window;  // the last one that it opened
    bool _disableButtonInOpenedWindow = false;
    OpenedWindowLocation _location = OpenedWindowLocation::Anywhere;
    Engine::Ref<StateControls::AToggleableBehaviour> _disabledButtonToggle;
};

// A button in a window. It listens while it is shown.
class AWindowButton : public AWindowBehaviour {
protected:
    void OnShow() override;
    virtual void OnClicked() = 0;
};

// Closes the window around it, with a result that designers choose.
class CloseWindowButton : public AWindowButton {
public:
    enum class ReturnType { Nothing = 0, String = 1, Integer = 2, Bool = 3 };
    static void Describe(Engine::TypeBuilder<CloseWindowButton>& type);

protected:
    void OnClicked() override;

private:
    Core::Param GetReturnValue() const;

    bool _closeImmediately = false;
    ReturnType _returnValue = ReturnType::Nothing;
    std::string _returnString;
    int _returnInt = 0;
    bool _returnBool = false;
};

// Leaves the game, after a question if designers want one.
class QuitGameButton : public AWindowButton {
public:
    static void Describe(Engine::TypeBuilder<QuitGameButton>& type);
    static void QuitGame();
    static void QuitGameWithConfirmation(WindowDefinition* windowDefinition, ConfirmationWindowSetup* setup);

protected:
    void OnClicked() override;

private:
    bool _showConfirmationWindow = false;
    Engine::Ref<WindowDefinition> _confirmationWindowDefinition;
    Engine::Ref<ConfirmationWindowSetup> _confirmationWindowSetup;
};

// Opens a window each time that it is shown itself, if its condition is met.
class ConditionalWindowShow : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ConditionalWindowShow>& type);

protected:
    void OnShow() override;

private:
    std::unique_ptr<Conditions::ICondition> _condition;
    Engine::Ref<WindowDefinition> _windowDefinition;
};

// Shows the canvas on its object through the camera of the windows.
class MoveCanvasToWindowCamera : public Engine::Component {
protected:
    void OnStart() override;
};

// Lays what that camera sees over the picture of the camera on its object.
class AddWindowManagerOverlayCamera : public Engine::Component {
protected:
    void OnStart() override;

private:
    void AddOverlay(WindowManager& windows);
};

// Lets the camera on its object draw a picture of its own while a window hides the screen, and one over those of others otherwise.
class OcclusionCameraModeSwap : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OcclusionCameraModeSwap>&) {}

protected:
    void OnStart() override;

private:
    void Listen(WindowManager& windows);
    void HandleOcclusionChange(bool occluded);
};

}  // namespace Orvo::View
