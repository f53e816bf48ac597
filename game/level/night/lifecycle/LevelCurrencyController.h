#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Entities::Level {

// What is worth something only until the level ends: its coins, and the experience that enemies leave.
class LevelCurrencyController : public Engine::Component {
public:
    // Flies from there to its counter.
    bool TryAddCurrency(const Orvo::Currencies::CurrencyAmount& amount, const Orvo::Rewards::VisualSourcePosition& source = {});
    void Reset();
    std::vector<Orvo::Currencies::CurrencyAmount> Amounts() const;
    void Restore(const std::vector<Orvo::Currencies::CurrencyAmount>& amounts);
};

}  // namespace Entities::Level
