#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/displays/ClaimWindow.h"
#include "framework/ui/view/OptionalWidgets.h"

namespace Entities::Equipment {

// Shows the gems of a reward one after another, each in a core that breaks open, and the number of remaining cores.
class GemCoresClaimWindowController : public Orvo::Rewards::ClaimWindowController {
public:
    static void Describe(Engine::TypeBuilder<GemCoresClaimWindowController>& type) {
        type.Base<ClaimWindowController>();
        type.Fields<&GemCoresClaimWindowController::_coresLeftText, &GemCoresClaimWindowController::_breakAnimation>();
    }

protected:
    void ShowRewardDetailed(const Orvo::Rewards::Reward& reward, bool isFromSummary) override {
        ClaimWindowController::ShowRewardDetailed(reward, isFromSummary);
        Orvo::View::SetText(_coresLeftText, RewardsLeft() > 0 ? fmt::format("+{}", RewardsLeft()) : "");
        if (_breakAnimation) _breakAnimation->Play();
    }

private:
    Orvo::View::TextRef _coresLeftText;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _breakAnimation;
};

}  // namespace Entities::Equipment
