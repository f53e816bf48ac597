/*
 * Checks a column that is cut to a limited height while folded, opens on a tap and counts the
 * badges that are out of sight. The fixture builds a canvas with a button and a masked column
 * around a list of three items. Tests switch items on and off or tap the button, wait with Play
 * and then read the height, the two toggles and the badge count.
 */
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/layouts/FoldoutLayout.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Orvo {
namespace {

using Engine::Input;

// Items with a height of 100 and a badge. Only the first one is visible.
struct FoldoutTest : TemplateTest {
    FoldoutTest() {
        Engine::Screen::SetSize(1000, 1000);
        std::string items;
        for (int i = 0; i < 3; ++i) {
            // For i = 1 the placeholders become a comma, the name 1, active false, and twice the 1
            // in the paths to the item's own holder and dot. Doubled braces are literal braces of
            // the JSON.
            items += fmt::format(
                R"({}{{"name": "{}", "active": {}, "components": [{{"$type": "RectTransform", "size": [100, 100]}}, {{"$type": "LayoutElement", "height": {{"preferred": 100}}}},
                "DynamicNotificationHolder", {{"$type": "NotificationIconDisplay", "holder": "#Canvas/Column/Items/{}", "content": "#Canvas/Column/Items/{}/Dot"}}],
                "children": [{{"name": "Dot", "components": ["RectTransform"]}}]}})",
                i ? ", " : "", i, i == 0, i, i);
        }
        // The limit of 101 is just above the height of one item, so a height of 100 means that all
        // content fits, and 101 that the column is cut off. The pivot at the top edge lets the
        // column grow downwards from a fixed place.
        canvas = &Make(fmt::format(R"({{"name": "Canvas", "components": ["Canvas", "ParentViewBehaviourEnable"], "children": [
            {{"name": "Button", "position": [300, 0, 0], "components": ["RectTransform", "Image", "Button", "ToggleStageObject", "DynamicNotificationHolder"]}},
            {{"name": "Column", "position": [0, 400, 0], "components": [{{"$type": "RectTransform", "pivot": [0.5, 1], "size": [100, 0]}}, "RectMask", "ToggleCanvasGroup",
                {{"$type": "FoldoutLayout", "foldoutButton": "#Canvas/Button", "canFoldoutToggle": "#Canvas/Button", "hasItemsToggle": "#Canvas/Column", "container": "#Canvas/Column",
                  "itemsParent": "#Canvas/Column/Items", "maxFoldedInHeight": 101}},
                {{"$type": "FoldoutHiddenNotificationDisplay", "foldout": "#Canvas/Column", "viewport": "#Canvas/Column", "hiddenHolder": "#Canvas/Button"}}],
             "children": [{{"name": "Items", "components": [{{"$type": "RectTransform", "anchorMin": [0.5, 1], "anchorMax": [0.5, 1], "pivot": [0.5, 1], "size": [100, 0]}},
                {{"$type": "VerticalLayoutGroup", "controlWidth": false, "controlHeight": false}}, {{"$type": "ContentSizeFitter", "vertical": "PreferredSize"}}], "children": [{}]}}]}}]}})",
                                   items));
        column = canvas->FindChild("Column");
        Play();
    }
    // Passes 30 * 0.02 = 0.6 seconds, so that layout and folding have settled before a test reads
    // them.
    void Play() {
        for (int i = 0; i < 30; ++i) application.Frame(0.02);
    }
    Engine::StageObject& Item(std::string_view name) { return *column->FindChild("Items")->FindChild(name); }
    float Height() { return Get<Engine::RectTransform>(*column).Size().y; }
    // The button's holder is the hiddenHolder of FoldoutHiddenNotificationDisplay, so its own
    // count is the number of badges out of sight.
    int HiddenBadges() { return Get<NotificationIcons::DynamicNotificationHolder>(*canvas, "Button").OwnNotificationsCount(); }
    bool CanUnfold() { return Get<StateControls::AToggleableBehaviour>(*canvas, "Button").State(); }
    bool HasItems() { return Get<StateControls::AToggleableBehaviour>(*column).State(); }

    Engine::StageObject* canvas = nullptr;
    Engine::StageObject* column = nullptr;
};

TEST_F(FoldoutTest, ShowsTheFirstItemAndCountsHiddenBadges) {
    EXPECT_EQ(Height(), 100);
    EXPECT_FALSE(CanUnfold()) << "There is nothing more";
    for (const char* more : {"1", "2"}) Item(more).SetActive(true);
    Get<NotificationIcons::DynamicNotificationHolder>(Item("0")).SetOwnUnseenCount(1);
    // Item 1 is hidden as well but gets no badge, so the count of 1 below stands for item 2 alone.
    for (const char* item : {"0", "2"}) {
        auto& holder = Get<NotificationIcons::DynamicNotificationHolder>(Item(item));
        holder.SetOwnUnseenCount(1);
        holder.SetOwnNotificationsCount(1);
    }
    Play();
    EXPECT_EQ(Height(), 101);
    EXPECT_TRUE(CanUnfold());
    EXPECT_EQ(HiddenBadges(), 1) << "The first one's can be seen";

    // The button is 300 to the right of the centre of a 1000 by 1000 screen, which is (800, 500).
    Input::Tap({800, 500});
    Play();
    EXPECT_EQ(Height(), 300);
    EXPECT_EQ(HiddenBadges(), 0);
    // While unfolded, the height follows the active items, from 300 to 200. Folding cuts it to 101
    // again, as two items are still more than the limit.
    Item("2").SetActive(false);
    Play();
    EXPECT_EQ(Height(), 200);
    Input::Tap({800, 500});
    Play();
    EXPECT_EQ(Height(), 101);
}

TEST_F(FoldoutTest, MakesRoomForAnIncomingItem) {
    EXPECT_TRUE(HasItems());
    Item("0").SetActive(false);
    Play();
    EXPECT_FALSE(HasItems());
    auto& layout = Get<CustomUI::FoldoutLayout>(*column);
    layout.RevealForIncomingItem();
    Play();
    EXPECT_TRUE(HasItems()) << "It is on its way";
    Item("1").SetActive(true);
    Play();
    // The arrival of item 1 has used up the reveal. When the item goes, nothing keeps the column
    // shown any longer.
    Item("1").SetActive(false);
    Play();
    EXPECT_FALSE(HasItems());
}

}  // namespace
}  // namespace Orvo
