/*
 * Follows the price of a night from payment to refund or final spending, together with the saved
 * run. RecordPayment keeps the price, the first SaveProgress with a started run counts it as
 * spent, and ReturnPrice gives back whatever is still kept. Taking the price always empties it, so
 * it is either counted or refunded, and only once.
 */
#include "game/level/night/lifecycle/PaidNight.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelPlayHelper.h"
#include "game/level/night/lifecycle/UnfinishedLevel.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::ICurrencyManager;

void PaidNight::RecordPayment(const CurrencyAmount& price) {
    _price = price;
    SaveProgress();
}

void PaidNight::SaveProgress(std::optional<RunResultType> outcome) {
    RunInstance* run = CurrentLevel::Run();
    if (!run) return;
    // A run without an ID hasn't started, so its price stays refundable.
    if (!run->ID().empty()) CountPrice();  // the run has started and can be continued later, so the price is no longer refunded
    if (_saved && run->LevelContext().CanBeContinued()) _saved->SaveLevel(UnfinishedLevel::Record(run->shared_from_this(), outcome));
}

void PaidNight::DeleteSavedRun() {
    if (_saved) _saved->DeleteLevel();
}

void PaidNight::CountPrice() {
    CurrencyAmount price = std::exchange(_price, {});
    auto* wallet = AGame::Service<ICurrencyManager>();
    auto* pocket = wallet ? wallet->GetCurrencyPocket(price.Definition()) : nullptr;
    if (pocket && price.ExactValue() > 0) pocket->CountSpent(price.ExactValue());
}

void PaidNight::ReturnPrice() {
    DeleteSavedRun();
    // After the start the kept price is empty, and Refund does nothing.
    Refund(std::exchange(_price, {}));
}

std::shared_ptr<UnfinishedLevel> PaidNight::Unfinished() const { return _saved ? _saved->Read() : nullptr; }

void PaidNight::ReturnPriceOfUnfinished(const ALevelContext& level) {
    DeleteSavedRun();
    // The kept price isn't among the saved fields, so after a restart the cost is determined from
    // the level.
    Refund(LevelPlayHelper::GetPlayCost(level));
}

void PaidNight::Refund(const CurrencyAmount& price) {
    // Must live until AddCurrency has returned, as it applies to changes within its scope.
    Orvo::Currencies::UncountedChanges uncounted;
    if (price.ExactValue() <= 0) return;
    if (auto* wallet = AGame::Service<ICurrencyManager>()) wallet->AddCurrency(price);
}

void PaidNight::Describe(Engine::TypeBuilder<PaidNight>& type) { type.OnlyField(&PaidNight::_saved); }

}  // namespace Entities::Level
