/*
 * Creates wallets on first request and keeps them in one map, which both the regular update and
 * the reaction to replaced save data go through.
 */
#include "framework/economy/currencies/BaseCurrencyManager.h"

#include "engine/types/Type.h"

namespace Orvo::Currencies {

void WalletRecord::Describe(Engine::TypeBuilder<WalletRecord>& type) {
    type.Saved("a", &WalletRecord::Amounts);
    type.Saved("g", &WalletRecord::GrowingSince);
}

void CurrencySave::Describe(Engine::TypeBuilder<CurrencySave>& type) { type.Saved("w", &CurrencySave::Wallets); }

Engine::Task<> BaseCurrencyManager::LoadRoutine(Loader::ProgressCallback) {
    if (_save) _save->Replaced.AddListener({this, &BaseCurrencyManager::OnSaveReplaced});
    GlobalWallet();
    co_return;
}

Wallet* BaseCurrencyManager::TryGetCustomWallet(const std::string& walletID) {
    // A wallet that exists only in the save data counts as known too, and its object is created
    // now.
    bool isKnown = _wallets.contains(walletID) || (_save && _save->GetValue()->Wallets.contains(walletID));
    return isKnown ? &GetOrCreateCustomWallet(walletID) : nullptr;
}

Wallet& BaseCurrencyManager::GetOrCreateCustomWallet(const std::string& walletID) {
    // For a new ID, the index operator inserts an empty pointer, which the next line fills.
    std::unique_ptr<Wallet>& wallet = _wallets[walletID];
    if (!wallet) wallet = std::make_unique<Wallet>(walletID, _save.Get());
    return *wallet;
}

void BaseCurrencyManager::OnUpdate() {
    for (const auto& [id, wallet] : _wallets) wallet->Regenerate();
}

void BaseCurrencyManager::OnSaveReplaced() {
    // Stays alive until the function ends, and so spans the ReadSave calls of all wallets.
    UncountedChanges change;
    for (const auto& [id, wallet] : _wallets) wallet->ReadSave();
}

void BaseCurrencyManager::Describe(Engine::TypeBuilder<BaseCurrencyManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&BaseCurrencyManager::_save>();
}
static const Engine::Described<CurrencySaveVariable> described;

}  // namespace Orvo::Currencies
