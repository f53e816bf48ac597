#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/stats/ScalingValueDefinition.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

// Rewards with blueprints, which the player needs to upgrade the hero's equipment. The item is chosen randomly.
namespace Entities::Equipment {

using Orvo::Core::AGame;

class ARandomBlueprintRewardPreset : public Orvo::Rewards::AModifiedRewardPreset {
public:
    using Context = Orvo::Rewards::IRewardGeneratorContext;
    Orvo::Rewards::Reward TryGenerateReward(bool, const Context* context) const override {
        auto* currency = Orvo::Utils::RandomHelper::RandomItem(SocketedEquipmentManager::BlueprintCurrencies());
        return currency ? Finish(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(currency, GenerateAmount(context)), context) : nullptr;
    }
    virtual int GenerateAmount(const Context* context) const = 0;
};

class RandomBlueprintRewardPreset : public ARandomBlueprintRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<RandomBlueprintRewardPreset>& type) {
        type.SaveName("RewPres_RandBP").Base<AModifiedRewardPreset>();
        type.Both<&RandomBlueprintRewardPreset::_amount>().AtLeast(0);
    }
    int GenerateAmount(const Context*) const override { return _amount; }

private:
    int _amount = 0;  // the number of blueprints
};

// Grants blueprints for a random item. Their number depends on the tier of the reward's context, such as a stage number.
class ScalingRandomBlueprintRewardPreset : public ARandomBlueprintRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ScalingRandomBlueprintRewardPreset>& type) {
        type.SaveName("RewPres_ScalBP").Base<AModifiedRewardPreset>();
        type.BothCapitalized<&ScalingRandomBlueprintRewardPreset::_valueScaling>().field.Needed();
    }
    int GenerateAmount(const Context* context) const override {
        return Orvo::Rewards::RewardUtils::AmountForTier(_valueScaling.Get(), context).value_or(1);
    }

private:
    Engine::Ref<Orvo::Utils::ScalingValueDefinition> _valueScaling;  // the number of blueprints for each tier of the reward's context
};

// Shows the amount before the item is chosen.
class RandomBlueprintRewardPresetDisplay : public Orvo::Rewards::ARewardPresetDisplay<ARandomBlueprintRewardPreset> {
public:
    static void Describe(Engine::TypeBuilder<RandomBlueprintRewardPresetDisplay>& type) {
        type.Base<ABaseRewardPresetDisplay>();
        type.Field<&RandomBlueprintRewardPresetDisplay::_currencyDisplay>().Needed();
    }

protected:
    void DisplayRewardInternal(const ARandomBlueprintRewardPreset& preset, const Orvo::Rewards::GeneratorContext* context) override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        if (!equipment || !_currencyDisplay) return;
        _currencyDisplay->SetAmount({equipment->UnknownBlueprintCurrency(), preset.ShownAmount(preset.GenerateAmount(context), context)});
    }

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
};

static const Engine::RulesOf<RandomBlueprintRewardPreset> rules({.positive = {"amount"}});

}  // namespace Entities::Equipment
