#pragma once

#include <array>

#include "engine/ui/Button.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/OfferManager.h"
#include "services/Fwd.h"

namespace Entities::DailyPass {

constexpr int DaysInWeek = 7;

// Saves the running week of daily rewards. The first week begins on the day on which the player unlocks the pass.
class DailyRewardsSO : public Orvo::Saving::APersistentSaveRoot {
public:
    struct Day {
        bool IsBasicClaimed = false;
        bool IsPremiumClaimed = false;
        bool HasLoggedIn = false;
    };
    static void Describe(Engine::TypeBuilder<DailyRewardsSO>& type);

    std::string PassUid;
    std::optional<Orvo::DateTime> Week;  // the local midnight at the start of the week
    bool PremiumUnlocked = false;
    std::array<Day, DaysInWeek> Days;

    void SetChanged() { SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame); }
};

class DailyRewardsDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<DailyRewardsSO>> {};

struct RewardDayDefinition {
    static void Describe(Engine::TypeBuilder<RewardDayDefinition>& type);
    Orvo::Rewards::GeneratorRecord BasicReward{nullptr};
    Orvo::Rewards::GeneratorRecord PremiumReward{nullptr};
};

// ClaimableForHc is a missed day that the player can buy back (HC stands for hard currency).
enum class DayState { Future = 0, Claimed = 1, Claimable = 2, ClaimableForHc = 3 };

// Seven days, each with a reward for logging in and a premium reward for owners of the week's pass. Missed days can be bought until the week ends.
class DailyRewardsManager : public Orvo::Loader::ALoadableServiceManager<DailyRewardsManager, Orvo::Timer::ITimerManager,
                                                                         Orvo::UniversalOffers::OfferManager, Orvo::News::INewsFeed> {
public:
    static void Describe(Engine::TypeBuilder<DailyRewardsManager>& type);

    int Today() const;  // the day of the running week, from 0 to 6
    bool PremiumUnlocked() const { return Data().PremiumUnlocked; }
    DayState BasicState(int day) const;
    DayState PremiumState(int day) const;
    const RewardDayDefinition* Rewards(int day) const { return day >= 0 && day < std::ssize(_days) ? &_days[day] : nullptr; }
    bool IsAnyRewardClaimable() const;
    static constexpr const char* ResetTimerID = "WeekResetTimer";  // runs until the next week begins

    const Orvo::Currencies::CurrencyAmount& MissedDayPrice() const { return _missedDayPrice; }
    // Claims the available rewards of the day. If the player didn't log in on that day, takes the price first.
    Engine::Task<bool> TryClaimRewards(Engine::Component& buyer, int day, Engine::Ref<Engine::Selectable> button);

    Orvo::Utils::SafeSignal<> AvailableRewardsChanged;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    DailyRewardsSO& Data() const { return *_data->GetValue(); }
    int DaysSinceStart() const;  // negative if the week starts in the future, because the clock was ahead
    bool IsInFuture(int day) const;
    void OnNewDay();
    void StartWeek();
    void ListenTo(Orvo::EngineGameServices::ABackend& backend);
    Orvo::Rewards::Reward Leftovers() const;
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);
    void NotifyChanged();
    bool Claim(int day);

    Engine::Ref<DailyRewardsDataVariable> _data;
    std::vector<RewardDayDefinition> _days;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    Orvo::Currencies::CurrencyAmount _missedDayPrice;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> _premiumOffer;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notification;
    std::string _claimSound;  // played when the player claims a day
    std::optional<Orvo::Timer::MomentTimer> _nextDay, _weekEnd;
};

struct DailyPassClaimEvent : Orvo::Core::IEvent {
    std::string PassUID;
    bool IsPremium = false;
    Orvo::Rewards::Reward Rewards;
    int DayNumber = 1;
    Orvo::Currencies::CurrencyAmount CurrencySpent;
};

class DailyRewardItemDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DailyRewardItemDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void ShowRewards();
    void OnClicked();

    int _day = 0;
    Orvo::View::TextRef _dayText;
    Engine::Ref<Engine::Button> _button;
    // _signState shows the state of the reward that the next click would claim.
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _basicState, _premiumState, _signState;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _basicReward, _premiumReward;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _missedDayPrice;
    Engine::Task<bool> _claim;
};

}  // namespace Entities::DailyPass
