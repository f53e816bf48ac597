#include "framework/economy/displays/ChestRewardDisplay.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"

namespace Orvo::Rewards {

bool ChestRewardInstanceDisplay::CanDisplay(const IRewardInstance& reward) const { return Engine::Is<const ChestRewardInstance>(&reward); }

void ChestRewardInstanceDisplay::DisplayRewardInstance(const Reward& reward) {
    auto* chests = Engine::As<ChestRewardInstance>(reward.get());
    if (!chests || !chests->Definition()) return;
    _visual.ApplyPresets(&chests->Definition()->VisualPreset());
    if (auto* content = GetComponent<RewardsInfoBubbleButton>()) content->Data = RewardsInfo{chests->Definition()->RewardGenerator()};
    if (_amountText) _amountText->SetText(chests->Amount() > 1 ? Utils::FormatHelper::FormatLargeNumber(chests->Amount()) : "");
}

void ChestRewardInstanceDisplay::Describe(Engine::TypeBuilder<ChestRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Fields<&ChestRewardInstanceDisplay::_visual, &ChestRewardInstanceDisplay::_amountText>();
}

}  // namespace Orvo::Rewards
