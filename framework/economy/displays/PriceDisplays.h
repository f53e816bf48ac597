#pragma once

#include <span>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"

namespace Orvo::Currencies {

class CurrencyAmount;
class CurrencyDisplay;

// Shows a price of several currencies. Amounts beyond the number of displays are left out. In content it is a list of displays.
class PriceDisplays {
public:
    static void Describe(Engine::TypeBuilder<PriceDisplays>& type);
    void Show(std::span<const CurrencyAmount> prices) const;

private:
    std::vector<Engine::Ref<CurrencyDisplay>> _displays;
};

}  // namespace Orvo::Currencies
