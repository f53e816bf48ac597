/*
 * Groups towers by category, looks up the profile level that unlocks them, and selects towers for
 * modifiers. The filters answer in two ways: GetTowers lists the matching towers, and Check tests
 * a single one. GetModifierConstraint turns a filter into a condition for applying a modifier.
 */
#include "game/level/fight/towers/TowerCategories.h"

#include "engine/types/Type.h"
#include "framework/core/scene/GlobalLayerMask.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerFilters.h"

namespace Entities::Level {

void TowerCategoryDefinition::AddTower(ATowerDefinition& tower) {
    // Adding a tower again has no effect, so repeated loading doesn't create duplicates.
    if (!Engine::Holds(_towers, &tower)) _towers.push_back(&tower);
}

// The first entry that contains the tower decides. The result is nullopt both for a tower that
// isn't listed and for one whose entry has no level.
std::optional<int> TowerUnlockingConfig::LevelFor(const ATowerDefinition& tower) const {
    for (const Entry& entry : Entries) {
        if (Engine::Holds(entry.Towers, &tower)) return entry.ProfileLevel;
    }
    return std::nullopt;
}

// Keeps the order of the entries and includes towers that are only announced. Empty references are
// left out, so callers can dereference each result.
std::vector<ATowerDefinition*> TowerUnlockingConfig::DisplayedTowers() const {
    std::vector<ATowerDefinition*> towers;
    for (const Entry& entry : Entries) {
        for (const auto& tower : entry.Towers) {
            if (tower) towers.push_back(tower.Get());
        }
    }
    return towers;
}

std::vector<ATowerDefinition*> TowerUnlockingConfig::GetTowersUnlockedAtLevel(int level) const {
    std::vector<ATowerDefinition*> towers = DisplayedTowers();
    // Towers without a level are removed too, because nullopt differs from every number. A tower
    // listed first under level 3 and later under level 5 isn't returned for 5, since LevelFor
    // gives 3.
    std::erase_if(towers, [&](const ATowerDefinition* tower) { return LevelFor(*tower) != level; });
    return towers;
}

std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> ITowerFilter::GetModifierConstraint() const {
    return std::make_shared<DynamicTowerModifierConstraint>(*this);
}

std::vector<ATowerDefinition*> TowerCategoryFilter::GetTowers() const {
    std::vector<ATowerDefinition*> towers;
    for (const auto& category : Categories) {
        // The result depends on the towers that were added to the categories so far, whereas Check
        // reads the category from the tower itself and doesn't need those lists.
        if (category) towers.insert(towers.end(), category->Towers().begin(), category->Towers().end());
    }
    return towers;
}

bool TowerCategoryFilter::Check(const ATowerDefinition* tower) const {
    // A tower without a category never passes, even if Categories contains an empty reference.
    return tower && tower->Category() && Engine::Holds(Categories, tower->Category());
}

std::vector<ATowerDefinition*> TowerDefinitionFilter::GetTowers() const {
    std::vector<ATowerDefinition*> towers;
    for (const auto& tower : Definitions) {
        if (tower) towers.push_back(tower.Get());
    }
    return towers;
}

bool TowerDefinitionFilter::Check(const ATowerDefinition* tower) const { return tower && Engine::Holds(Definitions, tower); }

std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> TowerDefinitionFilter::GetModifierConstraint() const {
    // A single tower can be named directly in the constraint. With no towers or several, the
    // general constraint is built from the filter itself.
    if (Definitions.size() == 1) return std::make_shared<SpecificPlayerTowerModifierConstraint>(Definitions.front().Get());
    return ITowerFilter::GetModifierConstraint();
}

void TowerCategoryDefinition::Describe(Engine::TypeBuilder<TowerCategoryDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&TowerCategoryDefinition::_maxEquipSlotCount>().AtLeast(0);
    type.Field<&TowerCategoryDefinition::_visual>();
}
void TowerCategoryDefinitionTranslator::Describe(Engine::TypeBuilder<TowerCategoryDefinitionTranslator>& type) {
    type.Base<DefinitionsTranslator>();
    type.Fields<&TowerCategoryDefinitionTranslator::_heroTowers, &TowerCategoryDefinitionTranslator::_additionalTurrets>();
}
void TowerUnlockingConfig::Entry::Describe(Engine::TypeBuilder<Entry>& type) { type.Fields<&Entry::ProfileLevel, &Entry::Towers>(); }
void TowerUnlockingConfig::Describe(Engine::TypeBuilder<TowerUnlockingConfig>& type) { type.OnlyField(&TowerUnlockingConfig::Entries); }
void TowerCategoryFilter::Describe(Engine::TypeBuilder<TowerCategoryFilter>& type) { type.Field<&TowerCategoryFilter::Categories>(); }
void TowerDefinitionFilter::Describe(Engine::TypeBuilder<TowerDefinitionFilter>& type) { type.Field<&TowerDefinitionFilter::Definitions>(); }

}  // namespace Entities::Level
