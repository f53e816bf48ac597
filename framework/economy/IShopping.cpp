/*
 * Looks up the shop service on each call and forwards the request to it; for a price, it first
 * works out which currencies the player lacks and passes on the shortfall of one of them.
 */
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
    // Merging comes first: with 50 gems, two prices of 30 gems each look payable alone, but their
    // sum of 60 isn't.
    std::vector<CurrencyAmount> missing = CurrencyAmount::SumUp(prices);
    // Without a currency manager, no currency counts as missing, so the function returns false
    // below before it uses the null pointer.
    std::erase_if(missing, [&](const CurrencyAmount& price) { return !currencies || currencies->HasEnoughCurrency(price); });
    auto* shop = Core::AGame::Service<IShopping>();
    if (missing.empty() || !shop) return !missing.empty();
    auto notForSale = std::ranges::find_if(missing, [&](const CurrencyAmount& price) { return !shop->Sells(price.Definition()); });
    const CurrencyAmount& offered = notForSale == missing.end() ? missing.front() : *notForSale;
    const CurrencyPocket* pocket = currencies->GetCurrencyPocket(offered.Definition());
    // Only the shortfall is offered: 30 for a price of 50 with 20 in the pocket.
    shop->OfferMissing(offered.CopyWithValue(offered.ExactValue() - (pocket ? pocket->ExactValue() : 0)));
    return true;
}

void IShopping::TryShowNotSold() {
    if (auto* shop = Core::AGame::Service<IShopping>()) shop->ShowNotSold();
}

Engine::Task<PurchaseConfirmResult> IShopping::TryShowAndWaitConfirmAsync(std::vector<CurrencyAmount> prices, Goods goods) {
    auto* shop = Core::AGame::Service<IShopping>();
    if (!shop) co_return PurchaseConfirmResult::Skipped;
    co_return co_await shop->ConfirmPrice(std::move(prices), std::move(goods));
}

}  // namespace Orvo::Currencies
