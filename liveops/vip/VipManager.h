#pragma once

#include <array>
#include <deque>
#include <functional>

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/equipment/IVipStatus.h"
#include "liveops/offers/IBaseOffer.h"

namespace Entities::Vip {

enum class VipType { None = 0, Basic = 1, Premium = 2 };
enum class VipDurationMode { Timed = 0, Permanent = 1 };
enum class VipMembershipState { NotPurchased = 0, Active = 1, ClaimAvailable = 2 };
enum class VipRewardClaimKind { Daily = 0, Monthly = 1, Purchase = 2 };
inline constexpr VipType VIP_TYPES[] = {VipType::Basic, VipType::Premium};

// What a tier of the membership brings.
class VipTierPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<VipTierPreset>& type);

    VipType Type = VipType::None;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> DailyReward;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> PurchaseReward;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> MonthlyReward;  // for members for good
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionRegenInt> EnergyCurrency;
    int AdditionalMaxEnergy = 0;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> Offer;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> PermanentOffer;
    int MaxUnclaimedDays = 30;  // of a member for good
    float QuickPatrolRewardMultiplier = 1;
    int QuickPatrolBonusIntervals = 0;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDefinition> LifetimeLook, TimedLook;  // of who is a member for good, or for a time
};

// Moments are in UTC; none means never.
struct VipMembership {
    int MostDaysLeft() const;  // until it ends

    std::optional<Orvo::DateTime> Since;
    std::optional<Orvo::DateTime> Expiration;
    std::optional<Orvo::DateTime> LastClaim;
    int DaysTaken = 0;
    std::optional<Orvo::DateTime> PaidUpTo;  // whatever the clock said since
    std::optional<Orvo::DateTime> LastMonthlyClaim;
    bool IsPermanent = false;
    bool IsRenewed = false;  // by a subscription of which nobody has said that it is over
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

class VipDataVariable : public Orvo::Saving::TellsWhenReplaced<Orvo::Saving::APersistentTreeVariable<VipSO>> {};

// The circle of the watch: members get something each day, more energy, and what others offer them. A membership lasts for a time or for
// good. Days wait until they are taken.
class VipManager : public Orvo::Loader::ALoadableServiceManager<VipManager>, public IVipStatus {
public:
    static void Describe(Engine::TypeBuilder<VipManager>& type);

    bool IsActive(VipType type) const;
    bool IsBasicActive() const override { return IsActive(VipType::Basic); }
    bool IsPremiumActive() const override { return IsActive(VipType::Premium); }
    VipType GetHighestActiveType() const;
    bool IsPermanent(VipType type) const { return Data().Of(type).IsPermanent; }
    VipMembershipState GetMembershipState(VipType type) const;
    Orvo::TimeSpan RemainingTime(VipType type) const;  // none for a member for good
    Orvo::TimeSpan PurchaseDuration() const { return _vipDuration; }
    // What a patrol that is bought brings to a member, in patrols.
    float GetQuickPatrolRewardMultiplier() const;
    int GetQuickPatrolBonusIntervals() const;
    std::string GetActiveTimerID(VipType type) const;

    int GetDaysUnclaimed(VipType type) const;
    bool HasDayTomorrow(VipType type) const;  // in UTC, where no day waits
    Orvo::Rewards::Reward GenerateDailyRewards(VipType type, int days) const;  // none without days
    bool MonthlyClaimAvailable(VipType type) const;
    std::string GetMonthlyClaimTimerID(VipType type) const;  // runs until then
    // All days that wait.
    bool TryClaimDailyReward(VipType type);
    bool TryClaimMonthlyReward(VipType type);

    // Called by the reward that an offer gives. Refused to who is a member for good.
    bool TryHandleVipPurchase(VipType type, VipDurationMode mode = VipDurationMode::Timed);
    // Something that renews itself, such as a subscription, has him belong to it until then. Who has longer keeps that.
    // When he comes back after that time, and it has been renewed meanwhile, he was a member all along.
    bool HoldUntil(VipType type, const Orvo::DateTime& end);
    void EndRenewal(VipType type) { SetRenewed(type, false); }
    const VipTierPreset* Preset(VipType type) const;

    // The player has seen what members get. He isn't reminded of it for a while.
    void RegisterVipWindowOpened();

    // After anything of the above may have changed.
    Orvo::Utils::SafeSignal<> VipChanged;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    const VipSO& Data() const { return *_data->GetValue(); }
    void SetRenewed(VipType type, bool isRenewed);
    void Join(VipType type, bool wasMember, bool isWelcomed, const std::function<void(VipMembership&)>& change);
    bool Claim(const Orvo::Rewards::Reward& reward, VipType type, VipRewardClaimKind kind, int days);
    void Refresh();
    void Review();  // when a membership or a month may end at another moment than before
    void OnReminderTimer(Orvo::Timer::TimerState state) { ShowReminder(); }
    void ShowReminder();

    Engine::Ref<VipDataVariable> _data;
    std::vector<Engine::Ref<VipTierPreset>> _tiers;
    Orvo::DataStructures::UTimeSpan _vipDuration{std::chrono::days(30)};
    Orvo::DataStructures::UTimeSpan _reminderInterval;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _claimNotification, _reminderNotification;
    std::deque<Orvo::Timer::MomentTimer> _moments;  // wake it; what counts are those that are saved
    std::optional<Orvo::Timer::MidnightTimer> _midnight;
    Orvo::Timer::TimerHandler _reminder{"VipReminderTimer"};
};

struct VipRewardClaimedEvent : Orvo::Core::IEvent {
    Vip::VipType VipType = VipType::None;
    VipRewardClaimKind ClaimKind = VipRewardClaimKind::Daily;
    int DaysClaimed = 0;
    Orvo::Rewards::Reward Reward;
};

// What an offer for a membership gives.
class VipRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<VipRewardInstance>& type);
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<VipRewardInstance>(*this); }
    // A month doesn't add to a month that runs: it only begins anew.
    bool IsOwned() const override;
    Vip::VipType VipType = VipType::Basic;
    VipDurationMode DurationMode = VipDurationMode::Timed;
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
