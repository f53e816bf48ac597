/*
 * Carries out a purchase as a payment followed by the grant of the goods, and pays the price back
 * if the grant fails. OfferDeal leads the player to the same step through the shop or a
 * confirmation, and MakeDeal then checks everything again at the moment of payment.
 */
#include "framework/economy/deals/Deal.h"

#include "engine/Log.h"
#include "engine/ui/Selectable.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Orvo::Currencies {

namespace {

// Returns the result of `ask`, or true if `ask` isn't set. If `ask` throws, logs the error and returns false.
bool IsConfirmed(std::string_view action, const std::function<bool()>& ask) {
    // If `ask` throws, this stays true, so the result of Guarded is what makes the answer false.
    bool isConfirmed = true;
    return !ask || (Engine::Guarded(action, [&] { isConfirmed = ask(); }) && isConfirmed);
}

}  // namespace

DealResult MakeDeal(const Deal& deal) {
    auto* currencies = Core::AGame::Service<ICurrencyManager>();
    if (!currencies || !IsConfirmed("Asking what is for sale", deal.IsOpen)) return DealResult::Refused;

    DelayedCurrencyEvents events;
    std::size_t start = events.Count();
    // Exists only around the payment, so currency changes made by Give are counted in the usual
    // way.
    std::optional<UncountedChanges> uncountedPayment;
    if (deal.MayBeRefunded) uncountedPayment.emplace();
    if (!currencies->TrySpendCurrency(deal.Prices)) return DealResult::TooExpensive;
    uncountedPayment.reset();
    std::size_t eventsOfPayment = events.Count();
    if (IsConfirmed("Giving what was paid for", deal.Give)) return DealResult::Done;

    std::size_t eventsAfterPayment = events.Count();
    // Give has run in between, so the service is fetched again and may be null.
    currencies = Core::AGame::Service<ICurrencyManager>();
    for (const CurrencyAmount& price : CurrencyAmount::SumUp(deal.Prices)) {
        if (currencies && price.ExactValue() > 0) currencies->AddCurrency(price);
    }
    // If the payment raised events 0 and 1, Give raised event 2 and the refund raised 3 and 4, the
    // ranges 3 to 5 and 0 to 2 are forgotten and only event 2 remains. The later range goes first,
    // so that the indexes of the earlier one still hold.
    events.Forget(eventsAfterPayment, events.Count());
    events.Forget(start, eventsOfPayment);
    return DealResult::Refused;
}

static Engine::Task<DealResult> AskAndMakeDeal(Engine::Component&, Deal deal) {
    if (!IsConfirmed("Asking what is for sale", deal.IsOpen)) co_return DealResult::Refused;
    if (IShopping::TryOpenShopForMissing(deal.Prices)) co_return DealResult::TooExpensive;
    if (co_await IShopping::TryShowAndWaitConfirmAsync(deal.Prices) == PurchaseConfirmResult::Denied) co_return DealResult::Declined;
    // The balance and the availability may have changed during the wait, so MakeDeal tests both
    // again.
    co_return MakeDeal(deal);
}

Engine::Task<DealResult> OfferDeal(Engine::Component& buyer, Deal deal, Engine::Ref<Engine::Selectable> button) {
    Engine::SelectableSleep sleep(button.Get());
    DealResult result = co_await AskAndMakeDeal(buyer, std::move(deal));
    if (result == DealResult::Refused) IShopping::TryShowNotSold();
    co_return result;
}

}  // namespace Orvo::Currencies
