/*
 * Tests area effects, splash damage and hit modifiers, mostly against a row of weak enemies in a
 * small scene. Each test of Crowds calls Start first, because Spawn and KillOne look up the
 * content and the scene objects that it creates. The test then triggers an effect, lets time pass
 * with Run where the effect needs it, and reads the health, velocity or existence of the objects
 * involved. Since imp i starts at x = i, the radius of an effect decides which indexes it can
 * reach.
 */
#include "engine/draw/world/Lines.h"
#include "engine/physics/Rigidbody.h"
#include "game/level/draft/mod_behaviours/SplashDamageOnKill.h"
#include "game/level/fight/area_effects/AreaEffectConfigs.h"
#include "game/level/fight/area_effects/AreaEffectKinds.h"
#include "game/level/fight/attachments/UtilityAttachments.h"
#include "game/level/fight/hit_modifiers/AreaHitModifiers.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"
#include "game/level/fight/lasers/LaserBeamController.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/effects/EffectKinds.h"

namespace Entities::Level {
namespace {

// Bit 9, or 512. The layers in ground.json and the layer of the imps in body.json have to agree
// with it, or attacks with this mask miss the imps.
constexpr std::uint32_t Ground = 1 << 9;

// Imps with 10 health each stand in a row, one unit apart.
class Crowds : public HeroTest {
protected:
    // Writes the content before anything loads it, then creates the run, the scene and the imps in
    // this order, because InitializeEnemy needs the current run. A count of 0 gives a scene
    // without enemies, for tests that need only the spawner and the pools.
    void Start(int count) {
        content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground"})");
        content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
        content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10})");
        // Each imp carries a TouchDamageWeapon and refers to itself as the owner of its weapon, so
        // that tests can set the damage which a splash takes from an enemy.
        content.Write("body.json", R"({"name": "Imp", "layer": 9, "components": [{"$type": "EnemyController", "rigidbody": "#Imp:Rigidbody",
            "moduleData": [{"$type": "WeaponBehaviourControllerData", "weaponController": "#Imp"}]}, "Rigidbody", "TouchDamageWeapon", {"$type": "SphereCollider", "radius": 0.1}]})");
        content.Write("cloud.json",
                      R"({"name": "Cloud", "components": ["HitAreaEffect", {"$type": "SphereCollider", "isTrigger": true, "radius": 1}]})");
        StartRun();
        StartScene(R"(, "levelPoolController": "#Level/Pools")",
                   R"(, {"name": "Pools", "components": ["LevelPools"]}, {"name": "Areas", "components": ["AreaEffectSpawner"]},
            {"name": "Tower", "components": ["TowerController"]})");
        auto& definition = *Engine::Assets::Load<EnemyDefinition>("imp");
        for (int i = 0; i < count; ++i) {
            auto& imp = Engine::Instantiate(*Engine::Assets::GetTemplate("body").GetComponent<EnemyController>(), {static_cast<float>(i), 0, 5},
                                            {1, 0, 0, 0});
            imp.InitializeEnemy(definition, *CurrentLevel::Run(), 100);
            imps.push_back(&imp);
        }
        Run(0.1);
    }
    AAreaEffect* Spawn(const AttackInfo* attack, HitModifiers modifiers = {}) {
        auto config = std::make_shared<HitAreaConfig>();
        config->HitModifiers = std::move(modifiers);
        // Far shorter than a frame, so the interval doesn't limit how often the cloud hits. Tests
        // can rely on many hits during a short Run.
        config->HitInterval = 1e-30f;
        AreaEffectWithConfig cloud{Engine::Assets::GetTemplate("cloud").GetComponent<AAreaEffect>(), config};
        return Find<AreaEffectSpawner>("Areas").SpawnAreaEffect(cloud, {0, 0, 5}, attack);
    }
    // Kills imp with a tower, or with killer if it is set. The splash hits the imps beside the victim.
    void KillOne(EnemyController& imp, std::shared_ptr<ASplashDamage> damage, EnemyController* killer = nullptr) {
        content.Write("watch.json", R"({"$type": "RangedWeaponTowerDefinition", "uniqueID": "watch", "config": {}, "targetLayerMasks": ["ground"]})");
        auto& tower = Find<TowerController>("Tower");
        tower.Initialize(std::make_shared<TowerInstance>(Engine::Assets::Load<ATowerDefinition>("watch")));
        struct : Engine::Tracked, IModBehaviourDefinition {
            const std::string& UniqueID() const override { return id; }
            std::string id = "splash";
        } definition;
        SplashDamageOnKillBehaviourTemplate splash;
        // A range of 1.5 reaches the neighbours at distance 1, but not the next imps at distance
        // 2. The damage gets further only if a neighbour dies and causes a splash of its own.
        splash.Config = {.Range = 1.5f, .Damage = std::move(damage)};
        auto rule = splash.GenerateInstance(definition);
        rule->Initialize();
        // The damage of 10 equals the health of an imp, so a single hit kills. If an enemy is the
        // killer, no tower is named as the parent, so that the attack belongs to that enemy alone.
        AttackInfo attack{
            .Source = {.Kind = DamageSource::Type::Attachment, .ParentTower = killer ? nullptr : &tower}, .BaseDamage = 10, .CollisionMask = Ground};
        Hits::InitiateAttack(killer, imp, attack);
        // Ends the rule so that it doesn't react to later kills. The tests read the health as soon
        // as KillOne returns, without calling Run, so the splash must have had its full effect by
        // then.
        rule->Terminate();
    }
    // Dead imps keep their place in the list, so an index still tells where in the row the imp was
    // created.
    std::vector<Engine::Ref<EnemyController>> imps;
};

TEST_F(Crowds, APooledAreaEffectKeepsNoFormerTargets) {
    Start(1);
    AttackInfo attack{.CollisionMask = Ground};
    AAreaEffect* first = Spawn(&attack);
    Run(0.1);
    EXPECT_EQ(first->AffectedUnits().size(), 1);
    first->Terminate();
    Run(0.1);
    // This cloud gets no attack, so a unit in its list could only be left over from the first use
    // of the pooled object.
    AAreaEffect* second = Spawn(nullptr);
    Run(0.1);
    EXPECT_EQ(second, first) << "from the pool";
    EXPECT_TRUE(second->AffectedUnits().empty());
    second->Terminate();
    attack.BaseDamage = 1;
    // A leftover record of the imp could also keep a reused cloud from hitting it again, so the
    // test checks that a new attack still does damage.
    Spawn(&attack);
    Run(0.1);
    EXPECT_LT(imps[0]->CurrentHealth(), 10);
}

TEST_F(Crowds, AnAreaEffectTerminatedTwiceHasOneFollowUp) {
    Start(0);
    AttackInfo attack{.CollisionMask = Ground};
    AAreaEffect* first = Spawn(&attack);
    auto next = std::make_shared<AreaEffectFollowUp>();
    next->AreaEffect = {Engine::Assets::GetTemplate("cloud").GetComponent<AAreaEffect>(), std::make_shared<HitAreaConfig>()};
    first->AddEndAreaEffect(next);
    int count = 0;
    // Added after the first cloud was spawned, so it counts only follow-ups. It terminates the
    // cloud again while the first call to Terminate is still running. The limit of 10 ends the
    // recursion if each call spawns another follow-up, so that the test fails instead of
    // overflowing the stack.
    Find<AreaEffectSpawner>("Areas").AreaEffectSpawnedSignal().AddListener([&](AAreaEffect&) {
        if (++count < 10) first->Terminate();
    });
    first->Terminate();
    EXPECT_EQ(count, 1);
}

TEST_F(Crowds, AnAreaEffectExplodesAtEveryNthAttack) {
    Start(2);
    auto everyTenth = std::make_shared<NthAttackExplodeHitModifier>();
    everyTenth->Damage().SetBaseValue(1);
    // Index 9 comes first because the same imps are used again, and index 10 kills. An explosion
    // spares its target, so imp 0 dies from those around imp 1, which is why the row needs two. At
    // 1 damage each, it takes many explosions to use up 10 health.
    for (int index : {9, 10}) {
        AttackInfo attack{.AttackIndex = index, .CollisionMask = Ground};
        Spawn(&attack, {everyTenth});
        Run(0.2);
        EXPECT_EQ(imps[0]->IsAlive(), index == 9);
    }
}

TEST(Burns, KeepTheirDurationBonusWhenCopied) {
    DamageOverTimeEffectConfig burn;
    // Adding 100 percent doubles the duration, so the expected 2 stands for a base of 1 with the
    // bonus counted once. A copy that lost the modifier would return 1. Copying twice shows that a
    // copy can pass the bonus on, too.
    burn.DotDuration().SetModifier("oil", 100, Orvo::ValueScalingType::AdditivePercentage);
    auto copy = burn.GetCopy()->GetCopy();
    EXPECT_EQ(Engine::As<DamageOverTimeEffectConfig>(copy.get())->DotDuration().CurrentValue(), 2);
}

TEST_F(Crowds, SplashDamageOnDeathSpreadsThroughALargeCrowd) {
    Start(5000);
    // Each death has to kill the next neighbour on either side, so the chain runs through about
    // 2500 imps in both directions. Handling every death in a call nested within the previous one
    // could exhaust the stack.
    KillOne(*imps[2500], std::make_shared<SourceDamageSplash>());
    EXPECT_EQ(std::ranges::count_if(imps, [](auto& imp) { return imp->IsAlive(); }), 0);
}

TEST_F(Crowds, SplashDamageCanUseTheWeaponOfTheKilledEnemy) {
    Start(2);
    imps[0]->GetComponent<TouchDamageWeapon>()->Damage().SetBaseValue(3);
    auto splash = std::make_shared<TargetBaseDamageSplash>();
    // The weapon of the victim has a damage of 3, so the splash does 3 * 2 = 6 and leaves the
    // neighbour 10 - 6 = 4 health.
    splash->Multiplier = 2;
    KillOne(*imps[0], splash);
    EXPECT_EQ(imps[1]->CurrentHealth(), 4);
}

TEST_F(Crowds, SplashDamageCanUseTheWeaponOfTheAttackingEnemy) {
    Start(4);
    imps[3]->GetComponent<TouchDamageWeapon>()->Damage().SetBaseValue(3);
    // The attacker stands 3 units from the victim, outside the range of the splash. Imp 1 loses
    // the 3 damage of the attacker's weapon and keeps 7 health. With the damage of the attack
    // itself, which is 10, it would die.
    KillOne(*imps[0], std::make_shared<AttackerBaseDamageSplash>(), imps[3].Get());
    EXPECT_EQ(imps[1]->CurrentHealth(), 7);
}

TEST_F(Crowds, VorticesPullAndLasersDamageEnemiesInside) {
    Start(2);
    content.Write("giant.json", R"({"$type": "EnemyDefinition", "health": 10, "unitKnockbackResistance": 1})");
    // Initializes the imp a second time, now with full resistance to knockback, so that the two
    // enemies differ only in their definition.
    imps[1]->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("giant"), *CurrentLevel::Run(), 100);
    AttackInfo attack{.BaseDamage = 4, .CollisionMask = Ground};
    // The kind serves both as the name of the template and as its component type. The area is
    // centred at x = 0.5, halfway between the two enemies, so a pull moves imp 0 towards positive
    // x and would move imp 1 towards negative x.
    auto spawn = [&](const char* kind, std::shared_ptr<AAreaEffectConfig> config) {
        content.Write(fmt::format("{}.json", kind),
                      fmt::format(R"({{"components": ["{}", {{"$type": "SphereCollider", "isTrigger": true, "radius": 1}}]}})", kind));
        auto* prefab = Engine::Assets::GetTemplate(kind).GetComponent<AAreaEffect>();
        Find<AreaEffectSpawner>("Areas").SpawnAreaEffect({prefab, std::move(config)}, {0.5f, 0, 5}, &attack);
        Run(0.3);
    };
    auto whirl = std::make_shared<VortexAreaEffectConfig>();
    whirl->PullForce = 10;
    spawn("VortexAreaEffect", whirl);
    EXPECT_GT(imps[0]->Rigidbody()->Velocity.x, 0);
    EXPECT_EQ(imps[1]->Rigidbody()->Velocity.x, 0) << "A giant resists";
    // The attack has a base damage of 4, yet a vortex only pulls. This has to be checked before
    // the laser area is spawned, which does damage.
    EXPECT_EQ(imps[0]->CurrentHealth(), 10);
    spawn("LaserAreaEffect", std::make_shared<LaserAreaConfig>());
    EXPECT_LT(imps[0]->CurrentHealth(), 10);
}

TEST_F(Crowds, ALaserAreaShowsBeamsThatFadedOutInAWeapon) {
    Start(1);
    content.Write("beam.json", R"({"name": "Beam", "components": ["LineRenderer", {"$type": "LaserBeamController", "lineRenderer": "#Beam"}]})");
    content.Write("area.json", R"({"components": ["LaserAreaEffect", {"$type": "SphereCollider", "isTrigger": true, "radius": 1}]})");
    auto config = std::make_shared<LaserAreaConfig>();
    config->LaserBeamPrefab = Engine::Assets::GetTemplate("beam").GetComponent<LaserBeamController>();
    LevelPools& pools = Find<LevelPools>("Pools");
    LaserBeamController* beam = pools.GetInstance(config->LaserBeamPrefab.Get(), {0, 0, 0}, {1, 0, 0, 0});
    // Leaves the beam in the pool fully transparent, as a weapon does after fading it out. The
    // area then has to make it visible again when it takes it.
    beam->SetTransparency(0);
    pools.ReturnInstance(beam);
    AttackInfo attack{.BaseDamage = 4, .CollisionMask = Ground};
    Find<AreaEffectSpawner>("Areas").SpawnAreaEffect({Engine::Assets::GetTemplate("area").GetComponent<AAreaEffect>(), config}, {0, 0, 5}, &attack);
    Run(0.1);
    // Shows that the area took this very beam from the pool. Otherwise the colour checked below
    // would say nothing about reuse.
    ASSERT_TRUE(beam->IsActiveAndEnabled());
    EXPECT_EQ(beam->GetComponent<Engine::LineRenderer>()->StartColor.a, 1);
}

TEST_F(Crowds, AnAttachedAreaEffectAppliesItsSizeBonusOnce) {
    Start(0);
    content.Write("arrow.json",
                  R"({"name": "Arrow", "scale": 2, "components": ["Rigidbody", {"$type": "SimpleProjectile", "rigidbody": "#Arrow:Rigidbody"}]})");
    auto& arrow = Engine::Instantiate(*Engine::Assets::GetTemplate("arrow").GetComponent<AProjectile>(), {0, 0, 5}, {1, 0, 0, 0});
    auto config = std::make_shared<HitAreaConfig>();
    CarriedAreaEffect carried;
    carried.AreaEffect = {Engine::Assets::GetTemplate("cloud").GetComponent<AAreaEffect>(), config};
    carried.FollowScale = true;
    // Has to be added before AttachAreaEffect, which spawns the area and thereby triggers the
    // signal that sets the bonus.
    Find<AreaEffectSpawner>("Areas").AreaEffectSpawnedSignal().AddListener(
        [](AAreaEffect& area) { area.AreaEffectSizeMultiplier().SetBaseValue(1.5f); });
    AAreaEffect* area = AttachAreaEffect(carried, arrow);
    Run(0.1);
    // With the bonus applied once, the scale is 2 * 1.5 = 3 times the radius. Applied twice, it
    // would be 2 * 1.5 * 1.5 = 4.5 times.
    EXPECT_NEAR(area->GetTransform().LocalScale().x, config->AreaRadius() * 2 * 1.5f, 0.01f);
}

TEST_F(Crowds, MistBlocksOnlyEnemyProjectiles) {
    Start(0);
    content.Write(
        "mist.json",
        R"({"name": "Mist", "layer": 14, "components": ["ProjectileBlockAreaEffect", {"$type": "SphereCollider", "isTrigger": true, "radius": 1}]})");
    content.Write("arrow.json",
                  R"({"name": "Arrow", "layer": 14, "components": ["Rigidbody", {"$type": "SphereCollider", "isTrigger": true, "radius": 0.1},
        {"$type": "SimpleProjectile", "rigidbody": "#Arrow:Rigidbody"}]})");
    auto shoot = [&](IUnit* thrower) {
        // The weapon receives a pointer to the config and outlives this call, so the config is
        // static.
        static TouchWeaponConfig config;
        auto& weapon = Engine::StageObject::Create("Weapon").AddComponent<TouchDamageWeapon>();
        weapon.Initialize(&config, thrower, nullptr);
        auto& arrow = Engine::Instantiate(*Engine::Assets::GetTemplate("arrow").GetComponent<AProjectile>(), {0, 0, 5}, {1, 0, 0, 0});
        arrow.Initialize(weapon, nullptr, {}, 0, nullptr);
        return Engine::Ref<AProjectile>(&arrow);
    };
    // An arrow without a thrower counts as an enemy projectile here. The references become empty
    // when an arrow is destroyed, which the checks below rely on.
    Engine::Ref<AProjectile> arrow = shoot(nullptr), arrowOfHero = shoot(hero);
    Run(0.1);
    // Without mist the arrow still exists after the same time, so its later disappearance is due
    // to the mist.
    EXPECT_TRUE(arrow);
    auto config = std::make_shared<ProjectileBlockAreaEffectConfig>();
    config->BlockedProjectileOwner = ProjectileBlockAreaEffectConfig::ProjectileOwnerType::Enemy;
    Find<AreaEffectSpawner>("Areas").SpawnAreaEffect({Engine::Assets::GetTemplate("mist").GetComponent<AAreaEffect>(), config}, {0, 0, 5});
    Run(0.1);
    EXPECT_FALSE(arrow);
    EXPECT_TRUE(arrowOfHero) << "Projectiles of the hero aren't blocked";
}

TEST_F(Crowds, HitModifiersDamageEnemiesAroundTheTarget) {
    Start(5);
    struct Case {
        const char* modifier;
        int attackIndex;
        const char* hurtAtOnce;
        const char* hurtLater;
    };
    // The target is imp 2. A radius of 1.2 reaches imps 1 and 3, and 2.2 also reaches 0 and 4. The
    // first two kinds spare the target, while the delayed explosion hurts it as well. Each
    // modifier text starts with the value of $type and continues with further fields, because it
    // is inserted right after that key.
    const Case cases[] = {
        {R"("SplashDamageHitModifier", "splashRadius": 1.2)", 1, "1 3", "1 3"},
        {R"("NthAttackExplodeHitModifier", "projectileNumber": 6, "splashRadius": 2.2)", 5, "", ""},
        {R"("NthAttackExplodeHitModifier", "projectileNumber": 6, "splashRadius": 2.2)", 6, "0 1 3 4", "0 1 3 4"},
        {R"("DelayedExplosionHitModifier", "maxDelayedExplosions": 1, "delaySeconds": 0.5, "splashRadius": 1.2)", 1, "", "1 2 3"},
    };
    for (const Case& testCase : cases) {
        // The position in the table makes the name unique, from weapon0 to weapon3, so that no
        // case loads the definition of another.
        std::string id = fmt::format("weapon{}", &testCase - cases);
        content.Write(id + ".json", fmt::format(R"({{"$type": "RangedWeaponTowerDefinition", "uniqueID": "{}", "tierData": [{{}}],
            "config": {{"baseHitModifiers": [{{"$type": {}, "splashDamageMultiplier": 1}}]}}}})",
                                                id, testCase.modifier));
        auto* config = Engine::As<WeaponConfig>(Engine::Assets::Load<ATowerDefinition>(id)->TryGetAttachmentConfig(1));
        ASSERT_TRUE(config);
        HitModifiers modifiers = config->BaseHitModifiers();
        // With a damage of 1, all imps survive each case and can be healed for the next one.
        Engine::As<IDamageVariableOwner>(modifiers.front().get())->Damage().SetBaseValue(1);
        auto hurt = [&] {
            std::string who;
            for (std::size_t i = 0; i < imps.size(); ++i) {
                if (imps[i]->CurrentHealth() < 10) who += (who.empty() ? "" : " ") + std::to_string(i);
            }
            return who;
        };
        AttackInfo attack{.AttackIndex = testCase.attackIndex, .CollisionMask = Ground};
        WeaponHitModifiers::Hit(modifiers, nullptr, *imps[2], attack);
        EXPECT_EQ(hurt(), testCase.hurtAtOnce) << testCase.modifier;
        // One second is longer than the delay of 0.5 seconds, so the delayed explosion has
        // happened by the second check.
        Run(1);
        EXPECT_EQ(hurt(), testCase.hurtLater) << testCase.modifier;
        // Healing has to stop at full health. An imp with more than 10 could lose 1 in the next
        // case without counting as hurt.
        for (auto& imp : imps) imp->Heal(10);
    }
    WeaponHitModifiers weapon;
    auto& splash = static_cast<SplashDamageHitModifier&>(weapon.Add(SplashDamageHitModifier(), ""));
    // Holding on to the first result keeps its memory in use, so a new object can't get the same
    // address and the comparison of pointers is meaningful.
    auto firstShot = weapon.ForShot();
    splash.Damage().SetBaseValue(2);
    EXPECT_NE(weapon.ForShot().get(), firstShot.get()) << "The next shot must have the new damage";
}

}  // namespace
}  // namespace Entities::Level
