/*
 * Checks when a tracking laser reports its action as completed, by counting the signal while the
 * scene runs for set times.
 */
#include "game/level/lasers/LaserWeapons.h"
#include "game/level/run/StageLevelContext.h"
#include "game/level/tests/HeroTest.h"
#include "game/level/units/PlayerAttachments.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, ABeamLastsForAllItsHitsAlsoThoseOfBonuses) {
    content.Write("beam.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "beam", "config": {"$type": "TrackingLaserWeaponConfig",
        "targetResolver": {"$type": "StaticTargetResolver", "targetOffset": {"x": 0, "y": 0, "z": 3}}}})");
    levels->StartLevel(std::make_shared<StageLevelContext>());  // where there is no screen for it, it never gets any further
    StartScene("", R"(, {"name": "Weapon", "components": ["TrackingLaserWeaponController"]})");
    auto& laser = Find<TrackingLaserWeaponController>("Weapon");
    int ended = 0;
    laser.ActionCompleted().AddListener([&](AAttachmentController&) { ++ended; });
    auto& config = *Engine::As<TrackingLaserWeaponConfig>(Engine::Assets::Load<PlayerAttachmentDefinition>("beam")->Config());
    config.TotalHits = 2;
    config.DamageFrequency = 0.1f;
    laser.Initialize(&config, hero, nullptr);
    // The config still says 2 while the weapon now has 5, so a duration taken from the config
    // would show up as an early end.
    laser.TotalHits().SetBaseValue(5);
    laser.EnableBehaviour();
    // At 0.1 between hits, two hits would be over well before 0.38, while five are not.
    Run(0.38);
    EXPECT_EQ(ended, 0);
    // Brings the total to 0.58, past the fifth hit; the count of exactly 1 also rules out a
    // repeated signal.
    Run(0.2);
    EXPECT_EQ(ended, 1);
}

}  // namespace
}  // namespace Entities::Level
