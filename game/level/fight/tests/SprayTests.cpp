/*
 * Drives a spray weapon through simulated frames and compares its hit counter with the ticks that
 * its duration and interval allow. The first test places three imps around the weapon, runs one
 * config through several timings, and then sets the range to zero. The second test needs no scene:
 * it computes the damage per second from attribute fields and checks the lower limit of the hit
 * interval.
 */
#include "engine/math/Angles.h"
#include "framework/stats/attributes/AttributeFields.h"
#include "game/level/fight/attachments/SprayWeaponController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, ASprayHitsEnemiesInItsConeAtRegularIntervals) {
    content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground"})");
    // 512 is 1 << 9, the bit of layer 9, on which the imps are placed.
    content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
    // The imps need enough health to outlive every case, since a dead imp would lower the hit
    // count.
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 1000000})");
    StartRun();
    std::string imps;
    for (float angle : {0, 32, 34}) {  // a cone of 60 degrees reaches slightly more than 30 degrees to each side
        // Each imp is 5 units away and almost a point, so its angle alone decides whether the cone
        // reaches it.
        Engine::Vector3 position = Engine::FromEuler({0, angle, 0}) * Engine::Vector3(0, 0, 5);
        imps += fmt::format(
            R"(, {{"name": "Imp{}", "layer": 9, "position": [{}, 0, {}], "components": ["EnemyController", {{"$type": "SphereCollider", "radius": 0.001}}]}})",
            angle, position.x, position.z);
    }
    StartScene("", R"(, {"name": "Weapon", "components": ["SprayWeaponController"]})" + imps);
    for (const char* imp : {"Imp0", "Imp32", "Imp34"}) {
        Find<EnemyController>(imp).InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *CurrentLevel::Run(), 100);
    }
    Run(0.1);
    auto& weapon = Find<SprayWeaponController>("Weapon");
    SprayWeaponConfig config;
    config.ConeAngle = 60;
    struct Case {
        float seconds, interval, frame;
        int ticks;
    };
    // A frame of 1.2 seconds outlasts the whole spray of 1 second, yet both ticks must come. An
    // interval of 0 means one tick per frame: 1 / 0.25 = 4. A duration of 0 gives no tick but must
    // still complete once.
    for (const Case& testCase :
         {Case{2, 0.5f, 0.25f, 4}, Case{2, 2, 0.25f, 1}, Case{1, 0.5f, 1.2f, 2}, Case{1, 0, 0.25f, 4}, Case{0, 0.5f, 0.25f, 0}}) {
        config.Duration = testCase.seconds;
        config.DamageFrequency = testCase.interval;
        ASSERT_TRUE(weapon.Initialize(&config, hero, nullptr));
        int ended = 0;
        // Disabling the weapon at its first completion keeps another round from adding hits during
        // the 3 seconds.
        weapon.ActionCompleted().AddListener([&](AAttachmentController& self) {
            ++ended;
            self.DisableBehaviour();
        });
        Run(testCase.frame, testCase.frame);
        weapon.EnableBehaviour();
        Run(3, testCase.frame);
        EXPECT_EQ(ended, 1) << testCase.seconds << " " << testCase.interval;
        // Every tick hits Imp0 and Imp32, so 4 ticks make 8 attacks.
        EXPECT_EQ(weapon.AttackIndex(), testCase.ticks * 2) << testCase.seconds << " " << testCase.interval;
        // The listener refers to the local counter, so it must go before this pass of the loop
        // ends.
        weapon.ActionCompleted().RemoveAllListeners();
        weapon.Terminate();
    }

    config.Duration = 1;
    ASSERT_TRUE(weapon.Initialize(&config, hero, nullptr));
    weapon.OverrideRange(0);
    weapon.EnableBehaviour();
    Run(1, 0.25);
    EXPECT_EQ(weapon.AttackIndex(), 0) << "Enemies out of range must not be hit";
}

TEST_F(HeroTest, TheEstimatedDpsOfASprayIncludesAllItsHits) {
    content.Write("GlobalData.json",
                  R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "Entities.Level.GlobalAttributes", "asset": "known"}]})");
    std::string known;
    AttributeFields fields;
    for (auto [id, value] : {std::pair("damage", 6.f), {"cooldown", 1.f}, {"damageFrequency", 0.5f}, {"attackDuration", 2.f}}) {
        content.Write(fmt::format("{}.json", id), fmt::format(R"({{"$type": "AttributeDefinition", "uniqueID": "{}", "type": "Float"}})", id));
        known += fmt::format(R"(, "{0}": "{0}")", id);
        auto* attribute = Engine::Assets::Load<AttributeDefinition>(id);
        fields.push_back(std::make_shared<Orvo::Attributes::FloatConstantAttributeField>(attribute, value));
    }
    content.Write("known.json", R"({"$type": "GlobalAttributes")" + known + "}");
    // 2 / 0.5 = 4 hits deal 24 damage, spread over 2 seconds of spray plus 1 second of cooldown.
    EXPECT_EQ(SprayWeaponConfig().GetWeaponDps(fields, 0), 8) << "Four hits of 6 in three seconds";
    SprayWeaponConfig config;
    config.ApplyAttribute(*Engine::Assets::Load<AttributeDefinition>("damageFrequency"), 1e-9f);
    EXPECT_EQ(config.DamageFrequency, 0.01f) << "A frame with billions of hits would never end";
}

}  // namespace
}  // namespace Entities::Level
