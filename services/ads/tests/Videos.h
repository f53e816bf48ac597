/*
 * Stands in for an ad service that has one rewarded video. ShowLiveAd stores the location and
 * marks the video visible, and End reports the result through the callbacks of BaseAdsManager. End
 * is called by Play after its wait, or by the test if endsByItself is false.
 */
#pragma once

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "services/ads/BaseAdsManager.h"

namespace Orvo::Adverts {

// Simulates videos. Each one takes a second, or runs until the test ends it. The test decides whether it is watched to the end.
class Videos : public BaseAdsManager {
public:
    static void Describe(Engine::TypeBuilder<Videos>& type) { type.Base<BaseAdsManager>(); }
    std::vector<AAdverts*> GetAdverts() const override { return {}; }
    bool IsVisible(AdType type) const override { return type == AdType::RewardedVideo && _isVisible; }
    void End(bool isWatched) {
        // Clears the flag and checks it in one step, so a second End for the same video reports
        // nothing.
        if (!std::exchange(_isVisible, false)) return;
        if (isWatched) OnCompleted(AdType::RewardedVideo, _location, nullptr);
        OnVisibleChange(AdType::RewardedVideo, _location, nullptr, false);
    }
    bool GrantsRewardAt(const std::string&) override { return pays; }
    bool pays = true;
    bool watches = true;
    bool endsByItself = true;

protected:
    // Only one video runs at a time, so none is on offer while one is visible.
    bool HasLiveAd(AdType) const override { return !_isVisible; }
    bool ShowLiveAd(AdType, const std::string& location) override {
        _location = location;
        _isVisible = true;
        if (endsByItself) Play();
        return true;
    }

private:
    Engine::Task<> Play() {
        co_await Engine::UnscaledSeconds(1);
        // Reads watches after the wait, so a test can still change it while the video runs.
        End(watches);
    }

    std::string _location;
    bool _isVisible = false;
};

inline const Engine::Described<Videos> describedVideos;

}  // namespace Orvo::Adverts
