#pragma once

#include <unordered_map>

#include "framework/economy/currencies/CurrencyPocket.h"

namespace Orvo::Currencies {

class CurrencySaveVariable;
class RegenCurrencyPocket;
struct WalletRecord;

// What a player holds: a pocket for each currency. He has one for everything; features may have others of their own, which
// are saved beside it.
class Wallet : public Engine::Tracked {
public:
    using DirtyFlag = Saving::DirtyFlag;

    // Without a save it lasts as long as its owner.
    explicit Wallet(std::string walletID, CurrencySaveVariable* save = nullptr);

    const std::string& WalletID() const { return _walletID; }
    // Otherwise it holds only currencies that it has held before.
    bool AutoCreatePockets = true;

    bool CanHoldCurrency(ABaseCurrencyDefinition* definition) const;
    // None where it can't hold that currency.
    CurrencyPocket* GetCurrencyPocket(ABaseCurrencyDefinition* definition);

    bool HasEnough(const CurrencyAmount& amount);  // also of nothing
    // All or nothing.
    bool TrySpend(std::span<const CurrencyAmount> prices, DirtyFlag flag);
    bool TrySpend(const CurrencyAmount& price, DirtyFlag flag) { return TrySpend(std::span(&price, 1), flag); }

    bool AddCurrency(const CurrencyAmount& amount, DirtyFlag flag);
    // The displayed value follows when the update is shown. Never none.
    CurrencyUpdate AddCurrencySilent(const CurrencyAmount& amount, DirtyFlag flag);
    // Changes only what the player sees, and only when it is shown.
    CurrencyUpdate FakeAddCurrency(const CurrencyAmount& amount);
    void AddToCurrencyDisplayValue(const CurrencyAmount& amount);

    CurrencySignal SignalOnCurrencyChange;
    CurrencySignal SignalOnCurrencyDisplayValueChange;

    // Lets what grows by itself grow.
    void Regenerate();
    // The save holds other values now, as after the cloud was asked.
    void ReadSave();

private:
    friend class CurrencyPocket;
    void Save(const CurrencyPocket& pocket, DirtyFlag flag);
    // Says so in the log where there is none.
    CurrencyPocket* PocketFor(const CurrencyAmount& amount);
    std::unique_ptr<CurrencyPocket> CreatePocket(ABaseCurrencyDefinition& definition);
    WalletRecord* Record(const ABaseCurrencyDefinition& definition) const;  // none for what isn't saved
    // The amount, and since when it grows. A currency that the save doesn't know begins.
    std::pair<double, std::optional<DateTime>> Recorded(const ABaseCurrencyDefinition& definition) const;

    std::string _walletID;
    Engine::Ref<CurrencySaveVariable> _save;
    std::unordered_map<Engine::ObjectId, std::unique_ptr<CurrencyPocket>> _pockets;
    std::vector<RegenCurrencyPocket*> _growing;
};

}  // namespace Orvo::Currencies
