#pragma once

#include <array>
#include <deque>
#include <functional>
#include <set>

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/equipment/IVipStatus.h"
#include "liveops/offers/IBaseOffer.h"
#include "services/Fwd.h"

namespace Entities::Vip {

enum class VipType { None = 0, Basic = 1, Premium = 2 };
enum class VipDurationMode { Timed = 0, Permanent = 1 };
enum class VipMembershipState { NotPurchased = 0, Active = 1, ClaimAvailable = 2 };
enum class VipRewardClaimKind { Daily = 0, Monthly = 1, Purchase = 2 };

// The context of the window with all tiers.
struct VIPWindowContext {
    static void Describe(Engine::TypeBuilder<VIPWindowContext>& type);

    std::string LocationID = "vip";             // the place from which the window was opened, for analytics of purchases
    Vip::VipType VipType = Vip::VipType::None;  // the tier to show first, if the window has several pages
};
inline constexpr VipType VIP_TYPES[] = {VipType::Basic, VipType::Premium};

// The benefits of a membership tier.
class VipTierPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<VipTierPreset>& type);

    VipType Type = VipType::None;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> DailyReward;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> PurchaseReward;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> MonthlyReward;  // the reward for each month of a permanent membership
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionRegenInt> EnergyCurrency;
    int AdditionalMaxEnergy = 0;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> Offer;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> PermanentOffer;
    int MaxUnclaimedDays = 30;  // how many unclaimed daily rewards a permanent member can collect
    float QuickPatrolRewardMultiplier = 1;
    int QuickPatrolBonusIntervals = 0;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDefinition> LifetimeLook, TimedLook;  // the look of permanent and of timed members
};

// The tiers and durations of memberships. Remote data can change the durations.
class VipConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<VipConfig>& type);
    std::vector<Engine::Ref<VipTierPreset>> Tiers;
    Orvo::DataStructures::UTimeSpan VipDuration{std::chrono::days(30)};
    Orvo::DataStructures::UTimeSpan ReminderInterval;
};

// The player's membership of one tier. Times are in UTC, by the server's clock; nullopt means never.
struct VipMembership {
    // Returns the end of a timed membership.
    std::optional<Orvo::DateTime> End() const { return std::max(Expiration, SubscribedUntil); }
    // Returns the time until which daily rewards are paid: now, or an earlier end.
    Orvo::DateTime PaidTime(const Orvo::DateTime& now) const { return IsPermanent ? now : std::min(now, End().value_or(Orvo::DateTime())); }

    std::optional<Orvo::DateTime> Expiration;       // end of what was bought for gems
    std::optional<Orvo::DateTime> SubscribedUntil;  // end of what is paid by a subscription
    std::optional<Orvo::DateTime> LastClaim;
    std::optional<Orvo::DateTime> LastMonthlyClaim;
    std::string Store;  // name of the store in which the player has subscribed
    bool IsPermanent = false;
    bool ExpectsRenewal = false;  // no store has reported the end of the last subscription, so it may still be renewed
    bool HasKeptWelcome = false;  // the player has kept the welcome reward of a refunded subscription, so the next one doesn't include any
};

class VipSO : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<VipSO>& type);
    void WriteDefaults() override { _memberships = {}; }
    const VipMembership& Of(VipType type) const { return _memberships[type == VipType::Premium ? 1 : 0]; }
    void Set(VipType type, const VipMembership& membership);

private:
    std::array<VipMembership, 2> _memberships;
};

class VipDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<VipSO>> {};

// Manages VIP memberships, which players know as the circle. Members get a daily reward, more energy, and bonuses of other features. A membership
// is timed or permanent. Daily rewards are kept until they are claimed.
class VipManager : public Orvo::Loader::ALoadableServiceManager<VipManager, Orvo::Timer::ITimerManager, Orvo::Currencies::ICurrencyManager>,
                   public IVipStatus {
public:
    static void Describe(Engine::TypeBuilder<VipManager>& type);

    bool IsActive(VipType type) const;
    bool IsBasicActive() const override { return IsActive(VipType::Basic); }
    bool IsPremiumActive() const override { return IsActive(VipType::Premium); }
    VipType GetHighestActiveType() const;
    bool IsPermanent(VipType type) const { return Data().Of(type).IsPermanent; }
    VipMembershipState GetMembershipState(VipType type) const;
    Orvo::TimeSpan RemainingTime(VipType type) const;  // of a timed membership; zero if there is none
    Orvo::TimeSpan PurchaseDuration() const {
        return std::clamp<Orvo::TimeSpan>(_config->VipDuration, std::chrono::days(1), std::chrono::days(3650));
    }
    // Return the bonuses for members who buy the reward of a patrol: the factor of the reward, and the number of additional intervals.
    float GetQuickPatrolRewardMultiplier() const;
    int GetQuickPatrolBonusIntervals() const;
    std::string GetActiveTimerID(VipType type) const;

    int GetDaysUnclaimed(VipType type) const;
    bool HasDayTomorrow(VipType type) const;  // true if no day can be claimed now, but one after the next midnight (UTC)
    Orvo::Rewards::Reward GenerateDailyRewards(VipType type, int days) const;  // null if days is less than 1
    bool MonthlyClaimAvailable(VipType type) const;
    static constexpr const char* ClaimTimerID = "VipClaimTimer";  // runs until the next daily reward
    std::string GetMonthlyClaimTimerID(VipType type) const;       // runs until the next monthly reward
    // Claims the rewards of all available days.
    bool TryClaimDailyReward(VipType type);
    bool TryClaimMonthlyReward(VipType type);

    // Makes the player a member when the player claims the reward of a VIP offer. Returns false for permanent members.
    bool TryHandleVipPurchase(VipType type, VipDurationMode mode = VipDurationMode::Timed);

    // Makes the player a member until `end`, because a subscription in `store` pays for it. If the player has paid without a gap since the last known
    // end, it is renewed. Otherwise its daily rewards begin at `paidSince`, but at most 30 days before `end`. `paidSince` is null if it is unknown.
    void Subscribe(VipType type, const Orvo::DateTime& end, const std::optional<Orvo::DateTime>& paidSince = {}, const std::string& store = "");
    // Returns whether a subscription pays for the membership now, on any of the player's devices.
    bool IsSubscribed(VipType type) const;
    // Returns whether the membership already contains a subscription until `end`, and no store has reported its end.
    bool IsSubscribedUntil(VipType type, const Orvo::DateTime& end) const {
        return Data().Of(type).ExpectsRenewal && Data().Of(type).SubscribedUntil >= end;
    }
    // Handles the store's report that the subscription ends at `end`. `reported` is the end that this device has reported before. If `end` is earlier, the
    // store has refunded the subscription, and the membership is shortened. What was bought for gems is kept.
    void EndSubscription(VipType type, const Orvo::DateTime& reported, const Orvo::DateTime& end);
    // Returns whether the last subscription was in another store than `store`, and may still be renewed there.
    bool MayRunInOtherStore(VipType type, const std::string& store) const { return Data().Of(type).ExpectsRenewal && Data().Of(type).Store != store; }
    // Sets whether the player may have paid for a subscription that hasn't begun yet. Meanwhile, the same membership isn't sold for gems.
    void SetAwaited(VipType type, bool isAwaited);
    bool IsAwaited(VipType type) const { return _awaitedTypes.contains(type); }
    const VipTierPreset* Preset(VipType type) const;
    // Returns the look of such members, or null if there is none.
    const Orvo::VisualPresets::VisualPresetBundle* GetVisualBundle(VipType type, VipDurationMode mode) const;

    // Call this when the player has seen the benefits. Delays the next reminder.
    void RegisterVipWindowOpened();

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void OnDestroy() override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    const VipSO& Data() const { return *_data->GetValue(); }
    int DaysUnclaimedAt(const Orvo::DateTime& time, VipType type) const;
    std::optional<Orvo::DateTime> NextMonthlyClaim(VipType type) const;
    void ExtendMembership(VipType type, bool wasMember, Orvo::DateTime begin, bool isWelcomed, const std::function<void(VipMembership&)>& change);
    bool Claim(const Orvo::Rewards::Reward& reward, VipType type, VipRewardClaimKind kind, int days);
    void CorrectFutureDates(VipType type);
    void Refresh();
    void Review();  // called when a membership or a month may end at another time than before
    void ListenTo(Orvo::EngineGameServices::ABackend& backend);
    void OnReminderTimer(Orvo::Timer::TimerState state) { ShowReminder(); }
    void ShowReminder();

    Engine::Ref<VipDataVariable> _data;
    Engine::Ref<VipConfig> _config;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _claimNotification;         // the badge for daily rewards
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _monthlyClaimNotification;  // the badge for monthly rewards
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _reminderNotification;
    std::set<VipType> _awaitedTypes;
    std::deque<Orvo::Timer::MomentTimer> _moments;  // timers that call Refresh when a membership ends or a reward becomes available
    Orvo::Timer::TimerHandler _reminder{"VipReminderTimer"};
};

struct VipRewardClaimedEvent : Orvo::Core::IEvent {
    Vip::VipType VipType = VipType::None;
    VipRewardClaimKind ClaimKind = VipRewardClaimKind::Daily;
    int DaysClaimed = 0;
    Orvo::Rewards::Reward Reward;
};

// A membership that was bought or paid by a subscription. Claim windows don't show it, because the window of the offer shows the new membership.
class VipRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IHiddenRewardInstance, public Orvo::Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<VipRewardInstance>& type);
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<VipRewardInstance>(*this); }
    // A timed membership counts as owned while the player is a member, because another one would begin now instead of extending the current one. It
    // also does while a subscription to it is awaited.
    bool IsOwned() const override;
    Vip::VipType VipType = VipType::Basic;
    VipDurationMode DurationMode = VipDurationMode::Timed;
    std::optional<Orvo::DateTime> SubscribedUntil;  // null if the membership isn't paid by a subscription
    std::optional<Orvo::DateTime> PaidSince;        // since when the player has paid without a gap; null if unknown
    std::string Store;                              // name of the store in which the player has subscribed
    // Older versions read and save this instead of PaidSince. After its first month, a subscription is renewed.
    bool IsRenewal() const { return SubscribedUntil && PaidSince < *SubscribedUntil - std::chrono::days(31); }
    void ReadRenewal(bool isRenewal) { PaidSince = isRenewal ? std::nullopt : SubscribedUntil; }
};
class VipRewardDefinition : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<VipRewardDefinition>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const override;

private:
    VipType _vipType = VipType::Basic;
    VipDurationMode _durationMode = VipDurationMode::Timed;
};
class VipRewardClaimer : public Orvo::Rewards::ARewardClaimer<VipRewardInstance> {
protected:
    bool CanClaim(const VipRewardInstance& reward) const override;
    bool Claim(VipRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) override;
};

}  // namespace Entities::Vip
