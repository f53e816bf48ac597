#include "game/meta/equipment/GemRewards.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "game/meta/equipment/GemDisplays.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Rewards::Reward;

bool GemRewardClaimer::CanClaim(const GemRewardInstance& reward) const {
    return reward.Gem() && reward.Gem()->IsValid() && AGame::Service<SocketedEquipmentManager>();
}

bool GemRewardClaimer::Claim(GemRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) {
    if (!CanClaim(reward)) return Engine::Log::Error("[GemRewardClaimer] There is no such gem, or nowhere to put it"), false;
    for (int i = 0; i < reward.Amount(); ++i) AGame::Service<SocketedEquipmentManager>()->AddGem(reward.Gem()->GetCopy());
    return true;
}

Reward GemRewardPreset::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext* context) const {
    auto gem = SocketedEquipmentManager::TryGenerateGemInstance(
        {_minRarity.Get(), _maxRarity.Get(), _specificEquipmentItemType.Get(), _specificBonusDefinition.Get()});
    return gem ? Finish(std::make_shared<GemRewardInstance>(std::move(gem), _amount), context) : nullptr;
}

void GemRewardInstanceDisplay::DisplayRewardInstance(const Reward& reward) {
    auto* gems = Engine::As<GemRewardInstance>(reward.get());
    if (!gems) return;
    if (_gemDisplay) _gemDisplay->SetGem(gems->Gem());
    Level::SetText(_amountText, fmt::format("{}{}", _amountTextPrefix, gems->Amount()));
}

void GemRewardPresetDisplay::DisplayReward(const std::shared_ptr<Orvo::Rewards::ARewardPreset>& preset, const Orvo::Rewards::GeneratorContext* context) {
    auto* gems = Engine::As<GemRewardPreset>(preset.get());
    if (!gems) return ReportInvalidPreset(*preset);
    int amount = gems->Amount();
    if (gems->Modifier()) gems->Modifier()->TryModifyDisplayValue(amount, context);
    Level::SetNumber(_amountText, amount);
}

void GemRewardInstance::Describe(Engine::TypeBuilder<GemRewardInstance>& type) {
    type.SaveName("RewInst_Gem").Base<ARewardInstance>();
    type.Saved("gem", &GemRewardInstance::_gem);
    type.Saved("amount", &GemRewardInstance::_amount);
}
void GemRewardPreset::Describe(Engine::TypeBuilder<GemRewardPreset>& type) {
    type.SaveName("RewPres_Gem").Base<AModifiedRewardPreset>();
    type.Both("amount", &GemRewardPreset::_amount);
    type.Both("minRarity", &GemRewardPreset::_minRarity);
    type.Both("maxRarity", &GemRewardPreset::_maxRarity);
    type.Both("specificEquipmentItemType", &GemRewardPreset::_specificEquipmentItemType);
    type.Both("specificBonusDefinition", &GemRewardPreset::_specificBonusDefinition);
}
void GemRewardInstanceDisplay::Describe(Engine::TypeBuilder<GemRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field("gemDisplay", &GemRewardInstanceDisplay::_gemDisplay);
    type.Field("amountText", &GemRewardInstanceDisplay::_amountText);
    type.Field("amountTextPrefix", &GemRewardInstanceDisplay::_amountTextPrefix);
}
void GemRewardPresetDisplay::Describe(Engine::TypeBuilder<GemRewardPresetDisplay>& type) {
    type.Base<ABaseRewardPresetDisplay>();
    type.Field("amountText", &GemRewardPresetDisplay::_amountText);
}
static const Engine::Described<GemRewardInstance> reward;
static const Engine::Described<GemRewardClaimer> claimer;
static const Engine::Described<GemRewardPreset> preset;
static const Engine::Described<GemRewardInstanceDisplay> display;
static const Engine::Described<GemRewardPresetDisplay> presetDisplay;

}  // namespace Entities::Equipment
