#pragma once

#include "framework/economy/displays/RewardGeneratorDisplays.h"

namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::Utils {
class ScalingValueDefinition;
}

// Rewards with blueprints, which the player needs to upgrade the hero's equipment. The item is chosen randomly.
namespace Entities::Equipment {

class ARandomBlueprintRewardPreset : public Orvo::Rewards::AModifiedRewardPreset {
public:
    using Context = Orvo::Rewards::IRewardGeneratorContext;
    Orvo::Rewards::Reward TryGenerateReward(bool simplify, const Context* context) const override;
    virtual int GenerateAmount(const Context* context) const = 0;
};

class RandomBlueprintRewardPreset : public ARandomBlueprintRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<RandomBlueprintRewardPreset>& type);
    int GenerateAmount(const Context*) const override { return _amount; }

private:
    int _amount = 0;
};

// The amount depends on the tier in the context.
class ScalingRandomBlueprintRewardPreset : public ARandomBlueprintRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ScalingRandomBlueprintRewardPreset>& type);
    int GenerateAmount(const Context* context) const override;

private:
    Engine::Ref<Orvo::Utils::ScalingValueDefinition> _valueScaling;
};

// Shows the amount before the item is chosen.
class RandomBlueprintRewardPresetDisplay : public Orvo::Rewards::ARewardPresetDisplay<ARandomBlueprintRewardPreset> {
public:
    static void Describe(Engine::TypeBuilder<RandomBlueprintRewardPresetDisplay>& type);

protected:
    void DisplayRewardInternal(const ARandomBlueprintRewardPreset& preset, const Orvo::Rewards::GeneratorContext* context) override;

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
};

}  // namespace Entities::Equipment
