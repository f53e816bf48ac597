/*
 * Checks the finalizers that open the first screen, and a window on it, when loading ends. The
 * fixture prepares a window, a scene and a screen definition that points at the scene. Each test
 * starts TryFinalizeLoad, lets it proceed with Run and then reads the task, which holds either
 * whether the finalizer took charge or an error.
 */
#include "framework/ui/screen/ScreenLoadFinalizer.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tests/WindowTest.h"

#include "engine/Log.h"
#include "engine/objects/Scene.h"

namespace Orvo::Loader {
namespace {

class FirstViews : public View::WindowTest {
protected:
    FirstViews() {
        AddWindow("news", R"("WindowController")");
        content.Write("scenes/Town.json", R"({"objects": [{"name": "Town"}]})");
        content.Write("data/town.json", R"({"$type": "FetchableScreenDefinition", "ID": "town", "sceneAsset": "scenes/Town"})");
        Start();
        town = Engine::Assets::Load<View::ScreenDefinition>("data/town");
        Engine::StageObject::Create("Screens").AddComponent<View::ScreenManager>().Load({});
    }
    View::ScreenDefinition* town;
};

TEST_F(FirstViews, WindowOpensAfterItsScreenIsLoaded) {
    // Both a screen and a window are needed to take charge, though a screen alone is still loaded.
    // Nothing is reset between the cases, so their order matters: the one without a screen has to
    // run before Town is loaded, and the one that opens a window comes last.
    struct {
        View::ScreenDefinition* screen;
        View::WindowDefinition* window;
        bool tookCharge;
    } cases[] = {{nullptr, &Definition("news"), false}, {town, nullptr, false}, {town, &Definition("news"), true}};
    for (const auto& testCase : cases) {
        WindowOnScreenLoadFinalizer finalizer(testCase.screen, testCase.window);
        Engine::Task<bool> done = finalizer.TryFinalizeLoad();
        Run();
        EXPECT_EQ(done.Result(), testCase.tookCharge);
        EXPECT_EQ(Engine::Scene::Find("Town") != nullptr, testCase.screen != nullptr);
        EXPECT_EQ(windows->OpenedWindows().size(), testCase.tookCharge ? 1u : 0u);
    }
}

TEST_F(FirstViews, MissingScreenFailsTheBoot) {
    // The definition exists but its scene is not written, so the failure comes from loading the
    // scene.
    content.Write("data/lost.json", R"({"$type": "FetchableScreenDefinition", "ID": "lost", "sceneAsset": "scenes/Lost"})");
    ScreenLoadFinalizer finalizer(Engine::Assets::Load<View::ScreenDefinition>("data/lost"));
    Engine::Task<bool> done = finalizer.TryFinalizeLoad();
    Run();
    EXPECT_NE(Engine::Log::Describe(done.Error()).find("scenes/Lost"), std::string::npos) << "and says what is missing";
}

}  // namespace
}  // namespace Orvo::Loader
