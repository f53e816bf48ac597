/*
 * Checks what happens when many things are close together: enemies that push each other aside, and
 * damage numbers that merge. The first test asks the separation modules directly after updating a
 * CrowdSpacing, while the second lets whole enemies move for several seconds. The third reads the
 * drawn texts back as numbers, so that it can compare both how many there are and what they add up
 * to.
 */
#include "engine/draw/world/WorldText.h"
#include "engine/physics/Rigidbody.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/VitalNumbers.h"
#include "game/level/fight/units/behaviours/CrowdSpacing.h"
#include "game/level/fight/units/behaviours/MovementModules.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, EnemiesKeepApartFromOthersAtTheSameHeight) {
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [{"$type": "SeparationBehaviourModule"}]})");
    content.Write("giant.json",
                  R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [{"$type": "SeparationBehaviourModule", "radius": 1, "weight": 99}]})");
    std::string imps;
    // Imps 0 and 1 are close neighbours, 2 hovers 3 above them and 3 stands far to the side. Imps
    // 4 and 5 form a separate pair, far away at z = 30. Each name takes its number from the
    // capital I's written so far, one per imp.
    for (const char* place : {"0, 0, 9", "0.2, 0, 9", "0.1, 3, 9", "5, 0, 9", "0, 0, 30", "0.9, 0, 30"})
        imps += fmt::format(R"(, {{"name": "Imp{}", "position": [{}], "components": ["EnemyController"]}})", std::ranges::count(imps, 'I'), place);
    StartScene("", imps);
    auto run = std::make_shared<RunInstance>(nullptr);
    run->Initialize(hero);
    EnemyField& field = run->Enemies();
    const std::vector<EnemyController*>& crowd = field.Enemies();
    for (int i = 0; i < 6; ++i) {
        auto& enemy = Find<EnemyController>(fmt::format("Imp{}", i));
        // Imp 4 gets the giant's definition, with its larger radius and a weight of 99.
        enemy.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>(i == 4 ? "giant" : "imp"), *run, 100);
        enemy.EnableBehaviour();
        if (i == 2) enemy.GetObject().SetLayer(7);  // the layer of flying enemies
        enemy.EnterField();
    }
    CrowdSpacing spacing;
    // The sideways part of an enemy's direction when it wants to go straight to the hero. Negative
    // means it is pushed to the left on the x axis, 0 that nobody pushes it.
    auto aside = [&](int who) { return crowd[who]->Separation()->Steer({0, 0, -1}).x; };

    // Steer uses the pushes that this update worked out, so it has to run after the enemies have
    // entered the field.
    spacing.Update(field);
    EXPECT_LT(aside(0), 0);
    EXPECT_GT(aside(1), 0);
    EXPECT_EQ(aside(2), 0);
    EXPECT_EQ(aside(3), 0);
    EXPECT_GT(aside(5), 0) << "A giant pushes others from a greater distance";
    // Imp 4 is pushed the other way, so its value is negated. Imp 5 has to be pushed more than ten
    // times as hard as the giant.
    EXPECT_GT(aside(5), -10 * aside(4)) << "A giant is hardly pushed by others";

    // Moves imp 1 away from x = 0.2, where it entered the field, without updating the spacing
    // again. The push from the others stays the same, so differences between the results come from
    // the distance to its line alone.
    auto asideAt = [&](float distanceFromLine) {
        crowd[1]->GetTransform().SetPosition({0.2f + distanceFromLine, 0, 9});
        return aside(1);
    };
    EXPECT_EQ(asideAt(1.6f), 0) << "Others push an enemy at most 1.5 away from its line";
    EXPECT_LT(asideAt(1.4f), asideAt(0)) << "They push less near this limit";
    EXPECT_EQ(asideAt(-1.6f), asideAt(0)) << "They push it back to its line without a limit";

    // A dead enemy must no longer push: imp 0 loses its only neighbour at the same height.
    crowd[1]->Die();
    spacing.Update(field);
    EXPECT_EQ(aside(0), 0);
    // An update must also cope with a field that has no enemies.
    field.Clear();
    spacing.Update(field);
}

TEST_F(HeroTest, EnemiesSpreadOutAtTheirDestination) {
    content.Write(
        "imp.json",
        R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [{"$type": "SeparationBehaviourModule", "priority": 1, "radius": 0.3}, {"$type": "SimpleMovementBehaviourModule"}]})");
    std::string imps;
    // The imps start at x = 0.1, 0.2 and 0.3, already at z = -1, so the modules have nowhere left
    // to go but sideways.
    for (int i = 1; i <= 3; ++i)
        imps += fmt::format(
            R"(, {{"name": "Imp{0}", "position": [0.{0}, 0, -1], "components": ["Rigidbody", {{"$type": "EnemyController", "rigidbody": "#Level/Imp{0}"}}]}})",
            i);
    StartRun();
    StartScene(R"(, "enemySpawnerController": "#Level/Spawner")", R"(, {"name": "Spawner", "components": ["EnemySpawnerController"]})" + imps);
    run->Initialize(hero);
    run->ArenaSize = 10;
    std::vector<EnemyController*> crowd;
    for (int i = 1; i <= 3; ++i) {
        // The reference is to the enemy itself and not to the vector's element, so it stays valid
        // when the vector grows.
        auto& imp = *crowd.emplace_back(&Find<EnemyController>(fmt::format("Imp{}", i)));
        imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
        imp.EnterField();
        imp.EnableBehaviour();
    }
    Run(6);
    // The gaps grow from 0.1 to more than 0.5, close to two radii of 0.3. Meanwhile z must not
    // change at all.
    EXPECT_GT(crowd[1]->Position().x - crowd[0]->Position().x, 0.5f);
    EXPECT_GT(crowd[2]->Position().x - crowd[1]->Position().x, 0.5f);
    EXPECT_EQ(crowd[0]->Position().z, -1);
    // An enemy that is pushed back returns to its position.
    crowd[1]->Rigidbody()->AddImpulse({0, 0, 5});
    Run(0.4);
    EXPECT_GT(crowd[1]->Position().z, 0);
    Run(20);
    EXPECT_EQ(crowd[1]->Position().z, -1);
}

TEST_F(HeroTest, NearbyDamageNumbersAreMergedWithoutLosingDamage) {
    content.Write("number.json", R"({"name": "Number", "components": ["WorldText", {"$type": "VitalNumberController", "text": "#Number"}]})");
    StartScene("",
               R"(, {"name": "Numbers", "components": [{"$type": "VitalNumberSpawnerService", "maxCount": 20, "prefabs": [{"prefab": "number"}]}]})");
    auto& numbers = Find<VitalNumberSpawnerService>("Numbers");
    // Runs one short frame so that the numbers are drawn, then reads the copies of the text in
    // their order. A text that doesn't start with a number would make std::stoi throw and fail the
    // test.
    auto seen = [&] {
        Run(0.02);
        std::vector<int> values;
        for (const auto& copy : numbers.GetObject().GetComponentInChildren<Engine::WorldText>()->Copies) values.push_back(std::stoi(copy.text));
        return values;
    };
    auto hit = [&](int value, float x) { numbers.SpawnVitalNumber(value, {x, 0, 0}, VitalNumberType::Default, true); };

    // 3 and 4 are only 0.1 apart and become 7, while 5 is 2 away and stays on its own.
    hit(3, 0), hit(4, 0.1f), hit(5, 2);
    EXPECT_EQ(seen(), (std::vector{7, 5}));
    Run(0.4);
    hit(1, 0);
    EXPECT_EQ(seen(), (std::vector{7, 5, 1})) << "Numbers that are already moving don't change";
    // Long enough for the earlier numbers to disappear, so the count that follows concerns the
    // zero alone.
    Run(1);
    hit(0, 0);
    EXPECT_EQ(numbers.Count(), 0) << "+0 tells the player nothing";

    // These hits are 1 apart and exceed the limit of 20 numbers. Damage beyond it has to be added
    // to numbers that are shown, so the sum remains 100.
    for (int i = 0; i < 100; ++i) hit(1, static_cast<float>(i));
    std::vector<int> all = seen();
    EXPECT_EQ(all.size(), 20);
    EXPECT_EQ(std::accumulate(all.begin(), all.end(), 0), 100);
}

}  // namespace
}  // namespace Entities::Level
