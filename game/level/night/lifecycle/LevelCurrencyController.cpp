/*
 * Resets, reads out and writes back the balances of the currencies of a run, and passes additions
 * on to the reward claimer. Reset, Amounts and Restore walk the same list from CurrenciesOfRun.
 * The balances themselves stay in the currency manager, so this class holds no state of its own.
 */
#include "game/level/night/lifecycle/LevelCurrencyController.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewards.h"

namespace Entities::Level {

using Orvo::Core::AGame;

using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::ICurrencyManager;

// Returns the currencies that only exist during a run. Returns an empty list if there is no currency manager.
static std::vector<Orvo::Currencies::CurrencyDefinitionInt*> CurrenciesOfRun() {
    // The manager is checked here, so that the loops over this list can use the service without a
    // check of their own.
    auto* global = AGame::Service<ICurrencyManager>() ? Orvo::Currencies::CurrencyGlobalData::Instance() : nullptr;
    std::vector<Orvo::Currencies::CurrencyDefinitionInt*> currencies;
    if (global) currencies = {global->RunCoins.Get(), global->RunXP.Get()};
    // A currency that isn't set in the global data would leave a null entry here, which the
    // callers would use unchecked.
    std::erase(currencies, nullptr);
    return currencies;
}

void LevelCurrencyController::Reset() {
    for (auto* currency : CurrenciesOfRun()) AGame::Service<ICurrencyManager>()->SetCurrency({currency, 0.0});
}

std::vector<CurrencyAmount> LevelCurrencyController::Amounts() const {
    std::vector<CurrencyAmount> amounts;
    for (auto* currency : CurrenciesOfRun()) amounts.emplace_back(currency, AGame::Service<ICurrencyManager>()->GetCurrencyPocket(currency)->Value());
    return amounts;
}

void LevelCurrencyController::Restore(const std::vector<CurrencyAmount>& amounts) {
    // A currency without an entry in amounts ends at 0 this way. With 30 coins now and a list that
    // only holds 12 experience, the result is 0 coins and 12 experience.
    Reset();
    for (auto* currency : CurrenciesOfRun()) {
        auto amount = std::ranges::find(amounts, currency, &CurrencyAmount::Definition);
        if (amount != amounts.end()) AGame::Service<ICurrencyManager>()->SetCurrency(*amount);
    }
}

bool LevelCurrencyController::TryAddCurrency(const Orvo::Currencies::CurrencyAmount& amount, const Orvo::Rewards::VisualSourcePosition& source) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer) {
        Debug::LogError("[CurrencyController] Reward claimer not found", this);
        return false;
    }
    return claimer->TryClaim(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(amount),
                             std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source));
}

static const Engine::Described<LevelCurrencyController> described;

}  // namespace Entities::Level
