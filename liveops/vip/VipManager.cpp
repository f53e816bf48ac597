#include "liveops/vip/VipManager.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Entities::Vip {

using Orvo::Core::AGame;
using Orvo::Rewards::Grant;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::Reward;
using Orvo::Timer::Period;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using std::chrono::days;

void VipSO::Set(VipType type, const VipMembership& membership) {
    _memberships[type == VipType::Premium ? 1 : 0] = membership;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Membership

// A membership lasts as long as it was paid for, even if it was bought while the clock was wrong. The end of a subscription comes from the store.
Orvo::DateTime VipManager::NowFor(const VipMembership& membership) const {
    return membership.IsRenewed ? TimerUtils::UtcNow() : _clock.NowSince(membership.Since);
}

// Each day is granted once, even if the player claims rewards while the clock is ahead.
Orvo::DateTime VipManager::NowForRewards(const VipMembership& membership) const {
    return _clock.NowSince(std::max({membership.Since, membership.LastClaim, membership.PaidUpTo}));
}

const VipTierPreset* VipManager::Preset(VipType type) const {
    auto found = std::ranges::find_if(_config->Tiers, [type](const auto& tier) { return tier && tier->Type == type; });
    return found == _config->Tiers.end() ? nullptr : found->Get();
}

const Orvo::VisualPresets::VisualPresetBundle* VipManager::GetVisualBundle(VipType type, VipDurationMode mode) const {
    const VipTierPreset* preset = Preset(type);
    if (!preset) return nullptr;
    const auto& look = mode == VipDurationMode::Permanent ? preset->LifetimeLook : preset->TimedLook;
    return look ? &look->Bundle : nullptr;
}

bool VipManager::IsActive(VipType type) const {
    if (type == VipType::None) return false;
    const VipMembership& membership = Data().Of(type);
    return membership.IsPermanent || (membership.Expiration && NowFor(membership) < *membership.Expiration);
}

VipType VipManager::GetHighestActiveType() const {
    if (IsPremiumActive()) return VipType::Premium;
    return IsBasicActive() ? VipType::Basic : VipType::None;
}

VipMembershipState VipManager::GetMembershipState(VipType type) const {
    if (GetDaysUnclaimed(type) > 0) return VipMembershipState::ClaimAvailable;
    return IsActive(type) ? VipMembershipState::Active : VipMembershipState::NotPurchased;
}

Orvo::TimeSpan VipManager::RemainingTime(VipType type) const {
    const VipMembership& membership = Data().Of(type);
    return membership.Expiration ? std::max(*membership.Expiration - NowFor(membership), Orvo::TimeSpan::zero()) : Orvo::TimeSpan::zero();
}

float VipManager::GetQuickPatrolRewardMultiplier() const {
    float multiplier = 1;
    for (const auto& tier : _config->Tiers) {
        if (tier && IsActive(tier->Type)) multiplier *= tier->QuickPatrolRewardMultiplier;
    }
    return multiplier;
}

int VipManager::GetQuickPatrolBonusIntervals() const {
    int intervals = 0;
    for (const auto& tier : _config->Tiers) intervals += tier && IsActive(tier->Type) ? tier->QuickPatrolBonusIntervals : 0;
    return intervals;
}

std::string VipManager::GetActiveTimerID(VipType type) const { return fmt::format("VipActiveTimer_{}", Engine::EnumText(type)); }
std::string VipManager::GetMonthlyClaimTimerID(VipType type) const { return fmt::format("VipMonthlyClaimTimer_{}", Engine::EnumText(type)); }

// Benefits

// Limits the days to those that were paid for, even if the player sets the clock back repeatedly.
int VipMembership::MostDaysLeft() const {
    constexpr int mostInSaves = 366;
    if (!Since || !Expiration) return mostInSaves;
    auto dayCount = std::chrono::floor<days>(Expiration->ticks) - std::chrono::floor<days>(Since->ticks) + days(1);
    return static_cast<int>(std::clamp<std::int64_t>(dayCount.count() - DaysTaken, 0, mostInSaves));
}

// Counts the midnights since the last claim, up to the end of the membership.
int VipManager::GetDaysUnclaimed(VipType type) const {
    const VipMembership& membership = Data().Of(type);
    if (!membership.LastClaim || (!membership.IsPermanent && !membership.Expiration)) return 0;
    Orvo::DateTime now = NowForRewards(membership);
    Orvo::DateTime end = membership.IsPermanent ? now : std::min(now, *membership.Expiration);
    auto since = std::chrono::floor<days>(std::max(membership.LastClaim, membership.PaidUpTo)->ticks);
    auto count = std::chrono::floor<days>(end.ticks - since).count();
    const VipTierPreset* preset = Preset(type);
    return static_cast<int>(
        std::clamp<std::int64_t>(count, 0, membership.IsPermanent && preset ? preset->MaxUnclaimedDays : membership.MostDaysLeft()));
}

bool VipManager::HasDayTomorrow(VipType type) const {
    if (!IsActive(type) || GetDaysUnclaimed(type) > 0) return false;
    const VipMembership& membership = Data().Of(type);
    return membership.IsPermanent || *membership.Expiration >= TimerUtils::GetNextCycleExpiration(NowForRewards(membership), days(1));
}

Reward VipManager::GenerateDailyRewards(VipType type, int days) const {
    const VipTierPreset* preset = Preset(type);
    if (days < 1 || !preset || !preset->DailyReward) return nullptr;
    auto rewards = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    for (int day = 0; day < days; ++day) {
        if (Reward reward = preset->DailyReward->TryGenerateReward(true)) rewards->AddReward(std::move(reward));
    }
    return Orvo::Rewards::CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(rewards);
}

bool VipManager::TryClaimDailyReward(VipType type) {
    int waiting = GetDaysUnclaimed(type);
    Reward reward = GenerateDailyRewards(type, waiting);
    if (!reward) return false;
    VipMembership before = Data().Of(type), after = before;
    after.PaidUpTo = std::max(before.PaidUpTo, before.LastClaim);
    after.DaysTaken += waiting;
    Orvo::DateTime now = NowForRewards(before);
    after.LastClaim = before.IsPermanent ? now : std::min(now, *before.Expiration);
    _data->GetValue()->Set(type, after);
    if (Claim(reward, type, VipRewardClaimKind::Daily, waiting)) return true;
    _data->GetValue()->Set(type, before);
    return false;
}

bool VipManager::MonthlyClaimAvailable(VipType type) const {
    const VipMembership& membership = Data().Of(type);
    const VipTierPreset* preset = Preset(type);
    return membership.IsPermanent && preset && preset->MonthlyReward && Period::Since(PurchaseDuration()).HasPassedSince(membership.LastMonthlyClaim);
}

bool VipManager::TryClaimMonthlyReward(VipType type) {
    if (!MonthlyClaimAvailable(type)) return false;
    Reward reward = Preset(type)->MonthlyReward->TryGenerateReward(true);
    VipMembership before = Data().Of(type), after = before;
    after.LastMonthlyClaim = Period::Count(before.LastMonthlyClaim);
    _data->GetValue()->Set(type, after);
    if (reward && Claim(reward, type, VipRewardClaimKind::Monthly, 0)) return true;
    _data->GetValue()->Set(type, before);
    return false;
}

bool VipManager::Claim(const Reward& reward, VipType type, VipRewardClaimKind kind, int days) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!claimer || !claimer->TryClaim(reward, std::make_shared<Orvo::Rewards::FlyInClaimMetaData>())) return false;
    Orvo::Core::Announce("A reward of a membership was claimed", VipRewardClaimedEvent{{}, type, kind, days, reward});
    Review();
    return true;
}

// Joining

bool VipManager::TryHandleVipPurchase(VipType type, VipDurationMode mode) {
    if (type == VipType::None || IsPermanent(type)) return false;
    Orvo::DateTime now = _clock.SteadyNow();
    Join(type, IsActive(type), !Grant::IsReturning(), [&](VipMembership& membership) {
        if (mode == VipDurationMode::Permanent) {
            membership.IsPermanent = true;
            membership.LastMonthlyClaim = Period::Count({});
        } else {
            membership.Expiration = std::max(membership.Expiration.value_or(now), now + PurchaseDuration());
            membership.IsRenewed = false;
        }
    });
    return true;
}

// Returns true if the clock is behind, because the store reports the end of a subscription at most a month before.
static bool IsClockBehind(const Orvo::DateTime& end) { return end - TimerUtils::UtcNow() > days(32); }

// The store reports real times. Those of the membership may come from a clock that was ahead when it began.
void VipManager::ConvertToRealTime(VipType type, const Orvo::DateTime& end) {
    VipMembership membership = Data().Of(type);
    Orvo::TimeSpan error = _clock.NowSince(membership.Since) - TimerUtils::UtcNow();
    if (error < std::chrono::minutes(1) || (membership.IsRenewed && IsClockBehind(end))) return;
    for (auto* time : {&membership.Since, &membership.LastClaim, &membership.PaidUpTo}) {
        if (*time) *time = **time - error;
    }
    if (membership.Expiration && !membership.IsRenewed) membership.Expiration = *membership.Expiration - error;
    _data->GetValue()->Set(type, membership);
}

bool VipManager::ExtendUntil(VipType type, const Orvo::DateTime& end) {
    if (type == VipType::None || IsPermanent(type) || end <= TimerUtils::UtcNow()) return false;
    ConvertToRealTime(type, end);
    auto subscribe = [&end](VipMembership& membership) {
        if (membership.Expiration != membership.SubscribedUntil) membership.BoughtUntil = membership.Expiration;
        membership.Expiration = std::max(membership.Expiration.value_or(end), end);
        membership.IsRenewed = true;
        membership.SubscribedUntil = end;
        membership.HasKeptWelcome = false;
    };
    if (VipMembership membership = Data().Of(type); membership.Expiration >= end) {
        if (membership.IsRenewed && membership.SubscribedUntil == end) return false;
        subscribe(membership);
        _data->GetValue()->Set(type, membership);
        return false;
    }
    // Each of the player's devices learns of the membership from its own store. The grant has the same ID on all of them, so that the reward for
    // joining is given only once.
    Grant grant(fmt::format("circle:{}:{}", Engine::EnumText(type), end.ToText()));
    bool isWelcomed = grant.IsNew() && !Data().Of(type).HasKeptWelcome;
    Join(type, IsActive(type) || Data().Of(type).IsRenewed, isWelcomed, subscribe);
    return true;
}

bool VipManager::IsSubscribed(VipType type) const { return Data().Of(type).SubscribedUntil > TimerUtils::UtcNow(); }

void VipManager::Revoke(VipType type, const Orvo::DateTime& end) {
    VipMembership membership = Data().Of(type);
    Orvo::DateTime now = std::min(end, TimerUtils::UtcNow());
    if (membership.Expiration == end) membership.Expiration = std::clamp(membership.BoughtUntil.value_or(now), now, end);
    if (membership.SubscribedUntil == end) membership.SubscribedUntil = now;
    membership.HasKeptWelcome = true;
    _data->GetValue()->Set(type, membership);
    Review();
}

void VipManager::SetAwaited(VipType type, bool isAwaited) {
    if (isAwaited ? _awaited.insert(type).second : _awaited.erase(type) > 0) VipChanged.Dispatch();
}

void VipManager::EndRenewal(VipType type) {
    VipMembership membership = Data().Of(type);
    if (std::exchange(membership.IsRenewed, false)) _data->GetValue()->Set(type, membership);
}

void VipManager::Join(VipType type, bool wasMember, bool isWelcomed, const std::function<void(VipMembership&)>& change) {
    if (Grant::Claiming aside; !wasMember) TryClaimDailyReward(type);  // claims the days that are left from an earlier membership
    VipMembership membership = Data().Of(type);
    change(membership);
    if (!wasMember) {
        bool isRealTime = membership.IsRenewed && !IsClockBehind(*membership.Expiration);
        Orvo::DateTime now = isRealTime ? TimerUtils::UtcNow() : _clock.SteadyNow();
        if (!membership.IsRenewed) _clock.Begin(now);
        // Makes today's reward available at once, unless it was claimed before an interruption of the membership.
        membership.LastClaim = std::max(membership.LastClaim, std::optional(now - days(1)));
        membership.PaidUpTo.reset();
        membership.Since = now;
        membership.DaysTaken = 0;
    }
    _data->GetValue()->Set(type, membership);
    const VipTierPreset* preset = Preset(type);
    Reward welcome = !wasMember && isWelcomed && preset && preset->PurchaseReward ? preset->PurchaseReward->TryGenerateReward(true) : nullptr;
    if (Grant::Unpacking part; welcome) Claim(welcome, type, VipRewardClaimKind::Purchase, 0);
    Review();
}

// Reminders

void VipManager::RegisterVipWindowOpened() {
    if (GetHighestActiveType() == VipType::None) _reminder.StartTimer(_config->ReminderInterval);
    ShowReminder();
}

void VipManager::ShowReminder() {
    bool isDue =
        Orvo::TimeSpan(_config->ReminderInterval) > Orvo::TimeSpan::zero() && GetHighestActiveType() == VipType::None && !_reminder.IsRunning();
    if (_reminderNotification) _reminderNotification->SetOwnNotificationEnabled(isDue);
}

// Start and end

Engine::Task<> VipManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    for (VipType type : VIP_TYPES) {
        auto end = [this, type] { return IsPermanent(type) ? std::nullopt : std::optional(TimerUtils::Now() + RemainingTime(type)); };
        _moments.emplace_back(GetActiveTimerID(type), end, Engine::Action<>(this, &VipManager::Refresh));
        auto month = [this, type]() -> std::optional<Orvo::DateTime> {
            const auto& last = Data().Of(type).LastMonthlyClaim;
            if (!IsPermanent(type) || !last) return std::nullopt;
            return Period::Since(PurchaseDuration()).EndFor(*last).ToLocal();
        };
        _moments.emplace_back(GetMonthlyClaimTimerID(type), month, Engine::Action<>(this, &VipManager::Refresh));
    }
    _midnight.emplace(Orvo::DateTimeKind::Utc, Engine::Action<>(this, &VipManager::Refresh));
    _data->Replaced.AddListener({this, &VipManager::Review});
    _reminder.Enable();
    _reminder.SignalOnTimerStateChange.AddListener({this, &VipManager::OnReminderTimer});
    Refresh();
    co_return;
}

void VipManager::Review() {
    for (auto& timer : _moments) timer.StartForNextMoment();
    Refresh();
}

// If several tiers raise the maximum of the same currency, their bonuses are added.
void VipManager::Refresh() {
    _clock.Follow();
    std::map<Orvo::Currencies::CurrencyDefinitionRegenInt*, int> addedMaximum;
    for (const auto& tier : _config->Tiers) {
        if (tier && tier->EnergyCurrency) addedMaximum[tier->EnergyCurrency.Get()] += IsActive(tier->Type) ? tier->AdditionalMaxEnergy : 0;
    }
    for (const auto& [currency, amount] : addedMaximum) currency->SetRegenMax(currency->BaseRegenMax() + amount);
    if (_claimNotification) {
        _claimNotification->SetOwnNotificationEnabled(
            std::ranges::any_of(VIP_TYPES, [this](VipType type) { return GetDaysUnclaimed(type) > 0 || MonthlyClaimAvailable(type); }));
    }
    ShowReminder();
    VipChanged.Dispatch();
}

void VipManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    _moments.clear();
    _reminder.Dispose();
}

void VipManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<IVipStatus>();
}
void VipManager::UnregisterService() {
    UnregisterAs<IVipStatus>();
    ALoadableServiceManager::UnregisterService();
}

// The reward of VIP offers

Reward VipRewardDefinition::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const {
    auto reward = std::make_shared<VipRewardInstance>();
    reward->VipType = _vipType;
    reward->DurationMode = _durationMode;
    return reward;
}

bool VipRewardInstance::IsOwned() const {
    auto* vip = AGame::Service<VipManager>();
    return vip && (DurationMode == VipDurationMode::Permanent ? vip->IsPermanent(VipType) : vip->IsActive(VipType) || vip->IsAwaited(VipType));
}

bool VipRewardClaimer::CanClaim(const VipRewardInstance& reward) const {
    auto* vip = AGame::Service<VipManager>();
    return vip && !vip->IsPermanent(reward.VipType);
}
bool VipRewardClaimer::Claim(VipRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) {
    return AGame::Service<VipManager>()->TryHandleVipPurchase(reward.VipType, reward.DurationMode);
}

void VipTierPreset::Describe(Engine::TypeBuilder<VipTierPreset>& type) {
    using Self = VipTierPreset;
    type.Field("vipType", &Self::Type);
    type.Fields<&Self::DailyReward, &Self::PurchaseReward, &Self::MonthlyReward, &Self::EnergyCurrency>();
    type.Field<&Self::AdditionalMaxEnergy>().Between(0, 100'000);
    type.Fields<&Self::Offer, &Self::PermanentOffer>();
    type.Field<&Self::MaxUnclaimedDays>().Between(1, 365);
    type.Field<&Self::QuickPatrolRewardMultiplier>().Between(1, 10);
    type.Field<&Self::QuickPatrolBonusIntervals>().Between(0, 1000);
    type.Fields<&Self::LifetimeLook, &Self::TimedLook>();
    type.Saved("DailyRewardBundle", &Self::DailyReward);
    type.Saved("PurchaseRewardBundle", &Self::PurchaseReward);
    type.Saved("MonthlyRewardBundle", &Self::MonthlyReward);
    type.Saved("AdditionalMaxEnergy", &Self::AdditionalMaxEnergy).Between(0, 100'000);
    type.Saved("Offer", &Self::Offer);
    type.Saved("PermanentOffer", &Self::PermanentOffer);
    type.Saved("MaxUnclaimedDays", &Self::MaxUnclaimedDays).Between(1, 365);
    type.Saved("QuickPatrolRewardMultiplier", &Self::QuickPatrolRewardMultiplier).Between(1, 10);
    type.Saved("QuickPatrolBonusIntervals", &Self::QuickPatrolBonusIntervals).Between(0, 1000);
}
void VipConfig::Describe(Engine::TypeBuilder<VipConfig>& type) {
    using Self = VipConfig;
    type.Field<&Self::Tiers>();
    type.Field("duration", &Self::VipDuration);
    type.Field<&Self::ReminderInterval>();
    type.Saved("VipDuration", &Self::VipDuration);
    type.Saved("ReminderTime", &Self::ReminderInterval);
}
void VipSO::Describe(Engine::TypeBuilder<VipSO>& type) {
    for (int tier = 0; tier < 2; ++tier) {
        std::string name = tier == 0 ? "Basic" : "Premium";
        auto moment = [&](std::string key, std::optional<Orvo::DateTime> VipMembership::* when) {
            type.Saved(
                key, [=](const VipSO& save) { return save._memberships[tier].*when; },
                [=](VipSO& save, std::optional<Orvo::DateTime> value) { save._memberships[tier].*when = value; });
        };
        moment("Member" + name + "Since", &VipMembership::Since);
        moment("Last" + name + "RewardClaimed", &VipMembership::LastClaim);
        moment("Paid" + name + "UpTo", &VipMembership::PaidUpTo);
        moment("Next" + name + "SubscriptionExpiration", &VipMembership::Expiration);
        moment("Last" + name + "MonthlyRewardClaimed", &VipMembership::LastMonthlyClaim);
        moment(name + "SubscribedUntil", &VipMembership::SubscribedUntil);
        moment(name + "BoughtUntil", &VipMembership::BoughtUntil);
        type.Saved(
            "Taken" + name + "Days", [=](const VipSO& save) { return save._memberships[tier].DaysTaken; },
            [=](VipSO& save, int count) { save._memberships[tier].DaysTaken = std::max(count, 0); });
        auto mark = [&](std::string key, bool VipMembership::* is) {
            type.Saved(
                key, [=](const VipSO& save) { return save._memberships[tier].*is; },
                [=](VipSO& save, bool value) { save._memberships[tier].*is = value; });
        };
        mark("Permanent" + name, &VipMembership::IsPermanent);
        mark("Renewed" + name, &VipMembership::IsRenewed);
        mark("KeptWelcomeOf" + name, &VipMembership::HasKeptWelcome);
    }
}
void VipManager::Describe(Engine::TypeBuilder<VipManager>& type) {
    using Self = VipManager;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_data>().Needed();
    type.Field<&Self::_config>().Needed();
    type.Fields<&Self::_claimNotification, &Self::_reminderNotification>();
}
void VipRewardInstance::Describe(Engine::TypeBuilder<VipRewardInstance>& type) {
    type.SaveName("VipRewInst").Base<ARewardInstance>();
    type.Saved("vip", &VipRewardInstance::VipType);
    type.Saved("dur", &VipRewardInstance::DurationMode);
}
void VipRewardDefinition::Describe(Engine::TypeBuilder<VipRewardDefinition>& type) {
    type.SaveName("VipRewPres").Base<ARewardPreset>();
    type.Both("vip", &VipRewardDefinition::_vipType);
    type.Both("dur", &VipRewardDefinition::_durationMode);
}
static const Engine::Reviewed<VipTierPreset> reviewedTier([](const VipTierPreset& tier, Engine::AssetReview& review) {
    if (!tier.DailyReward) review.Report("Members get no daily reward. Set one, such as data/vip/friendDaily.", "dailyReward");
});
static const Engine::Described<VipDataVariable, VipRewardClaimer> described;

}  // namespace Entities::Vip
