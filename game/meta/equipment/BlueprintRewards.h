#pragma once

#include "framework/economy/displays/RewardGeneratorDisplays.h"

namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::Utils {
class ScalingValueDefinition;
}

// What the levels of the hero's equipment cost beside money. Luck chooses for which item it is.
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

// As many as the tier of the context says.
class ScalingRandomBlueprintRewardPreset : public ARandomBlueprintRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ScalingRandomBlueprintRewardPreset>& type);
    int GenerateAmount(const Context* context) const override;

private:
    Engine::Ref<Orvo::Utils::ScalingValueDefinition> _valueScaling;
};

// How many there will be, before luck has chosen the item.
class RandomBlueprintRewardPresetDisplay : public Orvo::Rewards::ARewardPresetDisplay<ARandomBlueprintRewardPreset> {
public:
    static void Describe(Engine::TypeBuilder<RandomBlueprintRewardPresetDisplay>& type);

protected:
    void DisplayRewardInternal(const ARandomBlueprintRewardPreset& preset, const Orvo::Rewards::GeneratorContext* context) override;

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
};

}  // namespace Entities::Equipment
