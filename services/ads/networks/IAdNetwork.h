#pragma once

#include <functional>

#include "engine/math/Color.h"
#include "services/ads/AdInfo.h"

namespace Orvo::Adverts {

enum class BannerPosition;

// The formats of adverts. Interstitials can also be used for rewards.
enum class AdFormat { Interstitial = 0, Rewarded = 1, AppOpen = 2, Banner = 3 };

// An event of an ad unit. An ad unit is a place for adverts of one format, with an ID.
struct AdEvent {
    enum class Kind { Initialized, Loaded, LoadFailed, Displayed, DisplayFailed, RewardEarned, Hidden, RevenuePaid, Clicked };

    Kind What = Kind::Initialized;
    std::string Unit;
    int Show = 0;  // the number that the game assigned to this showing
    AdInfo Ad;
    std::string Error;
};

// The SDK of an advertising network. Its events may arrive on any thread, immediately, late, twice or never.
class IAdNetwork {
public:
    virtual ~IAdNetwork() = default;
    // Called for each event. Must be set before Initialize is called.
    std::function<void(const AdEvent&)> OnEvent;

    // Tells the network whether the player has given consent. Without consent the network must not receive data about the player. Called before
    // Initialize, and again after changes.
    virtual void SetHasUserConsent(bool hasConsent) = 0;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void SetExtraParameter(const std::string& name, const std::string& value) = 0;
    virtual void Initialize(const std::string& key) = 0;
    // Mutes the network's adverts. The sound of the game doesn't change.
    virtual void SetMuted(bool isMuted) = 0;
    virtual bool IsMuted() const = 0;
    // Opens the network's own window for developers, which shows the state of its adverts.
    virtual void ShowTestWindow() = 0;

    virtual void Load(AdFormat format, const std::string& unit) = 0;
    virtual bool IsReady(const std::string& unit) const = 0;
    virtual void Show(const std::string& unit, const std::string& placement, int showingNumber) = 0;

    // Creates or moves a banner. It is then loaded like other adverts, and is updated regularly if auto refresh is on.
    virtual void PlaceBanner(const std::string& unit, BannerPosition position) = 0;
    // Called before a banner is created. Sets whether its height adapts to the screen, and the colour behind it.
    virtual void SetBannerLook(const std::string& unit, bool isAdaptive, const Engine::Color& background) = 0;
    virtual float GetBannerHeight(const std::string& unit) const = 0;  // in pixels
    virtual void SetBannerAutoRefresh(const std::string& unit, bool refreshes) = 0;
    virtual void ShowBanner(const std::string& unit) = 0;
    virtual void HideBanner(const std::string& unit) = 0;
    virtual void DestroyBanner(const std::string& unit) = 0;
};

}  // namespace Orvo::Adverts
