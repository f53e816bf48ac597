#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Entities::Level {

// The currencies that only exist during a run: its coins, and the experience for cards.
class LevelCurrencyController : public Engine::Component {
public:
    // Adds the amount and shows how it flies from source to the display of its currency.
    bool TryAddCurrency(const Orvo::Currencies::CurrencyAmount& amount, const Orvo::Rewards::VisualSourcePosition& source = {});
    void Reset();
    std::vector<Orvo::Currencies::CurrencyAmount> Amounts() const;
    void Restore(const std::vector<Orvo::Currencies::CurrencyAmount>& amounts);
};

}  // namespace Entities::Level
