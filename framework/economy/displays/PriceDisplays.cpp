/*
 * Fills a list of currency displays from prices, matched by position.
 */
#include "framework/economy/displays/PriceDisplays.h"

#include "engine/types/Type.h"
#include "framework/economy/displays/CurrencyDisplays.h"

namespace Orvo::Currencies {

void PriceDisplays::Show(std::span<const CurrencyAmount> prices) const {
    for (std::size_t i = 0; i < _displays.size(); ++i) {
        if (!_displays[i]) continue;
        // A free price leaves a gap: with a free price followed by 5, the first display is hidden
        // and the second shows 5.
        bool isShown = i < prices.size() && !prices[i].IsFree();
        _displays[i]->GetObject().SetActive(isShown);
        if (isShown) _displays[i]->SetAmount(prices[i]);
    }
}

void PriceDisplays::Describe(Engine::TypeBuilder<PriceDisplays>& type) { type.OnlyField(&PriceDisplays::_displays); }

}  // namespace Orvo::Currencies
