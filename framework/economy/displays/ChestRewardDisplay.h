/*
 * Declares a reward display that accepts a reward in CanDisplay and fills a visual switcher and an
 * amount text from it in DisplayRewardInstance.
 */
#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardDisplays.h"

namespace Orvo::Rewards {

// Shows unopened chests with their look and amount.
class ChestRewardInstanceDisplay : public ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<ChestRewardInstanceDisplay>& type);
    bool CanDisplay(const IRewardInstance& reward) const override;

protected:
    void DisplayRewardInstance(const Reward& reward) override;

private:
    VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _amountText;
};

}  // namespace Orvo::Rewards
