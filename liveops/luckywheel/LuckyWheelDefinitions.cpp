/*
 * Fills the coin wheel with rewards and claims the one that was won. The slot count from the base
 * definition sets how many rewards are requested, and claiming goes through the global reward
 * claimer.
 */
#include "liveops/luckywheel/LuckyWheelDefinitions.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::LuckyWheel {

// The count type is ignored, so the wheel is filled the same way for each kind of spin. Without
// possible rewards, the list is empty.
Orvo::Rewards::RewardList LuckyWheelCoinsTypeDefinition::GenerateRewards(LuckyWheelCountType) const {
    RewardList rewards = _possibleRewards ? _possibleRewards->GenerateRewards(SlotCount()) : RewardList();
    Orvo::Utils::RandomHelper::Shuffle(rewards);
    return rewards;
}

Orvo::Rewards::IGlobalRewardClaimer::Result LuckyWheelCoinsTypeDefinition::HandleRewardClaim(const Reward& reward) const {
    auto* claimer = Orvo::Core::AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    // Null tells the caller that there was no claimer or that the claim failed.
    return claimer && claimer->TryClaimSilently(reward, result) ? result : nullptr;
}

void ALuckyWheelTypeDefinition::Describe(Engine::TypeBuilder<ALuckyWheelTypeDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("window", &ALuckyWheelTypeDefinition::_windowDefinition).Needed();
    type.Field<&ALuckyWheelTypeDefinition::_slotCount>().Between(1, 1000);
}
void LuckyWheelCoinsTypeDefinition::Describe(Engine::TypeBuilder<LuckyWheelCoinsTypeDefinition>& type) {
    type.Base<ALuckyWheelTypeDefinition>();
    type.Field<&LuckyWheelCoinsTypeDefinition::_possibleRewards>();
}
static const Engine::Described<LuckyWheelTypeDefinitionsTranslator> translator;

}  // namespace Entities::LuckyWheel
