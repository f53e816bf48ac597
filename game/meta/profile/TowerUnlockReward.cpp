/*
 * Implements comparing, claiming and showing of tower rewards. The claim changes the tower's save
 * data and not the reward, so a claim can be repeated without harm to the player's progress. The
 * display uses the visuals of stage 1, the same stage that a claim records as seen.
 */
#include "game/meta/profile/TowerUnlockReward.h"

#include "engine/types/Type.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "game/level/fight/towers/ILoadout.h"

namespace Entities::Profile {

bool TowerUnlockReward::RewardEquals(const Orvo::Rewards::IRewardInstance& other) const {
    auto* unlock = Engine::As<const TowerUnlockReward>(&other);
    return unlock && unlock->Tower() == Tower();
}

bool TowerUnlockRewardClaimer::Claim(TowerUnlockReward& reward, Orvo::Rewards::ClaimResultContext&) {
    // Guarantees that the tower and its save data exist, because both are dereferenced in the next
    // step.
    if (!CanClaim(reward)) return false;
    Level::TowerSaveData& tower = *reward.Tower()->SaveData();
    // A tower that was already seen counts as claimed but isn't changed. With a MaxSeenStage of 3,
    // writing 1 would lose progress and SetNew would mark a known tower as new.
    if (tower.MaxSeenStage() >= 1) return true;
    tower.SetNew(true);
    tower.SetMaxSeenStage(1);
    return true;
}

void TowerUnlockRewardDisplay::DisplayRewardInstance(const Orvo::Rewards::Reward& reward) {
    auto* unlock = Engine::As<TowerUnlockReward>(reward.get());
    if (!unlock || !unlock->Tower()) return;
    _visual.ApplyPresets(unlock->Tower()->GetVisuals(1));
    Orvo::InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), unlock->Tower()->GetVisuals(1));
}

void TowerUnlockReward::Describe(Engine::TypeBuilder<TowerUnlockReward>& type) {
    type.SaveName("TowUnlRew").Base<ARewardInstance>();
    type.BothCapitalized<&TowerUnlockReward::_tower>();
}
void TowerUnlockRewardDisplay::Describe(Engine::TypeBuilder<TowerUnlockRewardDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&TowerUnlockRewardDisplay::_visual>();
}
static const Engine::Described<TowerUnlockRewardClaimer> described;

}  // namespace Entities::Profile
