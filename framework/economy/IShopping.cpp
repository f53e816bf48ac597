#include "framework/economy/IShopping.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Orvo::Currencies {

bool IShopping::TryOpenShop(ABaseCurrencyDefinition* currency) {
    auto* shop = Core::AGame::Service<IShopping>();
    return shop && shop->OpenShop(currency);
}

bool IShopping::TryOpenShopForMissing(std::span<const CurrencyAmount> prices) {
    auto* currencies = Core::AGame::Service<ICurrencyManager>();
    for (const CurrencyAmount& price : CurrencyAmount::SumUp(prices)) {
        if (!currencies || currencies->HasEnoughCurrency(price)) continue;
        auto* shop = Core::AGame::Service<IShopping>();
        const CurrencyPocket* pocket = currencies->GetCurrencyPocket(price.Definition());
        if (shop) shop->OfferMissing(price.CopyWithValue(price.ExactValue() - (pocket ? pocket->ExactValue() : 0)));
        return true;
    }
    return false;
}

void IShopping::TrySayNotSold() {
    if (auto* shop = Core::AGame::Service<IShopping>()) shop->SayNotSold();
}

Engine::Task<PurchaseConfirmResult> IShopping::TryShowAndWaitConfirmAsync(std::vector<CurrencyAmount> prices, Goods goods) {
    auto* shop = Core::AGame::Service<IShopping>();
    if (!shop) co_return PurchaseConfirmResult::Skipped;
    co_return co_await shop->ConfirmPrice(std::move(prices), std::move(goods));
}

}  // namespace Orvo::Currencies
