/*
 * Checks that level mutators change stats, skill offers and tower damage while they are active,
 * and that clearing them undoes all three. Assets are written as JSON, loaded as mutators and
 * passed to LevelMutatorManager together, then the effects are read through a stat owner, the
 * skill offer and DamageFactorOf. A second test applies the modifiers of a taken skill directly to
 * a stat owner, without a ModifierManager.
 */
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/stats/modifiers/ModifierExtensions.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/draft/mutators/LevelMutators.h"
#include "game/level/draft/tests/SkillTest.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {
namespace {

// A bare stat owner with a base damage of 10, the value it must return to once the modifiers are
// gone.
struct DamageOwner : WithStats<Engine::Tracked, Stat<IDamageVariableOwner, 10>> {};

TEST_F(SkillTest, MutatorsApplyUntilTheyAreCleared) {
    // The two bonuses give (10 + 5) * 2 = 30; multiplying first would give 25. The null entries
    // here and in the next asset must be skipped without harming their neighbours.
    content.Write("data/strong.json",
                  R"({"$type": "ModifierMutator", "uniqueID": "strong", "visual": {"presets": [{"$type": "LocalizedStringVisualPreset",
        "elements": [{"value": "Mutators/Strong"}]}]}, "modifiers": [null, {"$type": "FloatSimpleModifierTemplate<DamageModifier>", "value": 5,
        "localizers": [{"paramName": "DAMAGE", "localizer": {"$type": "SimpleModifierLocalizer"}}]},
        {"$type": "FloatSimpleModifierTemplate<DamageModifier>", "type": "Multiplier", "value": 2}]})");
    content.Write(
        "data/plain.json",
        R"({"$type": "SkillChoiceMutator", "skillGenerationModifiers": [null, {"$type": "SkillTypeFilterModifier", "skillTypes": ["InstantAction"]}]})");
    // The rule applies to fire damage only, so the flame tower gets the factor 0.25, while the
    // bow, which names no damage type, stays at 1.
    content.Write("data/rule.json",
                  R"({"$type": "LevelModBehaviourMutator", "uniqueID": "rule", "template": {"$type": "DamageMultiplierBehaviourTemplate",
        "multiplier": 0.25, "attackerFilter": {"$type": "DamageTypeAttackerFilter", "allowedDamageTypes": ["data/fire"]}}})");
    content.Write("data/fire.json", R"({"$type": "DamageTypeDefinition"})");
    content.Write("data/flame.json", R"({"$type": "SprayWeaponTowerDefinition", "damageType": "data/fire"})");
    content.Write("data/bow.json", R"({"$type": "SprayWeaponTowerDefinition"})");
    StartWith({{"a", ""}}, R"("records": [{"columnIndexes": [0], "skills": ["data/a"]}])");
    auto& modifiers = Engine::StageObject::Create("Modifiers").AddComponent<Orvo::Modifiers::ModifierManager>();
    auto& mutators = Engine::StageObject::Create("Level").AddComponent<LevelMutatorManager>();
    DamageOwner gun;
    // The gun is registered once, before any mutator is added, and has to follow every later
    // change.
    modifiers.AddReceiver(gun);
    auto* strong = Engine::Assets::Load<ALevelMutator>("data/strong");
    auto* rule = Engine::Assets::Load<LevelModBehaviourMutator>("data/rule");
    auto factorOf = [](const char* tower) { return LevelMutatorManager::DamageFactorOf(*Engine::Assets::Load<ATowerDefinition>(tower)); };
    auto* rules = Orvo::Core::AGame::Service<ModBehaviourManager>();

    // The second run reuses the same loaded mutators, so anything left over from the first would
    // show, for instance as damage other than 30.
    for (int run = 0; run < 2; ++run) {
        mutators.AddMutators({strong, Engine::Assets::Load<ALevelMutator>("data/plain"), rule});
        EXPECT_EQ(gun.Damage(), 30) << "Both bonuses count";
        EXPECT_EQ(Offer(1), "");
        EXPECT_EQ(factorOf("data/flame"), 0.25f);
        EXPECT_EQ(factorOf("data/bow"), 1);
        // The mutator serves as both definition and owner. Adding it again under the same owner is
        // refused, and the Remove after clearing finds nothing left.
        EXPECT_FALSE(rules->Add(rule->Template()->GenerateInstance(*rule), *rule)) << "The behaviour is already active";
        mutators.ClearMutators();
        EXPECT_EQ(gun.Damage(), 10);
        EXPECT_EQ(Offer(1), "a");
        EXPECT_EQ(factorOf("data/flame"), 1);
        EXPECT_FALSE(rules->Remove(*rule, *rule));
    }
    // The preset's JSON gives only the text key; the DAMAGE variable comes from the localizer of
    // the first modifier.
    const auto* text = strong->GetVisuals().front()->TryGetPreset<Orvo::VisualPresets::LocalizedStringVisualPreset>();
    EXPECT_TRUE(text->Elements.front().PresetValue.Variables().contains("DAMAGE"));
}

TEST_F(SkillTest, ASkillCanHaveTwoBonusesForTheSameStat) {
    // Both modifiers target the same stat at level 1. If one replaced the other, the result would
    // be 15 or 20 instead of (10 + 5) * 2 = 30.
    StartWith({{"a", R"("modifiers": [{"$type": "FloatLevelableModifierTemplate<DamageModifier>", "levelData": [{"level": 1, "increment": 5}]},
        {"$type": "FloatLevelableModifierTemplate<DamageModifier>", "type": "Multiplier", "levelData": [{"level": 1, "increment": 2}]}])"}},
              R"("records": [])");
    Take("a");
    DamageOwner gun;
    Orvo::Modifiers::ApplyModifiers(gun, manager->GetCurrentModifiers());
    EXPECT_EQ(gun.Damage(), 30);
}

}  // namespace
}  // namespace Entities::Level
