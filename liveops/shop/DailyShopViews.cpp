#include "liveops/shop/DailyShopViews.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/IShopping.h"
#include "liveops/shop/DailyShopManager.h"

namespace Entities::DailyShop {

using Orvo::Core::AGame;
using Orvo::Currencies::IShopping;

void DailyShopDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_refreshForAd) _refreshForAd->Clicked.AddListener({this, &DailyShopDisplay::OnAdClicked});
    if (_refreshForPrice) _refreshForPrice->Clicked.AddListener({this, &DailyShopDisplay::OnPriceClicked});
}

void DailyShopDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* shop = AGame::Service<DailyShopManager>())
        shop->OffersRefreshed.AddListener({this, &DailyShopDisplay::RefreshDisplays});
    RefreshDisplays();
}

void DailyShopDisplay::OnHide() {
    if (auto* shop = AGame::Service<DailyShopManager>())
        shop->OffersRefreshed.RemoveListener({this, &DailyShopDisplay::RefreshDisplays});
    AViewBehaviour::OnHide();
}

void DailyShopDisplay::RefreshDisplays() {
    auto* shop = AGame::Service<DailyShopManager>();
    if (!shop) return;
    const Deals& deals = shop->CurrentOffers();
    for (std::size_t i = 0; i < _offerDisplays.size(); ++i) {
        if (!_offerDisplays[i]) continue;
        _offerDisplays[i]->GetObject().SetActive(i < deals.size());
        _offerDisplays[i]->SetInstance(i < deals.size() ? deals[i].get() : nullptr);
    }
    const CurrencyAmount* price = shop->TryGetRefreshForVirtualCurrencyPrice();
    if (_refreshForAd) _refreshForAd->GetObject().SetActive(shop->IsRefreshForAdAvailable());
    if (_refreshForPrice) _refreshForPrice->GetObject().SetActive(price);
    if (_priceDisplay && price) _priceDisplay->SetAmount(*price);
    shop->MarkOffersSeen();
}

void DailyShopDisplay::OnAdClicked() {
    if (auto* shop = AGame::Service<DailyShopManager>()) shop->RefreshForAd();
}

Engine::Task<> DailyShopDisplay::Pay() {
    auto* shop = AGame::Service<DailyShopManager>();
    const CurrencyAmount* price = shop ? shop->TryGetRefreshForVirtualCurrencyPrice() : nullptr;
    if (!price || IShopping::TryOpenShopForMissing({price, 1})) co_return;
    auto answer = co_await IShopping::TryShowAndWaitConfirmAsync({*price});
    // A new day, or a save from the cloud, may have brought another price meanwhile.
    shop = AGame::Service<DailyShopManager>();
    bool isSamePrice = shop && shop->TryGetRefreshForVirtualCurrencyPrice() == price;
    if (isSamePrice && answer != Orvo::Currencies::PurchaseConfirmResult::Denied) shop->RefreshForVirtualCurrency();
}

void DailyShopDisplay::Describe(Engine::TypeBuilder<DailyShopDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("offerDisplays", &DailyShopDisplay::_offerDisplays);
    type.Field("refreshForAd", &DailyShopDisplay::_refreshForAd);
    type.Field("refreshForPrice", &DailyShopDisplay::_refreshForPrice);
    type.Field("priceDisplay", &DailyShopDisplay::_priceDisplay);
}
static const Engine::Described<DailyShopDisplay> display;

}  // namespace Entities::DailyShop
