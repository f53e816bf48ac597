#pragma once

#include <functional>

#include "services/ads/AdInfo.h"

namespace Orvo::Adverts {

enum class BannerPosition;

// The formats that networks sell. An interstitial can be shown for a reward, too.
enum class AdFormat { Interstitial = 0, Rewarded = 1, AppOpen = 2, Banner = 3 };

// What a network tells of one of its units: a place for adverts of one format, known by an ID.
struct AdEvent {
    enum class Kind { Initialized, Loaded, LoadFailed, Displayed, DisplayFailed, RewardEarned, Hidden, RevenuePaid, Clicked };

    Kind What = Kind::Initialized;
    std::string Unit;
    int Show = 0;  // the number that the game gave to this showing
    AdInfo Ad;
    std::string Error;
};

// The software of an advertising network. It may answer on any thread, at once, late, twice or never.
class IAdNetwork {
public:
    virtual ~IAdNetwork() = default;
    // Heard from the start.
    std::function<void(const AdEvent&)> OnEvent;

    // These come before Initialize, and again when they change. Without consent nothing may be known of the player.
    virtual void SetHasUserConsent(bool hasConsent) = 0;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void SetExtraParameter(const std::string& name, const std::string& value) = 0;
    virtual void Initialize(const std::string& key) = 0;

    virtual void Load(AdFormat format, const std::string& unit) = 0;
    virtual bool IsReady(const std::string& unit) const = 0;
    virtual void Show(const std::string& unit, const std::string& placement, int show) = 0;

    // A banner is created at its place, or moved there; then it is loaded like the others, and again from time to time while it may
    // refresh itself.
    virtual void PlaceBanner(const std::string& unit, BannerPosition position) = 0;
    virtual void SetBannerAutoRefresh(const std::string& unit, bool refreshes) = 0;
    virtual void ShowBanner(const std::string& unit) = 0;
    virtual void HideBanner(const std::string& unit) = 0;
    virtual void DestroyBanner(const std::string& unit) = 0;
};

}  // namespace Orvo::Adverts
