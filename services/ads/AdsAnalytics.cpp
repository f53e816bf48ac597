/*
 * Turns the signals of the advert and skip services into analytics events. RegisterListeners waits
 * for each service and then connects its signals to the methods that report them. Views, clicks
 * and revenue are dropped if the advert is null or their tracking flag is off, and share LogAdvert
 * for their common parameters. Skips, missing videos and watched videos are logged as ad
 * interactions instead, and revenue is logged in both forms. The counts of watched adverts are
 * only read here, never raised.
 */
#include "engine/Time.h"
#include "services/ads/placements/AdsManager.h"
#include "services/ads/skips/CurrencySkipVideoButton.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Orvo::Adverts {

using namespace Analytics;
using Core::AGame;

namespace {

std::string_view CodeOf(RewardedAdOptimizationType type) {
    switch (type) {
        case RewardedAdOptimizationType::Undefined: return "undef";
        case RewardedAdOptimizationType::NoOptimization: return "no_opt";
        case RewardedAdOptimizationType::InterstitialPreference: return "int_pref";
        case RewardedAdOptimizationType::InterstitialFallback: return "int_fb";
        case RewardedAdOptimizationType::InterstitialBetterRevenue: return "int_rev";
        case RewardedAdOptimizationType::VideoFallback: return "vid_fb";
    }
    // Reached only by a number that matches no enumerator, for example after a cast.
    return "unknown";
}

// Reports shown and clicked adverts, their revenue, the number of watched videos, and places where a video couldn't be displayed.
class AdsAnalyticsModule : public AAnalyticsModule {
public:
    static void Describe(Engine::TypeBuilder<AdsAnalyticsModule>& type) {
        using Self = AdsAnalyticsModule;
        type.Fields<&Self::_trackAdImpressions, &Self::_trackAdViews, &Self::_trackAdClicks>();
        type.Field<&Self::_rewardedAdsWatched>().Needed("RewardedAdsWatched variable is not assigned.");
        type.Field<&Self::_interstitialAdsWatched>().Needed("InterstitialAdsWatched variable is not assigned.");
    }

protected:
    void RegisterListeners() override {
        AGame::WhenService<IAds>().Then({this, &AdsAnalyticsModule::ListenTo});
        AGame::WhenService<Skipits::SkipitsManager>().Then({this, &AdsAnalyticsModule::ListenToSkips});
        On<EventVideoPaidInstead>(
            [this](const EventVideoPaidInstead& event) { LogEconomySpend(Analytics(), "video").SinkId(event.LocationID).ParamAmounts(event.Price); });
    }

private:
    // Sent as the ad platform whichever network delivered the advert; the network's own name goes
    // into the ad source.
    static constexpr const char* Platform = "applovinMax";

    void ListenTo(IAds& ads) {
        AdSignals& videos = ads.Signals(AdType::RewardedVideo);
        AdSignals& interstitials = ads.Signals(AdType::Interstitial);
        On(videos.Completed, [this](const std::string& location, const AdInfoRef& ad) { ReportWatched(location, ad); });
        On(videos.FailedToDisplay, [this](const std::string& location, const AdInfoRef&) { ReportMissing(location); });
        // Only the start of a video counts as a view. Its end is ignored here, because a watched
        // video is reported through Completed.
        On(videos.VisibleChange, [this](const std::string& location, const AdInfoRef& ad, bool isVisible) {
            if (isVisible) ReportView(location, ad);
        });
        // The location is left out, so the context of an interstitial's view is the screen alone.
        // The user property is updated when the advert closes, with the count as it stands at that
        // moment.
        On(interstitials.VisibleChange, [this](const std::string&, const AdInfoRef& ad, bool isVisible) {
            if (isVisible) ReportView("", ad);
            else if (_interstitialAdsWatched) Analytics().SetUserProperty("ad_inter_watched", std::to_string(_interstitialAdsWatched->GetValue()));
        });
        for (AdType type : {AdType::RewardedVideo, AdType::RewardedInterstitial, AdType::Interstitial}) {
            // The type is captured by value because the listener runs long after this loop has
            // ended.
            On(ads.Signals(type).RevenuePaid,
               [=, this](const std::string& location, const AdInfoRef& ad) { ReportRevenue(type == AdType::Interstitial ? "" : location, ad); });
            On(ads.Signals(type).Clicked, [this](const std::string& location, const AdInfoRef& ad) { ReportClick(location, ad); });
        }
        On(ads.OnBannerRevenuePaidSignal, [this](const AdInfoRef& ad) { ReportRevenue("", ad); });
        On(ads.OnBannerClickedSignal, [this](const AdInfoRef& ad) { ReportClick("", ad); });
    }
    void ListenToSkips(Skipits::SkipitsManager& skips) {
        On(skips.OnAdSkipped, [this](const std::string& location, bool isFree) {
            LogAdInteraction(Analytics(), isFree ? AdAction::FreeSkip : AdAction::Skipit, "rewarded").Context(location);
        });
    }

    // Combines the current screen with the location of the advert.
    std::string ContextOf(const std::string& location) const {
        const std::string& screen = Analytics().LastScreenClass();
        // The underscore appears only between two non-empty parts: "Shop" and "chest" give
        // "Shop_chest", while "Shop" with an empty location stays "Shop".
        return screen + (screen.empty() || location.empty() ? "" : "_") + location;
    }
    // Fills in the parameters common to views, clicks and revenue, and returns the event so that
    // the caller can add its own. Callers must check the advert for null first, as it is
    // dereferenced to get here.
    AnalyticsEvent& LogAdvert(const char* name, const std::string& location, const AdInfo& ad) {
        AnalyticsEvent& event = Analytics().LogConversionEvent(name);
        event.Param("context", ContextOf(location)).Param("ad_platform", Platform).Param("ad_source", ad.NetworkName);
        event.Param("ad_unit_name", ad.AdUnitIdentifier).Param("ad_format", ad.AdFormat).Param("currency", "USD").Param("value", ad.Revenue);
        if (ad.Optimization) event.Param("ad_optimization", CodeOf(*ad.Optimization));
        return event;
    }

    void ReportRevenue(const std::string& location, const AdInfoRef& ad) {
        if (!ad || !_trackAdImpressions) return;
        // The duration is measured up to this moment rather than taken from AdDuration, which
        // stays 0 until UpdateAdDuration is called. It is -1 if the advert's start was never
        // recorded.
        LogAdvert("ad_impression", location, *ad).Param("ad_duration", ad->GetCurrentAdDuration());
        auto event = LogAdInteraction(Analytics(), AdAction::Impression, ad->AdFormat);
        event.Context(ContextOf(location)).AdSource(ad->NetworkName).AdPlatform(Platform).AdUnitId(ad->AdUnitIdentifier);
        event.AdRevenue(ad->Revenue).AdDuration(ad->GetCurrentAdDuration());
        if (ad->Optimization) event.AdOptimization(CodeOf(*ad->Optimization));
    }
    void ReportView(const std::string& location, const AdInfoRef& ad) {
        if (ad && _trackAdViews) LogAdvert("ad_view", location, *ad);
    }
    void ReportClick(const std::string& location, const AdInfoRef& ad) {
        if (ad && _trackAdClicks) LogAdvert("ad_click", location, *ad);
    }
    void ReportWatched(const std::string& location, const AdInfoRef& ad) {
        // Without the counter variable, the whole report is dropped, including the interaction
        // event that doesn't use the count.
        if (!ad || !_rewardedAdsWatched) return;
        // Includes the current video only if the counter was raised before Completed was
        // dispatched. Changing that order would shift the user property and the milestones by one.
        int count = _rewardedAdsWatched->GetValue();
        Analytics().SetUserProperty("ad_rew_watched", std::to_string(count));
        auto event = LogAdInteraction(Analytics(), AdAction::Watched, "rewarded");
        event.Context(ContextOf(location)).AdDuration(ad->AdDuration()).AdSource(ad->NetworkName);
        event.AdUnitId(ad->AdUnitIdentifier).AdCreativeId(ad->CreativeIdentifier);
        if (ad->Optimization) event.AdOptimization(CodeOf(*ad->Optimization));
        static constexpr int milestones[] = {3, 5, 10, 20, 30};
        // Needs an exact match: a count of 5 logs "user_ads_watched_5", and 6 logs nothing. A
        // count that jumps from 4 to 6 skips the milestone.
        if (std::ranges::find(milestones, count) != std::end(milestones)) Analytics().LogConversionEvent(fmt::format("user_ads_watched_{}", count));
    }
    // Reports a location at most once every 15 seconds.
    void ReportMissing(const std::string& location) {
        constexpr double pause = 15;
        double now = Engine::Time::RealSinceStart();
        // Forgets expired locations first, so that the insertion below succeeds for them again and
        // the map doesn't keep old entries.
        std::erase_if(_missing, [&](const auto& entry) { return entry.second + pause < now; });
        // Insertion fails while the location is still in the map, and leaves its old time
        // unchanged, so repeated failures don't extend the pause. After a report at second 100, a
        // failure at 110 is ignored and one at 116 is reported again.
        if (_missing.emplace(location, now).second) LogAdInteraction(Analytics(), AdAction::NotAvailable, "rewarded").Context(location);
    }

    // Switches off both events that ReportRevenue logs, not just "ad_impression".
    bool _trackAdImpressions = true;
    bool _trackAdViews = true;
    bool _trackAdClicks = true;
    Engine::Ref<Saving::PersistentIntVariable> _rewardedAdsWatched;  // counted by AdsManager
    Engine::Ref<Saving::PersistentIntVariable> _interstitialAdsWatched;
    // Maps a location to the time of its last reported missing video, in seconds since the start.
    std::map<std::string, double> _missing;
};

}  // namespace
}  // namespace Orvo::Adverts
