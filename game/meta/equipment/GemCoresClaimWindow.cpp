#include "game/meta/equipment/GemCoresClaimWindow.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

namespace Entities::Equipment {

void GemCoresClaimWindowController::ShowRewardDetailed(const Orvo::Rewards::Reward& reward, bool isFromSummary) {
    ClaimWindowController::ShowRewardDetailed(reward, isFromSummary);
    Orvo::View::SetText(_coresLeftText, RewardsLeft() > 0 ? fmt::format("+{}", RewardsLeft()) : "");
    if (_breakAnimation) _breakAnimation->Play();
}

void GemCoresClaimWindowController::Describe(Engine::TypeBuilder<GemCoresClaimWindowController>& type) {
    type.Base<ClaimWindowController>();
    type.Fields<&GemCoresClaimWindowController::_coresLeftText, &GemCoresClaimWindowController::_breakAnimation>();
}
static const Engine::Described<GemCoresClaimWindowController> described;

}  // namespace Entities::Equipment
