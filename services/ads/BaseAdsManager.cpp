/*
 * Puts several advert networks behind one interface, so that the game asks for a type of advert
 * and the first network in GetAdverts order that can serve it does so. Loading connects each
 * network's signals once, and they come back through the On... handlers, which update sound, crash
 * keys and stored rewards before the game's own signals are dispatched. Subclasses decide the
 * order by overriding GetAdverts. _networks holds the connected networks and answers questions
 * about banners, while most requests call GetAdverts anew, because the order can change between
 * calls. All removal settings meet in HasRemoveAds, and a change of them makes availability be
 * dispatched again.
 */
#include "services/ads/BaseAdsManager.h"

#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/UniversalCrashAnalytics.h"
#include "framework/core/text/Debug.h"
#include "services/ads/BannerUtil.h"
#include "services/ads/WatchVideo.h"

namespace Orvo::Adverts {

using ControlExpressions::IOfferWall;

// Start and end

Engine::Task<> BaseAdsManager::LoadRoutine(Loader::ProgressCallback) {
    // The limit is one moment shared by all networks, not a timeout for each. With _loadTimeout
    // 10, a first network that takes 7 seconds leaves 3 for the others. Once the limit has passed,
    // the remaining networks are still started, but not waited for.
    double limit = Engine::Time::UnscaledNow() + _loadTimeout;
    for (AAdverts* adverts : GetAdverts()) {
        // GetAdverts may list a network twice, for example when PriorityAdsManager also names it
        // as the offer wall's network. A second connection would forward each of its signals
        // twice.
        if (std::ranges::find(_networks, adverts, &Engine::Ref<AAdverts>::Get) != _networks.end()) continue;
        _networks.emplace_back(adverts);
        ConnectSignals(*adverts);
    }
    // Iterates over a copy, because the routine can be suspended in the loop and _networks may
    // change meanwhile.
    for (const auto& adverts : std::vector(_networks)) {
        if (!adverts) continue;
        // The name is read before the wait, so that the warning below doesn't have to use the
        // network afterwards.
        std::string name = adverts->Name();
        Engine::Task<> load = adverts->Load();
        if (!load.IsDone()) co_await Engine::Until([&] { return load.IsDone() || Engine::Time::UnscaledNow() >= limit; });
        if (!load.IsDone()) Debug::LogWarning(fmt::format("[Ads] The game starts without {}, which takes too long.", name), this);
    }
}

void BaseAdsManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<IOfferWall>();
}

void BaseAdsManager::UnregisterService() {
    UnregisterAs<IOfferWall>();
    ALoadableServiceManager::UnregisterService();
}

void BaseAdsManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    // If the manager is destroyed while an advert is open, the closing signal can no longer unmute
    // the game. Does nothing if the game isn't muted.
    SetMuted(false);
}

void BaseAdsManager::ConnectSignals(AAdverts& adverts) {
    for (std::size_t type = 0; type < AdTypeCount; ++type) {
        if (IFullScreenAds* part = adverts.FullScreen(static_cast<AdType>(type))) ConnectSignals(*part);
    }
    if (IBannerAds* banner = adverts.Banner()) {
        banner->SetToVisibleChange.AddListener({this, [this](bool isVisible) { OnBannerSetToVisibleChangeSignal.Dispatch(isVisible); }});
        banner->RevenuePaid.AddListener({this, [this](const AdInfoRef& ad) { OnBannerRevenuePaidSignal.Dispatch(ad); }});
        banner->Clicked.AddListener({this, [this](const AdInfoRef& ad) { OnBannerClickedSignal.Dispatch(ad); }});
    }
    IOfferWallAds* wall = adverts.OfferWall();
    if (!wall) return;
    // The network's own value is ignored: when one offer wall becomes unavailable, that of another
    // network may still be ready.
    wall->AvailabilityChange.AddListener({this, [this](bool) { OnOfferWallLoadedChangeSignal.Dispatch(IsOfferWallReady()); }});
    wall->CurrencyChange.AddListener({this, [this](const OfferWallReport& report) { OnOfferWallCurrencyChangeSignal.Dispatch(report); }});
    wall->VisibleChange.AddListener({this, [this](bool isVisible) {
                                         SetMuted(isVisible && ShouldMute(AdType::OfferWall));
                                         if (!isVisible) SetAdsContext(AdsContext::None);
                                         OnOfferWallVisibleChangeSignal.Dispatch(isVisible);
                                     }});
}

void BaseAdsManager::ConnectSignals(IFullScreenAds& part) {
    AdType type = part.Type();
    AdSignals& signals = part.Signals;
    // The flag is dropped here too, since OnLoadedChange asks IsReady, which covers all networks
    // and removed adverts.
    signals.AvailabilityChange.AddListener({this, [=, this](bool) { OnLoadedChange(type); }});
    signals.VisibleChange.AddListener(
        {this, [=, this](const std::string& location, const AdInfoRef& ad, bool isVisible) { OnVisibleChange(type, location, ad, isVisible); }});
    signals.Completed.AddListener({this, [=, this](const std::string& location, const AdInfoRef& ad) { OnCompleted(type, location, ad); }});
    signals.FailedToDisplay.AddListener(
        {this, [=, this](const std::string& location, const AdInfoRef& ad) { OnFailedToDisplay(type, location, ad); }});
    signals.RevenuePaid.AddListener(
        {this, [=, this](const std::string& location, const AdInfoRef& ad) { Signals(type).RevenuePaid.Dispatch(location, ad); }});
    signals.Clicked.AddListener(
        {this, [=, this](const std::string& location, const AdInfoRef& ad) { Signals(type).Clicked.Dispatch(location, ad); }});
}

// Full-screen adverts

std::vector<IFullScreenAds*> BaseAdsManager::PartsOf(AdType type) const {
    std::vector<IFullScreenAds*> parts;
    for (AAdverts* adverts : GetAdverts()) {
        if (IFullScreenAds* part = adverts->FullScreen(type)) parts.push_back(part);
    }
    return parts;
}

bool BaseAdsManager::IsRemoved(AdType type) const {
    // Adverts that the player opens by choice, such as rewarded videos and the offer wall, stay
    // available after a purchase that removes adverts.
    bool appearsAutomatically = type == AdType::Interstitial || type == AdType::AppOpen || type == AdType::Popup;
    return appearsAutomatically && HasRemoveAds();
}

bool BaseAdsManager::HasLiveAd(AdType type) const {
    if (type != AdType::OfferWall) return std::ranges::any_of(PartsOf(type), [](const IFullScreenAds* part) { return part->IsLoaded(); });
    return std::ranges::any_of(GetAdvertsWithOfferWall(),
                               [](const AAdverts* adverts) { return adverts->OfferWall() && adverts->OfferWall()->IsLoaded(); });
}

bool BaseAdsManager::IsVisible(AdType type) const {
    if (type != AdType::OfferWall) return std::ranges::any_of(PartsOf(type), [](const IFullScreenAds* part) { return part->IsVisible(); });
    // Asks all networks, not just GetAdvertsWithOfferWall, because any open wall must block the
    // next advert.
    return std::ranges::any_of(GetAdverts(), [](const AAdverts* adverts) { return adverts->OfferWall() && adverts->OfferWall()->IsVisible(); });
}

static AdsContext ContextOf(AdType type) {
    switch (type) {
        case AdType::RewardedVideo: return AdsContext::RewardedVideo;
        case AdType::RewardedInterstitial: return AdsContext::RewardedInterstitial;
        case AdType::Interstitial: return AdsContext::Interstitial;
        case AdType::OfferWall: return AdsContext::OfferWall;
        // App-open adverts and popups have no context of their own. ShowIfReady therefore doesn't
        // unload assets for them either.
        default: return AdsContext::None;
    }
}

bool BaseAdsManager::ShowIfReady(AdType type, const std::string& location, bool ignoreRemoveAds) {
    if (IsRemoved(type) && !ignoreRemoveAds) return false;
    // Only one advert may cover the screen, so a visible advert of any type, not just the
    // requested one, refuses the request.
    for (std::size_t other = 0; other < AdTypeCount; ++other) {
        if (IsVisible(static_cast<AdType>(other))) return false;
    }
    if (_releaseResourcesBeforeShowingAd && type != AdType::OfferWall && ContextOf(type) != AdsContext::None) Engine::Assets::UnloadUnused();
    // The context is set before the networks are asked, so that it is already right if a network
    // reports its advert as visible during the call. It is taken back if none shows one.
    SetAdsContext(ContextOf(type));
    if (ShowLiveAd(type, location)) return true;
    SetAdsContext(AdsContext::None);
    return false;
}

bool BaseAdsManager::ShowLiveAd(AdType type, const std::string& location) {
    // any_of stops at the first success. If the first network has nothing and the second shows its
    // advert, the third isn't asked.
    if (type != AdType::OfferWall) return std::ranges::any_of(PartsOf(type), [&](IFullScreenAds* part) { return TryShow(*part, location); });
    return std::ranges::any_of(GetAdvertsWithOfferWall(),
                               [&](AAdverts* adverts) { return adverts->OfferWall() && adverts->OfferWall()->ShowIfReady(location); });
}

bool BaseAdsManager::TryShow(IFullScreenAds& part, const std::string& location) {
    // The crash key is set before the attempt, so that a crash while the advert opens is reported
    // with its data.
    SetCurrentAdInfo(part.CurrentAdInfo());
    // Stays false unless ShowIfReady returns true, so an attempt that breaks off counts as not
    // shown and the next network gets its chance.
    bool isShown = false;
    Engine::Guarded("Showing an advert", [&] { isShown = part.ShowIfReady(location); });
    if (!isShown) SetCurrentAdInfo(nullptr);
    return isShown;
}

// Events of the networks

void BaseAdsManager::OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible) {
    SetMuted(isVisible && ShouldMute(type));
    if (ad) isVisible ? ad->OnAdShow() : ad->UpdateAdDuration();
    // The state is cleared before the signal is dispatched. A listener may open the next advert in
    // response to the closing, and clearing afterwards would erase that advert's context.
    if (!isVisible) {
        SetAdsContext(AdsContext::None);
        SetCurrentAdInfo(nullptr);
    }
    Signals(type).VisibleChange.Dispatch(location, ad, isVisible);
}

void BaseAdsManager::OnCompleted(AdType type, const std::string& location, const AdInfoRef& ad) {
    if (ad) ad->UpdateAdDuration();
    // The reward is stored before anyone is notified, so that listeners of Completed and of the
    // event can already collect it with TakeReward.
    KeepReward(location);
    Signals(type).Completed.Dispatch(location, ad);
    Core::Announce("A video was watched", EventVideoWatched{{}, location});
}

void BaseAdsManager::KeepReward(const std::string& location) {
    // Duplicates are intended: two videos watched at one location are two entries, and each
    // TakeReward uses up one. Without _earnedRewards the list lives in memory and ends with this
    // object.
    EarnedRewards().push_back(location);
    if (_earnedRewards) _earnedRewards->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
}

bool BaseAdsManager::TakeReward(const std::string& location) {
    auto found = std::ranges::find(EarnedRewards(), location);
    if (found == EarnedRewards().end()) return false;
    // Erases just the entry that was found, so further rewards for the same location remain.
    EarnedRewards().erase(found);
    if (_earnedRewards) _earnedRewards->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    return true;
}

void BaseAdsManager::OnFailedToDisplay(AdType type, const std::string& location, const AdInfoRef& ad) {
    if (type == AdType::RewardedVideo || type == AdType::RewardedInterstitial) Core::Announce("A video failed", EventVideoMissing{{}, location});
    Signals(type).FailedToDisplay.Dispatch(location, ad);
}

bool BaseAdsManager::ShouldMute(AdType type) const {
    switch (type) {
        case AdType::RewardedVideo: return _muteOnRewardedVideo;
        case AdType::RewardedInterstitial: return _muteOnRewardedInterstitial;
        case AdType::AppOpen: return _muteOnAppOpen;
        case AdType::Interstitial: return _muteOnInterstitial;
        case AdType::OfferWall: return _muteOnOfferWall;
        default: return false;
    }
}

void BaseAdsManager::SetMuted(bool isMuted) {
    // Repeated values are dropped, so mute and unmute calls from here alternate. Two opening
    // signals in a row mute once, and the first closing signal unmutes.
    if (std::exchange(_isMuted, isMuted) == isMuted) return;
    isMuted ? MuteSoundsAndMusic() : UnmuteSoundsAndMusic();
}

void BaseAdsManager::SetAdsContext(AdsContext context) {
    UniversalCrashAnalytics::SetCustomKey("AdContext", std::string(Engine::EnumText(context)));
    AdsContextChangedSignal.Dispatch(context);
}

void BaseAdsManager::SetCurrentAdInfo(const AdInfoRef& ad) {
    UniversalCrashAnalytics::SetCustomKey("AdInfo", ad ? ad->AdUnitIdentifier + ":" + ad->NetworkName : "None");
}

void BaseAdsManager::ForceAdsAvailabilityUpdate() {
    for (AdType type :
         {AdType::AppOpen, AdType::Interstitial, AdType::OfferWall, AdType::Popup, AdType::RewardedInterstitial, AdType::RewardedVideo}) {
        // The offer wall has its own signal, as its entry in Signals is never dispatched.
        auto& signal = type == AdType::OfferWall ? OnOfferWallLoadedChangeSignal : Signals(type).AvailabilityChange;
        signal.Dispatch(IsReady(type));
    }
}

// Removed adverts

void BaseAdsManager::SetHasRemoveAds(bool hasRemoveAds) {
    _hasRemoveAds = hasRemoveAds;
    OnRemoveAdsChanged();
}

void BaseAdsManager::SetSubscription(const std::string& productId, bool isActive) {
    // insert and erase report whether the set really changed. Activating the same product twice
    // notifies listeners once, and ending an unknown subscription notifies nobody.
    if (isActive ? _subscriptions.insert(productId).second : _subscriptions.erase(productId) > 0) OnRemoveAdsChanged();
}

void BaseAdsManager::OnRemoveAdsChanged() {
    // Sends the combined state, not the setting that changed: if a purchase is revoked while a
    // subscription is active, listeners still receive true.
    HasRemoveAdsChangeSignal.Dispatch(HasRemoveAds());
    ForceAdsAvailabilityUpdate();
}

void BaseAdsManager::SetForceRemoveAds(bool force) {
    _forceRemoveAds = force;
    ForceRemoveAdsChangeSignal.Dispatch(force);
    OnRemoveAdsChanged();
}

void BaseAdsManager::SetIsDeveloper(bool isDeveloper) {
    _isDeveloper = isDeveloper;
    ForceAdsAvailabilityUpdate();
}

// Banners

void BaseAdsManager::PreloadBanner(const std::string& placement, BannerPosition position, BannerSize size) {
    for (AAdverts* adverts : GetAdverts()) {
        // Every network preloads, since ShowBannerIfReady goes down the list until one of them
        // accepts.
        if (IBannerAds* banner = adverts->Banner()) banner->Preload(placement, position, size);
    }
}

bool BaseAdsManager::IsBannerReady(BannerPosition position, BannerSize size) const {
    return !HasRemoveAds() && std::ranges::any_of(GetAdverts(), [&](const AAdverts* adverts) {
        return adverts->Banner() && adverts->Banner()->IsLoaded(position, size);
    });
}

void BaseAdsManager::AnnounceBanner(bool willBeVisible) {
    // Must run before the networks are told to show or hide, because it compares the coming state
    // with the current one.
    if (IsBannerSetToVisible() != willBeVisible) OnBannerBeforeVisibilityChangedSignal.Dispatch(willBeVisible);
}

bool BaseAdsManager::ShowBannerIfReady(const std::string& placement, BannerPosition position, BannerSize size) {
    if (HasRemoveAds()) return false;
    // This announces the request, not its result: it is sent even if no network then accepts the
    // banner.
    AnnounceBanner(true);
    return std::ranges::any_of(GetAdverts(),
                               [&](AAdverts* adverts) { return adverts->Banner() && adverts->Banner()->ShowIfReady(placement, position, size); });
}

void BaseAdsManager::HideBanner(BannerPosition position) {
    AnnounceBanner(false);
    for (AAdverts* adverts : GetAdverts()) {
        if (IBannerAds* banner = adverts->Banner()) banner->Hide(position);
    }
}

void BaseAdsManager::DestroyBanner() {
    AnnounceBanner(false);
    for (AAdverts* adverts : GetAdverts()) {
        if (IBannerAds* banner = adverts->Banner()) banner->DestroyBanner();
    }
}

bool BaseAdsManager::IsBannerSetToVisible() const {
    // Before LoadRoutine has connected a network, the list is empty and the result is false.
    return std::ranges::any_of(_networks, [](const auto& adverts) { return adverts && adverts->Banner() && adverts->Banner()->IsSetToVisible(); });
}

float BaseAdsManager::GetBannerHeight() const {
    for (const auto& adverts : _networks) {
        IBannerAds* banner = adverts ? adverts->Banner() : nullptr;
        float height = banner && banner->IsSetToVisible() ? banner->GetBannerHeight() : 0;
        // Zero, infinite and NaN heights are skipped. If one network reports 0 and the next 150,
        // the result is 150.
        if (height > 0 && std::isfinite(height)) return height;
    }
    return BannerUtil::GetBannerHeight(BannerSize::Normal);
}

// The offer wall

// Asks one offer wall after the other. If one of them fails, the reports of the others are still returned.
Engine::Task<std::vector<OfferWallReport>> BaseAdsManager::GetOfferWallCurrencyUpdates() {
    std::vector<OfferWallReport> reports;
    // This error remains if no network has an offer wall. Otherwise a failing wall replaces it, so
    // if all fail, the caller gets the last failure.
    std::exception_ptr failure = std::make_exception_ptr(std::runtime_error("OfferWall not available"));
    std::vector<AAdverts*> networks = GetAdverts();
    // The plain pointers become references before the first wait, so that a network can be checked
    // for null after each suspension.
    for (const auto& adverts : std::vector<Engine::Ref<AAdverts>>(networks.begin(), networks.end())) {
        IOfferWallAds* wall = adverts ? adverts->OfferWall() : nullptr;
        if (!wall) continue;
        try {
            reports.push_back(co_await wall->GetCurrencyUpdate());
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
    }
    if (reports.empty()) std::rethrow_exception(failure);
    co_return reports;
}

// Choice of networks

static void Add(std::vector<AAdverts*>& list, const std::vector<Engine::Ref<AAdverts>>& added, std::size_t first = 0) {
    for (std::size_t i = 0; i < added.size(); ++i) {
        // Starts at first and wraps around: with three networks and first 2, the order is 2, 0, 1.
        // first may exceed the size, and an empty list never reaches the modulo. Null entries are
        // left out, but keep their place in the rotation.
        if (const auto& adverts = added[(first + i) % added.size()]) list.push_back(adverts.Get());
    }
}

std::vector<AAdverts*> MultiSourceAdsManager::GetAdverts() const {
    std::vector<AAdverts*> networks;
    Add(networks, _adverts);
    return networks;
}

std::vector<AAdverts*> PriorityAdsManager::GetAdverts() const {
    std::vector<AAdverts*> networks;
    Add(networks, _firstPriority);
    Add(networks, _middleRoundRobin, _turn);
    Add(networks, _backFill);
    // Appended so that this network is loaded and connected even if it is in none of the three
    // lists. Being last, it is also the last choice for other types of adverts.
    if (_advertsWithOfferWall) networks.push_back(_advertsWithOfferWall.Get());
    return networks;
}

std::vector<AAdverts*> PriorityAdsManager::GetAdvertsWithOfferWall() const {
    // There is no fallback: if a network is set here, the walls of the others don't open even when
    // it has none ready.
    return _advertsWithOfferWall ? std::vector{_advertsWithOfferWall.Get()} : GetAdverts();
}

void PriorityAdsManager::OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible) {
    if (isVisible) {
        for (std::size_t i = 0; i < _middleRoundRobin.size(); ++i) {
            IFullScreenAds* part = _middleRoundRobin[i] ? _middleRoundRobin[i]->FullScreen(type) : nullptr;
            // The signal doesn't say which network it came from, so the visible one is searched
            // for. If index 0 of three is showing, _turn becomes 1 and the next order is 1, 2, 0.
            // An advert from another list leaves the turn unchanged, and all types share one turn.
            if (part && part->IsVisible()) _turn = i + 1;  // the next showing begins with the network after this one
        }
        for (IFullScreenAds* part : PartsOf(type)) part->OnAdShown(location);
    }
    // Comes last, so that a listener that requests another advert already gets the new order.
    BaseAdsManager::OnVisibleChange(type, location, ad, isVisible);
}

// Descriptions

void BaseAdsManager::Describe(Engine::TypeBuilder<BaseAdsManager>& type) {
    type.Base<ABaseServiceManager>();
    using Self = BaseAdsManager;
    type.Fields<&Self::_muteOnRewardedVideo, &Self::_muteOnRewardedInterstitial, &Self::_muteOnAppOpen, &Self::_muteOnInterstitial,
                &Self::_muteOnOfferWall, &Self::_releaseResourcesBeforeShowingAd>();
    // With 0 the limit has passed at once, so each network is started, but the game waits for
    // none.
    type.Field<&Self::_loadTimeout>().AtLeast(0);
    type.Field<&Self::_earnedRewards>();
}
void SingleAdsManager::Describe(Engine::TypeBuilder<SingleAdsManager>& type) {
    type.Base<BaseAdsManager>();
    type.Field<&SingleAdsManager::_adverts>().Needed();
}
void MultiSourceAdsManager::Describe(Engine::TypeBuilder<MultiSourceAdsManager>& type) {
    type.Base<BaseAdsManager>();
    type.Field<&MultiSourceAdsManager::_adverts>();
}
void PriorityAdsManager::Describe(Engine::TypeBuilder<PriorityAdsManager>& type) {
    type.Base<BaseAdsManager>();
    type.Fields<&PriorityAdsManager::_firstPriority, &PriorityAdsManager::_middleRoundRobin, &PriorityAdsManager::_backFill,
                &PriorityAdsManager::_advertsWithOfferWall>();
}

}  // namespace Orvo::Adverts
