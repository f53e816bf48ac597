/*
 * Turns the actions of a promo code into a single reward and declares which data of the definition
 * is saved. The definition asks its actions in order, and a preset action generates from its
 * records in order. The first null ends either loop and makes the whole result null, so a code is
 * not granted in part.
 */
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
        // With three presets of which the second gives null, the third isn't generated and the
        // first reward is discarded.
        if (!rewards.back()) return nullptr;
    }
    return RewardUtils::FromList(std::move(rewards));
}

Reward PromotionCodeDefinition::TryGetReward() const {
    Orvo::Rewards::RewardList rewards;
    for (const auto& action : _actions) {
        // A null action makes the whole code ungrantable instead of being skipped.
        rewards.push_back(action ? action->TryGetReward() : nullptr);
        if (!rewards.back()) return nullptr;
    }
    return RewardUtils::FromList(std::move(rewards));
}

void RewardPresetPromoCodeAction::Describe(Engine::TypeBuilder<RewardPresetPromoCodeAction>& type) {
    type.Saved<&RewardPresetPromoCodeAction::_rewardPresets>();
}
void RewardPromoCodeAction::Describe(Engine::TypeBuilder<RewardPromoCodeAction>& type) {
    type.SaveName("RIPromoCodeAction");
    type.Saved("RewInstance", &RewardPromoCodeAction::_rewardInstance);
}
void PromotionCodeDefinition::Describe(Engine::TypeBuilder<PromotionCodeDefinition>& type) {
    type.Saved<&PromotionCodeDefinition::_code, &PromotionCodeDefinition::_actions>();
}

}  // namespace Entities::PromoCodes
