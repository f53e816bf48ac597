/*
 * Decides when the player may be asked for a rating, records the answer and grants a one-time
 * reward. TryShowRateAppWindow opens the question, the window reports back through PrepareRateFlow
 * and CompleteRateFlow, and the reward goes from GenerateReward to TryClaimReward. Persistent
 * flags and the cooldown timer connect these steps: answering and claiming change them, and they
 * determine whether a question or a reward is available later. Announced events and two conditions
 * let other code follow the progress.
 */
#include "services/rating/RateAppManager.h"

#include "framework/core/events/Announce.h"
#include "framework/core/platform/AExternalLink.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::RateApp {

using Core::AGame;
using Core::Announce;
using Saving::DirtyFlag;

void RateAppManager::OnCreate() {
    AServiceManager::OnCreate();
    _cooldownTimer.Enable();
}

bool RateAppManager::IsReadyToShow() const {
    // This matters only once the player has rated. With a minimum of 5, a rating of 4 leaves the
    // store flag unset, so the option permits another question. A rating of 5 sets it and ends the
    // questions.
    bool wasFilteredOut = _config->ShowRatingWhenRatingWasFilteredOut && !_userSentToRateOnStore->GetValue();
    if ((UserRatedApp() && !wasFilteredOut) || _cooldownTimer.IsRunning()) return false;
    // A config without a condition counts as fulfilled, which RatingTest relies on.
    return Conditions::ConditionExtensions::TryEvaluate(_config->ShowCondition);
}

View::WindowDetail* RateAppManager::TryShowRateAppWindow() {
    auto& windows = AGame::The<View::WindowManager>();
    if (!IsReadyToShow()) return nullptr;
    // Starts the cooldown already when asking, so a question that never gets an answer also delays
    // the next one. CompleteRateFlow starts it again from the moment of the answer.
    _cooldownTimer.StartTimer(TimeSpan(_config->PopupCooldown));
    return windows.OpenWindowOnRoot(_rateAppWindow.Get());
}

void RateAppManager::OpenStoreListing() { _storeLink->Open(); }

void RateAppManager::PrepareRateFlow() {
    // Counted before the event, so its listeners read the new number.
    _numTimesRateAppShown->SetValue(NumTimesRateAppShown() + 1, DirtyFlag::OnEndOfFrame);
    Announce("The question for a rating was shown", EventRateAppShown());
}

void RateAppManager::CompleteRateFlow(std::optional<int> rating) {
    _cooldownTimer.StartTimer(TimeSpan(_config->PopupCooldown));
    // The first operand keeps a missing rating from being dereferenced. With a minimum of 5, a 4
    // only marks the player as having rated, and a 5 also opens the store.
    bool isForTheStore = rating && *rating >= _config->FilteredMinRating;
    if (rating) _userRatedApp->SetValue(true, DirtyFlag::OnEndOfFrame);
    if (isForTheStore) _userSentToRateOnStore->SetValue(true, DirtyFlag::OnEndOfFrame);
    Announce("The question for a rating was answered", EventRateAppResult{.Rating = rating});
    if (isForTheStore) OpenStoreListing();
}

Rewards::Reward RateAppManager::GenerateReward() const {
    return _rewardForFirstRating && !_claimedRateReward->GetValue() ? _rewardForFirstRating->TryGenerateReward(true) : nullptr;
}

void RateAppManager::TryClaimReward(const Rewards::Reward& reward, Engine::Transform* source) {
    auto& claimer = AGame::The<Rewards::IGlobalRewardClaimer>();
    Rewards::IGlobalRewardClaimer::Result result;
    if (!reward || _claimedRateReward->GetValue()) return;
    // Set before claiming, so a nested call during the claim is refused. A failed claim takes it
    // back, and the reward stays available.
    _claimedRateReward->SetValue(true, DirtyFlag::OnEndOfFrame);
    if (!claimer.TryClaimSilently(reward, result)) return _claimedRateReward->SetValue(false, DirtyFlag::OnEndOfFrame);
    Announce("The reward for a rating was claimed", EventRateAppRewardClaimed{.Reward = reward});
    auto window = Rewards::FittingClaimWindow(reward);
    bool isOnlyMoney = window->Behavior == Rewards::ClaimWindowBehavior::ShowSimpleClaimSummary;
    // The reward is already granted here. Both branches only present the result of the silent
    // claim.
    if (isOnlyMoney) claimer.Show(reward, result, std::make_shared<Rewards::FlyInClaimMetaData>(source));
    else claimer.OpenClaimWindow({reward, result, window});
}

void RateAppManager::ResetState() {
    _numTimesRateAppShown->SetValue(0, DirtyFlag::OnEndOfFrame);
    for (const auto& flag : {_userRatedApp, _userSentToRateOnStore, _claimedRateReward}) flag->SetValue(false, DirtyFlag::OnEndOfFrame);
    _cooldownTimer.ExpireTimer(true);
}

class HasRatedAppCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<HasRatedAppCondition>& type) {
        type.SaveName("HasRatedAppCondition").Base<Conditions::ABoolCondition>();
    }

protected:
    bool GetValue() const override {
        auto* manager = AGame::Service<RateAppManager>();
        return manager && manager->UserRatedApp();
    }
};

class NumTimesRateAppShownCondition : public Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<NumTimesRateAppShownCondition>& type) {
        type.SaveName("NumTimesRateAppShownCondition").Base<Conditions::AIntCondition>();
    }

protected:
    std::optional<int> TryGetValue() const override {
        auto* manager = AGame::Service<RateAppManager>();
        // Without the service there is no value, which differs from a count of 0.
        return manager ? std::optional(manager->NumTimesRateAppShown()) : std::nullopt;
    }
};

void RateAppConfig::Describe(Engine::TypeBuilder<RateAppConfig>& type) {
    type.Both("filtered_min_rating", &RateAppConfig::FilteredMinRating).Between(1, 5);
    type.Both("cooldown", &RateAppConfig::PopupCooldown);
    type.Both("show_condition", &RateAppConfig::ShowCondition);
    type.Field<&RateAppConfig::ShowRatingWhenRatingWasFilteredOut>();
}
void RateAppManager::Describe(Engine::TypeBuilder<RateAppManager>& type) {
    using Self = RateAppManager;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_rateAppWindow>().Needed();
    type.Field<&Self::_storeLink>().Needed();
    type.Field<&Self::_config>().Needed();
    type.Field<&Self::_numTimesRateAppShown>().Needed();
    type.Field<&Self::_userRatedApp>().Needed();
    type.Field<&Self::_userSentToRateOnStore>().Needed("UserRatedAppOnStore variable is missing.");
    type.Field<&Self::_claimedRateReward>().Needed();
    // Optional, unlike the fields above: without a generator, GenerateReward returns null and the
    // question comes without a reward.
    type.Field<&Self::_rewardForFirstRating>();
}

}  // namespace Orvo::RateApp
