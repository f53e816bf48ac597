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
        sceneType = "LevelSceneHandler";
        StartScene(R"(, "gameplayEventsManager": "#Level/Pilot")", R"(, {"name": "Pilot", "components": [{"$type": "GameplayEventsManager", "bossEnemyClasses": ["boss"]}]})");
        manager = &Find<Manager>("Pilot");
        manager->OnAvatarReaction.AddListener([this](Manager::AvatarReactions reaction) { Hear(reaction); });
        manager->OnAvatarMoodChanged.AddListener([this](Manager::AvatarMoodPresets mood) { Hear(mood); });
        manager->OnIdleStateChanged.AddListener([this](Manager::IdleStatePresets state) { Hear(state); });
        manager->OnStateChanged.AddListener([this](Manager::StatePresets state) { Hear(state); });
        manager->Initialize(*level->GetComponent<LevelScene>());
    }
    template <class E>
    void Hear(E what) {
        heard += (heard.empty() ? "" : " ") + std::string(Engine::EnumText(what));
    }
    template <class Event>
    std::string HeardAfter(const Event& event) {
        heard.clear();
        Orvo::Core::AGame::GlobalEventAggregator().Trigger(event);
        return heard;
    }

    Manager* manager = nullptr;
    std::string heard;
};

TEST_F(Pilot, ReactsToHealthChangesOfTheHero) {
    EXPECT_EQ(heard, "") << "No reaction at the start";
    struct Case {
        float from, to;
        const char* heard;
    };
    for (const Case& one : {Case{1000, 700, "Hit Focused Danger"}, Case{310, 300, "BigDanger"}, Case{300, 250, "Hit Beaten"},
                            Case{200, 800, "Enjoying Idle"}, Case{1000, 971, ""}, Case{1000, 0, "Beaten BigDanger"}}) {
        hero->OverrideHealth(one.from);
        heard.clear();
        hero->OverrideHealth(one.to);
        EXPECT_EQ(heard, one.heard) << one.from << " to " << one.to;
    }
}

TEST_F(Pilot, ReactsToLevelEvents) {
    EventEnemyDied boss, other;
    boss.Definition = Engine::Assets::Load<EnemyDefinition>("ogre");
    other.Definition = Engine::Assets::Load<EnemyDefinition>("imp");
    EXPECT_EQ(HeardAfter(boss), "BossKill");
    EXPECT_EQ(HeardAfter(other), "");
    EXPECT_EQ(HeardAfter(GameplayEvents::SkillChoiceOpenedEvent()), "Maintenance");
    EXPECT_EQ(HeardAfter(GameplayEvents::SkillChoiceSelectedEvent()), "Upgrade");
    EXPECT_EQ(HeardAfter(GameplayEvents::HeroReloadStartedEvent()), "Reload");
    EXPECT_EQ(HeardAfter(GameplayEvents::VictoryEvent()), "Victory");
    EXPECT_EQ(HeardAfter(GameplayEvents::VictoryEvent()), "Victory");

    Engine::DestroyNow(&manager->GetObject());
    EXPECT_EQ(HeardAfter(GameplayEvents::VictoryEvent()), "");
    hero->OverrideHealth(10);
    EXPECT_EQ(heard, "");
}

}  // namespace
}  // namespace Entities::Level
