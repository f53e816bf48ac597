#pragma once

#include "framework/economy/displays/ClaimWindow.h"
#include "framework/ui/view/OptionalWidgets.h"

namespace Orvo::Tweening {
class TweenAnimationController;
}

namespace Entities::Equipment {

// Breaks open one core after the other, and shows the stone in it and how many are left.
class GemCoresClaimWindowController : public Orvo::Rewards::ClaimWindowController {
public:
    static void Describe(Engine::TypeBuilder<GemCoresClaimWindowController>& type);

protected:
    void ShowRewardDetailed(const Orvo::Rewards::Reward& reward, bool isFromSummary) override;

private:
    Orvo::View::TextRef _coresLeftText;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _breakAnimation;
};

}  // namespace Entities::Equipment
