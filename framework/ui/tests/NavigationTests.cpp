/*
 * Opens windows and screens from text expressions, through the same services a game uses. The
 * fixture writes definitions, templates and a scene as JSON, creates the game and its services,
 * and runs frames until the managers have loaded. A test then hands an expression to the
 * ControlExpressionsManager, invokes the action it gets back and looks at the open windows, the
 * visited feature and the loaded scene.
 */
#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/control_expressions/Navigation.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::ControlExpressions {
namespace {

class Navigation : public testing::Test {
protected:
    Navigation() {
        // The registered sheets lead from the IDs in expressions to assets: "offer" is listed by
        // the windows sheet and "map" by the screens sheet.
        content.Write("GlobalData.json", R"({"$type": "GlobalData", "registeredDataSheets": [
            {"type": "Orvo.View.WindowDefinitionsProvider", "asset": "data/windows"},
            {"type": "Orvo.View.ScreenDefinitionsTranslator", "asset": "data/screens"}]})");
        content.Write("data/windows.json", R"({"$type": "WindowDefinitionsProvider", "definitions": ["data/offer"]})");
        content.Write("data/offer.json", R"({"$type": "WindowDefinition", "ID": "offer", "templateObjectReference": "templates/offer"})");
        content.Write("templates/offer.json",
                      R"({"components": ["RectTransform", {"$type": "FeatureWindowController", "feature": "data/feature"}]})");
        content.Write("data/feature.json", R"({"$type": "FeatureDefinition", "uniqueID": "offers"})");
        content.Write("data/features.json", R"({"$type": "FeaturesDataVariable", "saveID": "features"})");
        content.Write("data/screens.json", R"({"$type": "ScreenDefinitionsTranslator", "definitions": ["data/map"]})");
        content.Write("data/map.json", R"({"$type": "FetchableScreenDefinition", "ID": "map", "sceneAsset": "scenes/Map"})");
        content.Write("scenes/Map.json", R"({"objects": []})");
        content.Write("data/screen.json", R"({"$type": "OpenScreenControlExpressionsHandler"})");
        content.Write("data/window.json", R"({"$type": "OpenWindowControlExpressionsHandler"})");
        content.Write("templates/services.json",
                      R"({"name": "Services", "components": ["ScreenManager", {"$type": "FeaturesManager", "saveData": "data/features"},
            {"$type": "ControlExpressionsManager", "handlers": ["data/screen", "data/window"]},
            {"$type": "WindowManager", "topUI": "#Services/Top", "mainUI": "#Services/Main", "bottomUI": "#Services/Bottom"}],
            "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}, {"name": "Main", "components": ["RectTransform", "Canvas"]},
                         {"name": "Bottom", "components": ["RectTransform", "Canvas"]}]})");
        // Assets are cached by path, and these paths are the same for each test of the fixture, so
        // the cache is dropped before anything is loaded from the new files.
        Engine::Assets::Forget();
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        auto& services = Engine::Instantiate(Engine::Assets::GetTemplate("templates/services"));
        windows = services.GetComponent<View::WindowManager>();
        expressions = services.GetComponent<ControlExpressionsManager>();
        // Loading goes on over several frames, so the task is kept in a member and Run gives it
        // time before the test body begins.
        loading = windows->Load({});
        services.GetComponent<View::ScreenManager>()->Load({});
        Run();
    }
    // Returns false both if no action is found for the expression and if the action itself reports
    // failure. Frames are run in either case, so the caller sees the state after any loading the
    // action has begun.
    bool Invoke(std::string_view expression) {
        auto action = expressions->TryGetExpressionAction(expression);
        bool invoked = action && action->InvokeAction();
        Run();
        return invoked;
    }
    // Five frames make 0.1 seconds; it is the number of frames that lets tasks spread over several
    // of them move on.
    void Run() {
        for (int i = 0; i < 5; ++i) application.Frame(0.02);
    }

    Engine::ContentFolder content;
    Engine::Application application;
    // This pointer and the next belong to components of the services object and are set in the
    // constructor, before any test uses them.
    View::WindowManager* windows;
    ControlExpressionsManager* expressions;
    Engine::Task<> loading;
};

TEST_F(Navigation, OpensScreensAndWindowsByExpression) {
    auto& feature = *Engine::Assets::Load<Entities::Features::FeatureDefinition>("data/feature");
    int visits = 0;
    feature.SignalVisited.AddListener([&] { ++visits; });
    // Asterisks separate the handler's keyword, the ID and further parts, which are ignored. The
    // window's template holds a FeatureWindowController, so opening it also counts as a visit to
    // the feature.
    EXPECT_TRUE(Invoke("OpenWindow*offer*ignored"));
    EXPECT_EQ(windows->OpenedWindows().size(), 1);
    EXPECT_EQ(visits, 1);
    EXPECT_TRUE(Core::AGame::Service<Entities::Features::FeaturesManager>()->HasBeenVisitedSinceLastNotification(feature));

    // In turn: no ID, an empty ID, a keyword in the wrong case, an unknown screen and an unknown
    // window. None may succeed or change the number of open windows.
    for (std::string_view wrong : {"OpenScreen", "OpenScreen*", "openscreen*map", "OpenScreen*nowhere", "OpenWindow*nothing"})
        EXPECT_FALSE(Invoke(wrong));
    EXPECT_EQ(windows->OpenedWindows().size(), 1);

    auto& map = *Engine::Assets::Load<View::ScreenDefinition>("data/map");
    // The expression comes from the handler itself, which checks that what it creates can also be
    // read back.
    EXPECT_TRUE(Invoke(Engine::Assets::Load<OpenScreenControlExpressionsHandler>("data/screen")->CreateExpression(map)));
    // The offer window was still open until now; opening a screen must close it.
    EXPECT_TRUE(windows->OpenedWindows().empty());
    EXPECT_NE(Engine::Scene::Find("Map"), nullptr);
}

}  // namespace
}  // namespace Orvo::ControlExpressions
