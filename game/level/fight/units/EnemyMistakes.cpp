// Finds mistakes in enemies and their behaviours for which several fields must be compared.
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <set>

#include "engine/animation/Animator.h"
#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"
#include "game/level/fight/area_effects/AreaEffectKinds.h"
#include "game/level/fight/flow/ZoneMistakes.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/run/EnemyLayers.h"
#include "game/level/fight/units/Descent.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/behaviours/ActionModules.h"
#include "game/level/fight/units/behaviours/BrainBehaviourModule.h"
#include "game/level/fight/units/behaviours/Brains.h"
#include "game/level/fight/units/behaviours/ContainerModules.h"
#include "game/level/fight/units/behaviours/MovementModules.h"
#include "game/level/fight/units/presentation/SpriteSheetController.h"

namespace Entities::Level {

using Engine::As;
using Engine::AssetReview;

namespace {

// Returns the component on the enemy's template, or null.
EnemyController* BodyOf(const Engine::Object& enemy) {
    // Takes a plain Engine::Object because the module reviews below pass review.Asset(). An asset
    // that isn't an enemy gives null, just as a template that isn't found or has no
    // EnemyController does, so callers can't tell these cases apart by the result alone.
    auto* definition = As<const EnemyDefinition>(&enemy);
    return definition ? Engine::AssetAs<EnemyController>(Engine::Assets::FindLoaded(definition->PrefabRef().Key())) : nullptr;
}

// Recurses through the modules that a container switches between, so one movement module at any
// depth is enough. It doesn't check whether the state that holds it is ever reached.
bool Moves(const AUnitBehaviourModule& module) {
    bool moves = Engine::Is<AMovementBehaviourModule>(&module);
    module.ForEachSwitched([&](const AUnitBehaviourModule& innerModule) { moves |= Moves(innerModule); });
    return moves;
}

void FindMistakesInClips(const EnemyController& body, const std::string& prefab, AssetReview& review) {
    for (Engine::Animator* animator : body.GetObject().GetComponentsInChildren<Engine::Animator>(true)) {
        if (!animator->Controller()) continue;
        for (const auto& clip : animator->Controller()->Clips()) {
            // The test for a null clip must come first, because it keeps Tracks() from being
            // called on null. An empty clip slot thus counts as whole, and so does a clip without
            // tracks. A clip is reported once, however many of its tracks find no object.
            bool isWhole = !clip || std::ranges::all_of(clip->Tracks(),
                                                        [&](const Engine::AnimationTrack& track) { return track.FindObject(animator->GetObject()); });
            if (!isWhole)
                review.Report(
                    fmt::format("The clip '{}' animates an object that '{}' doesn't have below its animator.", review.NameOf(clip.Get()), prefab),
                    "prefab");
        }
    }
}

// Tells apart the reasons for a missing body: an empty key, or a loaded template without an
// EnemyController. If the key is set but FindLoaded returns nothing, no mistake is reported here.
void FindMistakesInPrefab(const EnemyDefinition& enemy, AssetReview& review) {
    const std::string& prefab = enemy.PrefabRef().Key();
    EnemyController* body = BodyOf(enemy);
    if (prefab.empty()) review.Report("The enemy has no template. Set one, such as templates/enemies/walker.", "prefab");
    else if (body) FindMistakesInClips(*body, prefab, review);
    else if (Engine::Assets::FindLoaded(prefab))
        review.Report(fmt::format("'{}' isn't the template of an enemy. Begin it with \"template\": \"templates/enemies/enemy\".", prefab), "prefab");
}

// Returns whether the enemy spawns others of its kind, directly or through the enemies that it spawns.
bool SpawnsItself(const EnemyDefinition& enemy) {
    // Serves both as the queue of enemies still to be examined and as the list of those already
    // seen. Each enemy enters it once, so the search ends even if the spawns form a circle.
    std::vector<const EnemyDefinition*> descendants{&enemy};
    // Loops by index because push_back below may move the elements, which would invalidate
    // iterators and references into the vector.
    for (std::size_t i = 0; i < descendants.size(); ++i) {
        std::vector<Offspring> children;
        const EnemyController* body = BodyOf(*descendants[i]);
        AddOffspring(*descendants[i], body ? &body->GetObject() : nullptr, children);
        for (const Offspring& child : children) {
            // Must come before the search in descendants: the enemy is in that list from the
            // start, so the next line would skip it. If A spawns B and B spawns A, the first round
            // adds B and the second finds A here.
            if (child.unit == &enemy && child.count > 0) return true;
            if (child.unit && !Engine::Holds(descendants, child.unit)) descendants.push_back(child.unit);
        }
    }
    // A circle that doesn't include this enemy also ends here. If A spawns B, and B and C spawn
    // each other, the result is false for A but true for B and C.
    return false;
}

void FindMistakesInBehaviours(const EnemyDefinition& enemy, AssetReview& review) {
    std::vector<Offspring> spawns;
    bool moves = false;
    ForEach(enemy.Behaviours(), [&](const AUnitBehaviourModule& module) {
        // Runs the reviews for behaviours that are defined further down, while the enemy stays the
        // reviewed asset. They rely on this when they call BodyOf(review.Asset()).
        review.RunFor(module);
        moves |= Moves(module);
        // Collects only what appears on death, for the IsEndlessDescent test below. Other ways of
        // spawning are left to SpawnsItself.
        if (Engine::Is<OnDeathBehaviourModule>(&module)) module.CollectSpawns(spawns);
    });
    if (!moves) review.Report("The enemy never moves, so the night never ends. Add a SimpleMovementBehaviourModule.", "behaviours");
    bool comesBack =
        std::ranges::any_of(spawns, [&](const auto& spawn) { return spawn.unit && spawn.count > 0 && IsEndlessDescent(enemy, *spawn.unit); });
    // The two messages exclude each other, so an enemy that fails both tests gets only the one
    // about its death.
    if (comesBack) review.Report("The enemy spawns itself when it dies, without end. Choose another enemy.", "behaviours");
    else if (SpawnsItself(enemy)) review.Report("The enemy spawns others of its kind, which do the same. Choose another enemy.", "behaviours");
}

const Engine::Reviewed<EnemyDefinition> enemy([](const EnemyDefinition& enemy, AssetReview& review) {
    constexpr float MostHealth = 1e6f;
    // The later checks compare fields with each other, so they are left out for an asset that
    // isn't intact.
    if (!review.IsIntact()) return;
    if (enemy.Health() <= 0) review.Report("Expected more than 0.", "health");
    if (enemy.Health() > MostHealth)
        review.Report("Players can't defeat an enemy with so much health. The strongest ones have a few thousand.", "health");
    if (!enemy.EnemyClass()) review.Report("The enemy has no rank. Set one, such as data/enemies/classes/common.", "enemyClass");
    FindMistakesInZones(enemy.SpawnZones(), "spawnZones", review);
    // Tries each record on a hit of 100. A multiplier of -0.5 turns it into -50 and is reported,
    // while a flat -30 leaves 70 and passes. The null biome means that no particular biome is
    // asked for, as in the loop below.
    bool isHealed = std::ranges::any_of(enemy.GetAffinities(nullptr), [](const UnitAffinityRecord& record) { return record.Apply(100) < 0; });
    if (isHealed) review.Report("Some hits would heal the enemy. Set values of 0 or more.", "affinities");
    std::set<const DamageTypeDefinition*> damageTypes;
    for (const UnitAffinityRecord& record : enemy.GetAffinities(nullptr)) {
        // insert() returns false in second if the type is already in the set. Each repetition is
        // reported, so a type that is listed three times gives two messages.
        if (!damageTypes.insert(record.DamageType.Get()).second)
            review.Report(fmt::format("'{}' is listed twice. Remove one.", review.NameOf(record.DamageType.Get())), "affinities");
    }
    // The test for an empty Layer() must come first, because dereferencing an empty optional is
    // undefined. The index then becomes a bit to compare with the mask: layer 9 gives 1u << 9,
    // which is 512.
    if (!enemy.Layer() || !(EnemyLayers(review) & (1u << *enemy.Layer())))
        review.Report("Nothing can hit the enemy. Set data/level/layers/groundEnemies or flyingEnemies.", "unitLayerMask");
    FindMistakesInPrefab(enemy, review);
    FindMistakesInBehaviours(enemy, review);
});

const Engine::Reviewed<EnemyID> enemyID([](const EnemyID& id, AssetReview& review) {
    EnemyDefinition* defaultUnit = id.DefaultUnit();
    // Ranks are compared only if both exist. An ID without a default enemy is accepted, and a
    // default enemy without a rank is reported in its own review.
    if (!review.IsIntact() || !defaultUnit || !defaultUnit->EnemyClass() || !id.Rank() || defaultUnit->EnemyClass() == id.Rank()) return;
    review.Report(
        fmt::format("'{}' has the enemyClass '{}'. Set the same here.", review.NameOf(defaultUnit), review.NameOf(defaultUnit->EnemyClass())),
        "rank");
});

// The following mistakes make a behaviour do nothing. Behaviours are reviewed together with their enemy.

const Engine::Reviewed<AUnitBehaviourModule> container([](const AUnitBehaviourModule& module, AssetReview& review) {
    // FindMistakesInBehaviours visits only the enemy's own list, so without this step the modules
    // inside a container would miss their reviews.
    module.ForEachSwitched([&](const AUnitBehaviourModule& innerModule) { review.RunFor(innerModule); });
});

const Engine::Reviewed<WeaponBehaviourModule> weapon([](const WeaponBehaviourModule& weapon, AssetReview& review) {
    // Only configs that implement ITargetingTowerConfig have a target resolver, so other kinds of
    // weapon skip this check.
    auto* aiming = As<ITargetingTowerConfig>(weapon.WeaponConfig());
    if (aiming && !aiming->TargetResolver())
        review.Report("The enemy's weapon has no target. Set a PlayerTargetResolver as its targetResolver.", "behaviours");
    // Recognises the stat by the end of its asset name. The slash matters: a name that ends in
    // "/fireDamage" or "/bonus_damage" doesn't count. Only the presence of the stat is checked,
    // not its value.
    auto isDamage = [&](const AttributeDefinition* stat) { return review.NameOf(stat).ends_with("/damage"); };
    if (std::ranges::none_of(weapon.AttributeSet().GetAttributes(), isDamage))
        review.Report("The enemy's weapon causes no damage. Add data/level/attributes/damage to its attributeSet.", "behaviours");
    EnemyController* body = BodyOf(review.Asset());
    // The checks above need only the module. Those below compare it with the template, so they
    // stop here if there is no body or no config.
    if (!body || !weapon.WeaponConfig()) return;
    auto* data = As<WeaponBehaviourControllerData>(body->FindDataFor(weapon));
    // Null covers three cases that share one message: no data for this module, data of another
    // type, and data without a weapon controller.
    const AAttachmentController* owned = data ? data->WeaponController() : nullptr;
    if (!owned)
        review.Report(
            fmt::format("The enemy never attacks, because its template has no weapon with the id '{}'. Set another dataId.", weapon.DataId()),
            "behaviours");
    else if (!owned->CanUse(*weapon.WeaponConfig()))
        review.Report(fmt::format("The enemy never attacks, because its template has a {}, which can't use a {}. Choose another template or config.",
                                  Engine::Type::NameOf(*owned), Engine::Type::NameOf(*weapon.WeaponConfig())),
                      "behaviours");
});

const Engine::Reviewed<SimpleMovementBehaviourModule> walk([](const SimpleMovementBehaviourModule& walk, AssetReview& review) {
    constexpr float LongestWalk = 300;  // seconds
    if (walk.MinTimeToReachPlayer > walk.MaxTimeToReachPlayer)
        review.Report("minTimeToReachPlayer is more than maxTimeToReachPlayer. Swap them.", "behaviours");
    // Independent of the check above, so a minimum of 400 with a maximum of 350 gives both
    // messages. Exactly 300 seconds is accepted.
    if (walk.MaxTimeToReachPlayer > LongestWalk)
        review.Report(fmt::format("The enemy needs {} seconds to the wall. Set {} or less.", walk.MaxTimeToReachPlayer, LongestWalk), "behaviours");
    // Speed is examined only when dynamic speed is off, so a speed of 0 is accepted otherwise.
    if (!walk.UseDynamicSpeed && walk.Speed == 0)
        review.Report("The enemy never moves. Set its speed, or remove \"useDynamicSpeed\": false.", "behaviours");
});

const Engine::Reviewed<StateMachineBehaviourModule> states([](const StateMachineBehaviourModule& machine, AssetReview& review) {
    for (const UnitState& state : machine.States) {
        // Compares addresses, so the loop must take each state by reference; a copy would never
        // match. Of the states A, B and C, only C may lack an exit condition, and only if the
        // machine doesn't loop. back() is never called on an empty list, because the loop body
        // doesn't run then.
        bool isLast = &state == &machine.States.back() && !machine.Loop;
        if (!state.ExitCondition && !isLast) review.Report(fmt::format("The state '{}' never ends. Add an exitCondition.", state.Name), "behaviours");
    }
});

const Engine::Reviewed<BrainBehaviourModule> brain([](const BrainBehaviourModule&, AssetReview& review) {
    EnemyController* body = BodyOf(review.Asset());
    // A missing body counts as having a brain, which avoids a misleading message and keeps the
    // calls after it from using null. Either type of controller is enough.
    bool hasBrain = !body || body->GetComponent<BrainController>() || body->GetComponent<ABrainController>();
    if (!hasBrain) review.Report("The enemy's template has no BrainController, so the enemy never moves. Add one.", "behaviours");
});

const Engine::Reviewed<PlayAnimationBehaviourModule> animation([](const PlayAnimationBehaviourModule& played, AssetReview& review) {
    EnemyController* body = BodyOf(review.Asset());
    if (!body) return;
    // A body without an animator gives an empty list, so any key is then reported, with "none" as
    // the available animations.
    const std::vector<std::string> animations = body->Animator() ? body->Animator()->Animations() : std::vector<std::string>();
    // Ignores case, so "Attack" in the template matches "attack" in the module.
    auto isPlayedKey = [&](const std::string& key) { return Orvo::Core::StringExtensions::EqualsIgnoreCase(key, played.AnimationKey); };
    if (std::ranges::any_of(animations, isPlayedKey)) return;
    review.Report(fmt::format("The enemy's template has no animation '{}'. It has {}.", played.AnimationKey,
                              animations.empty() ? "none" : fmt::format("{}", fmt::join(animations, ", "))),
                  "behaviours");
});

const Engine::Reviewed<WalkAnimationOverrideBehaviourModule> walkAnimation([](const WalkAnimationOverrideBehaviourModule& walked,
                                                                              AssetReview& review) {
    EnemyController* body = BodyOf(review.Asset());
    auto* sheet = body ? body->GetObject().GetComponentInChildren<SpriteSheetController>(true) : nullptr;
    // A template without a SpriteSheetController isn't reported, since there is no sheet in which
    // to look for the clip.
    if (sheet && !sheet->FindClip(walked.AnimationKey).Clip)
        review.Report(fmt::format("The sprite sheet of the enemy's template has no clip '{}'.", walked.AnimationKey), "behaviours");
});

// Areas that an enemy creates need affectedUnitsLayerMask. Areas that a projectile creates don't, because they affect the layers that the weapon can
// hit.
const Engine::Reviewed<CreateAreaEffectBehaviourModule> area([](const CreateAreaEffectBehaviourModule& area, AssetReview& review) {
    const AAreaEffectConfig* config = area.AreaEffect.Config.get();
    if (!config && !area.AreaEffect.Prefab)
        review.Report("The enemy's area has no template. Set its prefab, such as templates/areas/healing.", "behaviours");
    // The remaining checks apply only when the area has both a config and a prefab.
    if (!config || !area.AreaEffect.Prefab) return;
    auto* areaConfig = As<ABaseAreaEffectConfig>(config);
    // Without a mask only this mistake is reported; a missing effect shows up once the mask is
    // set. The numbers in the message are layer bits: 512 is layer 9, 1024 is layer 10, and 1536
    // is their sum.
    if (areaConfig && !areaConfig->AffectedUnitsLayerMask) {
        review.Report("The enemy's area affects nobody. Set affectedUnitsLayerMask to 512 for walking enemies, 1024 for flying ones, 1536 for both.",
                      "behaviours");
    } else if (areaConfig && !areaConfig->Effect() && config->OnEnterEffects().empty() && config->IntervalEffects().empty()) {
        review.Report("The enemy's area has no effect. Set an effectDefinition, such as data/level/effects/haste.", "behaviours");
    }
});

}  // namespace

}  // namespace Entities::Level
