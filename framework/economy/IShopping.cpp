#include "framework/economy/IShopping.h"

#include "framework/core/game/AGame.h"

namespace Orvo::Currencies {

bool IShopping::TryOpenShop(ABaseCurrencyDefinition* currency) {
    auto* shop = Core::AGame::Service<IShopping>();
    return shop && shop->OpenShop(currency);
}

Engine::Task<PurchaseConfirmResult> IShopping::TryShowAndWaitConfirmAsync(std::vector<CurrencyAmount> prices) {
    auto* shop = Core::AGame::Service<IShopping>();
    if (!shop) co_return PurchaseConfirmResult::Skipped;
    co_return co_await shop->ConfirmPrice(std::move(prices));
}

}  // namespace Orvo::Currencies
