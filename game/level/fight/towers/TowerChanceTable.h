#pragma once

#include "framework/core/random/WeightedRandomBag.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

struct TowerChanceRecord {
    static void Describe(Engine::TypeBuilder<TowerChanceRecord>& type);
    Engine::Ref<ATowerDefinition> Tower;
    float Frequency = 1;
};

// How likely each of some towers is.
class TowerChanceTablePreset : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<TowerChanceTablePreset>& type);
    const std::vector<TowerChanceRecord>& TowerDefinitions() const { return _towerDefinitions; }
    // A new one each time, to draw from.
    Orvo::Utils::WeightedRandomBag<ATowerDefinition*> CreateBag() const;

private:
    std::vector<TowerChanceRecord> _towerDefinitions;
};

class TowerChanceTablePresetTranslator : public Orvo::Saving::DefinitionsTranslator<TowerChanceTablePreset, TowerChanceTablePresetTranslator> {};

}  // namespace Entities::Level
