#include "liveops/leaderboards/LeaderboardDefinition.h"

#include "engine/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/leaderboards/LeaderboardsManager.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Entities::Leaderboards {

using Orvo::Core::AGame;
using Orvo::News::INewsFeed;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::Reward;

// Its life

void LeaderboardDefinition::Start(LeaderboardsManager& manager) {
    _manager = &manager;
    _provider->Changed.AddListener({this, &LeaderboardDefinition::Refresh});
    _provider->Start();
    for (const auto& updater : _updaters) updater->Start(*this);
    Refresh();
}

void LeaderboardDefinition::Stop() {
    if (!_manager.WasSet()) return;
    for (const auto& updater : _updaters) updater->Stop();
    _provider->Stop();
    _provider->Changed.RemoveListener({this, &LeaderboardDefinition::Refresh});
    _manager = nullptr;
}

void LeaderboardDefinition::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(IGlobalRewardClaimer));
    dependencies.insert(typeid(INewsFeed));
    _provider->PopulateDependencies(dependencies);
}

void LeaderboardDefinition::Refresh() {
    if (!_manager) return;
    CloseCycle();
    TellOfChange();
}

void LeaderboardDefinition::TellOfChange() {
    if (_notificationHolder) _notificationHolder->SetOwnNotificationEnabled(IsRewardClaimable());
    Changed.Dispatch();
}

// The rank that the player has by now is his last one.
void LeaderboardDefinition::CloseCycle() {
    LeaderboardData& data = _manager->DataOf(*this);
    if (data.Cycle.empty() || !_provider->IsOver(data.Cycle)) return;
    LeaderboardEntries entries = _provider->Entries(data.Cycle);
    auto player = std::ranges::find(entries, true, &LeaderboardEntry::IsPlayer);
    std::string cycleBefore = std::exchange(data.LastCycle, std::exchange(data.Cycle, ""));
    int rankBefore = std::exchange(data.LastRank, player != entries.end() ? player->Rank : 0);
    data.SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    if (FindReward(rankBefore)) SendRewardByLetter(cycleBefore, rankBefore);  // which he never took
}

// Scores

LeaderboardEntries LeaderboardDefinition::Entries() const {
    return _manager ? _provider->Entries(_provider->CurrentCycle()) : LeaderboardEntries();
}

double LeaderboardDefinition::Score() const {
    LeaderboardEntries entries = Entries();
    auto player = std::ranges::find(entries, true, &LeaderboardEntry::IsPlayer);
    return player == entries.end() ? 0 : player->Score;
}

void LeaderboardDefinition::SubmitScore(double score) {
    if (!_manager || !_provider->TrySetScore(score)) return;
    LeaderboardData& data = _manager->DataOf(*this);
    std::string cycle = _provider->CurrentCycle();
    // One that seemed to be over, by a wrong clock, goes on. It still pays only once.
    if (cycle != data.LastCycle || data.LastRank > 0) {
        if (cycle == data.LastCycle) data.LastRank = 0;
        data.Cycle = cycle;
        data.SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    TellOfChange();
}

// Rewards

const LeaderboardDefinition::RankReward* LeaderboardDefinition::FindReward(int rank) const {
    auto found = std::ranges::find_if(_rewards, [rank](const RankReward& reward) { return rank >= reward.From && rank <= reward.To; });
    return found == _rewards.end() ? nullptr : &*found;
}

Reward LeaderboardDefinition::GenerateReward(int rank) const {
    const RankReward* found = FindReward(rank);
    return found ? found->Reward.TryGenerateReward(true) : nullptr;
}

int LeaderboardDefinition::LastRank() const { return _manager ? _manager->DataOf(*this).LastRank : 0; }

void LeaderboardDefinition::SetLastRank(int rank) {
    if (!_manager) return;
    LeaderboardData& data = _manager->DataOf(*this);
    data.LastRank = rank;
    data.SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    TellOfChange();
}

bool LeaderboardDefinition::TryClaimReward(const Reward& reward, const Orvo::Rewards::ClaimMetaData& metaData) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!claimer || !reward || !IsRewardClaimable()) return false;
    LeaderboardRewardClaimedEvent event;
    event.Definition = this;
    event.Rank = LastRank();
    event.Reward = reward;
    // Marked first, since whoever hears of the reward may ask for it again; and as before when nobody can claim it.
    SetLastRank(0);
    if (!claimer->TryClaim(reward, metaData)) {
        SetLastRank(event.Rank);
        return false;
    }
    Orvo::Core::Announce("The reward of a rank was taken", event);
    return true;
}

void LeaderboardDefinition::SendRewardByLetter(const std::string& cycle, int rank) const {
    auto* news = AGame::Service<INewsFeed>();
    if (!news) return;
    Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow();
    Orvo::News::NewsTimeConfig::Interval month{now - std::chrono::days(1), now + std::chrono::days(30)};
    Orvo::News::NewsTextConfig text = _letter;
    text.Parameters["RANK"] = std::to_string(rank);
    news->AddPersistentNewsEntry({.ID = fmt::format("{}_{}", UniqueID(), cycle),
                                  .Text = text,
                                  .Time = {std::nullopt, month},
                                  .Components = {std::make_shared<Orvo::News::RewardInstanceNewsComponent>(GenerateReward(rank))},
                                  .MainGraphic = _letterPicture});
}

void LeaderboardDefinition::RankReward::Describe(Engine::TypeBuilder<RankReward>& type) {
    type.Field("from", &RankReward::From);
    type.Field("to", &RankReward::To);
    type.Field("reward", &RankReward::Reward);
}
void LeaderboardDefinition::Describe(Engine::TypeBuilder<LeaderboardDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("provider", &LeaderboardDefinition::_provider);
    type.Field("updaters", &LeaderboardDefinition::_updaters);
    type.Field("rewards", &LeaderboardDefinition::_rewards);
    type.Field("badge", &LeaderboardDefinition::_notificationHolder);
    type.Field("letter", &LeaderboardDefinition::_letter);
    type.Field("letterPicture", &LeaderboardDefinition::_letterPicture);
}
static const Engine::Described<LeaderboardDefinition> described;

}  // namespace Entities::Leaderboards
