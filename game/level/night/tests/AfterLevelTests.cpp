/*
 * Plays a small level scene straight into its AfterLevel state and checks when the run goes on.
 * The fixture builds the scene from JSON, hands the run to the state controller, forces the state
 * and lets it open the report window. One test closes that window and expects the hook to be
 * called once; the other destroys the game, the windows and the scene first and expects no call.
 */
#include "framework/ui/tests/WindowTest.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"

namespace Entities::Level {
namespace {

// Counts how often the run continues after the result window.
class CountedLevel : public StageLevelContext {
public:
    // The hook is a member, so the returned pointer is valid only while this level lives. The cast
    // is needed because the member is const inside a const method.
    std::vector<IRunLifecycleHook*> RunLifecycleHooks() const override { return {const_cast<Hook*>(&hook)}; }

    struct Hook : Engine::Tracked, IRunFinishedAfterWindowHook {
        Engine::Task<> OnRunFinishedAfterWindow(std::shared_ptr<RunInstance>) override {
            ++calls;
            co_return;
        }
        int calls = 0;
    } hook;
};

class AfterLevel : public Orvo::View::WindowTest {
protected:
    AfterLevel() {
        AddWindow("report", R"("WindowController")");
        Start();
        content.Write("scene.json", R"({"name": "Level", "components": [
            {"$type": "LevelSceneHandler", "playerController": "#Level/Hero", "stateController": "#Level"},
            {"$type": "LevelStateController", "levelSceneHandler": "#Level", "states": [{"$type": "AfterLevelState", "afterLevelWindow": "data/report"}]}],
            "children": [{"name": "Hero", "components": ["PlayerController"]}]})");
        scene = Engine::Instantiate(Engine::Assets::GetTemplate("scene")).GetComponent<LevelScene>();
        scene->Get<LevelStateController>()->Initialize(*run);
        scene->Get<LevelStateController>()->SetState(LevelStateType::AfterLevel, true);
        Run();
    }

    LevelScene* scene = nullptr;
    std::shared_ptr<CountedLevel> level = std::make_shared<CountedLevel>();
    std::shared_ptr<RunInstance> run = std::make_shared<RunInstance>(level);
};

TEST_F(AfterLevel, ContinuesWhenTheReportWindowIsClosed) {
    ASSERT_EQ(windows->OpenedWindows().size(), 1u);
    windows->CloseAllWindowsImmediately();
    Run();
    EXPECT_EQ(level->hook.calls, 1);
}

TEST_F(AfterLevel, StopsWaitingIfTheGameIsDestroyed) {
    ASSERT_EQ(windows->OpenedWindows().size(), 1u);
    Engine::Destroy(&Orvo::Core::AGame::Instance()->GetObject());
    Engine::Destroy(&windows->GetObject());
    Engine::Destroy(&scene->GetObject());
    Run();
    EXPECT_EQ(level->hook.calls, 0);
    // The fixture's own pointer is the one remaining reference. A coroutine still suspended in the
    // state would hold a second and keep the run alive.
    EXPECT_EQ(run.use_count(), 1) << "the state still waits";
}

}  // namespace
}  // namespace Entities::Level
