#include "game/meta/equipment/BlueprintRewards.h"

#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/stats/ScalingValueDefinition.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;

Orvo::Rewards::Reward ARandomBlueprintRewardPreset::TryGenerateReward(bool, const Context* context) const {
    auto* currency = Orvo::Utils::RandomHelper::RandomItem(SocketedEquipmentManager::BlueprintCurrencies());
    return currency ? Finish(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(currency, GenerateAmount(context)), context) : nullptr;
}

int ScalingRandomBlueprintRewardPreset::GenerateAmount(const Context* context) const {
    return Orvo::Rewards::RewardUtils::AmountForTier(_valueScaling.Get(), context).value_or(1);
}

void RandomBlueprintRewardPresetDisplay::DisplayRewardInternal(const ARandomBlueprintRewardPreset& preset,
                                                               const Orvo::Rewards::GeneratorContext* context) {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    if (!equipment || !_currencyDisplay) return;
    _currencyDisplay->SetAmount({equipment->UnknownBlueprintCurrency(), preset.ShownAmount(preset.GenerateAmount(context), context)});
}

void RandomBlueprintRewardPreset::Describe(Engine::TypeBuilder<RandomBlueprintRewardPreset>& type) {
    type.SaveName("RewPres_RandBP").Base<AModifiedRewardPreset>();
    type.Both<&RandomBlueprintRewardPreset::_amount>().AtLeast(0);
}
void ScalingRandomBlueprintRewardPreset::Describe(Engine::TypeBuilder<ScalingRandomBlueprintRewardPreset>& type) {
    type.SaveName("RewPres_ScalBP").Base<AModifiedRewardPreset>();
    type.Field<&ScalingRandomBlueprintRewardPreset::_valueScaling>();
    type.Saved("ValueScaling", &ScalingRandomBlueprintRewardPreset::_valueScaling);
}
void RandomBlueprintRewardPresetDisplay::Describe(Engine::TypeBuilder<RandomBlueprintRewardPresetDisplay>& type) {
    type.Base<ABaseRewardPresetDisplay>();
    type.Field<&RandomBlueprintRewardPresetDisplay::_currencyDisplay>();
}
static const Engine::Described<RandomBlueprintRewardPreset> preset;
static const Engine::Described<ScalingRandomBlueprintRewardPreset> scaling;
static const Engine::Described<RandomBlueprintRewardPresetDisplay> display;

}  // namespace Entities::Equipment
