/*
 * Tests that pools are filled according to merged requirements and hand out active copies, also by
 * template name, and that the refund for a tower level is looked up correctly. The pool tests
 * create their templates as plain objects, and requirements reach the pools through the
 * PoolManager.
 */
#include "game/level/fight/pooling/SpawnPool.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/tests/HeroTest.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, PoolsAreFilledWithTheSumOfAllRequirements) {
    auto& manager = Engine::StageObject::Create("Pools").AddComponent<PoolManager>();
    Engine::StageObject &stone = Engine::StageObject::Create("Stone"), &twig = Engine::StageObject::Create("Twig");
    PoolingRequirements quarry, wood;
    quarry.GetOrAddRequirement("A", &stone).Count = 2;
    wood.GetOrAddRequirement("A", &stone).Count = 3;
    wood.GetOrAddRequirement("B", &twig).Count = 1;
    PoolingRequirements* all = PoolingRequirements::MergeAdditive(&quarry, &wood);
    EXPECT_EQ(all->Requirements.size(), 1u);
    // If one side is null, the other is returned itself, not a copy.
    EXPECT_EQ(PoolingRequirements::MergeExcessive(nullptr, all), all);
    all->InitializePools();
    // Both requirements want stones in pool A, so 2 + 3 = 5 copies are waiting there.
    EXPECT_EQ(manager.TryGetPool("A")->GetPrefabPool(stone)->DespawnedCount(), 5);

    // Spawned copies must be active, even if the pool keeps their parents.
    content.Write("pool.json", R"({"components": [{"$type": "SpawnPool", "poolName": "Still", "dontReparent": true}]})");
    Engine::Instantiate(Engine::Assets::GetTemplate("pool"));
    // This pool wasn't told about twigs before, so Spawn has to set up their pool on demand.
    EXPECT_TRUE(manager.TryGetPool("Still")->Spawn(twig, {0, 0, 0}, {1, 0, 0, 0})->IsActiveInHierarchy());
}

TEST_F(HeroTest, PoolsCreateCopiesByTheNameOfTheirTemplate) {
    auto& pool = Engine::StageObject::Create("Pool").AddComponent<SpawnPool>();
    Engine::StageObject& stone = Engine::StageObject::Create("Stone");
    PrefabPool& stones = pool.GetOrCreatePrefabPool(stone, 1);
    EXPECT_TRUE(pool.IsSpawned(*pool.Spawn("Stone", {0, 0, 0}, {1, 0, 0, 0})));
    EXPECT_EQ(stones.SpawnedCount(), 1);
    // A name without a known template gives null.
    EXPECT_EQ(pool.Spawn("Twig", {0, 0, 0}, {1, 0, 0, 0}), nullptr);
}

TEST(GameplayGlobalData, ReturnsTheRefundForATowerLevel) {
    GameplayGlobalData data;
    EXPECT_EQ(data.GetRefundForLevel(3).Value(), 0);
    for (int level : {2, 5}) data.TowerLevelRefund.emplace_back(level).RefundValue = Orvo::Currencies::CurrencyAmount(nullptr, level * 10);
    // The entry with the highest level that isn't above the asked one counts: 4 gives the 20 of
    // level 2, and 99 the 50 of level 5. Level 1 lies below the first entry and still gets its 20.
    // Without entries the refund is 0.
    for (auto [level, refund] : {std::pair(1, 20), {2, 20}, {4, 20}, {5, 50}, {99, 50}})
        EXPECT_EQ(data.GetRefundForLevel(level).Value(), refund) << level;
}

}  // namespace
}  // namespace Entities::Level
