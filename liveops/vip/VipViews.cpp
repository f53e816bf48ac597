/*
 * Shows the VIP tiers in a window, lets players claim rewards there, and makes memberships usable
 * as requirements and visible to analytics. The manager holds all state: the widgets read it when
 * they appear and again whenever VipChanged fires, and the claim buttons only call the manager.
 * The window itself handles what concerns no single tier, such as the starting page, the
 * subscription and removed ads, while each VipMembershipDisplay fills in its own tier from the
 * preset. Services are looked up at each use, and most widgets are optional, so a layout can leave
 * them out.
 */
#include "engine/tasks/Task.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollRect.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/features/FeatureWindowController.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/ScrollSnapView.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/vip/VipManager.h"
#include "services/ads/IAds.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/ProductID.h"

namespace Entities::Vip {

// The window with all tiers. Another component may also add a tier, such as a variant that only some players see.
class VipWindowController : public Entities::Features::FeatureWindowController<VIPWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<VipWindowController>& type);

protected:
    void PrepareToOpenWindow(const VIPWindowContext& context) override;
    void OnWindowOpening() override;
    // This context has the location "vip" and no tier. PageOf finds no display for None in a usual
    // layout, so the window then starts at page 0.
    Orvo::Core::Param DefaultContext() const override { return VIPWindowContext(); }

private:
    int PageOf(VipType type) const;
    void ShowSubscription();
    void OnSubscriptionStatus(const Orvo::Purchasing::SubscriptionStatus&) { ShowSubscription(); }
    void ShowAdsRemoved(bool hasRemoveAds) { Orvo::View::SetToggle(_hasNoAdsPurchasedToggle, hasRemoveAds); }

    Engine::Ref<Orvo::CustomUI::ScrollSnapView> _scrollSnap;  // optional, for windows that show each tier on its own page
    Orvo::View::ToggleRef _hasNoAdsPurchasedToggle;
    Orvo::View::ToggleRef _subscriptionToggle;          // off for members, who would gain nothing from it, unless they have the subscription
    Orvo::View::ToggleRef _needlessSubscriptionToggle;  // on if a permanent member continues to pay for the subscription
    Orvo::View::ToggleRef _endedSubscriptionToggle;     // on if the player has ended the subscription, and has paid for the current month
    Orvo::View::ToggleRef _otherStoreToggle;            // on if the player may still pay for a subscription in another store
    Orvo::Purchasing::ProductID _subscription;
    // This has to be the tier that _subscription pays for. ShowSubscription takes the status from
    // the product but the membership from this tier, and combines both in its toggles.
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
    // The states of the layout, which differ from VipMembershipState: there is none for unclaimed
    // days. Monthly stands for every timed membership, whatever its configured duration.
    enum class MembershipState { NotPurchased = 0, Monthly = 1, Permanent = 2 };
    static void Describe(Engine::TypeBuilder<VipMembershipDisplay>& type);
    // Inside this class, the method hides the enum of the same name, so the type has to be written
    // as Vip::VipType here.
    Vip::VipType VipType() const { return _vipType; }
    void SetLocationID(const std::string& id);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void ShowRewards(const VipTierPreset& preset);
    void ShowValues(const VipTierPreset& preset, Orvo::TimeSpan duration) const;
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
    // Texts in which {TIME} is the duration of a timed membership.
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _paramLocalizeString;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offerController, _permanentOfferController;
};

using Orvo::Core::AGame;

// Passes the location on before the window opens, so that the offers of all tiers have it by the
// time the player can buy.
void VipWindowController::PrepareToOpenWindow(const VIPWindowContext& context) {
    FeatureWindowController::PrepareToOpenWindow(context);
    for (auto* tier : GetObject().GetComponentsInChildren<VipMembershipDisplay>(true)) tier->SetLocationID(context.LocationID);
    // PageOf uses _scrollSnap without a check, so windows without pages have to leave here.
    if (!_scrollSnap) return;
    _scrollSnap->SetStartingPage(PageOf(context.VipType));
    _scrollSnap->GoToPage(_scrollSnap->StartingPage(), false);
}

// Returns the page that contains the tier, or 0.
int VipWindowController::PageOf(VipType type) const {
    const auto* scroll = _scrollSnap->GetComponent<Engine::ScrollRect>();
    if (!scroll || !scroll->Content()) return 0;
    const auto& pages = scroll->Content()->GetObject().Children();
    // Takes the first page with at least one display of the tier, however deeply it is nested. If
    // the first page holds Basic and the second Premium, then Premium gives 1. A tier without a
    // page gives 0, so the window still opens at an existing page.
    auto found = std::ranges::find_if(pages, [type](const auto& page) {
        return std::ranges::count(page->template GetComponentsInChildren<VipMembershipDisplay>(true), type, &VipMembershipDisplay::VipType) > 0;
    });
    return found == pages.end() ? 0 : static_cast<int>(found - pages.begin());
}

void VipWindowController::OnWindowOpening() {
    WindowController::OnWindowOpening();
    // The listeners are added before ShowSubscription is called below. They report later changes
    // only, so that call is needed to show the present state.
    if (auto* vip = AGame::Service<VipManager>()) {
        vip->RegisterVipWindowOpened();
        ListenWhileOpen(vip->VipChanged, {this, &VipWindowController::ShowSubscription});
    }
    // Both signals matter: the offer depends on whether the store knows the product, and the other
    // toggles depend on the status of the subscription.
    if (auto* store = AGame::Service<Orvo::Purchasing::IPurchasingManager>()) {
        ListenWhileOpen(store->OnStateChange(), {this, &VipWindowController::ShowSubscription});
        ListenWhileOpen(store->OnSubscriptionStatusChanged(), {this, &VipWindowController::OnSubscriptionStatus});
    }
    ShowSubscription();
    auto* ads = AGame::Service<Orvo::Adverts::IAds>();
    // Only the toggle for removed ads needs this service, so it comes last. Without the service,
    // that toggle keeps the state of the layout.
    if (!ads) return;
    ListenWhileOpen(ads->HasRemoveAdsChangeSignal, {this, &VipWindowController::ShowAdsRemoved});
    ShowAdsRemoved(ads->HasRemoveAds());
}

// Shows the subscription if the store sells it and the player isn't a member. Also shows a running subscription, so that the player can manage it.
void VipWindowController::ShowSubscription() {
    auto* vip = AGame::Service<VipManager>();
    auto* store = AGame::Service<Orvo::Purchasing::IPurchasingManager>();
    // Without a store there is no status and no product, so all four toggles below are turned off.
    auto status = store ? store->GetSubscriptionStatus(_subscription.ID()) : std::nullopt;
    bool isRunning = status && status->IsActive;
    // A running subscription isn't offered again. Without the manager, the player counts as a
    // non-member. For example, a player who is a member by gems and has no subscription gets false
    // for both values, and the subscription is hidden.
    bool isOffered = !isRunning && store && store->GetProduct(_subscription.ID()) && !(vip && vip->IsActive(_subscriptionType));
    Orvo::View::SetToggle(_subscriptionToggle, isRunning || isOffered);
    Orvo::View::SetToggle(_endedSubscriptionToggle, isRunning && !status->WillRenew());
    // Doesn't ask for isRunning, because a status that will renew costs the player money even if
    // it isn't active at the moment.
    Orvo::View::SetToggle(_needlessSubscriptionToggle, status && status->WillRenew() && vip && vip->IsPermanent(_subscriptionType));
    // isOffered is only true if there is a store, which is why the pointer is used without another
    // check. An example is a membership that has ended on this device while the store it was
    // bought in hasn't reported the end: the subscription is offered here, together with this
    // warning.
    Orvo::View::SetToggle(_otherStoreToggle, isOffered && vip && vip->MayRunInOtherStore(_subscriptionType, store->GetStoreName(_subscription.ID())));
}

void VipVisualStateDisplay::OnShow() {
    AViewBehaviour::OnShow();
    // The listener only lasts while the object is shown. Changes made while it was hidden are
    // caught up by the Refresh below.
    if (auto* vip = AGame::Service<VipManager>()) ListenWhileShown(vip->VipChanged, {this, &VipVisualStateDisplay::Refresh});
    Refresh();
}

void VipVisualStateDisplay::Refresh() {
    auto* vip = AGame::Service<VipManager>();
    if (!vip) return;
    // Active and ClaimAvailable both pass this line, so the look is taken from the kind of
    // membership and not from whether it is still running.
    if (vip->GetMembershipState(_vipType) == VipMembershipState::NotPurchased) return _visuals.ApplyPresets(_notPurchasedLook.Get());
    _visuals.ApplyPresets(vip->GetVisualBundle(_vipType, vip->IsPermanent(_vipType) ? VipDurationMode::Permanent : VipDurationMode::Timed));
}

void VipMembershipDisplay::SetLocationID(const std::string& id) {
    // Either offer may be missing from the layout, and an offer may have no OfferDisplay on its
    // object. Those are skipped.
    for (const auto& offer : {_offerController, _permanentOfferController}) {
        auto* display = offer ? offer->GetObject().GetComponent<Orvo::UniversalOffers::OfferDisplay>() : nullptr;
        if (display) display->SetLocationID(id);
    }
}

void VipMembershipDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    // The buttons are connected here and not in OnShow, which can run repeatedly for the same
    // object and would add the listeners again each time.
    if (_claimButton) _claimButton->Clicked.AddListener({this, &VipMembershipDisplay::OnClaimClicked});
    if (_monthlyClaimButton) _monthlyClaimButton->Clicked.AddListener({this, &VipMembershipDisplay::OnMonthlyClaimClicked});
}

void VipMembershipDisplay::OnShow() {
    AViewBehaviour::OnShow();
    auto* vip = AGame::Service<VipManager>();
    const VipTierPreset* preset = vip ? vip->Preset(_vipType) : nullptr;
    // Everything below relies on this check, including ShowRewards, which uses the manager without
    // testing it.
    if (!preset) return;
    ListenWhileShown(vip->VipChanged, {this, &VipMembershipDisplay::Refresh});
    if (_offerController) _offerController->SetDefinition(preset->Offer.Get());
    if (_permanentOfferController) _permanentOfferController->SetDefinition(preset->PermanentOffer.Get());
    // Only Refresh is repeated when the membership changes. The rewards and values come from the
    // preset and the config, so they are filled in once per showing.
    Refresh();
    ShowRewards(*preset);
    ShowValues(*preset, vip->PurchaseDuration());
}

// Sets the parameters of texts, because remote data can change all of these values.
void VipMembershipDisplay::ShowValues(const VipTierPreset& preset, Orvo::TimeSpan duration) const {
    for (const auto& display : _purchaseDurationDisplays) {
        if (display) display->UpdateTime(duration);
    }
    // The formatter is optional. Without it, the general format for time spans is used.
    std::string time = _timeFormatter ? _timeFormatter->Format(duration)
                                      : Orvo::Utils::DateTimeHelper::ToFormattedString(duration, Orvo::Utils::TimeDisplayFormat::HighestTwo);
    // Each text gets all three parameters, whichever of them it contains. The names have to match
    // the placeholders listed in Describe.
    for (const auto& text : _paramLocalizeString) {
        if (!text) continue;
        text->SetParameterValue("TIME", time);
        text->SetParameterValue("ENERGY", std::to_string(preset.AdditionalMaxEnergy));
        // Keeps three significant digits and drops trailing zeros: 1.5 gives "1.5", 2 gives "2",
        // and 1.333 gives "1.33".
        text->SetParameterValue("PATROLS", fmt::format("{:.3g}", preset.QuickPatrolRewardMultiplier));
    }
}

void VipMembershipDisplay::ShowRewards(const VipTierPreset& preset) {
    // Clears the display first, because the rewards of an earlier showing may still be in it. If
    // the tier has no such reward, the display is left as it is.
    auto show = [](const auto& display, const auto& generator) {
        if (!display || !generator) return;
        display->CleanDisplay();
        display->DisplayRewardGenerator(*generator);
    };
    show(_oneTimeRewardDisplay, preset.PurchaseReward);
    show(_dailyRewardDisplay, preset.DailyReward);
    show(_monthlyRewardDisplay, preset.MonthlyReward);
    auto* vip = AGame::Service<VipManager>();
    // The cast drops a started day: 30 days give 30, and 36 hours give 1. PurchaseDuration is
    // limited to between 1 and 3650 days, so the count is at least 1, below which
    // GenerateDailyRewards returns null, and it fits an int.
    Orvo::Rewards::Reward rewardOfAllDays = vip->GenerateDailyRewards(_vipType, static_cast<int>(vip->PurchaseDuration() / std::chrono::days(1)));
    ShowReward(_daysTogetherDisplay, rewardOfAllDays);
}

void VipMembershipDisplay::Refresh() {
    auto* vip = AGame::Service<VipManager>();
    if (!vip) return;
    using enum MembershipState;
    // Activity is tested first, so a timed membership that has ended shows NotPurchased. The lines
    // below don't depend on this state, and its unclaimed days can still be claimed.
    if (_state) _state->ApplyState(!vip->IsActive(_vipType) ? NotPurchased : vip->IsPermanent(_vipType) ? Permanent : Monthly);
    int days = vip->GetDaysUnclaimed(_vipType);
    Orvo::View::SetToggle(_dailyClaimAvailableToggle, days > 0);
    // The number only appears from two days on: 3 gives "×3", while for 1 the toggle says enough.
    Orvo::View::SetText(_daysUnclaimed, days > 1 ? fmt::format("×{}", days) : "");
    Orvo::View::SetToggle(_monthlyClaimAvailableToggle, vip->MonthlyClaimAvailable(_vipType));
    // Only a timed membership has an end to count down to.
    if (_timeLeft) _timeLeft->SetTimerID(vip->IsPermanent(_vipType) ? "" : vip->GetActiveTimerID(_vipType));
    // HasDayTomorrow is false while a day can be claimed, so this toggle and the one for available
    // days are never on together. Both are off if there is nothing to claim now or after the next
    // midnight.
    Orvo::View::SetToggle(_nextDayToggle, vip->HasDayTomorrow(_vipType));
    // Daily rewards of all tiers share one timer, whereas the monthly timer below has an ID for
    // each tier.
    if (_nextDay) _nextDay->SetTimerID(VipManager::ClaimTimerID);
    // Timed members have no monthly reward to wait for, so the membership has to be permanent.
    Orvo::View::SetToggle(_nextMonthToggle, vip->IsPermanent(_vipType) && !vip->MonthlyClaimAvailable(_vipType));
    if (_nextMonth) _nextMonth->SetTimerID(vip->GetMonthlyClaimTimerID(_vipType));
}

// The result isn't used, and nothing is redrawn here. The display changes when the manager signals
// VipChanged.
void VipMembershipDisplay::OnClaimClicked() {
    if (auto* vip = AGame::Service<VipManager>()) vip->TryClaimDailyReward(_vipType);
}
void VipMembershipDisplay::OnMonthlyClaimClicked() {
    if (auto* vip = AGame::Service<VipManager>()) vip->TryClaimMonthlyReward(_vipType);
}

namespace {

using AVipActiveRequirement = Orvo::Unlockables::AServiceRequirement<VipManager, &VipManager::VipChanged>;
struct AnyVipActiveRequirement : AVipActiveRequirement {
    static void Describe(Engine::TypeBuilder<AnyVipActiveRequirement>& type) { type.SaveName("VIPActCond").Base<ABoolRequirement>(); }
    // Any tier is enough here, unlike in the requirements below, which ask for a particular one.
    bool IsMet(const VipManager& vip) const override { return vip.GetHighestActiveType() != VipType::None; }
};
struct VipBasicActiveRequirement : AVipActiveRequirement {
    static void Describe(Engine::TypeBuilder<VipBasicActiveRequirement>& type) { type.SaveName("VIPBasicActCond").Base<ABoolRequirement>(); }
    bool IsMet(const VipManager& vip) const override { return vip.IsBasicActive(); }
};
struct VipPremiumActiveRequirement : AVipActiveRequirement {
    static void Describe(Engine::TypeBuilder<VipPremiumActiveRequirement>& type) { type.SaveName("VIPPremiumActCond").Base<ABoolRequirement>(); }
    bool IsMet(const VipManager& vip) const override { return vip.IsPremiumActive(); }
};
struct VipPremiumPermanentActiveRequirement : AVipActiveRequirement {
    static void Describe(Engine::TypeBuilder<VipPremiumPermanentActiveRequirement>& type) {
        type.SaveName("VIPPremiumPermanentActCond").Base<ABoolRequirement>();
    }
    // Needs no test of IsActive, because a permanent membership has no end:
    // VipMembership::PaidTime returns the present time for it.
    bool IsMet(const VipManager& vip) const override { return vip.IsPermanent(VipType::Premium); }
};

using namespace Orvo::Analytics;
class VipAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<VipRewardClaimedEvent>([this](const VipRewardClaimedEvent& event) {
            // Indexed by the value of VipRewardClaimKind, so the order has to be that of the enum:
            // Monthly is 1 and gives "monthly". A new kind needs an entry here too.
            static constexpr const char* kinds[] = {"daily", "monthly", "purchase"};
            bool isPurchase = event.ClaimKind == VipRewardClaimKind::Purchase;
            // Only the reward that comes with a purchase counts as paid. Daily and monthly rewards
            // are logged as free, although they follow from a membership.
            auto earned = LogEconomyEarn(Analytics(), "vip", isPurchase ? ClaimMethod::IAP : ClaimMethod::Free)
                              .SourceId(event.VipType == VipType::Basic ? "basic" : "premium")
                              .SourceDetail(kinds[static_cast<int>(event.ClaimKind)])
                              .ParamReward(event.Reward);
            // One claim can cover several days but is logged as one event. Claiming 3 days
            // together gives the number 3, not three entries. The other kinds have no day count.
            if (event.ClaimKind == VipRewardClaimKind::Daily) earned.DayNumber(event.DaysClaimed);
        });
    }
};
const Engine::Described<VipAnalyticsModule> analytics;

}  // namespace

void VipMembershipDisplay::Describe(Engine::TypeBuilder<VipMembershipDisplay>& type) {
    using Self = VipMembershipDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_vipType, &Self::_dailyClaimAvailableToggle, &Self::_monthlyClaimAvailableToggle, &Self::_claimButton,
                &Self::_monthlyClaimButton, &Self::_daysUnclaimed, &Self::_timeLeft, &Self::_nextDayToggle, &Self::_nextMonthToggle, &Self::_nextDay,
                &Self::_nextMonth>();
    type.Field<&Self::_state>().Shows<MembershipState>();
    // These names are given explicitly because they differ from those of the members. Renaming a
    // member therefore doesn't change them.
    type.Field("oneTimeReward", &Self::_oneTimeRewardDisplay);
    type.Field("dailyReward", &Self::_dailyRewardDisplay);
    type.Field("monthlyReward", &Self::_monthlyRewardDisplay);
    type.Field("daysTogether", &Self::_daysTogetherDisplay);
    type.Fields<&Self::_purchaseDurationDisplays, &Self::_timeFormatter>();
    // ShowValues sets exactly these three parameters, so a new placeholder has to be added in both
    // places.
    type.Field<&Self::_paramLocalizeString>().Placeholders({"TIME", "ENERGY", "PATROLS"});
    type.Field("offer", &Self::_offerController);
    type.Field("permanentOffer", &Self::_permanentOfferController);
}
void VIPWindowContext::Describe(Engine::TypeBuilder<VIPWindowContext>& type) {
    type.Fields<&VIPWindowContext::LocationID, &VIPWindowContext::VipType>();
}
void VipWindowController::Describe(Engine::TypeBuilder<VipWindowController>& type) {
    // Within the class, the bare name of the template means the base with VIPWindowContext, so its
    // argument isn't repeated.
    type.Base<FeatureWindowController>();
    type.Field<&VipWindowController::_scrollSnap>();
    type.Fields<&VipWindowController::_hasNoAdsPurchasedToggle, &VipWindowController::_subscriptionToggle,
                &VipWindowController::_needlessSubscriptionToggle, &VipWindowController::_endedSubscriptionToggle,
                &VipWindowController::_otherStoreToggle, &VipWindowController::_subscription, &VipWindowController::_subscriptionType>();
}
void VipVisualStateDisplay::Describe(Engine::TypeBuilder<VipVisualStateDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&VipVisualStateDisplay::_vipType, &VipVisualStateDisplay::_notPurchasedLook, &VipVisualStateDisplay::_visuals>();
}

}  // namespace Entities::Vip
