/*
 * Checks when the top panel is visible, which depends on both the open screen and the views that
 * ask to hide it. The test moves between "home" and "map" while two views are shown and hidden.
 */
#include "framework/ui/tests/ScreenTest.h"
#include "game/common/ViewExtensions.h"

namespace Entities::Global {
namespace {

using Orvo::View::ScreenTest;

TEST_F(ScreenTest, TopPanelIsHiddenUntilTheLastViewIsHidden) {
    AddScreen("home");
    AddScreen("map");
    StartScreens();
    content.Write("menu.json", R"({"name": "Menu", "components": [{"$type": "ViewExtensions", "navigationController": "#Menu"},
        {"$type": "NavigationController", "topPanel": "#Menu/Panel", "screensWithNavigation": ["data/home", "data/map"], "screensWithoutTopPanel": ["data/map"]}],
        "children": [{"name": "Panel"}]})");
    content.Write("view.json", R"({"components": [{"$type": "RequiredCurrenciesViewBehaviour", "hideTopPanel": true}]})");
    Engine::StageObject& panel = *Engine::Instantiate(Engine::Assets::GetTemplate("menu")).FindChild("Panel");
    auto makeView = [] { return Engine::Instantiate(Engine::Assets::GetTemplate("view")).GetComponent<RequiredCurrenciesViewBehaviour>(); };
    auto *first = makeView(), *second = makeView();
    Go("home");
    EXPECT_TRUE(panel.IsActive());
    first->OnShowView(nullptr);
    second->OnShowView(nullptr);
    EXPECT_FALSE(panel.IsActive());
    first->OnHideView(nullptr);
    // One view is still shown, so coming back to a screen with the panel must not show it.
    Go("map");
    Go("home");
    EXPECT_FALSE(panel.IsActive());
    second->OnHideView(nullptr);
    EXPECT_TRUE(panel.IsActive());
    // No view hides the panel now; "map" does so by its place in screensWithoutTopPanel.
    Go("map");
    EXPECT_FALSE(panel.IsActive());
}

}  // namespace
}  // namespace Entities::Global
