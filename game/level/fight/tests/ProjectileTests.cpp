/*
 * Fires one projectile per case at a group of enemies and compares which of them lost health, to
 * show how piercing, reflection, redirection and splitting change its path. Each case writes its
 * own weapon definition, builds the run and the scene anew, shoots, and destroys the scene at the
 * end.
 */
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerAttachments.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, HitModifiersChangeThePathOfAProjectile) {
    content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground", "reflectionLayerMask": "walls"})");
    // Enemies are on layer 9 and the wall on layer 12, so the masks are 1 << 9 = 512 and 1 << 12 =
    // 4096.
    content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
    content.Write("walls.json", R"({"$type": "GlobalLayerMask", "layers": 4096})");
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 1000})");
    content.Write("bolt.json", R"({"name": "Bolt", "components": [{"$type": "SimpleProjectile", "rigidbody": "#Bolt:Rigidbody"}, "Rigidbody",
        {"$type": "SphereCollider", "isTrigger": true, "radius": 0.1}]})");
    // The shot goes along the z axis through Near at 4 and Far at 8. The wall's front is at 10.05
    // - 0.5 = 9.55, and a bolt reflected there flies back to Behind at -6. Left is about 3 units
    // from Near, and FarLeft about 3 from Left, while Far is 4 from Near. A redirectRange of 3
    // therefore leads from Near to Left, and with one pierce on to FarLeft, but not to Far.
    struct {
        const char* modifiers;
        std::vector<std::string> hit;
    } cases[] = {
        {R"({"$type": "PierceHitModifier"})", {"Near"}},
        {R"({"$type": "PierceHitModifier", "maxPierces": 1})", {"Near", "Far"}},
        {R"({"$type": "PierceHitModifier", "maxPierces": -1}, {"$type": "ReflectionHitModifier"})", {"Near", "Far", "Behind"}},
        {R"({"$type": "RedirectHitModifier", "redirectRange": 3})", {"Near", "Left"}},
        {R"({"$type": "PierceHitModifier", "maxPierces": 1}, {"$type": "RedirectHitModifier", "redirectRange": 3})", {"Near", "Left", "FarLeft"}},
        {R"({"$type": "SplitHitModifier", "maxSplitActivations": 1, "maxConcurrentProjectiles": 2, "splitDamageKeptPct": 0.5,
            "skipCenterProjectile": true, "concurrentProjectileArcAngles": [90]})",
         {"Near", "Left"}},
        {R"({"$type": "SplitHitModifier", "maxSplitActivations": 1, "maxConcurrentProjectiles": 2, "splitDamageKeptPct": 0.5,
            "retargetProjectiles": true})",
         {"Near", "Left", "Far"}},
    };
    for (int i = 0; i < std::ssize(cases); ++i) {
        SCOPED_TRACE(cases[i].modifiers);
        // Each case has its own file and ID, so that it can't get the definition loaded for an
        // earlier case.
        std::string bow = fmt::format("bow{}", i);
        content.Write(bow + ".json",
                      fmt::format(R"({{"$type": "PlayerAttachmentDefinition", "uniqueID": "{}", "config": {{"$type": "RangedWeaponConfig",
            "targetResolver": {{"$type": "StaticTargetResolver", "targetOffset": [0, 0, 8]}}, "firstShotCooldownOverride": {{"isToggled": true, "field": 0}},
            "projectile": "bolt", "baseHitModifiers": [{}]}}}})",
                                  bow, cases[i].modifiers));
        StartRun();
        // The enemies and a wall around the bow, which shoots at Near.
        StartScene(R"(, "levelPoolController": "#Level/Pools")",
                   R"(, {"name": "Pools", "components": ["LevelPools"]}, {"name": "Bow", "components": ["RangedWeaponController"]}
            , {"name": "Near", "layer": 9, "position": [0, 0, 4], "components": ["EnemyController", "Rigidbody", "SphereCollider"]}
            , {"name": "Left", "layer": 9, "position": [-3, 0, 3.5], "components": ["EnemyController", "Rigidbody", "SphereCollider"]}
            , {"name": "FarLeft", "layer": 9, "position": [-6, 0, 3.6], "components": ["EnemyController", "Rigidbody", "SphereCollider"]}
            , {"name": "Far", "layer": 9, "position": [0, 0, 8], "components": ["EnemyController", "Rigidbody", "SphereCollider"]}
            , {"name": "Wall", "layer": 12, "position": [0, 0, 10.05], "components": [{"$type": "BoxCollider", "size": [20, 4, 1]}]}
            , {"name": "Behind", "layer": 9, "position": [0, 0, -6], "components": ["EnemyController", "Rigidbody", "SphereCollider"]})");
        std::vector<std::string> imps{"Near", "Left", "FarLeft", "Far", "Behind"};
        for (const std::string& name : imps) {
            auto& imp = Find<EnemyController>(name);
            imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
            imp.EnterField();
        }
        Run(0.1);
        auto& config = *Engine::As<RangedWeaponConfig>(Engine::Assets::Load<PlayerAttachmentDefinition>(bow)->Config());
        // The modifiers of the case are set as the runtime ones before the weapon gets the config.
        config.SetRuntimeHitModifiers(config.BaseHitModifiers());
        auto& weapon = Find<RangedWeaponController>("Bow");
        weapon.Initialize(&config, hero, nullptr);
        // The first shot has a cooldown override of 0, and the next would come after 100 seconds.
        // Within the 3 seconds below there is just one shot, so the hits belong to a single
        // projectile and its splits.
        weapon.Cooldown().SetBaseValue(100);
        weapon.EnableBehaviour();
        Run(3);
        // Keeps the names of the enemies that lost health. Both lists are sorted, as the order of
        // the hits isn't compared.
        std::erase_if(imps, [&](const std::string& name) { return Find<EnemyController>(name).CurrentHealth() == 1000; });
        std::ranges::sort(imps);
        std::ranges::sort(cases[i].hit);
        EXPECT_EQ(imps, cases[i].hit);
        // The scene uses the run, and StartRun in the next pass replaces it, so the scene must be
        // gone by then.
        Engine::DestroyNow(level);
    }
}

}  // namespace
}  // namespace Entities::Level
