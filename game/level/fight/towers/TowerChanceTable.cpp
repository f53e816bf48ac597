/*
 * Turns a designed list of towers and weights into a bag for random draws, and describes how that
 * list is edited and saved.
 */
#include "game/level/fight/towers/TowerChanceTable.h"

#include "engine/types/Type.h"

namespace Entities::Level {

Orvo::Utils::WeightedRandomBag<ATowerDefinition*> TowerChanceTablePreset::CreateBag() const {
    Orvo::Utils::WeightedRandomBag<ATowerDefinition*> bag;
    // Frequencies needn't add up to 1: with weights 3 and 1, the first tower has a chance of 75
    // percent.
    for (const TowerChanceRecord& record : _towerDefinitions) bag.AddEntry(record.Tower.Get(), record.Frequency);
    return bag;
}

void TowerChanceRecord::Describe(Engine::TypeBuilder<TowerChanceRecord>& type) {
    type.Field<&TowerChanceRecord::Tower>();
    type.Field<&TowerChanceRecord::Frequency>().AtLeast(0);
    // The saved names differ from the member names, so renaming a member doesn't have to change
    // the saved data.
    type.Saved("Def", &TowerChanceRecord::Tower);
    type.Saved("Freq", &TowerChanceRecord::Frequency);
}
void TowerChanceTablePreset::Describe(Engine::TypeBuilder<TowerChanceTablePreset>& type) {
    type.Base<SavedDefinition>();
    type.Field("towers", &TowerChanceTablePreset::_towerDefinitions);
    type.Saved("TowerChances", &TowerChanceTablePreset::_towerDefinitions).Replace();
}
static const Engine::Described<TowerChanceTablePresetTranslator> described;

}  // namespace Entities::Level
