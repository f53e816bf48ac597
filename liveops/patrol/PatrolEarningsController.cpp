/*
 * Shows a running patrol in a window and lets the player claim what it has earned.
 * PatrolEarningsManager holds the state; the window reads it in Refresh when it is shown and at
 * each FreeClaimStateChanged, while a currency change updates only the offer. A claim removes that
 * listener first, then closes the window or shows it again. The condition and the requirement let
 * other parts of the game ask about the patrol, and the analytics module turns each
 * PatrolEarningsEvent into logged events.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/patrol/PatrolEarningsManager.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Entities::Patrol {

// Shows the progress of the patrol, its reward, and a button that claims the reward and closes the window.
class PatrolEarningsController : public Orvo::View::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PatrolEarningsController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void ShowOffer();
    // A currency change can alter the offer but not the progress or the reward, so a full Refresh
    // isn't needed.
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { ShowOffer(); }
    void OnClaimClicked();

    Orvo::View::ToggleRef _unlockedToggle;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::TextRef _intervalsText;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    // Shows the currencies and the duration of one interval. Hidden while _rewardDisplay already shows the reward of one interval.
    Orvo::View::ToggleRef _intervalToggle;
    Engine::Ref<Orvo::Timer::TimeSpanDisplay> _intervalDisplay;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _intervalRewardDisplay;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _nextInterval;
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offer;  // sells the reward of a patrol at once
};

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;

void PatrolEarningsController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_claimButton) _claimButton->Clicked.AddListener({this, &PatrolEarningsController::OnClaimClicked});
}
void PatrolEarningsController::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* patrol = AGame::Service<PatrolEarningsManager>()) {
        ListenWhileShown(patrol->FreeClaimStateChanged, {this, &PatrolEarningsController::Refresh});
        // Ends the once-per-start condition further down, which checks WasSeen.
        patrol->SetSeen();
    }
    if (auto* currencies = AGame::Service<ICurrencyManager>())
        ListenWhileShown(currencies->SignalOnCurrencyChange(), {this, &PatrolEarningsController::OnCurrencyChanged});
    Refresh();
    if (_progressBar) _progressBar->JumpToProgress(_progressBar->Progress());  // only later changes are animated
}

// Returns the currencies of the reward, divided by the number of intervals. Cards and other random parts are drawn for the whole patrol.
static Orvo::Rewards::Reward CurrenciesPerInterval(const Orvo::Rewards::Reward& reward, int intervals) {
    using namespace Orvo::Rewards;
    auto currencies = std::make_shared<MultiRewardInstance>();
    for (const auto& part : CurrencyRewardsExtensionMethods::ExtractAndSumUpCurrencyInstances(reward)) currencies->AddReward(part);
    // intervals must be at least 1. For 200 coins from 4 intervals, the factor is 0.25 and 50
    // remain.
    CurrencyRewardsExtensionMethods::MultiplyCurrencies(currencies, 1 / static_cast<float>(intervals), true);
    return currencies;
}

void PatrolEarningsController::Refresh() {
    auto* patrol = AGame::Service<PatrolEarningsManager>();
    // Set before the return, so that the window looks locked if there is no patrol service.
    Orvo::View::SetToggle(_unlockedToggle, patrol && patrol->Unlocked());
    if (!patrol) return;
    int intervals = patrol->GeneratedIntervals(), total = patrol->TotalIntervals();
    Orvo::View::SetText(_intervalsText, fmt::format("{}/{}", intervals, total));
    // With 3 of 8 intervals, the bar goes to 0.375.
    if (_progressBar) _progressBar->SetProgress(Orvo::View::SafeRatio(static_cast<float>(intervals), static_cast<float>(total)));
    // A full patrol has no next interval to wait for: the timer gets an empty ID, and the next
    // line clears its text.
    if (_nextInterval) _nextInterval->SetTimerID(intervals < total ? patrol->FreeClaimTimerID() : "");
    if (_nextInterval && intervals >= total) _nextInterval->ShowText("");
    if (_claimButton) _claimButton->SetInteractable(patrol->IsFreeClaimAvailable());
    ShowOffer();
    // Before the first interval is over, the window previews the reward of one interval. This also
    // keeps the division in CurrenciesPerInterval away from zero.
    int shownIntervals = std::max(intervals, 1);
    Orvo::Rewards::Reward reward = patrol->GetFreeReward(shownIntervals);
    ShowReward(_rewardDisplay, reward);
    Orvo::View::SetToggle(_intervalToggle, intervals > 1);
    // Divides the same reward that is shown above, rather than asking the manager for one
    // interval, so that both displays agree.
    ShowReward(_intervalRewardDisplay, CurrenciesPerInterval(reward, shownIntervals));
    if (_intervalDisplay) _intervalDisplay->UpdateTime(patrol->Interval());
}

// Updates the offer, because it depends on the player's currencies, on earlier purchases and on the running patrol.
void PatrolEarningsController::ShowOffer() {
    auto* patrol = AGame::Service<PatrolEarningsManager>();
    if (_offer && patrol) _offer->SetDefinition(patrol->Offer());
}

void PatrolEarningsController::OnClaimClicked() {
    auto* patrol = AGame::Service<PatrolEarningsManager>();
    if (!patrol) return;
    // Claiming may destroy the window. The reference then becomes null, so it must be checked
    // before any member is used after the claim.
    Engine::Ref<PatrolEarningsController> self(this);
    patrol->FreeClaimStateChanged.RemoveListener({this, &PatrolEarningsController::Refresh});  // the window shows what was taken until it has closed
    // _claimButton isn't null here, because its click is what leads to this method.
    bool isTaken = patrol->TryClaimFreeReward(std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(&_claimButton->GetTransform()));
    // After a failed claim, the listener removed above is missing. ShowAgain is used instead of
    // Refresh because OnShow is what adds it.
    if (self) isTaken ? CloseWindow(false) : ShowAgain();
}

namespace {

// True once after each start of the game, so that the patrol's reward is shown to a returning player.
class PatrolEarningsFreeClaimAvailableCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<PatrolEarningsFreeClaimAvailableCondition>& type) {
        type.Base<ABoolCondition>();
        // With 0, a claimable patrol of any length is enough; with 1, it must be full.
        type.Field<&PatrolEarningsFreeClaimAvailableCondition::_leastPart>().Between(0, 1);
    }

protected:
    bool GetValue() const override {
        auto* patrol = AGame::Service<PatrolEarningsManager>();
        if (!patrol || patrol->WasSeen() || !patrol->IsFreeClaimAvailable()) return false;
        // Multiplies instead of dividing, so a total of 0 needs no special case. With _leastPart
        // 0.5 and 8 intervals in total, 4 are enough and 3 aren't.
        return static_cast<float>(patrol->GeneratedIntervals()) >= _leastPart * static_cast<float>(patrol->TotalIntervals());
    }

private:
    float _leastPart = 0;  // the least fraction of a full patrol for which the condition is true
};

// False if remote data have switched off the patrol.
class PatrolUnlockedRequirement
    : public Orvo::Unlockables::AServiceRequirement<PatrolEarningsManager, &PatrolEarningsManager::FreeClaimStateChanged> {
public:
    static void Describe(Engine::TypeBuilder<PatrolUnlockedRequirement>& type) {
        type.SaveName("PatrolUnlockedRequirement").Base<ABoolRequirement>();
    }
    // FreeClaimStateChanged is the signal given to the base class, so a change of Unlocked has to
    // be announced through it.
    bool IsMet(const PatrolEarningsManager& patrol) const override { return patrol.Unlocked(); }
};

using namespace Orvo::Analytics;
class PatrolEarningsAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        // One claim can log up to three events: a watched video, the currencies spent and the
        // earned reward. The last is logged for each claim, the others only if they apply.
        On<PatrolEarningsEvent>([this](const PatrolEarningsEvent& event) {
            if (event.WasVideoWatched) LogAdInteraction(Analytics(), AdAction::Watched, "rewarded").Context("patrol");
            if (!event.CurrencySpent.empty()) LogEconomySpend(Analytics(), "patrol").ParamAmounts(event.CurrencySpent);
            LogEconomyEarn(Analytics(), "patrol", event.WasVideoWatched ? ClaimMethod::Ad : ClaimMethod::Free)
                .Param("claim_multiplier", static_cast<int>(event.ClaimMultiplicator))
                .ParamReward(event.Rewards);
        });
    }
};
const Engine::Described<PatrolEarningsAnalyticsModule> analytics;

}  // namespace

void PatrolEarningsController::Describe(Engine::TypeBuilder<PatrolEarningsController>& type) {
    using Self = PatrolEarningsController;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_unlockedToggle, &Self::_claimButton>();
    type.Field("intervals", &Self::_intervalsText);
    type.Fields<&Self::_progressBar, &Self::_nextInterval>();
    type.Field("reward", &Self::_rewardDisplay);
    type.Field<&Self::_intervalToggle>();
    // The names in quotes differ from the members: "interval" is the duration, "intervalReward"
    // the currencies of one interval, and "reward" the whole claim.
    type.Field("interval", &Self::_intervalDisplay);
    type.Field("intervalReward", &Self::_intervalRewardDisplay);
    type.Field<&Self::_offer>();
}

}  // namespace Entities::Patrol
