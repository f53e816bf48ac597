/*
 * Draws a chest reward from the chest's definition. CanDisplay selects rewards by their runtime
 * type, and DisplayRewardInstance then fills the visual, the content bubble and the amount.
 */
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"

namespace Orvo::Rewards {

// Shows unopened chests with their look and amount.
class ChestRewardInstanceDisplay : public ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<ChestRewardInstanceDisplay>& type) {
        type.Base<ABaseRewardInstanceDisplay>();
        type.Fields<&ChestRewardInstanceDisplay::_visual, &ChestRewardInstanceDisplay::_amountText>();
    }
    bool CanDisplay(const IRewardInstance& reward) const override { return Engine::Is<const ChestRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Reward& reward) override {
        auto* chests = Engine::As<ChestRewardInstance>(reward.get());
        // Without a definition there is nothing to draw, and the widgets keep what they showed
        // before.
        if (!chests || !chests->Definition()) return;
        _visual.ApplyPresets(&chests->Definition()->VisualPreset());
        // The bubble button is optional and has to be on the same object.
        if (auto* content = GetComponent<RewardsInfoBubbleButton>()) content->Data = RewardsInfo{chests->Definition()->RewardGenerator()};
        // A single chest gets an empty text, which also removes the number of a reward shown
        // earlier: after 3 chests, 1 chest leaves no "3" behind.
        if (_amountText) _amountText->SetText(chests->Amount() > 1 ? Utils::FormatHelper::FormatLargeNumber(chests->Amount()) : "");
    }

private:
    VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _amountText;
};

}  // namespace Orvo::Rewards
