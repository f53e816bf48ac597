#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Orvo::Currencies {
class CurrencyDefinitionInt;
}

namespace Entities::Level {

class AStageDefinition;

// A curve from 0 to 1.
class INormalizedScalingPreset {
public:
    virtual ~INormalizedScalingPreset() = default;
    virtual float Evaluate(float param) const = 0;
};

// Rises steeply first.
class LogNormalizedScalingPreset : public INormalizedScalingPreset {
public:
    static void Describe(Engine::TypeBuilder<LogNormalizedScalingPreset>& type);
    float Evaluate(float param) const override;

private:
    float _curveFactor = 20;
    float _minNormalized = 0;  // where it begins
};

// Rises steeply at the end: the further above 1 the factor, the later.
class ExponentialScalingPreset : public INormalizedScalingPreset {
public:
    static void Describe(Engine::TypeBuilder<ExponentialScalingPreset>& type);
    float Evaluate(float param) const override;

private:
    float _curveFactor = 2;
    float _minNormalized = 0;
};

// A curve that several definitions share; a straight line while nothing is set.
class NormalizedScalingPresetSO : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<NormalizedScalingPresetSO>& type);
    float Evaluate(float param) const { return _preset ? _preset->Evaluate(param) : param; }

private:
    std::shared_ptr<INormalizedScalingPreset> _preset;
};

// How much experience each level of a run takes. The first ones cost what designers say; the others share what the stage has left to give,
// so that whoever collects nearly everything reaches the last one near its end.
class InGameLevelDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<InGameLevelDefinition>& type);

    int MaximalLevel() const { return _maximalLevel; }
    float SecondsBetweenLevels() const { return _secondsBetweenLevels; }  // at least, however much experience is there
    // From this level to the next, where all enemies of the stage together leave so much.
    Orvo::Currencies::CurrencyAmount GetRequiredXpForLevel(int levelIndex, int maximumXpPool) const;
    // Writes them all to the log, for designers.
    void TestXpDistribution(const AStageDefinition& stage) const;

private:
    double RequiredXp(int levelIndex, int maximumXpPool) const;

    int _maximalLevel = 20;
    float _secondsBetweenLevels = 0;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _currencyDefinition;
    std::vector<int> _firstDefaultValues;
    int _xpRoundValue = 50;
    Engine::Ref<NormalizedScalingPresetSO> _scalingPreset;
    float _ignoredMaxXp = 0.05f;  // the part of the stage's experience that nobody has to collect
};

}  // namespace Entities::Level
