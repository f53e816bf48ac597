#include "game/level/draft/progression/InGameLevelDefinition.h"

#include <cmath>
#include <numeric>

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "game/level/fight/flow/LevelFlow.h"

namespace Entities::Level {

// A curve that rises steeply at first, then slowly.
class LogNormalizedScalingPreset : public INormalizedScalingPreset {
public:
    static void Describe(Engine::TypeBuilder<LogNormalizedScalingPreset>& type) {
        type.SaveName("LogNormalized");
        type.Both<&LogNormalizedScalingPreset::_curveFactor>();
        type.Both<&LogNormalizedScalingPreset::_minNormalized>().Between(0, 1);
    }
    float Evaluate(float param) const override {
        float factor = std::max(_curveFactor, 0.01f);
        return _minNormalized + (1 - _minNormalized) * std::log10(factor * param + 1) / std::log10(factor + 1);
    }

private:
    float _curveFactor = 20;
    float _minNormalized = 0;  // value of the curve at 0
};

// A curve that rises slowly at first, then steeply. The higher _curveFactor is above 1, the later the curve rises.
class ExponentialScalingPreset : public INormalizedScalingPreset {
public:
    static void Describe(Engine::TypeBuilder<ExponentialScalingPreset>& type) {
        type.SaveName("Exponential");
        type.Both<&ExponentialScalingPreset::_curveFactor>();
        type.Both<&ExponentialScalingPreset::_minNormalized>().Between(0, 1);
    }
    float Evaluate(float param) const override {
        constexpr float Straight = 1e-6f;
        bool isStraight = std::abs(1 - _curveFactor) < Straight || std::abs(_curveFactor) < Straight;
        if (!isStraight) param = std::expm1(_curveFactor * param) / std::expm1(_curveFactor);
        return _minNormalized + param * (1 - _minNormalized);
    }

private:
    float _curveFactor = 2;
    float _minNormalized = 0;
};

Orvo::Currencies::CurrencyAmount InGameLevelDefinition::GetRequiredXpForLevel(int levelIndex, int maximumXpPool) const {
    return {_currencyDefinition.Get(), RequiredXp(levelIndex, maximumXpPool)};
}

// Returns the cost of a level. Designers set the costs of the first levels, and the other costs are computed. Each computed level costs at least as
// much as the last level set by designers. The remaining experience is distributed over the computed levels according to the curve.
double InGameLevelDefinition::RequiredXp(int levelIndex, int maximumXpPool) const {
    int setCount = static_cast<int>(_firstDefaultValues.size());
    if (levelIndex < 0) return 0;
    if (levelIndex < setCount) return _firstDefaultValues[levelIndex];
    if (!_scalingPreset || setCount >= _maximalLevel) return 0;

    float pool = static_cast<float>(maximumXpPool);
    double totalXp = std::nearbyint(pool - _ignoredMaxXp * pool);
    double minimum = setCount > 0 ? _firstDefaultValues.back() : 0;
    int computedCount = _maximalLevel - setCount;
    double budget = std::max(0.0, totalXp - std::accumulate(_firstDefaultValues.begin(), _firstDefaultValues.end(), 0.0) - computedCount * minimum);

    // If only one level is computed, its position on the curve is NaN, and std::max returns 0.
    auto weight = [&](int level) {
        return std::max(0.0f, _scalingPreset->Evaluate(static_cast<float>(level) / static_cast<float>(computedCount - 1)));
    };
    float allWeights = 0;
    for (int i = 0; i < computedCount; ++i) allWeights += weight(i);
    double value = minimum + (allWeights > 0 ? std::nearbyint(weight(levelIndex - setCount) / allWeights * budget) : 0);
    return _xpRoundValue < 1 ? value : std::nearbyint(value / _xpRoundValue) * _xpRoundValue;
}

void InGameLevelDefinition::TestXpDistribution(const AStageDefinition& stage) const {
    int pool = stage.Flow() ? stage.Flow()->GetTotalXp(stage.UnitPresets(), 0) : 0;
    double total = 0;
    for (int level = 0; level < _maximalLevel; ++level) {
        double required = RequiredXp(level, pool);
        total += required;
        Debug::LogError(fmt::format("Level {}: {}", level, required));
    }
    Debug::LogError(fmt::format("Total XP: {}", total));
}

// A level without a cost would be granted with the next experience, and open a skill choice.
void InGameLevelDefinition::FindMistakes(const Engine::AssetReview& review) const {
    int setCount = static_cast<int>(_firstDefaultValues.size());
    if (_scalingPreset || setCount >= _maximalLevel) return;
    review.Report(fmt::format("Level {} costs nothing. Add the costs of all {} levels, or set a scalingPreset, such as data/level/experienceCurve.",
                              setCount + 1, _maximalLevel),
                  "firstDefaultValues");
}

void NormalizedScalingPresetSO::Describe(Engine::TypeBuilder<NormalizedScalingPresetSO>& type) {
    type.Base<SavedDefinition>();
    type.Field("curve", &NormalizedScalingPresetSO::_preset).FormerName("normalizedFPScalingPreset");
    type.Saved("NormalizedFPScalingPreset", &NormalizedScalingPresetSO::_preset);
}

void InGameLevelDefinition::Describe(Engine::TypeBuilder<InGameLevelDefinition>& type) {
    using Self = InGameLevelDefinition;
    type.Base<SavedDefinition>();
    type.Field<&Self::_maximalLevel>();
    type.Field<&Self::_secondsBetweenLevels>().AtLeast(0);
    type.Field<&Self::_currencyDefinition>().Needed("The hero never levels up. Set the currency of the experience.");
    type.Field<&Self::_firstDefaultValues>().AtLeast(1);
    type.Fields<&Self::_xpRoundValue, &Self::_scalingPreset>();
    type.Field<&Self::_ignoredMaxXp>().Between(0, 1);
    type.Saved("MaxLevel", &Self::_maximalLevel);
    type.Saved("CurrDef", &Self::_currencyDefinition);
    type.Saved("DefVals", &Self::_firstDefaultValues);
    type.Saved("XpRoundVal", &Self::_xpRoundValue);
    type.Saved("ScalingPreset", &Self::_scalingPreset);
    type.Saved("IgnoredMaxXp", &Self::_ignoredMaxXp);
}
static const Engine::Reviewed<InGameLevelDefinition> reviewed([](const InGameLevelDefinition& levels, Engine::AssetReview& review) {
    levels.FindMistakes(review);
});

}  // namespace Entities::Level
