#pragma once

#include <unordered_map>

#include "framework/economy/currencies/CurrencyPocket.h"

namespace Orvo::Currencies {

class CurrencySaveVariable;
class RegenCurrencyPocket;
struct WalletRecord;

// Holds one pocket for each currency. The player has a global wallet; features may have separate ones, which are stored in the same save.
class Wallet : public Engine::Tracked {
public:
    using DirtyFlag = Saving::DirtyFlag;

    // If save is null, the amounts are kept in memory only.
    explicit Wallet(std::string walletID, CurrencySaveVariable* save = nullptr);

    const std::string& WalletID() const { return _walletID; }
    // If false, the wallet creates no pockets for new currencies. It can hold only currencies for which it has a pocket or a save entry.
    bool AutoCreatePockets = true;

    bool CanHoldCurrency(ABaseCurrencyDefinition* definition) const;
    // Returns the pocket for the currency. Returns null if the wallet can't hold the currency.
    CurrencyPocket* GetCurrencyPocket(ABaseCurrencyDefinition* definition);

    bool HasEnough(const CurrencyAmount& amount);  // always true for an amount of 0
    // Takes all prices and returns true, or changes nothing and returns false.
    bool TrySpend(std::span<const CurrencyAmount> prices, DirtyFlag flag);
    bool TrySpend(const CurrencyAmount& price, DirtyFlag flag) { return TrySpend(std::span(&price, 1), flag); }

    bool AddCurrency(const CurrencyAmount& amount, DirtyFlag flag);
    // Adds the amount without changing the displayed value. Apply the returned update to show it. Never returns null.
    CurrencyUpdate AddCurrencySilent(const CurrencyAmount& amount, DirtyFlag flag);
    // Changes only the displayed value, not the real amount. The change is visible when the returned update is applied.
    CurrencyUpdate FakeAddCurrency(const CurrencyAmount& amount);
    void AddToCurrencyDisplayValue(const CurrencyAmount& amount);

    CurrencySignal SignalOnCurrencyChange;
    CurrencySignal SignalOnCurrencyDisplayValueChange;

    // Adds all due increments of regenerating currencies.
    void Regenerate();
    // Updates the pockets after the save was replaced, for example by the one in the cloud.
    void ReadSave();

private:
    friend class CurrencyPocket;
    void Save(const CurrencyPocket& pocket, DirtyFlag flag);
    // Returns the pocket for the currency of the amount. If the wallet can't hold this currency, logs an error and returns null.
    CurrencyPocket* PocketFor(const CurrencyAmount& amount);
    std::unique_ptr<CurrencyPocket> CreatePocket(ABaseCurrencyDefinition& definition);
    WalletRecord* Record(const ABaseCurrencyDefinition& definition) const;  // null if this wallet doesn't save the currency
    // Returns the saved amount, and the start time of the current increment if the currency regenerates. Currencies that aren't in the save yet
    // start with their initial amount.
    std::pair<double, std::optional<DateTime>> ReadSavedAmount(const ABaseCurrencyDefinition& definition) const;

    std::string _walletID;
    Engine::Ref<CurrencySaveVariable> _save;
    std::unordered_map<Engine::ObjectId, std::unique_ptr<CurrencyPocket>> _pockets;
    std::vector<RegenCurrencyPocket*> _growing;
};

}  // namespace Orvo::Currencies
