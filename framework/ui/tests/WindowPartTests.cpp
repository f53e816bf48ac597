/*
 * Tests what surrounds a window: dialog answers, buttons that open and close windows, contexts set
 * in data, covering of the view, blurred backgrounds and the limiting of clicks. A test describes
 * its windows as JSON with AddWindow, calls Start, opens them by definition or through a button,
 * and then inspects them through the manager in windows. AddWindow has to come before Start, which
 * writes the list of definitions gathered until then. Loading, opening and closing can take
 * several frames, so actions are followed by Run, which Open and TapButton already include.
 */
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"
#include "engine/draw/gpu/Device.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/tests/WindowTest.h"
#include "framework/ui/widgets/scrolling/RowReveal.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/ClickLimiter.h"
#include "framework/ui/window/DialogWindow.h"
#include "framework/ui/window/PrismWindowBlur.h"
#include "framework/ui/window/WindowButtons.h"

namespace Orvo::View {
namespace {

// The tap points and the picture sizes below are worked out for the screen of 1000 x 1000 that is
// set here.
class WindowParts : public WindowTest {
protected:
    WindowParts() { Engine::Screen::SetSize(1000, 1000); }

    // Creates buttons of 100 x 100, from left to right.
    static std::string Button(std::string_view name, int index, std::string_view components) {
        // Index 0, 1 and 2 give x = -200, 0 and 200, measured from the middle. The text in
        // components is pasted into a JSON list behind "Button", so it must be empty or begin with
        // a comma.
        return fmt::format(R"({{"name": "{}", "position": [{}, 0, 0], "components": ["RectTransform", "Image", "Button"{}]}})", name,
                           index * 200 - 200, components);
    }
    void TapButton(int index) {
        application.Frame(0.3);  // a window blocks taps for a moment after it appears
        // The counterpart of the positions in Button: the middle of the screen is at 500, so x =
        // -200 is tapped at 300, 0 at 500 and 200 at 700.
        Engine::Input::Tap({300 + index * 200, 500});
        Run();
    }
    // Opens the window with the ID "window" and returns the task of its closing, so that a test
    // can check IsDone while the window is open and read the answer afterwards.
    Engine::Task<WindowReturnData> Open(Core::Param context = {}) {
        WindowDetail* window = Definition("window").OpenWindow(context);
        Run();
        return window->WaitForClosed();
    }
};

TEST_F(WindowParts, DialogReturnsTheResultOfItsButton) {
    std::string presses = R"(, {"$type": "DialogButtonController", "button": "#window/%"})", buttons;
    for (int i = 0; i < 3; ++i) {
        // Each pass works on its own copy of presses and puts the name of the button, A, B or C,
        // in place of the percent sign.
        std::string name(1, static_cast<char>('A' + i)), component = presses;
        buttons += (i ? ", " : "") + Button(name, i, component.replace(component.find('%'), 1, name));
    }
    AddWindow("window", R"({"$type": "DialogWindowController", "closeWindowOnBackPress": true,
        "buttons": ["#window/A", "#window/B", "#window/C"]})",
              buttons);
    // Two presets for three buttons: A answers 1, B answers 2, and C has nothing to answer, so
    // tapping it leaves the dialog open.
    content.Write("data/dialog.json", R"({"$type": "DialogSetup", "buttonPresets": [
        {"result": {"$type": "IntDialogResult", "value": 1}}, {"result": {"$type": "IntDialogResult", "value": 2}}]})");
    Start();
    auto* setup = Engine::Assets::Load<DialogSetup>("data/dialog");
    auto closed = Open(setup);
    TapButton(2);
    EXPECT_FALSE(closed.IsDone()) << "There are two answers";
    TapButton(1);
    EXPECT_EQ(*closed.Result().TryCastResult<int>(), 2);

    int asked = 0;
    Engine::Completion<> purchase;
    // The comma operator counts the call and then returns the task of the completion that purchase
    // holds at that moment. This is why another completion can be assigned between two tries.
    auto complex = std::make_shared<ComplexDialogSetup>(*setup, [&](const Core::Param&) { return ++asked, purchase.GetTask(); });
    closed = Open(complex);
    TapButton(0);
    TapButton(0);
    EXPECT_EQ(asked, 1) << "One answer at a time";
    // The window has closeWindowOnBackPress set, so it is the unfinished answer alone that keeps
    // it open here.
    windows->WindowDetailInFocus()->GetWindowController()->HandleBackKeyPress();
    EXPECT_FALSE(closed.IsDone()) << "The purchase may still succeed";
    purchase.Fail(std::make_exception_ptr(std::runtime_error("No money")));
    // The callback asks for a task again at the next tap, so a fresh completion has to be in place
    // before it.
    purchase = {};
    TapButton(0);
    EXPECT_EQ(asked, 2) << "After a failure there is another try";
    purchase.Set();
    Run();
    EXPECT_EQ(*closed.Result().TryCastResult<int>(), 1);
}

TEST_F(WindowParts, ButtonsOpenAndCloseWindows) {
    AddWindow("window", R"("WindowController")", Button("Close", 0, R"(, {"$type": "CloseWindowButton", "returnValue": "Integer", "returnInt": 3})"));
    content.Write("templates/opener.json", R"({"name": "Opener", "children": [{"name": "Lamp", "active": false}], "components": ["Button",
        {"$type": "OpenWindowButton", "windowDefinition": "data/window", "disableButtonInOpenedWindow": true,
         "openCallbackEvents": [{"target": "#Opener/Lamp", "action": "SetActive", "value": true}],
         "closeCallbackEvents": [{"target": "#Opener/Lamp", "action": "SetActive", "value": false}]}]})");
    Start();
    auto& opener = *Engine::Instantiate(Engine::Assets::GetTemplate("templates/opener")).GetComponent<Engine::Button>();
    const Engine::StageObject& lamp = *opener.GetObject().FindChild("Lamp");
    opener.Click();
    // No frame has run since the first click, so the second one must be ignored before the window
    // can be seen.
    opener.Click();
    Run();
    ASSERT_EQ(windows->OpenedWindows().size(), 1u);
    EXPECT_FALSE(opener.Interactable());
    EXPECT_TRUE(lamp.IsActive()) << "Designers bound it to the opening";
    // Taken before the tap, because a closed window is no longer in OpenedWindows.
    auto closed = windows->OpenedWindows().front()->WaitForClosed();
    TapButton(0);
    EXPECT_EQ(*closed.Result().TryCastResult<int>(), 3);
    EXPECT_TRUE(opener.Interactable());
    EXPECT_FALSE(lamp.IsActive());
}

TEST_F(WindowParts, DesignersDefineTheContextOfAWindow) {
    // Takes a whole object as its context instead of a data class, so that a reference in the JSON
    // can be passed to a window.
    struct Reminder : WindowController<Engine::StageObject> {
        void PrepareToOpenWindow(Engine::StageObject& about) override { subject = &about; }
        Engine::Ref<Engine::StageObject> subject;
    };
    // Makes the type known under the name that the template of the note window uses, so it has to
    // exist before that template is loaded.
    static const Engine::Described<Reminder> described;
    // The reference "#trouble:Text" points to the Text component on the root of the same window,
    // which is where the message is read below.
    AddWindow("trouble", R"({"$type": "BaseErrorWindowController", "errorMessageText": "#trouble:Text"}, "Text")");
    AddWindow("note", R"("Reminder")");
    content.Write("templates/openers.json", R"({"name": "Openers", "children": [
        {"name": "Trouble", "components": ["Button", {"$type": "OpenWindowButton", "windowDefinition": "data/trouble",
            "context": {"$type": "BaseErrorWindowContext", "errorMessage": "No ink"}}]},
        {"name": "Note", "components": ["Button", {"$type": "OpenWindowButton", "windowDefinition": "data/note", "context": "#Openers/Trouble"}]}]})");
    Start();
    const Engine::StageObject& openers = Engine::Instantiate(Engine::Assets::GetTemplate("templates/openers"));
    // Clicks the named opener and returns the root of the window it opened. Nothing is closed in
    // between, so the newest window is the last in the list.
    auto open = [&](const char* opener) -> Engine::StageObject& {
        openers.FindChild(opener)->GetComponent<Engine::Button>()->Click();
        Run();
        return windows->OpenedWindows().back()->GetWindowController()->GetObject();
    };
    EXPECT_EQ(open("Trouble").GetComponent<Engine::Text>()->GetText(), "No ink");
    EXPECT_EQ(open("Note").GetComponent<Reminder>()->subject, openers.FindChild("Trouble")) << "The copy, and not the object in the template";
}

TEST_F(WindowParts, CameraIsABaseCameraWhileAWindowCoversTheView) {
    AddWindow("window", R"({"$type": "WindowController", "windowOccludesView": "SinceOpening"})", Button("Close", 0, R"(, "CloseWindowButton")"));
    Start();
    auto& camera = Engine::StageObject::Create("Eye").AddComponent<Engine::Camera>();
    camera.GetObject().AddComponent<OcclusionCameraModeSwap>();
    Run();
    EXPECT_FALSE(camera.IsAlwaysBase());
    auto closed = Open();
    // The mode follows the window: the camera is not forced to be a base camera before the
    // opening, is one while the window covers the view, and ceases to be one after the closing.
    EXPECT_TRUE(camera.IsAlwaysBase());
    TapButton(0);
    EXPECT_FALSE(camera.IsAlwaysBase());
}

TEST_F(WindowParts, PressingBackTwiceOpensOneQuitConfirmation) {
    AddWindow("window", R"("WindowController")");
    Start();
    // Both calls come before a frame has run, so the second has to take notice of a window that
    // has merely been requested.
    for (int i = 0; i < 2; ++i) QuitGameButton::QuitGameWithConfirmation(&Definition("window"), nullptr);
    Run();
    EXPECT_EQ(windows->OpenedWindows().size(), 1u);
}

TEST_F(WindowParts, DoubleTapOpensOneWindow) {
    AddWindow("window", R"("WindowController")", Button("Close", 0, R"(, "CloseWindowButton")"));
    Start();
    // Unlike a window, this template may be written after Start, as no list names it and it is
    // loaded just below.
    content.Write("templates/opener.json", R"({"name": "Opener", "components": ["RectTransform", "Image", "Button"]})");
    auto& opener =
        *Engine::Instantiate(Engine::Assets::GetTemplate("templates/opener"), &windows->BottomUI()->GetObject()).GetComponent<Engine::Button>();
    opener.Clicked.AddListener([&] { Definition("window").OpenWindow(); });
    // The opener lies in the middle of the screen, at 500, and both taps arrive without a frame
    // between them.
    Engine::Input::Tap({500, 500});
    Engine::Input::Tap({500, 500});
    Run();
    EXPECT_EQ(windows->OpenedWindows().size(), 1u);
    TapButton(0);
    EXPECT_TRUE(windows->OpenedWindows().empty()) << "Nothing lies over it any more";
}

TEST_F(WindowParts, CancelledOpenAnimationDoesNotContinueLater) {
    AddWindow("window", R"("WindowController", "CanvasGroup", {"$type": "WindowTweenAnimationController", "openFramesDelay": 2, "openAnimation": {
        "sequence": [{"$type": "ObjectTweenSegment", "target": "#window:CanvasGroup", "action": {"$type": "CanvasGroupFadeTweenAction", "from": 0, "to": 1, "duration": 0.02}}]}})",
              "", R"("preloadSetting": "Preload", )");
    Start();
    // The window is preloaded, so it is Opening at once, with the two frames of openFramesDelay
    // still ahead of it.
    WindowDetail& window = *Definition("window").OpenWindow();
    EXPECT_EQ(window.State(), WindowDetail::WindowState::Opening);
    windows->CloseWindowImmediately(window);
    // Four frames of 0.02 seconds outlast the delay of two frames and the fade of 0.02 seconds. A
    // delayed start that survived the closing would have raised the alpha by now.
    Run();
    EXPECT_EQ(window.GetWindowController()->GetComponent<Engine::CanvasGroup>()->Alpha(), 0);
}

TEST_F(WindowParts, BlurredBackgroundShowsTheViewBehindTheWindow) {
    AddWindow(
        "window",
        R"({"$type": "WindowController", "windowOccludesView": "Never", "blurredBackground": "#window/Back"}, {"$type": "Image", "color": "#0000ff"})",
        R"({"name": "Panel"}, {"name": "Back", "components": ["RectTransform", "RawImage", {"$type": "WindowBlurredBackground", "iterations": 1}]})");
    Start();
    // Fills one half of the width with a colour: the anchors run from left to left + 0.5, and a
    // size delta of zero adds nothing to them. The layer decides whether a mask can leave the half
    // out.
    auto addHalf = [&](float left, const char* color, int layer) {
        auto& half = Engine::StageObject::Create(color, &windows->BottomUI()->GetObject()).AddComponent<Engine::Image>();
        half.SetColor(*Engine::Color::Parse(color));
        half.GetRectTransform().SetAnchors({left, 0}, {left + 0.5f, 1});
        half.GetRectTransform().SetSizeDelta({0, 0});
        half.GetObject().SetLayer(layer);
    };
    addHalf(0, "#ff0000", 0);
    addHalf(0.5f, "#00ff00", 0);
    Run();
    auto closed = Open();
    WindowDetail& window = *windows->OpenedWindows().front();
    Engine::StageObject& back = *window.GetWindowController()->GetObject().FindChild("Back");
    // The template lists Back after Panel, where it would cover the panel, so it has to be moved
    // to the first place.
    EXPECT_EQ(back.SiblingIndex(), 0);
    auto& image = *back.GetComponent<Engine::RawImage>();
    Engine::Ref<Engine::Texture> first = image.GetTexture();
    ASSERT_TRUE(first);
    // With one iteration the 1000 x 1000 view becomes a picture of 250 x 250, in which column x
    // stands for 4 * x on the screen. So 20 lies in the red half, 230 in the green one and 125 on
    // the border, where the blur mixes both.
    ASSERT_EQ(first->Size(), Engine::Vector2(250, 250));
    // Asks the image for its texture on each call, because CreateBackground replaces it.
    auto color = [&](int x) { return Engine::ToColor(image.GetTexture()->GetSurface().Row(100)[x]); };
    EXPECT_EQ(color(20).ToHex(), "#ff0000");
    EXPECT_EQ(color(230).ToHex(), "#00ff00");
    EXPECT_TRUE(color(125).r > 0.2f && color(125).g > 0.2f) << color(125).ToHex();

    auto& background = *back.GetComponent<AWindowBlurredBackground>();
    addHalf(0, "#ffffff", 3);
    // The mask has all bits set but that of layer 3, on which the white half lies.
    background.CreateBackground(~(1u << 3));
    EXPECT_EQ(color(20).ToHex(), "#ff0000") << "That layer is left out";
    auto& camera = Engine::StageObject::Create("Eye").AddComponent<Engine::Camera>();
    camera.SetClear(Engine::CameraClear::SolidColor);
    camera.SetBackground(Engine::Color::White);
    camera.GetObject().SetLayer(3);
    // With the view switched off, the white camera is all that could still colour the picture.
    // Black therefore shows that it was skipped.
    windows->BottomUI()->GetObject().SetActive(false);
    background.CreateBackground(~(1u << 3));
    EXPECT_EQ(color(20).ToHex(), "#000000") << "Nor is a camera on that layer rendered";
    Engine::Ref<Engine::Texture> second = image.GetTexture();
    Run();
    // These references become empty when their texture is destroyed, so they show that the first
    // picture was released while the second lives on until the window closes.
    EXPECT_TRUE(!first && second) << "One picture at a time";
    windows->CloseAllWindows();
    Run();
    EXPECT_FALSE(second);
}

TEST_F(WindowParts, BlurredBackgroundsReturnAfterALossOfTheGraphicsContext) {
    for (std::string id : {"below", "above"}) {
        AddWindow(id, fmt::format(R"({{"$type": "WindowController", "windowOccludesView": "Never", "blurredBackground": "#{}/Back"}})", id),
                  R"({"name": "Back", "components": [{"$type": "RectTransform", "size": [1000, 1000]}, "RawImage", "WindowBlurredBackground"]})");
    }
    // This background belongs to no window whose opening could trigger it, so createOnEnable makes
    // it take its picture by itself.
    content.Write("templates/cover.json", R"({"name": "Cover", "components": [
        {"$type": "RectTransform", "size": [1000, 1000]}, "RawImage", {"$type": "WindowBlurredBackground", "createOnEnable": true}]})");
    Start();
    auto& view = Engine::StageObject::Create("view", &windows->BottomUI()->GetObject()).AddComponent<Engine::Image>();
    view.SetColor({1, 0, 0, 1});
    view.GetRectTransform().Stretch();
    auto& cover = Engine::Instantiate(Engine::Assets::GetTemplate("templates/cover"), &windows->BottomUI()->GetObject());
    Run();
    for (bool opensAfterLoss : {false, true}) {  // a link or a reminder can open a window when the player returns
        Definition("below").OpenWindow();
        if (!opensAfterLoss) Definition("above").OpenWindow();
        Run();
        // Closing the device simulates the loss. The frames that follow have to make the pictures
        // again, as none of the backgrounds is told to do so by the test.
        Engine::Gpu::Device::Close();
        // In the second pass this window takes its first picture after the loss, while the one
        // below has to renew a picture it already had.
        if (opensAfterLoss) Definition("above").OpenWindow();
        Run();
        auto expectView = [&](const Engine::StageObject& background) {
            // The view is red throughout, so one pixel near the corner is enough to tell a renewed
            // picture from an empty one.
            const Engine::Texture& picture = *background.GetComponent<Engine::RawImage>()->GetTexture();
            EXPECT_EQ(Engine::ToColor(picture.GetSurface().Row(9)[9]).ToHex(), "#ff0000") << background.Parent()->Name() << opensAfterLoss;
        };
        expectView(cover);
        for (const char* id : {"below", "above"}) {
            expectView(*windows->GetOpenedWindow(Definition(id))->GetWindowController()->GetObject().FindChild("Back"));
        }
        windows->CloseAllWindowsImmediately();
        Run();
    }
}

TEST_F(WindowParts, DelayedBackgroundIsShownOrReleased) {
    AddWindow(
        "window",
        R"({"$type": "WindowController", "windowOccludesView": "Never", "blurredBackground": "#window/Back"}, {"$type": "Image", "color": "#0000ff"})",
        R"({"name": "Back", "components": ["RectTransform", "RawImage", "PrismWindowBlurController"]})");
    Start();
    // The controller gets its picture from this service: CreateBackground leaves a promise in
    // BlurPromises, which is fulfilled in a later frame.
    auto& service = Engine::StageObject::Create("blur").AddComponent<PrismBlurScreenShotService>();
    auto& below = Engine::StageObject::Create("below", &windows->BottomUI()->GetObject()).AddComponent<Engine::Image>();
    below.SetColor({1, 0, 0, 1});
    below.GetRectTransform().Stretch();
    Run();
    auto closed = Open();
    Run();
    auto& image = *windows->OpenedWindows().front()->GetWindowController()->GetObject().FindChild("Back")->GetComponent<Engine::RawImage>();
    ASSERT_TRUE(image.GetTexture());
    EXPECT_EQ(Engine::ToColor(image.GetTexture()->GetSurface().Row(9)[9]).ToHex(), "#ff0000") << "Without the window itself";
    // The window holds one render texture while it is open and must give it back when it closes,
    // or the count would grow with each opening.
    EXPECT_EQ(CachedRenderTextures::ActiveCount(), 1);

    windows->CloseAllWindows();
    Run();
    EXPECT_EQ(CachedRenderTextures::ActiveCount(), 0);
    std::shared_ptr<WindowBlurPromise> late;
    {
        // This controller is destroyed between its request and the picture. Holding on to the
        // promise shows that it is fulfilled all the same, and the count of 0 that the texture
        // nobody took was released.
        auto& gone = Engine::StageObject::Create("gone").AddComponent<PrismWindowBlurController>();
        gone.CreateBackground(~0u);
        late = service.BlurPromises().at(0);
        Engine::DestroyNow(&gone.GetObject());
    }
    Run();
    EXPECT_EQ(late->State(), Engine::PromiseState::Fulfilled);
    EXPECT_EQ(CachedRenderTextures::ActiveCount(), 0);
}

// Gives the animation a length of one second without moving anything, so that it is still playing
// when the test looks.
struct WaitSegment : Tweening::ATweenSegment {
    void AddToSequence(Engine::Sequence& sequence) const override { sequence.AppendInterval(1); }
};

TEST_F(WindowParts, RowsAreRevealedAgainAfterAStoredWindowWasClosed) {
    // With resetType the rows count as new once the window has closed. Otherwise the second
    // opening would find row 0 already revealed and its animation would not play.
    AddWindow("window", R"("BaseWindowController", "TweenAnimationController",
        {"$type": "RevealingScrollerDisplayController", "resetType": "OnWindowClosed"},
        {"$type": "RowRevealTween", "revealTweenControllers": ["#window:TweenAnimationController"]})",
              "", R"("preloadSetting": "LoadAndStore", )");
    Start();
    for (int opening = 1; opening <= 2; ++opening) {
        Open();
        BaseWindowController& window = *windows->GetTopWindow()->GetWindowController();
        auto& animation = *window.GetComponent<Tweening::TweenAnimationController>();
        // A stored window keeps its components between openings, so the segment is added just
        // once.
        if (opening == 1) animation.Segments.Segments.push_back(std::make_unique<WaitSegment>());
        auto& rows = *window.GetComponent<CustomUI::RevealingScrollerDisplayController>();
        rows.Reveal(0, window.GetObject());
        EXPECT_TRUE(animation.IsPlaying()) << "Opening " << opening;
        // Row 0 has already been revealed in this opening, so asking again doesn't replay its
        // animation but ends it.
        rows.Reveal(0, window.GetObject());
        EXPECT_FALSE(animation.IsPlaying()) << "Opening " << opening;
        window.CloseWindow();
        Run();
    }
}

TEST_F(WindowParts, ClickLimiterAllowsOnlyTheGivenButton) {
    AddWindow("window", R"("WindowController")", Button("A", 0, "") + ", " + Button("B", 1, R"(, "CloseWindowButton")"));
    Start();
    auto closed = Open();
    Engine::StageObject& window = windows->OpenedWindows().front()->GetWindowController()->GetObject();
    // The reference becomes empty when the limiter is destroyed. A blocked tap on A leaves the
    // limiter in place, while the tap on B passes through and ends it.
    Engine::Ref<ClickLimiter> limiter = ClickLimiter::CreateNew({window.FindChild("B")});
    std::string received;
    limiter->OnClickLimitedEvent.AddListener([&] { received += "limited "; });
    limiter->OnClickPassedEvent.AddListener([&](Engine::StageObject& object) { received += object.Name(); });
    TapButton(0);
    EXPECT_TRUE(limiter);
    TapButton(1);
    EXPECT_FALSE(limiter);
    EXPECT_EQ(received, "limited B");
    EXPECT_TRUE(closed.IsDone()) << "It was touched";
}

}  // namespace
}  // namespace Orvo::View
