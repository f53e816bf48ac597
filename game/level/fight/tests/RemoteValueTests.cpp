/*
 * Populates configs from JSON with numbers beyond their limits and expects the nearest limit back:
 * a delay of -5 reads as 0, a relative range of 30 as 1, a variability of -400 as 0.
 */
#include <gtest/gtest.h>

#include "engine/json/JsonSerializer.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"

namespace Entities::Level {
namespace {

TEST(RemoteValues, KeepTheLimitsOfTheDesigners) {
    Engine::JsonSerializer remote;
    AutoPlayConfig autoPlay;
    remote.Populate(R"({"level_start_delay": -5})", autoPlay);
    EXPECT_EQ(autoPlay.LevelStartDelay, 0);
    RangedWeaponConfig weapon;
    remote.Populate(R"({"RelativeRange": 30, "DamageVariabilityPct": -400})", weapon);
    EXPECT_EQ(weapon.WeaponRelativeRange(), 1);
    EXPECT_EQ(weapon.DamageVariabilityPct(), 0);
}

}  // namespace
}  // namespace Entities::Level
