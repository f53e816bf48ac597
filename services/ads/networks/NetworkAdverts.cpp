/*
 * Connects an advertising network to the game's ad units and banners. Load sends consent and
 * platform details, initializes the network and waits for its answer, after which OnInitialized
 * creates the ad units and starts their first loads. From then on each event is moved to the main
 * thread and passed by Handle to the units and banners concerned. NetworkAds parts on the same
 * object share the unit of their format, while a banner keeps its own loading state.
 */
#include "services/ads/networks/NetworkAdverts.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/core/text/Debug.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::Adverts {

using Consent::IConsentManager;
using Core::AGame;
using UserIdentification::IOrvoUserIDProvider;

// The network

void ANetworkAdverts::OnCreate() {
    AAdverts::OnCreate();
    _network = GetObject().GetComponent<IAdNetwork>();
    // Without a network component there are no events, and Load returns at once.
    if (!_network) return;
    _network->OnEvent = [self = Engine::Ref<ANetworkAdverts>(this)](const AdEvent& event) {
        // The event is copied, because the network's own object may be gone when the main thread
        // gets to it. The same holds for this object, hence the check of self.
        AGame::CallOnMainThread([self, event] {
            if (self) self->Handle(event);
        });
    };
}

Engine::Task<> ANetworkAdverts::Load() {
    if (!_network) co_return;
    // Only the first call starts the network. Later calls just wait for the same initialization.
    if (!std::exchange(_hasStarted, true)) Start();
    if (!_isInitialized) co_await Engine::Until([this] { return _isInitialized; });
}

void ANetworkAdverts::Start() {
    // Consent has to reach the network before Initialize. The services may not exist yet, so it is
    // sent again when each of them appears and whenever the consent changes.
    SendConsent();
    SendPlatform();
    AGame::WhenService<IConsentManager>().Then({this, [this](IConsentManager& consent) {
                                                    consent.ConsentChangedSignal().AddListener({this, &ANetworkAdverts::SendConsent});
                                                    SendConsent();
                                                }});
    AGame::WhenService<IOrvoUserIDProvider>().Then({this, &ANetworkAdverts::SendConsent});
    AGame::OnPlatformInfoChanged().AddListener({this, &ANetworkAdverts::SendPlatform});
    _network->Initialize(_sdkKey);
}

// Sends the player's consent to the network. The user ID is only sent if the player has given consent.
void ANetworkAdverts::SendConsent() {
    auto* consent = AGame::Service<IConsentManager>();
    auto* user = AGame::Service<IOrvoUserIDProvider>();
    // A missing consent service counts as no consent. If consent is withdrawn, the empty ID below
    // replaces the one sent before.
    bool isGiven = consent && consent->PersonalizedAdsConsentReceived();
    _network->SetHasUserConsent(isGiven);
    _network->SetUserId(isGiven && user ? user->GetOrvoUserID() : "");
}

void ANetworkAdverts::SendPlatform() { _network->SetExtraParameter("platform", AGame::GetPlatformInfo()); }

void ANetworkAdverts::Handle(AdEvent event) {
    if (event.What == AdEvent::Kind::Initialized) return OnInitialized();
    // A NaN or infinite revenue would spoil every sum it is added to, so it counts as 0.
    if (!std::isfinite(event.Ad.Revenue)) event.Ad.Revenue = 0;
    // Events of a showing are matched by its number, because the unit's ID may have changed since.
    for (const auto& unit : _units) {
        // Showing numbers are unique across units, so the units that don't know the number ignore
        // the event. Events without a number, such as those of a load, are matched by ID.
        if (unit && (event.Show || unit->ID() == event.Unit)) unit->Handle(event);
    }
    for (NetworkBannerAds* banner : GetObject().GetComponents<NetworkBannerAds>()) banner->Handle(event);
}

void ANetworkAdverts::OnInitialized() {
    // A repeated event must not replace the units, because they hold loaded adverts and running
    // showings.
    if (std::exchange(_isInitialized, true)) return;
    for (AdFormat format : {AdFormat::Interstitial, AdFormat::Rewarded, AdFormat::AppOpen}) {
        // A format without an ID gets no unit. Its slot stays empty, which the loop below checks.
        if (!UnitID(format).empty()) _units[static_cast<std::size_t>(format)] = std::make_unique<AdUnit>(*this, format);
    }
    for (AdFormat format : {AdFormat::Interstitial, AdFormat::Rewarded, AdFormat::AppOpen}) {
        if (Unit(format) && AutoLoad(format)) LoadFirst(format);
    }
    for (NetworkBannerAds* banner : GetObject().GetComponents<NetworkBannerAds>()) banner->OnInitialized();
}

// Interstitials and rewarded interstitials use the same ad unit, so both must allow it.
static bool IsAllowed(const ANetworkAdverts& adverts, AdFormat format, bool (NetworkAds::*allows)() const) {
    // Parts of other formats don't count. If an interstitial allows it but a rewarded interstitial
    // doesn't, the result is false; if no part has the format, it is true.
    return std::ranges::all_of(adverts.GetObject().GetComponents<NetworkAds>(),
                               [&](const NetworkAds* part) { return part->Format() != format || (part->*allows)(); });
}

// _autoLoad turns off automatic loading for all formats. It doesn't affect retries, which depend
// on TryLoadOnFailedShowRequest alone.
bool ANetworkAdverts::AutoLoad(AdFormat format) const { return _autoLoad && IsAllowed(*this, format, &NetworkAds::AutoLoad); }
bool ANetworkAdverts::TryLoadOnFailedShowRequest(AdFormat format) const { return IsAllowed(*this, format, &NetworkAds::TryLoadOnFailedShowRequest); }

Engine::Task<> ANetworkAdverts::LoadFirst(AdFormat format) {
    // Lets the code after the wait notice that this object was destroyed in the meantime.
    Engine::Ref<ANetworkAdverts> self(this);
    float delay = 0;
    for (const NetworkAds* part : GetObject().GetComponents<NetworkAds>()) {
        // Parts that share a unit also share its first load, so the longest delay wins: with 2 and
        // 5 seconds it starts after 5.
        if (part->Format() == format) delay = std::max(delay, part->InitDelay());
    }
    if (delay > 0) co_await Engine::UnscaledSeconds(delay);
    if (self) Unit(format)->Load();
}

void ANetworkAdverts::NotifyLoadedChange(AdFormat format) {
    for (NetworkAds* part : GetObject().GetComponents<NetworkAds>()) {
        // Each part of the format is told, because showing the shared advert as one kind also
        // makes it unavailable to the other.
        if (part->Format() == format) part->Signals.AvailabilityChange.Dispatch(part->IsLoaded());
    }
}

// Its adverts

AdFormat NetworkAds::Format() const {
    if (_type == AdType::RewardedVideo) return AdFormat::Rewarded;
    // Every type that isn't a rewarded video or app open advert, including rewarded interstitials,
    // uses the interstitial unit.
    return _type == AdType::AppOpen ? AdFormat::AppOpen : AdFormat::Interstitial;
}

AdUnit* NetworkAds::Unit() const {
    auto* adverts = GetComponent<ANetworkAdverts>();
    return adverts ? adverts->Unit(Format()) : nullptr;
}

void NetworkAds::Load() {
    if (Unit()) Unit()->Load();
}

void NetworkAds::OnShowingEnded(const std::string& location, const AdInfoRef& ad) {
    // A showing that failed before it became visible causes no signal here, so listeners don't get
    // an end without a start.
    if (std::exchange(_isVisible, false)) Signals.VisibleChange.Dispatch(location, ad, false);
}

// Its banner

ANetworkAdverts* NetworkBannerAds::Adverts() const {
    auto* adverts = GetComponent<ANetworkAdverts>();
    // Null until the network is initialized. Until then a request to show the banner is only
    // remembered in _isSetToVisible, and OnInitialized carries it out.
    return adverts && adverts->IsInitialized() ? adverts : nullptr;
}

void NetworkBannerAds::OnInitialized() {
    if (_isSetToVisible) Load();
}

// Loads an advert for the banner. Creates the banner first if it doesn't exist or was destroyed.
void NetworkBannerAds::Load() {
    ANetworkAdverts* adverts = Adverts();
    // _isPlaced and _isLoaded become true only after Adverts() has been found. Other methods rely
    // on this when they check just one of these flags before using the network.
    if (!adverts || _isLoading || _isLoaded) return;
    _id = adverts->UnitID(AdFormat::Banner);
    if (_id.empty()) return;
    if (!std::exchange(_isPlaced, true)) {
        // The look must be set before the banner is created.
        adverts->Network().SetBannerLook(_id, _adaptiveBanners, _backgroundColor);
        adverts->Network().PlaceBanner(_id, _position);
    }
    _isLoading = true;
    // Refreshing stays off until the first attempt has ended, so that the network's updates don't
    // overlap with this load. Handle then applies the configured value.
    adverts->Network().SetBannerAutoRefresh(_id, false);
    adverts->Network().Load(AdFormat::Banner, _id);
}

float NetworkBannerAds::GetBannerHeight() const { return _isPlaced ? Adverts()->Network().GetBannerHeight(_id) : 0; }

void NetworkBannerAds::Preload(const std::string& placement, BannerPosition position, BannerSize) {
    if (!placement.empty()) _placement = placement;
    // The exchange returns the old position, so an existing banner is moved only if the position
    // differs. A banner that doesn't exist yet is created at the new position by Load.
    if (std::exchange(_position, position) != position && _isPlaced) Adverts()->Network().PlaceBanner(_id, position);
    Load();
}

bool NetworkBannerAds::ShowIfReady(const std::string& placement, BannerPosition position, BannerSize size) {
    // Set before loading, so that Handle shows the banner if its advert arrives later.
    SetToVisible(true);
    Preload(placement, position, size);
    if (_isLoaded) Adverts()->Network().ShowBanner(_id);
    // True means that the request was accepted. The banner may still be loading.
    return true;
}

void NetworkBannerAds::Hide(BannerPosition) {
    // A load in progress goes on. When it ends, Handle sees the flag and keeps the banner hidden.
    SetToVisible(false);
    if (_isLoaded) Adverts()->Network().HideBanner(_id);
}

void NetworkBannerAds::DestroyBanner() {
    if (std::exchange(_isPlaced, false)) Adverts()->Network().DestroyBanner(_id);
    // With these flags cleared, the next Load creates the banner anew, and late events of the
    // destroyed one are ignored by Handle.
    _isLoading = _isLoaded = false;
    SetToVisible(false);
}

void NetworkBannerAds::SetToVisible(bool isVisible) {
    // Listeners hear only of changes, so showing a banner twice sends one signal.
    if (std::exchange(_isSetToVisible, isVisible) != isVisible) SetToVisibleChange.Dispatch(isVisible);
}

void NetworkBannerAds::Handle(const AdEvent& event) {
    ANetworkAdverts* adverts = Adverts();
    if (!adverts || !_isPlaced || event.Unit != _id) return;
    IAdNetwork& network = adverts->Network();
    if (event.What == AdEvent::Kind::RevenuePaid || event.What == AdEvent::Kind::Clicked) {
        auto ad = std::make_shared<AdInfo>(event.Ad);
        ad->Revenue = adverts->ToDollars(ad->Revenue);
        // The advert gets the placement that was requested last, because banner events carry no
        // showing of their own.
        ad->Placement = _placement;
        return (event.What == AdEvent::Kind::Clicked ? Clicked : RevenuePaid).Dispatch(ad);
    }
    if (event.What == AdEvent::Kind::LoadFailed) {
        // _isLoaded keeps its value, so a failed update doesn't discard an advert that was loaded
        // before.
        Debug::LogWarning(fmt::format("[Ads] {} failed to load. Error: {}", _id, event.Error), this);
    } else if (event.What == AdEvent::Kind::Loaded) {
        _isLoaded = true;
        if (_isSetToVisible) network.ShowBanner(_id);
        else network.HideBanner(_id);
    } else {
        // Other events say nothing about loading, so they must not end the first attempt below.
        return;
    }
    // The first attempt to load the banner has ended. Further updates and attempts are made by the network, if auto refresh is on.
    if (std::exchange(_isLoading, false)) network.SetBannerAutoRefresh(_id, _autoRefresh);
}

// Descriptions

void ANetworkAdverts::Describe(Engine::TypeBuilder<ANetworkAdverts>& type) { type.Fields<&ANetworkAdverts::_sdkKey, &ANetworkAdverts::_autoLoad>(); }
void NetworkAds::Describe(Engine::TypeBuilder<NetworkAds>& type) {
    type.Field<&NetworkAds::_type>();
    type.Field<&NetworkAds::_initDelay>().AtLeast(0);
    type.Fields<&NetworkAds::_autoLoad, &NetworkAds::_tryLoadOnFailedShowRequest>();
}
void NetworkBannerAds::Describe(Engine::TypeBuilder<NetworkBannerAds>& type) {
    type.Fields<&NetworkBannerAds::_adaptiveBanners, &NetworkBannerAds::_autoRefresh, &NetworkBannerAds::_backgroundColor>();
    // The described value is only the starting position. Preload overwrites the same field with
    // the position it is given.
    type.Field("defaultBannerPosition", &NetworkBannerAds::_position);
}

}  // namespace Orvo::Adverts
