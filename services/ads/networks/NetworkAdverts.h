#pragma once

#include "services/ads/AAdverts.h"
#include "services/ads/networks/AdUnit.h"

namespace Orvo::Adverts {

// Connects an IAdNetwork on the same object to the game. Initializes it once, sends it the player's consent, and forwards its events to the
// main thread.
class ANetworkAdverts : public AAdverts {
public:
    static void Describe(Engine::TypeBuilder<ANetworkAdverts>& type);
    Engine::Task<> Load() override;
    bool IsInitialized() const { return _isInitialized; }

    IAdNetwork& Network() const { return *_network; }
    // Returns the ID of the ad unit to load, or an empty string if the format isn't supported.
    virtual std::string UnitID(AdFormat format) const = 0;
    virtual double ToDollars(double revenue) const { return revenue; }
    // Returns whether adverts of this format are loaded before the game requests one.
    bool AutoLoad(AdFormat format) const;
    // Returns whether a request loads an advert if none is loaded, and whether failed attempts to load one are repeated.
    bool TryLoadOnFailedShowRequest(AdFormat format) const;

    // Returns the ad unit for this format. Returns null if the network hasn't started or doesn't support the format, and for banners, which have no
    // AdUnit.
    AdUnit* Unit(AdFormat format) const { return _units[static_cast<std::size_t>(format)].get(); }
    void NotifyLoadedChange(AdFormat format);

protected:
    void OnCreate() override;

private:
    void Start();
    void SendConsent();
    void SendPlatform();
    void Handle(AdEvent event);
    void OnInitialized();
    Engine::Task<> LoadFirst(AdFormat format);

    std::string _sdkKey;
    bool _autoLoad = true;
    Engine::Ref<IAdNetwork> _network;
    std::array<std::unique_ptr<AdUnit>, 3> _units;
    bool _hasStarted = false;
    bool _isInitialized = false;
};

// The network's adverts of one type. Rewarded interstitials use the same ad unit as other interstitials.
class NetworkAds : public Engine::Component, public IFullScreenAds {
public:
    static void Describe(Engine::TypeBuilder<NetworkAds>& type);

    AdType Type() const override { return _type; }
    AdFormat Format() const;
    float InitDelay() const { return _initDelay; }
    bool AutoLoad() const { return _autoLoad; }
    bool TryLoadOnFailedShowRequest() const { return _tryLoadOnFailedShowRequest; }
    void Load() override;
    bool IsLoaded() const override { return Unit() && Unit()->IsLoaded(); }
    bool IsVisible() const override { return _isVisible; }
    AdInfoRef CurrentAdInfo() const override { return IsLoaded() ? Unit()->Next() : nullptr; }
    bool ShowIfReady(const std::string& location) override { return Unit() && Unit()->Show(location, *this); }

    // AdUnit calls these functions for each showing. The advert counts as visible from the request on. OnShowingEnded is also called if the advert
    // never appeared.
    void OnShowingRequested() { _isVisible = true; }
    void OnShowingDisplayed(const std::string& location, const AdInfoRef& ad) { Signals.VisibleChange.Dispatch(location, ad, true); }
    void OnShowingEnded(const std::string& location, const AdInfoRef& ad);

private:
    AdUnit* Unit() const;

    AdType _type = AdType::RewardedVideo;
    float _initDelay = 0;  // seconds between the start of the network and the first load
    bool _autoLoad = true;
    bool _tryLoadOnFailedShowRequest = true;
    bool _isVisible = false;
};

// The network's banner. It is visible if it is requested and loaded.
class NetworkBannerAds : public Engine::Component, public IBannerAds {
public:
    static void Describe(Engine::TypeBuilder<NetworkBannerAds>& type);

    void Preload(const std::string& placement, BannerPosition position, BannerSize size) override;
    bool IsLoaded(BannerPosition, BannerSize) const override { return _isLoaded; }
    bool ShowIfReady(const std::string& placement, BannerPosition position, BannerSize size) override;
    void Hide(BannerPosition position) override;
    void DestroyBanner() override;
    bool IsSetToVisible() const override { return _isSetToVisible; }
    float GetBannerHeight() const override;

    void OnInitialized();
    void Handle(const AdEvent& event);

private:
    ANetworkAdverts* Adverts() const;  // null before the network has started
    void SetToVisible(bool isVisible);
    void Load();

    bool _adaptiveBanners = true;
    bool _autoRefresh = true;
    Engine::Color _backgroundColor{0, 0, 0, 1};
    BannerPosition _position = BannerPosition::Bottom;
    std::string _placement;  // the place in the game that last requested the banner
    std::string _id;
    bool _isPlaced = false;
    bool _isLoading = false;
    bool _isLoaded = false;
    bool _isSetToVisible = false;
};

}  // namespace Orvo::Adverts
