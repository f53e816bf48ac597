#pragma once

#include <span>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"

namespace Orvo::Currencies {

class CurrencyAmount;
class CurrencyDisplay;

// Shows a price that consists of several currencies, each in its own display. If there are more currencies than displays, the last ones aren't shown.
// In content, a PriceDisplays is written as a list of displays.
class PriceDisplays {
public:
    static void Describe(Engine::TypeBuilder<PriceDisplays>& type);
    void Show(std::span<const CurrencyAmount> prices) const;

private:
    std::vector<Engine::Ref<CurrencyDisplay>> _displays;
};

}  // namespace Orvo::Currencies
