/*
 * Turns the time since a saved start into a reward that the player can claim, and prices the
 * patrols that offers sell. The finished intervals aren't stored but worked out from _begun and
 * the clock whenever they are needed. A claim moves the start, and Refresh then sets the timer for
 * the end of the running interval, updates the notification and tells the listeners. The timer,
 * the requirement and the multipliers lead back to Refresh too. Free and bought rewards both come
 * from GenerateReward, which scales the reward of a stage.
 */
#include "liveops/patrol/PatrolEarningsManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/meta/world/StageDefinitions.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/PeriodicOfferSelector.h"
#include "liveops/vip/VipManager.h"

namespace Entities::Patrol {

using Orvo::Core::AGame;
using Orvo::Rewards::Reward;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using namespace Orvo::UniversalOffers;

// Adds up the bonuses instead of multiplying them: 1.5 and 2 give 1 + 0.5 + 1 = 2.5, not 3. An
// empty list gives 1, null entries are skipped, and penalties can't push the result below 0.
float PatrolEarningsManager::Factor(const Multipliers& multipliers) {
    float factor = 1;
    for (const auto& multiplier : multipliers) {
        if (multiplier) factor += multiplier->GetEffectiveMultiplier() - 1;
    }
    return std::max(factor, 0.0f);
}

int PatrolEarningsManager::TotalIntervals() const {
    // For example, 8 intervals with a factor of 1.25 make 10. The minimum of 1 keeps the division
    // by the total in TryClaimFreeReward valid, even if the factor is 0.
    return std::max(static_cast<int>(std::nearbyint(static_cast<float>(_config->FreeClaimIntervalCount) * Factor(_config->IntervalCountMultipliers))),
                    1);
}

// Returns the time since the start of the patrol, or zero if the clock was set back since.
Orvo::TimeSpan PatrolEarningsManager::Elapsed() const { return std::max(TimerUtils::UtcNow() - _begun->GetValue(), Orvo::TimeSpan::zero()); }

// Counts whole intervals only: with one hour each and 8 in total, 2:50 h give 2 and 30 h give 8.
// The limit is applied to the 64-bit quotient, so a very old start can't overflow the int.
int PatrolEarningsManager::GeneratedIntervals() const { return static_cast<int>(std::min<std::int64_t>(Elapsed() / Interval(), TotalIntervals())); }

// Doesn't return null: without a world, a stage or a generated reward the result is an empty
// reward, so callers needn't check.
Reward PatrolEarningsManager::GenerateReward(float scale, const Orvo::Rewards::ARewardGenerator* generator) const {
    auto* world = AGame::Service<WorldProgress::WorldManager>();
    if (!world) return std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
    // A negative offset picks an easier stage but stops at the first: highest stage 1 with offset
    // -3 gives 0.
    int stage = std::max(world->HighestStageIndexCompleted() + _config->OffsetForStageReward, 0);
    auto* definition = Engine::As<WorldProgress::CampaignStageDefinition>(world->GetStageDefinition(stage, Level::StageDiffMode::Normal));
    if (!definition) return std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
    constexpr float usualSeconds = 180;
    // The three scales multiply: 4 of 8 intervals (0.5), a full patrol scale of 2 and a factor of
    // 1.5 give 1.5 times the usual reward.
    Level::RunRewardContext night(stage, Level::RunResultType::Win, scale * _config->FullPatrolScale * Factor(_config->RewardScaleMultipliers),
                                  usualSeconds);
    Reward reward = generator ? generator->TryGenerateReward(true, &night) : definition->GenerateRunReward(night, Level::StageDiffMode::Normal);
    return reward ? reward : std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
}

// Returns the same reward while a patrol is running, so that the player gets the one that was shown.
Reward PatrolEarningsManager::GetFreeReward(int intervals) const {
    // Divides by the configured count, not by TotalIntervals, so that extra intervals pay extra:
    // 10 finished intervals with a configured count of 8 give a scale of 1.25.
    float scale = static_cast<float>(intervals) / static_cast<float>(_config->FreeClaimIntervalCount);
    // The start is saved without fractions of a second.
    std::string name = fmt::format("patrol {}", _begun->GetValue().ticks / std::chrono::seconds(1));
    // The name depends on the start of the patrol, so this has to be called before StartPatrol
    // moves the start.
    return Orvo::Rewards::DrawInAdvance(name, [&] { return GenerateReward(scale, _config->FreeReward.Get()); });
}

// Doesn't draw in advance, because the offer that sells the patrols does.
Reward PatrolEarningsManager::GetReward(int multiplier) const {
    auto* vip = AGame::Service<Vip::VipManager>();
    int patrols = std::max(multiplier, 1);
    float scale = 1;
    // Bonus intervals lengthen the patrol before the VIP multiplier applies: 2 bonus intervals of
    // 8 and a multiplier of 1.5 give 1.25 * 1.5 = 1.875.
    if (vip)
        scale = (1 + static_cast<float>(vip->GetQuickPatrolBonusIntervals()) / static_cast<float>(_config->FreeClaimIntervalCount)) *
                vip->GetQuickPatrolRewardMultiplier();
    // Without a special generator one stage reward is enough, because its scale can carry the
    // number of patrols: 3 patrols at 1.25 give 3.75.
    if (!_config->BoughtReward) return GenerateReward(scale * static_cast<float>(patrols), nullptr);
    // The amounts of this reward may be fixed, so each patrol brings it once.
    auto rewards = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    for (int patrol = 0; patrol < patrols; ++patrol) rewards->AddReward(GenerateReward(scale, _config->BoughtReward.Get()));
    return Orvo::Rewards::StackRewards(rewards);
}

// If the player can't pay any available VIP offer, returns the first one.
Orvo::UniversalOffers::ABaseOfferDefinitionProvider* PatrolEarningsManager::Offer() const {
    auto* vip = AGame::Service<Vip::VipManager>();
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    // Players without active premium get the ordinary offer, which may be null.
    if (!vip || !currencies || !vip->IsPremiumActive()) return _config->Offer.Get();
    Orvo::UniversalOffers::ABaseOfferDefinitionProvider* firstUnaffordable = nullptr;
    for (const auto& provider : _config->VipOffers) {
        auto* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
        if (!offer || !offer->IsAvailable()) continue;
        // The order of VipOffers is the order of preference. If the first is unavailable, the
        // second too expensive and the third affordable, the third is returned; if that is too
        // expensive as well, it is the second.
        if (currencies->HasEnoughCurrencyTotal(offer->Prices())) return provider.Get();
        if (!firstUnaffordable) firstUnaffordable = provider.Get();
    }
    return firstUnaffordable ? firstUnaffordable : _config->Offer.Get();
}

bool PatrolEarningsManager::TryClaimFreeReward(Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    // Both numbers are read before StartPatrol, because afterwards the finished intervals would
    // count as 0. The announcement below still needs them.
    int intervals = GeneratedIntervals(), total = TotalIntervals();
    if (!IsFreeClaimAvailable() || !claimer) return false;
    Reward reward = GetFreeReward(intervals);
    Orvo::DateTime previousStart = _begun->GetValue();
    // Keeps the unfinished part: after 3:20 h with intervals of one hour the next patrol begins 20
    // minutes in the past. A full patrol has stopped earning, so its surplus time is dropped.
    StartPatrol(intervals < total ? Elapsed() % Interval() : Orvo::TimeSpan::zero());
    // The start has already moved here, so a second claim made while this one runs finds no
    // finished interval.
    if (!claimer->TryClaim(reward, std::move(metaData))) {
        // Gives the intervals back after a failed claim. With the old start GetFreeReward also
        // uses the old name again, so the player keeps the reward that was shown.
        _begun->SetValue(previousStart, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        return false;
    }
    Orvo::Audio::ISoundManager::Play(_claimSound);
    Orvo::Core::Announce("A patrol came back", PatrolEarningsEvent{{}, reward, static_cast<float>(intervals) / static_cast<float>(total), {}, false});
    // Starts the timer of the new patrol, which StartPatrol itself doesn't do.
    Refresh();
    return true;
}

// Only stores the start, shifted into the past by the time that already counts. Timer,
// notification and listeners are left to Refresh.
void PatrolEarningsManager::StartPatrol(Orvo::TimeSpan carriedOver) {
    _begun->SetValue(TimerUtils::UtcNow() - carriedOver, Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

Engine::Task<> PatrolEarningsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // The timer gets its ID and its listener before the first Refresh, which may start it.
    _interval.Enable(FreeClaimTimerID());
    _interval.SignalOnTimerStateChange.AddListener({this, &PatrolEarningsManager::OnTimer});
    // Refreshes when the patrol is unlocked, because its first rewards may have been ready before.
    if (_config->ProgressRequirement) _config->ProgressRequirement->AddFollower({this, &PatrolEarningsManager::Refresh});
    // A multiplier that changes can make a full patrol unfinished again or the reverse, so the
    // timer and the notification have to be worked out anew.
    for (const auto* multipliers : {&_config->IntervalCountMultipliers, &_config->RewardScaleMultipliers}) {
        for (const auto& multiplier : *multipliers) {
            if (multiplier) multiplier->AddFollower({this, &PatrolEarningsManager::Refresh});
        }
    }
    Refresh();
    AGame::WhenService<OfferManager>().Then({this, &PatrolEarningsManager::OnOffers});
    co_return;
}

void PatrolEarningsManager::OnOffers(OfferManager& offers) { offers.OfferPurchased.AddListener({this, &PatrolEarningsManager::OnOfferPurchased}); }

// Claims nothing itself: it plays the sound and announces the reward that the purchase already
// contains.
void PatrolEarningsManager::OnOfferPurchased(const PurchaseContext& purchase) {
    // Compares by offer ID with the ordinary and the VIP offers, since the signal also reports
    // purchases that have nothing to do with patrols.
    auto sells = [&](const auto& provider) { return provider && provider->TryGetOffer(purchase.OfferID); };
    if (!sells(_config->Offer) && std::ranges::none_of(_config->VipOffers, sells)) return;
    auto* variant = Engine::As<PeriodicOfferVariant>(purchase.Offer.Get());
    auto* patrols = variant ? Engine::As<PatrolRewardPreset>(variant->RewardPreset().get()) : nullptr;
    // Has the same unit as in a free claim: an offer of 3 patrols announces 3, a claim of 3 out of
    // 8 intervals 0.375. Offers without a patrol preset count as 1.
    float multiplier = patrols ? static_cast<float>(patrols->Multiplier()) : 1;
    PatrolEarningsEvent event{{}, purchase.RewardInstance, multiplier, purchase.Pricing.Prices(), purchase.Pricing.VideoCount() > 0};
    Orvo::Audio::ISoundManager::Play(_claimSound);
    Orvo::Core::Announce("A patrol was bought", event);
}

// The flag is set first, so that listeners called by Refresh already see it.
void PatrolEarningsManager::SetSeen() {
    _wasSeen = true;
    Refresh();
}

void PatrolEarningsManager::Refresh() {
    // Starts the first patrol. Also restarts a patrol that began in the future, because the clock was set back since.
    if (_begun->GetValue() <= Orvo::DateTime(std::chrono::January / 2 / 1970) || _begun->GetValue() > TimerUtils::UtcNow()) StartPatrol({});
    // After 2:50 h with intervals of one hour the timer runs for 10 minutes. A full patrol gets no
    // timer, because nothing more happens until it is claimed.
    if (GeneratedIntervals() < TotalIntervals()) _interval.StartTimer(Interval() - Elapsed() % Interval());
    if (_notification) _notification->SetOwnNotificationEnabled(Unlocked() && GeneratedIntervals() >= TotalIntervals());
    // Sent on every call, even if nothing has changed, so listeners must cope with repeated
    // signals.
    FreeClaimStateChanged.Dispatch();
}

void PatrolEarningsManager::OnTimer(Orvo::Timer::TimerState state) {
    // Refresh starts the timer again for the next interval, which keeps the chain going until the
    // patrol is full.
    if (state == Orvo::Timer::TimerState::Expired) Refresh();
}

void PatrolEarningsManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    _interval.Dispose();
}

// Ignores the context, because the amount follows from the player's stage and VIP bonuses at the
// time of the call. Returns null if there is no patrol service.
Reward PatrolRewardPreset::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const {
    auto* patrol = AGame::Service<PatrolEarningsManager>();
    return patrol ? patrol->GetReward(_multiplier) : nullptr;
}

void PatrolEarningsConfig::Describe(Engine::TypeBuilder<PatrolEarningsConfig>& type) {
    using Self = PatrolEarningsConfig;
    type.Both<&Self::Enabled>();
    type.Field("requirement", &Self::ProgressRequirement);
    // The requirement has a different name in saved data than as a field. Renaming either one
    // loses the values stored under it.
    type.Saved("UnlockReq", &Self::ProgressRequirement);
    type.Field("interval", &Self::FreeClaimInterval);
    // The lower limit matters, because the reward scales are divided by this count.
    type.Field("intervalCount", &Self::FreeClaimIntervalCount).Between(1, 1000);
    type.Field("stageOffset", &Self::OffsetForStageReward);
    type.Field<&Self::FullPatrolScale>().Between(0, 10);
    type.Fields<&Self::FreeReward, &Self::BoughtReward>();
    type.Fields<&Self::IntervalCountMultipliers, &Self::RewardScaleMultipliers, &Self::Offer, &Self::VipOffers>();
}
void PatrolEarningsManager::Describe(Engine::TypeBuilder<PatrolEarningsManager>& type) {
    type.Base<ABaseServiceManager>();
    // The config and the start are used without null checks, unlike the notification, which may be
    // absent.
    type.Field<&PatrolEarningsManager::_config>().Needed();
    type.Field<&PatrolEarningsManager::_begun>().Needed();
    type.Field<&PatrolEarningsManager::_notification>();
    type.Field<&PatrolEarningsManager::_claimSound>().Names("sound");
}
void PatrolRewardPreset::Describe(Engine::TypeBuilder<PatrolRewardPreset>& type) {
    // GetReward treats values below 1 as 1 too, so the preset pays at least one patrol.
    type.Base<ARewardPreset>().Field("multiplier", &PatrolRewardPreset::_multiplier).Between(1, 100);
}

}  // namespace Entities::Patrol
