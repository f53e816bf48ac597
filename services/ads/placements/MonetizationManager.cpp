/*
 * Gates the adverts that appear by themselves and counts the uses of placements. LoadRoutine
 * prepares placements and timers, then connects to the ads and skips services. From then on
 * signals drive the state: interstitials and earned rewards start cooldowns, and watched or
 * skipped videos register a use with the placement of the same ID. The checks combine that state
 * with conditions from the config, and the show methods run them before they ask the ads service.
 * The two condition classes supply numbers that config conditions can compare.
 */
#include "services/ads/placements/MonetizationManager.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "services/ads/placements/AdsManager.h"
#include "services/ads/skips/SkipitsManager.h"
#include "services/analytics/IEngagementTimeTracker.h"

namespace Entities::Monetization {

using namespace Orvo::Adverts;
namespace ConditionExtensions = Orvo::Conditions::ConditionExtensions;
using Orvo::Core::AGame;
using Orvo::Skipits::SkipitsManager;

// Placements get the shared saved data and the timers are enabled before the signals are
// connected, so the handlers find both ready. The routine doesn't wait for the services: the
// listeners are attached through WhenService, and loading ends at once.
Engine::Task<> MonetizationManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    if (auto* placements = AdPlacementDefinitionTranslator::Instance()) {
        for (const auto& placement : placements->GetDefinitions()) placement->Initialize(_data.Get());
    }
    _interstitialsCooldown.Enable();
    _cooldownAfterRewardedAd.Enable();
    AGame::WhenService<IAds>().Then({this, &MonetizationManager::ListenTo});
    AGame::WhenService<SkipitsManager>().Then({this, &MonetizationManager::ListenToSkips});
    if (_bannerPlacement) _bannerPlacement->StateChangedSignal.AddListener({this, &MonetizationManager::UpdateBanner});
    co_return;
}

void MonetizationManager::ListenTo(IAds& ads) {
    // A change to the removal of adverts must also reach a banner that is already on screen, so
    // this goes to UpdateBanner.
    ads.HasRemoveAdsChangeSignal.AddListener({this, &MonetizationManager::UpdateBanner});
    ads.Signals(AdType::Interstitial).VisibleChange.AddListener({this, &MonetizationManager::OnInterstitial});
    ads.Signals(AdType::RewardedVideo).VisibleChange.AddListener({this, &MonetizationManager::OnRewardedVideo});
    ads.Signals(AdType::RewardedVideo).Completed.AddListener({this, &MonetizationManager::OnRewardEarned});
    ads.RewardedVideoWatchSkippedSignal.AddListener({this, &MonetizationManager::OnVideoSkipped});
}
void MonetizationManager::ListenToSkips(SkipitsManager& skips) {
    // The bool tells a free skip from one paid with a token. It is dropped here because both count
    // as a use of the placement.
    skips.OnAdSkipped.AddListener({this, [this](const std::string& location, bool) { OnVideoSkipped(location); }});
}

AdPlacementDefinition* MonetizationManager::Find(const std::string& placementID) {
    auto* placements = AdPlacementDefinitionTranslator::Instance();
    if (!placements) return nullptr;
    // Compares by UniqueID and stops at the first match, so a second definition with the same ID
    // would not be found.
    auto found = std::ranges::find(placements->GetDefinitions(), placementID, [](const auto& placement) { return placement->UniqueID(); });
    return found == placements->GetDefinitions().end() ? nullptr : found->Get();
}

// The local definition and the remote entry can each veto, and a missing one has no say. For
// example, a placement whose definition is available but whose entry is unlocked with a failing
// show condition gives true && (true && false), which is false.
bool MonetizationManager::CanShowAdPlacement(const std::string& placementID) const {
    AdPlacementDefinition* placement = Find(placementID);
    const auto* entry = _placementsConfig ? _placementsConfig->TryGetEntryByPlacementID(placementID) : nullptr;
    return (!placement || placement->IsAvailable()) && (!entry || (entry->IsUnlocked() && entry->CanShow()));
}

// The result points into _entries, so it is only valid while that list is unchanged. With
// duplicate IDs the first entry wins.
const AdPlacementsConfigDataEntry* AdPlacementsConfigData::TryGetEntryByPlacementID(std::string_view placementID) const {
    auto found = std::ranges::find(_entries, placementID, &AdPlacementsConfigDataEntry::PlacementID);
    return found == _entries.end() ? nullptr : &*found;
}

// Only the appearance sets the time. It is kept when the video is hidden, so that OnRewardEarned
// can still read it afterwards.
void MonetizationManager::OnRewardedVideo(const std::string&, const AdInfoRef&, bool isVisible) {
    if (isVisible) _videoStartTime = Orvo::DateTime::UtcNow();
}

void MonetizationManager::OnRewardEarned(const std::string& location, const AdInfoRef&) {
    // The use is dated to the start of the video, not to the reward: a video that starts at
    // 23:59:50 and pays out at 00:00:20 is registered for 23:59:50. If no start was recorded, the
    // current time is used.
    if (AdPlacementDefinition* placement = Find(location)) placement->RegisterUse(_videoStartTime.value_or(Orvo::DateTime::UtcNow()));
    // A running cooldown is left alone, so a second reward doesn't extend it. With a setting of
    // 60, rewards at 0 and 40 seconds start one cooldown, at 0.
    if (_config && !_cooldownAfterRewardedAd.IsRunning()) {
        _cooldownAfterRewardedAd.StartTimer(Orvo::ToTimeSpan(std::chrono::duration<double>(_config->InterstitialsCooldownAfterRewardedAd)));
    }
}

// Reached through both skip paths: tokens and free skips from SkipitsManager, and the signal that
// CurrencySkipVideoButton sends after a payment. Registering the use here makes skips count
// towards the same limit as watched videos.
void MonetizationManager::OnVideoSkipped(const std::string& location) {
    if (AdPlacementDefinition* placement = Find(location)) placement->RegisterUse();
    Orvo::Core::Announce("A video was skipped", EventVideoWatched{{}, location});
}

// Interstitials

static bool HasRemoveAds() {
    // Without an ads service the answer is false, so callers that go on to show something must
    // check the service themselves.
    auto* ads = AGame::Service<IAds>();
    return ads && ads->HasRemoveAds();
}

// The removal of adverts comes first and can't be bypassed. Without a config interstitials are
// allowed, and no cooldown matters, since the timers are only started from config values.
// ignoreCooldowns skips the two timers but not the config's condition.
bool MonetizationManager::CanShowInterstitial(bool ignoreCooldowns) const {
    if (HasRemoveAds()) return false;
    if (!_config) return true;
    if (!ConditionExtensions::TryEvaluate(_config->CanShowInterstitial)) return false;
    return ignoreCooldowns || !(_interstitialsCooldown.IsRunning() || _cooldownAfterRewardedAd.IsRunning());
}

bool MonetizationManager::ShowInterstitialIfPossible(const std::string& placementID, Engine::Action<> onClosedOrFailed) {
    // Drops a callback left over from an earlier request, so that it isn't called when this
    // interstitial closes.
    _onInterstitialClosedOrFailed.RemoveAllListeners();
    auto* ads = AGame::Service<IAds>();
    if (!ads || !CanShowInterstitial() || !CanShowAdPlacement(placementID)) return false;
    // Added before the show call, so that a close reported during that call already finds the
    // callback. When the method returns false the callback is not kept, and the caller has to
    // carry on by itself.
    if (onClosedOrFailed) _onInterstitialClosedOrFailed.AddOnce(onClosedOrFailed);
    if (ads->ShowInterstitialIfReady(placementID)) return true;
    _onInterstitialClosedOrFailed.RemoveAllListeners();
    return false;
}

void MonetizationManager::OnInterstitial(const std::string&, const AdInfoRef&, bool isVisible) {
    // The same signal reports opening and closing. Closing releases the waiting callback, while
    // opening starts the cooldown, so the time for which the interstitial is visible is not added
    // on top.
    if (!isVisible) return _onInterstitialClosedOrFailed.Dispatch();
    if (_config) _interstitialsCooldown.StartTimer(Orvo::ToTimeSpan(std::chrono::duration<double>(_config->CooldownBetweenInterstitials)));
}

// The banner

bool MonetizationManager::CanShowBanner() const {
    // Unlike interstitials, a banner needs a config: without one the answer is false. A banner
    // placement is optional and only adds its own availability as a further condition.
    return !HasRemoveAds() && _config && ConditionExtensions::TryEvaluate(_config->CanShowBanner) &&
           (!_bannerPlacement || CanShowAdPlacement(_bannerPlacement->UniqueID()));
}

bool MonetizationManager::ShowBannerIfPossible(const std::string& placement, BannerPosition position) {
    // Remembered before the checks, so a banner that is refused now can still appear later, when
    // UpdateBanner tries again.
    _wantedBanner = position;
    auto* ads = AGame::Service<IAds>();
    return ads && CanShowBanner() && ads->ShowBannerIfReady(placement, position, BannerSize::Normal);
}

// Runs when the removal of adverts or the state of the banner placement changes. It repeats the
// last request and hides the banner at all positions if that is refused. Until a banner has been
// requested it does nothing.
void MonetizationManager::UpdateBanner() {
    auto* ads = AGame::Service<IAds>();
    if (ads && _wantedBanner && !ShowBannerIfPossible("", *_wantedBanner)) ads->HideBanner(BannerPosition::All);
}

// Conditions for MonetizationConfigData

namespace {

class NumberOfSessionsCondition : public Orvo::Conditions::ALongCondition {
public:
    static void Describe(Engine::TypeBuilder<NumberOfSessionsCondition>& type) {
        type.SaveName("NumberOfSessionsCondition").Base<Orvo::Conditions::ALongCondition>();
    }

private:
    std::optional<std::int64_t> TryGetValue() const override { return Engine::Preferences::GetInt("SessionsCounter"); }
};

// The current time minus the player's total time in the game, in seconds since 1970. If the player had played without a break until now, this would
// be the start.
class TotalPlaytimeStartCondition : public Orvo::Conditions::ALongCondition {
public:
    static void Describe(Engine::TypeBuilder<TotalPlaytimeStartCondition>& type) {
        type.SaveName("TotalPlaytimeStartCondition").Base<Orvo::Conditions::ALongCondition>();
    }

private:
    // With a current time of 1,000,000 and 3,600 seconds played, the result is 996,400. During
    // play both numbers grow together and the result stands still; it moves forward only while the
    // player is away. Without a tracker or a total there is no value, rather than a misleading 0.
    std::optional<std::int64_t> TryGetValue() const override {
        auto* tracker = AGame::Service<Orvo::Analytics::IEngagementTimeTracker>();
        auto played = tracker ? tracker->TotalUserEngagement() : std::nullopt;
        if (!played) return std::nullopt;
        return Orvo::Utils::DateTimeHelper::ToEpochTimeInSeconds(Orvo::Timer::TimerUtils::Now()) - *played;
    }
};

}  // namespace

void MonetizationConfigData::Describe(Engine::TypeBuilder<MonetizationConfigData>& type) {
    using Self = MonetizationConfigData;
    // The durations become timer lengths in OnInterstitial and OnRewardEarned, so the lower bound
    // keeps negative times out. A value of 0 means no pause.
    type.Both("cooldown_between_interstitials", &Self::CooldownBetweenInterstitials).AtLeast(0);
    type.Both("interstitials_cooldown_after_rewarded_ad", &Self::InterstitialsCooldownAfterRewardedAd).AtLeast(0);
    type.Both("can_show_banner", &Self::CanShowBanner);
    type.Both("can_show_interstitial", &Self::CanShowInterstitial);
    type.Both("can_show_rewarded", &Self::CanShowRewardedAd);
}
void AdPlacementsConfigDataEntry::Describe(Engine::TypeBuilder<AdPlacementsConfigDataEntry>& type) {
    type.Both("placement_id", &AdPlacementsConfigDataEntry::PlacementID);
    type.Both("unlock_condition", &AdPlacementsConfigDataEntry::UnlockRequirement);
    type.Both("show_condition", &AdPlacementsConfigDataEntry::ShowRequirement);
}
void AdPlacementsConfigData::Describe(Engine::TypeBuilder<AdPlacementsConfigData>& type) { type.Both<&AdPlacementsConfigData::_entries>(); }
void MonetizationManager::Describe(Engine::TypeBuilder<MonetizationManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&MonetizationManager::_config, &MonetizationManager::_placementsConfig, &MonetizationManager::_bannerPlacement,
                &MonetizationManager::_data>();
}

}  // namespace Entities::Monetization
