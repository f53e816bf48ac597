/*
 * Creates pockets when they are first requested, fills them from the save and writes their changes
 * back. A pocket calls Save after each change of its value, and ReadSave goes the other way when
 * the saved data was replaced. Payments are checked in full before the first amount is taken.
 * Pockets are found by the definition's Id, but saved under its UniqueID.
 */
#include "framework/economy/currencies/Wallet.h"

#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/BaseCurrencyManager.h"

namespace Orvo::Currencies {

Wallet::Wallet(std::string walletID, CurrencySaveVariable* save) : _walletID(std::move(walletID)), _save(save) {}

bool Wallet::CanHoldCurrency(ABaseCurrencyDefinition* definition) const {
    // Without AutoCreatePockets, a new pocket is possible only for a currency that the wallet's
    // saved record already lists.
    return definition && (AutoCreatePockets || _pockets.contains(definition->Id()) || Record(*definition));
}

CurrencyPocket* Wallet::GetCurrencyPocket(ABaseCurrencyDefinition* definition) {
    if (!definition) return nullptr;
    auto found = _pockets.find(definition->Id());
    if (found != _pockets.end()) return found->second.get();
    if (!CanHoldCurrency(definition)) return nullptr;
    // The pocket is stored before Regenerate runs, because listeners notified by it may ask for
    // the same currency and must find this pocket instead of creating a second one.
    CurrencyPocket* pocket = _pockets.emplace(definition->Id(), CreatePocket(*definition)).first->second.get();
    if (auto* growing = Engine::As<RegenCurrencyPocket>(pocket)) {
        _growing.push_back(growing);
        growing->Regenerate();
    }
    return pocket;
}

std::pair<double, std::optional<DateTime>> Wallet::ReadSavedAmount(const ABaseCurrencyDefinition& definition) const {
    WalletRecord* record = Record(definition);
    if (!record) return {definition.InitialAmount(), std::nullopt};
    // Writes the initial amount into the record if the currency is missing there, but doesn't mark
    // the save as dirty.
    double value = record->Amounts.try_emplace(definition.UniqueID(), definition.InitialAmount()).first->second;
    auto growing = record->GrowingSince.find(definition.UniqueID());
    return {value, growing == record->GrowingSince.end() ? std::nullopt : std::optional(growing->second)};
}

std::unique_ptr<CurrencyPocket> Wallet::CreatePocket(ABaseCurrencyDefinition& definition) {
    auto [value, since] = ReadSavedAmount(definition);
    if (auto* regenerating = Engine::As<CurrencyDefinitionRegenInt>(&definition)) {
        return std::make_unique<RegenCurrencyPocket>(*this, *regenerating, value, since);
    }
    return std::make_unique<CurrencyPocket>(*this, definition, value);
}

// Returns null if the wallet has no save or the currency isn't saved. With AutoCreatePockets, a
// missing wallet record is created. Otherwise the record must exist and already contain the
// currency.
WalletRecord* Wallet::Record(const ABaseCurrencyDefinition& definition) const {
    if (!_save || !definition.IsSaved()) return nullptr;
    auto& wallets = _save->GetValue()->Wallets;
    if (AutoCreatePockets) return &wallets[_walletID];
    auto record = wallets.find(_walletID);
    return record != wallets.end() && record->second.Amounts.contains(definition.UniqueID()) ? &record->second : nullptr;
}

void Wallet::Save(const CurrencyPocket& pocket, DirtyFlag flag) {
    const ABaseCurrencyDefinition& definition = pocket.Definition();
    WalletRecord* record = Record(definition);
    if (!record) return;
    record->Amounts[definition.UniqueID()] = pocket.ExactValue();
    if (auto* growing = Engine::As<const RegenCurrencyPocket>(&pocket)) {
        // The start time is erased when regeneration stops, so that a full pocket isn't loaded
        // with an outdated one.
        if (growing->IsRegenerating()) record->GrowingSince[definition.UniqueID()] = *growing->Since();
        else record->GrowingSince.erase(definition.UniqueID());
    }
    _save->SetDirty(flag);
}

void Wallet::ReadSave() {
    std::vector<CurrencyPocket*> pockets;  // a copy, because listeners may create new pockets
    for (const auto& [id, pocket] : _pockets) pockets.push_back(pocket.get());
    for (CurrencyPocket* pocket : pockets) {
        // Pockets without a record keep their amount. If AutoCreatePockets is set, a saved
        // currency that is missing from the loaded data goes back to its initial amount.
        if (!Record(pocket->Definition())) continue;
        auto [value, since] = ReadSavedAmount(pocket->Definition());
        if (auto* growing = Engine::As<RegenCurrencyPocket>(pocket)) growing->TakeOver(value, since);
        else pocket->Set(value, DirtyFlag::NoChange);
    }
}

// Unlike GetCurrencyPocket, logs an error if there is no pocket. Callers still have to handle
// null.
CurrencyPocket* Wallet::PocketFor(const CurrencyAmount& amount) {
    CurrencyPocket* pocket = GetCurrencyPocket(amount.Definition());
    if (!pocket) {
        std::string id = amount.IsDefined() ? amount.Definition()->UniqueID() : "";
        Debug::LogError(fmt::format("[Wallet] Currency with ID '{}' not available", id));
    }
    return pocket;
}

bool Wallet::HasEnough(const CurrencyAmount& amount) {
    if (amount.IsNegative()) return false;  // otherwise a negative price would pay the player
    if (amount.IsFree()) return true;       // true even if the currency is null
    const CurrencyPocket* pocket = GetCurrencyPocket(amount.Definition());
    return pocket && pocket->ExactValue() >= amount.ExactValue();
}

bool Wallet::TrySpend(std::span<const CurrencyAmount> prices, DirtyFlag flag) {
    // Checks the single prices, because a sum can hide a negative one: 50 and -20 would pass as a
    // price of 30.
    if (std::ranges::any_of(prices, &CurrencyAmount::IsNegative)) {
        Debug::LogError("[Wallet] A price below 0 can't be paid");
        return false;
    }
    // Adds up the prices first, because two prices of 30 and 40 would each pass with 50 owned,
    // although 70 are needed.
    std::vector<CurrencyAmount> sums = CurrencyAmount::SumUp(prices);
    if (!std::ranges::all_of(sums, [this](const CurrencyAmount& sum) { return HasEnough(sum); })) return false;
    DelayedCurrencyEvents events;  // otherwise, a listener could spend an amount that was checked but isn't taken yet
    for (const CurrencyAmount& sum : sums) {
        // Skips sums of 0, whose currency can be null, because AddCurrency would log an error for
        // them.
        if (sum.ExactValue() > 0) AddCurrency(sum.CopyWithValue(-sum.ExactValue()), flag);
    }
    return true;
}

bool Wallet::AddCurrency(const CurrencyAmount& amount, DirtyFlag flag) {
    CurrencyPocket* pocket = PocketFor(amount);
    if (pocket) pocket->Add(amount.ExactValue(), flag);
    // True means that the pocket exists, not that the full amount was applied. Adding -50 to a
    // balance of 30 takes 30 and still returns true.
    return pocket;
}

CurrencyUpdate Wallet::AddCurrencySilent(const CurrencyAmount& amount, DirtyFlag flag) {
    CurrencyPocket* pocket = PocketFor(amount);
    // Returns an invalid entry instead of null, so callers can use the result without a null
    // check.
    return pocket ? pocket->AddSilent(amount.ExactValue(), flag) : std::make_shared<CurrencyPocketChangeEntry>();
}

CurrencyUpdate Wallet::FakeAddCurrency(const CurrencyAmount& amount) {
    CurrencyPocket* pocket = PocketFor(amount);
    if (!pocket) return std::make_shared<CurrencyPocketChangeEntry>();
    // Nothing is added to the balance. With 100 owned and an amount of 20, the entry reports 120,
    // and applying it raises only the displayed value by 20.
    CurrencyChange change{amount.ExactValue(), pocket->ExactValue() + amount.ExactValue()};
    return std::make_shared<CurrencyPocketChangeEntry>(pocket, change, false);
}

void Wallet::AddToCurrencyDisplayValue(const CurrencyAmount& amount) {
    if (CurrencyPocket* pocket = PocketFor(amount)) pocket->AddToDisplayValue(amount.ExactValue());
}

void Wallet::Regenerate() {
    // Covers only pockets that already exist. The others catch up in GetCurrencyPocket when they
    // are created.
    for (std::size_t i = 0; i < _growing.size(); ++i) _growing[i]->Regenerate();  // by index, because listeners may create new pockets
}

}  // namespace Orvo::Currencies
