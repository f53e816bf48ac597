#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/features/FeatureWindowController.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/vip/VipManager.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::Localization {
class ATimeFormatter;
class LocalizeStringEvent;
}
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
class RewardInstanceDisplayController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
class TimeSpanDisplay;
}

namespace Entities::Vip {

// The context of the window: the place from which it was opened, for analytics of purchases.
struct VIPWindowContext {
    std::string LocationID = "vip";
};

// The window with all tiers. Another component may also add a tier, such as a variant that only some players see.
class VipWindowController : public Entities::Features::FeatureWindowController<VIPWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<VipWindowController>& type);

protected:
    void PrepareToOpenWindow(const VIPWindowContext& context) override;
    void OnWindowOpening() override;
    void OnDestroy() override;
    Orvo::Core::Param DefaultContext() const override { return VIPWindowContext(); }

private:
    void ShowSubscription();
    void ShowAdsRemoved(bool hasRemoveAds) { Orvo::View::SetToggle(_hasNoAdsPurchasedToggle, hasRemoveAds); }

    Orvo::View::ToggleRef _hasNoAdsPurchasedToggle;
    Orvo::View::ToggleRef _subscriptionToggle;  // off for members, who would gain nothing from it
    Orvo::Purchasing::ProductID _subscription;
    VipType _subscriptionType = VipType::Premium;
};

// Applies the look of the player's membership of a tier, also if it has ended and only unclaimed days are left.
class VipVisualStateDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VipVisualStateDisplay>& type);

protected:
    void OnShow() override;

private:
    void Refresh();

    Vip::VipType _vipType = VipType::Basic;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDefinition> _notPurchasedLook;
    Orvo::VisualPresets::VisualSwitcherBundle _visuals;
};

// Shows one tier of the membership: its benefits, the remaining time, and the days that can be claimed.
class VipMembershipDisplay : public Orvo::View::AViewBehaviour {
public:
    enum class MembershipState { NotPurchased = 0, Monthly = 1, Permanent = 2 };
    static void Describe(Engine::TypeBuilder<VipMembershipDisplay>& type);
    void SetLocationID(const std::string& id);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void ShowRewards(const VipTierPreset& preset);
    void ShowDuration(Orvo::TimeSpan duration) const;
    void OnClaimClicked();
    void OnMonthlyClaimClicked();

    Vip::VipType _vipType = VipType::Basic;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
    Orvo::View::ToggleRef _dailyClaimAvailableToggle, _monthlyClaimAvailableToggle;
    Engine::Ref<Engine::Button> _claimButton, _monthlyClaimButton;
    Orvo::View::TextRef _daysUnclaimed;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timeLeft;
    Orvo::View::ToggleRef _nextDayToggle, _nextMonthToggle;  // on while the player waits for the next reward
    Engine::Ref<Orvo::Timer::SimpleTimerView> _nextDay, _nextMonth;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _oneTimeRewardDisplay, _dailyRewardDisplay, _monthlyRewardDisplay;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _daysTogetherDisplay;  // all daily rewards of a timed membership together
    std::vector<Engine::Ref<Orvo::Timer::TimeSpanDisplay>> _purchaseDurationDisplays;  // the duration of a timed membership
    // Texts with this duration as {TIME}.
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _paramLocalizeString;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offerController, _permanentOfferController;
};

}  // namespace Entities::Vip
