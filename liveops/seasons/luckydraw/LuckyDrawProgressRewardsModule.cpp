/*
 * Gives rewards once the lucky draw module has counted enough draws. The state of a reward is
 * worked out on demand from that draw count and the saved ladder of claims, so nothing is stored
 * when a reward becomes claimable. Claims by the player and leftovers at the end of the season
 * both go through TryGiveClaimable, which marks rewards as claimed only if the passed function
 * accepts them. Changes of the lucky draw module and successful claims update the badge and notify
 * listeners.
 */
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "liveops/seasons/modules/SeasonBadge.h"
#include "services/news/INewsFeed.h"
#include "services/news/Leftovers.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Rewards::ClaimState;
using Orvo::Rewards::RewardLadder;

RewardLadder::Steps LuckyDrawProgressRewardsModule::Steps() const {
    RewardLadder::Steps steps;
    for (const RewardEntry& entry : _rewards) steps.push_back({entry.RequiredDraws});
    return steps;
}

// Returns the number of draws in this season, also before the module is initialised and after its end.
int LuckyDrawProgressRewardsModule::DrawCount() const {
    auto* luckyDraw = TryGetModule<LuckyDrawModule>();
    return luckyDraw ? luckyDraw->DrawCount() : 0;
}

// Claims are looked up by the required draws and not by the position in _rewards, so changing the
// number of an entry separates it from its saved claim.
ClaimState LuckyDrawProgressRewardsModule::StateOf(const RewardEntry& entry) const {
    return SavedData<LuckyDrawProgressRewardsData>().Claimed.StateOf(entry.RequiredDraws, DrawCount());
}

bool LuckyDrawProgressRewardsModule::HasClaimableRewards() const {
    return std::ranges::any_of(_rewards, [this](const RewardEntry& entry) { return StateOf(entry) == ClaimState::Claimable; });
}

void LuckyDrawProgressRewardsModule::UpdateBadge() {
    Orvo::Seasonality::SetSeasonBadge(_badge.Get(), *this, &LuckyDrawProgressRewardsModule::HasClaimableRewards);
}

void LuckyDrawProgressRewardsModule::OnChanged() {
    UpdateBadge();
    DispatchStateChanged();
}

int LuckyDrawProgressRewardsModule::ClaimedRewardsCount() const {
    return static_cast<int>(std::ranges::count_if(_rewards, [this](const RewardEntry& entry) { return StateOf(entry) == ClaimState::Claimed; }));
}

std::optional<LuckyDrawProgressRewardClaimedEvent>
LuckyDrawProgressRewardsModule::TryGiveClaimable(Engine::FunctionRef<bool(const Orvo::Rewards::Reward& reward)> give) {
    auto* data = GetOrCreateSaveData<LuckyDrawProgressRewardsData>();
    Orvo::Rewards::RewardList rewards;
    for (const RewardEntry& entry : _rewards) {
        if (!data || StateOf(entry) != ClaimState::Claimable) continue;
        // An entry without a generator adds an empty reward, so that it still counts and can be
        // claimed like the others.
        rewards.push_back(entry.RewardGenerator ? entry.RewardGenerator->GenerateReward(true)
                                                : std::make_shared<Orvo::Rewards::EmptyRewardInstance>());
    }
    // Also leaves if there is no save data, because the loop then skips every entry. From here on,
    // data isn't null.
    if (rewards.empty()) return std::nullopt;

    LuckyDrawProgressRewardClaimedEvent event{.Season = ParentSeason(), .ClaimedCount = static_cast<int>(rewards.size())};
    // Must be counted before TryClaim marks the new rewards, or they would count twice. With 2
    // claimed earlier and 3 now, the total is 5.
    event.TotalClaimedCount = ClaimedRewardsCount() + event.ClaimedCount;
    event.Reward = rewards.size() == 1 ? rewards.front() : std::make_shared<Orvo::Rewards::MultiRewardInstance>(rewards);
    // TryClaim runs the caller's function, so this reference is checked afterwards, before the
    // module is used again.
    Engine::Ref<LuckyDrawProgressRewardsModule> self(this);
    data->SetChanged();
    if (!data->Claimed.TryClaim(data->Claimed.Claimable(Steps(), DrawCount()), [&] { return give(event.Reward); })) return std::nullopt;
    if (self) self->OnChanged();
    return event;
}

void LuckyDrawProgressRewardsModule::ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer) return;
    if (!metaData) metaData = std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>();
    auto claimed = TryGiveClaimable([&](const Orvo::Rewards::Reward& reward) { return claimer->TryClaim(reward, metaData); });
    if (claimed) Orvo::Core::Announce("Rewards for lucky draws were claimed", *claimed);
}

// Marks the rewards that an older save only counts as claimed.
void LuckyDrawProgressRewardsModule::ReadOldClaims() {
    auto* data = TryGetSaveData<LuckyDrawProgressRewardsData>();
    // Relies on rising draws in _rewards: a count of 2 with rewards at 5, 10 and 20 draws marks 5
    // and 10. The limit covers a count that is larger than the present list.
    for (int i = 0; data && i < std::min(data->ClaimedCount, static_cast<int>(_rewards.size())); ++i) data->Claimed.Mark(_rewards[i].RequiredDraws);
}

void LuckyDrawProgressRewardsModule::SendLeftovers() {
    ReadOldClaims();  // the season may have ended before this module was initialised
    // If sending fails, the rewards stay claimable. After a success they are marked as claimed, so
    // a second call finds nothing to send.
    TryGiveClaimable([this](const Orvo::Rewards::Reward& reward) {
        return Orvo::News::TrySendLeftovers(ParentSeason()->IDText() + "_" + UniqueID(), reward, "LuckyDraw/Title");
    });
}

void LuckyDrawProgressRewardsModule::OnSeasonStateChanged(Orvo::Seasonality::SeasonState newState) {
    // Leftovers go first, so that the badge is updated from the claims that this leaves.
    if (newState == Orvo::Seasonality::SeasonState::Ended) SendLeftovers();
    UpdateBadge();
}

void LuckyDrawProgressRewardsModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(Orvo::News::INewsFeed));
}

void LuckyDrawProgressRewardsModule::Initialize() {
    // Old claims are read first, or the badge could count rewards that were claimed already.
    ReadOldClaims();
    auto* luckyDraw = TryGetModule<LuckyDrawModule>();
    if (luckyDraw) _subscriptions.Listen(luckyDraw->StateChanged, {this, &LuckyDrawProgressRewardsModule::OnLuckyDrawModuleChanged});
    UpdateBadge();
}

void LuckyDrawProgressRewardsData::Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsData>& type) {
    type.Name("Entities.Seasonality.ModuleBundles.LuckyDraw.Data.LuckyDrawProgressRewardsData");
    type.Saved<&LuckyDrawProgressRewardsData::Claimed>();
    // The old count is only read; new claims are saved in the ladder.
    type.Read("claimedCount", &LuckyDrawProgressRewardsData::ReadClaimedCount);
}
void LuckyDrawProgressRewardsModule::RewardEntry::Describe(Engine::TypeBuilder<RewardEntry>& type) {
    type.Field("draws", &RewardEntry::RequiredDraws).AtLeast(0);
    type.Field("reward", &RewardEntry::RewardGenerator);
    type.Saved("d", &RewardEntry::RequiredDraws);
    type.Saved("r", &RewardEntry::RewardGenerator);
}
void LuckyDrawProgressRewardsModule::Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsModule>& type) {
    type.SaveName("LuckyDrawProgressRewardsModule").Base<UniqueSeasonModule>();
    type.Fields<&LuckyDrawProgressRewardsModule::_rewards, &LuckyDrawProgressRewardsModule::_badge>();
    type.Saved("rews", &LuckyDrawProgressRewardsModule::_rewards).Replace();
}
static const Engine::RulesOf<LuckyDrawProgressRewardsModule> rules({.rising = {{"rewards", "draws"}}});

}  // namespace Entities::Seasonality
