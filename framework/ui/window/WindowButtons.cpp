/*
 * Connects buttons, cameras and canvases to the window manager. OpenWindowButton passes its click
 * to the window definition, keeps the returned detail to recognise a window that is still loading,
 * and updates its own state on window events. Buttons inside a window derive from AWindowButton,
 * which forwards clicks to OnClicked while the view is shown. The two camera components wait for
 * the manager to exist, while other lookups of it are made on the spot and do without it if it is
 * missing. The static objects declare needed components and checks of content.
 */
#include "framework/ui/window/WindowButtons.h"

#include "engine/Application.h"
#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::View {

using Core::AGame;

static const Engine::NeedsComponent<OpenWindowButton, Engine::Button> openerNeedsButton;
// Compares the type of the button's context with the type that the window requires. The check
// stays silent if the template isn't loaded, or if one of the types is unknown, because then there
// is nothing to compare. A button without a context isn't reported either, as the window may have
// a default one.
static const Engine::Reviewed<OpenWindowButton> openerNeedsFittingContext([](const OpenWindowButton& button, Engine::AssetReview& review) {
    auto* root =
        button.Window() ? Engine::As<Engine::StageObject>(Engine::Assets::FindLoaded(button.Window()->TemplateObjectReference().Key())) : nullptr;
    auto* window = root ? root->GetComponent<AWindowController>() : nullptr;
    if (!window || !button.Context()) return;
    const Engine::Type* buttonContextType = Engine::Type::Find(button.Context().Type());
    const Engine::Type* contextType = window->ContextType() ? Engine::Type::Find(*window->ContextType()) : nullptr;
    if (buttonContextType && contextType && !buttonContextType->DerivesFrom(*contextType))
        review.Report(UnfitContext(button.Context(), *window->ContextType()), button.GetObject().Path().substr(1));
});
static const Engine::NeedsComponent<AWindowButton, Engine::Button> windowButtonNeedsButton;
static const Engine::NeedsComponent<AddWindowManagerOverlayCamera, Engine::Camera> overlayNeedsCamera;
static const Engine::NeedsComponent<OcclusionCameraModeSwap, Engine::Camera> swapNeedsCamera;

void OpenWindowButton::Describe(Engine::TypeBuilder<OpenWindowButton>& type) {
    using Self = OpenWindowButton;
    type.Field<&Self::_windowDefinition>().Needed("The button opens nothing. Set a windowDefinition, such as data/windows/bag.");
    type.Fields<&Self::_context, &Self::_disableButtonInOpenedWindow, &Self::_location, &Self::_disabledButtonToggle>();
    type.Field("openCallbackEvents", &Self::Opened);
    type.Field("closeCallbackEvents", &Self::Closed);
}

void OpenWindowButton::OnCreate() {
    Component::OnCreate();
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &OpenWindowButton::OnClick});
    if (auto* windows = AGame::Service<WindowManager>()) windows->WindowEventSignal.AddListener({this, &OpenWindowButton::OnWindowEvent});
    // The signal reports later events, so windows that are already open have to be considered here
    // once.
    UpdateButtonState();
}

void OpenWindowButton::OnClick() {
    if (!_windowDefinition || (_window && _window->IsLoading())) return;  // prevents that a double tap opens two windows
    // The detail is kept so that the next click can ask whether it is still loading. It is null if
    // there is no window manager, and then the next click tries again.
    _window = _windowDefinition->OpenWindow(_context, {this, [this](const WindowReturnData& data) { Closed.Dispatch(data); }},
                                            {this, [this](WindowDetail& window) { Opened.Dispatch(window); }});
}

void OpenWindowButton::UpdateButtonState() {
    auto* windows = AGame::Service<WindowManager>();
    // Without the option neither the button nor the toggle is touched, so a state that other code
    // gave them stays.
    if (!_disableButtonInOpenedWindow || !windows) return;
    bool mayOpen = MayOpen(*windows);
    if (auto* button = GetComponent<Engine::Button>()) button->SetInteractable(mayOpen);
    // The toggle gets the same value as the button: true while the window may be opened, false
    // while it may not.
    if (_disabledButtonToggle) _disabledButtonToggle->SetState(mayOpen);
}

bool OpenWindowButton::MayOpen(const WindowManager& windows) const {
    // With OnlyOnTop any top window blocks the button, with Anywhere just a window of its own
    // definition. If the bag is open, a button for the shop is disabled with OnlyOnTop, but stays
    // enabled with Anywhere.
    if (_location == OpenedWindowLocation::OnlyOnTop) return !windows.GetTopWindow();
    return !_windowDefinition || !windows.IsWindowOpened(*_windowDefinition);
}

void AWindowButton::OnShow() {
    AWindowBehaviour::OnShow();
    if (auto* button = GetComponent<Engine::Button>()) ListenWhileShown(button->Clicked, {this, &AWindowButton::OnClicked});
}

void CloseWindowButton::Describe(Engine::TypeBuilder<CloseWindowButton>& type) {
    using Self = CloseWindowButton;
    type.Fields<&Self::_closeImmediately, &Self::_returnValue, &Self::_returnString, &Self::_returnInt, &Self::_returnBool>();
}

void CloseWindowButton::OnClicked() {
    // The listener depends on the view being shown, not on this component being enabled, so clicks
    // on a disabled one are dropped here.
    if (IsEnabled()) CloseWindow(_closeImmediately, GetReturnValue());
}

Core::Param CloseWindowButton::GetReturnValue() const {
    // Only the field that _returnValue selects is read, so the others may keep leftover values.
    // With Integer, a _returnInt of 3 is returned even if _returnString is filled. Nothing falls
    // through to the empty Param below.
    switch (_returnValue) {
        case ReturnType::String: return _returnString;
        case ReturnType::Integer: return _returnInt;
        case ReturnType::Bool: return _returnBool;
        case ReturnType::Nothing: break;
    }
    return {};
}

void QuitGameButton::Describe(Engine::TypeBuilder<QuitGameButton>& type) {
    type.Fields<&QuitGameButton::_showConfirmationWindow, &QuitGameButton::_confirmationWindowDefinition,
                &QuitGameButton::_confirmationWindowSetup>();
}

void QuitGameButton::OnClicked() {
    if (!_showConfirmationWindow) return QuitGame();
    QuitGameWithConfirmation(_confirmationWindowDefinition.Get(), _confirmationWindowSetup.Get());
}

void QuitGameButton::QuitGame() {
    if (!Utils::IPlatform::Current().GoToBackground()) Engine::Application::Quit();
}

void QuitGameButton::QuitGameWithConfirmation(WindowDefinition* windowDefinition, ConfirmationWindowSetup* setup) {
    // Static, so that all callers share it, and a call from another button also notices a question
    // that is still loading.
    static Engine::Ref<WindowDetail> question;
    auto* windows = AGame::Service<WindowManager>();
    if (!windows || (question && question->IsLoading())) return;  // prevents a second question if the back key is pressed twice
    question = windows->OpenWindowOnRoot(windowDefinition, setup, [](const WindowReturnData& data) {
        // The pointer is null if the window closed without a bool as its result. This counts as a
        // no, just like false, so the game goes on unless the player confirmed explicitly.
        const bool* isConfirmed = data.TryCastResult<bool>();
        if (isConfirmed && *isConfirmed) QuitGame();
    });
}

// Opens a window whenever its view is shown, if the condition holds.
class ConditionalWindowShow : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ConditionalWindowShow>& type) {
        type.Field<&ConditionalWindowShow::_condition>().Needed();
        type.Field<&ConditionalWindowShow::_windowDefinition>().Needed("WindowDefinition is null!");
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        // The condition is evaluated again each time the view is shown. A missing condition counts
        // as not met, so nothing opens.
        if (_windowDefinition && _condition && _condition->Evaluate()) _windowDefinition->OpenWindow();
    }

private:
    std::unique_ptr<Conditions::ICondition> _condition;
    Engine::Ref<WindowDefinition> _windowDefinition;
};

// Assigns the camera of the windows to the canvas on its object.
class MoveCanvasToWindowCamera : public Engine::Component {
protected:
    void OnStart() override {
        Component::OnStart();
        // The manager is looked up once, so it must exist when this component starts. Otherwise
        // the canvas keeps the camera it has.
        auto* windows = AGame::Service<WindowManager>();
        auto* canvas = GetComponent<Engine::Canvas>();
        if (windows && canvas) canvas->SetCamera(windows->MainCamera());
    }
};
static const Engine::NeedsComponent<MoveCanvasToWindowCamera, Engine::Canvas> moveNeedsCanvas;

void AddWindowManagerOverlayCamera::OnStart() {
    Component::OnStart();
    // This camera may start before the window manager exists, so the rest is left to a callback.
    AGame::WhenService<WindowManager>().Then({this, &AddWindowManagerOverlayCamera::AddOverlay});
}

void AddWindowManagerOverlayCamera::AddOverlay(WindowManager& windows) {
    auto* camera = GetComponent<Engine::Camera>();
    // The manager may have no main camera, and the overlay is passed as a reference, so test the
    // pointer first.
    if (camera && windows.MainCamera()) camera->AddOverlay(*windows.MainCamera());
}

void OcclusionCameraModeSwap::OnStart() {
    Component::OnStart();
    AGame::WhenService<WindowManager>().Then({this, &OcclusionCameraModeSwap::Listen});
}

void OcclusionCameraModeSwap::Listen(WindowManager& windows) {
    windows.ViewOcclusionChangeSignal.AddListener({this, &OcclusionCameraModeSwap::HandleOcclusionChange});
    // The signal reports changes, so the present state has to be applied once by hand. Otherwise a
    // camera that starts while a window already hides the view would stay in the wrong mode until
    // the next change.
    HandleOcclusionChange(windows.ViewOccluded());
}

void OcclusionCameraModeSwap::HandleOcclusionChange(bool occluded) {
    auto* screens = AGame::Service<ScreenManager>();
    const BaseScreenController* screen = screens ? screens->ActiveSceneController() : nullptr;
    // A screen with NoAction remains visible behind the window, so its camera keeps its normal
    // mode. Occluded with NoAction gives false below; occluded with another mode, or without an
    // active screen, gives true; not occluded gives false in either case.
    bool staysVisible = screen && screen->OcclusionMode() == ScreenOcclusionMode::NoAction;
    if (auto* camera = GetComponent<Engine::Camera>()) camera->SetAlwaysBase(occluded && !staysVisible);
}

static const Engine::Described<MoveCanvasToWindowCamera, AddWindowManagerOverlayCamera, OcclusionCameraModeSwap> described;

}  // namespace Orvo::View
