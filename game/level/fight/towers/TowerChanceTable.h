#pragma once

#include "framework/core/random/WeightedRandomBag.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// A tower in a chance table.
struct TowerChanceRecord {
    static void Describe(Engine::TypeBuilder<TowerChanceRecord>& type);
    Engine::Ref<ATowerDefinition> Tower;
    float Frequency = 1;  // chance relative to the other towers of the table
};

// A list of towers from which one is drawn at random.
class TowerChanceTablePreset : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<TowerChanceTablePreset>& type);
    const std::vector<TowerChanceRecord>& TowerDefinitions() const { return _towerDefinitions; }
    // Returns a new bag from which towers can be drawn. Drawing from it doesn't change this table.
    Orvo::Utils::WeightedRandomBag<ATowerDefinition*> CreateBag() const;

private:
    std::vector<TowerChanceRecord> _towerDefinitions;  // the towers with their weights
};

class TowerChanceTablePresetTranslator : public Orvo::Saving::DefinitionsTranslator<TowerChanceTablePreset, TowerChanceTablePresetTranslator> {};

}  // namespace Entities::Level
