#pragma once

#include <functional>

#include "engine/Fwd.h"
#include "engine/tasks/Task.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Orvo::Currencies {

enum class DealResult {
    Done,
    TooExpensive,
    Declined,  // the player was asked to confirm the price, and refused
    Refused    // the item isn't available or couldn't be granted
};

// Exchanges currency for anything else in one step: either the price is paid and the goods are granted, or nothing changes. The payment
// and the goods are saved together. Listeners of the wallet are notified when the deal is complete.
//
//     DealResult result = MakeDeal({.Prices = {price}, .Give = [this] { return Unlock(_hero); }});
struct Deal {
    std::vector<CurrencyAmount> Prices;  // the player pays all of these amounts
    // Returns whether the item is still available. If this function isn't set, the item counts as available.
    std::function<bool()> IsOpen;
    // Grants the goods and updates the state of the seller, without co_await. If it returns false or throws, the price is refunded, so it must have
    // changed nothing in that case. Notify listeners only after the deal.
    std::function<bool()> Give;
    // If true, the price may still be refunded later. It counts as spent only after a call of CurrencyPocket::CountSpent.
    bool MayBeRefunded = false;
};

DealResult MakeDeal(const Deal& deal);
// Takes the prices and calls `give`, which grants the goods. Returns true if both succeeded. Otherwise the player pays nothing.
inline bool TryBuy(std::vector<CurrencyAmount> prices, std::function<bool()> give) {
    return MakeDeal({std::move(prices), {}, std::move(give)}) == DealResult::Done;
}

// Makes a deal after the player has tapped a button. Opens the shop if the player can't pay, asks for confirmation of high prices, and shows a
// message if the deal is refused. The button, if any, is disabled until the result is known. If buyer is destroyed before the deal is made, nothing
// is paid.
Engine::Task<DealResult> OfferDeal(Engine::Component& buyer, Deal deal, Engine::Ref<Engine::Selectable> button);

}  // namespace Orvo::Currencies
