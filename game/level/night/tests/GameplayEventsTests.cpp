/*
 * Checks which reactions, moods and states the gameplay events manager sends out when the hero's
 * health changes or a level event is triggered. The fixture writes the names from all four signals
 * into one string, so a test compares both the content and the order. The string is cleared before
 * each action and read directly after it, without simulating time.
 */
#include "framework/core/events/EventAggregator.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/view/events/GameplayEventsManager.h"

namespace Entities::Level {
namespace {

using Manager = GameplayEventsManager;

class Pilot : public HeroTest {
protected:
    Pilot() {
        content.Write("boss.json", R"({"$type": "EnemyClassDefinition"})");
        content.Write("ogre.json", R"({"$type": "EnemyDefinition", "enemyClass": "boss"})");
        content.Write("imp.json", R"({"$type": "EnemyDefinition"})");
        // Has to be set before StartScene() builds the level.
        sceneType = "LevelSceneHandler";
        StartScene(R"(, "gameplayEventsManager": "#Level/Pilot")",
                   R"(, {"name": "Pilot", "components": [{"$type": "GameplayEventsManager", "bossEnemyClasses": ["boss"]}]})");
        manager = &Find<Manager>("Pilot");
        // The listeners are added before Initialize(), so a reaction sent during the start would
        // be recorded too and fail the first check of the next test.
        manager->OnAvatarReaction.AddListener([this](Manager::AvatarReactions reaction) { Receive(reaction); });
        manager->OnAvatarMoodChanged.AddListener([this](Manager::AvatarMoodPresets mood) { Receive(mood); });
        manager->OnIdleStateChanged.AddListener([this](Manager::IdleStatePresets state) { Receive(state); });
        manager->OnStateChanged.AddListener([this](Manager::StatePresets state) { Receive(state); });
        manager->Initialize(*level->GetComponent<LevelScene>());
    }
    template <class E>
    void Receive(E what) {
        received += (received.empty() ? "" : " ") + std::string(Engine::EnumText(what));
    }
    template <class Event>
    std::string ReceivedAfter(const Event& event) {
        received.clear();
        Orvo::Core::AGame::GlobalEventAggregator().Trigger(event);
        return received;
    }

    Manager* manager = nullptr;
    std::string received;
};

TEST_F(Pilot, ReactsToHealthChangesOfTheHero) {
    EXPECT_EQ(received, "") << "No reaction at the start";
    struct Case {
        float from, to;
        const char* received;
    };
    for (const Case& testCase : {Case{1000, 700, "Hit Focused Danger"}, Case{310, 300, "BigDanger"}, Case{300, 250, "Hit Beaten"},
                                 Case{200, 800, "Enjoying Idle"}, Case{1000, 971, ""}, Case{1000, 0, "Beaten BigDanger"}}) {
        hero->OverrideHealth(testCase.from);
        // Setting the starting health can cause reactions of its own, which don't belong to the
        // case. Losses of 10 and 29 bring no "Hit", while a loss of 50 does; the 10 points still
        // count because they bring the hero down to 300.
        received.clear();
        if (testCase.to > testCase.from) hero->Heal(testCase.to - testCase.from);
        else hero->TakeFinalDamage(testCase.from - testCase.to);
        EXPECT_EQ(received, testCase.received) << testCase.from << " to " << testCase.to;
    }
}

TEST_F(Pilot, ReactsToLevelEvents) {
    EventEnemyDied boss, other;
    boss.Definition = Engine::Assets::Load<EnemyDefinition>("ogre");
    other.Definition = Engine::Assets::Load<EnemyDefinition>("imp");
    // The ogre's class is listed in bossEnemyClasses. The imp has no class, so its death passes
    // without a reaction.
    EXPECT_EQ(ReceivedAfter(boss), "BossKill");
    EXPECT_EQ(ReceivedAfter(other), "");
    EXPECT_EQ(ReceivedAfter(GameplayEvents::SkillChoiceOpenedEvent()), "Maintenance");
    EXPECT_EQ(ReceivedAfter(GameplayEvents::SkillChoiceSelectedEvent()), "Upgrade");
    EXPECT_EQ(ReceivedAfter(GameplayEvents::HeroReloadStartedEvent()), "Reload");
    EXPECT_EQ(ReceivedAfter(GameplayEvents::VictoryEvent()), "Victory");
    // A repeated event must be announced again, even if it is the same as the last one.
    EXPECT_EQ(ReceivedAfter(GameplayEvents::VictoryEvent()), "Victory");

    // The manager must let go of the global events and of the hero, since both outlive it. Its
    // pointer must not be used from here on.
    Engine::DestroyNow(&manager->GetObject());
    EXPECT_EQ(ReceivedAfter(GameplayEvents::VictoryEvent()), "");
    hero->TakeFinalDamage(990);
    EXPECT_EQ(received, "");
}

}  // namespace
}  // namespace Entities::Level
