/*
 * Defines the save data of wallets and the manager that hands the wallets out. The save data maps
 * wallet IDs to records and is wrapped in a variable that reports when it is replaced. The manager
 * listens for this and then lets its existing wallets read the data again.
 */
#pragma once

#include "framework/core/game/IUpdateHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"

namespace Orvo::Currencies {

// The saved amounts of one wallet, by currency ID. Entries of currencies that this version doesn't know are kept.
struct WalletRecord {
    static void Describe(Engine::TypeBuilder<WalletRecord>& type);

    std::map<std::string, double> Amounts;
    std::map<std::string, DataStructures::UDateTime> GrowingSince;
};

class CurrencySave : public Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<CurrencySave>& type);

    std::map<std::string, WalletRecord> Wallets;
};

class CurrencySaveVariable : public Saving::NotifiesWhenReplaced<Saving::APersistentTreeVariable<CurrencySave>> {};

// Owns all wallets and their save data.
class BaseCurrencyManager : public Loader::ALoadableServiceManager<ICurrencyManager>, public ICurrencyManager, public Core::IUpdateHandler {
public:
    // This is also the key in the save data: with another value, the amounts in existing saves
    // would no longer be found.
    static constexpr const char* GlobalWalletID = "Global";
    static void Describe(Engine::TypeBuilder<BaseCurrencyManager>& type);

    Wallet& GlobalWallet() override { return GetOrCreateCustomWallet(GlobalWalletID); }
    Wallet* TryGetCustomWallet(const std::string& walletID) override;
    Wallet& GetOrCreateCustomWallet(const std::string& walletID) override;

    void OnUpdate() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    void OnSaveReplaced();

    Engine::Ref<CurrencySaveVariable> _save;
    // No entry is removed while the manager lives, and each wallet has its own allocation, so
    // references to wallets stay valid when others are added.
    std::map<std::string, std::unique_ptr<Wallet>> _wallets;
};

}  // namespace Orvo::Currencies
