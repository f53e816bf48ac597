/*
 * Describes the fields of rarities and weight tables to the type system, and looks up the weight
 * of a rarity by its sort index.
 */
#include "framework/economy/rewards/RarityDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::Rewards {

void RarityDefinition::Describe(Engine::TypeBuilder<RarityDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&RarityDefinition::_sortIndex, &RarityDefinition::_visuals, &RarityDefinition::_requireAdForSkill,
                &RarityDefinition::_skillInstancesCountAs>();
}

float RarityWeightTable::GetRarityWeight(const RarityDefinition* rarity) const {
    // The index comes from data and may lie outside the table: with three weights, index 3 gives 0
    // instead of reading past the end.
    bool isNamed = rarity && rarity->SortIndex() >= 0 && rarity->SortIndex() < std::ssize(_weights);
    return isNamed ? _weights[rarity->SortIndex()] : 0;
}

void RarityWeightTable::Describe(Engine::TypeBuilder<RarityWeightTable>& type) {
    type.Base<SavedDefinition>();
    type.Field<&RarityWeightTable::_weights>();
}
static const Engine::Described<RarityDefinitionsTranslator> described;

}  // namespace Orvo::Rewards
