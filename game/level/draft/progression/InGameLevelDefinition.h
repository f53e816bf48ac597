#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

class AStageDefinition;

// A curve. Evaluate returns its value at param, which goes from 0 (start) to 1 (end).
class INormalizedScalingPreset {
public:
    virtual ~INormalizedScalingPreset() = default;
    virtual float Evaluate(float param) const = 0;
};

// A curve that several definitions share. Linear if no preset is set.
class NormalizedScalingPresetSO : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<NormalizedScalingPresetSO>& type);
    float Evaluate(float param) const { return _preset ? _preset->Evaluate(param) : param; }

private:
    std::shared_ptr<INormalizedScalingPreset> _preset;
};

// Defines how much experience each level of a run costs. Designers set the costs of the first levels. The other levels share the remaining
// experience of the stage, so that a player who collects nearly all of it reaches the last level near the end of the stage.
class InGameLevelDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<InGameLevelDefinition>& type);

    int MaximalLevel() const { return _maximalLevel; }
    float SecondsBetweenLevels() const { return _secondsBetweenLevels; }  // minimum time between two levels, even if the player has enough experience
    // Returns the cost of the step from levelIndex to the next level. maximumXpPool is the experience that all enemies of the stage drop together.
    Orvo::Currencies::CurrencyAmount GetRequiredXpForLevel(int levelIndex, int maximumXpPool) const;
    // Logs the costs of all levels, for designers.
    void TestXpDistribution(const AStageDefinition& stage) const;
    // Reports mistakes for ./play --check.
    void FindMistakes(const Engine::AssetReview& review) const;

private:
    double RequiredXp(int levelIndex, int maximumXpPool) const;

    int _maximalLevel = 20;
    float _secondsBetweenLevels = 0;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _currencyDefinition;
    std::vector<int> _firstDefaultValues;
    int _xpRoundValue = 50;
    Engine::Ref<NormalizedScalingPresetSO> _scalingPreset;
    float _ignoredMaxXp = 0.05f;  // fraction of the stage's experience that isn't needed for the last level
};

}  // namespace Entities::Level
