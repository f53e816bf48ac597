#pragma once

#include "services/ads/AAdverts.h"
#include "services/ads/networks/AdUnit.h"

namespace Orvo::Adverts {

// Connects the software of a network, an IAdNetwork on the same object. It starts that once, tells it what the player allows, and
// brings what it says to the main thread.
class ANetworkAdverts : public AAdverts {
public:
    static void Describe(Engine::TypeBuilder<ANetworkAdverts>& type);
    Engine::Task<> Load() override;
    bool IsInitialized() const { return _isInitialized; }

    IAdNetwork& Network() const { return *_network; }
    // Which to load now; empty for what it doesn't sell.
    virtual std::string UnitID(AdFormat format) const = 0;
    virtual double InDollars(double revenue) const { return revenue; }
    bool AutoLoad() const { return _autoLoad; }

    // None before the network has started.
    AdUnit* Unit(AdFormat format) const { return _units[static_cast<std::size_t>(format)].get(); }
    void TellLoadedChange(AdFormat format);

protected:
    void OnCreate() override;

private:
    void Start();
    void TellConsent();
    void TellPlatform();
    void Hear(AdEvent event);
    void OnInitialized();

    std::string _sdkKey;
    bool _autoLoad = true;
    Engine::Ref<IAdNetwork> _network;
    std::array<std::unique_ptr<AdUnit>, 3> _units;
    bool _hasStarted = false;
    bool _isInitialized = false;
};

// A network's adverts of one kind. Interstitials that reward come from the same unit as the others.
class NetworkAds : public Engine::Component, public IFullScreenAds {
public:
    static void Describe(Engine::TypeBuilder<NetworkAds>& type);

    AdType Type() const override { return _type; }
    AdFormat Format() const;
    void Load() override;
    bool IsLoaded() const override { return Unit() && Unit()->IsLoaded(); }
    bool IsVisible() const override { return _isVisible; }
    AdInfoRef CurrentAdInfo() const override { return IsLoaded() ? Unit()->Next() : nullptr; }
    bool ShowIfReady(const std::string& location) override { return Unit() && Unit()->Show(location, *this); }

    // One is on its way to the screen, which counts as visible; the player sees it; it is gone, whether he saw it or not.
    void Open() { _isVisible = true; }
    void TellSeen(const std::string& location, const AdInfoRef& ad) { Signals.VisibleChange.Dispatch(location, ad, true); }
    void Close(const std::string& location, const AdInfoRef& ad);

private:
    AdUnit* Unit() const;

    AdType _type = AdType::RewardedVideo;
    bool _isVisible = false;
};

// A network's banner. It is seen while it is wanted and loaded.
class NetworkBannerAds : public Engine::Component, public IBannerAds {
public:
    static void Describe(Engine::TypeBuilder<NetworkBannerAds>& type);

    void Preload(const std::string& placement, BannerPosition position, BannerSize size) override;
    bool IsLoaded(BannerPosition, BannerSize) const override { return _isLoaded; }
    bool ShowIfReady(const std::string& placement, BannerPosition position, BannerSize size) override;
    void Hide(BannerPosition position) override;
    void DestroyBanner() override;
    bool IsSetToVisible() const override { return _isSetToVisible; }

    void OnInitialized();
    void Hear(const AdEvent& event);

private:
    ANetworkAdverts* Adverts() const;  // none before the network has started
    void SetToVisible(bool isVisible);
    void Load();

    bool _autoRefresh = true;
    BannerPosition _position = BannerPosition::Bottom;
    std::string _placement;  // that was named last
    std::string _id;
    bool _isPlaced = false;
    bool _isLoading = false;
    bool _isLoaded = false;
    bool _isSetToVisible = false;
};

}  // namespace Orvo::Adverts
