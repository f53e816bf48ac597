#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "services/Fwd.h"
#include "services/ads/AAdverts.h"
#include "services/ads/placements/AdPlacementDefinition.h"

namespace Entities::Monetization {

// The conditions from remote data under which a placement is shown. Remote data can also contain placements that this version of the game doesn't
// have.
struct AdPlacementsConfigDataEntry {
    static void Describe(Engine::TypeBuilder<AdPlacementsConfigDataEntry>& type);
    bool IsUnlocked() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(UnlockRequirement); }
    bool CanShow() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(ShowRequirement); }

    std::string PlacementID;
    std::shared_ptr<Orvo::Unlockables::IRequirement> UnlockRequirement;
    std::shared_ptr<Orvo::Unlockables::IRequirement> ShowRequirement;
};

class AdPlacementsConfigData : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AdPlacementsConfigData>& type);
    const AdPlacementsConfigDataEntry* TryGetEntryByPlacementID(std::string_view placementID) const;

private:
    std::vector<AdPlacementsConfigDataEntry> _entries;
};

// Defines when adverts may appear automatically. Durations are in seconds.
class MonetizationConfigData : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<MonetizationConfigData>& type);

    float CooldownBetweenInterstitials = 0;
    float InterstitialsCooldownAfterRewardedAd = 0;
    std::unique_ptr<Orvo::Conditions::ICondition> CanShowBanner;
    std::unique_ptr<Orvo::Conditions::ICondition> CanShowInterstitial;
    std::unique_ptr<Orvo::Conditions::ICondition> CanShowRewardedAd;
};

// Decides when adverts may appear automatically, and how often each placement grants rewards.
class MonetizationManager : public Orvo::Loader::ALoadableServiceManager<MonetizationManager, Orvo::Timer::ITimerManager> {
public:
    static void Describe(Engine::TypeBuilder<MonetizationManager>& type);

    bool CanShowBanner() const;
    bool CanShowInterstitial(bool ignoreCooldowns = false) const;
    bool CanShowRewardedAd() const { return !_config || Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->CanShowRewardedAd); }
    static AdPlacementDefinition* Find(const std::string& placementID);
    // Returns whether the placement can be used now. Placements without a definition and without remote settings can always be used.
    bool CanShowAdPlacement(const std::string& placementID) const;

    bool ShowBannerIfPossible(const std::string& placement, Orvo::Adverts::BannerPosition position);
    // Shows an interstitial if that is possible now, and returns whether it is shown. If it is, the callback is called when it has closed.
    bool ShowInterstitialIfPossible(const std::string& placementID, Engine::Action<> onClosedOrFailed = {});

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;

private:
    void ListenTo(Orvo::Adverts::IAds& ads);
    void ListenToSkips(Orvo::Skipits::SkipitsManager& skips);
    void OnInterstitial(const std::string&, const Orvo::Adverts::AdInfoRef&, bool isVisible);
    void OnRewardedVideo(const std::string&, const Orvo::Adverts::AdInfoRef&, bool isVisible);
    void OnRewardEarned(const std::string& location, const Orvo::Adverts::AdInfoRef&);
    void OnVideoSkipped(const std::string& location);  // the player used a token or paid instead of watching the video
    void UpdateBanner();

    Engine::Ref<MonetizationConfigData> _config;
    Engine::Ref<AdPlacementsConfigData> _placementsConfig;
    Engine::Ref<AdPlacementDefinition> _bannerPlacement;
    Engine::Ref<MonetizationDataVariable> _data;
    Orvo::Timer::TimerHandler _interstitialsCooldown{"InterstitialsCooldown"};
    Orvo::Timer::TimerHandler _cooldownAfterRewardedAd{"InterstitialsCooldownAfterRewardedAd"};
    std::optional<Orvo::DateTime> _videoStartTime;
    std::optional<Orvo::Adverts::BannerPosition> _wantedBanner;
    Orvo::Utils::SafeSignal<> _onInterstitialClosedOrFailed;
};

}  // namespace Entities::Monetization
