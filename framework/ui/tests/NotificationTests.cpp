/*
 * Checks how notification counts travel from holders to the badges, dots, toggles and view
 * behaviours that show or change them. The fixture writes a menu holder with the two children
 * skins and towers and binds one badge to the menu, so a test changes a child through Holder and
 * reads the summed result as text through Badge. This works because loading a holder by name gives
 * the same object that the displays use. Two numbers are told apart throughout: the total count
 * and the unseen count, which is the one the badge shows.
 */
#include "engine/ui/Text.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/notifications/NotificationDisplays.h"
#include "framework/ui/widgets/notifications/NotificationSetters.h"

namespace Orvo::NotificationIcons {
namespace {

class Notifications : public TemplateTest {
protected:
    // The holder files are written before the badge is made, since its display refers to
    // data/menu, which in turn refers to the other two.
    Notifications() {
        content.Write("data/skins.json", R"({"$type": "GlobalNotificationHolder"})");
        content.Write("data/towers.json", R"({"$type": "GlobalNotificationHolder"})");
        content.Write("data/menu.json", R"({"$type": "GlobalNotificationHolder", "children": ["data/skins", "data/towers"]})");
        badge =
            &Make(R"({"components": [{"$type": "NotificationIconDisplay", "holder": "data/menu", "content": "#made/Badge", "number": "#made/Badge"}],
            "children": [{"name": "Badge", "components": ["RectTransform", "Text"]}]})");
    }
    // The loaded pointer is dereferenced at once, so the name must belong to a holder file that
    // the test has already written.
    GlobalNotificationHolder& Holder(std::string_view name) { return *Engine::Assets::Load<GlobalNotificationHolder>(fmt::format("data/{}", name)); }
    // Returns the text of the menu's badge, or an empty string if the badge is hidden.
    std::string Badge() const { return Get<INotificationDisplay>(*badge).IsDisplayed() ? Get<Engine::Text>(*badge, "Badge").GetText() : ""; }

    Engine::StageObject* badge;
};

TEST_F(Notifications, BadgeSumsTheHighestUnseenCountsOfItsChildren) {
    EXPECT_EQ(Badge(), "");
    Holder("skins").SetOwnNotificationsCount(2);
    Holder("towers").SetOwnNotificationEnabled(true);
    EXPECT_EQ(Badge(), "3");
    // A lower count that isn't zero leaves the unseen peak alone: the total is 1 + 1 = 2, while
    // the badge keeps 2 + 1 = 3.
    Holder("skins").SetOwnNotificationsCount(1);
    EXPECT_EQ(Holder("menu").TotalNotificationsCount(), 2);
    EXPECT_EQ(Badge(), "3");
    // Zero does reset the peak of skins, so that only the 1 of towers remains.
    Holder("skins").SetOwnNotificationsCount(0);
    EXPECT_EQ(Badge(), "1");
    Holder("towers").SetOwnNotificationsCount(0);
    EXPECT_EQ(Badge(), "");
}

TEST_F(Notifications, OnlyTheFirstVisibleDotIsEnlarged) {
    Engine::StageObject& screen = Make(R"({"components": [{"$type": "LeadingDot", "dots": ["#made/Gift", "#made/Quests", "#made/Shop"], "scale": 2}],
        "children": [{"name": "Gift", "components": ["RectTransform"]}, {"name": "Quests", "components": ["RectTransform"]},
                     {"name": "Shop", "components": ["RectTransform"]}]})");
    // Gives one digit per child in order, its rounded scale: "211" means that Gift is doubled and
    // the others have their normal size. The frame comes first so that the component can react to
    // the last change.
    auto sizes = [&] {
        application.Frame(0.1);
        std::string all;
        for (const auto& dot : screen.Children()) all += std::to_string(std::lround(dot->GetTransform().LocalScale().x));
        return all;
    };
    EXPECT_EQ(sizes(), "211");
    screen.FindChild("Gift")->SetActive(false);
    // Gift keeps its scale of 2 while it is inactive, so the second 2 is that of Quests, now the
    // first visible dot.
    EXPECT_EQ(sizes(), "221");
    screen.FindChild("Gift")->SetActive(true);
    EXPECT_EQ(sizes(), "211");
}

TEST_F(Notifications, NotificationTurnsLimitTheHoldersShownAtOnce) {
    Make(R"({"components": [{"$type": "NotificationTurns", "holders": ["data/towers", "data/menu"], "mostAtOnce": 1}]})");
    Engine::StageObject& towers = Make(
        R"({"components": [{"$type": "NotificationIconDisplay", "holder": "data/towers", "content": "#made/Dot"}],
            "children": [{"name": "Dot", "components": ["RectTransform"]}]})");
    Holder("skins").SetOwnNotificationsCount(1);
    Holder("towers").SetOwnNotificationsCount(2);
    // While the towers display is inactive it takes up no turn, so the menu's badge may show 1 + 2
    // = 3 although towers comes first in the list.
    towers.SetActive(false);
    EXPECT_EQ(Badge(), "3") << "The button with the other badge is still locked";
    towers.SetActive(true);
    EXPECT_EQ(Badge(), "") << "What matters more comes first";
    // Losing a turn only hides the display; the counts of the holders stay as they are.
    EXPECT_EQ(Holder("towers").TotalUnseenCount(), 2);
    Holder("towers").SetOwnNotificationsCount(0);
    EXPECT_EQ(Badge(), "1");
}

// Following the children of either holder leads back to itself, so a plain recursive sum would
// never end. Both holders report 0 instead, even hen with its own count of 2.
TEST_F(Notifications, HoldersThatContainEachOtherCountNothing) {
    content.Write("data/hen.json", R"({"$type": "GlobalNotificationHolder", "children": ["data/egg"]})");
    content.Write("data/egg.json", R"({"$type": "GlobalNotificationHolder", "children": ["data/hen"]})");
    Holder("hen").SetOwnNotificationsCount(2);
    EXPECT_EQ(Holder("hen").TotalUnseenCount(), 0);
    EXPECT_EQ(Holder("egg").TotalNotificationsCount(), 0);
}

TEST_F(Notifications, SceneObjectsCountUntilTheyAreDestroyed) {
    auto& made = Make(R"({"components": [{"$type": "DynamicNotificationHolder", "parent": "data/menu"}, "ToggleStageObject",
        {"$type": "NotificationToggleDisplay", "holder": "#made", "toggle": "#made"}]})");
    auto& reward = Get<DynamicNotificationHolder>(made);
    reward.SetOwnUnseenCount(4);
    // The unseen count of a dynamic holder is set separately: raising the count to 5 afterwards
    // leaves it at 4, and the badge shows 4.
    reward.SetOwnNotificationsCount(5);
    EXPECT_EQ(Badge(), "4");
    EXPECT_TRUE(Get<StateControls::AToggleableBehaviour>(made).State());
    EXPECT_EQ(Holder("menu").TotalNotificationsCount(), 5);
    // The parent must drop the share of a destroyed holder, or its total would stay at 5.
    Engine::DestroyNow(&made);
    EXPECT_EQ(Holder("menu").TotalNotificationsCount(), 0);
}

TEST_F(Notifications, AreEnabledWhileAnyOfTheirObjectsIsActive) {
    auto& made = Make(R"({"components": [{"$type": "NotificationEnabledSetter", "holder": "data/skins", "objects": ["#made/A", "#made/B"]}],
        "children": [{"name": "A", "active": false, "components": ["EnabledSignalDispatcher"]},
                     {"name": "B", "active": false, "components": ["EnabledSignalDispatcher"]}]})");
    made.FindChild("A")->SetActive(true);
    made.FindChild("B")->SetActive(true);
    // Two active objects still enable a single notification, so the badge shows 1 and not 2.
    EXPECT_EQ(Badge(), "1");
    made.FindChild("A")->SetActive(false);
    EXPECT_EQ(Badge(), "1");
    made.FindChild("B")->SetActive(false);
    EXPECT_EQ(Badge(), "");

    // Gift is already active when the setter is created after it, so the setter has to look at the
    // current state and can't rely on a later signal.
    Make(R"({"children": [{"name": "Gift", "components": ["EnabledSignalDispatcher"]},
        {"components": [{"$type": "NotificationEnabledSetter", "holder": "data/skins", "objects": ["#made/Gift"]}]}]})");
    EXPECT_EQ(Badge(), "1") << "It was there first";

    Holder("towers").SetOwnNotificationEnabled(true);  // as it was when an earlier scene was destroyed
    // With its only object inactive, a new setter has to clear the enabled state that the holder
    // still has.
    Make(R"({"children": [{"name": "Gift", "active": false, "components": ["EnabledSignalDispatcher"]},
        {"components": [{"$type": "NotificationEnabledSetter", "holder": "data/towers", "objects": ["#made/Gift"]}]}]})");
    EXPECT_EQ(Holder("towers").TotalNotificationsCount(), 0);
}

TEST_F(Notifications, ViewsChangeTheCountWhenHidden) {
    struct Case {
        std::string_view change;
        int before, after;
    };
    // The configured count of 7 matters to Set alone. Decrement stops at 0, and Enable turns 2
    // into 1 instead of adding to it.
    for (Case testCase : {Case{"Increment", 2, 3}, {"Decrement", 2, 1}, {"Decrement", 0, 0}, {"Set", 2, 7}, {"Enable", 2, 1}, {"Clear", 2, 0}}) {
        auto& view = Get<View::AViewBehaviour>(
            Make(fmt::format(R"({{"components": [{{"$type": "NotificationModifierViewBehaviour", "holder": "data/skins", "change": "{}", "count": 7,
                "when": "OnHide"}}]}})",
                             testCase.change)));
        Holder("skins").SetOwnNotificationsCount(testCase.before);
        view.OnShowView(nullptr);
        // With "when" set to OnHide, showing the view must leave the count untouched.
        EXPECT_EQ(Holder("skins").OwnNotificationsCount(), testCase.before);
        view.OnHideView(nullptr);
        EXPECT_EQ(Holder("skins").OwnNotificationsCount(), testCase.after) << testCase.change;
    }
}

}  // namespace
}  // namespace Orvo::NotificationIcons
