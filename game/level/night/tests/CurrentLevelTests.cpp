/*
 * Checks that listeners waiting for a level scene are told once there is one: at once if a scene
 * is ready, otherwise when the next one is created.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/objects/Instantiate.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/night/lifecycle/LevelSceneHandler.h"

namespace Entities::Level {

struct Spectator : Engine::Tracked {
    void Look(Engine::Ref<LevelScene> scene) { seen = scene; }
    Engine::Ref<LevelScene> seen;
};

TEST(CurrentLevel, NotifiesListenersAddedBetweenLevelsOfTheNextScene) {
    Engine::Application application;
    Spectator early, late, between;
    CurrentLevel::WhenSceneReady().Then({&early, &Spectator::Look});
    auto& first = Engine::StageObject::Create("First").AddComponent<LevelSceneHandler>();
    CurrentLevel::WhenSceneReady().Then({&late, &Spectator::Look});
    EXPECT_EQ(early.seen, &first);
    EXPECT_EQ(late.seen, &first);

    Engine::Destroy(&first.GetObject());
    // One frame lets the destruction take effect, so that the level counts as closed before the
    // next listener is added.
    application.Frame(0.02);
    EXPECT_EQ(CurrentLevel::Scene(), nullptr);
    CurrentLevel::WhenSceneReady().Then({&between, &Spectator::Look});
    // The destroyed scene must not be handed out; this listener has to wait for the second one.
    EXPECT_FALSE(between.seen.WasSet());
    auto& second = Engine::StageObject::Create("Second").AddComponent<LevelSceneHandler>();
    EXPECT_EQ(between.seen, &second);
}

}  // namespace Entities::Level
