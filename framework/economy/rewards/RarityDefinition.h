#pragma once

#include <span>

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Rewards {

// A rarity level. The sort index orders the rarities, starting with 0 for the most common one.
class RarityDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<RarityDefinition>& type);

    int SortIndex() const { return _sortIndex; }
    int RarityNumber() const { return _sortIndex + 1; }
    const VisualPresets::VisualPresetDefinedBundle& GetVisuals() const { return _visuals; }

    bool RequireAdForSkill() const { return _requireAdForSkill; }
    int SkillInstancesCountAs() const { return std::max(1, _skillInstancesCountAs); }

    auto operator<=>(const RarityDefinition& other) const { return _sortIndex <=> other._sortIndex; }
    bool operator==(const RarityDefinition& other) const { return this == &other; }

private:
    int _sortIndex = 0;
    VisualPresets::VisualPresetDefinedBundle _visuals;
    bool _requireAdForSkill = false;
    int _skillInstancesCountAs = 1;
};

// All rarities; designers list them from the most common one to the rarest.
class RarityDefinitionsTranslator : public Saving::DefinitionsTranslator<RarityDefinition, RarityDefinitionsTranslator> {};

// The probability weight of each rarity, by sort index.
class RarityWeightTable : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<RarityWeightTable>& type);
    // Returns the weight of the rarity, or 0 if the table has no entry for it.
    float GetRarityWeight(const RarityDefinition* rarity) const;

private:
    std::vector<float> _weights;
};

}  // namespace Orvo::Rewards
