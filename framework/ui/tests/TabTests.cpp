/*
 * Builds a book of two tabs from JSON and checks which page is active after a tab is chosen in
 * code or by a click. The initial tab set in code must win over the default tab of the JSON. A
 * listener on the group counts the changes meanwhile.
 */
#include "engine/ui/Button.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/tabs/TabGroup.h"

namespace Orvo::CustomUI {
namespace {

class Tabs : public TemplateTest {};

TEST_F(Tabs, OnlyTheSelectedTabIsOpen) {
    auto tab = [](const char* name) {
        // Doubled braces come out as single ones, and {0} becomes the name, so tab A refers to
        // #made/A and #made/A/Page.
        return fmt::format(
            R"({{"name": "{0}", "components": ["Button", {{"$type": "TabController", "buttons": ["#made/{0}"], "toggles": ["#made/{0}"]}},
            {{"$type": "ToggleStageObject", "on": ["#made/{0}/Page"]}}], "children": [{{"name": "Page"}}]}})",
            name);
    };
    auto& book = Make(fmt::format(
        R"({{"components": ["ParentViewBehaviour", {{"$type": "TabGroupController", "tabs": ["#made/A", "#made/B"], "defaultTab": "#made/A"}}],
        "children": [{}, {}]}})",
        tab("A"), tab("B")));
    auto& group = Get<TabGroupController>(book);
    int changes = 0;
    group.OnTabChanged.AddListener([&](TabController*) { ++changes; });
    auto open = [&] {
        std::string pages;
        for (const char* name : {"A", "B"}) pages += book.FindChild(name)->FindChild("Page")->IsActive() ? name : "";
        return pages;
    };
    group.SetInitialTab(&Get<TabController>(*book.FindChild("B")));
    application.Frame(0);
    EXPECT_EQ(open(), "B");
    EXPECT_EQ(changes, 2) << "The tab changes to none, and then to this tab";
    // B is already selected, so this click must not raise the count above 2.
    Get<Engine::Button>(*book.FindChild("B")).Clicked.Dispatch();
    EXPECT_EQ(changes, 2);
    Get<Engine::Button>(*book.FindChild("A")).Clicked.Dispatch();
    EXPECT_EQ(open(), "A");
    EXPECT_EQ(group.CurrentTab(), &Get<TabController>(*book.FindChild("A")));
}

}  // namespace
}  // namespace Orvo::CustomUI
