/*
 * Manages the basic and the premium membership: until when they are paid for, which daily and
 * monthly rewards are due, and which bonuses apply. A purchase arrives as a reward, which
 * VipRewardClaimer passes to TryHandleVipPurchase or Subscribe, and both change the saved
 * membership through ExtendMembership. Changes are made to a copy of the membership and written
 * back as a whole with VipSO::Set, which notifies nobody. So purchases and claims are followed by
 * Review, which restarts the timers and then lets Refresh update currency limits, notifications
 * and listeners. Dates are kept in the time of the backend, and converted to the device clock just
 * for the timers.
 */
#include "liveops/vip/VipManager.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/cloud/backend/ABackend.h"

namespace Entities::Vip {

using Orvo::Core::AGame;
using Orvo::EngineGameServices::ABackend;
using Orvo::Rewards::Grant;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::Reward;
using std::chrono::days;

// Returns the next midnight in UTC, when members get a new daily reward.
static Orvo::DateTime NextMidnight() { return Orvo::Timer::TimerUtils::GetNextCycleExpiration(ABackend::Now(), days(1)); }

// Replaces the whole membership, so callers start from a copy of the current one. Any type but
// Premium goes to slot 0, even None, which is why purchases of None are turned away earlier.
// VipSO::Describe relies on the same order of the slots.
void VipSO::Set(VipType type, const VipMembership& membership) {
    _memberships[type == VipType::Premium ? 1 : 0] = membership;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Skips empty entries of the list. If two tiers have the same type, the first one counts. Returns
// null if there is none.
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
    // A membership without an end compares as less than any time, so it is inactive. One that ends
    // exactly now is inactive too.
    return membership.IsPermanent || membership.End() > ABackend::Now();
}

VipType VipManager::GetHighestActiveType() const {
    if (IsPremiumActive()) return VipType::Premium;
    return IsBasicActive() ? VipType::Basic : VipType::None;
}

// Unclaimed days come first, so an expired membership still reports ClaimAvailable until its last
// days are collected.
VipMembershipState VipManager::GetMembershipState(VipType type) const {
    if (GetDaysUnclaimed(type) > 0) return VipMembershipState::ClaimAvailable;
    return IsActive(type) ? VipMembershipState::Active : VipMembershipState::NotPurchased;
}

// Never negative: an end that passed an hour ago gives zero, just like a missing end.
Orvo::TimeSpan VipManager::RemainingTime(VipType type) const {
    auto end = Data().Of(type).End();
    return end ? std::max(*end - ABackend::Now(), Orvo::TimeSpan::zero()) : Orvo::TimeSpan::zero();
}

// Active tiers multiply each other's effect: 1.5 and 2 give 3. The bonus intervals below are added
// instead, so 2 and 3 give 5.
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

// LoadRoutine creates the timers under these IDs, so whoever looks one up has to use the same
// functions.
std::string VipManager::GetActiveTimerID(VipType type) const { return fmt::format("VipActiveTimer_{}", Engine::EnumText(type)); }
std::string VipManager::GetMonthlyClaimTimerID(VipType type) const { return fmt::format("VipMonthlyClaimTimer_{}", Engine::EnumText(type)); }

// Counts the midnights since the last claim, up to the end of the membership.
int VipManager::DaysUnclaimedAt(const Orvo::DateTime& time, VipType type) const {
    constexpr int mostInSaves = 366;
    const VipMembership& membership = Data().Of(type);
    // Without a last claim there is no day to count from. ExtendMembership sets one when a
    // membership begins.
    if (!membership.LastClaim) return 0;
    Orvo::TimeSpan end = membership.PaidTime(time).ticks;
    // Only the last claim is rounded down to its midnight first. A claim on Monday at 22:00, seen
    // on Tuesday at 01:00, is 25 hours after Monday's midnight and gives 1 day, although just 3
    // hours have passed. Seen on Monday at 23:00, it gives 0.
    auto count = std::chrono::floor<days>(end - std::chrono::floor<days>(membership.LastClaim->ticks)).count();
    const VipTierPreset* preset = Preset(type);
    // A permanent membership collects at most MaxUnclaimedDays: with a limit of 7, ten missed days
    // give 7. A timed one has a much higher limit, so that paid days aren't lost. The lower limit
    // of 0 covers a last claim that lies in the future.
    return static_cast<int>(std::clamp<std::int64_t>(count, 0, membership.IsPermanent && preset ? preset->MaxUnclaimedDays : mostInSaves));
}

int VipManager::GetDaysUnclaimed(VipType type) const { return DaysUnclaimedAt(ABackend::Now(), type); }

// Repeats the count for the next midnight. If the membership ends before then, no day is added and
// the result is false.
bool VipManager::HasDayTomorrow(VipType type) const {
    return IsActive(type) && GetDaysUnclaimed(type) == 0 && DaysUnclaimedAt(NextMidnight(), type) > 0;
}

// Generates the reward once per day instead of multiplying it, so each day can turn out
// differently. Null tells TryClaimDailyReward that there is nothing to claim.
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
    int unclaimedDays = GetDaysUnclaimed(type);
    Reward reward = GenerateDailyRewards(type, unclaimedDays);
    if (!reward) return false;
    VipMembership before = Data().Of(type), after = before;
    // After the end of a membership, this stores the end and not the current time. If the
    // membership ran out on the 10th and the player claims on the 12th, a renewal that reaches
    // back can still count the 11th and the 12th.
    after.LastClaim = before.PaidTime(ABackend::Now());
    // Stored before the reward is granted, because Claim refreshes everything and announces an
    // event, and listeners would otherwise still see the same days as unclaimed. If the claim
    // fails, the earlier membership is put back.
    _data->GetValue()->Set(type, after);
    if (Claim(reward, type, VipRewardClaimKind::Daily, unclaimedDays)) return true;
    _data->GetValue()->Set(type, before);
    return false;
}

// A timed membership has no monthly reward. A permanent one without an earlier claim is due now;
// otherwise one purchase duration after the last claim. With 30 days, a claim on 1 March makes the
// next one due on 31 March.
std::optional<Orvo::DateTime> VipManager::NextMonthlyClaim(VipType type) const {
    const VipMembership& membership = Data().Of(type);
    if (!membership.IsPermanent) return std::nullopt;
    return membership.LastMonthlyClaim ? *membership.LastMonthlyClaim + PurchaseDuration() : ABackend::Now();
}

bool VipManager::MonthlyClaimAvailable(VipType type) const {
    const VipTierPreset* preset = Preset(type);
    auto next = NextMonthlyClaim(type);
    return next && preset && preset->MonthlyReward && *next <= ABackend::Now();
}

// Works like the daily claim, with the same way back on failure, but missed months don't add up.
// The next period starts at the time of the claim, so claiming ten days late moves the following
// rewards by ten days.
bool VipManager::TryClaimMonthlyReward(VipType type) {
    if (!MonthlyClaimAvailable(type)) return false;
    Reward reward = Preset(type)->MonthlyReward->TryGenerateReward(true);
    VipMembership before = Data().Of(type), after = before;
    after.LastMonthlyClaim = ABackend::Now();
    _data->GetValue()->Set(type, after);
    if (reward && Claim(reward, type, VipRewardClaimKind::Monthly, 0)) return true;
    _data->GetValue()->Set(type, before);
    return false;
}

bool VipManager::Claim(const Reward& reward, VipType type, VipRewardClaimKind kind, int days) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    Orvo::Rewards::ClaimMetaData metaData = std::make_shared<Orvo::Rewards::FlyInClaimMetaData>();
    // Shows the whole welcome reward in a window, because flying coins would be hidden behind the window of the chest.
    if (kind == VipRewardClaimKind::Purchase) metaData = std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>();
    // On false, nothing was announced or refreshed, and the caller has to restore what it stored
    // beforehand.
    if (!claimer || !claimer->TryClaim(reward, std::move(metaData))) return false;
    Orvo::Core::Announce("A reward of a membership was claimed", VipRewardClaimedEvent{{}, type, kind, days, reward});
    Review();
    return true;
}

bool VipManager::TryHandleVipPurchase(VipType type, VipDurationMode mode) {
    if (type == VipType::None || IsPermanent(type)) return false;
    Orvo::DateTime now = ABackend::Now();
    // A purchase during an active membership only extends it: no second welcome reward, and no new
    // first day. Restored purchases get no welcome reward either.
    ExtendMembership(type, IsActive(type), now, !Grant::IsRestoring(), [&](VipMembership& membership) {
        if (mode == VipDurationMode::Permanent) {
            membership.IsPermanent = true;
            // Starts the first monthly period at the purchase. Without this date, NextMonthlyClaim
            // would make a reward due immediately.
            membership.LastMonthlyClaim = now;
        } else {
            // Counts from now and doesn't add to the remaining time. With a duration of 30 days
            // and 10 days left, the membership then lasts 30 days, not 40. A later end that is
            // already saved is kept.
            membership.Expiration = std::max(membership.Expiration, std::optional(now + PurchaseDuration()));
        }
    });
    return true;
}

void VipManager::Subscribe(VipType type, const Orvo::DateTime& end, const std::optional<Orvo::DateTime>& paidSince, const std::string& store) {
    if (type == VipType::None) return;
    const VipMembership& before = Data().Of(type);
    // If the start of the paid period is known, it must connect to the saved end without a gap.
    // Otherwise the saved expectation of a renewal decides.
    bool isRenewal = paidSince ? paidSince <= before.SubscribedUntil : before.ExpectsRenewal;
    // Lets a subscription that is reported late give the days already paid for, but goes back no
    // further than 30 days before its end. If it was paid from day 0 to day 365 and is reported on
    // day 340, it begins on day 335. Without a known start it begins now.
    Orvo::DateTime now = ABackend::Now(), begin = std::min(now, std::max(paidSince.value_or(now), end - days(30)));
    // HasKeptWelcome is set when a subscription was cut short. It withholds the welcome reward
    // from the next one, and is then cleared.
    ExtendMembership(type, IsActive(type) || isRenewal, begin, !Grant::IsRestoring() && !before.HasKeptWelcome, [&](VipMembership& membership) {
        // A report that arrives late with an earlier end can't shorten the subscription.
        membership.SubscribedUntil = std::max(membership.SubscribedUntil, std::optional(end));
        membership.Store = store;
        membership.ExpectsRenewal = true;
        membership.HasKeptWelcome = false;
    });
}

bool VipManager::IsSubscribed(VipType type) const { return Data().Of(type).SubscribedUntil > ABackend::Now(); }

void VipManager::EndSubscription(VipType type, const Orvo::DateTime& reported, const Orvo::DateTime& end) {
    VipMembership membership = Data().Of(type);
    if (membership.SubscribedUntil != reported) return;  // another device has reported a later end
    membership.ExpectsRenewal = false;
    // Shortens only a period that is still running. If day 30 was reported and the subscription
    // turns out to have ended on day 10, then on day 12 the saved end becomes day 10. After day 30
    // there would be nothing left to take back.
    if (end < reported && reported > ABackend::Now()) {
        membership.SubscribedUntil = end;
        membership.HasKeptWelcome = true;
    }
    _data->GetValue()->Set(type, membership);
    Review();
}

void VipManager::SetAwaited(VipType type, bool isAwaited) {
    // Notifies listeners only if the set has really changed, so repeated calls are harmless.
    // VipRewardInstance::IsOwned treats an awaited timed membership as owned.
    if (isAwaited ? _awaitedTypes.insert(type).second : _awaitedTypes.erase(type) > 0) VipChanged.Dispatch();
}

void VipManager::ExtendMembership(VipType type, bool wasMember, Orvo::DateTime begin, bool isWelcomed,
                                  const std::function<void(VipMembership&)>& change) {
    if (Grant::Claiming separateClaim; !wasMember) TryClaimDailyReward(type);  // claims the days that are left from an earlier membership
    // Copied after the claim above, which stores a new LastClaim. An earlier copy would overwrite
    // it, and the same days could be claimed twice.
    VipMembership membership = Data().Of(type);
    change(membership);
    // Makes the reward of the first day available at once, unless it was claimed before an interruption of the membership.
    if (!wasMember) membership.LastClaim = std::max(membership.LastClaim, std::optional(membership.PaidTime(begin) - days(1)));
    _data->GetValue()->Set(type, membership);
    const VipTierPreset* preset = Preset(type);
    Reward welcome = !wasMember && isWelcomed && preset && preset->PurchaseReward ? preset->PurchaseReward->TryGenerateReward(true) : nullptr;
    // The membership is already stored here, and stays even if the welcome reward can't be
    // claimed.
    if (Grant::Unpacking part; welcome) Claim(welcome, type, VipRewardClaimKind::Purchase, 0);
    // Needed even though Claim reviews as well, because many extensions come without a welcome
    // reward.
    Review();
}

// For players without a membership, opening the window starts the waiting time again, which hides
// the reminder until the timer has run out.
void VipManager::RegisterVipWindowOpened() {
    if (GetHighestActiveType() == VipType::None) _reminder.StartTimer(_config->ReminderInterval);
    ShowReminder();
}

// An interval of zero turns the reminder off entirely.
void VipManager::ShowReminder() {
    bool isDue =
        Orvo::TimeSpan(_config->ReminderInterval) > Orvo::TimeSpan::zero() && GetHighestActiveType() == VipType::None && !_reminder.IsRunning();
    if (_reminderNotification) _reminderNotification->SetOwnNotificationEnabled(isDue);
}

Engine::Task<> VipManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // Each timer gets a function instead of a fixed time, so that Review can ask for the next
    // moment again after a purchase or claim has moved it.
    auto refreshAt = [this](std::string timerID, Orvo::Timer::MomentTimer::NextMoment next) {
        _moments.emplace_back(std::move(timerID), std::move(next), Engine::Action<>(this, &VipManager::Refresh));
    };
    refreshAt(ClaimTimerID, [] { return ABackend::ToDeviceClock(NextMidnight()); });
    for (VipType type : VIP_TYPES) {
        // A permanent membership has no moment at which it ends, so its timer gets none.
        refreshAt(GetActiveTimerID(type), [this, type] { return ABackend::ToDeviceClock(IsPermanent(type) ? std::nullopt : Data().Of(type).End()); });
        refreshAt(GetMonthlyClaimTimerID(type), [this, type] { return ABackend::ToDeviceClock(NextMonthlyClaim(type)); });
    }
    // The backend may become available later than this manager, so the listener is added once it
    // exists.
    AGame::WhenService<ABackend>().Then({this, &VipManager::ListenTo});
    _data->Replaced.AddListener({this, &VipManager::Review});
    _reminder.Enable();
    _reminder.SignalOnTimerStateChange.AddListener({this, &VipManager::OnReminderTimer});
    Refresh();
    co_return;
}

// If a reward was claimed in the future, the clock was ahead. A membership that was also bought then is moved back, so that it lasts as long as it was
// paid for.
void VipManager::CorrectFutureDates(VipType type) {
    // While the time is uncertain, correct dates could look wrong, and paid time would be cut.
    if (!ABackend::IsNowCertain()) return;
    VipMembership membership = Data().Of(type);
    Orvo::DateTime now = ABackend::Now(), latestEnd = now + PurchaseDuration();
    // One day of tolerance keeps small clock differences from counting as errors. A missing date
    // is never wrong.
    auto isWrong = [&](const std::optional<Orvo::DateTime>& claim) { return claim > now + days(1); };
    if (membership.IsPermanent && (isWrong(membership.LastClaim) || isWrong(membership.LastMonthlyClaim))) {
        membership.LastClaim = membership.LastMonthlyClaim = now;
    } else if (!membership.IsPermanent && isWrong(membership.LastClaim) && membership.Expiration > latestEnd) {
        // Moves both dates by the same amount, and must come before Expiration is overwritten.
        // With a duration of 30 days and today as day 10, a purchase made when the clock showed
        // day 110 ends on day 140. The latest possible end is day 40, so a claim on day 110 moves
        // back by 100 to day 10.
        membership.LastClaim = *membership.LastClaim - (*membership.Expiration - latestEnd);
        membership.Expiration = latestEnd;
    } else {
        // Leaves without storing, so that a refresh doesn't mark unchanged data for saving.
        return;
    }
    _data->GetValue()->Set(type, membership);
}

void VipManager::ListenTo(ABackend& backend) { backend.ServerTimeCorrected.AddListener({this, &VipManager::Review}); }

// To be called whenever saved dates or the server time change. Refresh alone would leave the
// timers waiting for the old moments.
void VipManager::Review() {
    for (auto& timer : _moments) timer.StartForNextMoment();
    Refresh();
}

// If several tiers raise the maximum of the same currency, their bonuses are added.
void VipManager::Refresh() {
    // Comes first, because everything below depends on the corrected dates.
    for (VipType type : VIP_TYPES) CorrectFutureDates(type);
    std::map<Orvo::Currencies::CurrencyDefinitionRegenInt*, int> addedMaximum;
    for (const auto& tier : _config->Tiers) {
        // Inactive tiers add 0 instead of being skipped, so that their currency is still in the
        // map and loses the bonus when a membership ends. With a base of 100 and bonuses of 20 and
        // 30, the maximum is 150 with both tiers, and 120 once the second has expired.
        if (tier && tier->EnergyCurrency) addedMaximum[tier->EnergyCurrency.Get()] += IsActive(tier->Type) ? tier->AdditionalMaxEnergy : 0;
    }
    // Starts from the base value each time, so repeated refreshes don't pile up bonuses.
    for (const auto& [currency, amount] : addedMaximum) currency->SetRegenMax(currency->BaseRegenMax() + amount);
    auto showIfAny = [](const auto& notification, const auto& isAvailable) {
        if (notification) notification->SetOwnNotificationEnabled(std::ranges::any_of(VIP_TYPES, isAvailable));
    };
    showIfAny(_claimNotification, [this](VipType type) { return GetDaysUnclaimed(type) > 0; });
    showIfAny(_monthlyClaimNotification, [this](VipType type) { return MonthlyClaimAvailable(type); });
    ShowReminder();
    // Sent last, so that listeners find limits and notifications up to date.
    VipChanged.Dispatch();
}

void VipManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    // The timers hold callbacks to this object, so they must not outlive it.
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

// Only describes the membership; it begins when the reward is claimed. SubscribedUntil stays
// empty, which makes the claimer treat the reward as a single purchase.
Reward VipRewardDefinition::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const {
    auto reward = std::make_shared<VipRewardInstance>();
    reward->VipType = _vipType;
    reward->DurationMode = _durationMode;
    return reward;
}

// A timed membership doesn't count as owning the permanent one, so a member can still upgrade.
bool VipRewardInstance::IsOwned() const {
    auto* vip = AGame::Service<VipManager>();
    return vip && (DurationMode == VipDurationMode::Permanent ? vip->IsPermanent(VipType) : vip->IsActive(VipType) || vip->IsAwaited(VipType));
}

// A subscription is accepted even from a permanent member, so that its dates are recorded. A
// single purchase would bring such a member nothing.
bool VipRewardClaimer::CanClaim(const VipRewardInstance& reward) const {
    auto* vip = AGame::Service<VipManager>();
    return vip && (reward.SubscribedUntil || !vip->IsPermanent(reward.VipType));
}
bool VipRewardClaimer::Claim(VipRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) {
    // Relies on CanClaim having been asked first, since the service isn't checked here.
    auto& vip = *AGame::Service<VipManager>();
    if (!reward.SubscribedUntil) return vip.TryHandleVipPurchase(reward.VipType, reward.DurationMode);
    vip.Subscribe(reward.VipType, *reward.SubscribedUntil, reward.PaidSince, reward.Store);
    return true;
}

void VipTierPreset::Describe(Engine::TypeBuilder<VipTierPreset>& type) {
    using Self = VipTierPreset;
    type.Field("vipType", &Self::Type);
    type.Fields<&Self::DailyReward, &Self::PurchaseReward, &Self::MonthlyReward, &Self::EnergyCurrency>();
    type.BothCapitalized<&Self::AdditionalMaxEnergy>().Between(0, 100'000);
    type.BothCapitalized<&Self::Offer, &Self::PermanentOffer>();
    // Stays below the 366 days that DaysUnclaimedAt allows for timed memberships.
    type.BothCapitalized<&Self::MaxUnclaimedDays>().Between(1, 365);
    // At least 1, so that a membership can't reduce the rewards.
    type.BothCapitalized<&Self::QuickPatrolRewardMultiplier>().Between(1, 10);
    type.BothCapitalized<&Self::QuickPatrolBonusIntervals>().Between(0, 1000);
    type.Fields<&Self::LifetimeLook, &Self::TimedLook>();
    // These names lead to the same three fields as above, so rewards stored under either name are
    // found.
    type.Saved("DailyRewardBundle", &Self::DailyReward);
    type.Saved("PurchaseRewardBundle", &Self::PurchaseReward);
    type.Saved("MonthlyRewardBundle", &Self::MonthlyReward);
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
    // The index matches the slots in VipSO::Set. The names become part of the saved keys, such as
    // LastBasicRewardClaimed, so changing them would lose the progress of players.
    for (int tier = 0; tier < 2; ++tier) {
        std::string name = tier == 0 ? "Basic" : "Premium";
        auto save = [&]<class T>(std::string key, T VipMembership::* member) {
            // The functions are called after this loop has ended, so they copy the tier and the
            // member pointer instead of referring to them.
            type.Saved(
                key, [=](const VipSO& save) { return save._memberships[tier].*member; },
                [=](VipSO& save, T value) { save._memberships[tier].*member = std::move(value); });
        };
        save("Last" + name + "RewardClaimed", &VipMembership::LastClaim);
        save("Next" + name + "SubscriptionExpiration", &VipMembership::Expiration);
        save("Last" + name + "MonthlyRewardClaimed", &VipMembership::LastMonthlyClaim);
        save(name + "SubscribedUntil", &VipMembership::SubscribedUntil);
        save("StoreOf" + name, &VipMembership::Store);
        save("Permanent" + name, &VipMembership::IsPermanent);
        save("Renewed" + name, &VipMembership::ExpectsRenewal);
        save("KeptWelcomeOf" + name, &VipMembership::HasKeptWelcome);
    }
}
void VipManager::Describe(Engine::TypeBuilder<VipManager>& type) {
    using Self = VipManager;
    type.Base<ABaseServiceManager>();
    // Data and configuration are used without null checks throughout the manager. The
    // notifications are optional, and are checked before use.
    type.Field<&Self::_data>().Needed();
    type.Field<&Self::_config>().Needed();
    type.Fields<&Self::_claimNotification, &Self::_monthlyClaimNotification, &Self::_reminderNotification>();
}
void VipRewardInstance::Describe(Engine::TypeBuilder<VipRewardInstance>& type) {
    type.SaveName("VipRewInst").Base<ARewardInstance>();
    type.Saved("vip", &VipRewardInstance::VipType);
    type.Saved("dur", &VipRewardInstance::DurationMode);
    type.Saved("until", &VipRewardInstance::SubscribedUntil);
    type.Saved("renewal", &VipRewardInstance::IsRenewal, &VipRewardInstance::ReadRenewal);
    type.Saved("since", &VipRewardInstance::PaidSince);
    type.Saved("store", &VipRewardInstance::Store);
}
void VipRewardDefinition::Describe(Engine::TypeBuilder<VipRewardDefinition>& type) {
    type.SaveName("VipRewPres").Base<ARewardPreset>();
    type.Both("vip", &VipRewardDefinition::_vipType);
    type.Both("dur", &VipRewardDefinition::_durationMode);
}
// GenerateDailyRewards returns null for such a tier, so its members could never claim a day.
static const Engine::Reviewed<VipTierPreset> reviewedTier([](const VipTierPreset& tier, Engine::AssetReview& review) {
    if (!tier.DailyReward) review.Report("Members get no daily reward. Set one, such as data/vip/friendDaily.", "dailyReward");
});
static const Engine::Described<VipDataVariable, VipRewardClaimer> described;

}  // namespace Entities::Vip
