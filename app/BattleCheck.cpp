/*
 * Looks at one loaded asset of the battle at a time and tells what would go wrong in play although
 * its fields could be read: a tower that aims at nobody, a card that no tower takes, an enemy that
 * doesn't move. CheckBattle picks the check by the kind of the asset. The checks share the map of
 * assets and names, and some walk through it for what other files say, such as the layers of
 * enemies or the size of the spawn grid. Mistakes are handed to a callback with the path of the
 * field, and the check goes on after them.
 */
#include "app/BattleCheck.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <limits>
#include <set>

#include "engine/animation/Animator.h"
#include "engine/content/Assets.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/stats/attributes/AttributeDefinition.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/area_effects/AreaEffectKinds.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"
#include "game/level/fight/units/Descent.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/behaviours/ActionModules.h"
#include "game/level/fight/units/behaviours/BrainBehaviourModule.h"
#include "game/level/fight/units/behaviours/Brains.h"
#include "game/level/fight/units/behaviours/ContainerModules.h"
#include "game/level/fight/units/behaviours/MovementModules.h"
#include "game/level/fight/units/presentation/SpriteSheetController.h"
#include "game/meta/loadout/LoadoutTowerWindow.h"

namespace App {

using namespace Engine;
using namespace Entities::Level;

namespace {

// Made for one call of CheckBattle. The public checks each take one kind of asset and may tell
// several mistakes about it, while the private ones look at parts such as waves, zones and
// modules, or find out what the other assets say.
class BattleCheck {
public:
    BattleCheck(const std::map<Object*, std::string>& names, TellMistake tell) : _names(names), _tell(tell) {}

    // A missing field is told and the check goes on, so one run also brings the other mistakes of
    // the tower. Placeholders leave at once, and none of the rules below count for them.
    void CheckTower(const ATowerDefinition& tower) {
        if (Is<PlaceholderTowerDefinition>(&tower)) return;
        if (!tower.Category()) _tell("No card brings it without one. Name data/towers/categories/guns or keepers.", "category");
        if (!tower.UpgradePricing()) _tell("Nobody can improve it. Say what its levels cost, such as data/towers/pricing.", "upgradePricing");
        if (!tower.UpgradeTrack() || tower.UpgradeTrack()->IsEmpty())
            _tell("Its levels bring nothing. Say what each does: { \"entries\": [\"data/towers/steps/damage\"], \"repeatingEntries\": "
                  "[\"data/towers/steps/weapon\"] }.",
                  "upgradeTrack");
        if (!tower.BaseConfig()) _tell("It does nothing. Say how its weapon works.", "config");
        // Tiers count from 1 and the list from 0, so a missing prefab at tier 3 is told at
        // tierData[2].prefab, with "maxTier": 2 as the other way out. Tier 1 gets no such hint,
        // since a tower with maxTier 0 would have no tier left.
        for (int tier = 1; tier <= tower.MaxTier(); ++tier) {
            if (tower.GetPrefab(tier)) continue;
            _tell(fmt::format("Nothing stands there at tier {}. Name its template, such as templates/towers/cannon{}{}.", tier, tier,
                              tier > 1 ? fmt::format(", or say \"maxTier\": {}", tier - 1) : ""),
                  fmt::format("tierData[{}].prefab", tier - 1));
            break;  // who means fewer tiers says so once
        }
        // Both masks hold a bit for each layer, and one shared bit is enough: 512 & 1536 gives 512
        // and passes, 1 & 1536 gives 0 and is told. Towers of other types may aim at nobody.
        if (tower.TowerType() == TowerType::Offensive && !(tower.TargetMask() & EnemyLayers())) {
            _tell("It aims at nobody. Name data/level/layers/groundEnemies, flyingEnemies, or both.", "targetLayerMasks");
        }
        if (tower.TowerType() == TowerType::Offensive && !tower.DamageType())
            _tell("Nobody knows who fears it. Name one, such as data/level/damageTypes/blast.", "damageType");
        // One config is looked at in two ways. What aims needs a resolver even if it is no ranged
        // weapon, and what is neither passes both questions below.
        auto* weapon = As<RangedWeaponConfig>(tower.BaseConfig());
        auto* aiming = As<ITargetingTowerConfig>(tower.BaseConfig());
        if (aiming && !aiming->TargetResolver())
            _tell("It never shoots. Say whom it aims at, such as { \"$type\": \"StrongestEnemyResolver\" }.", "config.targetResolver");
        if (weapon && !weapon->Projectile) _tell("It has nothing to shoot. Name a template, such as templates/shots/shell.", "config.projectile");
        // Holds what the window has shown so far. The insert below fails for a stat that is
        // already in it, so the second entry is told and not the first.
        std::set<const Object*> shown;
        for (const auto& attribute : tower.DisplayedAttributes()) {
            if (!attribute) continue;
            if (!tower.TryGetAttributeValue(*attribute, 1))
                _tell(fmt::format("Its window shows '{}', which isn't here. Add it.", NameOf(attribute.Get())), "attributeSet.attributes");
            if (!shown.insert(attribute.Get()).second)
                _tell(fmt::format("'{}' stands here twice. Leave one.", NameOf(attribute.Get())), "displayedAttributes");
        }
        // The loop over the prefabs stops at the first gap, but this one doesn't: the multipliers
        // of later tiers are looked at in any case.
        for (int tier = 1; tier <= tower.MaxTier(); ++tier) CheckMultipliers(tower, tier);
        CheckRoomForStats(static_cast<int>(tower.DisplayedAttributes().size()));
        int number = 0;
        for (const auto& tier : tower.SkillTiers()) {
            // With 3 required and 2 in the list the tier could never be filled. As many as there
            // are is still fine.
            if (tier && tier->RequiredComponents() > std::ssize(tier->Components())) {
                _tell(fmt::format("Nobody can take {} of {} skills.", tier->RequiredComponents(), tier->Components().size()),
                      fmt::format("skillTiers[{}].requiredComponents", number));
            }
            // Counts empty entries too, so that the index in the path stays that of the list.
            ++number;
        }
    }

    // Compares what players can unlock with what the list defines, in both directions: first what
    // is unlocked more than once, then what is defined and never unlocked.
    void CheckTowers(const TowerDefinitionsTranslator& list) {
        std::vector<ATowerDefinition*> known = list.UnlockingConfig().DisplayedTowers();
        for (auto tower = known.begin(); tower != known.end(); ++tower) {
            // Searches only the part before the current tower, and gets the tower's own position
            // back if it isn't there. In the list A, B, A the last one finds the first and is
            // told.
            if (std::find(known.begin(), tower, *tower) != tower)
                _tell(fmt::format("'{}' is unlocked twice. Leave one.", NameOf(*tower)), "unlockingConfig");
        }
        for (DataSheet* tower : list.GetAllDefinitions()) {
            if (std::ranges::find(known, As<ATowerDefinition>(tower)) != known.end()) continue;
            _tell(fmt::format("Nobody ever gets '{}'. Name it in the group of the profileLevel that unlocks it.", NameOf(tower)), "unlockingConfig");
        }
    }

    // A card doesn't know its towers, so this asks each tower for its cards and is done at the
    // first that has this one. The mistake belongs to no field, hence the empty path.
    void CheckCard(const UpgradeTowerSkillDefinition& card) {
        for (const auto& [asset, name] : _names) {
            auto* tower = As<ATowerDefinition>(asset);
            const auto skills = tower ? tower->AllUpgradeSkills() : std::vector<ASkillDefinition*>();
            if (std::ranges::find(skills, &card) != skills.end()) return;
        }
        _tell("No tower takes it, so nobody draws it. Name it among the defaultUpgradeSkills of one.", "");
    }

    // A stage without a flow has no waves to compare with, so nothing is asked of it. For the
    // others the presets and the waves have to name the same enemies, which the loops below check
    // from both sides.
    void CheckStage(const AStageDefinition& stage) {
        if (!stage.Flow()) return;
        if (!stage.Biome()) _tell("It has no place to look like. Name one, such as data/world/biomes/meadow.", "biome");
        for (EnemyID* enemy : stage.GetMissingRequiredEnemyIds()) {
            const std::string name = NameOf(enemy);
            // An enemy that isn't among the known assets has an empty name. There is nothing
            // useful to say about him then, so he is passed over.
            if (!name.empty())
                _tell(fmt::format("'{}' is in the waves and not here, so nobody comes. Add {{ \"enemyID\": \"{}\" }}.", name, name), "unitPresets");
        }
        for (const WorldUnitRecord& unit : stage.UnitPresets()) {
            if (unit.ID() && !unit.GetEnemyDefinition(0))
                _tell(fmt::format("Nobody stands behind '{}'. Give it a defaultUnit.", NameOf(unit.ID())), "unitPresets");
        }
        const std::vector<EnemyID*> comers = stage.GetRequiredEnemyIds();
        // The other direction: a preset for somebody who is in no wave. Entries without an ID are
        // skipped here as in the loop above.
        for (const WorldUnitRecord& unit : stage.UnitPresets()) {
            if (unit.ID() && !Engine::Holds(comers, unit.ID()))
                _tell(fmt::format("'{}' is in none of the waves, so nobody comes. Add him there, or take him out.", NameOf(unit.ID())),
                      "unitPresets");
        }
        if (stage.BuriedTowers(std::numeric_limits<int>::max()) && stage.BonusCells() == 0)
            _tell("They lie nowhere. Say how many places are under rubble: \"bonusCells\": 2.", "buriedTowers");
        // Neighbours are compared by FromMission: 1, 5, 9 passes, while 1, 5, 3 is told because
        // the third would start before the second.
        if (!std::ranges::is_sorted(stage.Flow()->HealthWeights, {}, &HealthWeight::FromMission))
            _tell("Each counts until the next one. Let their fromMission rise.", "flow.healthWeights");
        int number = 0;
        for (const WavePreset* wave : stage.Flow()->AllWaves()) CheckWave(*wave, fmt::format("flow.waves[{}]", number++));
    }

    // Looks first at his own numbers, then at his template, then at his behaviours. The template
    // is needed for the last step, as some behaviours play animations or ask for components that
    // only the template can show.
    void CheckEnemy(const EnemyDefinition& enemy) {
        // The bound itself still passes: 1000000 is allowed, and what is above it is told.
        constexpr float MostHealth = 1e6f;
        if (enemy.Health() <= 0) _tell("He should have more than 0.", "health");
        if (enemy.Health() > MostHealth) _tell("Nobody ever beats him. The greatest giants have some thousand.", "health");
        CheckZones(enemy.SpawnZones(), "spawnZones");
        // Tries each affinity with a hit of 100. A result below 0 would add health instead of
        // taking it, while 0 means that he doesn't feel the hit, which is allowed.
        bool isHealed = std::ranges::any_of(enemy.GetAffinities(nullptr), [](const UnitAffinityRecord& record) { return record.Apply(100) < 0; });
        if (isHealed) _tell("Some hits would heal him. Let each value be 0 or more.", "affinities");
        // The layer is the number of a bit and not a mask, so it is shifted before it is compared:
        // layer 9 becomes 1 << 9 = 512. Towers can aim only at layers that EnemyLayers knows.
        if (!enemy.Layer() || !(EnemyLayers() & (1u << *enemy.Layer())))
            _tell("Nothing can hit him. Let it be data/level/layers/groundEnemies or flyingEnemies.", "unitLayerMask");
        const std::string& prefab = enemy.PrefabRef().Key();
        // Takes the template only if it is already loaded. A name with nothing loaded behind it is
        // not told here; the figure is then null, and so is the body below.
        Object* figure = Assets::FindLoaded(prefab);
        if (prefab.empty()) _tell("Nobody comes without one. Name his template, such as templates/enemies/walker.", "prefab");
        else if (figure && !AssetAs<EnemyController>(figure))
            _tell(fmt::format("'{}' is no enemy. Let it begin with \"template\": \"templates/enemies/enemy\".", prefab), "prefab");
        // Null if the template is missing or no enemy. What depends on the template is then left
        // out, so that one wrong name doesn't bring a row of others with it.
        auto* body = AssetAs<EnemyController>(figure);
        if (body) CheckClips(body->GetObject(), prefab);
        // Gathers in one pass what he leaves behind and whether he can walk. Spawns are collected
        // from the modules for his death alone, since what he brings while he lives can't make his
        // death repeat itself.
        std::vector<Offspring> left;
        bool moves = false;
        for (const auto& module : enemy.Behaviours()) {
            if (!module) continue;
            CheckModule(*module, body);
            // One module that moves him is enough, also one that is held by another.
            moves |= Moves(*module);
            if (Is<OnDeathBehaviourModule>(module.get())) module->CollectSpawns(left);
        }
        if (!moves) _tell("He stands where he appears, and the night never ends. Add a SimpleMovementBehaviourModule.", "behaviours");
        // Entries without a unit or with a count of 0 bring nobody and can't close the circle.
        bool comesBack = std::ranges::any_of(left, [&](const auto& one) { return one.unit && one.count > 0 && WouldComeBack(enemy, *one.unit); });
        if (comesBack) _tell("He leaves himself when he dies, again and again. Let it be somebody else.", "behaviours");
    }

    // Compares two places that say the same thing. If either of them is empty, or there is no
    // usual unit, there is nothing to compare and nothing is told.
    void CheckEnemyID(const EnemyID& id) {
        EnemyDefinition* usual = id.DefaultUnit();
        if (usual && usual->EnemyClass() && id.Rank() && usual->EnemyClass() != id.Rank())
            _tell(fmt::format("'{}' has '{}' as his enemyClass. Let both be the same.", NameOf(usual), NameOf(usual->EnemyClass())), "rank");
    }

    // Only a stat that has presets for its looks can be shown, so only that one needs a formatter.
    // Others may do without.
    void CheckStat(const Orvo::Attributes::AttributeDefinition& stat) {
        bool canBeShown = !stat.Visual().EnumeratePresets().empty();
        if (canBeShown && !stat.DefaultFormatter()) _tell("Say how its values are written, such as data/formatters/number.", "defaultFormatter");
    }

private:
    // Joins the masks for walking and flying enemies from the global rules, such as 512 | 1024 =
    // 1536. Rules that lack one of them are passed over.
    std::uint32_t EnemyLayers() const {
        for (const auto& [asset, name] : _names) {
            auto* rules = AssetAs<GameplayGlobalData>(asset);
            if (rules && rules->GroundEnemyLayerMask && rules->FlyingEnemyLayerMask)
                return rules->GroundEnemyLayerMask->Mask() | rules->FlyingEnemyLayerMask->Mask();
        }
        // Without rules every bit is set, so the checks that ask for a shared layer can fail only
        // for a mask of 0. Returning 0 here would accuse each offensive tower and each enemy.
        return ~0u;
    }

    // The multiplier changes a stat that the tower must already have, so the stat is looked up at
    // tier 1 whichever tier is being checked. A tier without data has nothing to multiply.
    void CheckMultipliers(const ATowerDefinition& tower, int tier) {
        const TowerTierData* data = tower.TryGetTierData(tier);
        if (!data) return;
        const std::string place = fmt::format("tierData[{}].attributeMultipliers", tier - 1);
        for (const auto& change : data->AttributeMultipliers) {
            if (change.Attribute() && !tower.TryGetAttributeValue(*change.Attribute(), 1))
                _tell(fmt::format("The tower has no '{}'. Add it to its attributeSet.", NameOf(change.Attribute())), place);
            // A factor of 0 leaves nothing of the stat and a negative one turns it round. A factor
            // such as 0.5 is allowed.
            if (change.Multiplier() <= 0) _tell("It takes the stat away. Let it be more than 0.", place);
        }
    }

    // Counts the displays in each tower window among the assets. What is no window gets as much
    // room as is needed and so stays silent. With 6 stats and a window of 4 displays it tells that
    // there is room for 4 of 6.
    void CheckRoomForStats(int shown) {
        for (const auto& [asset, name] : _names) {
            auto* window = AssetAs<Entities::Loadout::LoadoutTowerWindowController>(asset);
            auto room =
                window ? static_cast<int>(window->GetObject().GetComponentsInChildren<Orvo::Attributes::AttributeDisplay>(true).size()) : shown;
            if (shown > room) _tell(fmt::format("'{}' has room for {} of {}.", name, room, shown), "displayedAttributes");
        }
    }

    // Gives an empty text for what isn't among the known assets, null included. CheckStage relies
    // on that to leave out enemies without a name.
    std::string NameOf(Object* asset) const {
        auto name = _names.find(asset);
        return name == _names.end() ? "" : name->second;
    }

    // The path comes from the caller and grows on the way down: "flow.waves[2]" becomes
    // "flow.waves[2].enemies[1]" for the second group and "flow.waves[2].enemies[1].count" for its
    // count.
    void CheckWave(const WavePreset& wave, const std::string& path) {
        if (wave.Enemies.empty())
            _tell("Nobody comes. Say who, such as [{ \"enemyType\": \"data/enemies/ids/walker\", \"range\": [0, 5] }].", path + ".enemies");
        if (wave.Duration <= 0) _tell("A wave should last longer than 0 seconds.", path + ".duration");
        int number = 0;
        for (const EnemyDispersion& group : wave.Enemies) {
            const std::string place = fmt::format("{}.enemies[{}]", path, number++);
            if (!group.EnemyType) _tell("Nobody comes. Say who, such as data/enemies/ids/walker.", place + ".enemyType");
            if (group.Count < 1) _tell("Nobody comes. Let it be 1 or more.", place + ".count");
            // The range holds the seconds of the first and the last of the group. [3, 3] is in
            // order, as all may come at once; [5, 0] and [-1, 4] are not. Only a range in order is
            // compared with the length of the wave, and only by its start.
            bool isInOrder = group.Range.x >= 0 && group.Range.x <= group.Range.y;
            if (!isInOrder) _tell("Say the second in which the first of them comes, then that of the last, such as [0, 5].", place + ".range");
            else if (group.Range.x > wave.Duration)
                _tell(fmt::format("They come after the wave, which lasts {} seconds.", wave.Duration), place + ".range");
            // Zones of a group are looked at only if it replaces the usual place of spawning.
            if (group.OverrideSpawnPointType) CheckZones(group.SpawnZones, place + ".spawnZones");
        }
    }

    // Without explicit cells there are no coordinates to compare, and only the zones themselves
    // are looked at. Explicit cells have to lie inside each grid among the assets, so one cell can
    // be told once for every grid it doesn't fit.
    void CheckZones(const SpawnZoneSelection& zones, const std::string& path) {
        if (!zones.HasExplicitCells()) {
            if (!zones.IsComplete()) _tell("With a 0 among its zones it means the whole field. Leave that one out, or name it.", path);
            return;
        }
        for (const auto& [asset, name] : _names) {
            auto* grid = AssetAs<SpawnGridDefinition>(asset);
            // What is no grid gets an empty list, which keeps the body from running with a null
            // grid.
            for (const glm::ivec2& cell : grid ? zones.Cells() : std::vector<glm::ivec2>()) {
                // Cells count from 0: with 5 columns x may be 0 to 4, and 5 is already outside.
                bool isInside = cell.x >= 0 && cell.y >= 0 && cell.x < grid->Columns() && cell.y < grid->Rows();
                if (!isInside)
                    _tell(fmt::format("'{}' has no cell [{}, {}]. There are {} columns and {} rows.", name, cell.x, cell.y, grid->Columns(),
                                      grid->Rows()),
                          path);
            }
        }
    }

    // Asks the module and, through itself, whatever that holds. A movement that a switcher or a
    // state machine holds counts as well, although it may not run from the start.
    static bool Moves(const AUnitBehaviourModule& module) {
        bool moves = Is<AMovementBehaviourModule>(&module);
        module.ForEachHeld([&](const AUnitBehaviourModule& held) { moves |= Moves(held); });
        return moves;
    }

    // His clips move parts that he has.
    void CheckClips(StageObject& figure, const std::string& prefab) {
        for (Animator* animator : figure.GetComponentsInChildren<Animator>(true)) {
            for (const auto& clip : animator->Controller() ? animator->Controller()->Clips() : std::vector<Ref<AnimationClip>>()) {
                // A track looks for its object starting from the object of the animator, not from
                // the root of the figure. An empty entry in the list of clips moves nothing and
                // passes.
                bool isWhole = !clip || std::ranges::all_of(clip->Tracks(),
                                                            [&](const AnimationTrack& track) { return track.FindObject(animator->GetObject()); });
                if (!isWhole)
                    _tell(fmt::format("'{}' moves something that '{}' doesn't have below its animator.", NameOf(clip.Get()), prefab), "prefab");
            }
        }
    }

    // In seconds. A walk of exactly 300 is still accepted.
    static constexpr float LongestWalk = 300;

    // All that would silently do nothing. Without a body nobody knows what he can play.
    void CheckModule(const AUnitBehaviourModule& module, EnemyController* body) {
        // What the module holds comes first and gets the same body, since it acts for the same
        // enemy. Below, a module takes the first branch that fits it, so a new kind that derives
        // from one of these has to stand before it.
        module.ForEachHeld([&](const AUnitBehaviourModule& held) { CheckModule(held, body); });
        if (auto* weapon = As<WeaponBehaviourModule>(&module)) {
            auto* aiming = As<ITargetingTowerConfig>(weapon->WeaponConfig());
            if (!weapon->WeaponConfig())
                _tell("He has nothing to strike with. Give it a weaponConfig, such as { \"$from\": \"parts/blow\" }.", "behaviours");
            else if (aiming && !aiming->TargetResolver())
                _tell("His weapon aims at nobody. Let its targetResolver be a PlayerTargetResolver.", "behaviours");
        } else if (auto* walk = As<SimpleMovementBehaviourModule>(&module)) {
            if (walk->MinTimeToReachPlayer > walk->MaxTimeToReachPlayer)
                _tell("Its minTimeToReachPlayer is more than the maxTimeToReachPlayer. Name both, the shorter first.", "behaviours");
            if (walk->MaxTimeToReachPlayer > LongestWalk)
                _tell(fmt::format("The night waits for him for {} seconds.", walk->MaxTimeToReachPlayer), "behaviours");
        } else if (auto* brood = As<SpawnUnitBehaviourModule>(&module)) {
            if (!brood->UnitDefinition) _tell("He brings nobody. Name a unitDefinition, such as data/enemies/swarmling.", "behaviours");
        } else if (auto* choice = As<ModuleSwitcherBehaviourModule>(&module)) {
            if (!choice->Condition) _tell("It never switches. Give it a condition, such as a HealthSwitcherCondition.", "behaviours");
        } else if (auto* states = As<StateMachineBehaviourModule>(&module)) {
            CheckStates(*states);
        } else if (Is<BrainBehaviourModule>(&module)) {
            // Without a body the question can't be answered, and the module gets the benefit of
            // the doubt. Otherwise one brain of either kind is enough.
            bool hasBrain = !body || body->GetComponent<BrainController>() || body->GetComponent<ABrainController>();
            if (!hasBrain) _tell("His template has no brain, so he stands still. Add a BrainController to it.", "behaviours");
        } else if (auto* played = As<PlayAnimationBehaviourModule>(&module)) {
            CheckAnimation(played->AnimationKey, body);
        } else if (auto* walked = As<WalkAnimationOverrideBehaviourModule>(&module)) {
            // The key is compared only if the template has a sprite sheet. Without body or sheet
            // nothing is told.
            auto* sheet = body ? body->GetObject().GetComponentInChildren<SpriteSheetController>(true) : nullptr;
            if (sheet && !sheet->FindClip(walked->AnimationKey).Clip)
                _tell(fmt::format("The sheet of his template has no clip '{}'.", walked->AnimationKey), "behaviours");
        } else if (auto* area = As<CreateAreaEffectBehaviourModule>(&module)) {
            CheckArea(*area);
        }
    }

    void CheckStates(const StateMachineBehaviourModule& machine) {
        for (const UnitState& state : machine.States) {
            // The last state may go on forever unless the machine starts over. Of the states A, B
            // and C only C may lack an exitCondition, and with Loop not even C. Addresses are
            // compared, so the loop has to take the states by reference and not as copies.
            bool isLast = &state == &machine.States.back() && !machine.Loop;
            if (!state.ExitCondition && !isLast) _tell(fmt::format("'{}' never ends. Give it an exitCondition.", state.Name), "behaviours");
        }
    }

    // Names are compared without regard to case, so "attack" finds "Attack". A body without an
    // animator knows no animations, and then any key is told with "none" as what there is.
    void CheckAnimation(const std::string& key, EnemyController* body) {
        if (!body) return;
        const std::vector<std::string> known = body->Animator() ? body->Animator()->Animations() : std::vector<std::string>();
        auto isIt = [&](const std::string& one) { return Orvo::Core::StringExtensions::EqualsIgnoreCase(one, key); };
        if (std::ranges::none_of(known, isIt))
            _tell(fmt::format("He has no animation '{}'. His template has {}.", key,
                              known.empty() ? "none" : fmt::format("{}", fmt::join(known, ", "))),
                  "behaviours");
    }

    // What an enemy keeps about him or leaves behind, by itself. No shot says whom it is after.
    void CheckArea(const CreateAreaEffectBehaviourModule& area) {
        const AAreaEffectConfig* config = area.AreaEffect.Config.get();
        if (!config && !area.AreaEffect.Prefab) _tell("His area is nothing. Name its prefab, such as templates/areas/healing.", "behaviours");
        // With only a prefab or only a config there is nothing to compare, so the questions below
        // need both.
        if (!config || !area.AreaEffect.Prefab) return;
        auto* lasting = As<ABaseAreaEffectConfig>(config);
        // The order matters, as an area gets one message at most: a config that the prefab doesn't
        // take makes its layers and effects irrelevant, and who is reached comes before what
        // happens to him.
        if (!area.AreaEffect.Prefab->IsConfigValid(*config)) {
            _tell(fmt::format("The prefab of its area takes no {}. See the component there.", Type::NameOf(*config)), "behaviours");
        } else if (lasting && !lasting->AffectedUnitsLayerMask) {
            _tell("Its area reaches nobody. Let affectedUnitsLayerMask be 512 for who walks, 1024 for who flies, 1536 for both.", "behaviours");
        } else if (lasting && !lasting->Effect() && config->OnEnterEffects().empty() && config->IntervalEffects().empty()) {
            _tell("Its area does nothing. Name an effectDefinition, such as data/level/effects/haste.", "behaviours");
        }
    }

    // Belongs to the caller and is only referred to, so it has to outlive the check.
    const std::map<Object*, std::string>& _names;
    TellMistake _tell;
};

}  // namespace

// The first kind that fits decides, and the asset gets no second check. What fits none of them is
// left alone without a word, so this can be called for any asset.
void CheckBattle(Object& asset, const std::map<Object*, std::string>& names, TellMistake tell) {
    BattleCheck check(names, tell);
    if (auto* tower = AssetAs<ATowerDefinition>(&asset)) check.CheckTower(*tower);
    else if (auto* towers = AssetAs<TowerDefinitionsTranslator>(&asset)) check.CheckTowers(*towers);
    else if (auto* card = AssetAs<UpgradeTowerSkillDefinition>(&asset)) check.CheckCard(*card);
    else if (auto* stage = AssetAs<AStageDefinition>(&asset)) check.CheckStage(*stage);
    else if (auto* enemy = AssetAs<EnemyDefinition>(&asset)) check.CheckEnemy(*enemy);
    else if (auto* id = AssetAs<EnemyID>(&asset)) check.CheckEnemyID(*id);
    else if (auto* stat = AssetAs<Orvo::Attributes::AttributeDefinition>(&asset)) check.CheckStat(*stat);
}

}  // namespace App
