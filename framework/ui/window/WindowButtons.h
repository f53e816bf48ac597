#pragma once

#include "engine/types/EngineEvent.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

class ConfirmationWindowSetup;

// Opens a window when its button is clicked. Optionally disables the button while this window, or any window, is open.
class OpenWindowButton : public Engine::Component {
public:
    enum class OpenedWindowLocation { Anywhere = 0, OnlyOnTop = 1 };
    static void Describe(Engine::TypeBuilder<OpenWindowButton>& type);

    WindowDefinition* Window() const { return _windowDefinition.Get(); }
    const Core::Param& Context() const { return _context; }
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
    Core::Param _context;
    Engine::Ref<WindowDetail> _window;  // the last opened window
    bool _disableButtonInOpenedWindow = false;
    OpenedWindowLocation _location = OpenedWindowLocation::Anywhere;
    Engine::Ref<StateControls::AToggleableBehaviour> _disabledButtonToggle;
};

// The base of buttons in a window. They react only while their view is shown.
class AWindowButton : public AWindowBehaviour {
protected:
    void OnShow() override;
    virtual void OnClicked() = 0;
};

// Closes its window with a result that designers define.
class CloseWindowButton : public AWindowButton {
public:
    enum class ReturnType { Nothing = 0, String = 1, Integer = 2, Bool = 3 };
    static void Describe(Engine::TypeBuilder<CloseWindowButton>& type);

    bool HasResult() const { return _returnValue != ReturnType::Nothing; }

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

// Moves the game to the background, or quits it if the platform can't do that. Optionally asks for a confirmation first.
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

// Adds the camera of the windows as an overlay to the camera on its object.
class AddWindowManagerOverlayCamera : public Engine::Component {
protected:
    void OnStart() override;

private:
    void AddOverlay(WindowManager& windows);
};

// Makes the camera on its object render independently while a window hides the screen. Otherwise it can be an overlay of another camera.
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
