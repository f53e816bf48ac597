/*
 * Zeroes the two currencies that belong to one run and hands currency rewards to the global reward
 * claimer. Services and currency definitions are looked up on each call, and a call that misses
 * one it needs ends early.
 */
#include "game/level/lifecycle/LevelCurrencyController.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void LevelCurrencyController::Reset() {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* global = Orvo::Currencies::CurrencyGlobalData::Instance();
    if (!currencies || !global) return;
    // Either currency may be unset in the data. The other is still zeroed then.
    for (auto* ofRun : {global->RunCoins.Get(), global->RunXP.Get()}) {
        if (ofRun) currencies->SetCurrency({ofRun, 0.0});
    }
}

bool LevelCurrencyController::TryAddCurrency(const Orvo::Currencies::CurrencyAmount& amount, const Orvo::Rewards::VisualSourcePosition& source) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer) {
        Engine::Log::Error("[CurrencyController] Reward claimer not found", this);
        return false;
    }
    // The claimer's answer goes back unchanged, so false means either no claimer or a claim it
    // turned down.
    return claimer->TryClaim(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(amount),
                             std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source));
}

static const Engine::Described<LevelCurrencyController> controller;

}  // namespace Entities::Level
