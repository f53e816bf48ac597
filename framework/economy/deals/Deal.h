#pragma once

#include <functional>

#include "engine/tasks/Task.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Engine {
class Component;
class Selectable;
}  // namespace Engine

namespace Orvo::Currencies {

enum class DealResult {
    Done,
    TooExpensive,
    Declined,  // the player was asked, and would rather keep his money
    Refused    // nothing is for sale, or it could not be given
};

// Money against anything else, in one go and so in one save: the player gets what he pays for, or nothing has happened. Whoever
// listens to his wallet hears of it when everything stands.
//
//     DealResult result = MakeDeal({.Prices = {price}, .Give = [this] { return Unlock(_hero); }});
struct Deal {
    std::vector<CurrencyAmount> Prices;  // all of them
    // Whether it is still to be had. Without it: always.
    std::function<bool()> IsOpen;
    // Sets the marks and hands over the goods, without waiting. False or an error gives the money back, so then it must have left
    // all as it was. Tell others afterwards.
    std::function<bool()> Give;
    // The buyer may yet get his money back, so nobody counts it as spent before CurrencyPocket::CountSpent says so.
    bool IsOnTrial = false;
};

DealResult MakeDeal(const Deal& deal);
// The same for who only wants to know whether it is done.
inline bool TryBuy(std::vector<CurrencyAmount> prices, std::function<bool()> give) {
    return MakeDeal({std::move(prices), {}, std::move(give)}) == DealResult::Done;
}

// The same for a player who has tapped: leads to the shop for what is missing, asks where much would be spent, and says when it is
// refused. The button, if there is one, sleeps until the answer is there. Ends unpaid with the buyer, which is the component that asks.
Engine::Task<DealResult> OfferDeal(Engine::Component& buyer, Deal deal, Engine::Ref<Engine::Selectable> button);

}  // namespace Orvo::Currencies
