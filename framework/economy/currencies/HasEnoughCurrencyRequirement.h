#pragma once

#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Utils {

// Met while the player owns at least the amount of a currency that designers set.
class HasEnoughCurrencyRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<HasEnoughCurrencyRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Orvo::Currencies::CurrencyAmount _currencyAmount;  // the minimum balance
};

}  // namespace Entities::Utils
