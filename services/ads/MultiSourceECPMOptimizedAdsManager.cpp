/*
 * Chooses between rewarded videos and rewarded interstitials whenever the game asks for a video.
 * FindChoices builds a sorted list, which answers HasLiveAd and which ShowLiveAd tries in order.
 * OnLoadedChange sets and clears the two wait ends that FindChoices reads, and NotifyLoadedAfter
 * makes listeners look again when a wait is over. The component near the end switches the manager
 * to interstitials for paying players.
 */
#include "services/ads/MultiSourceECPMOptimizedAdsManager.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/PurchasingHistory.h"

namespace Orvo::Adverts {

using enum RewardedAdOptimizationType;
using Core::AGame;
using Purchasing::IPurchasingHistoryTracker;
using Purchasing::IPurchasingManager;

// Uses the default settings if no data sheet is assigned, so callers need no null check.
const OptimizedAdManagerConfig& MultiSourceECPMOptimizedAdsManager::Config() const {
    static const OptimizedAdManagerConfig defaults;
    return _config ? *_config : defaults;
}

// Returns the adverts that can be shown now, best first. HasLiveAd and ShowLiveAd both use this function, so that an advert that was reported as
// available can also be shown.
std::vector<MultiSourceECPMOptimizedAdsManager::Choice> MultiSourceECPMOptimizedAdsManager::FindChoices(AdType type) const {
    // The reason is compared before the revenue. If interstitials are preferred, one worth 0.01
    // goes before a video worth 0.05; otherwise the first value is false for both and the video
    // wins. An advert without info gets the lowest double and comes last in its group.
    auto worth = [](const Choice& choice) {
        return std::pair(choice.reason == InterstitialPreference, choice.ad ? choice.ad->Revenue : std::numeric_limits<double>::lowest());
    };
    std::vector<Choice> choices;
    // Skips null and unloaded parts. The result tells whether something was added, which hasVideo
    // below depends on.
    auto add = [&](IFullScreenAds* part, RewardedAdOptimizationType reason) {
        if (!part || !part->IsLoaded()) return false;
        choices.push_back({part, part->CurrentAdInfo(), reason});
        return true;
    };
    if (type == AdType::RewardedInterstitial) {
        for (IFullScreenAds* part : PartsOf(type)) add(part, Undefined);
        // A stable sort keeps the order of the sources when revenues are equal.
        std::ranges::stable_sort(choices, std::ranges::greater(), worth);
        return choices;
    }

    const OptimizedAdManagerConfig& config = Config();
    // The configured mode has no effect until SetPreferInterstitialAdsEnabled(true) was called.
    auto mode = _preferInterstitialAds ? config.ForceShowInterstitials : InterstitialsAsRewardedVideoMode::NotActive;
    bool prefersInterstitials = mode != InterstitialsAsRewardedVideoMode::NotActive;
    bool usesBoth = prefersInterstitials || config.UseRewardedInterstitialAsRewardedVideo;
    double now = Engine::Time::UnscaledNow();
    // During a wait even a loaded advert is held back, so that both types can be compared. If the
    // videos run out at 100 with a timeout of 10 and no interstitial is loaded, an interstitial
    // that arrives at 103 is offered at 110, or earlier if a video loads. Players for whom
    // interstitials are preferred don't wait.
    if (!prefersInterstitials && usesBoth && (now < _videoWaitEnd || now < _interstitialWaitEnd)) return {};

    bool hasVideo = false;
    for (AAdverts* adverts : GetAdverts()) {
        if (mode != InterstitialsAsRewardedVideoMode::OnlyInterstitial)
            hasVideo |= add(adverts->FullScreen(AdType::RewardedVideo), prefersInterstitials ? VideoFallback : NoOptimization);
        if (usesBoth)
            add(adverts->FullScreen(AdType::RewardedInterstitial), prefersInterstitials ? InterstitialPreference : InterstitialBetterRevenue);
    }
    // Without a loaded video the list holds only interstitials, and none of them has won by
    // revenue, so the reason has to say fallback instead.
    if (!hasVideo && !prefersInterstitials) {
        for (Choice& choice : choices) choice.reason = InterstitialFallback;
    }
    // If only videos are in use, they stay in the order of the sources, whatever their revenue.
    if (usesBoth) std::ranges::stable_sort(choices, std::ranges::greater(), worth);
    return choices;
}

bool MultiSourceECPMOptimizedAdsManager::HasLiveAd(AdType type) const {
    return type == AdType::RewardedVideo ? !FindChoices(type).empty() : MultiSourceAdsManager::HasLiveAd(type);
}

bool MultiSourceECPMOptimizedAdsManager::ShowLiveAd(AdType type, const std::string& location) {
    if (type != AdType::RewardedVideo && type != AdType::RewardedInterstitial) return MultiSourceAdsManager::ShowLiveAd(type, location);
    std::vector<Choice> choices = FindChoices(type);
    if (choices.empty()) {
        for (AdType kind : {AdType::RewardedVideo, AdType::RewardedInterstitial}) {
            for (IFullScreenAds* part : PartsOf(kind)) {
                if (!part->IsLoaded()) part->ShowIfReady(location);  // shows nothing, but loads an advert if the settings allow it
            }
        }
    }
    // any_of stops at the first advert that is shown, so the next one is tried only if the one
    // before it failed. The reason is written into the info before the show starts, so that it is
    // there for whatever the show reports.
    return std::ranges::any_of(choices, [&](const Choice& choice) {
        if (choice.ad) choice.ad->Optimization = choice.reason;
        return TryShow(*choice.part, location);
    });
}

// Starts to wait for the next advert when the last loaded one of this type was shown. Stops waiting when a new advert is loaded. Doesn't wait for a
// video if an interstitial is loaded, because the player can watch that one immediately.
void MultiSourceECPMOptimizedAdsManager::OnLoadedChange(AdType type) {
    MultiSourceAdsManager::OnLoadedChange(type);
    if (type != AdType::RewardedVideo && type != AdType::RewardedInterstitial) return;
    const OptimizedAdManagerConfig& config = Config();
    double timeout = type == AdType::RewardedVideo ? config.WaitForRewardedVideoTimeout : config.WaitForRewardedInterstitialTimeout;
    // Asks the base class, because the override would mix in interstitials and would answer false
    // during a wait.
    if (MultiSourceAdsManager::HasLiveAd(type)) {
        WaitEnd(type) = 0;
    } else if (config.UseRewardedInterstitialAsRewardedVideo && timeout > 0 && Engine::Time::UnscaledNow() >= WaitEnd(type) &&
               !MultiSourceAdsManager::HasLiveAd(AdType::RewardedInterstitial)) {
        // The end must be stored before listeners are told below, or they would still be offered
        // adverts that should be held back.
        WaitEnd(type) = Engine::Time::UnscaledNow() + timeout;
        NotifyLoadedAfter(timeout);
    }
    // What counts as an available video depends on both types and on the waits. Listeners are
    // therefore told after the wait was updated, also when only the interstitials have changed.
    MultiSourceAdsManager::OnLoadedChange(AdType::RewardedVideo);
}

// Runs on its own and isn't stopped if an advert ends the wait early. Listeners are then just told
// once more, and FindChoices gives them the current answer.
Engine::Task<> MultiSourceECPMOptimizedAdsManager::NotifyLoadedAfter(double seconds) {
    co_await Engine::UnscaledSeconds(seconds);
    MultiSourceAdsManager::OnLoadedChange(AdType::RewardedVideo);
}

// The preference changes what FindChoices returns, and also lifts a running wait if the configured
// mode is active, so listeners have to check again although no advert was loaded.
void MultiSourceECPMOptimizedAdsManager::SetPreferInterstitialAdsEnabled(bool prefer) {
    _preferInterstitialAds = prefer;
    MultiSourceAdsManager::OnLoadedChange(AdType::RewardedVideo);
}

// Dispatches the signals of rewarded interstitials as those of videos as well, because the game requested a video.

void MultiSourceECPMOptimizedAdsManager::OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible) {
    MultiSourceAdsManager::OnVisibleChange(type, location, ad, isVisible);
    if (type == AdType::RewardedInterstitial) Signals(AdType::RewardedVideo).VisibleChange.Dispatch(location, ad, isVisible);
}

void MultiSourceECPMOptimizedAdsManager::OnCompleted(AdType type, const std::string& location, const AdInfoRef& ad) {
    MultiSourceAdsManager::OnCompleted(type, location, ad);
    if (type == AdType::RewardedInterstitial) Signals(AdType::RewardedVideo).Completed.Dispatch(location, ad);
}

void MultiSourceECPMOptimizedAdsManager::OnFailedToDisplay(AdType type, const std::string& location, const AdInfoRef& ad) {
    MultiSourceAdsManager::OnFailedToDisplay(type, location, ad);
    if (type == AdType::RewardedInterstitial) Signals(AdType::RewardedVideo).FailedToDisplay.Dispatch(location, ad);
}

// Paying players

// Makes the ads manager prefer interstitials to videos once the player has spent real money. OptimizedAdManagerConfig can disable this.
class InterstitialsForPayingUserController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<InterstitialsForPayingUserController>& type) {
        type.Field<&InterstitialsForPayingUserController::_cumulativeSpendThresholdInUsd>();
    }

protected:
    void OnCreate() override {
        Component::OnCreate();
        // The tracker and the ads manager are listed although the callback ignores these
        // parameters: OnServices and Prefer look them up and need them to be registered by then.
        AGame::OnServices<IPurchasingManager, IPurchasingHistoryTracker, IAds>(
            {this, [this](IPurchasingManager& purchasing, IPurchasingHistoryTracker&, IAds&) { OnServices(purchasing); }});
    }

private:
    void OnServices(IPurchasingManager& purchasing) {
        // A claimed product in the history is enough, whatever it cost, and then no listener is
        // added. The threshold counts only for purchases made from now on: with the default of
        // 4.5, a total of 3.98 changes nothing, and 5.97 switches the preference on.
        if (AGame::Service<IPurchasingHistoryTracker>()->HasAnyProductBeenClaimed()) return Prefer();
        purchasing.OnPurchaseResultEvent().AddListener(
            {this, [this](const Purchasing::StoreProduct&, bool isPurchased, bool, Purchasing::PurchaseFailureReason) {
                 auto* history = AGame::Service<IPurchasingHistoryTracker>();
                 if (isPurchased && history && history->GetCumulativeSpendInUsd() >= _cumulativeSpendThresholdInUsd) Prefer();
             }});
    }

    void Prefer() const {
        // The cast gives null for any other kind of ads manager, which is then left as it is.
        if (auto* ads = Engine::As<MultiSourceECPMOptimizedAdsManager>(AGame::Service<IAds>())) ads->SetPreferInterstitialAdsEnabled(true);
    }

    float _cumulativeSpendThresholdInUsd = 4.5f;
};

// Descriptions

void OptimizedAdManagerConfig::Describe(Engine::TypeBuilder<OptimizedAdManagerConfig>& type) {
    type.Fields<&OptimizedAdManagerConfig::UseRewardedInterstitialAsRewardedVideo, &OptimizedAdManagerConfig::WaitForRewardedVideoTimeout,
                &OptimizedAdManagerConfig::WaitForRewardedInterstitialTimeout, &OptimizedAdManagerConfig::ForceShowInterstitials>();
}
void MultiSourceECPMOptimizedAdsManager::Describe(Engine::TypeBuilder<MultiSourceECPMOptimizedAdsManager>& type) {
    type.Base<MultiSourceAdsManager>();
    type.Field("optimizedAdManagerConfig", &MultiSourceECPMOptimizedAdsManager::_config);
}

}  // namespace Orvo::Adverts
