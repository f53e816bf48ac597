#pragma once

#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/Wallet.h"

namespace Orvo::Currencies {

// The player's money. What is given or taken is in the save when the frame ends, together with all else that changed in it;
// so take the price, give the goods and set your own marks in one go, without waiting in between.
//
//     if (!currencies.TrySpendCurrency({gems, 50})) return OpenShop();
//     Unlock(hero);
class ICurrencyManager : public Core::IService {
public:
    using DirtyFlag = Saving::DirtyFlag;
    using Amounts = std::span<const CurrencyAmount>;

    virtual Wallet& GlobalWallet() = 0;

    // An amount of nothing is always there.
    bool HasEnoughCurrency(const CurrencyAmount& amount) { return GlobalWallet().HasEnough(amount); }
    // Each by itself; Total sums up those of one currency first, as for prices that are paid together.
    bool HasEnoughCurrency(Amounts amounts);
    bool HasEnoughCurrencyTotal(Amounts amounts) { return HasEnoughCurrency(CurrencyAmount::SumUp(amounts)); }

    // All or nothing.
    bool TrySpendCurrency(const CurrencyAmount& price, DirtyFlag flag = DirtyFlag::OnEndOfFrame) {
        return GlobalWallet().TrySpend(price, flag);
    }
    bool TrySpendCurrency(Amounts prices, DirtyFlag flag = DirtyFlag::OnEndOfFrame) { return GlobalWallet().TrySpend(prices, flag); }
    // Takes whatever is there, when that is less.
    void SpendCurrency(const CurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnEndOfFrame) { AddCurrency(amount.Multiply(-1), flag); }
    bool AddCurrency(const CurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnEndOfFrame) {
        return GlobalWallet().AddCurrency(amount, flag);
    }
    void SetCurrency(const CurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnEndOfFrame);

    // None for no currency. Whoever follows one currency listens to its pocket alone.
    CurrencyPocket* GetCurrencyPocket(ABaseCurrencyDefinition* definition) { return GlobalWallet().GetCurrencyPocket(definition); }
    // Any pocket of the player's wallet.
    auto& SignalOnCurrencyChange() { return GlobalWallet().SignalOnCurrencyChange; }
    auto& SignalOnCurrencyDisplayValueChange() { return GlobalWallet().SignalOnCurrencyDisplayValueChange; }

    // Wallets of features.
    virtual Wallet* TryGetCustomWallet(const std::string& walletID) = 0;
    virtual Wallet& GetOrCreateCustomWallet(const std::string& walletID) = 0;
    bool ContainsCustomWallet(const std::string& walletID) { return TryGetCustomWallet(walletID); }
};

}  // namespace Orvo::Currencies
