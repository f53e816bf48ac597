/*
 * Checks how requested and automatic skill choices wait for each other, for blocks and for the
 * battle, and how time stops and resumes around them. The fixture starts a battle state controlled
 * by two static switches and queues choices in the skill manager. Pass() then lets the windows
 * open, and Click() takes a skill. Most tests end by checking that time runs normally again,
 * because a pause left behind would freeze the game.
 */
#include "engine/Time.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/tests/SkillChoiceWindowTest.h"

namespace Entities::Level {

// A battle without enemies.
class QuietBattle : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<QuietBattle>& type) { type.Base<ALevelState>(); }
    LevelStateType StateType() const override { return LevelStateType::Battle; }
    bool HasMoreToFight() const override { return hasEnemies; }
    bool IsSuspended() const override { return isSuspended; }
    // The state is created from JSON, so tests reach these switches through static members. The
    // values survive a test, and one that changes them has to put them back.
    static inline bool hasEnemies = true;
    static inline bool isSuspended = false;
};
static const Engine::Described<QuietBattle> quietBattle;

class SkillChoiceQueueTest : public SkillChoiceWindowTest {
protected:
    SkillChoiceQueueTest() {
        Engine::StageObject::Create("Levels").AddComponent<LevelManager>().Load({});
        Engine::StageObject::Create("Time").AddComponent<TimeScaleManager>();
        content.Write(
            "scene.json",
            R"({"name": "Level", "components": [{"$type": "LevelSceneHandler", "playerController": "#Level/Hero", "stateController": "#Level"},
            {"$type": "LevelStateController", "levelSceneHandler": "#Level", "states": [{"$type": "QuietBattle"}]}], "children": [{"name": "Hero", "components": ["PlayerController"]}]})");
        scene = Engine::Instantiate(Engine::Assets::GetTemplate("scene")).GetComponent<LevelScene>();
        run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>());
        scene->Get<LevelStateController>()->Initialize(*run);
        scene->Get<LevelStateController>()->SetState(LevelStateType::Battle, true);
        scene->Get<PlayerController>()->Initialize();
        Pass(0.1);
    }
    // Requests a choice as if it were bought or promised. The last argument is false here; tests
    // pass true for automatic choices, which can be delayed or skipped.
    void Request(SkillChoiceType type = SkillChoiceType::BattleStart) {
        manager->OpenSkillChoiceWindow({.SkillChoiceType = type, .TimeStopDuration = 0.1f}, "test", false);
    }
    int OpenWindows() const { return static_cast<int>(windows->OpenedWindows().size()); }

    LevelScene* scene = nullptr;
    std::shared_ptr<RunInstance> run;
};

TEST_F(SkillChoiceQueueTest, TimeStaysPausedBetweenConsecutiveChoices) {
    // The optional makes it possible to release the block in the middle of the test.
    auto block = std::make_optional(manager->BlockSkillChoice());
    Request(), Request();
    Pass(0.5);
    EXPECT_TRUE(manager->IsSkillChoicePending());
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    block.reset();
    // The number of skills taken so far is also the index of the skill to click, so the second
    // round picks a different one.
    for (std::size_t taken = 0; taken < 2; ++taken) {
        Pass(0.6);
        EXPECT_EQ(OpenWindows(), 1);
        EXPECT_EQ(manager->CurrentSkills().size(), taken);
        Click(static_cast<int>(taken));
        // Watches the window close in small steps, for 1 second at most. Time must stay at 0
        // throughout, even in the step in which the window disappears.
        for (int i = 0; i < 20 && OpenWindows() > 0; ++i) {
            Pass(0.05);
            EXPECT_EQ(Engine::Time::Scale(), 0);
        }
    }
    Pass(1);
    EXPECT_EQ(manager->CurrentSkills().size(), 2);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    EXPECT_FALSE(manager->IsSkillChoicePending() || manager->IsSkillChoiceInProgress());
}

TEST_F(SkillChoiceQueueTest, TimeResumesWhileTheNextChoiceIsBlocked) {
    Request(), Request();
    Pass(0.6);
    ASSERT_EQ(OpenWindows(), 1);
    // The block comes while the first window is open. That choice can still be finished, but the
    // second has to wait, and time runs meanwhile.
    auto dying = std::make_optional(manager->BlockSkillChoice());
    Click(0);
    Pass(2);
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    dying.reset();
    Pass(0.6);
    EXPECT_EQ(OpenWindows(), 1);
    EXPECT_EQ(Engine::Time::Scale(), 0);
}

TEST_F(SkillChoiceQueueTest, ABlockedChoiceRestoresTheNormalTimeScale) {
    Request();
    Pass(0.6);
    Click(0);
    // Stops at the first step in which time moves again, when the scale is still rising towards 1.
    // The blocked request then interrupts this rise and must not leave the scale in between.
    for (int i = 0; i < 100 && Engine::Time::Scale() == 0; ++i) Pass(0.05);
    EXPECT_LT(Engine::Time::Scale(), 1);
    SkillManager::Hold dying = manager->BlockSkillChoice();
    Request();
    Pass(1);
    EXPECT_EQ(Engine::Time::Scale(), 1);
}

TEST_F(SkillChoiceQueueTest, OpensTheChoiceAfterAReviveIfTheHeroDiesBeforeIt) {
    Request();
    // Half of the 0.1 seconds for stopping time has passed, so the hero dies while time is slowing
    // down.
    Pass(0.05);
    EXPECT_LT(Engine::Time::Scale(), 1);
    scene->Get<PlayerController>()->TakeDamage(1000);
    QuietBattle::isSuspended = true;
    Pass(1);
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    // The choice isn't lost with the hero's death. It stays promised until he is healed and the
    // battle is no longer suspended.
    EXPECT_EQ(manager->Choices().Promised().size(), 1);
    scene->Get<PlayerController>()->HealByPercent(100);
    QuietBattle::isSuspended = false;
    Pass(1);
    EXPECT_EQ(OpenWindows(), 1);
}

TEST_F(SkillChoiceQueueTest, DelaysAutomaticChoicesButNotRequestedOnes) {
    manager->Config()->SecondsBetweenChoices = 10;
    // Leaves 2 seconds after the click, which count towards the delay of the next automatic
    // choice.
    auto take = [&] {
        Pass(0.6);
        ASSERT_EQ(OpenWindows(), 1);
        Click(0);
        Pass(2);
    };
    for (int i = 0; i < 3; ++i) manager->OpenSkillChoiceWindow({.TimeStopDuration = 0.1f}, "levels", true);
    take();
    EXPECT_EQ(Engine::Time::Scale(), 1);
    EXPECT_FALSE(manager->IsSkillChoicePending()) << "A delayed choice isn't pending yet";
    EXPECT_EQ(manager->Choices().Promised().size(), 2);
    Request(SkillChoiceType::EliteClaimAll);  // a bought choice; its window doesn't exist in this test
    Pass(0.5);
    EXPECT_EQ(manager->Choices().Promised().size(), 2) << "It would still wait";
    Request();
    take();
    // The delay is 10 seconds: 2 + 6 = 8 is too early, and the 3 seconds below make it 11.
    Pass(6);
    EXPECT_EQ(OpenWindows(), 0);
    Pass(3);
    take();
    Pass(6);
    EXPECT_EQ(OpenWindows(), 0);
    // One of the three automatic choices is still promised. The reset has to drop it, so even 20
    // seconds bring no window.
    manager->ResetState();
    Pass(20);
    EXPECT_EQ(OpenWindows(), 0);
}

TEST_F(SkillChoiceQueueTest, ReleasingABlockOfAnEarlierRunDoesNotResumeTime) {
    // Unlike a block, this hold lets the window below open. It is kept beyond the reset to stand
    // for something left over from the earlier run.
    auto oldBlock = std::make_optional(manager->PrepareSkillChoice());
    Request();
    Pass(0.6);
    ASSERT_EQ(OpenWindows(), 1);
    manager->ResetState();
    EXPECT_EQ(Engine::Time::Scale(), 1);
    EXPECT_FALSE(manager->IsSkillChoicePending());

    Request();
    Click(0);  // closes the window and opens the next one
    Pass(2.5);
    ASSERT_EQ(OpenWindows(), 1);
    // The old hold no longer counts for the new run, so its release must not end the pause that
    // belongs to the open window.
    oldBlock.reset();
    EXPECT_EQ(Engine::Time::Scale(), 0);
    EXPECT_TRUE(manager->IsSkillChoicePending() && manager->IsSkillChoiceInProgress());
}

TEST_F(SkillChoiceQueueTest, ABlockedChoiceIsCancelledIfTheManagerIsDestroyed) {
    SkillManager::Hold block = manager->BlockSkillChoice();
    Request();
    Pass(0.1);
    // The blocked request waits in a task owned by the manager, so it has to end with it.
    EXPECT_TRUE(OwnerOf(static_cast<const Engine::Object&>(*manager)).HasTasks());
    Engine::DestroyNow(&manager->GetObject());
    // The block is released after its manager is gone, which must neither open the window nor
    // change the time.
    block = {};
    Pass(1);
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
}

TEST_F(SkillChoiceQueueTest, SkipsAutomaticChoicesIfNoEnemiesAreLeft) {
    auto animation = std::make_optional(manager->BlockSkillChoice());
    manager->OpenSkillChoiceWindow({.TimeStopDuration = 0.1f}, "levels", true);
    Pass(0.5);
    // The last enemy goes while the automatic choice is still blocked, so the choice has to be
    // checked again after the release and not just when it is queued.
    QuietBattle::hasEnemies = false;
    animation.reset();
    Pass(1);
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    Request();
    Pass(1);
    EXPECT_EQ(OpenWindows(), 1) << "A requested choice still opens";
    QuietBattle::hasEnemies = true;
}

TEST_F(SkillChoiceQueueTest, TimeContinuesIfTheNextChoiceIsSkipped) {
    auto animation = std::make_optional(manager->BlockSkillChoice());
    Request();
    manager->OpenSkillChoiceWindow({.TimeStopDuration = 0.1f}, "levels", true);
    Pass(0.5);
    QuietBattle::hasEnemies = false;
    animation.reset();
    Pass(0.6);
    ASSERT_EQ(OpenWindows(), 1) << "A requested choice opens even if few enemies are left";
    // The automatic choice comes next and is skipped as no enemies are left. Time must not stay
    // paused for a window that won't open.
    Click(0);
    Pass(2);
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    QuietBattle::hasEnemies = true;
}

TEST_F(SkillChoiceQueueTest, TimeContinuesIfTheChoiceWindowCannotOpen) {
    Request(SkillChoiceType::EliteClaimAll);  // its window doesn't exist in this test
    Pass(1);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    // A dead hero gets no window either. The request must not stay pending or stop time.
    scene->Get<PlayerController>()->TakeDamage(1000);
    Request();
    Pass(1);
    EXPECT_EQ(OpenWindows(), 0);
    EXPECT_EQ(Engine::Time::Scale(), 1);
    EXPECT_FALSE(manager->IsSkillChoicePending() || manager->IsSkillChoiceInProgress());
}

}  // namespace Entities::Level
