/*
 * Implements the manager's helpers on top of the global wallet's pockets, so they hold no state of
 * their own.
 */
#include "framework/economy/currencies/ICurrencyManager.h"

#include "framework/core/game/AGame.h"

namespace Orvo::Currencies {

bool ICurrencyManager::HasEnoughCurrency(Amounts amounts) {
    return std::ranges::all_of(amounts, [this](const CurrencyAmount& amount) { return HasEnoughCurrency(amount); });
}

void ICurrencyManager::SetCurrency(const CurrencyAmount& amount, DirtyFlag flag) {
    // A currency without a pocket is skipped silently, whereas AddCurrency logs an error and
    // returns false.
    if (CurrencyPocket* pocket = GetCurrencyPocket(amount.Definition())) pocket->Set(amount.ExactValue(), flag);
}

CurrencyPocket* ICurrencyManager::PocketOf(ABaseCurrencyDefinition* definition) {
    auto* currencies = Core::AGame::Service<ICurrencyManager>();
    return currencies ? currencies->GetCurrencyPocket(definition) : nullptr;
}

}  // namespace Orvo::Currencies
