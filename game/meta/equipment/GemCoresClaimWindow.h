#pragma once

#include "framework/economy/displays/ClaimWindow.h"
#include "framework/ui/view/OptionalWidgets.h"

namespace Orvo::Tweening {
class TweenAnimationController;
}

namespace Entities::Equipment {

// Opens gem cores one after another. Shows the gem in each and the number of remaining cores.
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
