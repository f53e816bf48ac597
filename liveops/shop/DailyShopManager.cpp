#include "liveops/shop/DailyShopManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/OfferManager.h"
#include "services/ads/IRewardedVideos.h"

namespace Entities::DailyShop {

using Orvo::Core::AGame;
using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;
using Orvo::UniversalOffers::OfferManager;

void DailyShopVariable::OnValueReplaced() {
    APersistentVariableDirty::OnValueReplaced();
    Replaced.Dispatch();
}

// A day

Orvo::Timer::Period DailyShopManager::Day() const { return Orvo::Timer::Period::Cycle(_refreshTime); }

// What lies ahead waits until the clock has caught up: who turns it back and forth finds no fresh deals.
void DailyShopManager::RefreshIfOver() {
    if (!Day().HasPassedSince(Data().RolledAt) && !Data().CurrentOffers.empty()) return;
    Data().RefreshCount = 0;
    RollOffers();
}

const Orvo::UniversalOffers::OfferRollTableDefinition* DailyShopManager::Track::Table() const {
    return SwapCondition && SwapCondition->Evaluate() ? ConditionalTrack.Get() : OfferRollTable.Get();
}

void DailyShopManager::RollOffers() {
    Deals deals;
    std::vector<const ABaseOfferDefinitionProvider*> chosen;
    auto isNew = [&](ABaseOfferDefinitionProvider& provider) {
        auto* offer = provider.GetCurrentBaseOffer();
        return offer && offer->IsAvailable() && !std::ranges::count(chosen, &provider);
    };
    for (const Track& track : _tracks) {
        const auto* table = track.Table();
        ABaseOfferDefinitionProvider* provider = table ? table->TryGenerateOffer(isNew) : nullptr;
        if (!provider) continue;
        chosen.push_back(provider);
        deals.push_back(std::make_shared<OfferInstance>(*provider, *provider->GetCurrentBaseOffer()));
    }
    Data().CurrentOffers = std::move(deals);
    Data().RolledAt = Orvo::Timer::Period::Count(Data().RolledAt);
    Data().HasSeenNewOffers = false;
    SetDirty();
    UpdateNotification();
    OffersRefreshed.Dispatch();
}

void DailyShopManager::MarkOffersSeen() {
    if (Data().HasSeenNewOffers) return;
    Data().HasSeenNewOffers = true;
    SetDirty();
    UpdateNotification();
}

void DailyShopManager::UpdateNotification() const {
    if (_newOffersNotificationHolder)
        _newOffersNotificationHolder->SetOwnNotificationEnabled(!Data().HasSeenNewOffers && !CurrentOffers().empty());
}

// Others before their time

const CurrencyAmount* DailyShopManager::TryGetRefreshForVirtualCurrencyPrice() const {
    int index = Data().RefreshCount - _refreshForAdvertCount;
    return index >= 0 && index < std::ssize(_refreshForVirtualCurrencyPrices) ? &_refreshForVirtualCurrencyPrices[index]
                                                                              : nullptr;
}

Engine::Task<> DailyShopManager::RefreshForAd() {
    if (!IsRefreshForAdAvailable() || !co_await Orvo::Ads::IRewardedVideos::Watch("daily_shop_refresh")) co_return;
    RefreshOnceMore();
}

Orvo::Currencies::Deal DailyShopManager::RefreshDeal() {
    const CurrencyAmount* price = TryGetRefreshForVirtualCurrencyPrice();
    // A new day, or a save from the cloud, may bring another price while the player is asked.
    auto isSamePrice = [self = Engine::Ref(this), price] { return price && self && self->TryGetRefreshForVirtualCurrencyPrice() == price; };
    return {price ? std::vector{*price} : std::vector<CurrencyAmount>(), isSamePrice, [this] { return RefreshOnceMore(); }};
}

bool DailyShopManager::RefreshOnceMore() {
    ++Data().RefreshCount;
    RollOffers();
    return true;
}

// Its life

Engine::Task<> DailyShopManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    TakeSavedOffers();
    _data->Replaced.AddListener({this, &DailyShopManager::OnSaveReplaced});
    auto end = [this] { return std::optional(Day().EndFor(Data().RolledAt).ToLocal()); };
    _timer = std::make_shared<Orvo::UniversalOffers::MomentTimer>(
        EXPIRATION_TIMER_ID, end, Engine::Action<>(this, &DailyShopManager::RefreshIfOver));
    AGame::Service<OfferManager>()->OfferPurchased.AddListener({this, &DailyShopManager::OnOfferPurchased});
    co_return;
}

void DailyShopManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    dependencies.insert(typeid(Orvo::Timer::ITimerManager));
    dependencies.insert(typeid(OfferManager));
}

void DailyShopManager::OnDestroy() {
    _timer = nullptr;
    if (_data) _data->Replaced.RemoveListener({this, &DailyShopManager::OnSaveReplaced});
    ALoadableServiceManager::OnDestroy();
}

// Without those that this version doesn't know.
void DailyShopManager::TakeSavedOffers() {
    std::erase_if(Data().CurrentOffers, [](const auto& deal) { return !deal || !deal->Definition(); });
    RefreshIfOver();
    UpdateNotification();
}

void DailyShopManager::OnSaveReplaced() {
    TakeSavedOffers();
    _timer->Align();
    OffersRefreshed.Dispatch();
}

void DailyShopData::Describe(Engine::TypeBuilder<DailyShopData>& type) {
    type.Saved("CurrentOffers", &DailyShopData::CurrentOffers).Replace();
    type.Saved("ts", &DailyShopData::RolledAt);
    type.Saved("HasSeenNewOffers", &DailyShopData::HasSeenNewOffers);
    type.Saved("RefreshCount", &DailyShopData::RefreshCount);
}
void DailyShopManager::Track::Describe(Engine::TypeBuilder<Track>& type) {
    type.Field("offerRollTable", &Track::OfferRollTable);
    type.Field("swapCondition", &Track::SwapCondition);
    type.Field("conditionalTrack", &Track::ConditionalTrack);
}
void DailyShopManager::Describe(Engine::TypeBuilder<DailyShopManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("refreshTime", &DailyShopManager::_refreshTime);
    type.Field("tracks", &DailyShopManager::_tracks);
    type.Field("refreshForAdvertCount", &DailyShopManager::_refreshForAdvertCount);
    type.Field("refreshForVirtualCurrencyPrices", &DailyShopManager::_refreshForVirtualCurrencyPrices);
    type.Field("newOffersNotificationHolder", &DailyShopManager::_newOffersNotificationHolder);
    type.Field("data", &DailyShopManager::_data);
}
static const Engine::Described<DailyShopVariable> variable;
static const Engine::Described<DailyShopManager> manager;

}  // namespace Entities::DailyShop
