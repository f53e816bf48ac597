#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Entities::Skins {

// The price of each star in shards of the skin. The first price unlocks the skin.
class HeroUpgradingConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<HeroUpgradingConfig>& type);
    int MaxLevel() const { return static_cast<int>(_currencyCosts.size()); }
    int GetCurrencyCostForLevel(int level) const { return level < 1 || level > MaxLevel() ? -1 : _currencyCosts[level - 1]; }

private:
    std::vector<int> _currencyCosts;
};

}  // namespace Entities::Skins
