#include "liveops/promocodes/PromotionCodes.h"

#include "engine/types/Type.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Entities::PromoCodes {

using Orvo::Rewards::Reward;
using Orvo::Rewards::RewardUtils;

Reward RewardPresetPromoCodeAction::TryGetReward() const {
    Orvo::Rewards::RewardList rewards;
    for (const auto& record : _rewardPresets) {
        rewards.push_back(record.TryGenerateReward(true, nullptr));
        if (!rewards.back()) return nullptr;
    }
    return RewardUtils::FromList(std::move(rewards));
}

Reward PromotionCodeDefinition::TryGetReward() const {
    Orvo::Rewards::RewardList rewards;
    for (const auto& action : _actions) {
        rewards.push_back(action ? action->TryGetReward() : nullptr);
        if (!rewards.back()) return nullptr;
    }
    return RewardUtils::FromList(std::move(rewards));
}

void RewardPresetPromoCodeAction::Describe(Engine::TypeBuilder<RewardPresetPromoCodeAction>& type) {
    type.Both("rewardPresets", &RewardPresetPromoCodeAction::_rewardPresets);
}
void RewardPromoCodeAction::Describe(Engine::TypeBuilder<RewardPromoCodeAction>& type) {
    type.SaveName("RIPromoCodeAction");
    type.Saved("RewInstance", &RewardPromoCodeAction::_rewardInstance);
}
void PromotionCodeDefinition::Describe(Engine::TypeBuilder<PromotionCodeDefinition>& type) {
    type.Both("startDate", &PromotionCodeDefinition::_startDate);
    type.Both("expirationDate", &PromotionCodeDefinition::_expirationDate);
    type.Both("claimLimit", &PromotionCodeDefinition::_claimLimit);
    type.Both("code", &PromotionCodeDefinition::_code);
    type.Both("actions", &PromotionCodeDefinition::_actions);
}
void PromoCodeConfig::Describe(Engine::TypeBuilder<PromoCodeConfig>& type) {
    type.Saved("PromoCodeDefinition", &PromoCodeConfig::_promoCodes);
}
static const Engine::Described<RewardPresetPromoCodeAction> presets;
static const Engine::Described<RewardPromoCodeAction> reward;
static const Engine::Described<PromoCodeConfig> config;

}  // namespace Entities::PromoCodes
