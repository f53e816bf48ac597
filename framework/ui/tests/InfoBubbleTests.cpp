/*
 * Checks info bubbles: where they are placed, what they point at, what they say and when they
 * disappear. The fixture sets up a screen, a window manager and a bubble template. A test writes
 * its definitions with Define, calls Start to create the manager, and then taps buttons made with
 * Place or calls ShowBubble itself. Files that replace the template have to be written before
 * Start, as the manager may preload bubbles. The child Tip marks the point of a bubble, so its
 * world position is compared with the target.
 */
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/features/LockedDisplayInfoBubbles.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/InfoBubbleControllers.h"
#include "framework/ui/window/InfoBubbleManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::InfoBubbles {
namespace {

using Engine::Input;
using Engine::Vector2;
using Engine::Vector3;

// A button whose data is a plain number, for testing what happens with and without data.
struct CountButton : BaseInfoBubbleButton<int> {};
// Makes the type known by name, so that the JSON of the last test can create it with "$type".
const Engine::Described<CountButton> countButton;

// A screen on which one pixel is one unit in world space.
class InfoBubbleTest : public TemplateTest {
protected:
    InfoBubbleTest() {
        Engine::Screen::SetSize(1000, 1000);
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        std::string canvas = R"("components": ["RectTransform", {"$type": "Canvas", "renderMode": "ScreenCamera", "camera": "#UI/Camera"})";
        // An orthographicSize of 500 is half the visible height, so the camera at (500, 500) sees
        // the world from (0, 0) to (1000, 1000), the same numbers as the pixels. The three
        // canvases use this one camera.
        auto& ui = Make(R"({"name": "UI", "components": [{"$type": "WindowManager", "mainCamera": "#UI/Camera", "windowPositionTranslator": "#UI/Top",
            "topUI": "#UI/Top", "mainUI": "#UI/Main", "bottomUI": "#UI/Bottom", "moveCanvasesToRoot": false, "preloadWindowsOnLoad": false}], "children": [
            {"name": "Camera", "position": [500, 500, 0], "components": [{"$type": "Camera", "orthographic": true, "orthographicSize": 500}]},
            {"name": "Bottom", )" +
                        canvas + R"(]}, {"name": "Main", )" + canvas + R"(]}, {"name": "Top", )" + canvas + R"(, "WindowPositionTranslator"]}]})");
        Get<View::WindowManager>(ui).Load({});
        bottom = ui.FindChild("Bottom");

        std::string states;
        // Adds the state for one placement. It moves the tip to a given offset from the centre of
        // the bubble.
        auto add = [&](std::string_view name, int x, int y) {
            states += fmt::format(R"({}{{"state": "{}", "objects": [{{"target": "#Bubble/Tip:RectTransform",
                "values": [{{"$type": "RectTransformAnchoredPositionPreset", "value": [{}, {}]}}]}}]}})",
                                  states.empty() ? "" : ", ", name, x, y);
        };
        // The bubble is 200 by 100, so y = -50 is its bottom edge: with the tip there, the bubble
        // lies above its target. The names tell where the bubble is, not the tip: for TopLeft the
        // tip is 80 right of the centre, which puts the bubble to the left.
        add("TopMiddle", 0, -50), add("TopLeft", 80, -50), add("TopRight", -80, -50);
        add("BottomMiddle", 0, 50), add("BottomLeft", 80, 50), add("BottomRight", -80, 50);
        // This text begins inside the controller object, whose type and own fields differ between
        // tests. A test puts its own beginning in front, ending in a comma, and this part closes
        // the object and adds the other components and children.
        bubbleParts =
            R"("pivot": "#Bubble/Tip", "arrowStatePresetBehaviour": "#Bubble:MultiStatePresetBehaviour"}, {"$type": "RectTransform", "size": [200, 100]},
            "Image", "CanvasGroup", {"$type": "MultiStatePresetBehaviour", "currentState": "TopMiddle", "states": [)" +
            states + R"(]}], "children": [{"name": "Tip", "components": ["RectTransform"]},
            {"name": "Title", "components": ["RectTransform", "Text", "LocalizeStringEvent"]},
            {"name": "Description", "components": ["RectTransform", "Text", "LocalizeStringEvent"]}]})";
        content.Write("templates/bubble.json", R"({"name": "Bubble", "components": [{"$type": "SimpleInfoBubbleController",
            "titleText": "#Bubble/Title", "descText": "#Bubble/Description", )" +
                                                   bubbleParts);
    }
    // The preload argument is the inside of a JSON array, so each path in it needs its own quotes.
    // This has to run before a test uses manager.
    void Start(std::string_view preload = "") {
        manager = &Get<InfoBubbleManager>(Make(fmt::format(R"({{"name": "Bubbles", "components": [{{"$type": "InfoBubbleManager",
            "topUIRoot": "#Bubbles/Top", "bubblesRoot": "#Bubbles/Top/Holder", "preloadDefinitions": [{}]}}],
            "children": [{{"name": "Top", "children": [{{"name": "Holder", "components": ["RectTransform", "ParentViewBehaviour"]}}]}}]}})",
                                                           preload)));
        manager->Load({});
        application.Frame(0.02);
    }
    // The fields follow the prefab directly, so they have to be empty or begin with a comma.
    void Define(std::string_view id, std::string_view fields) {
        content.Write(fmt::format("data/{}.json", id),
                      fmt::format(R"({{"$type": "SimpleInfoBubbleDefinition", "prefab": "templates/bubble"{}}})", fields));
    }
    // Creates a UI element at a position on the screen.
    Engine::StageObject& Place(int x, int y, std::string_view component) {
        // Positions on the canvas count from its centre, so the screen point (300, 500) becomes
        // (-200, 0).
        return Make(
            fmt::format(R"({{"name": "Help", "position": [{}, {}, 0], "components": [{{"$type": "RectTransform", "size": [50, 50]}}, "Image", {}]}})",
                        x - 500, y - 500, component),
            bottom);
    }
    static std::string Button(std::string_view definition) {
        return fmt::format(R"({{"$type": "InfoBubbleButton", "definition": "data/{}"}})", definition);
    }
    // Searches everything below UI, the parent of the bottom canvas. Without inactive objects the
    // result holds the bubbles on show, including those that are fading out; with them it also
    // counts preloaded and hidden ones that wait to be used again.
    std::vector<ABaseInfoBubbleController*> Bubbles(bool includeInactive) {
        return Engine::As<Engine::RectTransform>(&bottom->GetTransform())
            ->Parent()
            ->GetObject()
            .GetComponentsInChildren<ABaseInfoBubbleController>(includeInactive);
    }
    static std::string TextOf(const ABaseInfoBubbleController& bubble, std::string_view child) {
        return Get<Engine::Text>(bubble.GetObject(), child).GetText();
    }

    Engine::StageObject* bottom = nullptr;
    InfoBubbleManager* manager = nullptr;
    std::string bubbleParts;
};

TEST_F(InfoBubbleTest, PlacementChangesIfTheScreenHasNoRoom) {
    Define("help", "");
    Start();
    // Leaves out the top 100 pixels, so a bubble has to end at y = 900 even though the screen goes
    // on to 1000.
    Engine::Screen::SetSafeArea({{0, 0}, {1000, 900}});
    auto* definition = Engine::Assets::Load<InfoBubbleDefinition>("data/help");
    // A bubble keeps the preferred placement if it fits. Centred at x = 980 it would reach 1080,
    // so it goes to the left, where it spans 800 to 1000. Above y = 850 it would reach 950, beyond
    // the safe area, so it goes below. At (980, 850) both directions have to change.
    struct {
        Vector2 place;
        InfoBubblePlacement preferred;
        std::string_view shown;
    } cases[] = {
        {{500, 500}, InfoBubblePlacement::TopLeft, "TopLeft"},         {{980, 500}, InfoBubblePlacement::BottomMiddle, "BottomLeft"},
        {{20, 500}, InfoBubblePlacement::BottomMiddle, "BottomRight"}, {{20, 500}, InfoBubblePlacement::TopMiddle, "TopRight"},
        {{500, 850}, InfoBubblePlacement::TopMiddle, "BottomMiddle"},  {{500, 50}, InfoBubblePlacement::BottomRight, "TopMiddle"},
        {{980, 850}, InfoBubblePlacement::TopMiddle, "BottomLeft"},
    };
    for (const auto& [place, preferred, shown] : cases) {
        ABaseInfoBubbleController* bubble = manager->ShowBubble(definition, Vector3(place, 0), preferred);
        ASSERT_TRUE(bubble && bubble->IsVisible());
        EXPECT_EQ(Get<StateControls::AMultiStateBehaviour>(bubble->GetObject()).CurrentState(), shown);
        Vector2 tip(Get<Engine::Transform>(bubble->GetObject(), "Tip").Position());
        EXPECT_LT(glm::distance(tip, place), 0.1f) << shown;
    }
    Engine::Screen::SetSize(1000, 1000);
}

TEST_F(InfoBubbleTest, WideBubbleStaysOnTheScreenAndPointsAtItsTarget) {
    Define("help", "");
    Start();
    auto* definition = Engine::Assets::Load<InfoBubbleDefinition>("data/help");
    ABaseInfoBubbleController* bubble = manager->ShowBubble(definition, Vector3(500, 500, 0), InfoBubblePlacement::TopMiddle);
    auto& rect = Get<Engine::RectTransform>(bubble->GetObject());
    rect.SetSize({700, 100});
    // Half the width is 350, so at 380 and 620 the bubble fits centred, at 30 to 730 and 270 to
    // 970. At 40 and 960 it doesn't fit even when placed to the side, so it has to be shifted
    // while the tip still points at the target.
    for (float x : {380.f, 620.f, 40.f, 960.f}) {
        manager->ShowBubble(definition, Vector3(x, 500, 0), InfoBubblePlacement::TopMiddle);
        EXPECT_GE(rect.WorldCorners()[0].x, -0.1f) << x;
        EXPECT_LE(rect.WorldCorners()[3].x, 1000.1f) << x;
        EXPECT_NEAR(Get<Engine::Transform>(bubble->GetObject(), "Tip").Position().x, x, 0.1f);
    }
}

TEST_F(InfoBubbleTest, PopupDefinesWhereTheBubblesOfItsButtonsPoint) {
    Define("help", "");
    Start();
    Engine::StageObject& popup =
        Make(R"({"name": "Popup", "components": ["RectTransform", {"$type": "InfoBubblePopupTransform", "infoBubbleTransform": "#Popup/Icon"}],
        "children": [{"name": "Icon", "position": [120, 0, 0], "components": ["RectTransform"]},
                     {"name": "Help", "components": ["RectTransform", {"$type": "InfoBubbleButton", "definition": "data/help"}]}]})",
             bottom);
    // The button is in the middle of the popup and the icon 120 to the right, so a bubble that
    // pointed at its button would miss the expected place.
    Get<InfoBubbleButton>(popup, "Help").TryShowBubble();
    ASSERT_EQ(Bubbles(false).size(), 1u);
    Vector2 tip(Get<Engine::Transform>(Bubbles(false).front()->GetObject(), "Tip").Position());
    EXPECT_LT(glm::distance(tip, Vector2(Get<Engine::Transform>(popup, "Icon").Position())), 0.1f);
}

TEST_F(InfoBubbleTest, NewBubbleReplacesThePreviousBubble) {
    // This template has a hide animation of 0.5 seconds. A hidden bubble therefore stays active
    // for a while, which makes the overlap of two bubbles visible.
    content.Write("templates/bubble.json", R"({"name": "Bubble", "components": [{"$type": "SimpleInfoBubbleController",
        "hideAnimation": {"segments": [{"$type": "ObjectTweenSegment", "target": "#Bubble:Image", "action": {"$type": "GraphicFadeTweenAction", "to": 0, "duration": 0.5}}]},
        "titleText": "#Bubble/Title", "descText": "#Bubble/Description", )" +
                                               bubbleParts);
    Define("first", R"(, "title": {"fallback": "First"}, "description": {"fallback": "It helps"}, "hideAfterTime": true, "showDuration": 2)");
    Define("second", R"(, "title": {"fallback": "Second"})");
    Start(R"("data/first")");
    EXPECT_EQ(Bubbles(true).size(), std::size_t{InfoBubbleManager::PRELOAD_COUNT});
    EXPECT_TRUE(Bubbles(false).empty());
    Place(300, 500, Button("first"));
    Place(700, 500, Button("second"));

    Input::Tap({300, 500});
    Input::Tap({300, 500});
    ASSERT_EQ(Bubbles(false).size(), 1u);
    ABaseInfoBubbleController& first = *Bubbles(false).front();
    EXPECT_EQ(TextOf(first, "Description"), "It helps");
    // The two frames add up to 0.7 seconds, more than the fade needs.
    application.Frame(0.1);
    application.Frame(0.6);
    EXPECT_FALSE(first.IsVisible()) << "The second tap was one outside the bubble";

    Input::Tap({300, 500});
    application.Frame(0.02);
    Input::Tap({700, 500});
    EXPECT_EQ(Bubbles(false).size(), 2u) << "One fades while the other comes";
    auto isTouchable = [](const auto* bubble) { return Get<Engine::CanvasGroup>(bubble->GetObject()).IsInteractable(); };
    // The bubble that fades out must no longer take touches, or it could catch a tap meant for the
    // new one.
    EXPECT_EQ(std::ranges::count_if(Bubbles(false), isTouchable), 1);
    for (int i = 0; i < 7; ++i) application.Frame(0.1);
    ASSERT_EQ(Bubbles(false).size(), 1u);
    EXPECT_EQ(TextOf(*Bubbles(false).front(), "Title"), "Second");
    EXPECT_EQ(TextOf(*Bubbles(false).front(), "Description"), "") << "Not what an earlier bubble said";

    Input::Tap({300, 500});
    // After 1.9 of its 2 seconds the bubble is still there. The 8 frames that follow bring the
    // time to 2.7 seconds, which covers the end of the showDuration and the fade of 0.5.
    for (int i = 0; i < 19; ++i) application.Frame(0.1);
    EXPECT_EQ(Bubbles(false).size(), 1u);
    for (int i = 0; i < 8; ++i) application.Frame(0.1);
    EXPECT_TRUE(Bubbles(false).empty()) << "Its time is over";
    // Bubbles are reused. There were more showings than this, but at most two bubbles at the same
    // time.
    EXPECT_EQ(Bubbles(true).size(), 2u);
}

TEST_F(InfoBubbleTest, IsVisibleForTheSameTimeAtEveryGameSpeed) {
    Define("help", R"(, "hideAfterTime": true, "showDuration": 2)");
    Start();
    auto pass = [this](int frames) {
        while (frames-- > 0) application.Frame(0.1);
    };
    for (double speed : {1.0, 2.5}) {
        ABaseInfoBubbleController* bubble = manager->ShowBubble(Engine::Assets::Load<InfoBubbleDefinition>("data/help"), Vector3(500, 500, 0), {});
        Engine::Time::SetScale(0);
        pass(50);
        Engine::Time::SetScale(speed);
        // 19 frames are 1.9 seconds of real time, just below the showDuration of 2. If the game
        // speed counted, 2.5 * 1.9 = 4.75 seconds would have passed and the bubble would be gone.
        // Three more frames make 2.2 seconds. The 50 frames at scale 0 before that must not count.
        pass(19);
        EXPECT_TRUE(bubble->IsVisible()) << "The time doesn't pass while the game is paused";
        pass(3);
        EXPECT_FALSE(bubble->IsVisible()) << speed;
    }
}

TEST_F(InfoBubbleTest, TouchOutsideHidesTheBubbleByItsCloseSetting) {
    Define("help", "");
    Define("quick", R"(, "closeOnDeselect": "Immediately")");
    Define("firm", R"(, "closeOnDeselect": "None")");
    Start();
    // By default a bubble survives the touch and goes when the finger is lifted. With Immediately
    // it goes as soon as the finger is down, and with None it stays.
    struct {
        std::string_view definition;
        bool seenWhileHeld, seenAfter;
    } cases[] = {{"help", true, false}, {"quick", false, false}, {"firm", true, true}};
    for (const auto& [definition, seenWhileHeld, seenAfter] : cases) {
        Engine::StageObject& button = Place(500, 500, Button(definition));
        Input::Tap({500, 500});
        application.Frame(0.02);
        ASSERT_EQ(Bubbles(false).size(), 1u);
        Input::TouchDown(1, {100, 100});
        application.Frame(0.02);
        EXPECT_EQ(!Bubbles(false).empty(), seenWhileHeld) << definition;
        Input::TouchUp(1);
        application.Frame(0.02);
        application.Frame(0.02);
        EXPECT_EQ(!Bubbles(false).empty(), seenAfter) << definition;
        // The next round puts its button in the same place, so this one has to be gone at once and
        // not at the end of a frame.
        Engine::DestroyNow(&button);
    }
}

TEST_F(InfoBubbleTest, TapOnAnotherButtonShowsItsBubble) {
    Define("help", "");
    Start();
    Place(300, 500, Button("help"));
    Place(700, 500, Button("help"));
    Input::Tap({300, 500});
    application.Frame(0.02);
    // This tap is outside the current bubble and on a button at the same time. The hiding must not
    // cancel the new showing, although both concern the same definition.
    Input::Tap({700, 500});
    for (int i = 0; i < 3; ++i) application.Frame(0.02);
    ASSERT_EQ(Bubbles(false).size(), 1u) << "It is the same bubble, hidden and shown again";
    EXPECT_NEAR(Get<Engine::Transform>(Bubbles(false).front()->GetObject(), "Tip").Position().x, 700, 0.1);
}

TEST_F(InfoBubbleTest, EachQuickTapOnNeighbouringButtonsShowsABubble) {
    Define("help", "");
    Start();
    Get<Engine::Canvas>(*bottom).SetSortingOrder(-1);  // below the bubbles, as in the game
    for (int x : {470, 530}) Place(x, 500, Button("help"));
    // The buttons cover 445 to 495 and 505 to 555, while a bubble centred at 470 spans 370 to 570.
    // The bubble is thus wide enough to reach over the neighbour, and the next tap must still show
    // one there.
    for (int x : {470, 530, 470, 530}) {
        Input::Tap({x, 490});
        for (int i = 0; i < 3; ++i) application.Frame(0.02);
        ASSERT_EQ(Bubbles(false).size(), 1u);
        EXPECT_NEAR(Get<Engine::Transform>(Bubbles(false).front()->GetObject(), "Tip").Position().x, x, 0.1);
    }
}

TEST_F(InfoBubbleTest, BubbleIsHiddenWhenItsButtonIsDisabledOrDestroyed) {
    Define("help", "");
    Start();
    Engine::StageObject& button = Place(500, 500, Button("help"));
    // The plus turns each lambda into a plain function pointer. Two lambdas have different types,
    // and the list needs a single one.
    for (auto go :
         {+[](Engine::StageObject& object) { object.SetActive(false); }, +[](Engine::StageObject& object) { Engine::DestroyNow(&object); }}) {
        // The first round leaves the button disabled. Destroying has to come second, because the
        // reference is no longer valid after it.
        button.SetActive(true);
        Input::Tap({500, 500});
        application.Frame(0.02);
        ASSERT_EQ(Bubbles(false).size(), 1u);
        go(button);
        application.Frame(0.02);
        EXPECT_TRUE(Bubbles(false).empty());
    }
}

TEST_F(InfoBubbleTest, BubbleIsHiddenWhenAWindowOpens) {
    Define("help", "");
    Start();
    Place(500, 500, Button("help"));
    Input::Tap({500, 500});
    application.Frame(0.02);
    ASSERT_EQ(Bubbles(false).size(), 1u);
    // The signal alone has to hide the bubble: no window is opened, and no frame passes before the
    // check.
    Core::AGame::Service<View::WindowManager>()->WindowEventSignal.Dispatch(View::WindowEventType::Opening, nullptr);
    EXPECT_TRUE(Bubbles(false).empty());
}

TEST_F(InfoBubbleTest, BubbleFollowsItsTarget) {
    Define("help", "");
    Start();
    Engine::StageObject& thing = Engine::StageObject::Create("Tower");
    // The depth of 50 has no effect on the place on the screen, because the camera is
    // orthographic.
    thing.GetTransform().SetPosition({400, 400, 50});
    ABaseInfoBubbleController* bubble = manager->ShowBubble(Engine::Assets::Load<InfoBubbleDefinition>("data/help"), thing.GetTransform(), {});
    ASSERT_TRUE(bubble);
    thing.GetTransform().SetPosition({600, 300, 50});
    application.Frame(0.02);
    Vector2 tip(Get<Engine::Transform>(bubble->GetObject(), "Tip").Position());
    EXPECT_LT(glm::distance(tip, Vector2(600, 300)), 0.1f);
    // Without its target the bubble stays visible instead of failing or disappearing.
    Engine::DestroyNow(&thing);
    application.Frame(0.02);
    EXPECT_TRUE(bubble->IsVisible());

    // This element belongs to no canvas, so its position can't be translated. ShowBubble then
    // returns null and writes to the log.
    auto& loose = Make(R"({"name": "Loose", "components": ["RectTransform"]})");
    EXPECT_FALSE(manager->ShowBubble(Engine::Assets::Load<InfoBubbleDefinition>("data/help"), loose.GetTransform(), {}));
    EXPECT_NE(log.find("Unable to translate position to window space"), std::string::npos);
}

TEST_F(InfoBubbleTest, TextsContainNamedParameters) {
    content.Write("texts/en.json", R"({"Help": {"Price": "{item} costs {price}"}})");
    Localization::Locale::Select("en");
    content.Write("templates/bubble.json", R"({"name": "Bubble", "components": [{"$type": "UniversalInfoBubbleController",
        "title": "#Bubble/Title", "description": "#Bubble/Description", )" +
                                               bubbleParts);
    Define("price", R"(, "title": "Help/Price")");
    Start();
    auto& button = Get<UniversalInfoBubbleButton>(Place(500, 500, R"({"$type": "UniversalInfoBubbleButton", "baseDefinition": "data/price",
        "defaultParameters": {"price": "5 gems"}})"));
    // The button has no default for item, so this value is used. It has one for price, so the
    // value added next is ignored.
    button.AddParameter("item", "A hat");
    button.AddParameter("price", "Nothing");
    Input::Tap({500, 500});
    ASSERT_EQ(Bubbles(false).size(), 1u);
    EXPECT_EQ(TextOf(*Bubbles(false).front(), "Title"), "A hat costs 5 gems") << "Default parameters of the button have priority";
}

TEST_F(InfoBubbleTest, LockedObjectShowsItsStateInABubble) {
    using namespace Entities::Unlockables;
    content.Write("templates/bubble.json", R"({"name": "Bubble", "components": ["LockedDisplayView", {"$type": "LockedDisplayInfoBubbleController",
        "view": "#Bubble", )" + bubbleParts);
    Define("locked", "");
    Start();
    // The button and the bubble each have a LockedDisplayView. The bubble's view has to take over
    // the state of the button's view.
    Engine::StageObject& thing =
        Place(500, 500, R"("LockedDisplayView", {"$type": "TransformPunch", "animatedTransform": "#Help", "punchPositionStrength": 9},
        {"$type": "LockedDisplayInfoBubbleButton", "view": "#Help", "baseDefinition": "data/locked", "punch": "#Help"})");
    Vector3 position = thing.GetTransform().LocalPosition();
    Input::Tap({500, 500});
    // An object that isn't locked shows no bubble, and the check after the next frame makes sure
    // that it doesn't rattle either.
    EXPECT_TRUE(Bubbles(false).empty()) << "It is open";
    application.Frame(0.02);
    EXPECT_EQ(thing.GetTransform().LocalPosition(), position);
    Get<LockedDisplayView>(thing).SetComingSoon();
    Input::Tap({500, 500});
    ASSERT_EQ(Bubbles(false).size(), 1u);
    EXPECT_EQ(Get<LockedDisplayView>(Bubbles(false).front()->GetObject()).CurrentState(), LockedDisplayState::ComingSoon);
    application.Frame(0.02);
    EXPECT_NE(thing.GetTransform().LocalPosition(), position) << "It rattles";
}

TEST_F(InfoBubbleTest, PlainButtonCanShowVisualsButNotOtherDefinitions) {
    content.Write("templates/bubble.json", R"({"name": "Bubble", "components": [{"$type": "VisualInfoBubbleController", )" + bubbleParts);
    content.Write("data/look.json", R"({"$type": "VisualInfoBubbleDefinition", "prefab": "templates/bubble"})");
    Define("text", "");
    Start();
    Place(300, 500, Button("look"));
    Place(700, 500, Button("text"));
    Input::Tap({300, 500});
    EXPECT_EQ(Bubbles(false).size(), 1u);
    // Both definitions use the same prefab, but its controller can't show this kind. Two taps make
    // sure that failed attempts don't leave more and more bubbles behind, which is why the count
    // below includes inactive ones.
    for (int i = 0; i < 2; ++i) Input::Tap({700, 500});
    EXPECT_NE(log.find("can't show a SimpleInfoBubbleDefinition"), std::string::npos);
    EXPECT_EQ(Bubbles(true).size(), 1u);
}

TEST_F(InfoBubbleTest, ShowsNoBubbleWithoutDataOrPrefab) {
    Define("help", "");
    // Written by hand because Define always adds a prefab.
    content.Write("data/empty.json", R"({"$type": "SimpleInfoBubbleDefinition"})");
    Start();
    auto& button = Get<CountButton>(Place(300, 500, R"({"$type": "CountButton", "baseDefinition": "data/empty"})"));
    // Clears what the set-up has logged, so that the next check concerns just this call. Without
    // data the button does nothing and logs nothing; the missing prefab is reported once Data is
    // set.
    log = "";
    button.TryShowBubble();
    EXPECT_EQ(log, "");
    button.Data = 3;
    button.TryShowBubble();
    EXPECT_NE(log.find("has no prefab assigned"), std::string::npos);
    EXPECT_TRUE(Bubbles(false).empty());
}

}  // namespace
}  // namespace Orvo::InfoBubbles
