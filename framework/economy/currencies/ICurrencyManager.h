#pragma once

#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/Wallet.h"

namespace Orvo::Currencies {

// Manages the player's currencies. Changes are saved at the end of the frame, together with all other changes of that frame. So take the price,
// grant the goods and update your own state in the same frame, without co_await in between.
//
//     if (!currencies.TrySpendCurrency({gems, 50})) return OpenShop();
//     Unlock(hero);
class ICurrencyManager : public Core::IService {
public:
    using DirtyFlag = Saving::DirtyFlag;
    using Amounts = std::span<const CurrencyAmount>;

    virtual Wallet& GlobalWallet() = 0;

    // Returns whether the player owns at least this amount. Returns true for an amount of 0, even if its currency is null.
    bool HasEnoughCurrency(const CurrencyAmount& amount) { return GlobalWallet().HasEnough(amount); }
    // Returns whether the player owns each of the amounts. Two amounts of the same currency are checked separately. If both must be paid, use
    // HasEnoughCurrencyTotal, which adds them up first.
    bool HasEnoughCurrency(Amounts amounts);
    bool HasEnoughCurrencyTotal(Amounts amounts) { return HasEnoughCurrency(CurrencyAmount::SumUp(amounts)); }

    // Takes the full price and returns true, or changes nothing and returns false.
    bool TrySpendCurrency(const CurrencyAmount& price, DirtyFlag flag = DirtyFlag::OnEndOfFrame) { return GlobalWallet().TrySpend(price, flag); }
    bool TrySpendCurrency(Amounts prices, DirtyFlag flag = DirtyFlag::OnEndOfFrame) { return GlobalWallet().TrySpend(prices, flag); }
    // Takes the amount, or the whole balance if that is lower.
    void SpendCurrency(const CurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnEndOfFrame) { AddCurrency(amount.Multiply(-1), flag); }
    bool AddCurrency(const CurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnEndOfFrame) { return GlobalWallet().AddCurrency(amount, flag); }
    void SetCurrency(const CurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnEndOfFrame);

    // Returns the pocket, which stores the player's amount of this currency and notifies listeners of its changes. If definition is null,
    // returns null.
    CurrencyPocket* GetCurrencyPocket(ABaseCurrencyDefinition* definition) { return GlobalWallet().GetCurrencyPocket(definition); }
    // Returns the pocket for this currency in the player's global wallet. Returns null if no ICurrencyManager is registered.
    static CurrencyPocket* PocketOf(ABaseCurrencyDefinition* definition);
    // Sent when the amount or the displayed amount of any currency in the player's global wallet changes.
    auto& SignalOnCurrencyChange() { return GlobalWallet().SignalOnCurrencyChange; }
    auto& SignalOnCurrencyDisplayValueChange() { return GlobalWallet().SignalOnCurrencyDisplayValueChange; }

    // A feature can have its own wallet beside the player's global one. TryGetCustomWallet returns null if there is no wallet with this ID.
    virtual Wallet* TryGetCustomWallet(const std::string& walletID) = 0;
    virtual Wallet& GetOrCreateCustomWallet(const std::string& walletID) = 0;
    bool ContainsCustomWallet(const std::string& walletID) { return TryGetCustomWallet(walletID); }
};

}  // namespace Orvo::Currencies
