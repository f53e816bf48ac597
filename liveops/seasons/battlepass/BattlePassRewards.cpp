/*
 * Lets a track of a pass be handed out as a reward, and answers yes-or-no questions about a pass
 * for other systems. Rewards and requirements hold just the ID of the pass and look up the active
 * module on each call, so they follow a change of season and must cope with finding none.
 */
#include "liveops/seasons/battlepass/BattlePassRewards.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Seasonality {

std::optional<double> BattlePassRewardInstance::Worth() const {
    auto* pass = ActiveBattlePass::Find(BattlePassID());
    if (!pass) return std::nullopt;
    const SeasonInstance& season = *pass->ParentSeason();
    // The share of the season that is left. It is negative after the end date, and the clamp below
    // then adds no further tiers.
    double timeLeft = std::chrono::duration<double>(season.EndDate() - Timer::TimerUtils::UtcNow()) / season.Duration();
    // With 40 tiers, a quarter of the season left and current tier 12, 40 * 0.25 = 10 tiers are
    // still to come, so the rewards up to tier 22 count. The cap at tiers - 1 keeps the index at
    // 39 or below.
    int tiers = pass->Template().TotalTrackTiers(), tiersToCome = static_cast<int>(tiers * std::clamp(timeLeft, 0.0, 1.0));
    return Rewards::WorthOf(pass->GetTierRewardsUpToTier(std::min(pass->CurrentTier() + tiersToCome, tiers - 1), Track()));
}

bool BattlePassRewardClaimer::CanClaim(const BattlePassRewardInstance& reward) const {
    auto* pass = ActiveBattlePass::Find(reward.BattlePassID());
    return pass && reward.Track() && !pass->IsTrackUnlocked(reward.Track());
}

// TryUnlockTrack checks again that the track is still locked, so a second claim of the same track
// returns false.
bool BattlePassRewardClaimer::Claim(BattlePassRewardInstance& reward, Rewards::ClaimResultContext&) {
    auto* pass = ActiveBattlePass::Find(reward.BattlePassID());
    return pass && pass->TryUnlockTrack(reward.Track());
}

// The listener is added before the ID is set, so that a Changed raised while SetID runs isn't
// missed.
void ABattlePassRequirement::RegisterListeners() {
    ListenTo(_pass.Changed);
    _pass.SetID(_battlePassID.Get());
}

bool BattlePassActiveAndUnlockedRequirement::GetValue() const {
    auto* pass = Pass();
    return pass && pass->IsBattlePassUnlocked();
}

// After the end date the time left is negative, so this stays met while the pass is still active
// and has unclaimed rewards.
bool BattlePassExpiresRequirement::GetValue() const {
    auto* pass = Pass();
    bool hasRewards = pass && pass->IsBattlePassUnlocked() && pass->HasUnclaimedRewards();
    return hasRewards && pass->ParentSeason()->EndDate() - Timer::TimerUtils::UtcNow() <= TimeSpan(_leftTime);
}

bool BattlePassTrackUnlockedRequirement::GetValue() const {
    auto* pass = Pass();
    return pass && pass->IsTrackUnlocked(_battlePassTrack.Get());
}

void BattlePassRewardInstance::Describe(Engine::TypeBuilder<BattlePassRewardInstance>& type) {
    type.Base<ARewardInstance>();
    type.Saved("bpID", &BattlePassRewardInstance::_battlePassID);
    type.Saved<&BattlePassRewardInstance::_track>();
}
void BattlePassRewardDefinition::Describe(Engine::TypeBuilder<BattlePassRewardDefinition>& type) {
    type.SaveName("BPRewPres");
    type.Both("bpID", &BattlePassRewardDefinition::_battlePassID).field.Needed();
    type.Both<&BattlePassRewardDefinition::_track>().field.Needed();
}
void ABattlePassRequirement::Describe(Engine::TypeBuilder<ABattlePassRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Both<&ABattlePassRequirement::_battlePassID>().field.Needed();
}
void BattlePassActiveAndUnlockedRequirement::Describe(Engine::TypeBuilder<BattlePassActiveAndUnlockedRequirement>& type) {
    type.SaveName("BattlePassActiveAndUnlockedRequirement").Base<ABattlePassRequirement>();
}
void BattlePassExpiresRequirement::Describe(Engine::TypeBuilder<BattlePassExpiresRequirement>& type) {
    type.Base<ABattlePassRequirement>();
    type.Both<&BattlePassExpiresRequirement::_leftTime>();
}
void BattlePassTrackUnlockedRequirement::Describe(Engine::TypeBuilder<BattlePassTrackUnlockedRequirement>& type) {
    type.FormerName("BattlePassUnlockedRequirement").Base<ABattlePassRequirement>();
    type.Both<&BattlePassTrackUnlockedRequirement::_battlePassTrack>().field.Needed();
}
static const Engine::Described<BattlePassRewardClaimer> described;

}  // namespace Orvo::Seasonality
