/*
 * Checks scrolling views, scroll signs, snapping pages, tappable links, and texts and images that
 * follow data, on small stages built from JSON. Tests move time forward with application.Frame and
 * feed touches, wheels and taps through Input, then compare positions, texts or recorded
 * callbacks. The scroll helpers share the view field: Item and HeightOf look inside its "Content"
 * child, so MakeScroller or an assignment to view has to come first. The text tests write their
 * assets into the content folder before they make the object that refers to them.
 */
#include "engine/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/saving/variables/Variables.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/images/DynamicSpriteDisplay.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/widgets/scrolling/ScrollSnapView.h"
#include "framework/ui/widgets/text/GlyphtextLinkAction.h"
#include "framework/ui/widgets/text/VariableDisplayLocalizationParamsManager.h"

namespace Orvo {
namespace {

using Engine::Axis;
using Engine::Input;

struct AutoScrollerTest : TemplateTest {
    // Views are centred on the screen, so this size puts their centre at (500, 500), where the
    // tests press, move the mouse and measure.
    AutoScrollerTest() { Engine::Screen::SetSize(1000, 1000); }
    // A view with a height of 200. The content has a height of 1200, with one item every 100.
    UI::AutoScroller& MakeScroller(std::string_view settings = "") {
        // Item i lies at 550 - 100 * i from the content's centre: item 0 at 550, item 11 at -550.
        // With the content ending at 600 and -600, the outer items are 50 away from its edges.
        std::string items;
        for (int i = 0; i < 12; ++i)
            items += fmt::format(R"({}{{"name": "{}", "position": [0, {}, 0], "components": ["RectTransform"]}})", i ? ", " : "", i, 550 - i * 100);
        // The settings are pasted directly behind the "$type" entry, so text that isn't empty must
        // begin with a comma. Doubled braces are how fmt writes a single one.
        view = &Make(fmt::format(
            R"({{"name": "Canvas", "components": ["Canvas"], "children": [{{"name": "View", "components": [{{"$type": "RectTransform", "size": [200, 200]}},
            "Image", {{"$type": "ScrollRect", "content": "#Canvas/View/Content"}}, {{"$type": "AutoScroller"{}}}], "children": [
                {{"name": "Content", "components": [{{"$type": "RectTransform", "size": [200, 1200]}}], "children": [{}]}}]}}]}})",
            settings, items));
        // Until here the field holds the canvas. From now on it is the scrolling view, as Item and
        // HeightOf expect.
        view = view->FindChild("View");
        return Get<UI::AutoScroller>(*view);
    }
    Engine::RectTransform* Item(std::string_view name) { return &Get<Engine::RectTransform>(*view->FindChild("Content"), name); }
    // Measured from the centre of the view: 0 is centred, positive is above. The view shows -100
    // to 100.
    float HeightOf(std::string_view item) { return Item(item)->Position().y - view->GetTransform().Position().y; }

    Engine::StageObject* view = nullptr;
};

TEST_F(AutoScrollerTest, CentresTheRequestedItem) {
    UI::AutoScroller& scroller = MakeScroller();
    // Item 7 lies at 550 - 700 = -150, so the content moves up by 150. It can move (1200 - 200) /
    // 2 = 500 either way, which is enough here. Item 0 would need 550, so it stops 50 short of the
    // centre.
    scroller.ScrollTo(Item("7"), {.immediate = true});
    EXPECT_NEAR(HeightOf("7"), 0, 0.1);
    scroller.ScrollTo(Item("0"), {.immediate = true});
    EXPECT_NEAR(HeightOf("0"), 50, 0.1) << "There is nothing above it";
    // Without the immediate option the scroll takes time. Item 11 starts 1100 below item 0, at 50
    // - 1100 = -1050, and has to end at -50. It must still be on its way after 0.2 seconds and be
    // there after 0.45.
    scroller.ScrollToBottom();
    application.Frame(0.2);
    EXPECT_LT(HeightOf("11"), -51);
    application.Frame(0.25);
    EXPECT_NEAR(HeightOf("11"), -50, 0.1);
    scroller.ScrollToTop({.immediate = true});
    EXPECT_NEAR(HeightOf("0"), 50, 0.1);
}

// A list with a height of 200 and two signs.
TEST_F(TemplateTest, ListsShowWhereTheyContinue) {
    // The pivot at the top edge lets the content grow downwards when a case changes its height.
    Engine::StageObject& canvas = Make(R"({"name": "Canvas", "components": ["Canvas"], "children": [{"name": "List", "components": [
        {"$type": "RectTransform", "size": [200, 200]}, {"$type": "ScrollRect", "content": "#Canvas/List/Content"},
        {"$type": "ScrollVisualizationDisplay", "scrollRect": "#Canvas/List", "beginningScrollIndicator": "#Canvas/List/Up",
         "endScrollIndicator": "#Canvas/List/Down"}], "children": [
            {"name": "Content", "components": [{"$type": "RectTransform", "pivot": [0.5, 1]}]}, {"name": "Up"}, {"name": "Down"}]}]})");
    Engine::StageObject& list = *canvas.FindChild("List");
    auto& content = Get<Engine::RectTransform>(list, "Content");
    struct Case {
        float height, offset;  // of the content, and how far it is scrolled
        const char* signs;
    };
    // A sign appears only when enough content is hidden on its side. 215 hides 15 below and shows
    // nothing, 240 hides 40 and shows "Down". At 10000 the range is 9800, so offset 9760 leaves 40
    // below and keeps "Down", while 9790 leaves 10 and drops it. The last case checks that the
    // signs disappear again.
    const Case cases[] = {{100, 0, ""},
                          {215, 0, ""},
                          {240, 0, "Down"},
                          {10000, 0, "Down"},
                          {10000, 15, "Down"},
                          {10000, 5000, "UpDown"},
                          {10000, 9760, "UpDown"},
                          {10000, 9790, "Up"},
                          {240, 40, "Up"},
                          {200, 0, ""}};
    for (const Case& each : cases) {
        content.SetSizeAlong(Axis::Vertical, each.height);
        // A normalized position of 1 is the top and 0 the bottom. Offset 5000 of 9800 gives about
        // 0.49. The lower limit of 1 keeps the divisor positive when the content isn't higher than
        // the view, as with heights 100 and 200.
        list.GetComponent<Engine::ScrollRect>()->SetNormalizedPosition(Axis::Vertical, 1 - each.offset / std::max(1.f, each.height - 200));
        application.Frame(0.02);
        // Up is asked first, so both signs together read "UpDown".
        std::string signs;
        for (const char* name : {"Up", "Down"}) signs += list.FindChild(name)->IsActive() ? name : "";
        EXPECT_EQ(signs, each.signs) << each.height << ", " << each.offset;
    }
}

TEST_F(AutoScrollerTest, HorizontalListsFollowMouseWheelsAndTouchpads) {
    Engine::StageObject& canvas = Make(R"({"name": "Canvas", "components": ["Canvas"], "children": [{"name": "List", "components": [
        {"$type": "RectTransform", "size": [200, 200]}, "Image", {"$type": "ScrollRect", "content": "#Canvas/List/Content", "horizontal": true, "vertical": false}],
        "children": [{"name": "Content", "components": [{"$type": "RectTransform", "size": [1000, 200]}]}]}]})");
    auto& content = Get<Engine::RectTransform>(*canvas.FindChild("List"), "Content");
    // The wheel acts on what is under the mouse, so the pointer has to be over the list first.
    Input::MouseMove({500, 500});
    // A vertical wheel step moves a list that scrolls only horizontally, by 60 units.
    Input::Scroll({0, -1});
    EXPECT_EQ(content.AnchoredPosition(), Engine::Vector2(-60, 0));
    // A sideways step counts the same: two of them add -120 to the -60 from before. The content
    // can move 400 either way, so no edge is involved.
    Input::Scroll({-2, 0});
    EXPECT_EQ(content.AnchoredPosition(), Engine::Vector2(-180, 0));
}

TEST_F(AutoScrollerTest, ReportsTheEndOfEachScrollOnce) {
    UI::AutoScroller& scroller = MakeScroller(R"(, "allowUserInterruption": true, "scaleTimeByDistance": true)");
    std::string received;
    scroller.OnScrollEnded.AddListener([&] { received += "ended "; });
    // The callback keeps a view of the text, not a copy, so pass only literals or strings that
    // outlive the scroll.
    auto says = [&](std::string_view text) { return Engine::Action<>([&received, text] { received += text; }); };
    // A null target reports nothing: neither the event nor this callback leaves a trace in the
    // string.
    scroller.ScrollTo(nullptr, {.completed = says("never")});
    scroller.ScrollTo(Item("5"), {.completed = says("first ")});
    application.Frame(0.01);
    // A new scroll ends the running one at once, without another frame. The event comes before the
    // completion callback of the same scroll.
    scroller.ScrollTo(Item("1"), {.completed = says("second ")});
    EXPECT_EQ(received, "ended first ");
    application.Frame(0.01);
    // Touching the view interrupts the scroll because of allowUserInterruption, and an interrupted
    // scroll still counts as completed.
    Input::TouchDown(1, {500, 500});
    EXPECT_EQ(received, "ended first ended second ");
    Input::TouchUp(1);

    scroller.ScrollTo(Item("1"), {.immediate = true});
    // Forgets what the immediate scroll reported, so that only the next one is compared.
    received = "";
    // Item 1 is at 450 and item 6 at -50, which is 500 apart and half of the scrollable range. The
    // time follows from that distance and comes to 0.2 seconds, between the two checks at 0.19 and
    // 0.21. The given duration of 9 must have no effect.
    scroller.ScrollTo(Item("6"), {.completed = says("in time"), .duration = 9});
    application.Frame(0.19);
    EXPECT_EQ(received, "");
    application.Frame(0.02);
    EXPECT_EQ(received, "ended in time") << "500 units at 1000 in 0.4 seconds";
}

TEST_F(AutoScrollerTest, CompletionCallbackCanStartAnotherScroll) {
    UI::AutoScroller& scroller = MakeScroller();
    // The callback starts a scroll while another ScrollTo call is still ending this one. The
    // nested scroll to item 3 wins, and the outer one to item 9 is reported as completed before
    // its call returns.
    scroller.ScrollTo(Item("5"), {.completed = [&] { scroller.ScrollTo(Item("3"), {.duration = 1}); }});
    application.Frame(0.1);
    bool isOver = false;
    scroller.ScrollTo(Item("9"), {.completed = [&] { isOver = true; }, .duration = 2});
    EXPECT_TRUE(isOver);
    // Three seconds are as long as both durations together, so no scroll can still be under way
    // when the position is checked.
    for (int i = 0; i < 30; ++i) application.Frame(0.1);
    EXPECT_NEAR(HeightOf("3"), 0, 0.1);
}

// Five pages with a width of 100 in a view of 300, and one of 40 at the end.
TEST_F(AutoScrollerTest, SnapViewCentresTheNearestPage) {
    std::string pages;
    for (int i = 0; i < 6; ++i)
        pages += fmt::format(R"({}{{"name": "{}", "components": [{{"$type": "RectTransform", "size": [{}, 100]}}]}})", i ? ", " : "", i,
                             i == 5 ? 40 : 100);
    auto& canvas = Make(fmt::format(
        R"({{"name": "Canvas", "components": ["Canvas"], "children": [{{"name": "View", "components": [{{"$type": "RectTransform", "size": [300, 200]}},
        "Image", {{"$type": "ScrollRect", "content": "#Canvas/View/Content", "horizontal": true, "vertical": false}}, {{"$type": "ScrollSnapView", "centerEdgePages": true}}], "children": [
            {{"name": "Content", "components": [{{"$type": "RectTransform", "anchorMin": [0, 0.5], "anchorMax": [0, 0.5], "pivot": [0, 0.5], "size": [0, 100]}},
                {{"$type": "HorizontalLayoutGroup", "controlWidth": false, "controlHeight": false}}, {{"$type": "ContentSizeFitter", "horizontal": "PreferredSize"}}], "children": [{}]}}]}}]}})",
        pages));
    view = canvas.FindChild("View");
    auto& snap = Get<CustomUI::ScrollSnapView>(*view);
    // Goes through the centre of the page's rectangle, so the result doesn't depend on the page's
    // pivot. 0 means that the page is in the middle of the view.
    auto distance = [&](std::string_view page) { return Item(page)->TransformPoint(Engine::Vector3(Item(page)->GetRect().Center(), 0)).x - 500; };
    std::string turned;
    snap.OnPageChanged.AddListener([&](int page) { turned += fmt::format("{} ", page); });
    EXPECT_NEAR(distance("0"), 0, 0.5f) << "The first one has room to get there";
    // A page number beyond the end leads to the last page, 5. With false the page is in place at
    // once, with no frame in between.
    snap.GoToPage(99, false);
    EXPECT_NEAR(distance("5"), 0, 0.5f) << "So has the narrow one at the end";
    snap.GoToPage(2, false);
    // Going to the current page again must not report a change, so 2 appears once in the string.
    snap.GoToPage(2, false);
    EXPECT_EQ(turned, "5 2 ");

    // Drags by the given distance in ten steps, waits 0.8 seconds so that the finger has no speed
    // left when it is lifted, then gives the view 0.6 seconds to settle on a page.
    auto swipe = [&](float way) {
        Input::TouchDown(1, {500, 500});
        for (int i = 1; i <= 10; ++i) {
            Input::TouchMove(1, {500 + way * i / 10, 500});
            application.Frame(0.02);
        }
        for (int i = 0; i < 40; ++i) application.Frame(0.02);  // the finger doesn't move
        Input::TouchUp(1);
        for (int i = 0; i < 30; ++i) application.Frame(0.02);
    };
    // Pages are 100 apart. From page 2, 90 to the left comes closest to page 3. A drag of 45 is
    // less than half a page, so the view returns to page 3, and 90 to the right leads back to page
    // 2.
    swipe(-90);
    EXPECT_EQ(snap.CurrentPage(), 3);
    EXPECT_NEAR(distance("3"), 0, 0.5f);
    swipe(45);
    EXPECT_EQ(snap.CurrentPage(), 3) << "Too little";
    EXPECT_NEAR(distance("3"), 0, 0.5f);
    swipe(90);
    EXPECT_EQ(snap.CurrentPage(), 2);
    // Removes the current page and its neighbours behind the view's back. The next page must then
    // be worked out from the children that remain, which is page 0 alone.
    for (const char* page : {"1", "2", "3", "4", "5"}) Engine::DestroyNow(&Item(page)->GetObject());
    snap.NextPage();
    EXPECT_EQ(snap.CurrentPage(), 0) << "The others are gone";
}

// Stands in for the platform and records opened addresses. It registers itself while it lives and
// clears the registration at its end, so it has to outlive the taps of the test.
struct Browser : Utils::IPlatform {
    Browser() { SetCurrent(this); }
    ~Browser() override { SetCurrent(nullptr); }
    Engine::Task<bool> OpenUrl(std::string url) override {
        // Appends instead of replacing, so opening an address twice for one tap would fail the
        // comparison.
        opened += url;
        co_return true;
    }
    bool ShowMessage(std::string_view, bool) override { return false; }
    Engine::Task<Utils::ShareOutcome> ShareText(std::string, std::string, std::string) override { co_return Utils::ShareOutcome::Unknown; }
    bool HasSystemFeature(std::string_view) const override { return false; }
    void StartAgainAfterExit() override {}
    std::string opened;
};

struct WidgetTextTest : TemplateTest {};

TEST_F(WidgetTextTest, LinksOpenInTheBrowserOrAreHandled) {
    Engine::Screen::SetSize(1000, 1000);
    Browser browser;
    // Makes a fresh text for each tap and returns the ID that the click event delivered. Both
    // records are cleared first, so later checks see this tap alone. The canvas is destroyed
    // before returning, so the next one, which has the same names, doesn't compete with it.
    auto tapOn = [&](std::string_view link, bool openUrl) {
        browser.opened = log = "";
        Engine::StageObject& canvas = Make(fmt::format(R"({{"name": "Canvas", "components": ["Canvas"], "children": [{{"name": "Text", "components": [
            {{"$type": "RectTransform", "size": [400, 100]}}, {{"$type": "Text", "text": "<link={}>All of this text is a link</link>", "fontSize": 60}},
            {{"$type": "GlyphtextLinkAction", "openUrlInBrowser": {}}}]}}]}})",
                                                       link, openUrl));
        std::string received;
        Get<Utils::GlyphtextLinkAction>(canvas, "Text").OnLinkClickedEvent.AddListener([&](const std::string& id) { received = id; });
        // The text box covers 300 to 700 across and 450 to 550 in height, so this point is inside
        // it.
        Input::Tap({400, 520});
        Engine::DestroyNow(&canvas);
        return received;
    };
    EXPECT_EQ(tapOn("https://example.com", true), "https://example.com");
    EXPECT_EQ(browser.opened, "https://example.com");
    tapOn("www.example.com", true);
    EXPECT_EQ(browser.opened, "https://www.example.com");
    // Nothing is opened if the option is off or if the link isn't an address. The listener
    // receives the link in both cases, and exactly one line is logged.
    for (auto [link, openUrl] : {std::pair("https://example.com", false), std::pair("hero", true)}) {
        EXPECT_EQ(tapOn(link, openUrl), link);
        EXPECT_EQ(browser.opened, "");
        EXPECT_EQ(log, fmt::format("Custom link handling for: {}\n", link));
    }
}

TEST_F(WidgetTextTest, TextsFollowVariablesWhileShown) {
    content.Write("texts/en.json", R"({"Hud": {"Coins": "{coins} coins, {speed}"}})");
    content.Write("data/coins.json", R"({"$type": "IntVariable", "initialValue": 5})");
    content.Write("data/speed.json", R"({"$type": "FloatVariable", "initialValue": 1.5})");
    // The parameter "nothing" has no variable and must not disturb the others. The format "0.00"
    // turns 1.5 into "1.50".
    auto& text = Make(R"({"name": "Text", "components": ["ParentViewBehaviourEnable", "Text", {"$type": "LocalizeStringEvent", "string": "Hud/Coins"},
        {"$type": "VariableDisplayLocalizationParamsManager", "paramValues": [
            {"name": "coins", "variable": "data/coins"}, {"name": "speed", "variable": "data/speed", "formatString": "0.00"}, {"name": "nothing"}]}]})");
    auto shown = [&] { return Get<Engine::Text>(text).GetText(); };
    EXPECT_EQ(shown(), "5 coins, 1.50");
    // Loading gives the same object that the component listens to, so setting its value changes
    // the text at once.
    auto* coins = Engine::Assets::Load<DataStructures::AVariable<int>>("data/coins");
    coins->SetValue(6);
    EXPECT_EQ(shown(), "6 coins, 1.50");
    text.SetActive(false);
    // Hiding the text has to remove its listener. The 7 set meanwhile is picked up when the text
    // is shown again.
    EXPECT_TRUE(coins->OnBaseChangedEvent.IsEmpty());
    coins->SetValue(7);
    text.SetActive(true);
    EXPECT_EQ(shown(), "7 coins, 1.50");
}

TEST_F(WidgetTextTest, DynamicSpriteIsShownWhenItIsLoaded) {
    using namespace DynamicSprites;
    content.Write("data/none.json", R"({"$type": "Shape"})");
    // One object plays every role: "#News" is the image as well as the loading toggle.
    auto& object = Make(R"({"name": "News", "components": ["ParentViewBehaviourEnable", "Image", "ToggleStageObject",
        {"$type": "DynamicSpriteDisplay", "image": "#News", "loadingToggle": "#News", "fallbackSprite": "data/none"}]})");
    auto& display = Get<DynamicSpriteDisplay>(object);
    auto& isLoading = Get<StateControls::AToggleableBehaviour>(object);
    auto shown = [&] { return Get<Engine::Image>(object).GetSprite(); };
    Engine::Texture &picture = Engine::Texture::Create(1, 1), &other = Engine::Texture::Create(1, 1);

    Engine::Promise<Engine::Sprite*> promise, broken;
    auto source = std::make_shared<PromiseDynamicSpriteAsset>(promise);
    display.SetDynamicSprite(source);
    // Setting the same source twice must not leave a second listener behind, which the
    // HasListeners check below would reveal after the source is replaced.
    display.SetDynamicSprite(source);
    EXPECT_TRUE(isLoading.State());
    object.SetActive(false);
    // The picture arrives while the object is hidden. The image keeps its old sprite until the
    // object is active again, and then loading ends too.
    promise.Dispatch(&picture);
    EXPECT_NE(shown(), &picture);
    object.SetActive(true);
    EXPECT_EQ(shown(), &picture);
    EXPECT_FALSE(isLoading.State());

    display.SetDynamicSprite(std::make_shared<ClassicDynamicSpriteAssetController>(&other));
    EXPECT_EQ(shown(), &other);
    EXPECT_FALSE(source->OnSpriteUpdated().HasListeners());
    // Without a source the fallback sprite is shown.
    display.SetDynamicSprite(nullptr);
    EXPECT_EQ(shown(), Engine::Assets::Load<Engine::Sprite>("data/none"));
    auto late = std::make_shared<PromiseDynamicSpriteAsset>(broken);
    display.SetDynamicSprite(late);
    EXPECT_TRUE(isLoading.State());
    // Dropping a source that is still loading must end the loading state as well.
    display.SetDynamicSprite(nullptr);
    EXPECT_FALSE(isLoading.State());
    display.SetDynamicSprite(late);
    // A failed load ends the loading state and leaves the fallback sprite in place.
    broken.ReportFail(std::make_exception_ptr(std::runtime_error("Offline")));
    EXPECT_FALSE(isLoading.State());
    EXPECT_EQ(shown(), Engine::Assets::Load<Engine::Sprite>("data/none"));
}

}  // namespace
}  // namespace Orvo
