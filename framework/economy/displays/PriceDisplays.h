#pragma once

#include <span>

#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"

namespace Orvo::Currencies {

class CurrencyAmount;
class CurrencyDisplay;

// A price in several currencies, as far as designers have made room for it. In their data it is a list of displays.
class PriceDisplays {
public:
    static void Describe(Engine::TypeBuilder<PriceDisplays>& type);
    void Show(std::span<const CurrencyAmount> prices) const;

private:
    std::vector<Engine::Ref<CurrencyDisplay>> _displays;
};

}  // namespace Orvo::Currencies
