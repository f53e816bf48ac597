#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;

int LuckyDrawProgressRewardsModule::MaxRequiredDraws() const {
    int most = 0;
    for (const RewardEntry& entry : _rewards) most = std::max(most, entry.RequiredDraws);
    return most;
}

int LuckyDrawProgressRewardsModule::ClaimedRewardsCount() const {
    auto* data = TryGetSaveData<LuckyDrawProgressRewardsData>();
    return data ? data->ClaimedCount() : 0;
}

ProgressRewardDisplayState LuckyDrawProgressRewardsModule::StateOf(int index) const {
    if (index < ClaimedRewardsCount()) return ProgressRewardDisplayState::Claimed;
    return DrawCount() >= _rewards[index].RequiredDraws ? ProgressRewardDisplayState::Claimable : ProgressRewardDisplayState::Locked;
}

float LuckyDrawProgressRewardsModule::Progress() const {
    float reached = 0, draws = static_cast<float>(DrawCount()), before = 0;
    for (const RewardEntry& entry : _rewards) {
        auto required = static_cast<float>(entry.RequiredDraws);
        if (draws < required) {
            reached += std::clamp((draws - before) / (required - before), 0.0f, 1.0f);
            break;
        }
        ++reached;
        before = required;
    }
    return _rewards.empty() ? 0 : reached / static_cast<float>(_rewards.size());
}

void LuckyDrawProgressRewardsModule::ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    Engine::Ref<LuckyDrawProgressRewardsData> data = GetOrCreateSaveData<LuckyDrawProgressRewardsData>();
    if (!_luckyDraw || !claimer || !data) return;
    Orvo::Rewards::RewardList rewards;
    for (int i = data->ClaimedCount(); i < std::ssize(_rewards) && DrawCount() >= _rewards[i].RequiredDraws; ++i) {
        auto* generator = _rewards[i].RewardGenerator.Get();
        rewards.push_back(generator ? generator->GenerateReward(true) : std::make_shared<Orvo::Rewards::EmptyRewardInstance>());
    }
    if (rewards.empty()) return;

    LuckyDrawProgressRewardClaimedEvent event;
    event.Season = ParentSeason();
    event.ClaimedCount = static_cast<int>(rewards.size());
    event.TotalClaimedCount = data->ClaimedCount() + event.ClaimedCount;
    event.Reward = rewards.size() == 1 ? rewards.front() : std::make_shared<Orvo::Rewards::MultiRewardInstance>(rewards);
    // Marked first, since whoever hears of the reward may ask for it again; and as before when nobody can claim it.
    Engine::Ref<LuckyDrawProgressRewardsModule> self(this);
    data->SetClaimedCount(event.TotalClaimedCount);
    if (!claimer->TryClaim(event.Reward, metaData ? metaData : std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>())) {
        if (data) data->SetClaimedCount(event.TotalClaimedCount - event.ClaimedCount);
        return;
    }
    Orvo::Core::Announce("Rewards for lucky draws", event);
    if (self) self->DispatchStateChanged();
}

void LuckyDrawProgressRewardsModule::Initialize() {
    _luckyDraw = TryGetModule<LuckyDrawModule>();
    if (_luckyDraw) _luckyDraw->StateChanged.AddListener({this, &LuckyDrawProgressRewardsModule::OnLuckyDrawModuleChanged});
}

void LuckyDrawProgressRewardsModule::Terminate() {
    if (_luckyDraw) _luckyDraw->StateChanged.RemoveListener({this, &LuckyDrawProgressRewardsModule::OnLuckyDrawModuleChanged});
    _luckyDraw = nullptr;
}

void LuckyDrawProgressRewardsData::Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsData>& type) {
    type.Name("Entities.Seasonality.ModuleBundles.LuckyDraw.Data.LuckyDrawProgressRewardsData");
    type.Saved("claimedCount", &LuckyDrawProgressRewardsData::_claimedCount).AtLeast(0);
}
void LuckyDrawProgressRewardsModule::RewardEntry::Describe(Engine::TypeBuilder<RewardEntry>& type) {
    type.Field("draws", &RewardEntry::RequiredDraws).AtLeast(0);
    type.Field("reward", &RewardEntry::RewardGenerator);
    type.Saved("d", &RewardEntry::RequiredDraws).AtLeast(0);
    type.Saved("r", &RewardEntry::RewardGenerator);
}
void LuckyDrawProgressRewardsModule::Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsModule>& type) {
    type.SaveName("LuckyDrawProgressRewardsModule").Base<UniqueSeasonModule>();
    type.Field("rewards", &LuckyDrawProgressRewardsModule::_rewards);
    type.Saved("rews", &LuckyDrawProgressRewardsModule::_rewards).Replace();
}
static const Engine::Described<LuckyDrawProgressRewardsData> describedData;
static const Engine::Described<LuckyDrawProgressRewardsModule> described;

}  // namespace Entities::Seasonality
