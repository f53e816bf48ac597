// Finds mistakes in towers for which several fields must be compared.
#include <fmt/format.h>

#include <set>

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/run/EnemyLayers.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"

namespace Entities::Level {

using Engine::As;
using Engine::AssetReview;

namespace {

// Checks what players need to get and upgrade the tower. The second argument of Report names the
// field to which the message belongs.
void FindMistakesInLevels(const ATowerDefinition& tower, AssetReview& review) {
    if (!tower.Category()) review.Report("Without a category, no card offers this tower. Set data/towers/categories/guns or keepers.", "category");
    if (!tower.UpgradePricing())
        review.Report("Players can't upgrade this tower. Set what its levels cost, such as data/towers/pricing.", "upgradePricing");
    if (!tower.UpgradeTrack() || tower.UpgradeTrack()->IsEmpty())
        review.Report("The tower's levels have no effect. Set one for each: { \"entries\": [\"data/towers/steps/damage\"], \"repeatingEntries\": "
                      "[\"data/towers/steps/weapon\"] }.",
                      "upgradeTrack");
    if (tower.GetOverridesForLevel(tower.MaxLoadoutLevel()).BehaviourOverrides.size() > 1)
        review.Report("Only the first special rule of a tower is active. Remove the others.", "loadoutLevelOverrides");
    // Counts empty entries too, so that the number matches the position in the data. If the first
    // entry is empty and the second requires 3 of 2 skills, the message points to skillTiers[1].
    int number = 0;
    for (const auto& tier : tower.SkillTiers()) {
        if (tier && tier->RequiredComponents() > std::ssize(tier->Components())) {
            review.Report(fmt::format("Players can't choose {} of {} skills.", tier->RequiredComponents(), tier->Components().size()),
                          fmt::format("skillTiers[{}].requiredComponents", number));
        }
        ++number;
    }
}

void FindMistakesInWeapon(const ATowerDefinition& tower, AssetReview& review) {
    if (!tower.BaseConfig()) review.Report("The tower has no weapon. Set its config.", "config");
    // One common layer is enough. With enemies on the bits 0110, a mask of 0100 passes, while 0001
    // has no bit in common and is reported.
    if (tower.TowerType() == TowerType::Offensive && !(tower.TargetMask() & EnemyLayers(review)))
        review.Report("The tower has no targets. Set data/level/layers/groundEnemies, flyingEnemies, or both.", "targetLayerMasks");
    if (tower.TowerType() == TowerType::Offensive && !tower.DamageType())
        review.Report("The tower has no damage type. Set one, such as data/level/damageTypes/blast.", "damageType");
    // Each pointer is null if the config isn't of that type, so a weapon is checked only for the
    // settings that its kind has.
    auto* weapon = As<RangedWeaponConfig>(tower.BaseConfig());
    auto* aiming = As<ITargetingTowerConfig>(tower.BaseConfig());
    if (aiming && !aiming->TargetResolver())
        review.Report("The tower never shoots. Set how it chooses targets, such as { \"$type\": \"StrongestEnemyResolver\" }.",
                      "config.targetResolver");
    if (weapon && !weapon->Projectile)
        review.Report("The tower has no projectile. Set a template, such as templates/shots/shell.", "config.projectile");
}

// Asks for the values at tier 1, which every tower has. The set compares attributes by address,
// and insert tells whether one was already there, so an attribute that is listed three times is
// reported twice.
void FindMistakesInStats(const ATowerDefinition& tower, AssetReview& review) {
    std::set<const Engine::Object*> attributes;
    for (const auto& attribute : tower.DisplayedAttributes()) {
        if (!attribute) continue;
        const std::string name = review.NameOf(attribute.Get());
        if (!tower.TryGetAttributeValue(*attribute, 1))
            review.Report(fmt::format("The tower's window shows '{}', but the tower has no such attribute. Add it.", name),
                          "attributeSet.attributes");
        if (!attributes.insert(attribute.Get()).second) review.Report(fmt::format("'{}' is listed twice. Remove one.", name), "displayedAttributes");
    }
}

// Tiers count from 1, but the entries of tierData from 0, so messages about tier 3 point to
// tierData[2].
void FindMistakesInTiers(const ATowerDefinition& tower, AssetReview& review) {
    // With four tiers of data and a maximum of 3, the message names tier 4 and suggests a
    // "maxTier" of 4. The opposite case, too few entries, shows up below as a missing template.
    if (tower.TierCount() > tower.MaxTier())
        review.Report(fmt::format("Tier {} is never used. Remove it, or say \"maxTier\": {}.", tower.MaxTier() + 1, tower.TierCount()), "tierData");
    bool hasAllPrefabs = true;  // reports only the first missing template
    for (int tier = 1; tier <= tower.MaxTier(); ++tier) {
        if (hasAllPrefabs && !tower.GetPrefab(tier)) {
            // For tier 3, the message suggests a template or a "maxTier" of 2. Tier 1 gets no such
            // advice, because a maximum of 0 would leave no tier at all.
            review.Report(fmt::format("Tier {} has no template. Set it, such as templates/towers/cannon{}{}.", tier, tier,
                                      tier > 1 ? fmt::format(", or say \"maxTier\": {}", tier - 1) : ""),
                          fmt::format("tierData[{}].prefab", tier - 1));
            hasAllPrefabs = false;
        }
        const TowerController* prefab = tower.GetPrefab(tier);
        // Works on a template that was never initialized, because Attachment() reads a field that
        // is set in the data.
        const AAttachmentController* weapon = prefab ? prefab->Attachment() : nullptr;
        if (weapon && tower.BaseConfig() && !weapon->CanUse(*tower.BaseConfig()))
            review.Report(fmt::format("The tower never acts, because '{}' has a {}, which can't use a {}. Choose another template or config.",
                                      review.NameOf(&prefab->GetObject()), Engine::Type::NameOf(*weapon), Engine::Type::NameOf(*tower.BaseConfig())),
                          fmt::format("tierData[{}].prefab", tier - 1));
        const TowerTierData* data = tower.TryGetTierData(tier);
        // A tier without data has no multipliers to check, but its template was still checked
        // above.
        if (!data) continue;
        const std::string location = fmt::format("tierData[{}].attributeMultipliers", tier - 1);
        for (const auto& change : data->AttributeMultipliers) {
            if (change.Attribute() && !tower.TryGetAttributeValue(*change.Attribute(), 1))
                review.Report(fmt::format("The tower has no '{}'. Add it to its attributeSet.", review.NameOf(change.Attribute())), location);
            // Values between 0 and 1 are allowed, so 0.5 passes as a deliberate reduction, while 0
            // and negative values are reported.
            if (change.Multiplier() <= 0) review.Report("This reduces the stat to 0. Set more than 0.", location);
        }
    }
}

// Placeholders are left out because they have no config and call themselves offensive, so they
// would be reported for things that they can't have.
void FindMistakesInTower(const ATowerDefinition& tower, AssetReview& review) {
    if (!review.IsIntact() || Engine::Is<PlaceholderTowerDefinition>(&tower)) return;
    FindMistakesInLevels(tower, review);
    FindMistakesInWeapon(tower, review);
    FindMistakesInStats(tower, review);
    FindMistakesInTiers(tower, review);
}

void FindMistakesInTowerList(const TowerDefinitionsTranslator& list, AssetReview& review) {
    if (!review.IsIntact()) return;
    std::vector<ATowerDefinition*> displayedTowers = list.UnlockingConfig().DisplayedTowers();
    for (auto tower = displayedTowers.begin(); tower != displayedTowers.end(); ++tower) {
        // Searches only the entries before this one; if there is no equal one, find returns the
        // end of that range, which is the entry itself. In A, B, A, the last A is found at the
        // first position and reported, so the first occurrence never is.
        if (std::find(displayedTowers.begin(), tower, *tower) != tower)
            review.Report(fmt::format("'{}' is unlocked twice. Remove one.", review.NameOf(*tower)), "unlockingConfig");
    }
    // The reverse check: each definition must appear among the unlocked towers. Unlike
    // FindMistakesInTower, this loop makes no exception for placeholders.
    for (Engine::DataSheet* tower : list.GetAllDefinitions()) {
        if (Engine::Holds(displayedTowers, As<ATowerDefinition>(tower))) continue;
        review.Report(fmt::format("Players never get '{}'. Add it to the group of a profileLevel.", review.NameOf(tower)), "unlockingConfig");
    }
}

// No code here calls the two functions directly. These objects hand them to the engine along with
// the type that each one checks.
const Engine::Reviewed<ATowerDefinition> tower(FindMistakesInTower);
const Engine::Reviewed<TowerDefinitionsTranslator> towers(FindMistakesInTowerList);

}  // namespace

}  // namespace Entities::Level
