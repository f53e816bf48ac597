/*
 * Checks the game's descriptions by measurement: it runs short, repeatable fights with and without
 * a card, bonus or rule and compares the results. The fixture keeps one battle going and records
 * hits and areas in `deeds`, while each value that a fight or a bonus makes visible goes into
 * `shown`. Two questions then decide a test: whether the two courses of results differ, and
 * whether every percentage in the text was shown. Bonuses are also granted for a moment through a
 * witness, which notes the units that they reach. Fights with the same seed must run identically,
 * so the order of preparing, fighting and cleaning up matters everywhere.
 */
#include <fstream>
#include <nlohmann/json.hpp>
#include <regex>

#include "app/tests/TheGame.h"
#include "engine/content/Files.h"
#include "engine/math/Random.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/draft/mod_behaviours/AreaEffectBehaviours.h"
#include "game/level/draft/mod_behaviours/TowerCharge.h"
#include "game/level/draft/mutators/LevelMutators.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/run/BoostAbilityConfig.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/targeting/ITargetResolver.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/towers/TowerChanceTable.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/behaviours/ActionModules.h"
#include "game/level/fight/units/effects/EffectKinds.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/TowerInfo.h"
#include "game/meta/buildings/ModifierBuildingModule.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/equipment/EquipmentItems.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"

// Compares each text about battles with a real battle. The value that the text names must change by the promised amount, for exactly those units that
// the text names.
namespace {

using namespace App;
using namespace Entities::Level;
using namespace Orvo::Modifiers;
using Orvo::VisualPresets::LocalizedStringVisualPreset;

// The groups that a text can name. IsNamed translates each into a test of the owner names that
// OwnerOf returns.
enum class Whom { Warden, Weapons, Crossbow, Helpers, Towers, FireTowers, StormTowers, FrostTowers, Foes, Moles, Moths, Giants, Run };

// Maps the localization key of a text to the units that the text means. A text about a card for a single tower means only that tower, unless it is
// listed here.
const std::map<std::string, Whom> Named{
    // clang-format off
    {"Skills/OilAndSteelText", Whom::Weapons},   {"Skills/SteadyRhythmText", Whom::Weapons},
    {"Skills/WeakSpotsText", Whom::Weapons},     {"Skills/CruelHitsText", Whom::Weapons},
    {"Skills/ThickWallsText", Whom::Warden},     {"Skills/ShieldOfTheWatchText", Whom::Warden},
    {"Skills/LightFeetText", Whom::Warden},      {"Skills/FinerMeshText", Whom::Run},
    {"Skills/SecondThoughtsText", Whom::Run},    {"Skills/EchoInTheHillsText", Whom::Weapons},
    {"Mutators/BlindedText", Whom::Moles},       {"Mutators/BrittleWingsText", Whom::Moths},
    {"Mutators/LesserGiantsText", Whom::Giants}, {"Mutators/TailwindText", Whom::Foes},
    {"Mutators/ScrapyardText", Whom::Run},       {"Mutators/VolleysText", Whom::Weapons},
    {"Skills/ShatterText", Whom::Weapons},       {"Equipment/Scrap", Whom::Run},
    {"Skins/WhirlwindWay", Whom::Weapons},       {"Skins/WhirlwindTime", Whom::Weapons},
    {"Skins/Sweeps", Whom::Weapons},             {"Skins/Salvos", Whom::Weapons},
    {"Equipment/Power", Whom::Warden},           {"Relics/CrossbowDamage", Whom::Crossbow},
    {"Equipment/Health", Whom::Warden},          {"Equipment/Shield", Whom::Warden},
    {"Equipment/Dodge", Whom::Warden},           {"Equipment/TowerDamage", Whom::Weapons},
    {"Equipment/Cooldown", Whom::Weapons},       {"Equipment/CriticalChance", Whom::Weapons},
    {"Equipment/CriticalDamage", Whom::Weapons}, {"Skins/FireDamage", Whom::FireTowers},
    {"Skins/StormDamage", Whom::StormTowers},    {"Skins/FrostDamage", Whom::FrostTowers},
    {"Buildings/TowerDamage", Whom::Weapons},    {"Mutators/MistText", Whom::Weapons},
    {"Equipment/Scrap", Whom::Run},
    {"Buildings/HeroHealth", Whom::Warden},      {"Buildings/RoutineText", Whom::Weapons},
    {"Buildings/DrillText", Whom::Towers},       {"Buildings/AimText", Whom::Weapons},
    {"Buildings/FootworkText", Whom::Warden},    {"The boost", Whom::Towers},
    // clang-format on
};

// Records which units a bonus affects, and the stats that they had before the bonus.
class Witness : public AModifierApplyConstraint {
public:
    // `before` is filled when the receiver is first asked about, which is before the bonus can
    // change its values.
    struct Reached {
        IModifierReceiver* receiver;
        std::vector<std::pair<AModifiableVariable*, double>> before;
    };
    // The constraint may be null. Then the bonus applies to everyone, and everyone is recorded.
    explicit Witness(ConstraintPtr constraint) : _own(std::move(constraint)) {}
    bool CanConstraint(const IModifier&) const override { return true; }
    std::string UniqueID() const override { return "Witness"; }
    // Leaves the decision to the bonus's own constraint and only takes notes. Receivers that the
    // constraint refuses don't appear in `Seen`.
    bool CanApplyTo(IModifierReceiver& receiver) const override {
        if (_own && !_own->CanApplyTo(receiver)) return false;
        // A receiver can be asked about again after the bonus has taken effect. Recording it again
        // would store changed values as the old ones, and Check would find no difference.
        if (std::ranges::find(Seen, &receiver, &Reached::receiver) != Seen.end()) return true;
        Reached& reached = Seen.emplace_back(&receiver);
        for (auto* variable : receiver.GetAllModifiableVariables()) reached.before.emplace_back(variable, ValueOf(*variable));
        return true;
    }
    // Variables that are neither real nor whole numbers count as 0, so a change of them isn't
    // noticed.
    static double ValueOf(const AModifiableVariable& variable) {
        if (auto* real = dynamic_cast<const FloatModifiableVariable*>(&variable)) return real->CurrentValue();
        auto* whole = dynamic_cast<const IntModifiableVariable*>(&variable);
        return whole ? whole->CurrentValue() : 0;
    }
    // Returns 0 for anything but real numbers. Check then skips the comparison with the base value
    // instead of dividing by 0.
    static double BaseOf(const AModifiableVariable& variable) {
        auto* real = dynamic_cast<const FloatModifiableVariable*>(&variable);
        return real ? real->BaseValue() : 0;
    }
    // Mutable, because the manager asks through a const method. The pointers are only useful while
    // the receivers exist, so Check reads them right after it has granted the bonus.
    mutable std::vector<Reached> Seen;

private:
    ConstraintPtr _own;
};

// Provides the chance of area effects at any time, because the game itself only calculates it when an area may appear.
class ChanceOfAreas : public WithStats<Engine::Tracked, Stat<IAreaEffectChanceToApplyVariableOwner, 1>>, public IModifierReceiverFilter {
public:
    // Without a tower there is no filter. The object must exist before the bonus is granted, so
    // that the manager can offer the bonus to it.
    explicit ChanceOfAreas(const ATowerDefinition* tower) {
        if (tower) _filters.push_back(tower->UniqueID());
        AGame::Service<ModifierManager>()->AddReceiver(*this);
    }
    // The manager refers to this object, so it must be removed before it disappears.
    ~ChanceOfAreas() override { AGame::Service<ModifierManager>()->RemoveReceiver(*this); }
    std::vector<std::string>& ModifierFiltersList() override { return _filters; }

private:
    std::vector<std::string> _filters;
};

// Returns the ID of a tower, "foe " and the ID of an enemy, "warden" or "run". An empty string
// means that the receiver should be ignored. The first kind that fits wins, so the order of the
// checks matters for receivers that fit several.
std::string OwnerOf(IModifierReceiver& receiver) {
    if (auto* attachment = Engine::As<AAttachmentController>(&receiver); attachment && attachment->ParentTower())
        return attachment->ParentTower()->KindID();
    // Parts of a unit belong to the enemy if the unit is one. Any other unit, and a part without a
    // unit, counts as the warden.
    if (auto* component = Engine::As<IUnitComponent>(&receiver)) {
        IUnit* unit = component->OwnerUnit();
        if (auto* enemy = unit && unit->Kind() == UnitKind::Enemy ? Engine::As<EnemyController>(unit) : nullptr)
            return "foe " + enemy->Definition().UniqueID();
        return "warden";
    }
    if (Engine::Is<PlayerVariables>(&receiver)) return "run";
    if (Engine::Is<IHeroPowerVariableOwner>(&receiver)) return "warden";
    if (Engine::Is<IPlayerVariableOwner>(&receiver)) return "";  // ignores this receiver, because it only provides the values that windows show
    auto* filtered = Engine::As<IModifierReceiverFilter>(&receiver);
    // Receivers without a tower object of their own are assigned by their filters: the first tower
    // whose ID passes the filter is the owner.
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        if (filtered && filtered->HasModifierFilter(tower->UniqueID())) return tower->UniqueID();
    }
    // This name fits no tower and no group, so Check reports a receiver that nobody here can
    // identify.
    return "somebody";
}

// Owners that aren't the ID of a tower leave `tower` null, so the groups of towers reject them. An
// exception is the warden, whom two of these groups include by name.
bool IsNamed(const std::string& owner, Whom whom) {
    auto towers = Entities::Loadout::LoadoutManager::AllTowers();
    auto found = std::ranges::find(towers, owner, &ATowerDefinition::UniqueID);
    ATowerDefinition* tower = found == towers.end() ? nullptr : *found;
    bool isTower = tower, isWeapon = isTower && tower->TowerType() == TowerType::Offensive;
    auto deals = [&](const char* type) {
        // Compares pointers, so it relies on the assets giving the same object for the same path.
        return isWeapon && tower->DamageType() == Assets::Load<DamageTypeDefinition>(std::string("data/level/damageTypes/") + type);
    };
    switch (whom) {
        case Whom::Warden: return owner == "warden";
        case Whom::Weapons: return isWeapon || owner == "warden";  // the hero holds a weapon, too
        case Whom::Crossbow: return owner == "crossbow";
        case Whom::Helpers: return isTower && !isWeapon;
        case Whom::Towers: return isTower || owner == "warden";
        case Whom::FireTowers: return deals("fire");
        case Whom::StormTowers: return deals("storm");
        case Whom::FrostTowers: return deals("frost");
        case Whom::Foes: return owner.starts_with("foe ");
        case Whom::Moles: return owner == "foe mole";
        case Whom::Moths: return owner == "foe moth";
        case Whom::Giants: return owner == "foe eliteBrute";
        case Whom::Run: return owner == "run";
    }
    return false;
}

// Removes markup, so that "+<b>40</b>%" becomes "+40%". Without this, a tag between the number and
// its percent sign would hide the figure.
std::string Plain(const std::string& text) { return std::regex_replace(text, std::regex("<[^>]*>"), ""); }

// Returns the percentages in a text, such as 40 for "+40%".
std::vector<double> PercentagesOf(const std::string& text) {
    std::vector<double> figures;
    // Only numbers directly before a percent sign count, and their plus or minus is dropped.
    // "-12.5% speed for 3 seconds" gives just 12.5.
    static const std::regex number(R"((\d+(?:\.\d+)?)%)");
    std::string plain = Plain(text);
    for (std::sregex_iterator match(plain.begin(), plain.end(), number), end; match != end; ++match) figures.push_back(std::stod((*match)[1]));
    return figures;
}

// Starts a test level in which nothing happens by itself: no cards are offered, the cells are
// empty and the hero can't die. Each test places its own tower in cell 2 and sends its own
// enemies.
class Promises : public TheGame, public Engine::Tracked {
protected:
    Promises() {
        // The same fight always has the same results: sums of this duration have no rounding errors, and there are 25 physics steps in 16 frames, so
        // all waits between two fights are multiples of half a second.
        frame = 1 / 32.0;
        expected.push_back("was not preloaded");  // the game can't preload the enemies of this test, because they aren't part of a wave
        UnlockMenu();
        auto* levels = AGame::Service<LevelManager>();
        levels->StartLevel(std::make_shared<DpsTestLevelContext>(Assets::Load<AStageDefinition>("data/world/stages/range"), 0));
        Play(3);
        Tap(Level(), "Go");
        // The choice of cards stays blocked as long as this object is kept, which is for the whole
        // test. A choice in the middle of a fight would change what is measured.
        quiet = AGame::Service<SkillManager>()->BlockSkillChoice();
        scene = CurrentLevel::Scene();
        // The hero must survive many fights in a row, as the battle would end otherwise.
        hero().IsImmortal = true;
        hero().DodgeChance().SetModifier("Test", 0.3f, Orvo::ValueScalingType::Flat);
        scene->Get<ActiveAbilityManager>()->RemoveAll();
        // Only the tower that a test places should fight.
        for (const auto& cell : scene->Get<GridController>()->CellControllers()) Clear(*cell);
        // The battle continues as long as this enemy lives.
        EnemyController* last = Send("brute", hero().GetArenaStartPosition() + Vector3(4, 0, run().ArenaSize * 0.98f));
        // It neither moves nor attracts shots, so it doesn't influence the fights.
        last->MovementSpeed().SetModifier("Test", 0, Orvo::ValueScalingType::Multiplier);
        last->SetTargetability(TargetabilityState::Untargetable);
        Play(26);
        // Iterates over a copy, because terminating an enemy may change the list of the battle.
        for (EnemyController* enemy : std::vector(run().Enemies().Enemies().begin(), run().Enemies().Enemies().end())) {
            if (enemy != last) enemy->Terminate();  // removes the enemies of the waves
        }
        before.ProcessAction = {this, &Promises::BeforeHit};
        // The smallest possible priority, because the hit must be recorded before other processors
        // change its damage. AfterHit sees the final values and compares the two.
        before.Priority = std::numeric_limits<int>::min();
        after.ProcessAction = {this, &Promises::AfterHit};
        after.Type = AttackProcessorType::PostHit;
        before.Register();
        after.Register();
        // Adds to `all` directly, so `greatest` stays 0 and Differ only tolerates 2% here. One
        // more area adds 3, which counts as a difference as long as the usual fight has fewer than
        // 50 areas, or a sum of 150.
        AGame::Service<AreaEffectSpawner>()->AreaEffectSpawnedSignal().AddListener([this](AAreaEffect&) { deeds["areas"].all += 3; });
    }
    ~Promises() override {
        // The processors call methods of this object, so they must not outlive it.
        before.Unregister();
        after.Unregister();
    }
    RunInstance& run() { return *CurrentLevel::Run(); }
    PlayerController& hero() { return *run().Player(); }
    SkillManager& skills() { return *AGame::Service<SkillManager>(); }

    // Functions that place towers and enemies
    void Clear(CellController& cell) {
        // Does nothing for an empty cell. Otherwise the tower stops first, then leaves the cell,
        // and is destroyed last, so the cell never refers to a destroyed tower.
        TowerController* tower = cell.OccupiedTower();
        if (!tower) return;
        tower->DisableBehaviour();
        cell.SetOccupiedTower(nullptr);
        scene->Get<TowerFactory>()->DestroyTowerController(tower);
    }
    // Always uses cell 2, where Fight looks for the tower, and replaces what stood there. The
    // tower is therefore new each time and carries nothing over from an earlier fight.
    void Stand(ATowerDefinition& tower) {
        auto cells = scene->Get<GridController>()->CellControllers();
        Clear(*cells[2]);
        scene->Get<TowersManager>()->TrySpawnTower(tower, cells[2].Get());
        // Half a second keeps the waits between fights at the multiples that the constructor
        // counts on.
        Play(0.5);
    }
    // `tower` is null for cards that don't belong to a certain tower.
    void Take(const std::string& card, ATowerDefinition* tower) {
        skills().AddSkill(Assets::Load<ASkillDefinition>(card)->TryGenerateSkillInstance(tower), false);
    }
    // The names are those of files below data/enemies. Without a rank, the enemy is an ordinary
    // one. The result may be null if nothing was spawned.
    EnemyController* Send(const std::string& enemy, Vector3 position, const std::string& rank = "") {
        auto* rankOf = rank.empty() ? nullptr : Assets::Load<EnemyClassDefinition>("data/enemies/classes/" + rank);
        auto* sent =
            scene->Get<EnemySpawnerController>()->SpawnEnemy(run(), *Assets::Load<EnemyDefinition>("data/enemies/" + enemy), position, rankOf);
        // Kills then bring no experience, which could otherwise raise the player's level in the
        // middle of a measurement.
        if (sent) sent->GrantsXpReward = false;
        return sent;
    }
    // Creates either a dense crowd with weak enemies, or a few enemies at the sides with others far behind them.
    void Gather(bool isCrowd) {
        Vector3 wall = hero().GetArenaStartPosition();
        for (int i = 0; i < (isCrowd ? 24 : 8); ++i) {
            // A crowd has four rows of six, from -2 to 2 across and 1.5 to 4.8 away from the wall.
            // The other formation has one row of six at a distance of 6.
            Vector3 position((i % 6 - 2.5f) * 0.8f, 0, (isCrowd ? 1.5f : 6) + (i / 6) * 1.1f);
            // The last two of the eight stand near the wall, 3 to the left and 3 to the right.
            if (!isCrowd && i >= 6) position = {i == 6 ? -3.f : 3.f, 0, 2.5f};
            // The last row of a crowd consists of archers, and number 8 is a boss, so rules about
            // shooting or stronger enemies find targets, too.
            EnemyController* enemy = crowd.emplace_back(Send(isCrowd && i >= 18 ? "archer" : "brute", wall + position, i == 8 ? "boss" : "")).Get();
            // Slow enemies stay in range for the whole fight. Calculations with their speed must
            // divide by this 0.3 again.
            enemy->MovementSpeed().SetModifier("Test", 0.3f, Orvo::ValueScalingType::Multiplier);
            if (i % 3 == 1) {  // some enemies burn without losing health
                auto burning = std::make_shared<DamageOverTimeEffectConfig>(std::make_shared<NoExpiration>());
                burning->ApplyInterval = 0;
                enemy->EffectsController()->ApplyEffect(*Assets::Load<AEffectTypeDefinition>("data/level/effects/burn"), burning);
            }
            // In a crowd, eight enemies die from a single hit: those with even numbers in the
            // first three rows, except the boss. They trigger effects of a kill. The others have
            // so much health that they survive and can show lasting effects.
            enemy->OverrideHealth(isCrowd && i < 18 && i % 2 == 0 && i != 8 ? 1 : 1e5f);
        }
    }
    // Removes all enemies of the fight and leaves `crowd` empty. The next Gather adds to the list,
    // so leftovers would also be counted in that fight.
    void Disperse() {
        for (const auto& enemy : crowd) {
            if (enemy && enemy->IsAlive()) enemy->Terminate();
        }
        // These are 6 seconds of game time, in frames of a fixed length regardless of `frame`.
        for (int i = 0; i < 48; ++i) application->Frame(0.125);  // waits until burning and explosions have ended
        // The next fight gets new copies instead of those in the pool, because their order has an effect on who pushes whom.
        for (const auto& enemy : std::exchange(crowd, {})) {
            if (enemy) Engine::DestroyNow(&enemy->GetObject());
        }
    }

    // Functions that record the results of a fight
    void BeforeHit(AttackProcessingData& hit) { open.push_back(hit); }
    // Hits can cause further hits before they are finished themselves. The inner one ends first,
    // so the record added last in `open` belongs to the hit that arrives here.
    void AfterHit(AttackProcessingData& hit) {
        // A hit whose beginning wasn't recorded can't be compared.
        if (open.empty()) return;
        AttackProcessingData before = open.back();
        open.pop_back();
        TowerController* tower = hit.Source.ParentTower.Get();
        // Without a tower, a hit belongs to the foes if an enemy struck, and to the warden
        // otherwise, even if it has no attacker.
        std::string who = tower ? tower->KindID() : hit.Attacker && hit.Attacker->Kind() == UnitKind::Enemy ? "foes" : "warden";
        deeds[who + " hits"] += 1;
        deeds[who + " damage"] += hit.Damage;
        // Uses the damage before other processors changed it. So this value shows the strength of
        // the shot itself, without the influence of critical hits or the target.
        if (tower) deeds[fmt::format("damage {}", static_cast<int>(hit.Source.Kind))] += before.Damage;
        // These sums hold the chance and the multiplier of each attack and not whether it was
        // critical, so luck doesn't change the greatest value.
        if (hit.Attacker) deeds["chance"] += hit.CritChance;
        if (hit.Attacker) deeds["cruelty"] += hit.CritDamageMultiplier;
        deeds[who + " critical"] += hit.CritChance * 10;
        deeds[who + " cruel"] += hit.CritDamageMultiplier;
        if (hit.DamageType) deeds[who + " " + hit.DamageType->UniqueID()] += 1;
        if (who == "foes") deeds["dodged"] += hero().DodgeChance();  // the outcome of a single attack is random
        if (auto* enemy = Engine::As<EnemyController>(hit.Attacker)) strikers.insert(enemy->Definition().UniqueID());
        if (who == "foes" && hit.Source.Projectile) deeds["arrows"] += 1;
        // Damage that rises from 10 to 14 shows 40. The condition avoids a division by 0.
        if (before.Damage > 0) Show((hit.Damage / before.Damage - 1) * 100);
        // A critical chance that rises from 0.1 to 0.15 for this hit shows 5, the difference in
        // percentage points.
        Show((hit.CritChance - before.CritChance) * 100);
        // Covers rules that deal a share of the target's health: 50 more damage to an enemy with
        // 1000 health shows 5.
        if (hit.Target) Show((hit.Damage - before.Damage) / hit.Target->MaxHealth() * 100);
    }
    // Texts name figures without a sign, so a loss of 25 is stored as 25. Rounding to two decimals
    // removes small errors of the calculation.
    void Show(double figure) { shown.insert(std::round(std::abs(figure) * 100) / 100); }
    // Adds the chances and the shares of damage in the data of a rule to the shown values, because a short battle doesn't show them exactly.
    void ShowDataOf(const std::string& rule) {
        // The rule can be in any of these folders. Files that don't exist are skipped.
        for (const char* folder : {"skills", "mutators", "skins/relics"}) {
            // The last two arguments of the parser make a broken file throw and allow comments in
            // the data.
            auto file = Engine::ReadFile(fmt::format("content/data/{}/{}.json", folder, rule));
            if (file) ShowShares(Engine::Json::parse(*file, nullptr, true, true));
        }
    }
    void ShowShares(const Engine::Json& data) {
        // Only numbers with these names count, at any depth of the data. A chance of 0.25 shows
        // 25. A promised percentage that is stored under another name must appear in the fight
        // itself.
        static const std::set<std::string> shares{"hitModifierChance", "chanceToApply", "splitDamageKeptPct", "multiplier"};
        for (const auto& [name, value] : data.items()) {
            if (value.is_structured()) ShowShares(value);
            if (value.is_number() && shares.contains(name)) Show(value.get<double>() * 100);
        }
    }
    // Returns true if the fight has shown this percentage or a multiple of it. Rounded values are accepted.
    bool IsShown(double figure) const {
        return std::ranges::any_of(shown, [&](double shownFigure) {
            // Effects can add up, so multiples count as well: for a figure of 15, a shown 45 is
            // three times 15. At least one time is assumed, so much smaller values don't fit.
            double times = std::max(std::round(shownFigure / figure), 1.0);
            // A single effect may deviate by 0.5, so 14.6 is accepted for a rounded 15. Multiples
            // must fit within 0.02, because otherwise almost any large value would fit a small
            // figure.
            return std::abs(shownFigure / times - figure) <= (times > 1 ? 0.02 : 0.5);
        });
    }
    // Returns the figures that weren't shown, such as " 40% 15%". It is empty for a text without
    // percentages, and then only the difference between the fights counts.
    std::string Missing(const std::string& text) const {
        std::string missing;
        for (double figure : PercentagesOf(text)) missing += IsShown(figure) ? "" : fmt::format(" {}%", figure);
        return missing;
    }

    // Explains a failed test: either figures are missing, or the results of the fights were the
    // same.
    std::string Unseen(const std::string& text) const { return Missing(text).empty() ? "Nothing changes" : "Nobody sees" + Missing(text); }

    // The sum of all changes of a value, and the greatest single change.
    struct Deed {
        // `greatest` holds the size of the largest single change and tells Differ how much one
        // event weighs. `isRegular` marks values that are measured each second, not caused by
        // single hits.
        double all = 0, greatest = 0;
        bool isRegular = false;
        void operator+=(double damage) {
            all += damage;
            greatest = std::max(greatest, std::abs(damage));
        }
    };
    using Deeds = std::map<std::string, Deed>;
    // Returns true if two results differ by more than a single hit, because one hit may happen a moment later in one of the fights. Values that
    // change regularly are compared exactly.
    static bool Differ(Deeds first, Deeds other) {
        // Works on copies, because looking up a name adds it. This way, a result that occurs in
        // only one of the fights is compared with 0 instead of being overlooked.
        for (const auto& [name, deed] : other) first[name];
        return std::ranges::any_of(first, [&](const auto& deed) {
            const Deed &a = deed.second, &b = other[deed.first];
            // A single hit that is more than 1% stronger or weaker is enough, however similar the
            // sums are. This needs at least one event in both fights.
            bool isOther = a.greatest > 0 && b.greatest > 0 && std::abs(a.greatest - b.greatest) > 0.01 * b.greatest;
            // With hits of up to 10 and a usual sum of 500, the tolerance is 2.1 * 10 + 0.02 * 500
            // = 31, so 530 is still the same and 532 is different. For regular values, only the 2%
            // remain.
            return isOther || std::abs(a.all - b.all) > (a.isRegular ? 0 : 2.1) * std::max(a.greatest, b.greatest) + 0.02 * std::abs(b.all);
        });
    }
    // Returns the results after each second, added to `sums`. The tower shoots for `seconds`, and then stops for `rest` seconds, in which lasting
    // effects continue. If `other` is set, the fight ends as soon as its results differ from `other` and all values in `text` were shown.
    std::vector<Deeds> Fight(bool isCrowd, const std::vector<Deeds>* other = nullptr, const std::string& text = "", Action<> atTheEnd = {},
                             std::size_t seconds = 14, std::size_t rest = 0, Deeds sums = {}) {
        // Both fights of a comparison start with the same seed, so without a change they run the
        // same way.
        Random::Seed(luck);
        deeds = std::move(sums);
        // Half of the health leaves room for healing, which couldn't be measured with full health.
        hero().OverrideHealth(hero().MaxHealth() / 2);
        // `had` below starts with only 20, so what a shield bonus adds to this counts as gained
        // after the first second.
        hero().SetShield(hero().ShieldBonus() + 20);
        auto& boost = *scene->Get<BoostAbilityController>();
        // Takes away the whole remaining time of a boost from an earlier fight.
        boost.AddDuration(-boost.TotalDuration());
        Gather(isCrowd);
        // Needs a tower in cell 2, so Stand must come first. Switching it off and on again starts
        // its behaviour anew together with the fight.
        TowerController& tower = *scene->Get<GridController>()->CellControllers()[2]->OccupiedTower();
        tower.DisableBehaviour();
        tower.EnableBehaviour();
        std::map<std::string, double> had{{"health", hero().CurrentHealth()}, {"shield", 20}, {"boost", 0}, {"scrap", Pocket("runCoins").Value()}};
        auto gain = [&](const std::string& what, double now) {
            // Adds only increases. If the health goes from 50 to 45 and then to 48, the gains are
            // 0 and 3. The exchange remembers the value for the next second.
            deeds[what] += std::max(now - std::exchange(had[what], now), 0.0);
            deeds[what].isRegular = true;
        };
        std::vector<Deeds> course;
        do {
            // After `seconds` results, the tower stops shooting, and the remaining rounds show
            // only what goes on without it. If `rest` is 0, the loop ends before this happens.
            if (course.size() == seconds) tower.DisableBehaviour();
            Play(1);
            gain("health", hero().CurrentHealth());
            // Healing appears as a share of the greatest health: a gain of 5 with a maximum of 100
            // shows 5.
            Show(deeds["health"].greatest / hero().MaxHealth() * 100);
            gain("shield", hero().Shield());
            gain("boost", boost.RemainingDuration());
            gain("scrap", Pocket("runCoins").Value());
            for (const auto& enemy : crowd) {
                if (!enemy || !enemy->IsAlive()) continue;
                // The sum of the distances along the field. Enemies that are slowed, held or
                // pushed back stay farther away, so this sum grows.
                deeds["way"].all += enemy->Position().z;
                deeds["way"].greatest = 5;  // the number of enemies held by ice can differ by one
                deeds["stunned"] += enemy->IsHeld();
                // An enemy with 100000 health adds 10 per second, and one with a single point adds
                // almost nothing. So this reacts to kills and to heavy damage.
                deeds["alive"] += enemy->CurrentHealth() / 1e4;
                // Divides by the base speed and by the factor 0.3 from Gather, so only the effect
                // under test remains. An enemy slowed to 0.88 of its usual speed shows 12.
                Show((enemy->MovementSpeed() / enemy->MovementSpeed().BaseValue() / 0.3 - 1) * 100);
            }
            course.push_back(deeds);
            // Compares the greatest single events with those of the other fight up to the same
            // second. Without another fight there is nothing to go through.
            for (const auto& [name, deed] : other ? (*other)[course.size() - 1] : Deeds()) Show((deeds[name].greatest / deed.greatest - 1) * 100);
        } while (course.size() < seconds + rest && !(other && Differ(deeds, (*other)[course.size() - 1]) && Missing(text).empty()));
        // Runs while the tower, its areas and the enemies still exist, which Disperse ends.
        if (atTheEnd) atTheEnd();
        tower.DisableBehaviour();
        // Effects on the hero would otherwise reach into the next fight and change its results.
        hero().EffectsController()->RemoveAllEffects();
        Disperse();
        return course;
    }
    // Returns the localization key of a card's text, and the text itself.
    static std::pair<std::string, std::string> TextOf(const ASkillInstance& card) {
        for (const auto* visuals : card.GetVisuals()) {
            const auto* text = visuals->TryGetValueByUniqueID<LocalizedStringVisualPreset>("text");
            // Other visuals may also contain a text with this ID, but only the keys of skills are
            // descriptions of cards.
            if (!text || !text->GetTerm().starts_with("Skills/")) continue;
            // Filled in on a copy, because the original belongs to the card and is used again.
            auto filled = *text;
            card.PopulateParams(filled);
            return {text->GetTerm(), filled.ToString()};
        }
        ADD_FAILURE() << "The card has no text";
        return {};
    }
    // A kind of fight, which `begin` prepares, and its results without any change. Each luck continues the sums of the one before.
    struct Kind {
        // `begin` must restore the complete starting situation, as it runs before each fight, both
        // with and without the change. `usual` maps a seed to the course without the change.
        std::function<void()> begin;
        bool isCrowd = true;
        std::map<int, std::vector<Deeds>> usual{};
    };
    // Returns true if `change` changes the results of a fight, and if the fight shows all percentages of the text. Rare effects don't appear in each
    // fight, so it is repeated with other random numbers, and the sums of all these fights are compared.
    bool IsSeen(const std::vector<Kind*>& kinds, const std::string& text, const std::function<void()>& change,
                const std::function<void()>& end = {}) {
        std::map<Kind*, Deeds> sums;
        // Sets the member that Fight uses as its seed. It starts at 1, so the results of the
        // previous seed exist when a fight continues them.
        for (luck = 1; luck <= 10; ++luck) {
            for (Kind* kind : kinds) {
                // Calculated only once for each seed and then reused for other changes, which
                // saves a fight each time. References into a map stay valid when entries are
                // added.
                std::vector<Deeds>& usual = kind->usual[luck];
                if (usual.empty()) {
                    kind->begin();
                    // This fight has no other to compare with, so it runs its full length. Its
                    // last entry therefore holds the complete sums that the next seed continues.
                    usual = Fight(kind->isCrowd, nullptr, "", {}, 14, 0, luck > 1 ? kind->usual[luck - 1].back() : Deeds());
                }
                kind->begin();
                // Comes after `begin`, which would reset it. The callers also start `shown` anew
                // in their changes, so the percentages and the difference must appear in the same
                // fight.
                change();
                std::vector<Deeds> course = Fight(kind->isCrowd, &usual, text, {}, 14, 0, sums[kind]);
                // Takes the change back before the next fight, which may be one without it.
                if (end) end();
                // The changed fight may have ended early, so it is compared with the usual one
                // after the same number of seconds.
                if (Differ(course.back(), usual[course.size() - 1]) && Missing(text).empty()) return true;
                sums[kind] = course.back();
            }
        }
        return false;
    }
    // Grants a bonus for a moment. Checks which units it affects, and whether it changes their values.
    void Check(const IModifier& bonus, const std::string& text, const std::string& value, const ATowerDefinition* tower = nullptr) {
        // The witness takes the place of the bonus's own constraint, which it asks in turn. So the
        // bonus reaches the same units as in the game, and each of them is recorded.
        auto witness = std::make_shared<Witness>(bonus.Constraint());
        // Works with a copy, so the bonus of the card keeps its own constraint and provider.
        std::shared_ptr<IModifier> granted = bonus.GetCopy();
        SimpleModifierProvider provider({granted});
        granted->Initialize("Promise", witness, &provider);
        auto& manager = *AGame::Service<ModifierManager>();
        // Must be registered before the provider is added, because the bonus is then offered to
        // the receivers that exist.
        ChanceOfAreas areas(tower);
        manager.AddProvider(&provider);
        bool changes = false;
        auto whom = Named.find(text);
        // Only the card of a tower may be missing in Named. It then means just this tower.
        EXPECT_TRUE(tower || whom != Named.end()) << "Add the targets of this text to Named: " << text;
        for (const auto& reached : witness->Seen) {
            std::string owner = OwnerOf(*reached.receiver);
            if (owner.empty()) continue;
            bool isMeant = whom != Named.end() ? IsNamed(owner, whom->second) : tower && owner == tower->UniqueID();
            EXPECT_TRUE(isMeant) << text << " reaches " << owner;
            for (const auto& [variable, before] : reached.before) {
                double now = Witness::ValueOf(*variable), base = Witness::BaseOf(*variable);
                // A receiver has many stats that this bonus doesn't touch. They neither prove an
                // effect nor add shown values.
                if (now == before) continue;
                changes = true;
                // The rules of a night can also change the stats of enemies. So the bonus is measured in percent of the value before.
                if (owner.starts_with("foe ")) {
                    // A speed that drops from 2 to 1.5 shows 25.
                    Show((now / before - 1) * 100);
                    continue;
                }
                // The text can mean a plain difference, a share or a percentage of the base value,
                // so all three are shown. A chance that grows by 0.07 shows 7 in the second form,
                // and damage that grows from 12 to 15 shows 25 in the third.
                Show(now - before);
                Show((now - before) * 100);
                if (base != 0) Show((now - before) / base * 100);
            }
        }
        // A bonus that reaches the right units but changes no stat of theirs has no use for the
        // player.
        EXPECT_TRUE(changes) << text << ": nobody has what " << Engine::Type::NameOf(bonus) << " would change";
        EXPECT_EQ(Missing(value), "") << text << " says " << value;
        // The provider is a local object, so the manager must forget it before this method ends.
        manager.RemoveProvider(&provider);
    }
    LevelScene* scene;
    SkillManager::Hold quiet;
    AttackProcessor before, after;
    // Hits that have begun but not ended yet, with the innermost last.
    std::vector<AttackProcessingData> open;
    // Weak references, because the game may remove enemies that were killed. Each use must check
    // them.
    std::vector<Engine::Ref<EnemyController>> crowd;
    // The results of the current fight. Hits, areas and the measurements of each second all write
    // here.
    Deeds deeds;
    int luck = 1;                    // the seed of the random numbers in the next fight
    std::set<std::string> strikers;  // enemies that have caused damage
    std::set<double> shown;          // all values that were shown
};

// Returns the IDs of the cards that the player must take before `skill`.
std::vector<std::string> NeededBy(const ASkillDefinition& skill) {
    // Searches the file as plain text and returns at most one card, the first that is named as a
    // requirement. A file that can't be read gives none.
    std::ifstream file("content/data/skills/" + skill.UniqueID() + ".json");
    std::string text((std::istreambuf_iterator<char>(file)), {});
    std::smatch found;
    return std::regex_search(text, found, std::regex(R"re("skillDefinition": "(data/skills/\w+)")re")) ? std::vector<std::string>{found[1]}
                                                                                                       : std::vector<std::string>();
}

// The cards of a tower that become available after the player has taken the same other cards.
struct Build {
    // The cards share their preparation, so one usual fight serves as the comparison for all of
    // them.
    ATowerDefinition* tower;
    std::vector<std::string> taken;
    std::vector<std::shared_ptr<ASkillInstance>> cards;
};

std::vector<Build> Builds() {
    std::vector<Build> builds;
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        // The key is the list of required cards. Cards without a requirement share the empty list,
        // so each tower gets one build for them and one for each different requirement.
        std::map<std::vector<std::string>, std::vector<std::shared_ptr<ASkillInstance>>> cards;
        for (ASkillDefinition* skill : tower->AllUpgradeSkills()) cards[NeededBy(*skill)].push_back(skill->TryGenerateSkillInstance(tower));
        for (auto& [taken, all] : cards) builds.push_back({tower, taken, std::move(all)});
    }
    return builds;
}

// First checks that no card can help a tower that it isn't offered for, then compares the text of
// each card with fights. All cards of a build are measured against the same usual fights.
TEST_F(Promises, TowerCardsDoWhatTheirTextsSay) {
    // The weapons of the hero share their upgrade cards, so a battle may contain only one such weapon. Therefore, the player must never find a second
    // one at random.
    auto* hands = Assets::Load<ATowerDefinition>("data/towers/crossbow")->Category();
    for (const auto& table : TowerChanceTablePresetTranslator::Instance()->GetDefinitions()) {
        for (const auto& found : table->TowerDefinitions())
            EXPECT_NE(found.Tower->Category(), hands) << "A second weapon lies in " << table->UniqueID();
    }
    std::map<std::string, std::set<const void*>> learners;
    std::vector<Build> builds = Builds();
    for (const auto& [tower, taken, cards] : builds) {
        bool isInHands = tower->Category() == hands;
        for (const std::string& needed : taken) {
            // All weapons of the hero count as one learner, represented by their category, because
            // they share their cards. Any other tower counts for itself.
            learners[needed].insert(isInHands ? static_cast<const void*>(hands) : tower);
            EXPECT_EQ(learners[needed].size(), 1u) << needed << " of one tower brings cards for another, which gains nothing by them";
        }
        for (const auto& card : cards) {
            const auto* rule = Engine::As<ISkillInstanceWithModBehaviour>(card.get())->ModBehaviourTemplate();
            auto* change = Engine::As<const ApplyAttachmentConfigOverridesBehaviourTemplate>(rule);
            // Rules of another type leave `change` null, and the loop then has nothing to go
            // through.
            for (ATowerDefinition* other : change ? Entities::Loadout::LoadoutManager::AllTowers() : std::vector<ATowerDefinition*>()) {
                bool isAnother = other != tower && !(isInHands && other->Category() == hands);
                if (isAnother) EXPECT_FALSE(change->TowerFilter->Check(other)) << card->Definition()->UniqueID() << " changes " << other->UniqueID();
            }
        }
    }
    for (const auto& [tower, taken, cards] : builds) {
        auto begin = [&] {
            skills().ResetState();
            Stand(*tower);
            for (const std::string& needed : taken) Take(needed, tower);
        };
        auto trace = [&](const ASkillInstance& card) {
            return tower->UniqueID() + ": " + card.Definition()->UniqueID() + ": " + TextOf(card).second;
        };
        // Keeps the values that the bonuses and the data of each card have shown, until the card
        // has its own fight further below.
        std::map<const ASkillInstance*, std::set<double>> figures;
        begin();
        Kind together{begin}, alone{begin, false};
        // The usual fight of the crowd serves two purposes: IsSeen finds its results ready, and
        // its end is the moment to check the bonuses. The tower has then been shooting, so the
        // things that a bonus may affect exist.
        together.usual[luck = 1] = Fight(true, nullptr, "", [&] {
            // Lets the tower kill enemies, so that effects of a kill are included.
            for (const auto& enemy : crowd) {
                if (enemy && enemy->IsAlive()) enemy->OverrideHealth(1);
            }
            double areas = deeds["areas"].all;
            // Waits up to 8 seconds, 16 times half a second, until a new area appears.
            for (int i = 0; i < 16 && deeds["areas"].all == areas; ++i) Play(0.5);
            for (const auto& card : cards) {
                SCOPED_TRACE(trace(*card));
                // Each card must show its figures by itself and not profit from the card before.
                shown.clear();
                auto [term, text] = TextOf(*card);
                auto* rule = Engine::As<ISkillInstanceWithModBehaviour>(card.get());
                if (auto* charge = Engine::As<const TowerChargeBehaviourTemplate>(rule->ModBehaviourTemplate())) {
                    // The player sees the whole cycle. A cooldown of 8 and a duration of 2 must be
                    // described as "Every 10 seconds".
                    std::string rhythm = fmt::format("Every {} seconds", charge->ChargeCooldown + charge->ChargeDuration);
                    EXPECT_TRUE(text.starts_with(rhythm)) << rhythm;
                }
                ModifierList bonuses = card->GetModifiers();
                // The bonuses and their templates are in the same order, so an index belongs to
                // both.
                for (std::size_t i = 0; i < bonuses.size(); ++i) {
                    const auto& bonus = *card->GetModifierTemplates()[i];
                    // Without a formatter the value is empty. It is then found in any text, and
                    // Check expects no figure.
                    std::string value = bonus.DefaultFormatter() ? bonus.GetFormatedValue(card->RarityNumber()) : "";
                    EXPECT_NE(Plain(text).find(value), std::string::npos) << value;
                    Check(*bonuses[i], term, value, tower);
                }
                ShowDataOf(card->Definition()->UniqueID());
                figures[card.get()] = shown;
            }
        });
        for (const auto& card : cards) {
            SCOPED_TRACE(trace(*card));
            std::string text = TextOf(*card).second;
            auto learn = [&] {
                skills().AddSkill(card, false);
                // Starts with what the bonuses and the data have already shown, so the fight only
                // has to add the rest.
                shown = figures[card.get()];
            };
            // The dense crowd comes first. The few enemies at a distance help with cards whose
            // effect depends on range or free space.
            EXPECT_TRUE(IsSeen({&together, &alone}, text, learn)) << Unseen(text);
        }
    }
}

// Returns the title of a bonus, which is shown beside its value.
std::string TitleOf(const IModifierTemplate& bonus) {
    // Returns the localization key and not the text, because Named is sorted by keys. The
    // replacement isn't in Named, so Check reports a bonus without a title.
    for (const auto* visuals : bonus.GetVisuals()) {
        if (const auto* title = visuals->TryGetValueByUniqueID<LocalizedStringVisualPreset>("title")) return title->GetTerm();
    }
    return "a bonus without a title";
}

// Grants each bonus of the game once and checks whom it reaches. No fight is needed, but each kind
// of unit that a text can name must exist at that moment, so all of them are created first.
TEST_F(Promises, BonusesAffectExactlyTheTargetsThatTheyName) {
    // The towers don't stand in any cell. It is enough that they exist as receivers of bonuses.
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers())
        scene->Get<TowerFactory>()->CreateTowerController(tower->CreateInstance());
    // Adds the active abilities of all heroes.
    for (const auto& ability : {"whirlwind", "dragonsBreath", "starfall"})
        scene->Get<ActiveAbilityManager>()->AddAbility(Assets::Load<AActiveAbilityDefinition>(std::string("data/abilities/") + ability));
    // These are the kinds of enemies that the rules of a night name. The archer belongs to no
    // special group, so a bonus that reaches too many enemies is noticed.
    for (const char* enemy : {"archer", "mole", "moth", "eliteBrute"})
        crowd.emplace_back(Send(enemy, hero().GetArenaStartPosition() + Vector3(0, 0, 8)))
            ->MaxHealth()
            .SetModifier("A late night", 400, Orvo::ValueScalingType::AdditivePercentage);
    Play(0.2);

    // The same level is used for the bonus and for the value that the player reads, so the two
    // must agree.
    auto check = [&](const std::string& of, const std::string& term, const ILevelableModifierTemplate& bonus, int level) {
        SCOPED_TRACE(fmt::format("{} at level {}", of, level));
        Check(*bonus.GetModifier("Promise", level), term, bonus.GetFormatedValue(level));
    };
    for (const auto& skill : SkillDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto* passive = skill->Type() == SkillDefinitionType::PassiveModifier ? Engine::As<PassiveModifierSkillDefinition>(skill.Get()) : nullptr;
        if (!passive) continue;
        auto card = passive->TryGenerateSkillInstance(nullptr);
        for (const auto& bonus : passive->GetModifierTemplates()) check(passive->UniqueID(), TextOf(*card).first, *bonus, card->RarityNumber());
    }
    using namespace Entities::Equipment;
    // Gems, items, skins and buildings have no texts of their own for each bonus. The title of the
    // bonus tells whom it means.
    for (const auto& gem : GemDefinitionsTranslator::Instance()->GetDefinitions()) {
        for (const auto& bonus : gem->RarityModifierTemplates()) check(gem->UniqueID(), TitleOf(*bonus), *bonus, 3);
    }
    for (const auto& item : EquipmentItemTypeDefinitionsTranslator::Instance()->GetDefinitions()) {
        for (const auto& bonus : item->Modifiers()) check(item->UniqueID(), TitleOf(*bonus), *bonus, 10);
    }
    for (const auto& definition : Entities::Skins::SkinDefinitionTranslator::Instance()->GetDefinitions()) {
        auto* skin = Engine::As<Entities::Skins::AGachaSkinDefinition>(definition.Get());
        // Definitions of another type give two null pointers, which the inner loop skips.
        for (const auto* bonuses : {skin ? &skin->EquippedModifierTemplates() : nullptr, skin ? &skin->CollectionModifierTemplates() : nullptr}) {
            for (std::size_t i = 0; bonuses && i < bonuses->size(); ++i) check(skin->UniqueID(), TitleOf(*(*bonuses)[i]), *(*bonuses)[i], 2);
        }
    }
    using namespace Entities::Buildings;
    for (const auto& building : BuildingTranslator::Instance()->GetDefinitions()) {
        for (auto* module : building->GetModulesOfType<ModifierBuildingModule>()) {
            for (const auto& bonus : module->ModifierTemplates()) check(building->UniqueID(), TitleOf(*bonus), *bonus, 5);
        }
    }
    for (const auto& talent : BuildingTalentDefinitionTranslator::Instance()->GetDefinitions()) {
        auto* bonuses = Engine::As<ITalentWithModifier>(talent.Get());
        auto text = *talent->Visuals().TryGetValueByUniqueID<LocalizedStringVisualPreset>("text");
        talent->PopulateParams(text, 10);  // the highest level, which all texts describe
        SCOPED_TRACE(talent->UniqueID());
        // Talents without bonuses give an empty list. Their rules are tested in fights instead.
        for (const auto& bonus : bonuses ? bonuses->GetModifiersForLevel(10, 1) : ModifierList()) Check(*bonus, text.GetTerm(), text.ToString());
    }
    for (const auto& definition : LevelMutatorsTranslator::Instance()->GetDefinitions()) {
        auto* mutator = Engine::As<ModifierMutator>(definition.Get());
        if (!mutator) continue;
        SCOPED_TRACE(definition->UniqueID());
        auto text = *definition->GetVisuals().front()->TryGetValueByUniqueID<LocalizedStringVisualPreset>("text");
        // All bonuses of a rule share one text, so each of them must affect the units that this
        // text names.
        for (std::size_t i = 0; i < mutator->ModifierTemplates().size(); ++i) {
            Check(*mutator->ModifierTemplates()[i]->GetModifier("Promise"), text.GetTerm(), text.ToString());
        }
    }
    // There is no text with a value here, so only the targets and the change itself are checked.
    for (const auto& bonus : GameplayGlobalData::Instance()->DefaultBoostAbility->ModifiableVariables) Check(*bonus, "The boost", "");
}

// A damage bonus applies to everything that a tower does: shots, explosions, clouds and burning.
TEST_F(Promises, DamageBonusesApplyToAllDamageOfATower) {
    auto* force = Assets::Load<Entities::Equipment::GemBonusDefinition>("data/equipment/gems/force");
    auto* keenness = Assets::Load<Entities::Equipment::GemBonusDefinition>("data/equipment/gems/keenness");
    auto* cruelty = Assets::Load<Entities::Equipment::GemBonusDefinition>("data/equipment/gems/cruelty");
    auto* forge = Assets::Load<Entities::Buildings::BuildingDefinition>("data/buildings/forge")
                      ->GetModulesOfType<Entities::Buildings::ModifierBuildingModule>()
                      .front();
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        // Only these towers count as weapons, which the texts of these bonuses name.
        if (tower->TowerType() != TowerType::Offensive) continue;
        Stand(*tower);
        Deeds usual = Fight(true, nullptr, "", {}, 6).back();
        // Grants the bonus for one whole fight. The tower is placed again while the bonus is
        // active, and the provider is removed before it goes out of scope.
        auto fightWith = [&](const ILevelableModifierTemplate& bonus, int level) {
            std::shared_ptr<IModifier> granted = bonus.GetModifier("Promise", level);
            SimpleModifierProvider provider({granted});
            granted->Initialize("Promise", nullptr, &provider);
            AGame::Service<ModifierManager>()->AddProvider(&provider);
            Stand(*tower);
            Deeds deeds = Fight(true, nullptr, "", {}, 6).back();
            AGame::Service<ModifierManager>()->RemoveProvider(&provider);
            return deeds;
        };
        SCOPED_TRACE(tower->UniqueID());
        for (auto [bonus, level] :
             {std::pair(force->RarityModifierTemplates().front().get(), 4), std::pair(forge->ModifierTemplates().front().get(), 10)}) {
            auto promised = bonus->GetLevelValue<double>(level);
            for (const auto& [name, deed] : fightWith(*bonus, level)) {
                // These names are those that AfterHit gives to the damage before other processors,
                // one for each kind of source. A kind that didn't occur in the usual fight has
                // nothing to compare with.
                if (!name.starts_with("damage ") || !usual.contains(name)) continue;
                double more = (deed.greatest / usual[name].greatest - 1) * 100;
                // For a promise of 20%, the greatest hit may grow by 16% to 20.1%. Less than the
                // full amount is accepted, because bonuses that the tower already has raise the
                // damage that this one is compared with.
                EXPECT_LE(more, promised + 0.1) << bonus->ID() << ", " << name;
                EXPECT_GE(more, promised * 0.8) << bonus->ID() << ", " << name << ": the damage grows too little, even with the earlier bonuses";
            }
        }
        // Compares the chance of a single attack, so it doesn't matter how many attacks there were
        // or which of them were critical.
        EXPECT_NEAR(fightWith(*keenness->RarityModifierTemplates().front(), 4)["chance"].greatest - usual["chance"].greatest, 0.07, 0.001);
        EXPECT_NEAR(fightWith(*cruelty->RarityModifierTemplates().front(), 4)["cruelty"].greatest - usual["cruelty"].greatest, 0.35, 0.001);
    }
}

// A rule to test, with the text that describes it.
struct Rule {
    // `begin` and `end` switch the rule on and off. The text may be empty, and then a fight only
    // has to show some difference.
    std::string name, text;
    std::function<void()> begin, end;
    std::vector<std::string> needed{};  // cards that must be taken first
};

// Collects the rules of cards, relics, talents and nights in one list, and then looks for the
// effect of each in fights with three different towers.
TEST_F(Promises, SpecialRulesDoWhatTheirTextsSay) {
    std::vector<Rule> rules;
    // Rules of cards, relics and talents are added and removed through the same manager. This
    // function hides that difference from the rules of nights, which start and end by themselves.
    auto add = [&](std::string name, std::string text, IModBehaviourDefinition& owner, std::function<std::shared_ptr<IModBehaviourInstance>()> make,
                   std::vector<std::string> needed = {}) {
        rules.push_back({std::move(name), std::move(text), [make, this] { AGame::Service<ModBehaviourManager>()->Add(make(), *this); },
                         [&owner, this] { AGame::Service<ModBehaviourManager>()->Remove(owner, *this); }, std::move(needed)});
    };
    for (const auto& skill : SkillDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto* passive = skill->Type() == SkillDefinitionType::PassiveModifier ? Engine::As<PassiveModifierSkillDefinition>(skill.Get()) : nullptr;
        // Cards that only change stats are left out here. They have no behaviour, and another test
        // checks their bonuses.
        if (!passive || !passive->BehaviourTemplate()) continue;
        add(
            skill->UniqueID(), TextOf(*passive->TryGenerateSkillInstance(nullptr)).second, *passive,
            [passive] { return passive->BehaviourTemplate()->GenerateInstance(*passive); }, NeededBy(*passive));
    }
    for (const auto& skin : Entities::Skins::SkinDefinitionTranslator::Instance()->GetDefinitions()) {
        auto* relic = Engine::As<Entities::Skins::ArtifactDefinition>(skin.Get());
        if (!relic || !relic->BehaviourTemplate()) continue;
        std::string text = relic->BehaviourTemplate()->GetVisuals().front()->TryGetValueByUniqueID<LocalizedStringVisualPreset>("text")->ToString();
        add(relic->UniqueID(), text, *relic, [relic] { return relic->BehaviourTemplate()->GenerateInstance(*relic); });
    }
    for (const auto& definition : Entities::Buildings::BuildingTalentDefinitionTranslator::Instance()->GetDefinitions()) {
        auto* talent = Engine::As<Entities::Buildings::ModBehaviourTalentDefinition>(definition.Get());
        if (talent) add(talent->UniqueID(), "", *talent, [talent] { return talent->GetModBehaviourInstance(10); });
    }
    for (const auto& definition : LevelMutatorsTranslator::Instance()->GetDefinitions()) {
        auto* mutator = Engine::As<LevelModBehaviourMutator>(definition.Get());
        const auto& text = definition->GetVisuals().front()->TryGetValueByUniqueID<LocalizedStringVisualPreset>("text");
        // A rule without a text is only a part of another one.
        if (mutator && text)
            rules.push_back({mutator->UniqueID(), text->ToString(), [mutator] { mutator->Initialize(); }, [mutator] { mutator->Terminate(); }});
    }

    rules.push_back({"Nothing", "", [] {}, [] {}});  // a rule without any effect, to check that the measurement itself is exact
    // Rules with the same preparation share an entry and thus its usual fights. The pointers that
    // are collected below remain valid, because a map doesn't move its entries.
    std::map<std::string, Kind> kinds;
    for (const Rule& rule : rules) {
        std::vector<Kind*> fights;
        for (const char* id : {"crossbow", "frost", "flame"}) {
            bool needsIce = std::string(id) == "frost" && rule.name == "brittleIce";
            // Copies what it needs, because it is stored in `kinds` and is still called after this
            // round of the loop has ended.
            auto begin = [=, this, needed = rule.needed] {
                auto* tower = Assets::Load<ATowerDefinition>(std::string("data/towers/") + id);
                skills().ResetState();
                Stand(*tower);
                // This rule only applies to frozen enemies. These cards make each hit of the frost tower freeze its target.
                if (needsIce) {
                    Take("data/skills/blackIce", tower);
                    for (int i = 0; i < 25; ++i) Take("data/skills/deeperIce", tower);
                }
                for (const std::string& card : needed) Take(card, nullptr);
            };
            // The name of the preparation is part of the key. Most rules use plain keys such as
            // "frost", while "frostbrittleIce" has its own usual fights with frozen enemies.
            std::string taken = needsIce ? rule.name : rule.needed.empty() ? "" : rule.needed.front();
            // If the key exists already, try_emplace keeps the entry with the results that were
            // measured for an earlier rule.
            fights.push_back(&kinds.try_emplace(id + taken, Kind{begin}).first->second);
        }
        auto apply = [&] {
            shown.clear();
            ShowDataOf(rule.name);
            rule.begin();
        };
        // The rule without effect must not be seen in any of its fights: three towers with ten
        // seeds each. If it is, the fights aren't repeatable and the other results mean nothing.
        EXPECT_EQ(IsSeen(fights, rule.text, apply, rule.end), rule.name != "Nothing") << rule.name << ": " << rule.text << ": " << Unseen(rule.text);
    }
}

// After the player has taken all cards that a masterwork requires, the next draft must be able to offer the masterwork.
TEST_F(Promises, MasterworksAreOfferedAfterTheirCardsAreTaken) {
    Cell& rubble = *scene->Get<GridController>()->CellControllers().back()->Cell();
    rubble.SetUnlocked(false);  // because the sieve gets no cards if there is nothing to clear
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        auto tier = tower->GetSkillTierForLevel(0, tower->MaxLoadoutLevel());
        // Towers without such a card at their highest level have nothing to check.
        if (!tier || !tier->EpicSkill()) continue;
        skills().ResetState();
        Stand(*tower);
        // Takes just as many components as are required, so the test fails if the game secretly
        // needs more.
        for (int i = 0; i < tier->RequiredComponents(); ++i)
            skills().AddSkill(tier->Components()[i].BaseSkill->TryGenerateSkillInstance(tower), false);
        auto cards = skills().GenerateChoiceBundle(3, skills().GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp));
        // Several towers may share a definition, so the offered card must also belong to this
        // tower.
        EXPECT_TRUE(std::ranges::any_of(cards, [&](const auto& card) { return card->Definition() == tier->EpicSkill() && card->Tower() == tower; }))
            << tower->UniqueID();
    }
    rubble.SetUnlocked(true);
    skills().ResetState();
}

// If a tower's card mentions other towers, it must affect each of them.
TEST_F(Promises, TowerCardsAffectAllOtherTowersThatTheyName) {
    std::map<ATowerDefinition*, TowerController*> towers;
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers())
        towers[tower] = scene->Get<TowerFactory>()->CreateTowerController(tower->CreateInstance());
    for (ATowerDefinition* learner : Entities::Loadout::LoadoutManager::AllTowers()) {
        for (ASkillDefinition* skill : learner->AllUpgradeSkills()) {
            auto card = skill->TryGenerateSkillInstance(learner);
            // Only cards whose texts name a group are of interest, and only if they work through a
            // rule. The others mean their own tower.
            auto whom = Named.find(TextOf(*card).first);
            if (whom == Named.end() || !Engine::As<ISkillInstanceWithModBehaviour>(card.get())->ModBehaviourTemplate()) continue;
            for (const auto& [tower, controller] : towers) {
                if (!IsNamed(tower->UniqueID(), whom->second)) continue;
                // Measures one attack of 10 damage that is credited to the tower. The enemy is new
                // each time, so the hits before and after the card meet the same conditions.
                auto hit = [&] {
                    EnemyController* enemy = crowd.emplace_back(Send("brute", hero().GetArenaStartPosition() + Vector3(0, 0, 5))).Get();
                    enemy->OverrideHealth(1e5f);
                    Play(0.05);
                    auto cold = std::make_shared<SpeedEffectConfig>();
                    cold->SpeedModifier = 0.5f;
                    // The target is slowed down, so rules that need a slowed enemy can apply as
                    // well.
                    enemy->EffectsController()->ApplyEffect(*Assets::Load<AEffectTypeDefinition>("data/level/effects/chill"), cold);
                    // Cleared directly before the attack, so that nothing from the wait above is
                    // counted. Disperse then gives delayed damage time to arrive.
                    deeds.clear();
                    Hits::InitiateAttack(&hero(), *enemy,
                                         {.Source = {.Kind = DamageSource::Type::Attachment, .ParentTower = controller}, .BaseDamage = 10});
                    Disperse();
                    return deeds[tower->UniqueID() + " damage"].all;
                };
                skills().ResetState();
                double before = hit();
                skills().AddSkill(card, false);
                EXPECT_GT(hit(), before) << skill->UniqueID() << " for " << tower->UniqueID();
            }
        }
    }
    skills().ResetState();
}

// Checks three combinations that have effects on each other: two kinds of slowing, instant kills
// against a shield, and growing clouds that are reused.
TEST_F(Promises, EffectsStillWorkWhenTheyAreCombined) {
    // The shots of the frost tower also halve the speed of enemies that a card has already slowed.
    Stand(*Assets::Load<ATowerDefinition>("data/towers/trident"));
    // The factors must multiply. A card that leaves 0.88 of the speed and a shard that halves it
    // give 0.44, and 0.75 gives 0.375. If one effect replaced the other, the result would be one
    // of the single factors.
    for (auto [card, speed] : {std::pair("data/skills/coldWind", 0.5 * 0.88), std::pair("data/skills/coldWake", 0.5 * 0.75)}) {
        skills().ResetState();
        Take(card, nullptr);
        Gather(true);
        Play(1.5);
        double slowest = 1;
        for (const auto& enemy : crowd) {
            if (!enemy || !enemy->IsAlive()) continue;
            auto shard = std::make_shared<SpeedEffectConfig>();
            shard->SpeedModifier = 0.5f;
            enemy->EffectsController()->ApplyEffect(*Assets::Load<AEffectTypeDefinition>("data/level/effects/chill"), shard);
            // Not every enemy has met the effect of the card, so the slowest one counts. The
            // division removes the factor 0.3 from Gather.
            slowest = std::min(slowest, enemy->MovementSpeed() / 0.3);
        }
        EXPECT_NEAR(slowest, speed, 0.001) << card;
        Disperse();
    }
    skills().ResetState();

    // Ice and the counterattack also affect enemies behind a shield.
    auto sendBehindShield = [&] {
        EnemyController* enemy = crowd.emplace_back(Send("brute", hero().GetArenaStartPosition() + Vector3(0, 0, 5))).Get();
        enemy->OverrideHealth(1e5f);
        // The enemy takes only 0.3 of the damage and has 100000 health, so an attack of 1 can only
        // kill it through the rule under test.
        enemy->DamageTaken().SetModifier("Shield", 0.3f, Orvo::ValueScalingType::Multiplier);
        Play(0.05);
        return enemy;
    };
    auto* brittleIce = Assets::Load<LevelModBehaviourMutator>("data/mutators/brittleIce");
    brittleIce->Initialize();
    EnemyController* frozen = sendBehindShield();
    frozen->EffectsController()->ApplyEffect(*Assets::Load<AEffectTypeDefinition>("data/level/effects/freeze"),
                                             std::make_shared<FreezeEffectConfig>());
    Hits::InitiateAttack(&hero(), *frozen, {.BaseDamage = 1});
    EXPECT_FALSE(frozen->IsAlive());
    brittleIce->Terminate();

    Take("data/skills/counterblow", nullptr);
    // With a chance of 1, the hero dodges the attack for certain, and the counterattack must
    // follow.
    hero().DodgeChance().SetModifier("Test", 1, Orvo::ValueScalingType::Flat);
    EnemyController* clumsy = sendBehindShield();
    Hits::InitiateAttack(clumsy, hero(), {.BaseDamage = 1});
    EXPECT_FALSE(clumsy->IsAlive());

    // Clouds that grow must have their original size when they are reused. Otherwise they would cover the whole field after a while.
    auto* venom = Assets::Load<ATowerDefinition>("data/towers/venom");
    Stand(*venom);
    for (const char* card : {"heavyVapours", "spreadingClouds", "lingeringDeath"}) Take(fmt::format("data/skills/{}", card), venom);
    // Starting values that the first measured cloud replaces in both cases.
    float smallest = 1e5f, largest = 0;
    // Clouds are reused, so the same pointer can stand for several clouds one after another. Those
    // that currently aren't in use are skipped below.
    std::set<AAreaEffect*> clouds;
    AGame::Service<AreaEffectSpawner>()->AreaEffectSpawnedSignal().AddListener({this, [&](AAreaEffect& area) { clouds.insert(&area); }});
    Gather(false);
    // These are 40 seconds, so clouds are reused several times and an error in their size would
    // add up.
    for (int i = 0; i < 80; ++i) {
        Play(0.5);
        for (AAreaEffect* cloud : clouds) {
            if (!cloud->IsInitialized()) continue;
            smallest = std::min(smallest, cloud->GetTransform().LocalScale().x);
            largest = std::max(largest, cloud->GetTransform().LocalScale().x);
        }
    }
    EXPECT_LT(largest, 2 * smallest);
    // Without a single cloud, `largest` would still be 0. This makes sure that something was
    // measured.
    EXPECT_GT(largest, 1);
    // The listener uses the local set, so it must not remain. This also removes the listener of
    // the constructor, so areas aren't counted after this point.
    AGame::Service<AreaEffectSpawner>()->AreaEffectSpawnedSignal().RemoveAllListeners();
    Disperse();
}

// Each level brings one of several kinds of improvement, and each kind has its own proof: cards
// that become available, a stat that grows, or a fight that runs differently.
TEST_F(Promises, TowerLevelsDoWhatTheirTextsSay) {
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        for (int level = tower->UpgradeTrack()->StartLevel(); level <= tower->MaxLoadoutLevel(); ++level) {
            const TowerUpgradeStepPreset& step = *tower->UpgradeTrack()->GetStepForLevel(level);
            std::string text = step.GetVisualFor(*tower, level).TryGetValueByUniqueID<LocalizedStringVisualPreset>("title")->ToString();
            SCOPED_TRACE(fmt::format("{} at level {}: {}", tower->UniqueID(), level, text));
            SkillInstances none;
            if (step.Bonus == TowerUpgradeStepPreset::BonusType::SkillUnlock) {
                // The card must be available from exactly this level on, so the level before must
                // not have it.
                EXPECT_TRUE(tower->IsSkillUnlocked(*step.UnlockedSkill, level, &none));
                EXPECT_FALSE(tower->IsSkillUnlocked(*step.UnlockedSkill, level - 1, &none));
            } else if (step.Bonus == TowerUpgradeStepPreset::BonusType::SkillReplacement) {
                // Until the level before, the old card is available. From this level on, the new
                // one takes its place.
                EXPECT_TRUE(tower->IsSkillUnlocked(*step.OriginalSkill, level - 1, &none));
                EXPECT_FALSE(tower->IsSkillUnlocked(*step.OriginalSkill, level, &none));
                EXPECT_TRUE(tower->IsSkillUnlocked(*step.NewSkill, level, &none));
            } else if (!step.AttributeUpgrades.empty()) {
                shown.clear();
                auto valueAt = [&](int towerLevel) {
                    // The value can have different types, so it is converted to one that can be
                    // calculated with.
                    return std::visit([](auto value) { return static_cast<double>(value); },
                                      *tower->TryGetAttributeValue(*step.AttributeUpgrades.front().Attribute, towerLevel));
                };
                // The growth refers to the level before and not to the first one. From 20 to 23,
                // this shows 15.
                Show((valueAt(level) - valueAt(level - 1)) / valueAt(level - 1) * 100);
                EXPECT_EQ(Missing(text), "") << "is never seen";
            } else {
                auto fightAt = [&](int towerLevel, const std::vector<Deeds>* other) {
                    tower->SaveData()->SetCurrentLoadoutLevel(towerLevel);
                    // Tells the game that the stats have changed, because the saved level was set
                    // directly.
                    tower->ModifiersUpdatedSignal().Dispatch(*tower);
                    skills().ResetState();
                    Stand(*tower);
                    shown.clear();
                    // Fights for 14 seconds and then watches for 6 more without shots, since a
                    // level can also prolong lasting effects.
                    return Fight(true, other, text, {}, 14, 6);
                };
                // The first fight is complete before the second starts, because the variables are
                // initialized in order. The second needs its results.
                std::vector<Deeds> before = fightAt(level - 1, nullptr), after = fightAt(level, &before);
                EXPECT_TRUE(Differ(after.back(), before[after.size() - 1])) << "Nothing changes";
                EXPECT_EQ(Missing(text), "") << "is never seen";
            }
        }
    }
}

// The bonus of a card is a share of the tower's damage, so it is still useful after the tower was improved.
TEST_F(Promises, BurstDamageGrowsWithTheTowerLevel) {
    auto* bow = Assets::Load<ATowerDefinition>("data/towers/crossbow");
    auto damage = [&](int level) {
        // std::get throws if the damage were stored in another type, which would end the test
        // instead of comparing wrong numbers.
        return std::get<float>(*bow->TryGetAttributeValue(*Assets::Load<AttributeDefinition>("data/level/attributes/damage"), level));
    };
    for (const char* card : {"data/skills/powderTips", "data/skills/everySixth"}) {
        auto burstAt = [&](int level) {
            bow->SaveData()->SetCurrentLoadoutLevel(level);
            skills().ResetState();
            Stand(*bow);
            Take(card, bow);
            // AfterHit records this by the number of the source's kind, before critical hits. So
            // the greatest value is the strength of a single burst.
            return Fight(true, nullptr, "", {}, 6).back()["damage 3"].greatest;
        };
        double first = burstAt(1), last = burstAt(bow->MaxLoadoutLevel());
        // If the damage of the bow grows from 10 to 25, the burst must also become about 2.5 times
        // as strong. A fixed amount would give a factor near 1.
        EXPECT_NEAR(last / first, damage(bow->MaxLoadoutLevel()) / damage(1), 0.15) << card;
    }
}

// With long frames, a splinter flies far between two frames. It must still hit about as many enemies as with short frames.
TEST_F(Promises, SplintersHitAsOftenAtLowFrameRates) {
    auto* spire = Assets::Load<ATowerDefinition>("data/towers/frost");
    Stand(*spire);
    Take("data/skills/splinters", spire);
    auto hits = [&](double frameLength) {
        // Changes the length of the frames in Play for all following fights of this test.
        frame = frameLength;
        double sum = 0;
        // Eight seeds even out the luck of single splinters. Each fight starts with empty sums, so
        // only its own hits are added.
        for (luck = 1; luck <= 8; ++luck) sum += Fight(true).back()["frost hits"].all;
        return sum;
    };
    double smooth = hits(0.02), slow = hits(0.12);
    // More than 20 hits per fight on average. With only a few hits, the ratio below would say
    // nothing.
    EXPECT_GT(smooth, 8 * 20);
    EXPECT_NEAR(slow / smooth, 1, 0.15);
}

// Compares the description of a tower's target with the enemy that it chooses.
TEST_F(Promises, TowersAimAtTheTargetThatTheirTextNames) {
    // The values are also the positions in the crowd. Number 0 stands nearest and number 3
    // farthest away, while 1 and 2 in between differ only in their health, so each description has
    // exactly one right answer.
    enum Who { Nearest, Strongest, Wounded, Farthest };
    const std::map<std::string, Who> named{
        {"Closest", Nearest}, {"ClosestPriority", Nearest}, {"Strongest", Strongest}, {"Weakest", Wounded}, {"Furthest", Farthest}};
    std::set<std::string> seen;
    for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        AttachmentConfig* config = tower->TryGetAttachmentConfig(1);
        // A tower without this configuration gives an empty text, which fits no description, so it
        // is skipped.
        std::string text = config ? TowerStatsDisplay::DescribeTargeting(*config) : "";
        auto meant = std::ranges::find_if(
            named, [&](const auto& entry) { return text == std::string(Orvo::Localization::EngineLocalizedString("TowerInfo/" + entry.first)); });
        if (meant == named.end()) continue;
        seen.insert(meant->first);
        Stand(*tower);
        Vector3 wall = hero().GetArenaStartPosition();
        for (int i = 0; i < 4; ++i) {
            EnemyController* enemy = crowd.emplace_back(Send("brute", wall + Vector3(0, 0, 2 + i))).Get();
            // The strongest has 1000 more health than the others. The wounded one has lost a tenth
            // of its health, so it is the weakest.
            enemy->MaxHealth().SetModifier("Test", i == Strongest ? 3000 : 2000, Orvo::ValueScalingType::Flat);
            enemy->OverrideHealth(enemy->MaxHealth() * (i == Wounded ? 0.9f : 1));
        }
        AAttachmentController& weapon = *scene->Get<GridController>()->CellControllers()[2]->OccupiedTower()->Attachment();
        // The tower must not shoot, because its hits would change the health by which it should
        // choose.
        weapon.DisableBehaviour();
        Play(0.05);  // enemies can only be hit after they have reached the arena
        // Uses a copy, because the resolver in the configuration belongs to the tower and is
        // initialized here for this weapon only.
        auto resolver = Engine::As<ITargetingTowerConfig>(config)->TargetResolver()->GetCopy();
        resolver->Initialize(run(), weapon);
        // The index is only right if the crowd was empty before, which Disperse ensures after each
        // tower.
        EXPECT_EQ(resolver->GetTargetByFilter(run(), weapon, nullptr), crowd[meant->second].Get()) << tower->UniqueID() << ": " << text;
        resolver->Terminate();
        Disperse();
    }
    EXPECT_GE(seen.size(), 4u) << "Some kinds of targets aren't used by any tower";
}

// The first part activates each ability that a skin brings, without any tower. The second part
// waits for each enemy with a weapon to strike.
TEST_F(Promises, AbilitiesAndArmedEnemiesDealDamage) {
    std::set<AActiveAbilityDefinition*> worn;
    std::map<std::string, std::string> wearers;
    for (const auto& skin : Entities::Skins::SkinDefinitionTranslator::Instance()->GetDefinitions()) {
        auto* gacha = Engine::As<Entities::Skins::AGachaSkinDefinition>(skin.Get());
        if (!gacha) continue;
        for (const auto& ability : gacha->ActiveAbilities()) {
            worn.insert(ability.Get());
            std::string wearer = Engine::Type::NameOf(*gacha);
            // emplace keeps an existing entry, so an ability that was seen before must come from
            // the same type of skin.
            EXPECT_EQ(wearers.emplace(ability->UniqueID(), wearer).first->second, wearer) << "The hero and the wall must not have the same ability";
        }
    }
    for (AActiveAbilityDefinition* definition : worn) {
        deeds.clear();
        Gather(true);
        // Two more enemies stand at the sides, at distances of 1.2 and 4.8 from the wall, to see
        // whether an ability reaches that far.
        for (float side : {3.6f, -3.6f})
            crowd.emplace_back(Send("brute", hero().GetArenaStartPosition() + Vector3(side, 0, 3 - side / 2)))->OverrideHealth(1e5f);
        std::vector<Engine::Ref<EnemyController>> strong;
        // Leaves out the enemies that die from any hit. 16 of the crowd and the two at the sides
        // remain.
        std::ranges::copy_if(crowd, std::back_inserter(strong), [](const auto& enemy) { return enemy->CurrentHealth() > 1; });
        AActiveAbilityController* ability = scene->Get<ActiveAbilityManager>()->AddAbility(definition);
        // Lets the whole cooldown pass at once, so the ability is ready.
        ability->Tick(definition->Cooldown());
        EXPECT_TRUE(ability->TryActivate());
        Play(4);
        EXPECT_GT(deeds["warden damage"].all, 0) << definition->UniqueID() << " deals no damage";
        // An enemy that is already gone also counts as hurt. The others started with 100000
        // health, so any damage shows.
        auto isHurt = [](const auto& enemy) { return !enemy || enemy->CurrentHealth() < 1e5f; };
        auto hurt = std::ranges::count_if(strong, isHurt);
        if (definition->UniqueID() == "frostWave") EXPECT_EQ(hurt, std::ssize(strong)) << "The wave doesn't reach all enemies";
        if (definition->UniqueID() == "whirlwind") EXPECT_GE(hurt, 6) << "The whirlwind hits too few enemies";
        Disperse();
    }
    // An active ability could kill the armed enemies of the second part before they strike.
    scene->Get<ActiveAbilityManager>()->RemoveAll();

    std::set<std::string> armed;
    for (const auto& enemy : EnemyDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto isWeapon = [](const auto& behaviour) { return Engine::Is<WeaponBehaviourModule>(behaviour.get()); };
        if (std::ranges::none_of(enemy->Behaviours(), isWeapon)) continue;
        armed.insert(enemy->UniqueID());
        // With this much health, the enemies live long enough to use their weapons.
        crowd.emplace_back(Send(enemy->UniqueID(), hero().GetArenaStartPosition() + Vector3(0, 0, 3)))->OverrideHealth(1e5f);
    }
    Play(20);
    // AfterHit fills `strikers` with the attackers of finished hits. The hero is immortal, so the
    // fight goes on until slow enemies have struck, too.
    for (const std::string& enemy : armed) EXPECT_TRUE(strikers.contains(enemy)) << enemy << " has a weapon, but deals no damage";
}

}  // namespace
